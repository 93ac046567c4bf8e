#pragma once

#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "game/foundation/DrawingTypes.h"

class Button;
class Image;
class PencilBar;

ENUM(SelectedPencilState, None, Used, Selected)

// One pencil of the pencil bar. Pressing it starts a drawing in the level.
class PencilButton : public Component {
public:
    PencilType type = PencilType::None;
    Ref<Button> button;  // there only while the pencil is in the loadout
    Ref<Image> icon, outline;
    float selectedScale = 1;
    Color baseColor, selectedColor;  // of the outline
    Property<SelectedPencilState> state;
    Ref<SceneObject> particleTrail;  // asleep until the pencil draws

    void SetType(PencilType pencil);
    void SetParent(Ref<PencilBar> bar);
    void Refresh();

    void Select(bool selected);
    void Reselect(bool selected);  // only the mark: starts no drawing
    void UnSelect() { state = SelectedPencilState::None; }

    void OnStart() override;
    void OnDestroy() override;

private:
    void ChangeState(SelectedPencilState now);
};
