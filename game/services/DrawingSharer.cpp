/*
 * Makes a picture of a drawing and offers it for sharing. ShareDrawing goes to LayOut at once, or
 * after a login if the player's data is not there yet; LayOut fills the card and starts
 * Photograph, which writes the picture, offers it and destroys the object.
 */
#include "game/services/DrawingSharer.h"

#include "engine/core/Log.h"
#include "engine/data/Files.h"
#include "engine/data/Localization.h"
#include "engine/services/Sharing.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"

static constexpr char SHARED_PICTURE[] = "Cache/shared_img.png";

REFLECT(DrawingSharer) {
    FIELD(DrawingImage);
    FIELD(Title);
    FIELD(Subtitle);
    FIELD(RT);
    FIELD(DrawingType);
}

void DrawingSharer::OnCreate() {
    transform.SetPosition({-99999, -999999, 0});
}  // where no other camera looks

void DrawingSharer::ShareDrawing(::DrawingType type, std::shared_ptr<DrawingData> data) {
    DrawingType = type;
    auto& player = PlayerData::Instance();
    if (player.playerDataLoaded) return LayOut(data, false);
    player.StartDefaultLogin();
    // Waits for the title data as well as the player's. The captured pointer keeps the drawing
    // alive until then.
    AllTrue({player.playerDataLoaded, PlayerTitleData::Instance().dataLoaded}).OnceTrue(this, [this, data] {
        LayOut(data, true);
    });
}

void DrawingSharer::LayOut(std::shared_ptr<DrawingData> data, bool takeHeroType) {
    if (!data) {
        // Without a drawing the selected hero is taken, and if there is none, nothing is shared.
        // Only after a late login does the hero's own type replace the one passed in.
        if (!PlayerData::Instance().GetSelectedData(SketchbookDrawingType::Rararadi, data)) return;
        if (takeHeroType) DrawingType = data->type;
    }
    data->GetDrawingSprite(DrawingImage);
    Title->text = data->ShownName();
    std::string anyKind = Constants::Localization_Share_Message;
    // Looks for a message for this type first, under the general key with the type's text added,
    // and falls back to the general one.
    Subtitle->text = Localization::Find(anyKind + ToText(DrawingType)).value_or(Localization::Get(anyKind));
    StartRoutine(Photograph());
}

Routine DrawingSharer::Photograph() {
    // The card was filled just now, so its camera needs time to draw it before RT is read.
    co_await FrameEnd();
    co_await NextFrame();
    if (!RT || !Files::Write(SHARED_PICTURE, RT->Read()->EncodePng())) {
        LOG_ERROR("Failed to create share drawing: its picture cannot be written");
        co_return;
    }
    LOG_INFO("File path {0}", Files::Join(Files::Folder(), SHARED_PICTURE));
    Sharing::Get().Offer(SHARED_PICTURE, Localization::Get("ShareMessage/SocialMedia_Share_Title"),
                         Localization::Get("ShareMessage/SocialMedia_Share_Message"));
    object.Destroy();
}
