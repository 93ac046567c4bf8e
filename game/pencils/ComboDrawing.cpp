/*
 * Makes a group of drawings act as one. Applying the details moves the combination to the middle
 * of its members, hands them its look and timings, gathers their lines and then completes it.
 * Activation and death are passed on to each member that still exists.
 */
#include "game/pencils/ComboDrawing.h"

#include "engine/core/SceneObject.h"
#include "game/foundation/Utilities.h"
#include "game/pencils/PencilKind.h"

std::vector<Ref<WorldDrawing>> ComboDrawing::Members() const {
    // Filters a copy, so the stored list keeps its empty entries and callers loop over a list of
    // their own.
    auto members = drawingsInCombination;
    std::erase_if(members, [](auto& member) { return !member; });
    return members;
}

std::vector<Ref<WorldDrawing>> ComboDrawing::Members(DrawingType type) const {
    auto members = Members();
    std::erase_if(members, [&](auto& member) { return member->drawingType != type; });
    return members;
}

void ComboDrawing::Silence(DrawingType type) {
    for (auto& member : Members(type)) member->DestroyEffectBounds();
}

void ComboDrawing::ApplyCombinationDetails(bool changeType) {
    std::vector<Vector3> centers;
    for (auto& member : Members()) centers.push_back(member->center);
    if (!centers.empty()) transform.SetPosition(Utilities::FindCentroid(centers));
    effectTimer = effectTime;

    for (auto& member : Members()) {
        // A member already marked for destruction has counted towards the centre above, but gets
        // no new look and lends no lines.
        if (member->destroy) continue;
        if (member->object.Parent()) member->object.SetParent(&object);
        member->SetLinesColor(lineColor);
        if (kind->look)
            member->SetLinesShader(Resources::Load<Shader>(Format("Shaders/Pencils/{0}", kind->look)));
        member->SetFillColor(FillColor());
        member->decayColor = decayColor;
        member->fillDecay = fillDecay;
        member->effectTime = effectTime;
        member->fadeTime = fadeTime;
        if (changeType && member->pencilEffect) member->pencilEffect->effectType = drawingType;
        // The members keep these lines too; both lists point to the same ones.
        lines.insert(lines.end(), member->lines.begin(), member->lines.end());
    }
    Complete();
}

void ComboDrawing::Complete() {
    completed = true;
    PlayAudioEffect();
}

void ComboDrawing::Activate() {
    WorldDrawing::Activate();
    for (auto& member : Members()) member->Activate();
}

void ComboDrawing::Die() {
    for (auto& member : Members()) member->Die();
    WorldDrawing::Die();
}

void ComboDrawing::UpdateLines() {
    // This also holds for an empty list, so a combination without members is marked at its first
    // update.
    if (std::ranges::all_of(drawingsInCombination, [](auto& member) { return !member || member->destroy; }))
        destroy = true;
}
