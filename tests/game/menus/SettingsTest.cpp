/*
 * Checks how the settings dialog and the plain settings menu read, limit and store their values,
 * and how they deal with the back key, a missing browser and a failed deletion. The dialog keeps
 * volumes in Settings and the plain menu in PlayerTitleData, so the tests write there, let the
 * menus read, and compare what is shown or written back.
 */
#include "engine/data/Settings.h"
#include "engine/services/HostedBackend.h"
#include "engine/ui/Slider.h"
#include "game/appflow/start/IntroScreenController.h"
#include "game/backend/PlayerTitleData.h"
#include "game/menus/settings/ScreenChoice.h"
#include "game/menus/settings/SettingsDialog.h"
#include "game/menus/settings/SettingsMenu.h"
#include "game/menus/settings/VolumeSetting.h"
#include "tests/support/DialogsDevice.h"

struct SettingsTest : DialogsDevice {
    Ref<SettingsDialog> Open() {
        auto settings = dialogs->ShowSettingsDialog();
        Run(0.5f);
        return settings;
    }
    // Searches the scene by name, so the dialog has to be open.
    static Ref<VolumeSetting> Music() { return Find::ByName("Music")->GetComponent<VolumeSetting>(); }
};

TEST_F(SettingsTest, AStoredVolumeIsBroughtIntoItsRange) {
    auto settings = Open();
    // Volumes are stored from 0 to 1 and shown in percent. "75" lies above the range and ends at
    // 100, "-1" below it at 0. An empty text counts as silence, but one that is no number as full
    // volume.
    for (auto [stored, shown] :
         {std::pair{"0.5", "50"}, {"00.60", "60"}, {"75", "100"}, {"-1", "0"}, {"", "0"}, {"loud", "100"}}) {
        Settings::SetText("musicVolume", stored);
        // Makes the open dialog read the stored text again.
        settings->Init();
        EXPECT_EQ(Music()->percent->text.Get(), shown) << stored;
        EXPECT_EQ(Music()->muteMark->IsActive(), std::string(shown) == "0") << stored;
    }
}

TEST_F(SettingsTest, TheMuteButtonBringsBackTheVolumeThatItTook) {
    Open();
    Music()->slider->SetValue(0.6f);
    // The first press stores 0 and remembers 0.6, which the second press puts back.
    Music()->Mute();
    EXPECT_EQ(Settings::GetText("musicVolume"), "0");
    Music()->Mute();
    EXPECT_EQ(Settings::GetText("musicVolume"), "0.6");
}

TEST_F(SettingsTest, TheBackKeyLeavesAPageFirstAndThenTheDialog) {
    auto settings = Open();
    Press("How to play");
    // The result tells whether the key was used: once for the page, once for the dialog, and no
    // longer when nothing is left to close.
    EXPECT_TRUE(settings->HandleBack());
    EXPECT_TRUE(settings->IsOpen());
    EXPECT_TRUE(settings->HandleBack());
    EXPECT_FALSE(settings->HandleBack());
}

TEST_F(SettingsTest, WithoutABrowserTheHelpAndTheTermsShowInTheGame) {
    auto settings = Open();
    // Copied into a string, because the pointer from getenv need not survive the setenv below.
    // Without a usable PATH no program can be found to open a page.
    std::string path = getenv("PATH");
    setenv("PATH", "/nowhere", 1);
    settings->OnSupportLink();
    EXPECT_EQ(settings->labelTitle->text.Get(), "How to play");
    settings->OnToSLink();
    Run(0.5f);
    EXPECT_THAT(WordsOnTopDialog("Message"), testing::HasSubstr("Everything that you draw is yours."));
    // The environment belongs to the whole process, so later tests need the old value back.
    setenv("PATH", path.c_str(), 1);
}

TEST_F(SettingsTest, AResolutionOfAnotherDisplayIsIgnored) {
    EXPECT_FALSE((ScreenChoice{ScreenChoice::WINDOWED, 99}.Apply()));
}

TEST_F(SettingsTest, ADeletionThatFailsClearsNothingAndCanBeTriedAgain) {
    Settings::SetText("musicVolume", "0.5");
    HostedBackend::Get().MakeFail("ExecuteCloudScript/requestCdnOp", ServiceErrorCode::InvalidApiEndpoint);
    SettingsDialog::DeleteAccount();
    Press("Yes");
    Press("Yes");
    // The service keeps failing, so "Yes" in the error dialog sends the request again and must
    // lead to the same dialog.
    for (int attempt = 0; attempt < 2; attempt++) {
        Run(1);
        EXPECT_EQ(WordsOnTopDialog("Title"), Localization::Get("Dialogs/Server_Error_Title"));
        Press("Yes");
    }
    EXPECT_EQ(Settings::GetText("musicVolume"), "0.5");
    EXPECT_FALSE(IntroScreenController::ForceRestartRequired);
}

TEST_F(SettingsTest, ThePlainMenuMutesAllAndStoresOnlyWhatItHasRead) {
    auto holder = SceneObject::Create();
    holder->SetActive(false);
    auto menu = holder->AddComponent<SettingsMenu>();
    // Makes a slider from 0 to 100 that reports its changes to the given method of the menu, as
    // the scene would wire it.
    auto slider = [menu](void (SettingsMenu::*changed)()) {
        auto made = SceneObject::Create()->AddComponent<Slider>();
        made->SetRange(0, 100);
        made->changed.Subscribe(menu, [=] { (menu.Get()->*changed)(); });
        return made;
    };
    menu->musicVolumeSlider = slider(&SettingsMenu::SetMusicVolume);
    menu->sfxVolumeSlider = slider(&SettingsMenu::SetSFXVolume);
    menu->vfxVolumeSlider = slider(&SettingsMenu::SetVFXVolume);
    auto& store = PlayerTitleData::Instance();
    if (!store.dataLoaded.Get()) store.OfflineLogin();
    Run(1);
    store.AddOrUpdatePlayerTitleData({{"musicVolume", "60"}, {"sfxVolume", "0"}});
    // The menu has not been active and so has read nothing; saving now must not replace the 60
    // with the value of an untouched slider.
    menu->SaveSettings();

    holder->SetActive(true);
    menu->MuteAllToggle();
    EXPECT_EQ(menu->vfxVolumeSlider->Value(), 0);
    menu->MuteAllToggle();
    // Being switched off is what makes the menu store its values. Music returns to its 60, effects
    // that were stored as 0 come back at 50, and the volume that was never stored ends at 75.
    holder->SetActive(false);
    EXPECT_EQ(store.TryGetPlayerTitleData("musicVolume"), "60");
    EXPECT_EQ(store.TryGetPlayerTitleData("sfxVolume"), "50");
    EXPECT_EQ(store.TryGetPlayerTitleData("vfxVolume"), "75");
}
