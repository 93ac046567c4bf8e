/*
 * Passes pencil effects on to a thing's state machines and colours the thing in response to what
 * happens to it. Interact drops repeats, picks the machine and has DeliverEffect set the variables
 * before the event is sent. OnStart gathers the components that can be coloured, and all colouring
 * then runs through FadeTo, which replaces the fades before it. A lasting tint and the flash for a
 * wrong tool share those fades, so the tint stops the flash and keeps new ones out. Other methods
 * tell how a foe is teased and whether a ray meets the thing.
 */
#include "game/pencils/things/InteractableData.h"

#include <algorithm>

#include "engine/animation/Skeleton.h"
#include "engine/core/Loop.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/machines/StateMachine.h"
#include "engine/terrain/Cutout.h"
#include "game/creatures/Creature.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/VORK2ResourceManager.h"
#include "game/pencils/WorldDrawing.h"
#include "game/pencils/things/Health.h"
#include "game/pencils/things/InteractableRequirements.h"

REFLECT(InteractableData) {
    FIELD(mainFSM);
    FIELD(bubbleFSM);
    FIELD(health);
    FIELD(InteractableLocalizationId);
    FIELD(isPuzzleObject);
    FIELD(isPencilTinting);
    FIELD(objectsToTint);
    FIELD(switchObjectsToTint);
    OPERATION(ApplyTintHighlight);
    OPERATION(ApplyWrongPuzzleObjectHighlighting);
}

static constexpr const char* TEASED = "Teased";
static constexpr float HIGHLIGHT_FADE = 0.1f, TINT_FADE = 0.33f, TINT_LINGERS = 2;
// One flash takes 0.15 + 0.35 = 0.5, so the two of them take 1 second.
static constexpr float FLASH_TO_RED = 0.15f, FLASH_TO_WHITE = 0.35f,
                       FLASH_TIME = FLASH_TO_RED + FLASH_TO_WHITE;
static constexpr int FLASHES = 2;

// The first match wins, so an object with both a cut-out and a mesh is tinted through its cut-out.
static Ref<Component> TintableOf(const SceneObject& object) {
    if (auto cutout = object.GetComponent<Cutout>()) return cutout;
    if (auto sprite = object.GetComponent<SpriteRenderer>()) return sprite;
    if (auto skeleton = object.GetComponent<Skeleton>()) return skeleton;
    return object.GetComponent<MeshRenderer>();
}

static Tween FadeTintable(Component& look, Color to, float seconds) {
    if (auto* skeleton = dynamic_cast<Skeleton*>(&look))
        return Tween::Value(&look, skeleton->GetColor(), to, seconds,
                            [=](Color now) { skeleton->SetColor(now); });
    Color* color = nullptr;
    std::shared_ptr<Material> material;
    if (auto* cutout = dynamic_cast<Cutout*>(&look)) color = &cutout->color;
    if (auto* sprite = dynamic_cast<SpriteRenderer*>(&look)) color = &sprite->color;
    if (auto* mesh = dynamic_cast<MeshRenderer*>(&look)) material = mesh->OwnMaterial();
    if (material) color = &material->color;
    if (!color) return {};
    // The pointer leads into the component or its material. Capturing the material keeps that
    // colour alive while the tween runs.
    return Tween::Value(&look, *color, to, seconds, [color, material](Color now) { *color = now; });
}

static bool DeliverEffect(StateMachine& machine, Ref<PencilEffect> effect) {
    std::string_view event = Constants::GetFSMEventFromDrawingType(effect->effectType);
    // A machine that can't take the event is left untouched, variables included.
    if (!machine.HasGlobalTransition(event)) return false;
    if (effect->worldDrawing)
        machine.Set(Constants::DrawingObject, Ref<SceneObject>(&effect->worldDrawing->object));
    machine.Set(Constants::DrawingEffectObject, Ref<SceneObject>(&effect->object));
    machine.Set(Constants::DrawingEffectComponent, effect);
    machine.SendEvent(event);
    return true;
}

void InteractableData::OnCreate() {
    // An assigned mainFSM is kept, because the test fails for each machine in turn.
    for (auto& machine : object.GetComponents<StateMachine>())
        if (!mainFSM && !machine->IsFromTemplate()) mainFSM = machine;
    if (!health) health = GetComponent<Health>();
}

void InteractableData::OnStart() {
    // Gathered once: objects added to the list later are not coloured.
    for (auto& one : objectsToTint) {
        if (!one) continue;
        if (auto look = TintableOf(*one))
            tinted.push_back(look);
        else
            ChannelLogger::LogChannel("info", LogSeverity::Error,
                                      "Object {0} is marked to tint but has no matching component.",
                                      one->name);
    }
}

bool InteractableData::Interact(Ref<PencilEffect> effect) {
    // A mainFSM is needed even for a bubble that would go to bubbleFSM. A kind already in the list
    // is turned away until the list is cleared.
    if (!mainFSM || !effect || std::ranges::count(interactionsThisFrame, effect->effectType)) return false;
    interactionsThisFrame.push_back(effect->effectType);
    if (effect->effectType == DrawingType::Bubble && bubbleFSM)
        BubbleInteract(effect);
    else if (!DeliverEffect(*mainFSM, effect))
        return false;
    ForgetInteractionsSoon();
    return true;
}

// A new effect enters twice, in two physics steps that follow each other, however many frames lie between.
void InteractableData::ForgetInteractionsSoon() {
    EveryFrame()
        .Skip(1)
        .Where([step = Time::PhysicsStepNumber()] { return Time::PhysicsStepNumber() > step; })
        .Once(this, [this] { interactionsThisFrame.clear(); });
}

void InteractableData::BubbleInteract(Ref<PencilEffect> effect) {
    if (bubbleFSM && effect) DeliverEffect(*bubbleFSM, effect);
}

bool InteractableData::CheckInteractRequirements() {
    auto requirements = GetComponent<InteractableRequirements>();
    // A thing without requirements passes.
    return !requirements || requirements->RequirementsMet();
}

bool InteractableData::IsFoe() const { return mainFSM && mainFSM->HasEvent(TEASED); }

bool InteractableData::CanBeTeased() const { return mainFSM && mainFSM->Answers(TEASED); }

// Nothing is sent unless the machine answers now; the result lets a caller such as
// Interactable::Remind try something else.
bool InteractableData::Tease() const {
    if (!CanBeTeased()) return false;
    mainFSM->SendEvent(TEASED);
    return true;
}

// Its rectangle, give or take a finger.
static bool IsMetBy(const SpriteRenderer& part, const Ray& ray) {
    constexpr float FINGER = 2;
    Vector3 scale = part.transform.Scale();
    // A scale of 0 has to leave here: the matrix would have no inverse, and the finger's width is
    // divided by the scale below.
    if (!part.sprite || !part.IsActiveAndEnabled() || scale.x * scale.y == 0) return false;
    Matrix toPart = part.transform.ToWorld().Inverse();
    Vector3 eye = toPart.Point(ray.origin), way = toPart.Direction(ray.direction);
    if (way.z == 0) return false;
    // The sprite lies in the plane z = 0 of its own space. An eye at z = 10 looking along z = -1
    // gets there after 10 steps; what remains is the distance from the sprite's middle. A ray
    // parallel to the plane was turned away above.
    Vector3 off = eye - way * (eye.z / way.z) - part.sprite->PlaceAt({0.5f, 0.5f});
    // The finger is 2 wide in the world, so a part scaled to 0.5 gets a margin of 4 in its own
    // units.
    Vector2 reach = part.sprite->Size() / 2 + Vector2{FINGER / std::abs(scale.x), FINGER / std::abs(scale.y)};
    return std::abs(off.x) < reach.x && std::abs(off.y) < reach.y;
}

bool InteractableData::IsSeenAlong(const Ray& ray) const {
    if (GetComponent<Creature>()) return true;  // it won't keep still, so its whole volume counts
    auto drawings = object.GetComponentsInChildren<Cutout>();
    // Drawings that lie flat don't count, neither as a target nor as a sign that the thing is
    // drawn here.
    std::erase_if(drawings, [](auto& drawing) { return drawing->lies; });
    auto parts = object.GetComponentsInChildren<SpriteRenderer>();           // of a figure on bones
    // With no sprites, and either no upright cut-out or a foe, there is nothing reliable to aim
    // at, so any ray counts.
    bool isDrawnElsewhere = parts.empty() && (drawings.empty() || IsFoe());  // as a tree's bowed head is
    return isDrawnElsewhere ||
           std::ranges::any_of(drawings, [&](auto& drawing) { return drawing->IsMetBy(ray); }) ||
           std::ranges::any_of(parts, [&](auto& part) { return IsMetBy(*part, ray); });
}

void InteractableData::FadeTo(Color tint, float seconds) {
    // Otherwise an older fade would go on writing the same colour. The new one starts from the
    // colour reached so far, so nothing jumps.
    for (Tween& fade : fades) fade.Cancel();
    fades.clear();
    for (auto& look : tinted)
        if (look) fades.push_back(FadeTintable(*look, tint, seconds));
}

std::vector<Ref<SceneObject>> InteractableData::SpawnForEachTinted(const std::shared_ptr<Template>& effect,
                                                                   float seconds) {
    // One for each entry in objectsToTint, but all are placed at this object's own origin. Without
    // an effect the list is empty.
    std::vector<Ref<SceneObject>> spawned(effect ? objectsToTint.size() : 0);
    for (auto& one : spawned) {
        one = effect->Instantiate(&object);
        one->transform.SetLocalPosition({});
        one->DestroyAfter(seconds);
    }
    return spawned;
}

void InteractableData::ApplyTintHighlight(Color tint) { FadeTo(tint, HIGHLIGHT_FADE); }

void InteractableData::ApplyTintAndEffect(Color tint, std::shared_ptr<Template> particles, float duration) {
    flash.Stop();
    // An earlier tint's end would otherwise turn the new one white too soon.
    tintEnd.Dispose();
    FadeTo(tint, TINT_FADE);
    // With a duration of 3 the fade back begins after 5 seconds and takes another 0.33.
    tintEnd = After(duration + TINT_LINGERS).Subscribe(this, [this] { FadeTo(Color::White, TINT_FADE); });
    SpawnForEachTinted(particles, duration + TINT_LINGERS);
}

void InteractableData::ApplyWrongPuzzleObjectHighlighting() {
    // A lasting tint has precedence, and repeated calls within 0.5 seconds of the last flash are
    // dropped. A later call stops the running routine and starts over.
    if (tintEnd || Time::Now() < nextFlash) return;
    nextFlash = Time::Now() + FLASH_TIME;
    flash.Stop();
    flash = StartRoutine(Flash());

    auto looks = VORK2ResourceManager::Instance();
    if (!looks) return;
    // The effects last as long as both flashes, and are moved 2 back against their own forward
    // direction.
    for (auto& effect : SpawnForEachTinted(looks->wrongToolEffect, FLASHES * FLASH_TIME))
        effect->transform.Translate(effect->transform.Forward() * -2);
}

Routine InteractableData::Flash() {
    for (int count = 0; count < FLASHES; count++) {
        FadeTo(STRUCK_TINT, FLASH_TO_RED);
        // Each wait matches its fade, so the next one, which cancels it, comes only when the
        // colour has arrived.
        co_await Seconds(FLASH_TO_RED);
        FadeTo(Color::White, FLASH_TO_WHITE);
        co_await Seconds(FLASH_TO_WHITE);
    }
}
