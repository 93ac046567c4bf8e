#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/data/Files.h"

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
    [[nodiscard]] virtual bool Write(std::string_view key, std::string_view value);  // with a spare copy
    virtual void Delete(std::string_view key);
    virtual bool OpenUrl(std::string_view link);

    // Nobody in the work waits for the disk: its writes count as one, and as done. PlayerData saves again
    // what the disk then refuses. For what is gained in the middle of play, not for who acts on a refusal.
    void WriteInBackground(const std::function<void()>& work);

    // A JSON object of the player, decoded: from its spare copy when the file is broken, none without either.
    template <class T>
    static std::optional<T> Load(std::string_view key, T (*decode)(std::string_view)) {
        T data;
        bool found = Files::Load(key, [&](std::string_view text) {
            data = decode(WithoutMark(text));
            return !data.empty() || IsObject(WithoutMark(text));
        });
        if (!found) return {};
        return data;
    }

    static std::string_view WithoutMark(std::string_view text);  // of the byte order

private:
    static bool IsObject(std::string_view text);

    bool inBackground = false;
};
