#include "game/hero/PlayerController.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/machines/StateMachine.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavigationShapes.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Overlays.h"
#include "engine/ui/Selection.h"
#include "engine/ui/Text.h"
#include "game/backend/PlayerTitleData.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/Constants.h"
#include "game/hero/Inputs.h"
#include "game/hero/LeftJoystick.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Player.h"
#include "game/hero/StandingPicture.h"
#include "game/level/Nudge.h"
#include "game/level/Speaker.h"
#include "game/pencils/things/Interactable.h"
#include "game/pencils/things/InteractableData.h"

REFLECT(PlayerController) {
    FIELD(keyMoveSpeed);
    OPERATION(SetupMovementControlsFromSettings);
    OPERATION(WeaponSlash);
    OPERATION(WeaponStab);
    OPERATION(ToolDefault);
}

static constexpr float KEY_STRIDE = 10;  // keys send the hero this far ahead
static constexpr float KEY_YAW = 50;     // so that up is up on the screen

namespace {
struct PointedThing {
    RaycastHit hit;
    Ref<Interactable> thing;
};
}  // namespace

// On the object or below it. One with a collider of its own is only hit by that: what lies around it may be
// the zone in which it hears the hero.
static Ref<Interactable> ThingOf(const SceneObject& object) {
    if (auto own = object.GetComponent<Interactable>()) return own;
    auto below = object.GetComponentInChildren<Interactable>();
    return below && !below->object.GetComponent<Collider>() ? below : nullptr;
}

// All things along the ray, the one that is hit nearest to the hero first.
static std::vector<PointedThing> ThingsAlong(const Ray& ray, Vector3 hero) {
    std::vector<PointedThing> things;
    for (auto& hit : Physics::RaycastAll(ray, Physics::FAR, ~uint32_t(LayerMaskConstants::Rararadi))) {
        if (hit.object->tag == "Terrain") continue;  // its pools hang below it
        auto thing = ThingOf(*hit.object);
        if (thing && thing->allowInteract) things.push_back({hit, thing});
    }
    std::ranges::stable_sort(things, {}, [&](auto& one) { return Distance(hero, one.hit.point); });
    return things;
}

// What a boss has given away lies at his feet, where all of his volume would be in its way.
static bool IsFindSeenBefore(const Interactable& thing, const Ray& ray) {
    float away = Dot(thing.fsmData->transform.Position() - ray.origin, ray.direction);
    auto picture = StandingPicture::SeenAlong(ray, away);
    return picture && picture->beside == 0;
}

// Where a tap sends the hero whose ray ends on this ground.
static Vector3 GoalAlong(const Ray& ray, const RaycastHit& ground, Vector3 hero) {
    constexpr float HIDES_THE_HERO = 12, BEFORE_IT = 8;
    if (auto picture = StandingPicture::SeenAlong(ray, ground.distance)) return picture->PlaceFor(hero);
    if (auto animal = FootOfAnimalAlong(ray, ground.distance))
        return StandingPicture::PlaceBeside(*animal, BEFORE_IT, hero);
    for (auto& hit : Physics::RaycastAll(ray, ground.distance)) {
        if (auto standing = hit.object->GetComponent<StandingPicture>()) return standing->PlaceFor(hero);
        auto block = hit.object->GetComponent<NavigationObstacle>();
        if (block && block->size.x * std::abs(block->transform.Scale().x) >= HIDES_THE_HERO)
            return StandingPicture::PlaceBeside(block->transform.Position(), BEFORE_IT, hero);
    }
    return ground.point;
}

void PlayerController::OnCreate() {
    player = GetComponent<Player>();
    walking.Skip(1).Subscribe(this, [this](bool walks) {
        player->EnableWalkingParticle(walks);
        player->SetAction(walks ? RararadiAction::Walking : RararadiAction::Idle);
        tapped.reached = Time::Now();
    });
}

void PlayerController::OnStart() {
    player->playerInControl.Is(false).Subscribe(this, [this] { buttonsBefore = Canvas::SeenBeforeWorld(); });
    NowAndEvery(0.1f).Where([this] { return CheckForPlayerInput(); }).Once(this, [this] { Init(); });
}

bool PlayerController::CheckForPlayerInput() const { return bool(Inputs::Instance()); }

PlayerController::MovementStyle PlayerController::Style() const {
    return movementControls ? movementControls->movementStyle.Get() : MovementStyle::None;
}

void PlayerController::Init() {
    auto inputs = Inputs::Instance();
    if (!inputs) return;
    sceneSubscriptions.Dispose();
    ClearSubscriptions();

    movementControls = Find::First<MovementControls>();
    if (movementControls) {
        auto stored =
            PlayerTitleData::TryLoadSetting<int>(PlayerTitleData::PlayerTitleData_Key_ControlSchemeKey);
        inputs->SetJoystickInput(movementControls->joystick);
        movementControls->movementStyle = stored ? MovementStyle(*stored) : GetControlSchemeByPlatform();
        sceneSubscriptions += movementControls->movementStyle.Subscribe(
            this, [this](MovementStyle style) { SetupMovementControls(style); });
    }
    if (auto camera = MainCamera::instance) {
        forward = (camera->transform.Forward() * Vector3(1, 0, 1)).Normalized();
        right = Quaternion::Euler(0, 90, 0) * forward;
    }
    walking = false;
    wish.reset();
    sceneSubscriptions += inputs->Touch.Is(false).Subscribe(this, [this] { initTap = false; });
    initialized = true;
}

void PlayerController::SetupMovementControls(MovementStyle style) {
    if (style == MovementStyle::Classic) return SetupClassicControl();
    if (style == MovementStyle::Modern) return SetupModernControl();
    SetupNoControl();
}

void PlayerController::SetupMovementControlsFromSettings(MovementStyle selection) {
    if (movementControls) movementControls->movementStyle = selection;
}

void PlayerController::SetupClassicControl() {
    ClearSubscriptions();
    auto inputs = Inputs::Instance();
    if (!inputs) return;
    auto& list = movementActionSubscriptions;
    list += inputs->InputPosition.Subscribe(this, [this](Vector3 position) {
        if (!resetInput && position != Vector3::Zero) CheckTouchTarget(position);
    });
    list += EveryFrameEnd().Subscribe(inputs, [this, inputs] {
        if (!inputs->GetTouchInput()) resetInput = false;
    });
    list += EveryFrame().Subscribe(inputs, [this] {
        if (hasFocus) KeyboardMovementUpdate();
    });
    list += inputs->Movement.Subscribe(this, [this](Vector2 direction) {
        if (direction != Vector2::Zero) Move(direction);
    });
}

void PlayerController::SetupModernControl() {
    ClearSubscriptions();
    auto inputs = Inputs::Instance();
    if (!inputs) return;
    movementActionSubscriptions += inputs->observableGesture.Subscribe(this, [this](auto& gesture) {
        using enum Inputs::GestureType;
        if (gesture.type == DownSwipe || gesture.type == UpSwipe) WeaponSlash();
        if (gesture.type == LeftSwipe || gesture.type == RightSwipe) WeaponStab();
        if (gesture.type == SingleTap) CheckTouchTarget(gesture.point);
    });
}

// A press on the interface also spoils the frame after it.
bool PlayerController::PointerIsFree() {
    if (Time::Frame() <= blockedUntilFrame) return false;
    if (Inputs::Instance()->AllowedToMoveHere()) return true;
    blockedUntilFrame = Time::Frame() + 1;
    return false;
}

// Not what a finger passes that is held down to steer.
static bool IsTap() {
    auto& touches = Input::Touches();
    return touches.empty() || touches.front().phase == TouchPhase::Began ||
           touches.front().phase == TouchPhase::Ended;
}

static bool AreNearby(Vector2 spot, Vector2 other) {
    constexpr float SHARE = 0.06f;
    return Distance(spot, other) < SHARE * Graphics::ScreenSize().y;
}

void PlayerController::CheckTouchTarget(Vector3 screenPoint) {
    bool isFree = player->AllowMovement();
    if (!isFree && (!IsTap() || Overlays::TakeControl() || DrawingManager::IsPencilInUse())) return;
    if (!PointerIsFree() || !MainCamera::instance) return;
    Vector2 spot = screenPoint.XY();
    auto wasThere = [spot](const Rect& button) { return button.Contains(spot); };
    if (!isFree && std::ranges::any_of(buttonsBefore, wasThere)) return;
    Wish asked = WishAt(spot);
    if (isFree) return Follow(asked, spot);
    if (!asked.thing) NudgeAlong(asked.ray);
    if (player->IsBusy() && !IsForWhatHeDoes(spot)) wish = asked;
}

PlayerController::Wish PlayerController::WishAt(Vector2 spot) const {
    Ray ray = MainCamera::instance->camera->ScreenToRay(spot);
    auto things = ThingsAlong(ray, transform.Position());
    auto pointed = std::ranges::find_if(things, [&](auto& one) { return IsMeant(*one.thing, ray); });
    Wish asked{.ray = ray, .since = Time::Now()};
    if (pointed == things.end() || IsFindSeenBefore(*pointed->thing, ray)) return asked;
    asked.thing = pointed->thing;
    asked.collider = pointed->hit.collider.Id();
    return asked;
}

void PlayerController::Follow(const Wish& asked, Vector2 spot) {
    if (IsTap() || !AreNearby(spot, tapped.spot)) wish.reset();
    if (IsTappedAgain(spot, bool(asked.thing))) return DealWith(tapped.thing, tapped.collider);
    NoteTap(spot, asked.thing, asked.collider);
    if (asked.thing) return DealWith(asked.thing, asked.collider);
    if (IsTap()) NudgeAlong(asked.ray);
    if (auto ground = Physics::Raycast(asked.ray, Physics::FAR, LayerMaskConstants::Terrain))
        return WalkAlong(asked, *ground);
    auto things = ThingsAlong(asked.ray, transform.Position());
    if (!things.empty()) WalkTo(things[0].thing->transform.Position(), things[0].thing, true);
}

static bool IsReachable(Vector3 point, Vector3 hero) { return Navigation::FindPath(hero, point).complete; }

static bool IsAsNearAsWaysLead(Vector3 place, Vector3 hero) {
    constexpr float NEAR = 3;
    NavigationPath path = Navigation::FindPath(hero, place);
    if (path.complete || !path.Found()) return false;
    Vector3 left = path.corners.back() - hero;
    return Vector2{left.x, left.z}.Length() < NEAR;
}

// What bars the way may be about to go: a gate that opens, a rock that bursts.
void PlayerController::WalkAlong(Wish asked, const RaycastHit& ground) {
    Vector3 hero = transform.Position(), goal = GoalAlong(asked.ray, ground, hero);
    bool isNearest = IsTap() && IsAsNearAsWaysLead(goal, hero);
    if (isNearest) Speaker::TellWhatBars(goal);
    WalkTo(goal, nullptr, true);
    if (!IsTap() || IsReachable(ground.point, hero)) return;
    asked.barredPlace = ground.point;
    asked.isExplained = isNearest || goal != ground.point;
    wish = asked;
}

// Whoever tapped on a bush or on water sees why. A thing and open ground look as if he could go there.
void PlayerController::ExplainStop(Wish& barred) {
    constexpr float OPEN_GROUND = 2, FAR_OFF = 12;
    if (std::exchange(barred.isExplained, true)) return;
    Vector3 place = *barred.barredPlace, hero = transform.Position();
    if (barred.collider) {
        if (barred.thing && !barred.thing->IsInReachOf(hero)) Speaker::TellWhatBars(place);
        return;
    }
    if (Navigation::NearestPoint(place, OPEN_GROUND) && Distance(place, hero) > FAR_OFF)
        Speaker::TellWhatBars(place);
}

// Once he is free and there is a way. A tap that waits for a way is soon forgotten.
void PlayerController::OnFrame() {
    constexpr float PATIENCE = 1.5f;
    if (!wish) return;
    bool isBusy = player->Moving() || player->IsBusy() || player->IsSwinging();
    if (isBusy) wish->since = Time::Now();
    bool isForgotten = Time::Now() - wish->since > PATIENCE;
    if (isForgotten || Overlays::TakeControl() || DrawingManager::IsPencilInUse()) return wish.reset();
    if (isBusy || !player->AllowMovement()) return;
    if (wish->barredPlace && !IsReachable(*wish->barredPlace, transform.Position()))
        return ExplainStop(*wish);
    Wish asked = *std::exchange(wish, {});
    if (asked.collider) return DealWith(asked.thing, asked.collider);
    if (auto ground = Physics::Raycast(asked.ray, Physics::FAR, LayerMaskConstants::Terrain))
        WalkAlong(asked, *ground);
}

// Whether the press means the thing that was tapped last, whatever lies under the finger by now. A hasty one
// always does, also when that thing is finished meanwhile: else the hero would walk off. So does a slow one,
// until its finger rests long enough to steer. A later one does while he is still at a thing that takes
// several blows.
bool PlayerController::IsTappedAgain(Vector2 spot, bool pointsAtThing) {
    constexpr float HASTE = 0.4f, SLOW_PRESS = 1;
    if (!tapped.collider || !AreNearby(spot, tapped.spot)) return false;
    bool isLeft = tapped.thing && tapped.thing->object.IsActive();
    bool isHasty = Time::Now() - tapped.pressed < (IsTap() ? HASTE : SLOW_PRESS);
    if (IsTap()) {
        bool takesBlows = isLeft && tapped.thing->CanInteract(player->activeTool);
        tapped.again = isHasty || (takesBlows && !pointsAtThing && IsAtTapped());
        if (tapped.again && isLeft) tapped.pressed = Time::Now();
    }
    return isHasty || tapped.again;
}

// Whoever taps a mushroom once more while it bounces the hero does not want him back.
bool PlayerController::IsForWhatHeDoes(Vector2 spot) const {
    constexpr float LEAP = 2;
    return AreNearby(spot, tapped.spot) && Time::Now() - std::max(tapped.pressed, tapped.reached) < LEAP;
}

bool PlayerController::IsAtTapped() const {
    constexpr float DEED = 1.5f;
    return player->Moving() || Time::Now() - tapped.reached < DEED;
}

// Whoever steers the hero by taps in one spot is not held up by a thing that comes under the finger.
void PlayerController::NoteTap(Vector2 spot, Ref<Interactable> thing, uint64_t collider) {
    constexpr float STRIDE = 1.5f;
    if (!IsTap()) {
        if (thing != tapped.thing) tapped.collider = 0;
        return;
    }
    float now = Time::Now();
    bool isOnTheWay = !tapped.collider && AreNearby(spot, tapped.spot) && now - tapped.pressed < STRIDE;
    if (thing && !isOnTheWay)
        tapped = {thing, collider, spot, now, now};
    else
        tapped = {.spot = spot, .pressed = now};
}

void PlayerController::DealWith(Ref<Interactable> thing, uint64_t collider) {
    if (!thing || !thing->object.IsActive() || !thing->allowInteract) return;
    bool isNextBlow = player->IsSwinging() && thing->CanInteract(player->activeTool) &&
                      thing->IsInReachOf(transform.Position());
    if (isNextBlow && IsTap()) wish = {.thing = thing, .collider = collider, .since = Time::Now()};
    if (isNextBlow) return;
    player->ClickedTarget(collider, thing);
    // What it did may have taken control away.
    if (!thing || !player->AllowMovement()) return;
    Vector3 hero = transform.Position(), place = thing->PlaceFor(hero);
    WalkTo(thing->transform.Position(), thing, true);
    bool isStill = !thing->creatureData && !thing->fsmData->IsFoe();
    if (!IsTap() || !isStill || thing->IsInReachOf(hero) || IsReachable(place, hero)) return;
    wish = {.thing = thing, .collider = collider, .since = Time::Now(), .barredPlace = place};
}

// A thing is as large as its drawing: beside that the ground behind it is meant, though its volume is larger.
bool PlayerController::IsMeant(Interactable& thing, const Ray& ray) const {
    auto data = thing.fsmData;
    if (!data || !data->mainFSM) return false;
    if (!data->IsSeenAlong(ray)) return false;
    if (thing.AnswersTouch()) return true;
    if (!player->activeTool) return false;
    bool usable = thing.CanInteract(player->activeTool) || data->isPuzzleObject;
    return data->health || (usable && data->mainFSM->HasGlobalTransition(Constants::ToolInteractionEvent));
}

void PlayerController::WalkTo(Vector3 point, Ref<Interactable> thing, bool touchMovement) {
    if (player->SetWalkTarget(point, thing, touchMovement)) walking = true;
}

void PlayerController::KeyboardMovementUpdate() {
    Vector3 keys{Input::Axis("Horizontal"), 0, Input::Axis("Vertical")};
    bool wereHeld = keysHeld;
    keysHeld = player->AllowMovement() && keys.SquaredLength() > 0.01f;
    if (keysHeld) {
        wish.reset();
        Selection::Select(nullptr);  // the same keys would wander through the buttons
        WalkTo(transform.Position() + Quaternion::Euler(0, KEY_YAW, 0) * keys * KEY_STRIDE, nullptr, false);
    } else if (wereHeld) {
        walking = false;  // at once, not a stride later
    }
}

void PlayerController::Move(Vector2 input) {
    if (!player->AllowMovement()) return;
    wish.reset();
    Vector3 stride = (right * input.x + forward * input.y) * keyMoveSpeed * Time::PhysicsStep();
    Vector3 feet = transform.Position();  // not before the body, as the drawing's are: up would be slower
    feet.y = player->footOffset->transform.Position().y;
    WalkTo(feet + stride, nullptr, false);
}

void PlayerController::WeaponSlash() {
    if (player->AllowMovement()) Swing("Slash", InteractionType::Slash);
}

void PlayerController::WeaponStab() {
    if (player->AllowMovement()) Swing("Stab", InteractionType::Stab);
}

void PlayerController::ToolDefault(std::string name) { Swing(name, InteractionType::Default); }

void PlayerController::Swing(const std::string& name, InteractionType type) {
    if (!player->activeTool) return;
    if (player->debugField) player->debugField->text = name;
    player->PlayInteractAnimation(type);
    player->PerformAllInteractTargetActions();
}
