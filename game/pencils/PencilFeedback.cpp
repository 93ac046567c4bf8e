/*
 * Decides what is said after drawings are completed. Watch takes a batch, drops what is already
 * destroyed and hands the rest to Answer after a delay; Answer goes down a fixed list of questions
 * and stops at the first that finds something to say. The finders search the things a drawing
 * touched, the speakers in the scene, the props of the terrain and the active quests. Terms chosen
 * here go through Say and Vary, which share their table of counts with Refuse.
 */
#include "game/pencils/PencilFeedback.h"

#include <algorithm>
#include <functional>
#include <map>

#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Localization.h"
#include "engine/machines/StateMachine.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/terrain/Decoration.h"
#include "engine/terrain/Terrain.h"
#include "engine/terrain/Theme.h"
#include "engine/ui/Canvas.h"
#include "game/creatures/Creature.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/level/Speaker.h"
#include "game/pencils/ComboDrawing.h"
#include "game/pencils/things/InteractableData.h"
#include "game/progress/NPCQuestController.h"
#include "game/progress/QuestData.h"

using Outcome = WorldDrawing::Outcome;

static constexpr float MOMENT = 0.6f, SPEAKS_FOR = 4;
// Counted per term or hint and not per speaker, so speakers who use the same term move through its
// variants together.
static std::map<std::string, int> timesSaid;

// A storm's cloud counts as the storm.
static DrawingType KindOf(const WorldDrawing& drawing) {
    return drawing.pencilEffect ? drawing.pencilEffect->effectType : drawing.drawingType;
}

// Who was touched in vain and wants something else, or is content. Foes have words of their own.
static Ref<Speaker> RefusedBy(const WorldDrawing& drawing, bool isContent) {
    for (auto& thing : drawing.refusedBy) {
        if (!thing || thing->IsFoe()) continue;
        bool isAlive = thing->GetComponent<Player>() || thing->GetComponent<Creature>();
        // A hero or creature gets its speaker through Speaker::Of; anything else speaks only if it
        // has a Speaker component itself.
        auto speaker = isAlive ? Speaker::Of(thing->object) : thing->GetComponent<Speaker>();
        // With isContent false this takes a thing that has a hint, with true one that has none.
        if (speaker && speaker->IsSeen() && speaker->hint.empty() == isContent) return speaker;
    }
    return {};
}

static Ref<Speaker> FrozenUnder(const WorldDrawing& drawing) {
    for (auto& thing : drawing.refusedBy) {
        auto creature = thing ? thing->GetComponent<Creature>() : nullptr;
        if (!creature || !creature->IsFrozen()) continue;
        if (auto speaker = Speaker::Of(creature->object); speaker->IsSeen()) return speaker;
    }
    return {};
}

static bool IsUnderDisplay(const Speaker& speaker) {
    auto camera = Camera::Main();
    if (!camera) return false;
    Vector2 seen = camera->WorldToScreen(speaker.Chest()).XY();
    // A speaker whose chest lies behind a piece of the display is passed over by WhoWaitsFor,
    // although the camera may see it.
    return std::ranges::any_of(Canvas::SeenBeforeWorld(),
                               [seen](const Rect& piece) { return piece.Contains(seen); });
}

// The nearest thing in sight that waits for this very pencil.
static Ref<Speaker> WhoWaitsFor(const WorldDrawing& drawing, float within,
                                const std::function<float(const Speaker&)>& distanceTo) {
    // "within" shrinks to the best distance so far, so a later speaker must be strictly nearer to
    // replace the one found. Its unit is that of distanceTo: world units for JustMissed, pixels on
    // the screen for WhoCallsFor.
    Ref<Speaker> nearest;
    std::string_view event = Constants::GetFSMEventFromDrawingType(KindOf(drawing));
    for (auto& speaker : Find::All<Speaker>()) {
        auto thing = speaker->GetComponent<InteractableData>();
        if (speaker->hint.empty() || !thing || !thing->mainFSM || !thing->mainFSM->WaitsFor(event)) continue;
        float distance = distanceTo(*speaker);
        if (distance >= within || !speaker->IsSeen() || IsUnderDisplay(*speaker)) continue;
        within = distance;
        nearest = speaker;
    }
    return nearest;
}

static Ref<Speaker> JustMissed(const WorldDrawing& drawing) {
    constexpr float MISSED_BY = 16;
    // Half the larger side is added because the distance is taken from the middle of the drawing.
    // At width 10, depth 4 and scale 2 the size is 20, and the reach 16 + 10 = 26.
    float size = std::max(drawing.width, drawing.depth) * drawing.transform.LocalScale().x;
    Vector3 place = (drawing.pencilEffect ? drawing.pencilEffect->transform : drawing.transform).Position();
    return WhoWaitsFor(drawing, MISSED_BY + size / 2, [place](const Speaker& speaker) {
        return Distance(speaker.transform.Position(), place);
    });
}

// Farther away on the screen, nobody would find whoever calls.
static Ref<Speaker> WhoCallsFor(const WorldDrawing& drawing) {
    constexpr float FARTHEST = 0.75f;  // of the screen's height
    auto camera = Camera::Main();
    if (!camera) return {};
    Vector2 drawn = drawing.screenBounds.Center();
    return WhoWaitsFor(drawing, FARTHEST * Graphics::ScreenSize().y, [=](const Speaker& speaker) {
        return Distance(camera->WorldToScreen(speaker.Chest()).XY(), drawn);
    });
}

// A term and those that are named after it, "TERM_2" and so on, take turns.
static std::string Vary(const std::string& term) {
    // With only TERM and TERM_2 in the texts, the first call counts 1 and gives TERM, the second
    // counts 2 and gives TERM_2, the third finds no TERM_3, sets the count back to 1 and gives
    // TERM again.
    int& count = timesSaid[term];
    std::string next = Format("{0}_{1}", term, ++count);
    if (count > 1 && Localization::Find(next)) return next;
    count = 1;
    return term;
}

static void Say(Speaker& speaker, const std::string& term) {
    // A term without a text is passed over in silence, and its count stays as it was.
    if (Localization::Find(term)) speaker.Say(Vary(term), SPEAKS_FOR);
}

static void Refuse(Speaker& thing) {
    // Things with the same hint share this count: the first and second refusal remind, the third
    // says that it is unmoved, and so on in threes.
    bool isRepeated = ++timesSaid[thing.hint] % 3 == 0;
    isRepeated ? Say(thing, "Things/Unmoved") : thing.Remind();
}

void PencilFeedback::HeroSays(const std::string& term) {
    if (auto hero = Player::instance) Say(*Speaker::Of(hero->object), term);
}

static bool IsOnFoe(const WorldDrawing& drawing) {
    // Tease stands last in the condition, so it is called only for a foe that is seen. The search
    // ends at the first that returns true; if none does, Answer goes on to its next question.
    return std::ranges::any_of(drawing.refusedBy, [](auto& thing) {
        return thing && thing->IsFoe() && Speaker::Of(thing->object)->IsSeen() && thing->Tease();
    });
}

// Whoever draws in a fight means the foe, also when it has run on since the first stroke, leapt up or dived.
static bool IsWhereFoeWas(const WorldDrawing& drawing) {
    constexpr float FARTHEST_RUN = 30, FARTHEST_LEAP = 60;
    // What is drawn beside one that flies lies far behind him.
    constexpr float BESIDE = 0.3f;  // of the screen's height
    Vector2 drawn = drawing.screenBounds.Center();
    auto camera = Camera::Main();
    for (auto& speaker : Find::All<Speaker>()) {
        auto foe = speaker->GetComponent<InteractableData>();
        if (!foe || !foe->IsFoe() || !foe->CanBeTeased() || foe->mainFSM->Get<bool>("isBeaten")) continue;
        // Height is left out of the distance below, so a foe high in the air still counts by its
        // place on the ground.
        Vector3 way = speaker->transform.Position() - drawing.transform.Position();
        bool isSeen = speaker->IsSeen();
        bool isBeside =
            isSeen && camera &&
            Distance(drawn, camera->WorldToScreen(speaker->Chest()).XY()) < BESIDE * Graphics::ScreenSize().y;
        // A foe close to the drawing on the screen passes at any distance in the world. Otherwise
        // one in sight may be 30 away and one out of sight 60.
        if (!isBeside && Vector3(way.x, 0, way.z).Length() > (isSeen ? FARTHEST_RUN : FARTHEST_LEAP))
            continue;
        // The hero speaks for a foe out of sight. One in sight says that it was missed if it
        // answers to this kind of drawing, and is teased if not. Each way ends the search, so one
        // foe at most is dealt with.
        if (!isSeen)
            PencilFeedback::HeroSays("Foe/Gone");
        else if (foe->mainFSM->Answers(Constants::GetFSMEventFromDrawingType(KindOf(drawing))))
            Say(*speaker, "Foe/Missed");
        else
            foe->Tease();
        return true;
    }
    return false;
}

static std::string WordsOfPropUnder(const WorldDrawing& drawing) {
    auto terrain = Terrain::Active();
    auto camera = Camera::Main();
    if (!terrain || !camera) return "";
    // The prop is sought along the camera's ray through the drawing, thus where the drawing
    // appears to lie on the screen.
    Vector2 seen = camera->WorldToScreen(drawing.transform.Position()).XY();
    const Prop* prop = terrain->PropAlong(camera->ScreenToRay(seen), Physics::FAR);
    return prop ? prop->traits->says : "";
}

// Somebody in the village may have asked for it, whatever it is drawn on.
static std::string WordsOfQuestFor(const WorldDrawing& drawing) {
    if (!NPCQuestController::Exists()) return "";
    auto& quests = NPCQuestController::Instance();
    for (auto& quest : quests.ActiveQuest()) {
        if (quest->ActionAttribute != PlayerActionAttribute::DrawingType) continue;
        auto isAsked = [&](auto& wanted) { return wanted.Target == ToText(KindOf(drawing)); };
        auto progress = quests.GetNPCQuestProgress(quest->ID);
        if (!progress || std::ranges::none_of(quest->Condition, isAsked)) continue;
        // A quest that asks for this kind but has any other status does not end the search; a
        // later one may still give words.
        if (progress->status == NPCQuestStatus::InProgress) return "Drawing/Counts";
        if (progress->status == NPCQuestStatus::Completed) return "Drawing/CountsEnough";
    }
    return "";
}

static bool IsDot(const Ref<WorldDrawing>& drawing) {
    constexpr float SMALLEST = 0.04f;  // of the screen's shorter side
    Vector2 screen = Graphics::ScreenSize();
    // The larger side counts, so a long thin line is no dot. On a screen of 1920 by 1080 the limit
    // is 0.04 * 1080 = 43.2 pixels.
    return std::max(drawing->screenBounds.width, drawing->screenBounds.height) <
           SMALLEST * std::min(screen.x, screen.y);
}

// Wind that blew through a cloud is its storm by now.
static Ref<WorldDrawing> WhatItBecame(const Ref<WorldDrawing>& drawing) {
    // A drawing that is gone is passed on as it is, for Answer to count it as taken up.
    if (!drawing || drawing->drawingType != DrawingType::Wind) return drawing;
    auto storm = drawing->object.GetComponentInParent<ComboDrawing>();
    return storm ? Ref<WorldDrawing>(storm) : drawing;
}

static void Answer(std::vector<Ref<WorldDrawing>> drawn) {
    // The storm has to replace its wind before the outcomes are read, since it is the storm's
    // outcome that counts then.
    std::ranges::transform(drawn, drawn.begin(), WhatItBecame);
    // One that is gone so soon was eaten, or popped.
    auto isTakenUp = [](auto& drawing) { return !drawing || drawing->outcome == Outcome::TakenUp; };
    // One drawing taken up silences the whole batch. Past this line no entry is null, and the
    // steps below rely on that.
    if (std::ranges::any_of(drawn, isTakenUp)) return;
    std::erase_if(drawn, [](auto& drawing) { return drawing->outcome == Outcome::LeftOpen; });
    if (drawn.empty()) return PencilFeedback::HeroSays("Drawing/CloseLine");
    if (std::ranges::all_of(drawn, IsDot)) return PencilFeedback::HeroSays("Drawing/TooSmall");
    for (auto& drawing : drawn)
        if (auto creature = FrozenUnder(*drawing)) return Say(*creature, "Drawing/TouchesIceBlock");
    // Things that want something else go before the content ones, which are asked only after foes,
    // near misses and quests.
    for (auto& drawing : drawn)
        if (auto thing = RefusedBy(*drawing, false)) return Refuse(*thing);
    if (std::ranges::any_of(drawn, [](auto& drawing) { return IsOnFoe(*drawing); })) return;
    for (auto& drawing : drawn)
        if (auto thing = JustMissed(*drawing)) return Say(*thing, "Things/Missed");
    // From here on, questions about a place or a kind go to the last drawing alone, so that a
    // batch gets one answer.
    if (IsWhereFoeWas(*drawn.back())) return;
    if (auto words = WordsOfQuestFor(*drawn.back()); !words.empty()) return PencilFeedback::HeroSays(words);
    for (auto& drawing : drawn)
        if (auto touched = RefusedBy(*drawing, true))
            return Say(*touched, Format("Drawing/Touches_{0}", KindOf(*drawing)));
    if (auto words = WordsOfPropUnder(*drawn.back()); !words.empty()) return PencilFeedback::HeroSays(words);
    if (auto thing = WhoCallsFor(*drawn.back())) return Say(*thing, "Things/Calls");
    PencilFeedback::HeroSays(Format("Drawing/Needs_{0}", KindOf(*drawn.back())));
}

void PencilFeedback::Watch(std::vector<Ref<WorldDrawing>> drawn) {
    auto hasAny = [&](Outcome outcome) {
        return std::ranges::any_of(drawn, [=](auto& drawing) { return drawing->outcome == outcome; });
    };
    // Both outcomes are read before the destroyed drawings are erased, or the two answers at the
    // end could not be given.
    bool isLeftOpen = hasAny(Outcome::LeftOpen), isOffTheGround = hasAny(Outcome::OffTheGround);
    // An egg that is left open stays for a moment, and may still be eaten.
    std::erase_if(drawn, [](auto& drawing) { return drawing->object.IsDestroyed(); });
    // The lambda holds its own copy of the list, which outlives this call. Drawings may vanish
    // during the delay, so Answer checks each again.
    if (!drawn.empty())
        return void(After(MOMENT).Subscribe(DrawingManager::instance, [drawn] { Answer(drawn); }));
    // Reached only when nothing of the batch is left. An open line is named before one off the
    // ground, and an empty batch stays silent.
    if (isLeftOpen) return HeroSays("Drawing/CloseLine");
    if (isOffTheGround) HeroSays("Drawing/OffTheGround");
}
