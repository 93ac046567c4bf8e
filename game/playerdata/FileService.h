#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/data/Files.h"
#include "game/foundation/GameJsonValues.h"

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
    // False when the disk does not have it yet. It gets it as soon as it takes it.
    virtual bool Write(std::string_view key, std::string_view value);
    virtual void Delete(std::string_view key);
    virtual bool OpenUrl(std::string_view link);

    // A JSON object of the player, decoded: from its spare copy when a value in the file is broken, and from
    // what is left of the two when both are. None when nothing is.
    template <class T>
    static std::optional<T> Load(std::string_view key, T (*decode)(std::string_view)) {
        T data;
        auto takeWhatIsLeft = [&](std::string_view text) {
            data = decode(WithoutMark(text));
            return !data.empty() || IsObject(WithoutMark(text));
        };
        auto takeWhole = [&](std::string_view text) {
            int before = GameJson::BrokenValues();
            return takeWhatIsLeft(text) && GameJson::BrokenValues() == before;
        };
        if (!Files::Load(key, takeWhole, takeWhatIsLeft)) return {};
        return data;
    }

    static std::string_view WithoutMark(std::string_view text);  // of the byte order

private:
    static bool IsObject(std::string_view text);
};
