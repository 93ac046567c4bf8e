#include <cstdlib>
#include <set>

#include "engine/animation/Skeleton.h"
#include "engine/machines/StateMachine.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/Window.h"
#include "engine/terrain/Cutout.h"
#include "engine/terrain/TerrainMap.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Pointer.h"
#include "game/appflow/TutorialController.h"
#include "game/creatures/Creature.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/Constants.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Player.h"
#include "game/hero/Playground.h"
#include "game/hero/SpeechBubble.h"
#include "game/hero/StandingPicture.h"
#include "game/level/Speaker.h"
#include "game/pencils/WireDrawing.h"
#include "game/pencils/things/Interactable.h"
#include "game/pencils/things/InteractableData.h"
#include "game/playerdata/PlayerData.h"
#include "tests/game/appflow/RunningGame.h"

namespace {

// Every stage, for a player who has all pencils and draws as a child does.
class ScribbledStage : public RunningGame, public testing::WithParamInterface<const char*> {
public:
    using Way = std::vector<Vector2>;  // in pixels

    ScribbledStage() {
        for (auto type : {DrawingType::Rararadi, DrawingType::Pickaxe})
            Playground::Lend({type, "Lent", Resources::Load<Texture>("Levels/Playground/Sticky")});
        for (PencilType pencil : EnumValues<PencilType>())
            if (pencil != PencilType::None) PlayerData::Instance().HasPencil(pencil, LoadoutState::InLoadout);
        auto seen = [](auto&&... name) { Store(Format(name...), Constants::True); };
        for (int index = 0; index < 40; index++) {
            seen(Constants::TitleDataKey_SeenCutSceneFlyThrough_NoLevel, GetParam(), index);
            for (int stage = 0; stage < 15; stage++)
                seen(Constants::TitleDataKey_SeenCutSceneFlyThrough, stage / 3 + 1, stage % 3 + 1, index);
        }
    }

    void Pass(float seconds) {
        for (float time = 0; time < seconds; time += 0.033f) loop->Step(0.033f);
    }
    void Enter() {
        GameScreen::Instance()->LoadSceneByDefaults(GetParam());
        ASSERT_TRUE(Reaches(GetParam()));
        ASSERT_TRUE(HeroIsFree(40));
        Pass(1);
        Player::instance->invincibile = true;
        // Whoever speaks from now on was drawn on: no hint comes just because the hero lingers.
        for (auto& speaker : Find::All<Speaker>()) speaker->patience = INFINITY;
    }
    bool HeroIsFree(float seconds) {
        auto isFree = [] {
            return Player::instance && Player::instance->AllowMovement() && Time::Scale() > 0 &&
                   !TutorialController::AnyTutorialsOpen() &&
                   Pointer::Under(Graphics::ScreenSize() / 2).empty();
        };
        return RunUntil(isFree, seconds) >= 0;
    }
    void ReturnToStage() {
        for (int i = 0; i < 5 && !HeroIsFree(1.5f); i++)
            if (Time::Scale() == 0 || !Pointer::Under(Graphics::ScreenSize() / 2).empty()) Key("Escape");
        if (!HeroIsFree(4) || Scenes::Active().name != GetParam()) Enter();
    }

    static std::vector<Ref<SceneObject>> Things() {
        std::vector<Ref<SceneObject>> things;
        std::set<uint64_t> known;
        auto add = [&](SceneObject& thing) {
            if (known.insert(thing.Id()).second) things.push_back(&thing);
        };
        for (auto& one : Find::All<Interactable>())
            if (one->fsmData && !one->object.GetComponentInParent<WorldDrawing>()) add(one->fsmData->object);
        for (auto& one : Find::All<StandingPicture>()) add(one->object);
        return things;
    }
    void PutHeroBefore(Vector3 foot) {
        for (float away : {14.0f, 20.0f, 8.0f})
            if (auto place = Navigation::NearestPoint(foot + TerrainMap::ToWorld({0, -away}), 8)) {
                Player::instance->StopMovement();
                Player::instance->transform.SetPosition(*place +
                                                        Vector3::Up * Player::instance->walkTargetOffset);
                return Pass(0.8f);
            }
    }

    static Vector2 PixelOf(const SceneObject& thing) {
        Vector3 middle = Sight::BoundsOf(thing).center;
        auto looks = thing.GetComponentsInChildren<Cutout>();
        std::erase_if(looks, [](auto& look) { return look->lies; });
        if (!looks.empty() && !thing.GetComponentInChildren<Skeleton>())
            middle = looks[0]->GetBounds().center;
        return MainCamera::instance->camera->WorldToScreen(middle).XY();
    }

    static constexpr const char* FORMS[] = {"an open shape", "an outline", "a scribble half beside it"};
    static Way Shape(int form, Vector2 middle) {
        float size = Graphics::ScreenSize().y / 11;
        Way way;
        if (form == 2)
            for (int i = 0; i <= 40; i++)
                way.push_back(middle + Vector2{size * (0.3f + 1.4f * float(i) / 40),
                                               size * 0.6f * (i % 4 < 2 ? -1.0f : 1.0f)});
        else
            for (int i = 0; i <= 40; i++) {
                float angle = 2 * PI * (form == 0 ? 0.75f : 1.03f) * float(i) / 40;
                way.push_back(middle + Vector2{std::sin(angle), std::cos(angle)} * size);
            }
        return way;
    }
    bool Draw(DrawingType pencil, const Way& way) {
        auto manager = DrawingManager::instance;
        manager->StartWorldDrawing(pencil);
        Pass(0.04f);
        auto touch = [](Input::Happening::Kind kind, Vector2 place) {
            Input::Feed({.kind = kind, .position = place});
        };
        touch(Input::Happening::TouchDown, way.front());
        Pass(0.03f);
        for (size_t i = 0; i < way.size(); i++) {
            touch(Input::Happening::TouchMove, way[i]);
            if (i % 8 == 7) Pass(0.03f);
        }
        touch(Input::Happening::TouchUp, way.back());
        Pass(0.07f);
        bool drawn = manager->currentDrawing && !manager->currentDrawing->lines.empty();
        manager->CompleteCurrentDrawing();
        return drawn;
    }

    // What a player sees of a thing or a creature.
    static std::string LookOf(const Ref<SceneObject>& thing) {
        if (!thing) return "gone";
        std::string look;
        for (auto& machine : thing->GetComponentsInChildren<StateMachine>())
            look += Format("|{0} {1}", machine->State(), machine->Get<int>("hits"));
        for (auto& skeleton : thing->GetComponentsInChildren<Skeleton>())
            look += skeleton->GetColor() == Color::White ? "" : "|tinted";
        auto creature = thing->GetComponentInChildren<Creature>();
        using enum Creature::BehaviorState;
        if (creature) {
            auto state = creature->behaviorState.Get();
            if (state == Stunned || state == Flee || state == Dying || state == Dead || state == PlayMaker)
                look += Format("|{0}", state);
            if (creature->skeletonAnimation && !creature->skeletonAnimation->IsActiveAndEnabled())
                look += "|frozen";
            if (auto* jolt = creature->skeletonAnimation
                                 ? creature->skeletonAnimation->FindTrack(creature->animTrack_Hit)
                                 : nullptr)
                look += "|" + jolt->animation;
        }
        return look;
    }
    static constexpr float NEAR = 20;
    static std::string LookAround(Vector3 place) {
        std::string look;
        for (auto& thing : Things())
            if (Distance(thing->transform.Position(), place) < NEAR) look += thing->name + LookOf(thing);
        return look;
    }
    static bool AnybodySpeaks() {
        return std::ranges::any_of(Find::All<SpeechBubble>(),
                                   [](auto& bubble) { return bubble->uiElement->IsVisible(); });
    }
    static bool Speaks(Vector3 place) {
        return std::ranges::any_of(Find::All<SpeechBubble>(), [&](const Ref<SpeechBubble>& bubble) {
            auto speaker = bubble->object.Parent();
            return bubble->uiElement->IsVisible() && speaker &&
                   (speaker->GetComponent<Player>() ||
                    Distance(speaker->transform.Position(), place) < NEAR);
        });
    }
    static bool ComesToLife() {
        return std::ranges::any_of(Find::All<WorldDrawing>(), [](auto& drawing) {
            if (auto* wire = dynamic_cast<WireDrawing*>(drawing.Get()))
                return wire->wireState == WireState::Stable;
            using enum DrawingType;
            auto type = drawing->drawingType;
            return drawing->drawingActive && !drawing->IsDying() &&
                   (type == Rain || type == Bubble || type == Egg || type == Lodestone);
        });
    }
    void EndDrawings() {
        for (auto& drawing : Find::All<WorldDrawing>()) drawing->DestroyDrawingObject();
        RunUntil([] { return !AnybodySpeaks(); }, 12);
    }

    // Before the line is gone.
    std::string AnswerTo(DrawingType pencil, const Way& way, Vector3 place) {
        std::string scene = Scenes::Active().name;
        EndDrawings();
        std::string before = LookAround(place);
        if (std::getenv("NO_DRAWING"))
            Pass(0.5f);
        else if (!Draw(pencil, way))
            return "could not be drawn";
        for (float time = 0; time < 2.2f; time += 0.1f) {
            Pass(0.1f);
            if (!Player::instance || Scenes::Active().name != scene) return "leads away";
            if (LookAround(place) != before) return "changes";
            if (Speaks(place)) return "speaks";
            if (time > 0.8f && ComesToLife()) return "lives";
        }
        if (std::getenv("LIST_DRAWINGS"))
            for (auto& drawing : Find::All<WorldDrawing>())
                printf("SILENT %s outcome %d refused by %zu, hero %d\n%s\n%s\n", drawing->object.name.c_str(),
                       int(drawing->outcome), drawing->refusedBy.size(), int(Player::instance->playerInControl.Get()), before.c_str(), LookAround(place).c_str());
        return "";
    }
};

}  // namespace

struct Drawings : ScribbledStage {};

TEST_P(Drawings, AreAnswered) {
    using enum DrawingType;
    constexpr DrawingType PENCILS[] = {Rain, Wind, Leaf, Fire, Ice, Bubble, Egg, Lodestone, Wire};
    const char* all = std::getenv("EVERY_DRAWING");
    size_t turn = all ? size_t(std::atoi(all)) : std::hash<std::string>()(GetParam());
    size_t step = all ? 1 : 7;
    Enter();
    std::map<std::string, int> answers;
    for (size_t number = all ? 0 : turn % step; number < Things().size(); number += step)
        for (size_t pencil = 0; pencil < std::size(PENCILS); pencil++) {
            if (!all && (pencil + turn) % 3) continue;
            if (!HeroIsFree(0)) ReturnToStage();
            auto things = Things();
            if (number >= things.size()) break;
            auto thing = things[number];
            std::string name = thing->name;
            if (pencil == 0 || Distance(Player::instance->transform.Position(),
                                        thing->transform.Position()) > 24)
                PutHeroBefore(thing->transform.Position());
            if (!thing || !HeroIsFree(0)) continue;
            int form = int((number + pencil + turn) % 3);
            Vector2 pixel = PixelOf(*thing);
            Vector2 screen = Graphics::ScreenSize();
            if (pixel.x < 0 || pixel.y < 0 || pixel.x > screen.x || pixel.y > screen.y) {
                answers["off the screen"]++;
                continue;
            }
            std::string answer =
                AnswerTo(PENCILS[pencil], Shape(form, pixel), thing->transform.Position());
            answers[answer]++;
            if (std::getenv("LIST_DRAWINGS"))
                printf("DRAWN %s|%s|%s|%s|%s\n", GetParam(), name.c_str(), ToText(PENCILS[pencil]).c_str(),
                       FORMS[form], answer.c_str());
            EXPECT_NE(answer, "") << ToText(PENCILS[pencil]) << " as " << FORMS[form] << " on " << name;
        }
    // Where nothing stands: ground, water, walls and the sky.
    for (auto [x, y] : {std::pair{0.25f, 0.45f}, {0.75f, 0.6f}, {0.5f, 0.9f}, {0.12f, 0.93f}})
        for (size_t pencil = 0; pencil < std::size(PENCILS); pencil++) {
            if (!all && (pencil + turn) % 3) continue;
            if (!HeroIsFree(0)) ReturnToStage();
            Vector2 pixel = Graphics::ScreenSize() * Vector2{x, y};
            int form = int((pencil + turn + size_t(x * 100)) % 3);
            auto hit = Physics::Raycast(MainCamera::instance->camera->ScreenToRay(pixel), 400,
                                        LayerMaskConstants::Terrain | LayerMaskConstants::Water |
                                            LayerMaskConstants::Interactable);
            std::string what = !hit ? "the sky" : hit->object->name;
            std::string answer = AnswerTo(PENCILS[pencil], Shape(form, pixel), hit ? hit->point : Vector3());
            answers[answer]++;
            if (std::getenv("LIST_DRAWINGS"))
                printf("DRAWN %s|%s|%s|%s|%s\n", GetParam(), what.c_str(), ToText(PENCILS[pencil]).c_str(),
                       FORMS[form], answer.c_str());
            EXPECT_NE(answer, "") << ToText(PENCILS[pencil]) << " as " << FORMS[form] << " on " << what;
        }
    for (auto& [answer, count] : answers) printf("%s: %d %s\n", GetParam(), count, answer.c_str());
}

INSTANTIATE_TEST_SUITE_P(Stages, Drawings,
                         testing::Values("Level_1x1", "Level_1x2", "Level_1x3", "Level_2x1", "Level_2x2",
                                         "Level_2x3", "Level_3x1", "Level_3x2", "Level_3x3", "Level_4x1",
                                         "Level_4x2", "Level_4x3", "Level_5x1", "Level_5x2", "Level_5x3"),
                         [](auto& stage) { return std::string(stage.param); });
