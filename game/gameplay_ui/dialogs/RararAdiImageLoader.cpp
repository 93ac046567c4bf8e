#include "game/gameplay_ui/dialogs/RararAdiImageLoader.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Image.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"

REFLECT(RararAdiImageLoader) { FIELD(iconImage); }

void RararAdiImageLoader::OnStart() {
    std::shared_ptr<DrawingData> hero;
    if (!PlayerData::Exists() ||
        !PlayerData::Instance().GetSelectedData(SketchbookDrawingType::Rararadi, hero))
        return;
    if (auto picture = hero->GetSprite()) iconImage->sprite = picture;
}
