/*
 * Grants a pencil whose type follows from drawingType, and tests ownership by that type without
 * regard to the stage, so a pencil got elsewhere removes this one too.
 */
#include "game/level/collectibles/CollectPencil.h"

#include "engine/animation/Tween.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/Finds.h"

REFLECT(CollectPencil) {
    BASE(Collectible);
    FIELD(drawingType);
    OPERATION(BounceAt);
}

PencilType CollectPencil::pencilType() const { return Constants::GetPencilType(drawingType); }

void CollectPencil::ValidateComponents() const {
    WarnIf(drawingType == DrawingType::None, "  drawingType is not set: ");
    Collectible::ValidateComponents();
}

bool CollectPencil::DoesPlayerHave() const {
    // Every state above None counts as having it.
    return PlayerData::Instance().HasPencil(pencilType()) > LoadoutState::None;
}

void CollectPencil::BounceAt(Ref<SceneObject> target) {
    if (target) Tween::Move(&object, target->transform.Position(), 2).Ease(Ease::OutBounce);
}

std::shared_ptr<ItemInstance> CollectPencil::NewInstance() {
    // The id joins the type and the class, so pencils of one class still differ by id.
    return Finds::NewInstance(ToText(pencilType()) + ItemClass(), ItemClass());
}
