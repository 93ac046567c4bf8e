/*
 * Puts the texts of localization terms on screen and reacts to a change of language. LocalizedText
 * translates its default term at its start and does not follow later changes by itself; the two
 * dynamic components subscribe to them, one to show its term anew, the other to call a function.
 */
#include "game/menus/widgets/LocalizedText.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Localization.h"
#include "engine/ui/Text.h"
#include "game/foundation/ChannelLogger.h"

REFLECT(LocalizedText) {
    FIELD(defaultLocalizationString);
    FIELD(text);
    OPERATION(SetText);
}

REFLECT(DynamicLocalizedText) { FIELD(LocalizationKey); }
REFLECT(DynamicLocalizationObject) {}

static void ApplyLocalizedText(const Ref<Text>& text, const std::string& term) {
    if (!text) return;
    // An unknown term is only reported; the text is still set below.
    if (!Localization::Find(term))
        ChannelLogger::LogChannel("info", LogSeverity::Warning,
                                  "Localized Text not set up for {0} with localization of {1}",
                                  text->object.name, term);
    text->text = Localization::Get(term);
}

void LocalizedText::OnCreate() {
    if (!text) text = GetComponent<Text>();
    // Without a text there is nothing to show, so the whole object goes.
    if (!text) object.SetActive(false);
}

void LocalizedText::Translate() {
    if (!defaultLocalizationString.empty()) SetText(defaultLocalizationString);
}

void LocalizedText::SetText(const std::string& term) { ApplyLocalizedText(text, term); }

void DynamicLocalizedText::OnStart() {
    // The first notification is dropped, which leaves the given text in place until a later one.
    Localization::LanguageChanged().Skip(1).Subscribe(this, [this] { Translate(); });
}

void DynamicLocalizedText::Translate() {
    if (!LocalizationKey.empty()) ApplyLocalizedText(GetComponent<Text>(), LocalizationKey);
}

void DynamicLocalizationObject::OnStart() {
    Localization::LanguageChanged().Skip(1).Subscribe(this, [this] { Refresh(); });
}

void DynamicLocalizationObject::Refresh() {
    if (OnRefresh) OnRefresh();
}
