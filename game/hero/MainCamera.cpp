#include "game/hero/MainCamera.h"

#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/terrain/Terrain.h"
#include "engine/terrain/TerrainMap.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/hero/Inputs.h"
#include "game/hero/Player.h"
#include "game/level/RespawnController.h"
#include "game/menus/hub/HubEditController.h"

REFLECT(MainCamera) {
    BASE(SceneCamera);
    FIELD(worldDrawCanvas);
    FIELD(worldRelationalPosition);
    FIELD(distanceOffset);
    FIELD(narrowestView);
    FIELD(foesReach);
    FIELD(nearestToFoe);
    FIELD(posLerpPerc);
    FIELD(rotLerpPerc);
    FIELD(hubItemFocusTime);
    FIELD(hubCameraPanSpeed);
    FIELD(hubCameraZoomSpeed);
    FIELD(minMaxPanX);
    FIELD(minMaxPanZ);
    FIELD(minMaxZoom);
    FIELD(targetOffset);
    PROPERTY(followPlayer, FollowPlayer, SetFollowPlayer);
    OPERATION(ResetToPlayer);
    OPERATION(ResetToSpawn);
    OPERATION(LockedOnPlayer);
    OPERATION(DisableLockedOnPlayer);
    OVERLOAD(SetTarget, void(Ref<SceneObject>));
    OPERATION(StepBack);
    OPERATION(KeepInView);
    OPERATION(Raise);
    OPERATION(Enable);
    OPERATION(Disable);
    OPERATION(EditModeChanged);
}

namespace {
struct CameraReadiness {
    Property<bool> ready;
};
}  // namespace

static Property<bool>& CameraReady() { return Loop::Get().Part<CameraReadiness>().ready; }

static float HeightByWidth() { return Graphics::ScreenSize().y / Graphics::ScreenSize().x; }

// What a share in every physics step comes to in this frame.
static float ShareOfFrame(float shareOfStep) {
    return 1 - std::pow(1 - Clamp01(shareOfStep), Time::Delta() / Time::PhysicsStep());
}

static const Transform* HubFrame() {
    auto manager = DrawingManager::instance;
    return manager && manager->drawingTransformPoint ? &manager->drawingTransformPoint->transform : nullptr;
}

// A camera that stands back sees past the map's lower edge. It moves up the map instead, by a part of what it
// sees more than on a wide screen: the hero then stands lower in the picture.
static Vector3 KeptOverTheMap(const MainCamera& main, Vector3 eye) {
    constexpr float MOST = 0.85f;
    if (!main.camera || !Terrain::Active() || main.DistanceForWindow() == 1) return eye;
    auto [toBottom, toMiddle] = main.SeenAhead(eye.y);
    float pastTheEdge = -(TerrainMap::FromWorld(eye).y + toBottom);
    float gained = (toMiddle - toBottom) * (1 - 1 / main.DistanceForWindow());
    return eye + TerrainMap::ToWorld({0, std::max(0.0f, std::min(pastTheEdge, MOST * gained))});
}

// For a foe who is so far outside of the picture. Where he is too far from the hero to show both, the camera
// gradually leaves him and returns to the hero.
static float KeptBehind(float outside, float most) {
    return std::max(0.0f, std::min(outside, 2 * most - outside));
}

void MainCamera::WaitFor(std::function<void()> action) { CameraReady().OnceTrue({}, std::move(action)); }

void MainCamera::ClaimSceneCamera() {
    TurnOffAllOthers();
    SceneCamera::ClaimSceneCamera();
    instance = this;
    camera = GetComponent<Camera>();
    if (camera) usualFarthest = camera->farthest;
}

void MainCamera::OnSceneStart() {
    originalWorldRelationalPosition = worldRelationalPosition;
    Player::WaitFor(
        [this] {
            InitPlayerFollow();
            CameraReady() = true;
        },
        this);
    if (Constants::GetActiveSceneName() == Constants::Scene_Bookshelf_Cutscene) CameraReady() = true;
    UpdateFov(HeightByWidth());
}

void MainCamera::OnDestroy() {
    if (instance.Id() == Id()) instance = nullptr;
}

void MainCamera::InitPlayerFollow() {
    if (foundHero) return;
    foundHero = true;
    localRotation = transform.LocalRotation();
    object.SetParent(nullptr);
    playerStaticPos = Player::instance->transform.Position();
}

// In every frame, not in every physics step: the hero is shown between its steps, and would judder.
void MainCamera::OnLateFrame() {
    // Unfinished strokes hang before the camera, and would be left behind: no ring would close.
    if (DrawingManager::PM_HasDrawing()) return;
    if (HeightByWidth() != lastAspect) UpdateFov(HeightByWidth());
    if (foundHero && Player::instance && FollowPlayer()) Follow();
}

Vector3 MainCamera::FollowTarget() const {
    Vector3 hero = Player::instance->transform.Position() + AsideToFoe() + BackFromFoe();
    if (Player::instance->lockRotation)
        return LoweredToFoe(KeptOverTheMap(*this, hero - worldRelationalPosition));
    return KeptOverTheMap(*this,
                          hero - transform.Forward() * (worldRelationalDistance - 1) * DistanceForWindow());
}

// A foe in front of the hero would stand behind the pencils.
Vector3 MainCamera::LoweredToFoe(Vector3 eye) const {
    constexpr float PENCILS = 0.35f, MOST = 0.45f;  // of the ground in the picture's lower half
    if (!Foe() || !camera) return eye;
    auto [toBottom, toMiddle] = SeenAhead(eye.y);
    float lowerHalf = toMiddle - toBottom;
    float covered = TerrainMap::FromWorld(eye).y + toBottom + PENCILS * lowerHalf;
    float below = covered - TerrainMap::FromWorld(foe->transform.Position()).y;
    return eye - TerrainMap::ToWorld({0, KeptBehind(below, MOST * lowerHalf)});
}

// How far the camera stays behind when the hero goes to one side and his foe to the other.
Vector3 MainCamera::AsideToFoe() const {
    constexpr float BESIDE_THE_HERO = 14;
    if (!Foe() || !camera) return {};
    float halfHeight =
        worldRelationalPosition.Length() * std::tan(camera->fieldOfView / 2 * DEGREES_TO_RADIANS);
    float halfWidth = halfHeight / lastAspect;
    Vector3 right = TerrainMap::ToWorld({1, 0});
    float apart = Dot(foe->transform.Position() - Player::instance->transform.Position(), right);
    float outside = std::abs(apart) - std::max(0.0f, halfWidth - foesReach);
    float most = halfWidth - BESIDE_THE_HERO;
    return right * std::copysign(KeptBehind(outside, most), apart);
}

// Else what lies before a hero who has gone up to his foe would sink below the pencils.
Vector3 MainCamera::BackFromFoe() const {
    if (!Foe()) return {};
    Vector3 way = foe->transform.Position() - Player::instance->transform.Position();
    return TerrainMap::ToWorld(
        {0, std::clamp(TerrainMap::FromWorld(way).y - nearestToFoe, -nearestToFoe, 0.0f)});
}

void MainCamera::KeepInView(Ref<SceneObject> newFoe) { foe = newFoe; }

void MainCamera::Follow() {
    const Transform& hero = Player::instance->transform;
    if (foe || Distance(hero.Position(), playerStaticPos) > moveThresh) moving = true;
    if (!moving) return;

    ClearHaze();
    Quaternion rotation = hero.Rotation() * localRotation;
    Vector3 position = FollowTarget();
    transform.SetPlace(Lerp(transform.Position(), position, ShareOfFrame(posLerpPerc)),
                       Slerp(transform.Rotation(), rotation, ShareOfFrame(rotLerpPerc)));
    if (Distance(transform.Position(), position) >= snapThresh) return;
    transform.SetPlace(position, rotation);
    playerStaticPos = hero.Position();
    moving = false;
}

void MainCamera::StepBack(float times) {
    steppedBack *= times;
    FitSight();
    originalWorldRelationalPosition *= times;
    worldRelationalPosition *= times;
    moving = true;
}

float MainCamera::DistanceForWindow() const {
    constexpr float TALLEST = 2.2f;  // beyond that the hero would be a speck
    if (lastAspect <= Constants::TABLET_ASPECT_RATIO) return 1;
    return std::max(distanceOffset, narrowestView * std::min(lastAspect, TALLEST));
}

Vector2 MainCamera::SeenAhead(float height) const {
    auto reach = [&](float degreesDown) { return height / std::tan(degreesDown * DEGREES_TO_RADIANS); };
    return {reach(TerrainMap::PITCH + camera->fieldOfView / 2), reach(TerrainMap::PITCH)};
}

// Haze steps back with the camera, or it would dim the hero and the boss; and as the hero flies, the land
// below.
void MainCamera::ClearHaze() const {
    constexpr float CLEAR_SIGHT = 100, HIGHEST = 50;
    float height = foundHero && Player::instance ? Player::instance->transform.Position().y : 0;
    float toLand = std::clamp(height, 0.0f, HIGHEST) / std::sin(TerrainMap::PITCH * DEGREES_TO_RADIANS);
    Graphics::Share("_HazeBack", CLEAR_SIGHT * (steppedBack * DistanceForWindow() - 1) + toLand);
}

void MainCamera::FitSight() {
    ClearHaze();
    if (camera) camera->farthest = usualFarthest * DistanceForWindow();
    // So does the canvas for magic, its child: what is drawn around a thing is as large there on any screen.
    transform.SetLocalScale(Vector3::One * DistanceForWindow());
}

void MainCamera::Raise(float height) {
    constexpr float SECONDS = 1.2f;
    Tween::Value(this, raised, transform.Up() * height, SECONDS, [this](Vector3 now) {
        worldRelationalPosition -= now - raised;
        raised = now;
        moving = true;
    }).Ease(Ease::InOutSine);
}

void MainCamera::UpdateFov(float aspect) {
    lastAspect = aspect;
    FitSight();
    worldRelationalPosition = originalWorldRelationalPosition * DistanceForWindow() - raised;
    if (!Player::instance || !FollowPlayer()) return;  // a flight keeps to its way
    transform.SetPosition(Lerp(transform.Position(), FollowTarget(), posLerpPerc));
    moving = true;  // the rest of the way, also when the hero stands still
}

// In real time: a continue waits for it while the game's time stands still.
Tween MainCamera::GlideTo(Vector3 point) {
    return Tween::Move(&object, KeptOverTheMap(*this, point - worldRelationalPosition), hubItemFocusTime)
        .Ease(Ease::InOutCubic)
        .RealTime();
}

void MainCamera::ResetToPlayer() {
    ChannelLogger::LogChannel("camera", LogSeverity::Message, "MainCamera ResetToPlayer");
    if (FollowPlayer() || !Player::instance) return;
    targetObject = &Player::instance->object;
    if (foundHero) {  // a cutscene may have turned it
        auto turnBack = [this, from = transform.Rotation(),
                         to = targetObject->transform.Rotation() * localRotation](float share) {
            transform.SetRotation(Slerp(from, to, share));
        };
        Tween::Value(&object, 0.0f, 1.0f, hubItemFocusTime, turnBack).Ease(Ease::InOutCubic).RealTime();
    }
    GlideTo(targetObject->transform.Position()).OnDone([this] { LockedOnPlayer(); });
}

void MainCamera::ResetToSpawn() {
    lockedOnPlayer = false;
    ChannelLogger::LogChannel("camera", LogSeverity::Message, "MainCamera ResetToSpawn");
    auto respawn = RespawnController::Instance();
    if (!respawn) {
        // Else there would be no glide, and nobody who waits for the lock would go on.
        SetFollowPlayer(false);
        return ResetToPlayer();
    }
    targetObject = Player::instance ? &Player::instance->object : nullptr;
    GlideTo(respawn->GetActiveSpawnLocation()).OnDone([this] { LockedOnPlayer(); });
}

void MainCamera::SetTarget(Ref<SceneObject> target) {
    ChannelLogger::LogChannel("camera", LogSeverity::Warning, "MainCamera SetTarget");
    targetObject = target;
    if (!target) return;
    glide.Cancel();
    glide = GlideTo(target->transform.Position());
}

void MainCamera::SetTarget(Vector3 point) {
    targetVector = point;
    targetObject = nullptr;
}

void MainCamera::LockedOnPlayer() {
    moving = true;
    SetFollowPlayer(true);
    lockedOnPlayer = true;
}

void MainCamera::DisableLockedOnPlayer() {
    SetFollowPlayer(false);
    lockedOnPlayer = false;
}

void MainCamera::Enable() { camera->SetEnabled(true); }

void MainCamera::Disable() { camera->SetEnabled(false); }

void MainCamera::EditModeChanged(HubEditMode mode) {
    constexpr float WHEEL_GAIN = 4;  // against the pixels by which fingers spread
    editing.Dispose();
    lastInputPosition.reset();
    lastPinch.reset();
    auto inputs = Inputs::Instance();
    if (mode != HubEditMode::Edit || !inputs) return;
    editing += inputs->InputPosition.Subscribe(this, [this](Vector3 position) { Pan(position); });
    editing += inputs->Touch.Is(false).Subscribe(this, [this] { lastInputPosition.reset(); });
    editing += EveryFrame().Subscribe(this, [this] { Pinch(); });
    editing += inputs->MouseWheel.Subscribe(this, [this](float amount) { Zoom(amount * WHEEL_GAIN); });
}

void MainCamera::Pan(Vector3 inputPosition) {
    if (Input::Touches().size() > 1) return lastInputPosition.reset();
    auto before = std::exchange(lastInputPosition, inputPosition);
    if (!before || *before == inputPosition || !Player::instance || minMaxZoom.y <= 0) return;

    const Transform& hero = Player::instance->transform;
    Vector3 drag = (inputPosition - *before) * hubCameraPanSpeed * Time::Delta();
    float zoom = transform.LocalPosition().y / DistanceForWindow() / minMaxZoom.y;
    Vector3 place = transform.Position() - (hero.Forward() * drag.y + hero.Right() * drag.x) * zoom;

    const Transform* frame = HubFrame();
    if (frame) place = frame->PointToWorld(place);
    // In a tall window it stands farther back, and yet sees the same near and middle of the village.
    Vector2 limits = minMaxPanZ - SeenAhead(place.y) * (1 - 1 / DistanceForWindow());
    place.x = std::min(std::max(place.x, minMaxPanX.x), minMaxPanX.y);
    place.z = std::min(std::max(place.z, limits.x), limits.y);
    transform.SetPosition(frame ? frame->PointToLocal(place) : place);
}

void MainCamera::Pinch() {
    auto& touches = Input::Touches();
    if (touches.size() != 2) return lastPinch.reset();
    float apart = Distance(touches[0].position, touches[1].position);
    if (lastPinch) Zoom(apart - *lastPinch);  // spreading the fingers comes closer
    lastPinch = apart;
}

void MainCamera::Zoom(float amount) {
    if (std::abs(amount) <= 0.01f) return;
    Vector3 step = transform.Forward() * amount * hubCameraZoomSpeed * Time::Delta();
    float height = (transform.LocalPosition().y + step.y) / DistanceForWindow();
    if (height > minMaxZoom.x && height < minMaxZoom.y) transform.Translate(step);
}

void MainCamera::TransformHubBoundaries() {
    const Transform* frame = HubFrame();
    if (!frame) return;
    minMaxPanX = frame->PointToWorld(minMaxPanX).XY();
    minMaxPanZ = frame->PointToWorld(minMaxPanZ).XY();
}
