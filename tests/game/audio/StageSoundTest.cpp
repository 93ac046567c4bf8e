/*
 * Plays a real level with its music, creatures and hero, and measures what would be heard. The
 * fixture starts the recording, loads the stage and clicks through the opening, after which the
 * test moves the hero and waits for blows. Loudness is compared between moments of the same run,
 * and the highest peak is kept to be checked near the end. A separate test covers streams that
 * wait for a hero.
 */
#include "engine/audio/EventEmitter.h"
#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/navigation/Navigation.h"
#include "engine/render/Texture.h"
#include "engine/walkthrough/Walkthrough.h"
#include "game/audio/MusicController.h"
#include "game/creatures/Creature.h"
#include "game/creatures/CreatureManager.h"
#include "game/hero/Playground.h"
#include "game/level/SceneAudio.h"
#include "tests/support/HeroLevel.h"
#include "tests/support/Listening.h"

// The river stage as a player hears it.
class StageSound : public HeroLevel {
public:
    using enum AudioReference;
    float loudest = 0;

    void SetUp() override {
        Start().SetAcceptedToS(true);
        Resources::Load<Template>("Prefabs/Device")->Instantiate();
        Playground::Lend(
            {DrawingType::Rararadi, "Sticky", Resources::Load<Texture>("Levels/Playground/Sticky")});
        Audio::StartRecording();
        Scenes::Load("Level_1x2");
        Walkthrough({.pictures = Files::Folder()})
            .Play({{"click Skip", "The opening"}, {"until Pause shows", "The opening"}});
        hero = Player::instance;
    }
    // Nothing is thrown away first, so the result also holds whatever was recorded since the last
    // call. Listen(0) therefore returns the time that has just passed.
    Heard Listen(float seconds) {
        Run(seconds);
        Heard heard = Heard::Take();
        loudest = std::max(loudest, heard.peak);
        return heard;
    }
    // Always the same bars, so that only the number of voices differs.
    float MusicAlone() {
        Audio::SetMuted("bus:/World", true);
        // Four seconds let the sounds and the intensity settle before the five that are measured.
        // The nine seconds are game time, in which creatures act unless they are stopped.
        Listen(4);
        MusicController::Instance()->Play();
        float level = Listen(5).Level();
        Audio::SetMuted("bus:/World", false);
        return level;
    }
    // Tells whether an instance exists, not how loud it is.
    static bool IsHeard(AudioReference sound) {
        return !Audio::InstancesOf(*AudioConstants::TryGetEventPath(sound)).empty();
    }
};

TEST_F(StageSound, TheMusicSwellsNearAGoatWhoseBlowsAreHeardAsTheyLand) {
    float calm = MusicAlone();
    EXPECT_EQ(MusicController::Instance()->Intensity, 0);

    auto goat = Find::ByName("Goat")->GetComponent<Creature>();
    // Otherwise the goat would notice the hero while the music is being measured.
    CreatureManager::Instance()->StopCreatures();
    PutHeroAt(Navigation::NearestPoint(goat->transform.Position() + Vector3(14, 0, 0), 10).value());
    EXPECT_GT(MusicAlone(), calm * 1.1f);
    EXPECT_FALSE(IsHeard(BullyGoat_CreatureOnAlert));

    CreatureManager::Instance()->ResumeCreatures();
    Listen(0.2f);
    EXPECT_TRUE(IsHeard(BullyGoat_CreatureOnAlert));
    EXPECT_FALSE(IsHeard(BullyGoat_CreatureAttack));

    auto untilHurt = [this] {
        // The health is remembered when the wait begins, so every call waits for a new blow.
        return RunUntil([this, health = int(hero->health)] { return hero->health < health; });
    };
    ASSERT_TRUE(untilHurt());
    EXPECT_TRUE(IsHeard(BullyGoat_CreatureAttack));
    Listen(0.3f);  // the blow with the whole band

    Audio::SetMuted("bus:/Music", true);
    ASSERT_TRUE(RunUntil([&] { return goat->behaviorState.Get() == Creature::BehaviorState::Alert; }));
    Listen(0.3f);
    ASSERT_TRUE(untilHurt());
    // Covers the time from the last Listen up to the blow, with the music muted, as a measure for
    // the blow itself.
    float betweenBlows = Listen(0).Level();
    EXPECT_GT(Listen(0.2f).Level(), betweenBlows * 1.5f);
    EXPECT_LT(loudest, 0.9f) << "the limiter has had to step in";

    goat->Hurt(100);
    ASSERT_TRUE(RunUntil([&] { return !goat; }));
    float fierce = MusicController::Instance()->Intensity;
    Listen(5);
    // The intensity sinks slowly, so after five seconds a drop of more than 3 is enough to show
    // that the goat no longer counts.
    EXPECT_LT(MusicController::Instance()->Intensity, fierce - 3) << "it goes with the goat";
}

TEST_F(HeroLevel, AStreamIsSilentUntilThereIsAHeroToHearIt) {
    Start();
    auto stream = SceneObject::Create("Stream")->AddComponent<EventEmitter>();
    stream->SetEnabled(false);
    // The empty entry in the list must be passed over.
    stream->object.AddComponent<StartupAudio>()->emitter = {nullptr, stream};
    Run(0.5f);
    EXPECT_FALSE(stream->IsEnabled());

    Open(
        R"({ "name": "Stream", "EventEmitter": { "event": "event:/AmbientEmitters/Stream", "enabled": false },
              "StartupAudio": { "emitter": ["."] } })");
    EXPECT_TRUE(Find::ByName("Stream")->GetComponent<EventEmitter>()->IsPlaying());
}
