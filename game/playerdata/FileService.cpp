/*
 * Passes the player's file reads, writes and deletes on to Files, preferences to Settings and
 * links to Application, through one shared service.
 */
#include "game/playerdata/FileService.h"

#include "engine/data/Json.h"
#include "engine/data/Settings.h"
#include "engine/services/Application.h"

FileService& FileService::Instance() {
    static FileService service;
    return service;
}

// Drops the three bytes of a UTF-8 byte order mark; text without one comes back unchanged, as a
// view into the same memory.
std::string_view FileService::WithoutMark(std::string_view text) {
    return text.starts_with("\xEF\xBB\xBF") ? text.substr(3) : text;
}

bool FileService::IsObject(std::string_view text) {
    auto json = Json::Parse(text);
    return json && json->IsObject();
}

void FileService::Read(std::string_view key, const std::function<void(const std::string&)>& done) {
    done(std::string(WithoutMark(Files::ReadOrSetAside(key).value_or(""))));
}

void FileService::ReadPlayerPref(std::string_view key, const std::function<void(const std::string&)>& done) {
    done(Settings::GetText(key));
}

bool FileService::Write(std::string_view key, std::string_view value) {
    // The save is queued first and then waited for, so the call blocks.
    Files::SaveInBackground(key, value);
    return Files::WaitForSaves();
}

void FileService::Delete(std::string_view key) { Files::Delete(key); }

bool FileService::OpenUrl(std::string_view link) { return Application::OpenLink(link); }
