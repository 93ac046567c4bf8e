/*
 * Turns a swiped stroke into a gust that rustles what lies along it, drives particles and reaches
 * things that wait for it. Swipes are counted while drawing, and Complete() settles on one
 * direction, which the particles, the effect and copies of the drawing then share. Course() turns
 * the strokes into evenly spaced pixels, used at completion for rustling and after activation for
 * interactions. The particle limit is one static number for all winds, changed by copying and
 * destroying them.
 */
#include "game/pencils/WindDrawing.h"

#include "engine/core/Loop.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/machines/StateMachine.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "game/foundation/ChannelLogger.h"
#include "game/level/Nudge.h"
#include "game/level/Speaker.h"
#include "game/pencils/things/Interactable.h"
#include "game/pencils/things/InteractableData.h"

static constexpr float GUST_SPEED = 100, DRIFT_SPEED = 20;  // of the gusts, and of the leaves behind them
static constexpr float GUST_REACH = 25;                     // beyond the strokes

static void LogWindDirection(const char* after, Vector3 direction) {
    ChannelLogger::LogChannel("info", LogSeverity::Message, "WindDirection After {0}: ({1}, {2}, {3})", after,
                              direction.x, direction.y, direction.z);
}

void WindDrawing::ConnectToInput() {
    WorldDrawing::ConnectToInput();
    SwipeCounter::Swipes().Subscribe(this, [this](Inputs::GestureType swipe) { SetDirection(swipe); });
}

void WindDrawing::SetDirection(Inputs::GestureType swipe) {
    LOG_DEBUG("Set direction from gesture :{0}", swipe);
    directionCounts.Count(swipe);
}

Inputs::GestureType WindDrawing::GetRandomDirection() {
    using Type = Inputs::GestureType;
    // Needs the four swipes to be consecutive in the enum, as the number drawn is cast straight
    // back.
    return Type(Random::Range(int(Type::DownSwipe), int(Type::RightSwipe) + 1));
}

void WindDrawing::Complete() {
    // The swipes come first; without any, a direction taken over from an original stays, and only
    // if that is zero too is one drawn by lot.
    if (Vector3 swiped = directionCounts.Direction(); !(swiped == Vector3::Zero)) windDirection = swiped;
    if (windDirection == Vector3::Zero) windDirection = SwipeCounter::DirectionOf(GetRandomDirection());
    LogWindDirection("Complete", windDirection);
    WorldDrawing::Complete();
    for (Vector2 pixel : Course(0)) RustleAlong(mainCamera->ScreenToRay(pixel));
}

std::vector<Vector2> WindDrawing::Course(float beyond) const {
    const float apart = Graphics::ScreenSize().y / 10;
    std::vector<Vector2> course;
    for (auto& line : lines) {
        auto points = line->GetTransformedAbstractPoints(transform);
        if (points.empty()) continue;
        points.push_back(points.back() + windDirection * beyond);
        auto pixel = [&](Vector3 point) { return mainCamera->WorldToScreen(point).XY(); };
        Vector2 last = pixel(points[0]);
        for (Vector3 point : points)
            while (Distance(last, pixel(point)) >= apart) {
                last += (pixel(point) - last).Normalized() * apart;
                course.push_back(last);
            }
    }
    return course;
}

void WindDrawing::Activate() {
    WorldDrawing::Activate();
    // 25 units at 100 a second: things are reached after a quarter of a second, when the gust has
    // come that far.
    After(GUST_REACH / GUST_SPEED).Subscribe(this, [this] { ReachWhoAsksForIt(); });
}

// Its volume ends with the strokes, and stands upright between two of which one lies behind the other.
void WindDrawing::ReachWhoAsksForIt() {
    for (Vector2 pixel : Course(GUST_REACH)) {
        auto landing = FindLanding({pixel.x, pixel.y, 0}, {});
        if (!pencilEffect || !landing || !landing->thing) continue;
        auto touch = landing->thing->GetComponent<Interactable>();
        auto speaker = touch->fsmData->GetComponent<Speaker>();
        bool asksForIt =
            speaker && !speaker->hint.empty() && touch->fsmData->mainFSM->WaitsFor(drawingInteractionEvent);
        if (asksForIt && touch->fsmData->IsSeenAlong(mainCamera->ScreenToRay(pixel)))
            touch->PencilInteraction(pencilEffect);
    }
}

Ref<Drawing> WindDrawing::NewDrawingOfThisType(const Drawing& original) {
    auto made = WorldDrawing::NewDrawingOfThisType(original);
    static_cast<WindDrawing&>(*made).windDirection = windDirection;
    LogWindDirection("NewDrawing", windDirection);
    // Each copy lowers the shared limit by one, down to 1 at the least; CreateEffectBounds() hands
    // it to the emitter.
    maxWindParticles = std::max(maxWindParticles - 1, 1);
    return made;
}

// A thin stroke still blows broadly.
void WindDrawing::GetWorldLineBounds() {
    WorldDrawing::GetWorldLineBounds();
    // Sizes jump rather than stretch: 3 becomes 8, while 5 stays 5.
    auto broad = [](float size) { return size < 4 ? 8 : size; };
    effectBounds = {broad(effectBounds.x), std::max(effectBounds.y, 4.0f), broad(effectBounds.z)};
}

void WindDrawing::CreateEffectBounds() {
    WorldDrawing::CreateEffectBounds();
    if (pencilEffect) pencilEffect->effectDirection = windDirection;
    auto emitter = effectParticleEmitter;
    if (!emitter) return;

    for (auto& system : emitter->object.GetComponentsInChildren<ParticleSystem>()) {
        float speed = system == emitter ? GUST_SPEED : DRIFT_SPEED;
        system->velocity = {windDirection.x * speed, system->velocity.y, windDirection.z * speed};
    }
    emitter->Stop();
    emitter->transform.SetLocalScale(effectBoundsInst->transform.Scale());
    emitter->maxParticles = maxWindParticles;
    // A short random wait keeps several winds from puffing in step; the emitter may be gone by
    // then, so it is tested again.
    StartRoutine(AfterWait(Seconds(Random::Range(0.0f, 0.1f)), [emitter] {
        if (emitter) emitter->Play();
    }));
}

void WindDrawing::DestroyDrawingObject() {
    maxWindParticles = 10;
    WorldDrawing::DestroyDrawingObject();
}
