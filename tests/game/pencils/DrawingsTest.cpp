/*
 * Draws with fed touches on the things, empty places and bosses of a stage and checks that the
 * player gets an answer: speech, a changed look, a part that starts to turn, a hatchling that
 * reacts, or a drawing that lives on. For each target ComeBack brings back a free hero, TryPencils
 * picks pencils and forms, Shape makes the path, and IsAnswered compares the surroundings before
 * and after Draw. The order matters there: the surroundings must come to rest before they are
 * recorded, and be recorded before the stroke. Bosses have a test of their own, which expects
 * particular words.
 */
#include <cstdlib>
#include <ranges>

#include "engine/data/Localization.h"
#include "engine/machines/StateMachine.h"
#include "engine/physics/Physics.h"
#include "engine/terrain/Cutout.h"
#include "engine/terrain/Terrain.h"
#include "engine/ui/AnimatedElement.h"
#include "game/creatures/Creature.h"
#include "game/drawing/DrawingManager.h"
#include "game/hero/SpeechBubble.h"
#include "game/level/Speaker.h"
#include "game/pencils/WireDrawing.h"
#include "tests/game/level/EveryStage.h"

namespace {

// A player with all pencils, who draws as a child does.
class Drawings : public EveryStage {
public:
    using Way = std::vector<Vector2>;  // in pixels
    using Pencil = DrawingType;

    // The position in this list takes part in the choice of samples in TryPencils, so reordering
    // it changes which pencils a stage is tried with.
    static constexpr Pencil PENCILS[] = {Pencil::Rain, Pencil::Wind,      Pencil::Leaf,
                                         Pencil::Fire, Pencil::Ice,       Pencil::Bubble,
                                         Pencil::Egg,  Pencil::Lodestone, Pencil::Wire};
    // The index is the form that Shape takes, so the two must stay in step.
    static constexpr const char* FORMS[] = {"an open shape", "an outline", "a scribble half beside it"};
    // Shares of the screen's width and height, scaled to pixels in AreAnswered.
    static constexpr Vector2 EMPTY_PLACES[] = {{0.25f, 0.45f}, {0.75f, 0.6f}, {0.5f, 0.9f}, {0.12f, 0.93f}};

    // All that can be drawn on in all forms takes a quarter of an hour; a few of them half a minute.
    const bool all = std::getenv("EVERY_DRAWING");
    // The hash of the stage's name shifts the samples, so that stages differ in what they try.
    // With a remainder of 4, the things 4, 15, 26 and so on are drawn on. Members are initialised
    // in the order of their declaration, so "all" has to stay above "step".
    const size_t stage = std::hash<std::string>()(GetParam()), step = all ? 1 : 11;

    Drawings() {
        for (auto type : {DrawingType::Axe, DrawingType::Sword, DrawingType::Wrench})
            Playground::Lend({type, "Lent", Resources::Load<Texture>("Levels/Playground/Sticky")});
    }

    void ComeBack() {
        // Escape is pressed only while time stands still, which the hero would otherwise wait out
        // in vain.
        for (int i = 0; i < 5 && !HeroIsFree(1.5f); i++)
            if (Time::Scale() == 0) Key("Escape");
        // Entering again comes before the speakers are silenced, because the loop below reaches
        // just those that exist at that moment.
        if (!HeroIsFree(4) || Scenes::Active().name != GetParam()) Enter();
        // From now on only who was drawn on speaks: no hint comes just because the hero lingers.
        for (auto& speaker : Find::All<Speaker>()) speaker->patience = INFINITY;
    }

    static std::vector<Ref<SceneObject>> Things() {
        // Whatever belongs to a drawing is left out, or the player's own strokes would count as
        // things to draw on.
        return ThingsWith(
            [](auto& one) { return !one.object.template GetComponentInParent<WorldDrawing>(); });
    }

    static Way Shape(size_t form, Vector2 middle) {
        constexpr int STEPS = 40;
        // On a screen 1100 pixels high the size is 100. The open shape and the outline are then
        // arcs of radius 100, and the scribble runs from 30 to 170 pixels beside the middle and 60
        // to either side of its height.
        const float size = Graphics::ScreenSize().y / 11;
        Way way;
        for (int i = 0; i <= STEPS; i++) {
            // Three quarters of a turn leave a gap of 90 degrees; 1.03 turns overlap the start by
            // about 11 degrees, so the outline surely closes.
            float share = float(i) / STEPS, angle = 2 * PI * (form == 0 ? 0.75f : 1.03f) * share;
            Vector2 zigzag{0.3f + 1.4f * share, i % 4 < 2 ? -0.6f : 0.6f};
            way.push_back(middle + (form == 2 ? zigzag : Vector2{std::sin(angle), std::cos(angle)}) * size);
        }
        return way;
    }
    bool Draw(DrawingType pencil, const Way& way) {
        auto manager = DrawingManager::instance;
        manager->StartWorldDrawing(pencil);
        Run(0.04f);
        Input::Feed({.kind = Input::Happening::TouchDown, .position = way.front()});
        Run(0.02f);
        // The whole path is fed at once, between the runs that let the touch down and the touch up
        // be noticed separately.
        for (Vector2 place : way) Input::Feed({.kind = Input::Happening::TouchMove, .position = place});
        Run(0.02f);
        Input::Feed({.kind = Input::Happening::TouchUp, .position = way.back()});
        Run(0.04f);
        // Asked before the drawing is completed, while the manager still holds it as the current
        // one.
        bool isDrawn = manager->currentDrawing && manager->currentDrawing->HasDrawing();
        manager->CompleteCurrentDrawing();
        return isDrawn;
    }

    static bool IsJolted(const SceneObject& thing) {
        auto creature = thing.GetComponentInChildren<Creature>();
        if (!creature || !creature->skeletonAnimation) return false;
        // The hit animation counts from its start until it is complete; a creature without a
        // skeleton cannot be jolted.
        auto* jolt = creature->skeletonAnimation->FindTrack(creature->animTrack_Hit);
        return jolt && !jolt->complete;
    }
    // What a player sees of a thing or a creature. That it thaws or comes round is no answer.
    static std::string LookOf(const SceneObject& thing) {
        // The text is just compared with an earlier one. A thing "Door" whose one machine is in
        // state "Open" with 2 hits gives "Door|Open 2", so a new state or another hit shows up as
        // a difference.
        std::string look = thing.name;
        for (auto& machine : thing.GetComponentsInChildren<StateMachine>())
            look += Format("|{0} {1}", machine->State(), machine->Get<int>("hits"));
        if (auto creature = thing.GetComponentInChildren<Creature>())
            look += Format("|{0} {1}", creature->TimesReacted(), creature->IsDyingOrDead());
        return look + (IsJolted(thing) ? "|jolted" : "");
    }
    static std::string LookOf(const std::vector<Ref<SceneObject>>& things) {
        std::string look;
        // A thing that was destroyed still leaves its mark, so vanishing counts as a change, too.
        for (auto& thing : things) look += thing ? LookOf(*thing) : "|gone";
        return look;
    }
    // How far the parts of each are turned: a wheel that begins to spin is an answer, too.
    static std::vector<float> TurnsOf(const std::vector<Ref<SceneObject>>& things) {
        std::vector<float> turns;
        for (auto& thing : things) {
            // One entry is added even for a thing that is gone, so that the index stays the same
            // as in the list of things.
            turns.push_back(0);
            if (!thing) continue;
            for (auto& part : thing->GetComponentsInChildren<Cutout>())
                turns.back() += part->transform.LocalRotation().z;
        }
        return turns;
    }
    // On the screen, as a drawing lands on whatever is behind it.
    static std::vector<Ref<SceneObject>> ThingsAround(Vector2 pixel) {
        auto things = Things();
        std::erase_if(things, [=](auto& thing) {
            // A third of the height is about twice as far as the scribble reaches, which is 0.16
            // of the height at its far corner.
            return Distance(PixelOf(*thing), pixel) > Graphics::ScreenSize().y / 3;
        });
        return things;
    }
    static bool AnybodySpeaks() {
        return std::ranges::any_of(Find::All<SpeechBubble>(), [](auto& bubble) {
            return bubble->uiElement->IsVisible() && bubble->Paper().width > 0;
        });
    }
    static bool IsAlive(const Ref<WorldDrawing>& drawing) {
        if (auto* wire = dynamic_cast<WireDrawing*>(drawing.Get()))
            return wire->wireState == WireState::Stable;
        // These pencils leave something that is an answer by merely lasting. Wind, leaf, fire and
        // ice have to change something else.
        constexpr Pencil SOLID[] = {Pencil::Rain, Pencil::Bubble, Pencil::Egg, Pencil::Lodestone};
        return drawing->drawingActive && !drawing->IsDying() &&
               std::ranges::count(SOLID, drawing->drawingType);
    }

    // Before the line is gone.
    bool IsAnswered(DrawingType pencil, const Way& way, Vector2 middle) {
        // Drawings left from the last try would otherwise pass for an answer to this one.
        for (auto& drawing : Find::All<WorldDrawing>()) drawing->DestroyDrawingObject();
        auto isJolted = [](auto& thing) { return IsJolted(*thing); };
        // A bubble still open would count as an answer at once, and a jolt that ends would change
        // the look by itself.
        RunUntil([=] { return !AnybodySpeaks() && std::ranges::none_of(Things(), isJolted); }, 12);
        const auto known = Things(), things = ThingsAround(middle);
        // "earlier" starts empty, so the loop samples at least once if there are things around,
        // and for up to 3.5 seconds.
        std::vector<float> earlier, turned = TurnsOf(things);
        for (int i = 0; i < 35 && earlier != turned; i++) {  // some never come to rest
            earlier = turned;
            Run(0.1f);
            turned = TurnsOf(things);
        }
        const std::string before = LookOf(things);
        auto beginsToTurn = [&](size_t i) {
            // A thing counts just if it lay still in the last two samples; a wheel that turned all
            // along proves nothing.
            return earlier[i] == turned[i] && TurnsOf(things)[i] != turned[i];
        };
        auto hasJustHatchedAndReacts = [&](auto& thing) {
            auto creature = thing->template GetComponentInChildren<Creature>();
            // Creatures known before the stroke are compared through their look, so this is about
            // those that came afterwards.
            return creature && creature->TimesReacted() > 0 && !std::ranges::count(known, thing);
        };
        if (!Draw(pencil, way)) return true;  // over a button, or the hero has no time
        for (float time = 0; time < 2.2f; time += 0.1f) {
            Run(0.1f);
            // Losing the hero or leaving the stage ends the try, as there is nothing left to
            // compare.
            if (!Player::instance || Scenes::Active().name != GetParam()) return true;
            if (AnybodySpeaks() || LookOf(things) != before) return true;
            if (std::ranges::any_of(std::views::iota(size_t(0), things.size()), beginsToTurn)) return true;
            if (std::ranges::any_of(Things(), hasJustHatchedAndReacts)) return true;
            // A drawing that fails may still be there at first, so its presence counts only after
            // most of a second.
            if (time > 0.8f && std::ranges::any_of(Find::All<WorldDrawing>(), IsAlive)) return true;
        }
        return false;
    }
    void TryPencils(size_t number, const std::string& name, const std::function<Vector2()>& pixel) {
        for (size_t i = 0; i < std::size(PENCILS) * std::size(FORMS); i++) {
            size_t pencil = i / std::size(FORMS), form = i % std::size(FORMS);
            // Without "all", each chosen pencil gets exactly one form. If the stage's remainder by
            // 4 is 1 and the number is 5, the pencils 3 and 7 remain: fire as form 1 and the
            // lodestone as form 0.
            if (!all && ((pencil + stage) % 4 || (form + number + pencil) % 3)) continue;
            if (!HeroIsFree(0)) ComeBack();
            // Asked anew for each try, as the thing or the view may have moved since the last one.
            Vector2 middle = pixel(), screen = Graphics::ScreenSize();
            if (!Rect{0, 0, screen.x, screen.y}.Contains(middle)) return;
            EXPECT_TRUE(IsAnswered(PENCILS[pencil], Shape(form, middle), middle))
                << ToText(PENCILS[pencil]) << " as " << FORMS[form] << " on " << name;
        }
    }
};

// A boss whose fight has begun, and what he says to a pencil that does nothing to him.
struct Foe {
    const char* entry;
    Vector2 inside;  // from there, as the map counts
    const char* name;
    DrawingType vain;
    std::vector<const char*> words;  // any of these terms
};
// Keyed by the name of the stage; a stage without an entry is skipped by the boss test.
const std::map<std::string, Foe> FOES{
    {"Level_1x3", {"Landing", {}, "Hamster", DrawingType::Rain, {"Mill/HamsterTooInky"}}},
    {"Level_2x3", {"Shore", {}, "Slime", DrawingType::Fire, {"Lake/Slime_Hangs"}}},
    {"Level_3x3", {"Landing", {}, "Guardian", DrawingType::Fire, {"Heartwood/Shield"}}},
    {"Level_4x1", {"Landing", {}, "Salamander", DrawingType::Wind, {"Volcano/TooHot"}}},
    {"Level_4x2", {"Landing", {}, "Moth", DrawingType::Rain, {"Glacier/MothTooHigh"}}},
    {"Level_4x3", {"Landing", {}, "Dragon", DrawingType::Wind, {"Foe/WrongPencil", "Foe/TooSlow"}}},
    {"Level_5x1", {"First trap", {0, -14}, "Armakillo", DrawingType::Fire, {"Factory/Shield"}}},
    {"Level_5x2", {"Checkpoint", {0, 12}, "Zedivuzurur", DrawingType::Rain, {"ZarpGarden/Lukewarm"}}},
    {"Level_5x3", {"Arena", {0, 4}, "Dragon", DrawingType::Wind, {"Foe/WrongPencil", "Foe/TooSlow"}}}};

}  // namespace

TEST_P(Drawings, OnABossInVainAreMocked) {
    auto found = FOES.find(GetParam());
    if (found == FOES.end()) GTEST_SKIP() << "no boss there";
    const Foe& foe = found->second;
    auto saysSo = [&] {
        return std::ranges::any_of(Find::All<SpeechBubble>(), [&](auto& bubble) {
            auto isSaid = [&](auto* term) {
                // Compared with the localized text, so the test does not depend on the language.
                return bubble->speechText->text.Get() == Localization::Get(term);
            };
            return bubble->uiElement->IsVisible() && std::ranges::any_of(foe.words, isSaid);
        });
    };
    Enter();
    PutHero(Terrain::Active()->PlacesOf(foe.entry).at(0), foe.inside);
    ASSERT_GE(RunUntil([&] { return Find::ByName(foe.name) && HeroIsFree(0); }, 60), 0);
    Run(6);  // in which he says what he has to say
    bool isMocked = false;
    for (int i = 0; i < 5 && !isMocked; i++) {
        RunUntil([&] { return !saysSo(); }, 5);
        // The comparison serves as the form: rain gives 1, an outline, and the others give 0, an
        // open shape. The boss is looked up for each stroke because he moves about.
        Draw(foe.vain, Shape(foe.vain == DrawingType::Rain, PixelOf(*Find::ByName(foe.name))));
        isMocked = RunUntil(saysSo, 2) >= 0;
    }
    EXPECT_TRUE(isMocked);
}

TEST_P(Drawings, AreAnswered) {
    if (!std::string(GetParam()).starts_with("Level_")) GTEST_SKIP() << "no pencils there";
    Enter();
    for (size_t number = all ? 0 : stage % step; number < Things().size(); number += step) {
        ComeBack();
        auto things = Things();
        // ComeBack may have entered the stage anew, with fewer things than the loop counted.
        if (number >= things.size()) break;
        auto thing = things[number];
        std::string name = thing->name;
        Vector2 pixel;
        PutHero(thing->transform.Position(), {0, -14});
        // Once the thing is gone, the tries go on at the pixel where it was last seen.
        TryPencils(number, name, [&] { return pixel = thing ? PixelOf(*thing) : pixel; });
    }
    for (Vector2 empty : EMPTY_PLACES) {
        ComeBack();
        Vector2 pixel = Graphics::ScreenSize() * empty;
        auto hit = Physics::Raycast(MainCamera::instance->camera->ScreenToRay(pixel), 400,
                                    LayerMaskConstants::Terrain | LayerMaskConstants::Water);
        // The pixel's column stands in for the number of a thing and so varies the forms: on a
        // screen 1920 wide, 0.25 gives 480 and 0.12 gives 230. What the ray hits merely names the
        // place in a failure.
        TryPencils(size_t(pixel.x), hit ? hit->object->name : "the sky", [=] { return pixel; });
    }
}

INSTANTIATE_TEST_SUITE_P(Stages, Drawings, EveryStage::ALL, EveryStage::Name);
