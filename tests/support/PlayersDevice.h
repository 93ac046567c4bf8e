#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <memory>

#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "engine/data/Settings.h"
#include "game/backend/PlayerTitleData.h"
#include "game/playerdata/PlayerData.h"

// A device with a data folder of its own, on which the game can be started again and again.
class PlayersDevice : public testing::Test {
public:
    PlayersDevice() {
        std::string name = std::filesystem::temp_directory_path() / "device-XXXXXX";
        folder = mkdtemp(name.data());
        Files::SetFolder(folder);
    }
    ~PlayersDevice() override {
        loop.reset();
        Files::SetFolder(before);
        std::filesystem::remove_all(folder);
    }

    // As if the game was closed. What the disk refuses now is lost.
    void End() {
        loop.reset();
        Files::SetFolder(before);
        Settings::Has("");  // forgets the settings of this device, which are read again
    }
    // Ends it, and the player presses Start once more.
    PlayerData& Start() {
        End();
        Files::SetFolder(folder);
        loop = std::make_unique<Loop>();
        auto& player = PlayerData::Instance();
        PlayerTitleData::Instance().OfflineLogin();
        return player;
    }
    // The files of the one make room for those of the other.
    static bool ChangePlayer(const std::string& from, const std::string& to) {
        auto& player = PlayerData::Instance();
        return player.PutFilesAway(from) && player.BringFilesBack(to);
    }
    void Run(float seconds) {
        for (float time = 0; time < seconds; time += 0.02f) loop->Step(0.02f);
    }

    std::unique_ptr<Loop> loop;

protected:
    std::string folder;

private:
    std::string before = Files::Folder();
};
