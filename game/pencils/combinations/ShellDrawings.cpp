/*
 * Prepares four combinations by changing their member drawings. The two egg kinds double something
 * in size and silence their leaves, the spikes silence their ice after the shared set-up, and the
 * ice shell leaves its work to Activate, where bubbles are handled apart from the other members.
 */
#include "game/pencils/combinations/ShellDrawings.h"

#include "engine/animation/Tween.h"
#include "engine/core/SceneObject.h"
#include "game/foundation/Constants.h"
#include "game/pencils/BubbleDrawing.h"
#include "game/pencils/EggDrawing.h"

static void GrowTwofold(Ref<SceneObject> object) {
    // The target is taken from the scale at the time of the call: 1.5 grows to 3 within half a
    // second.
    if (object) Tween::Scale(object, object->transform.LocalScale() * 2, 0.5f);
}

void FriedEggDrawing::ApplyCombinationDetails() {
    for (auto& egg : Members(DrawingType::Egg)) GrowTwofold(static_cast<EggDrawing&>(*egg).attractionEffect);
    Silence(DrawingType::Leaf);
    ComboDrawing::ApplyCombinationDetails(false);
}

void GiantEggDrawing::ApplyCombinationDetails() {
    for (auto& member : Members()) {
        member->object.SetParent(&object);
        // The members' lines are appended in member order, so the combination holds them all
        // itself.
        lines.insert(lines.end(), member->lines.begin(), member->lines.end());
    }
    for (auto& egg : Members(DrawingType::Egg)) GrowTwofold(&egg->object);
    Silence(DrawingType::Leaf);
    // The base version is not called here, so the timer and Complete have to be seen to directly.
    effectTimer = effectTime;
    Complete();
}

// The shell itself never becomes active: it lasts as long as its members do.
void IceShellDrawing::Activate() {
    for (auto& member : Members()) {
        if (member->drawingType == DrawingType::Bubble) continue;
        member->Activate();
        member->DestroyEffectBounds();
    }
    for (auto& bubble : Members(DrawingType::Bubble)) {
        bubble->lineDeathType = LineDeaths::Melt;
        bubble->EnableEffect();
        static_cast<BubbleDrawing&>(*bubble).isFloating = false;
        bubble->drawingActive = true;
        bubble->MakeInteractable(Constants::BubbleWindTemplateFsm);
    }
}

void IceSpikesDrawing::ApplyCombinationDetails() {
    ComboDrawing::ApplyCombinationDetails(true);
    Silence(DrawingType::Ice);
}
