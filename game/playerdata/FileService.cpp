#include "game/playerdata/FileService.h"

#include "engine/data/Files.h"
#include "engine/data/Settings.h"
#include "engine/services/Application.h"

FileService& FileService::Instance() {
    static FileService service;
    return service;
}

std::string FileService::ReadText(std::string_view key) {
    std::string text = Files::Read(key).value_or("");
    if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
    return text;
}

void FileService::Read(std::string_view key, const std::function<void(const std::string&)>& done) {
    done(ReadText(key));
}

void FileService::ReadPlayerPref(std::string_view key, const std::function<void(const std::string&)>& done) {
    done(Settings::GetText(key));
}

void FileService::Write(std::string_view key, std::string_view value) { Files::WriteQuickly(key, value); }

void FileService::Delete(std::string_view key) { Files::Delete(key); }

bool FileService::OpenUrl(std::string_view link) { return Application::OpenLink(link); }
