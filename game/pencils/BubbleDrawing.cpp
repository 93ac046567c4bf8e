/*
 * Turns a closed stroke into something that drifts through the level. Completion removes a stroke
 * left open; activation then needs the machine template, an effect and its volume before the
 * object becomes interactable. From then on the active step moves it a little each frame. Boss
 * bubbles skip the camera setup, the line updates and the drifting, but share completion and
 * activation.
 */
#include "game/pencils/BubbleDrawing.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/machines/StateMachine.h"
#include "engine/physics/Body.h"
#include "game/audio/FMODController.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/pencils/things/Interactable.h"
#include "game/pencils/things/InteractableData.h"

REFLECT(BubbleDrawing) {
    BASE(WorldDrawing);
    FIELD(floatSpeed);
    FIELD(isFloating);
    FIELD(isMovingTowardPlayer);
    FIELD(isBossBubble);
}

void BubbleDrawing::FindCameraAndShader() {
    if (isBossBubble) return;
    WorldDrawing::FindCameraAndShader();
    Become(DrawingType::Bubble);
}

void BubbleDrawing::UpdateLines() {
    if (!isBossBubble) WorldDrawing::UpdateLines();
}

void BubbleDrawing::Complete() {
    VanishIfOpen();
    WorldDrawing::Complete();
    VanishIfOpen();  // the closed stroke may have become a bubble of its own
}

void BubbleDrawing::VanishIfOpen() {
    if (!IsLeftOpen()) return;
    // Activate returns early without a fill, so a later call on the removed bubble does nothing.
    hasFill = false;
    DestroyDrawingObject();
}

void BubbleDrawing::Activate() {
    if (object.IsDestroyed() || !hasFill) return;
    WorldDrawing::Activate();
    LoadTemplate();
}

void BubbleDrawing::LoadTemplate() {
    // An object that already has a Body is removed as well, rather than set up a second time.
    if (!Resources::Load<MachineTemplate>(Constants::BubbleWindTemplateFsm) || !pencilEffect ||
        !effectBoundsInst || GetComponent<Body>())
        return DestroyDrawingObject();
    MakeInteractable(Constants::BubbleWindTemplateFsm);
}

void BubbleDrawing::ActiveUpdate() {
    if (isBossBubble) return;
    WorldDrawing::ActiveUpdate();
    if (fading || !isFloating || effectTimer <= 0) return;
    Vector3 toHero;
    if (isMovingTowardPlayer && Player::instance)
        toHero = Player::instance->transform.Position() - transform.Position();
    // Height is left out of the pull, so the climb does not depend on it: a hero 3 to the right
    // and 4 deeper gives (0.6, 1, 0.8).
    Float(Vector3(toHero.x, 0, toHero.z).Normalized() + Vector3::Up);
}

void BubbleDrawing::Float(Vector3 direction) {
    Vector3 step = direction * (floatSpeed * Time::Delta());
    transform.Translate(transform.DirectionToWorld(step));
    center += step;
}

bool BubbleDrawing::CanInteractWith(const SceneObject& thing) const {
    auto interactable = thing.GetComponent<Interactable>();
    if (interactable && interactable->fsmData && interactable->fsmData->bubbleFSM) return true;
    return WorldDrawing::CanInteractWith(thing);
}

void BubbleDrawing::Die() {
    PlaySoundAt(AudioReference::BubblePencilPop, &object);
    center = transform.Position() + centerOffset;  // it bursts where the wind has taken it
    WorldDrawing::Die();
}

void BubbleDrawing::DestroyDrawingObject() {
    // Runs from the last child to the first, because unparenting one would shift those behind it.
    for (size_t i = object.ChildCount(); i-- > 0;)
        if (auto child = object.Child(i); child != effectBoundsInst) child->SetParent(nullptr);
    WorldDrawing::DestroyDrawingObject();
}
