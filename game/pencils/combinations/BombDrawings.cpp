/*
 * Lifts a group of drawings on its bubbles until effectTimer runs out, then lets the bubbles fall
 * and ends every member on landing. ActiveUpdate counts the time down and calls Drop for each
 * bubble, and the contact that Drop listens for leads to Pop. FillBubbles and ActivateLoad are the
 * steps that the egg variant replaces.
 */
#include "game/pencils/combinations/BombDrawings.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/ContactStreams.h"
#include "game/foundation/Constants.h"
#include "game/pencils/BubbleDrawing.h"
#include "game/pencils/EggDrawing.h"

void BombDrawing::ApplyCombinationDetails() {
    ComboDrawing::ApplyCombinationDetails(true);
    FillBubbles();
}

void BombDrawing::FillBubbles() {
    for (auto& bubble : Members(DrawingType::Bubble)) bubble->CreateFillMesh();
}

void BombDrawing::Activate() {
    drawingActive = true;
    ActivateLoad();
    // Bubbles are switched on by hand here, since ActivateLoad passes them over.
    for (auto& bubble : Members(DrawingType::Bubble)) {
        bubble->drawingActive = true;
        bubble->EnableEffect();
        static_cast<BubbleDrawing&>(*bubble).LoadTemplate();
    }
}

void BombDrawing::ActivateLoad() {
    for (auto& member : Members())
        if (member->drawingType != DrawingType::Bubble) member->Activate();
}

void BombDrawing::ActiveUpdate() {
    // Once the fall has begun this stops further updates, so Drop subscribes just once for each
    // bubble.
    if (fading) return;
    for (auto& bubble : Members(DrawingType::Bubble)) static_cast<BubbleDrawing&>(*bubble).Float(Vector3::Up);
    effectTimer -= Time::Delta();
    if (effectTimer > 0) return;
    fading = true;
    for (auto& member : Members()) member->fading = true;
    for (auto& bubble : Members(DrawingType::Bubble)) Drop(*bubble);
}

void BombDrawing::Drop(WorldDrawing& bubble) {
    auto body = bubble.GetComponent<Body>();
    if (!body) return;
    body->SetGravity(true);
    auto contacts =
        bubble.effectBoundsInst ? bubble.effectBoundsInst->GetComponent<ContactStreams>() : nullptr;
    if (!contacts) return;
    auto landings = contacts->TriggerEntered().Where(
        [](const Ref<Collider>& other) { return other->object.layer == LayerConstants::Terrain; });
    (PopsOnlyOnce() ? landings.First() : landings).Subscribe(this, [this, body] {
        // The bubble stays where it landed while the members die.
        body->SetGravity(false);
        body->SetVelocity({});
        Pop();
    });
}

void BombDrawing::Pop() {
    for (auto& member : Members()) {
        member->fadeTime = fadeTime;
        member->Die();
    }
}

void EggBombDrawing::FillBubbles() {
    auto bubbles = Members(DrawingType::Bubble);
    // The first bubble carries every egg, however many bubbles there are, so one must exist.
    if (bubbles.empty()) return;
    for (auto& egg : Members(DrawingType::Egg)) egg->object.SetParent(&bubbles[0]->object);
}

void EggBombDrawing::ActivateLoad() {
    for (auto& egg : Members(DrawingType::Egg)) {
        egg->Activate();
        // Set after Activate, so that this state is the one that stands.
        static_cast<EggDrawing&>(*egg).state = EggState::None;
    }
}
