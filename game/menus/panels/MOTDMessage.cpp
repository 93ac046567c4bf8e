/*
 * Fills one page of the news from an item. Setup picks the version in the player's language, asks
 * for its picture and fills in the texts; the picture is shown whenever it arrives. An item
 * without a usable version closes the whole panel. The link button may open a web page, a scene or
 * both.
 */
#include "game/menus/panels/MOTDMessage.h"

#include "engine/core/Scene.h"
#include "engine/data/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/appflow/GameScreen.h"
#include "game/backend/TitleNews.h"
#include "game/foundation/ChannelLogger.h"
#include "game/gameplay_ui/WebPage.h"
#include "game/menus/panels/MOTDPanel.h"

REFLECT(MOTDMessage) {
    FIELD(title);
    FIELD(subHeading);
    FIELD(content);
    FIELD(imageGroup);
    FIELD(icon);
    FIELD(urlGroup);
    FIELD(urlText);
    OPERATION(OnURLButtonClick);
}

void MOTDMessage::Setup(std::shared_ptr<MOTDItem> item, Ref<MOTDPanel> owner) {
    panel = owner;
    mOTDItem = std::move(item);
    if (!mOTDItem) return GiveUp("MOTDMessage - MOTDItem is null.");
    msgItem = GetLocalizedMessage();
    if (!msgItem) return GiveUp("MOTDMessage - msgItem is null.");
    // The picture may come later than the texts, so Fill subscribes to it instead of reading it
    // once.
    msgItem->RefreshImage();
    Fill();
    ChannelLogger::LogChannel("MOTD", LogSeverity::Message, "MOTDMessage - Successfully created msg - .{0}",
                              mOTDItem->ItemID);
}

void MOTDMessage::GiveUp(const char* reason) {
    ChannelLogger::LogChannel("MOTD", LogSeverity::Warning, "{0}", reason);
    if (panel) panel->Close();
}

void MOTDMessage::Fill() {
    if (title) title->text = msgItem->Title;
    // An empty subheading is hidden with its object.
    if (subHeading) {
        subHeading->text = msgItem->SubHeading;
        subHeading->object.SetActive(!msgItem->SubHeading.empty());
    }
    if (content) content->text = msgItem->MessageBody;
    if (urlText) urlText->term = "BookshelfMenu/MOTD_URL_Tips";
    if (urlGroup) urlGroup->SetActive(checkValidURL());
    msgItem->sprite.Subscribe(this, [this](auto& picture) {
        if (icon && picture) icon->sprite = picture;
        // Until there is a picture, its whole group stays hidden.
        if (imageGroup) imageGroup->SetActive(picture != nullptr);
    });
}

std::shared_ptr<MOTDMessageItem> MOTDMessage::GetLocalizedMessage() const {
    if (!mOTDItem || mOTDItem->Message.empty()) return {};
    for (auto& version : mOTDItem->Message)
        if (version && version->Language == Localization::Current().code) return version;
    // No version has the player's language, so the first one serves. It may be null, and then
    // Setup gives up.
    return mOTDItem->Message.front();
}

// A link counts only if a scene of that name exists. The caller must have checked msgItem.
bool MOTDMessage::LeadsToScene() const {
    return !msgItem->InternalLink.empty() && Scenes::Exists(msgItem->InternalLink);
}

bool MOTDMessage::checkValidURL() const {
    return msgItem && (!msgItem->ExternalLink.empty() || LeadsToScene());
}

void MOTDMessage::OnURLButtonClick() {
    if (!msgItem) return;
    // An external link does not end the handling: if the internal link names a scene as well, that
    // is loaded too.
    if (!msgItem->ExternalLink.empty()) ShowWebPage(msgItem->ExternalLink);
    if (!LeadsToScene()) return;
    if (panel) panel->Close();
    if (auto screen = GameScreen::Instance()) screen->LoadSceneByDefaults(msgItem->InternalLink);
}
