/*
 * Plays the game's sounds and music on a simulated device and checks what can be found out about
 * them: paths, banks, playing instances, mix states, volumes and loudness. Starting the fixture
 * starts the game. Tests that need the controllers then call Enter, which loads a bare scene and
 * fetches them anew. After that a test acts, lets time pass with Run or Listen, and looks at the
 * result. Tests that measure loudness call Audio::StartRecording before they listen.
 */
#include <gmock/gmock.h>

#include "engine/audio/Sample.h"
#include "engine/audio/SoundBank.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneFile.h"
#include "engine/core/Template.h"
#include "engine/physics/Body.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "game/appflow/PauseManager.h"
#include "game/appflow/bundles/AssetBundleManager.h"
#include "game/audio/FMODController.h"
#include "game/audio/MusicController.h"
#include "game/audio/MusicLogic.h"
#include "game/audio/MusicTrigger.h"
#include "game/audio/SoundButtons.h"
#include "game/audio/VolumeController.h"
#include "game/level/SceneAudio.h"
#include "game/menus/settings/VolumeSetting.h"
#include "tests/support/Complaints.h"
#include "tests/support/Listening.h"
#include "tests/support/PlayersDevice.h"

struct SoundTest : PlayersDevice {
    using enum AudioConstants::AudioReference;
    using State = FMODController::EmitterState;

    SoundTest() { Start(); }

    // A scene with nothing but what makes it heard.
    void Enter(const std::string& scene) {
        // A scene may take the name of a real level, such as Level_1x1. The music is chosen by
        // that name, while the scene itself holds no more than these two things.
        Scenes::Define(scene, [] {
            SceneObject::Create()->AddComponent<PauseManager>();
            Resources::Load<Template>("Prefabs/Sound")->Instantiate();
        });
        Scenes::Load(scene);
        Run(0.01f);
        // Both controllers belong to the scene just loaded, so they are fetched on every call. In
        // a scene without music, such as "Silent", the second one is empty.
        sounds = FMODController::Instance();
        music = MusicController::Instance();
        // Sounds are on after each Enter, so a test that wants them off has to turn them off
        // afterwards.
        sounds->TurnOnSounds();
    }
    Heard Listen(float seconds) {
        // What was recorded earlier is thrown away, so that the result covers just the seconds
        // that follow.
        Audio::TakeRecording();
        Run(seconds);
        return Heard::Take();
    }
    static std::string PathOf(AudioReference reference) {
        // The result is dereferenced unchecked, so the reference must be one that has a path.
        return *AudioConstants::TryGetEventPath(reference);
    }
    static Ref<EventEmitter> EmitterOf(AudioReference reference) {
        auto emitter = SceneObject::Create()->AddComponent<EventEmitter>();
        emitter->event = PathOf(reference);
        return emitter;
    }

    Ref<FMODController> sounds;
    Ref<MusicController> music;
};

TEST_F(SoundTest, NamesLeadToPaths) {
    // "None" is a known name with an empty path, while an unknown name gives no value at all. A
    // name need not match the end of its path: "Checkpoint" leads to CaptureCheckpoint, which is
    // not a name itself.
    const std::pair<const char*, std::optional<std::string>> CASES[] = {
        {"None", ""},
        {"Checkpoint", "event:/Notifications/CaptureCheckpoint"},
        {"BullyGoat_PushedByWind", "event:/Creatures/BullyGoat/BullyGoat_PushedByWind"},
        {"Hunter_Explain_1", "event:/Dialogue/Hunter/Hunter_Explain_1"},
        {"Victory", PathOf(Music_GlobalMusic_Victory)},
        {"BullyGoat_CreatureFlee", std::nullopt},
        {"CaptureCheckpoint", std::nullopt},
        {"", std::nullopt}};
    for (auto& [name, path] : CASES) EXPECT_EQ(AudioConstants::TryGetEventPath(name), path) << name;
    // The number itself is compared, so this fails when the enum is renumbered, even if all names
    // still match.
    EXPECT_EQ(int(AudioConstants::GetReference(Format(AudioConstants::Creature_Move, "BullyGoat"))), 165);
    // Case matters: the lower-case name is not matched and yields the debug sound instead of an
    // error.
    EXPECT_EQ(AudioConstants::GetReference("bullygoat_creaturemove"), DebugPlayerSound);
}

TEST_F(SoundTest, EveryNamedSoundIsInABankAndIsHeard) {
    // Some creatures are asked for sounds that they don't make.
    // clang-format off
    const std::set SILENT{
        None, BubblePencilSustain, BullyGoat_CreatureFlee, PuddyOoze_CreatureFlee,
        BabyPuddyOoze_CreatureFlee, Troll_CreatureBloated, Troll_CreatureFlee,
        Abomination_CreatureBloated, Abomination_CreatureFlee, BushMonster_CreatureBloated,
        BushMonster_CreatureFlee, BabyDragon_CreatureHit, BabyDragon_CreatureBloated,
        BabyDragon_CreatureFlee, Level1_Boss_WindAttackTell, Beetle_CreatureAttack, ForestAmbience,
        StreamAmbience};
    // clang-format on
    Complaints complaints;
    // No scene is entered here, so the bank with the tunes has to be loaded by hand before their
    // references are tried.
    Audio::LoadBank("Music", Resources::Load<BankAsset>("Sounds/Music")->bytes);
    Audio::StartRecording();
    for (AudioReference reference : EnumValues<AudioReference>()) {
        std::string path = AudioConstants::TryGetEventPath(reference).value_or("");
        // This works both ways: a reference that loses its path fails, and so does one in SILENT
        // that gains a path.
        EXPECT_EQ(path.empty(), SILENT.contains(reference)) << ToText(reference) << " lies in no folder";
        if (path.empty()) continue;
        EventInstance instance = Audio::Create(path);
        EXPECT_TRUE(instance.IsValid()) << path;
        instance.Start();
        float peak = 0;
        // Listens in steps of 0.02 seconds, at most 400 of them or 8 seconds, and leaves early
        // once the peak reaches 0.005 or the sound has ended. Sounds that begin with a pause still
        // get their chance.
        for (int wait = 0; wait < 400 && instance.IsPlaying() && peak < 0.005f; wait++)
            peak = Listen(0.02f).peak;
        // The debug sounds must stay below the threshold, and the others must reach it.
        EXPECT_EQ(peak < 0.005f, ToText(reference).starts_with("Debug")) << path;
        // Ended at once and followed by a short run, so that its tail isn't taken for the next
        // sound.
        instance.Stop(StopMode::Immediate);
        instance.Release();
        Run(0.02f);
    }
    EXPECT_THAT(complaints.Take(), testing::IsEmpty());
}

TEST_F(SoundTest, OnlySoundsThatSomebodyStopsAreEndless) {
    // An endless sound plays until somebody stops it, so a reference may be in this list only if
    // the code that starts it also stops it. The instances are never started here, just asked.
    for (auto held :
         {DrawingNoise, Erasing, CloudPencilDrawing, WirePencilDrawing, PlayerOnFirePlay, PlayerPoisoned,
          BarrelFuseBurnLoop, DragonStatue_Laser, BullyGoat_CreatureMove, Troll_CreatureIdle,
          Bee_CreatureMove, GiantHamster_ChargeLoop, TreeBossL3x3_IdleMovement})
        EXPECT_TRUE(Audio::Create(PathOf(held)).IsEndless()) << ToText(held);
    for (auto once : {CloudPencilEffect, WindEffect, FirePencilEffect, StormPencilEffect, PlayerOnFireStop,
                      Victory, Level1_Boss_HamsterSpinning, GiantHamsterCorrupted_WindAttack,
                      TreeBossL3x3_WindAttack, Bee_CreatureHit, WirePencilSuccess})
        EXPECT_FALSE(Audio::Create(PathOf(once)).IsEndless()) << ToText(once);
}

TEST_F(SoundTest, NothingStartsWhileSoundIsOffOrWithoutAnEvent) {
    Complaints complaints;
    Enter("Silent");
    sounds->TurnOffSounds();
    // PlayOneShot answers with a text that says what went wrong. With sound off even a valid path
    // is refused, and no instance is left behind.
    EXPECT_EQ(sounds->PlayOneShot(PathOf(Cancel), {}), "PlayOneShot called while sound off");
    EXPECT_FALSE(sounds->PlayFromAudioReference(Cancel));
    EXPECT_TRUE(sounds->FindEventInstances(PathOf(Cancel)).empty());

    sounds->TurnOnSounds();
    EXPECT_EQ(sounds->PlayOneShot("", {}), "PlayOneShot sent an empty eventPath");
    EXPECT_THAT(sounds->PlayOneShot("event:/UI/Unknown", {}), testing::StartsWith("PlayOneShot "));
    EventInstance kept;
    EXPECT_TRUE(sounds->AddEventInstanceFromReference(Erasing, kept));
    // Both failing calls must leave the instance from the successful one alone, which is why it is
    // still valid below. Adding alone doesn't start it.
    EXPECT_FALSE(sounds->AddEventInstanceFromReference(BullyGoat_CreatureFlee, kept));
    EXPECT_FALSE(sounds->AddEventInstance("event:/UI/Unknown", kept));
    EXPECT_TRUE(kept.IsValid() && !kept.IsPlaying());
    sounds->SetupAndPlayFromAudioReference(kept, Erasing);
    // The instance that was handed in is the one that plays; no second one is made for the same
    // event.
    EXPECT_EQ(sounds->FindEventInstances(PathOf(Erasing)), std::vector{kept});
    EXPECT_TRUE(sounds->IsPlaying(PathOf(Erasing)));

    EXPECT_TRUE(sounds->PlayFromAudioReference(Cancel));
    Run(1);
    // A one-shot that has ended is no longer listed, without anyone having released it.
    EXPECT_TRUE(sounds->FindEventInstances(PathOf(Cancel)).empty());
}

TEST_F(SoundTest, ASoundFollowsOnlyABodyAndEndsWithItsObject) {
    Enter("Silent");
    auto goat = SceneObject::Create(), ghost = SceneObject::Create();
    auto body = goat->AddComponent<Body>();
    // Kinematic, so that physics leaves the goat where the test puts it.
    body->SetKinematic(true);
    auto attached = sounds->PlayAndAttach(BullyGoat_CreatureMove, goat, body);
    auto tied = sounds->PlayAndAttach(BullyGoat_CreatureMove, ghost, {});
    goat->transform.SetPosition({5, 0, 0});
    Run(0.1f);
    EXPECT_EQ(attached.Position(), Vector3(5, 0, 0));
    // Without a body the sound still plays, but it has no position and so doesn't follow the
    // object.
    EXPECT_TRUE(tied.IsPlaying() && !tied.Position());
    // No time passes between this and the check: the instances have to go together with their
    // objects, not a frame later.
    goat->DestroyNow();
    ghost->DestroyNow();
    EXPECT_FALSE(attached.IsValid() || tied.IsValid());
}

TEST_F(SoundTest, TheMixReturnsFromAPauseToWhereItWas) {
    Enter("Silent");
    // Checks the state and that, of the three snapshots, the named one alone is playing. An empty
    // name means that none is.
    auto expect = [&](State state, std::string_view snapshot) {
        EXPECT_EQ(sounds->CurrentEmitterState(), state);
        for (std::string name : {"Transition", "Normal", "Pause"})
            EXPECT_EQ(sounds->IsPlaying("snapshot:/" + name), name == snapshot) << name;
    };
    // The state after loading is already Transition, but its snapshot doesn't play until the state
    // is entered again, as happens after the pause below.
    expect(State::Transition, "");
    PauseManager::Instance()->gamePaused = true;
    expect(State::Paused, "Pause");
    PauseManager::Instance()->gamePaused = false;
    expect(State::Transition, "Transition");

    // Dialogs are not counted: two are opened, and a single close ends the pause. Leaving the
    // transition meanwhile doesn't break the pause, but it changes where the mix returns to, so
    // Normal follows and not Transition. A further close changes nothing.
    sounds->DialogOpened();
    sounds->DialogOpened();
    sounds->LeaveTransitionEmitterState();
    expect(State::Paused, "Pause");
    sounds->DialogClosed();
    expect(State::Normal, "Normal");
    sounds->DialogClosed();
    expect(State::Normal, "Normal");
    sounds->EnterTransitionEmitterState(true);
    expect(State::Transition, "Transition");
    sounds->EnterTransitionEmitterState(false);
    expect(State::Normal, "Normal");
}

TEST_F(SoundTest, EverySceneHasItsMusicAndLeavesNoneBehind) {
    Complaints complaints;
    Enter("Silent");
    EXPECT_FALSE(music);
    std::vector<std::string> scenes;
    // The children of the logic controller are named after the scenes they serve, so a scene added
    // there is tested without a change here.
    for (auto& set : Find::First<MusicLogicController>()->object.Children()) scenes.push_back(set->name);
    for (auto& scene : scenes) {
        Enter(scene);
        ASSERT_TRUE(music) << scene;
        // Kept beyond the change of scene, to see below that this very instance is gone.
        EventInstance tune = music->CurrentInstance();
        EXPECT_TRUE(tune.IsPlaying()) << scene;
        // A level without a boss has an empty event here. Any other event must be in a loaded
        // bank.
        if (!music->BossEventEmitter->event.empty())
            EXPECT_TRUE(Audio::HasEvent(music->BossEventEmitter->event));
        Enter("Silent");
        // The tune gets two seconds to end after its scene has gone.
        Run(2);
        EXPECT_FALSE(tune.IsValid()) << scene;
    }
    EXPECT_THAT(complaints.Take(), testing::IsEmpty());
}

// The sections of the first stem say where all of them go on.
TEST_F(SoundTest, TunesAreLongAndTheirStemsKeepStep) {
    std::map<std::string, std::shared_ptr<Sample>> firstStems;
    for (auto& name : Resources::List("Sounds/Tunes")) {
        // The last dot ends the file name and the first one ends the tune's name. A file "A.B.ogg"
        // would be loaded as "A.B" and compared with the other stems of "A".
        auto stem = Resources::Load<Sample>("Sounds/Tunes/" + std::string(name, 0, name.rfind('.')));
        ASSERT_TRUE(stem) << name;
        EXPECT_GT(stem->seconds, 90) << name;
        // An existing entry is not replaced by emplace, so the first stem listed for a tune is the
        // measure for those after it. It is compared with itself, which does no harm.
        auto& first = firstStems.emplace(name.substr(0, name.find('.')), stem).first->second;
        EXPECT_EQ(stem->sections, first->sections) << name;
        EXPECT_EQ(stem->seconds, first->seconds) << name;
    }
    EXPECT_FALSE(firstStems.empty());
}

TEST_F(SoundTest, MusicSwellsNearTriggersAndSinksSlowly) {
    Audio::StartRecording();
    Enter("Level_1x1");
    Run(3);
    // Started afresh before each of the two recordings, so that they cover the same bars and
    // differ by intensity alone.
    music->Play();
    Heard calm = Listen(5);

    SceneObject::Create()->AddComponent<MusicTrigger>();
    // The trigger runs for a moment without any hero, so it has to find one that appears
    // afterwards.
    Run(0.1f);
    auto hero = SceneObject::Create();  // later than the level
    hero->tag = "Player";
    hero->transform.SetPosition({20, 0, 0});
    Run(1.3f);
    // One trigger 20 units away makes 25. With the four added below there are five, and the value
    // is 100 rather than 125.
    EXPECT_EQ(music->GetParam("Intensity"), 25);
    for (int i = 0; i < 4; i++) SceneObject::Create()->AddComponent<MusicTrigger>();
    Run(3);
    EXPECT_EQ(music->GetParam("Intensity"), 100);
    music->Play();
    Heard fierce = Listen(5);
    EXPECT_GT(fierce.Level(), calm.Level() * 1.25f);
    EXPECT_LT(fierce.peak, 0.9f);

    // At 40 units the triggers no longer reach the hero. The intensity then sinks by about one a
    // second, from 100 to 90 in ten seconds, and doesn't drop at once.
    hero->transform.SetPosition({40, 0, 0});
    Run(10);
    EXPECT_NEAR(music->GetParam("Intensity"), 90, 1);
}

TEST_F(SoundTest, ABossFightHasPhasesAndGivesTheLevelItsMusicBack) {
    Enter("Level_1x3");
    music->PlayBossMusic(true);
    EXPECT_TRUE(music->BossEventEmitter->IsPlaying() && !music->LevelEventEmitter->IsPlaying());
    // Each step raises the phase by one, so two make 2. The last phase is 5, whatever came before,
    // and a step beyond it leaves no trigger active.
    music->TriggerNextBossMusicParam();
    music->TriggerNextBossMusicParam();
    EXPECT_EQ(music->GetParam("Phase"), 2);
    music->TriggerLastBossMusicParam();
    EXPECT_EQ(music->GetParam("Phase"), 5);
    music->TriggerNextBossMusicParam();
    for (auto& trigger : music->BossParameterTriggers) EXPECT_FALSE(trigger->object.IsActive());

    music->PlayLevelMusicAfterDelay(10);
    // The checks lie just before and just after the ten seconds, at 9.9 and 10.1. The boss music
    // has to last until the level's music takes over, with no gap and no overlap.
    Run(9.9f);
    EXPECT_TRUE(music->BossEventEmitter->IsPlaying());
    Run(0.2f);
    EXPECT_TRUE(music->LevelEventEmitter->IsPlaying() && !music->BossEventEmitter->IsPlaying());
}

TEST_F(SoundTest, AParameterHoldsForAsLongAsItsSetterLives) {
    Enter("Level_1x3");
    music->SetParam("Phase", 1);
    auto holder = SceneObject::Create("Setter", &music->object);
    // Inactive while it is being set up, so that the component doesn't start before its fields
    // have their values.
    holder->SetActive(false);
    auto setter = holder->AddComponent<MusicParameterController>();
    setter->EventName = "Phase";
    setter->EventParameter = 3;
    setter->AutoFireOnStart = false;
    holder->SetActive(true);
    Run(0.1f);
    EXPECT_EQ(music->GetParam("Phase"), 3);
    holder->DestroyNow();
    // Destroying the setter brings back the 1 that it found, not a default.
    EXPECT_EQ(music->GetParam("Phase"), 1);
}

TEST_F(SoundTest, TheVillagesBandGrowsWithThePlayer) {
    Enter("PlayerHub");
    Run(0.1f);
    float before = music->GetParam("Unlocks");
    PlayerData::Instance().HasPencil(PencilType::Fire, LoadoutState::Has);
    Run(0.1f);
    // Compared with the value before, so the test doesn't depend on what a new player already
    // owns.
    EXPECT_EQ(music->GetParam("Unlocks"), before + 1);
}

TEST_F(SoundTest, StoredVolumesAreReadWithCare) {
    // Each case has the stored text, the volume it leads to and the text written back. Leading
    // blanks are accepted, and 0.256 is rewritten with two decimals as 00.26. Text that is no
    // number counts as full volume, while 70 and -1 are brought into the range from 0 to 1.
    const std::tuple<const char*, float, const char*> CASES[] = {
        {"", 1, "01.00"},     {"00.50", 0.5f, "00.50"}, {" 0.256", 0.256f, "00.26"},
        {"loud", 1, "01.00"}, {"70", 1, "01.00"},       {"-1", 0, "00.00"}};
    for (auto [stored, volume, rewritten] : CASES) {
        // Stored before the scene is entered, because the volumes are taken from the settings as
        // it starts.
        for (const char* key : {"musicVolume", "sfxVolume"}) PlayerTitleData::SaveSetting(key, stored, true);
        Enter("Level_1x1");
        Run(0.1f);
        // The tolerance is half of the last stored digit, so both 0.256 and the rounded 0.26 pass.
        EXPECT_NEAR(music->CurrentInstance().Volume(), volume, 0.005f) << stored;
        EXPECT_NEAR(Audio::Volume("vca:/SFX"), volume, 0.005f) << stored;
        for (const char* key : {"musicVolume", "sfxVolume"}) EXPECT_EQ(Settings::GetText(key), rewritten);
    }
}

TEST_F(SoundTest, VolumesSurviveScenesNewTunesAndRestarts) {
    Enter("Level_1x1");
    VolumeController::SetMusicVolume(0.25f);
    VolumeController::SetSFXVolume(0.5f);
    Enter("Silent");
    // Starts the game again, so the volumes must now come from what was stored. The controllers
    // fetched earlier are of no use until the next Enter.
    Start();
    Enter("Silent");  // where the music volume is never applied
    Start();
    Enter("Level_1x2");
    EXPECT_EQ(Audio::Volume("vca:/SFX"), 0.5f);
    EXPECT_EQ(music->CurrentInstance().Volume(), 0.25f);
    // A change of tune brings another instance, which has to take over the volume of the one
    // before. It is therefore asked for anew below.
    EXPECT_TRUE(music->ChangeMusic(JukeBoxMusic));
    EXPECT_TRUE(music->CurrentInstance().IsPlaying());
    EXPECT_EQ(music->CurrentInstance().Volume(), 0.25f);
}

TEST_F(SoundTest, MuteSwitchesSetAndFollowTheVolumes) {
    Enter("Level_1x1");
    auto menu = SceneObject::Create();
    // Inactive until both toggles are assigned, as the component uses them once it becomes active.
    menu->SetActive(false);
    auto buttons = menu->AddComponent<SoundButtons>();
    buttons->musicToggle = SceneObject::Create()->AddComponent<Toggle>();
    buttons->sfxToggle = SceneObject::Create()->AddComponent<Toggle>();
    menu->SetActive(true);

    // A toggle that is on means mute. It works in both directions: switching it sets the volume,
    // and a volume of 0 switches it on, while any other, such as 0.3, switches it off.
    buttons->musicToggle->SetOn(true);
    EXPECT_EQ(music->CurrentInstance().Volume(), 0);
    VolumeController::SetSFXVolume(0.0f);
    EXPECT_TRUE(buttons->sfxToggle->IsOn());
    VolumeController::SetSFXVolume(0.3f);
    EXPECT_FALSE(buttons->sfxToggle->IsOn());
    EXPECT_EQ(sounds->Volume(), 0.3f);
}

TEST_F(SoundTest, AVolumeSliderThatIsLetGoClicksAsLoudAsItSays) {
    Audio::StartRecording();
    Enter("Silent");
    auto setting =
        Resources::Load<Template>("Interface/Settings/Volume")->Instantiate()->GetComponent<VolumeSetting>();
    setting->channel = SettingsDialog::AudioChannel::Music;
    Run(0.1f);
    auto clickAt = [&](float volume) {
        setting->slider->SetValue(volume);
        // The pause keeps the clicks of two calls apart, so each peak belongs to one volume.
        Run(2);
        setting->OnSliderPointerUp();
        return Listen(1).peak;
    };
    float loud = clickAt(1);
    EXPECT_GT(loud, 0.01f);
    // Loudness is proportional to the slider: at 0.25 the peak may lie between 0.2 and 0.3 of the
    // loud one.
    EXPECT_NEAR(clickAt(0.25f), loud / 4, loud / 20);
}

TEST_F(SoundTest, WithBundlesOnlyTheBanksInThemAreLoaded) {
    // Stands in for the real bundles and contains a single bank, whose bytes bring the event
    // event:/Cave/Bundled.
    struct Bundles : AssetBundleManager {
        std::shared_ptr<const std::string> GetFMODAsset(const std::string& name) override {
            return name == "Cave.bytes" ? std::make_shared<std::string>("Cave/Bundled drip") : nullptr;
        }
    };
    SceneObject::Create()->AddComponent<Bundles>();
    auto loader = SceneObject::Create()->AddComponent<AssetBundleBankLoader>();
    auto cave = std::make_shared<BankAsset>();
    cave->name = "Cave";
    // The empty entry must be skipped. Music exists as a resource but is in no bundle, so it must
    // not be loaded from elsewhere.
    loader->audioBankAssets = {nullptr, Resources::Load<BankAsset>("Sounds/Music"), cave};
    loader->LoadBanks();
    Run(0.1f);
    EXPECT_TRUE(Audio::HasEvent("event:/Cave/Bundled"));
    EXPECT_FALSE(Audio::HasEvent(PathOf(JukeBoxMusic)));
    // The loader owns the banks it has loaded, so they go with it.
    loader->DestroyNow();
    EXPECT_FALSE(Audio::HasEvent("event:/Cave/Bundled"));
}

TEST_F(SoundTest, PlatformsAndGatesAreHeardWhileSoundIsOn) {
    Enter("Silent");
    auto platform = SceneObject::Create()->AddComponent<PlatformAudio>();
    platform->emitter = EmitterOf(StonePlatformMoveSideToSide);
    // Placed before its first frame, so that this jump isn't heard as movement.
    platform->transform.SetPosition({0, 1, 0});
    auto heardAfterMoving = [&](float distance) {
        platform->transform.Translate({distance, 0, 0});
        Run(0.02f);
        return platform->emitter->IsPlaying();
    };
    EXPECT_FALSE(heardAfterMoving(0));
    EXPECT_TRUE(heardAfterMoving(0.1f));
    // So small a step counts as standing still, and the sound that was playing has to stop.
    EXPECT_FALSE(heardAfterMoving(0.000005f));

    auto gate = SceneObject::Create()->AddComponent<GateAudio>();
    gate->openGate = EmitterOf(MetalDoorOpen);
    gate->closeGate = EmitterOf(MetalDoorClose);
    gate->OpenGate();
    // Turning sounds off doesn't end the opening that is already heard, but the closing never
    // starts, and the platform falls silent even though it moves.
    sounds->TurnOffSounds();
    gate->CloseGate();
    EXPECT_TRUE(gate->openGate->IsPlaying() && !gate->closeGate->IsPlaying());
    EXPECT_FALSE(heardAfterMoving(0.1f));
}

TEST_F(SoundTest, AMachinePlaysAndStopsSounds) {
    Enter("Level_2x3");
    // The first state starts its sounds, waits a second and hands over to the second, which stops
    // them. The unknown reference in between must not keep the later actions from running. The
    // emitter "." is the one on the machine's own object.
    auto file = Json::Parse(R"({
        "name": "Camp", "position": [3, 0, 0],
        "EventEmitter": { "event": "event:/AmbientEmitters/Wind", "playsOnEnable": false },
        "StateMachine": { "start": "Burning", "states": {
            "Burning": { "then": "Out", "do": [
                { "AudioToolkitPlay": { "reference": "Campfire_Play" } },
                { "AudioToolkitPlay": { "reference": "No such sound" } },
                { "FMODAudioPlay": { "emitter": "." } },
                { "wait": 1 } ] },
            "Out": { "do": [
                { "AudioToolkitStop": { "reference": "Campfire_Play" } },
                { "FMODAudioStop": { "emitter": "." } },
                { "PlayBossMusicAction": {} } ] } } } })");
    auto wind = SceneObject::Instantiate(*SceneFile::Read(*file, "Camp"))->GetComponent<EventEmitter>();
    Run(0.5f);
    EventInstance fire = sounds->FindEventInstances(PathOf(Campfire_Play)).at(0);
    EXPECT_EQ(fire.Position(), Vector3(3, 0, 0));
    EXPECT_TRUE(fire.IsPlaying() && wind->IsPlaying());
    // By now 1.2 seconds have gone by, so the wait of one second is over and the second state has
    // acted.
    Run(0.7f);
    // The fire is allowed to fade and so is still stopping, whereas the wind no longer plays.
    EXPECT_EQ(fire.State(), PlaybackState::Stopping);
    EXPECT_FALSE(wind->IsPlaying());
    EXPECT_TRUE(music->BossEventEmitter->IsPlaying());
}
