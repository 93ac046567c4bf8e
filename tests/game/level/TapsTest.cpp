/*
 * Taps on the things of a stage from several sides and demands that something noticeable follows.
 * Answers compares the text that LookOf makes before the tap with a new one at short steps, so a
 * change of scene, machine state, hit count or visible words counts as an answer. ReturnToStage
 * has to run before the next thing is tried, because a tap may have opened something or led
 * elsewhere. TapsInTheAir checks the opposite: a tap on a button must not move the hero.
 */
#include <cstdlib>

#include "engine/machines/StateMachine.h"
#include "engine/ui/AnimatedElement.h"
#include "game/hero/SpeechBubble.h"
#include "game/level/Speaker.h"
#include "tests/game/level/EveryStage.h"

namespace {

class Taps : public EveryStage {
public:
    struct Side {
        const char* name;
        Vector2 way;  // on the map, from the thing
    };

    // Closes what the last tap has opened, and comes back to where it led away from.
    void ReturnToStage() {
        LeaveFinishedStage();
        // Escape is pressed only if time stands still or something lies under the middle of the
        // screen; otherwise the loop just gives the hero more time. If he is still held, or in
        // another scene, the stage is entered anew.
        for (int i = 0; i < 5 && !HeroIsFree(1.5f); i++)
            if (Time::Scale() == 0 || !Pointer::Under(Graphics::ScreenSize() / 2).empty()) Key("Escape");
        if (!HeroIsFree(4) || Scenes::Active().name != GetParam()) Enter();
    }

    static std::vector<Ref<SceneObject>> Things() {
        return ThingsWith([](auto& one) { return one.allowInteract && !one.creatureData; });
    }

    // What a player notices about a thing.
    static std::string LookOf(const SceneObject& thing) {
        std::string look = Scenes::Active().name;
        if (!Player::instance->playerInControl || TutorialController::AnyTutorialsOpen()) look += "|held";
        for (auto& machine : thing.GetComponentsInChildren<StateMachine>())
            look += Format("|{0} {1}", machine->State(), machine->Get<int>("hits"));
        for (auto& bubble : Find::All<SpeechBubble>())
            if (bubble->uiElement->IsVisible()) look += "|" + bubble->speechText->text.Get();
        return look;
    }
    // Or whoever shares its place does.
    static bool Talks(const SceneObject& thing) {
        return std::ranges::any_of(Find::All<SpeechBubble>(), [&](auto& bubble) {
            auto speaker = bubble->object.Parent();
            return bubble->uiElement->IsVisible() && speaker &&
                   Distance(speaker->transform.Position(), thing.transform.Position()) < 12;
        });
    }

    // Within a second after the hero has come to stand.
    bool Answers(const Ref<SceneObject>& thing) {
        std::string before = LookOf(*thing);
        Vector2 pixel = PixelOf(*thing);
        Input::Feed({Input::Happening::TouchDown, 0, pixel});
        Run(0.08f);
        Input::Feed({Input::Happening::TouchUp, 0, pixel});
        float stands = 0;
        for (float time = 0; time < 6 && stands < 1; time += 0.02f) {
            loop->Step(0.02f);
            // The thing and the hero are tested first, since LookOf reads both; that one of them
            // is gone is an answer too.
            if (!thing || !Player::instance || LookOf(*thing) != before) return true;
            // The first 0.2 seconds do not count, as he may not have set out yet. A step in motion
            // sets the sum back to 0, while a hero who never moves ends the wait after about 1.2
            // seconds.
            if (time > 0.2f) stands = Player::instance->Moving() ? 0 : stands + 0.02f;
        }
        return Talks(*thing);  // already before the tap
    }
};

}  // namespace

TEST_P(Taps, AreAnsweredFromEverySide) {
    static const std::set<std::string> LEADS_ON{"Exit", "Cart", "Story gate"};  // and the stage is over
    constexpr float AWAY = 26;
    constexpr Side SIDES[] = {{"before", {0, -1}},
                              {"left of", {-1, 0}},
                              {"right of", {1, 0}},
                              {"behind", {0, 1}},
                              {"far from", {0.4f, -1.5f}}};
    // All of them take half an hour; a few of each stage, each stage from another side, half a minute.
    const bool all = std::getenv("EVERY_TAP");
    // A hash of 22 gives side 2, right of the thing, and the things 4, 13, 22 and so on.
    const size_t stage = std::hash<std::string>()(GetParam()), step = all ? 1 : 9;
    for (size_t at = 0; at < std::size(SIDES); at++) {
        if (!all && at != stage % std::size(SIDES)) continue;
        auto [side, way] = SIDES[at];
        Enter();
        // Counted anew in each round, because taps can remove things; after ReturnToStage the
        // number is checked once more.
        for (size_t number = all ? 0 : stage % step; number < Things().size(); number += step) {
            ReturnToStage();
            auto things = Things();
            if (number >= things.size()) break;
            auto thing = things[number];
            Vector3 foot = thing->transform.Position();
            if (LEADS_ON.contains(thing->name) || !PutHero(foot, way * AWAY) || !thing || !HeroIsFree(0))
                continue;
            // Copied now, since the thing may be gone when the message is written.
            std::string name = thing->name;
            // Here the tap would hit the display instead of the thing.
            if (!Pointer::Under(PixelOf(*thing)).empty()) continue;
            EXPECT_TRUE(Answers(thing)) << "the hero stood " << side << " " << name;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Stages, Taps, EveryStage::ALL, EveryStage::Name);

struct TapsInTheAir : Taps {};

TEST_P(TapsInTheAir, WhereAButtonHasJustGoneDoNotSendHimThere) {
    Enter();
    auto hero = Player::instance;
    Vector2 button = Sight::Require("Pickaxe tool")->GetComponent<Rectangle>()->ShareToScreen({0.5f, 0.5f});
    auto isMovedByTapOn = [&](Vector2 pixel) {
        hero->PM_JumpToPoint(hero->transform.Position() - Vector3::Up * hero->walkTargetOffset, 1);
        Run(0.5f);
        Input::Feed({Input::Happening::TouchDown, 0, pixel});
        Run(0.08f);
        Input::Feed({Input::Happening::TouchUp, 0, pixel});
        Vector3 before = hero->transform.Position();
        Run(1.5f);
        // Height is left out, so the jump on the spot does not count as a way.
        Vector3 way = hero->transform.Position() - before;
        return Vector2{way.x, way.z}.Length() > 2;
    };
    EXPECT_FALSE(isMovedByTapOn(button));
    EXPECT_TRUE(isMovedByTapOn(Graphics::ScreenSize() * Vector2{0.35f, 0.5f})) << "but the ground does";
}

INSTANTIATE_TEST_SUITE_P(Stages, TapsInTheAir, testing::Values("Level_1x3"), EveryStage::Name);
