/*
 * Opens dialogs on a screen that holds little but their controller, and lets a test read the
 * uppermost one and press its buttons. Each lookup asks Dialogs::All() afresh, so it follows what
 * is open at that moment. Press and Enter also step the loop, which gives dialogs time to come and
 * go. Callbacks made by Note write into one record, which Heard hands over.
 */
#pragma once

#include "engine/core/Scene.h"
#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Text.h"
#include "game/appflow/GameScreen.h"
#include "game/gameplay_ui/DialogController.h"
#include "tests/game/services/ServicesDevice.h"

// A game screen with nothing but its dialogs.
inline Ref<DialogController> AddDialogScreen() {
    auto holder = SceneObject::Create("GameScreen");
    auto dialogs = holder->AddComponent<DialogController>();
    holder->AddComponent<GameScreen>()->dialogController = dialogs;
    return dialogs;
}

// The part of that name that shows on the uppermost dialog, or none.
template <class T>
Ref<T> OnTopDialog(std::string_view name) {
    auto all = Dialogs::All();
    // Waiting dialogs are dropped first, since the last of the rest counts as the uppermost.
    std::erase_if(all, [](auto& dialog) { return dialog->IsWaiting(); });
    if (all.empty()) return {};
    for (auto& part : all.back()->object.GetComponentsInChildren<T>())
        if (part->object.name == name) return part;
    return {};
}

inline std::string WordsOnTopDialog(std::string_view name) {
    auto text = OnTopDialog<Text>(name);
    return text ? text->text.Get() : "(not shown)";
}

// A started game whose player reads dialogs and presses their buttons.
struct DialogsDevice : ServicesDevice {
    using Type = DialogController::DialogType;

    DialogsDevice() {
        Localization::Import(*Resources::LoadFile("Localization.csv"));
        dialogs = AddDialogScreen();
    }
    void Enter(const std::string& scene) {
        Scenes::Define(scene, [this] { dialogs = AddDialogScreen(); });
        Scenes::Load(scene);
        Run(0.1f);
    }
    void Press(std::string_view name) {
        Run(0.1f);
        auto button = OnTopDialog<Button>(name);
        // ASSERT leaves only Press, so the test's own next lines still run after a missing button.
        ASSERT_TRUE(button) << "no button " << name << " shows";
        button->Click();
        Run(0.6f);
    }
    std::function<void()> Note(std::string words) {
        return [this, words] { heard += words + " "; };
    }
    // Empties the record too: after Note("yes") has run twice this gives "yes yes ", then "" until
    // another note runs.
    std::string Heard() { return std::exchange(heard, ""); }

    Ref<DialogController> dialogs;

private:
    std::string heard;
};
