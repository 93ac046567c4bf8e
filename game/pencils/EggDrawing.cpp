/*
 * Runs an egg's life once its stroke is complete. Completion looks for a nest that is not
 * occupied; there the egg is stepped each frame through bursts of shaking, a wait and the
 * hatching, while elsewhere it rots. When hatching begins, the strokes move from the base's list
 * into an upper and a lower one, and the upper half follows a separate lid with a physics body.
 * Eating can set in before or after that split, so it handles all three lists.
 */
#include "game/pencils/EggDrawing.h"

#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "game/audio/FMODController.h"
#include "game/drawing/DrawingUtilities.h"
#include "game/pencils/Nest.h"

REFLECT(EggDrawing) {
    BASE(WorldDrawing);
    FIELD(state);
    FIELD(nest);
    OPERATION(Eat);
    OPERATION(ChangeEggState);
    OPERATION(ExitEggState);
}

static constexpr float SHAKE_DEGREES = 15, TILT_TIME = 0.15f;
static constexpr int SHAKE_CYCLES = 2;
static constexpr int CRACK_STEPS = 12;

void EggDrawing::Complete() {
    WorldDrawing::Complete();
    // Equal counts mark the first tilt of a burst, which has to start from rest.
    shakesInCycle = shakesRemaining;
    if (IsLeftOpen())
        Die();
    else
        FindNest();
    if (state == EggState::None) state = EggState::Rotting;
}

// Takes the first nest that is not occupied among the things the lines have touched. The state it
// sets keeps Complete from letting the egg rot.
void EggDrawing::FindNest() {
    for (auto& line : lines) {
        if (!line->interactionObject) continue;
        nest = line->interactionObject->GetComponent<Nest>();
        if (!nest || nest->occupied) continue;
        nest->egg = this;
        state = EggState::Shaking;
        outcome = Outcome::TakenUp;
        return;
    }
}

void EggDrawing::CreateEffectBounds() {
    WorldDrawing::CreateEffectBounds();
    attractionEffect = CreateZone("Attraction");
    attractionEffect->AddComponent<EggAttractionEffect>();
}

void EggDrawing::Activate() {
    WorldDrawing::Activate();
    if (attractionEffect) attractionEffect->GetComponent<Collider>()->SetEnabled(true);
}

namespace {
// The outline of an egg's two halves, each from left to right.
struct ShellHalves {
    std::vector<Vector3> upper, lower;

    explicit ShellHalves(const std::vector<Vector3>& points) {
        std::vector<Vector3> hull = DrawingUtilities::ConvexHull2d(points, true);  // over the top and back
        auto right = std::ranges::max_element(
            hull, [](Vector3 a, Vector3 b) { return DrawingUtilities::SortVector3(a, b) < 0; });
        // Both halves keep the rightmost point. With a hull A B C D E whose rightmost point is C,
        // the upper half is A B C and the lower one E D C.
        upper.assign(hull.begin(), right + 1);
        lower.assign(hull.rbegin(), std::make_reverse_iterator(right));
    }

    // Of a leaning egg: both halves are to meet near that height.
    void Balance(float middle) {
        // Above zero, the left end is the higher one. The upper half then gives up low points on
        // its right and the lower half high points on its left; with the opposite lean the sides
        // swap.
        float lean = upper.front().y - upper.back().y;
        if (std::abs(lean) <= 0.25f) return;
        auto& turned = lean > 0 ? upper : lower;
        // With one half turned round, the front of each half lies at the same end as the back of
        // the other. HandOver can then take from a front and append to a back without breaking the
        // order of either outline.
        std::ranges::reverse(turned);
        while (upper.size() > 3 && upper.front().y < middle) HandOver(upper, lower);
        while (lower.size() > 3 && lower.front().y > middle) HandOver(lower, upper);
        std::ranges::reverse(turned);
    }

    static void HandOver(std::vector<Vector3>& from, std::vector<Vector3>& to) {
        to.push_back(from.front());
        from.erase(from.begin());
    }
};
}  // namespace

void EggDrawing::CreateFillMesh() {
    std::vector<Vector3> points = AbstractPoints();
    // With three points or fewer there is no fill at all, which is why the other methods test both
    // halves for null.
    if (points.size() <= 3) return;
    Quaternion toLevel = LevelTurn();
    for (Vector3& point : points) point = toLevel * point;
    ShellHalves shell(points);
    shell.Balance(yMax - height / 2);

    Vector3 left = shell.lower.front(), right = shell.lower.back();
    // The outlines run from left to right and the crack runs back from right to left, which closes
    // both. Each point goes to both halves, so their edges fit until the lid flies off.
    for (int i = 0; i <= CRACK_STEPS; i++) {
        Vector3 point = Lerp(right, left, float(i) / CRACK_STEPS);
        // Steps 2, 4, 6, 8 and 10 become teeth. The ends stay level, so that they still meet the
        // outline.
        bool tooth = i % 2 == 0 && i > 0 && i < CRACK_STEPS;
        if (tooth) point.y += Random::Range(height / 8, height / 6);
        shell.upper.push_back(point);
        shell.lower.push_back(point);
    }
    auto half = [&](float centerHeight, const std::vector<Vector3>& outline) {
        auto fan =
            DrawingUtilities::MeshFromPoints({(left.x + right.x) / 2, centerHeight, right.z}, outline, {});
        // The points were levelled for the cut; this turns the mesh back to the way the egg was
        // drawn.
        for (Vector3& vertex : fan->vertices) vertex = toLevel.Inverse() * vertex;
        return MakeFill(fan);
    };
    // Each fan spreads from within its own half, so that the crack shows its teeth when the lid is off.
    topFill = half(yMin + 0.8f * height, shell.upper);
    bottomFill = half(yMax - 0.8f * height, shell.lower);
}

void EggDrawing::ActiveUpdate() {
    // A shaking or hatching egg misses the base's active step; one that is being eaten still gets
    // it.
    if (state != EggState::Shaking && state != EggState::Hatching) WorldDrawing::ActiveUpdate();
}

void EggDrawing::StepFrame() {
    WorldDrawing::StepFrame();
    if (!completed) return;
    switch (state) {
        // The flag divides this state in two: the pause before a burst, and the burst itself.
        case EggState::Shaking: return shaking ? Shake() : WaitToShake();
        case EggState::Hatching:
            if (hatchTime <= 0) return FinishHatching();
            hatchTime -= Time::Delta();
            return;
        case EggState::Eatting:
            if (eggEatCounter <= 0) return Swallow();
            eggEatCounter -= Time::Delta();
            return;
        default: return;
    }
}

void EggDrawing::WaitToShake() {
    // Tested before the delay, so hatching follows the second burst without another pause.
    if (totalShakeCycles >= SHAKE_CYCLES) {
        state = EggState::Hatching;
        return SetupHatching();
    }
    shakeDelay -= Time::Delta();
    if (shakeDelay > 0) return;
    shaking = true;
    shakeDelay = Random::Range(0.5f, 1.0f);
    // A burst ends where it began, so this is the resting rotation each time and the tilts do not
    // add up.
    centerRotation = transform.Rotation();
    tiltTimer = TILT_TIME;
}

void EggDrawing::Shake() {
    // The burst is over. The count for the next one is drawn now, and both fields get the same
    // value, so that its first tilt is recognised.
    if (shakesRemaining < 1) {
        shaking = false;
        shakesInCycle = shakesRemaining = Random::Range(2, 6);
        totalShakeCycles++;
        return;
    }
    tiltTimer -= Time::Delta();
    // The side changes with each tilt. The first burst, with three tilts, swings from 0 to -15, on
    // to 15 and back to 0 degrees, at 0.15 seconds a tilt.
    float side = (shakesRemaining + totalShakeCycles) % 2 == 0 ? SHAKE_DEGREES : -SHAKE_DEGREES;
    float from = shakesRemaining == shakesInCycle ? 0 : -side, to = shakesRemaining == 1 ? 0 : side;
    transform.SetRotation(centerRotation *
                          Quaternion::Euler(0, 0, Lerp(from, to, 1 - tiltTimer / TILT_TIME)));
    if (tiltTimer > 0) return;
    shakesRemaining--;
    tiltTimer = TILT_TIME;
}

void EggDrawing::SetupHatching() {
    // Empties the base's list before the lines are shared out, so that no line is held both there
    // and in a half.
    for (auto& line : std::exchange(lines, {})) SplitAtMiddle(line);
    Dress(topLines);
    Dress(bottomLines);
    hatchSplit = true;

    topObject = SceneObject::Create("EggTop");
    topObject->layer = object.layer;
    // The lid starts with the egg's own place, rotation and scale, so the upper half does not jump
    // when it begins to follow it.
    topObject->transform.SetPlace(transform.Position(), transform.Rotation());
    topObject->transform.SetLocalScale(transform.LocalScale());
    auto box = topObject->AddComponent<BoxCollider>();
    box->SetCenter({0, height / 2, 1});
    box->SetSize({1, 1, 0.25f});
    auto body = topObject->AddComponent<Body>();
    body->FreezeRotation(Axes::All);  // lying flat, it would be a mere line
    body->AddImpulse({float(Random::Range(-12, 12)), 9, -9});
}

void EggDrawing::SplitAtMiddle(const std::shared_ptr<Line>& line) {
    // A line wholly on one side of the middle is kept as it is; one that spans it is replaced by
    // new lines.
    float middle = yMax - height / 2;
    if (middle < line->meshBounds2d.Min().y) return topLines.push_back(line);
    if (middle > line->meshBounds2d.Max().y) return bottomLines.push_back(line);

    auto& points = line->abstractPoints;
    for (auto first = points.begin(), end = first; first != points.end(); first = end) {
        bool above = first->y > middle;
        // Each run ends before the first point on the other side. With the middle at 3, heights of
        // 1, 2, 4, 5, 2 give the runs 1 2, 4 5 and 2. A point exactly at the middle counts as
        // below. A run holds at least its first point, so the loop moves on.
        end = std::find_if(first, points.end(), [&](Vector3 point) { return (point.y > middle) != above; });
        auto run = std::make_shared<Line>(lineShader, lineColor, thickness, lineMeshType, transform);
        run->zIndex = zIndex;
        run->LoadVector3List({first, end});
        run->Complete();
        (above ? topLines : bottomLines).push_back(run);
    }
}

void EggDrawing::FinishHatching() {
    state = EggState::HatchFinished;
    for (auto* half : {&topLines, &bottomLines})
        for (auto& line : *half) line->Die(LineDeaths::Melt, Color{0, 0.3f, 0, 1}, 2, 1, {});
    if (nest) nest->HatchObject();
    KillFills();
}

void EggDrawing::UpdateLines() {
    // Until the lid exists, both halves use the egg's own matrix.
    Matrix egg = transform.ToWorld(), lid = topObject ? topObject->transform.ToWorld() : egg;
    if (topFill) Show(*topFill, lid);
    if (bottomFill) Show(*bottomFill, egg);
    WorldDrawing::UpdateLines();
    // Before the split both lists are empty, and the test at the end would remove an egg that is
    // still whole.
    if (!hatchSplit) return;

    for (auto& line : topLines) Show(*line, lid);
    for (auto& line : bottomLines) Show(*line, egg);
    // Melting lines stay until they are dead; when the last has gone, the egg is marked for
    // destruction.
    for (auto* half : {&topLines, &bottomLines}) std::erase_if(*half, [](auto& line) { return line->dead; });
    if (topLines.empty() && bottomLines.empty()) destroy = true;
}

void EggDrawing::Eat(Vector3 mouthPoint, float delay, float time) {
    eatPoint = mouthPoint;
    // StepFrame first counts this delay down; the swallowing itself then takes the time given
    // beside it.
    eggEatCounter = delay;
    swallowTime = time;
    state = EggState::Eatting;
    outcome = Outcome::TakenUp;
}

void EggDrawing::Swallow() {
    // StepFrame calls this in every frame once the delay has run out, as the state stays the same.
    // The flag keeps the effects and the removal from being started again.
    if (eatAnimationStarted) return;
    eatAnimationStarted = true;
    if (nest) nest->occupied = false;
    auto suck = [&](DrawingMesh& part) {
        part.Die(LineDeaths::SuckTowardsPoint, {}, swallowTime, 1, eatPoint);
    };
    for (auto* list : {&lines, &topLines, &bottomLines})
        for (auto& line : *list) suck(*line);
    for (auto& fill : {topFill, bottomFill})
        if (fill) suck(*fill);
    // Waits as long as the parts take to be sucked in, so they are not removed halfway.
    StartRoutine(AfterWait(Seconds(swallowTime), [this] { DestroyDrawingObject(); }));
}

void EggDrawing::ChangeEggState(EggState newState) {
    state = newState;
    // The egg starts with the pause rather than in the middle of a burst. The number of bursts
    // done is kept, so after two of them it goes straight on to hatching.
    if (newState == EggState::Shaking) shaking = false;
}

void EggDrawing::ExitEggState(EggState left) {
    // Only stops the burst; the state itself is changed elsewhere.
    if (left == EggState::Shaking) shaking = false;
}

void EggDrawing::KillFills() {
    for (auto& fill : {topFill, bottomFill})
        if (fill) fill->Die(lineDeathType, fillDecay, fadeTime, 1, center);
}

void EggDrawing::Die() {
    KillFills();
    WorldDrawing::Die();
}

void EggDrawing::DestroyDrawingObject() {
    PlaySoundAt(AudioReference::EggPencilHatch, &object);
    // The lid is an object of its own and is not given the egg as its parent, so it has to be
    // destroyed separately.
    if (topObject) topObject->Destroy();
    WorldDrawing::DestroyDrawingObject();
}
