/*
 * Checks where a speech bubble is laid on the screen, first with the place search alone on fixed
 * rectangles, then with real bubbles in the stages. There the hero is put beside a speaker, the
 * speaker is made to talk, and FaultOf measures the paper against the speaker, the hero, the
 * display, other bubbles and the things around. It returns the first fault as words, or an empty
 * text. Thanks uses the same measures for a villager who has just been freed. The stage has to run
 * on before measuring, so that the bubble can appear.
 */
#include <cstdlib>

#include "engine/machines/StateMachine.h"
#include "engine/render/Window.h"
#include "engine/ui/AnimatedElement.h"
#include "game/hero/MainCamera.h"
#include "game/hero/SpeechBubble.h"
#include "game/level/Speaker.h"
#include "tests/game/level/EveryStage.h"

TEST(SpeechPlaces, TheTailGoesRoundAHeroWhoStandsBeforeTheSpeaker) {
    // Upward is the larger y. The hero covers 266 to 326 and so hides part of the speaker, who
    // begins at 300. The words count as below when their top stays under 300.
    const Rect speaker{540, 300, 200, 100}, screen{0, 0, 1280, 720}, hero{620, 266, 40, 60};
    const std::vector<SpeechPlace::Sight> around{
        {{0, 420, 1280, 300}, 8}, {{780, 200, 300, 160}, 1.2f}, {{200, 200, 300, 160}, 1.2f}};
    auto isBelow = [&](SpeechPlace::Kind kind) {
        auto sights = around;
        sights.push_back({hero, 6, kind});
        return SpeechPlace().Find(speaker, 640, {200, 100}, 1, screen, sights).Max().y < speaker.y;
    };
    EXPECT_TRUE(isBelow(SpeechPlace::Kind::Other));
    EXPECT_FALSE(isBelow(SpeechPlace::Kind::Figure));
    EXPECT_FALSE(isBelow(SpeechPlace::Kind::Words));
}

class Speech : public EveryStage {
public:
    Speech() {  // else he has to draw one first, as soon as he comes near its plan
        Playground::Lend({DrawingType::Wrench, "Lent", Resources::Load<Texture>("Levels/Playground/Sticky")});
    }

    // A box 5 wide and 10 high around the hero, from his feet up. Its width follows the camera's
    // right, so that it stays broad on the screen however the camera is turned.
    static Rect HeroSeen() {
        constexpr float HALF_WIDTH = 2.5f, HEIGHT = 10;
        auto& camera = *MainCamera::instance->camera;
        Vector3 feet =
            Player::instance->transform.Position() - Vector3::Up * Player::instance->walkTargetOffset;
        Vector3 side = camera.transform.Right() * HALF_WIDTH;
        return Rect::FromCorners(camera.WorldToScreen(feet - side).XY(),
                                 camera.WorldToScreen(feet + side + Vector3::Up * HEIGHT).XY());
    }
    static bool HasNothingToSay(const Speaker& thing) {
        auto machine = thing.GetComponent<StateMachine>();
        // A speaker without a machine stays in the list even when its hint is empty; it is then
        // given MANY_WORDS.
        return thing.hint.empty() && machine && !machine->HasVariable("greeting");
    }
    static std::vector<Ref<Speaker>> Speakers() {
        std::vector<Ref<Speaker>> speakers = Find::All<Speaker>();
        std::erase_if(speakers,
                      [](auto& one) { return !one->IsActiveAndEnabled() || HasNothingToSay(*one); });
        return speakers;
    }
    // Of a row of cabbages or vents, one may be hidden.
    static bool IsAlike(const SceneObject& one, const SceneObject& other) {
        auto kind = [](const SceneObject& thing) {
            // Cuts trailing digits and spaces: "Vent 12" and "Vent 3" both become "Vent". A name
            // of digits alone becomes empty, as npos + 1 is 0.
            return thing.name.substr(0, thing.name.find_last_not_of(" 0123456789") + 1);
        };
        return kind(one) == kind(other);
    }
    static bool ReachesSpeaker(const SpeechBubble& bubble) {
        // 3 percent of the height, about 22 pixels in a window 720 high, is forgiven on all four
        // sides.
        const float nearly = 0.03f * Graphics::ScreenSize().y;
        Rect speaker = bubble.SpeakerSeen();
        Vector2 tip = MainCamera::instance->camera->WorldToScreen(bubble.tail->Corners()[0]).XY();
        return tip.x > speaker.x - nearly && tip.x < speaker.Max().x + nearly && tip.y > speaker.y - nearly &&
               tip.y < speaker.Max().y + nearly;
    }
    // What the words of the one who speaks cover, or lack.
    static std::string FaultOf(const SpeechBubble& bubble) {
        Rect paper = bubble.Paper();
        Vector2 screen = Graphics::ScreenSize();
        // Comes first, because the later tests mean nothing for paper without a width.
        if (paper.width <= 0) return "are not seen";
        if (paper.x < 0 || paper.y < 0 || paper.Max().x > screen.x || paper.Max().y > screen.y)
            return "are cut off";
        if (paper.Overlaps(bubble.SpeakerSeen())) return "cover the speaker";
        if (paper.Overlaps(HeroSeen())) return "cover the hero";
        if (!ReachesSpeaker(bubble)) return "point at somebody else";
        for (const Rect& piece : Canvas::SeenBeforeWorld())
            if (paper.Overlaps(piece)) return "lie under the display";
        bool isAlone = true;
        for (auto& other : Find::All<SpeechBubble>()) {
            if (other->Id() == bubble.Id() || other->Paper().width <= 0) continue;
            if (paper.Overlaps(other->Paper())) return "cover other words";
            isAlone = false;
        }
        if (!isAlone && screen.x < screen.y) return "";  // there may be no room left for two
        // Things may show at the paper's rim: of 200 x 100, 30 and 15 are cut from the ends, which
        // leaves 140 x 70 to test.
        Vector2 roundEnds = paper.Size() * 0.15f;
        Rect covered = Rect::FromCorners(paper.Min() + roundEnds, paper.Max() - roundEnds);
        // Things of the speaker's own kind are passed over, the speaker among them.
        for (auto& thing : ThingsWith([](auto& one) { return one.IsActiveAndEnabled(); }))
            if (thing->IsActive() && !IsAlike(*thing, *bubble.object.Parent()) &&
                covered.Contains(PixelOf(*thing)))
                return "cover " + thing->name;
        return "";
    }
};

TEST_P(Speech, CoversNothingThatMatters) {
    constexpr float BESIDE = 11;
    constexpr const char* MANY_WORDS = "Inkpot/Mimi_Luck";
    constexpr Window::Resolution SIZES[] = {{1280, 720}, {768, 1024}};
    // All of them take three minutes; a few of each stage, in one of the windows, half a minute.
    const bool all = std::getenv("EVERY_WORD");
    // Spreads the stages over windows and speakers: a hash of 13 gives window 1, the upright one,
    // and the speakers 3, 8, 13 and so on.
    const size_t stage = std::hash<std::string>()(GetParam());
    for (auto size : SIZES) {
        if (!all && size != SIZES[stage % 2]) continue;
        Window::SetResolution(size, false);
        Enter();
        std::vector<Ref<Speaker>> speakers = Speakers();
        for (size_t number = all ? 0 : stage % 5; number < speakers.size(); number += all ? 1 : 5) {
            // Entering anew makes new objects, so the list is built again; it may be shorter than
            // before, hence the check of number below.
            if (!HeroIsFree(2)) {  // something has taken him along
                Enter();
                speakers = Speakers();
            }
            auto speaker = number < speakers.size() ? speakers[number] : nullptr;
            if (!speaker || !speaker->IsActiveAndEnabled()) continue;
            Vector2 way{number % 2 ? -BESIDE : BESIDE, -2};
            // The speaker can vanish while the hero is put there, so it is tested again after the
            // call.
            if (!PutHero(speaker->transform.Position(), way) || !speaker) continue;
            speaker->Hush();
            speaker->Say(speaker->hint.empty() ? MANY_WORDS : speaker->hint, 2);
            Run(1);
            if (!speaker || !HeroIsFree(0)) continue;
            auto bubble = speaker->object.GetComponentInChildren<SpeechBubble>();
            if (!bubble || !bubble->uiElement->IsVisible()) continue;
            std::string fault = FaultOf(*bubble);
            if (!fault.empty()) {  // it may be on its way
                Run(0.5f);
                fault = FaultOf(*bubble);
            }
            EXPECT_EQ(fault, "") << "the words of " << speaker->object.name << " at " << size.width << " x "
                                 << size.height;
        }
    }
}

struct Thanks : Speech {};

TEST_P(Thanks, AreGivenSideBySide) {
    constexpr float BEHIND = 9;
    Enter();
    Ref<StateMachine> villager;
    // Without a break, the last machine that has thanks is taken.
    for (auto& one : Find::All<StateMachine>())
        if (!one->Get<std::vector<std::string>>("thanks").empty()) villager = one;
    ASSERT_TRUE(villager);
    // He comes from behind, where he and the villager could hide each other on the screen; the
    // last check rules that out.
    ASSERT_TRUE(PutHero(villager->transform.Position(), {0, BEHIND}));
    villager->SendEvent("Rescue");
    ASSERT_GE(RunUntil([&] { return villager->State() == "Thanking"; }), 0) << villager->State();
    Run(0.6f);
    auto bubble = villager->object.GetComponentInChildren<SpeechBubble>();
    ASSERT_TRUE(bubble);
    EXPECT_EQ(FaultOf(*bubble), "");
    EXPECT_FALSE(HeroSeen().Overlaps(bubble->SpeakerSeen())) << "neither hides the other";
}

INSTANTIATE_TEST_SUITE_P(Stages, Speech, EveryStage::ALL, EveryStage::Name);
INSTANTIATE_TEST_SUITE_P(Stages, Thanks, testing::Values("Level_1x2", "Level_2x1", "Level_3x1", "Level_3x2"),
                         EveryStage::Name);
