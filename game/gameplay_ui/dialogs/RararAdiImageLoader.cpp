#include "game/gameplay_ui/dialogs/RararAdiImageLoader.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Image.h"
#include "game/drawing/RecentPictures.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"

REFLECT(RararAdiImageLoader) { FIELD(iconImage); }

void RararAdiImageLoader::OnStart() {
    std::shared_ptr<DrawingData> hero;
    if (!PlayerData::Exists() ||
        !PlayerData::Instance().GetSelectedData(SketchbookDrawingType::Rararadi, hero))
        return;
    // Cut out, as in the levels: of the lines alone, a hill or a tree would show through.
    if (auto paint = RecentPictures::PaintOf(*hero))
        iconImage->sprite = Sprite::Create(RecentPictures::CutOut(*paint));
}
