/*
 * Fills a panel's title, description and pictures, and looks its terms up again when the language
 * changes. The title lives in titleStr, which OnStart connects to the text, so from then on
 * writing titleStr is enough to change what is shown. Terms are remembered as they are set, and
 * RefreshLocalization works from those.
 */
#include "game/menus/widgets/TextController.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"

REFLECT(TextController) {
    FIELD(defaultLocalizationString);
    FIELD(text);
    FIELD(description);
    FIELD(textBackground);
    FIELD(icon);
    FIELD(iconBackground);
    FIELD(iconVS);
    OPERATION(SetTitleFromLocalization);
    OPERATION(SetDescription);
}

static void ShowPicture(const Ref<Image>& image, std::shared_ptr<Sprite> sprite) {
    if (!image) return;
    // Switched on again, as SetTitleBackground may have switched it off.
    image->SetEnabled(true);
    image->sprite = std::move(sprite);
}

void TextController::OnCreate() {
    if (!text) text = object.GetComponentInChildren<Text>();
    if (!textBackground) textBackground = object.GetComponentInChildren<Image>();
    ShowVSIcon(false);
    // The first notification is dropped, so that only later changes lead to a refresh.
    Localization::LanguageChanged().Skip(1).Subscribe(this, [this] { RefreshLocalization(); });
}

void TextController::OnStart() {
    if (!text) {
        ChannelLogger::LogChannel("info", LogSeverity::Error, "TitleController text not set up {0}",
                                  object.name);
        // Returns before the subscription below, which uses the text without checking it.
        return object.SetActive(false);
    }
    SetDefaultText();
    titleStr.Subscribe(this, [this](const std::string& title) { text->text = title; });
}

void TextController::SetDefaultText() {
    if (defaultLocalizationString.empty()) return;
    SetTitleFromLocalization(defaultLocalizationString);
    SetDescription(defaultLocalizationString + Constants::Localization_Description);
}

void TextController::SetTitle(const std::string& title) {
    titleStr = title;
    // Also written directly, because titleStr is not connected to the text before OnStart.
    if (text) text->text = title;
}

void TextController::SetTitleFromLocalization(const std::string& term) {
    titleLocalizationKey = term;
    SetTitle(Localization::Get(term));
}

void TextController::SetDescription(const std::string& term) {
    if (!description) return;
    descriptionLocalizationKey = term;
    // A term without a text leaves the description empty, whereas a title set from a term shows
    // what Get returns.
    description->text = Localization::Find(term).value_or("");
}

void TextController::RefreshLocalization() {
    // Only the property is set; the subscription from OnStart carries it to the text.
    if (!titleLocalizationKey.empty()) titleStr = Localization::Find(titleLocalizationKey).value_or("");
    // The key is passed in and assigned to itself there, which std::string allows.
    if (!descriptionLocalizationKey.empty()) SetDescription(descriptionLocalizationKey);
}

void TextController::SetIcon(std::shared_ptr<Sprite> sprite) { ShowPicture(icon, std::move(sprite)); }
void TextController::SetIconBackground(std::shared_ptr<Sprite> sprite) {
    ShowPicture(iconBackground, std::move(sprite));
}

void TextController::SetTitleBackground(std::shared_ptr<Sprite> sprite) {
    if (sprite) return ShowPicture(textBackground, std::move(sprite));
    // The image is only disabled and keeps its sprite, so a later background just switches it on
    // again.
    if (textBackground) textBackground->SetEnabled(false);
}

void TextController::ShowVSIcon(bool show) {
    if (iconVS) iconVS->SetActive(show);
}
