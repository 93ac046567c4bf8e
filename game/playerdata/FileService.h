#pragma once

#include <functional>
#include <string>
#include <string_view>

// Reads, writes and deletes the player's files whole. A key is a path in the data folder.
class FileService {
public:
    inline static const std::string File_JSON_Inventory = "Inventory.json";
    inline static const std::string File_JSON_CustomData = "CustomData.json";
    inline static const std::string File_JSON_CatalogItems = "CatalogItems.json";
    inline static const std::string File_JSON_VirtualCurrencies = "VirtualCurrencies.json";
    inline static const std::string File_JSON_ProfileInfo = "ProfileInfo.json";
    inline static const std::string File_JSON_Friends = "Friends.json";
    inline static const std::string File_JSON_TitleData = "TitleData.json";
    inline static const std::string File_JSON_TitleInternalData = "TitleInternalData.json";
    inline static const std::string File_JSON_PlayerTitleData = "PlayerTitleData.json";
    inline static const std::string File_JSON_PlayerTitleInternalData = "PlayerTitleInternalData.json";
    inline static const std::string File_JSON_LoadingProgressHang = "LoadingProgressHang.json";

    static FileService& Instance();
    virtual ~FileService() = default;

    // Calls back before it returns; with an empty text when there is no such file.
    virtual void Read(std::string_view key, const std::function<void(const std::string&)>& done);
    virtual void ReadPlayerPref(std::string_view key, const std::function<void(const std::string&)>& done);
    virtual void Write(std::string_view key, std::string_view value);
    virtual void Delete(std::string_view key);
    virtual bool OpenUrl(std::string_view link);

    std::string ReadText(std::string_view key);
};
