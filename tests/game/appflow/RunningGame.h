/*
 * Gives tests a running game that they can operate as a player would, by waiting, clicking and
 * pressing keys. The constructor brings up the player, the device and a bare scene in that order,
 * and the helpers then drive the shared loop. Most of them let some time pass themselves, which a
 * test with exact timing has to count in.
 */
#pragma once

#include <gmock/gmock.h>

#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Text.h"
#include "engine/walkthrough/Sight.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/TransitionControl.h"
#include "game/gameplay_ui/DialogController.h"
#include "tests/support/Complaints.h"
#include "tests/support/PlayersDevice.h"

// The game with a player who has accepted the terms, in a scene that has nothing but a game screen.
class RunningGame : public PlayersDevice {
public:
    RunningGame() {
        Start().SetAcceptedToS(true);
        Resources::Load<Template>("Prefabs/Device")->Instantiate();
        DefineBare("Here");
        Scenes::Load("Here");
        Run(0.1f);
    }

    // Only describes the scene. Its objects are made when the scene is loaded, so a test can
    // define a target well before it goes there.
    static void DefineBare(const char* scene) {
        Scenes::Define(scene, [] {
            auto holder = SceneObject::Create("Game screen");
            holder->AddComponent<GameScreen>()->dialogController = holder->AddComponent<DialogController>();
            SceneObject::Create("Canvas")->AddComponent<Canvas>();
        });
    }

    // How long it took; below 0 when it never came true.
    float RunUntil(const std::function<bool()>& condition, float seconds = 20) {
        // Real time, because the world's time may be stopped and the limit would then never be
        // reached. The condition is asked before the first step, so one that already holds costs
        // no time.
        float start = Time::RealNow();
        while (!condition()) {
            if (Time::RealNow() - start > seconds) return -1;
            loop->Step(0.02f);
        }
        return Time::RealNow() - start;
    }
    bool Reaches(const std::string& scene) {
        return RunUntil([&] { return Scenes::Active().name == scene; }) >= 0;
    }
    // The half second before lets the button appear, and the one after lets its effect show. The
    // name may belong to something inside the button, such as its label, hence the search through
    // the parents.
    void Click(const char* name) {
        Run(0.5f);
        Sight::Require(name)->GetComponentInParent<Button>()->Click();
        Run(0.5f);
    }
    // Runs just 0.04 seconds after the key, so a test that waits for an animation or a dialog has
    // to run on by itself.
    void Key(const char* name) {
        Input::Feed({Input::Happening::KeyDown, 0, {}, name});
        Input::Feed({Input::Happening::KeyUp, 0, {}, name});
        Run(0.04f);
    }
    static void Store(const std::string& key, const std::string& value) {
        PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(key, value);
    }
};
