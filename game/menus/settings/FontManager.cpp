/*
 * Gives labels the font and material of the current language. Each LocalizedFontSelector registers
 * with the single FontManager and pulls its font in ChangeFont; LanguageDropdown sets the language
 * and then has the manager call every registered selector. The manager loads fonts only when the
 * language code has changed, and touches no label while the game has stayed on a default font.
 */
#include "game/menus/settings/FontManager.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Localization.h"
#include "engine/render/Font.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/Text.h"

REFLECT(FontManager::LocalizedFontPreset) {
    FIELD(languageCode);
    FIELD(DefaultFont);
    FIELD(LanguageFolder);
    FIELD(PrimaryLanguage);
    FIELD(SecondaryLanguage);
}

REFLECT(FontManager) { FIELD(LanguageFonts); }
REFLECT(LanguageDropdown) {}

REFLECT(LocalizedFontSelector) {
    FIELD(Font);
    FIELD(MaterialPreset);
}

void FontManager::OnCreate() {
    object.KeepAcrossScenes();
    // The newest manager wins: the earlier one's object is destroyed and the new one takes its
    // place.
    if (Instance) Instance->object.Destroy();
    Instance = this;
}

// The result points into LanguageFonts, and currentPreset keeps it, so that list must not change
// while a preset is in use.
const FontManager::LocalizedFontPreset* FontManager::GetPreset(std::string_view code) const {
    auto found = std::ranges::find(LanguageFonts, code, &LocalizedFontPreset::languageCode);
    return found == LanguageFonts.end() ? nullptr : &*found;
}

// Needs a currentPreset, which callers check. With folder \"JP\", the name \"Main\" gives
// \"Fonts/JP/Main\"; with an empty folder, \"Fonts/Main\".
std::string FontManager::PathOf(const std::string& name) const {
    const std::string& folder = currentPreset->LanguageFolder;
    return folder.empty() ? "Fonts/" + name : "Fonts/" + folder + "/" + name;
}

void FontManager::LoadFonts() {
    currentPreset = GetPreset(languageCode);
    // A default font needs no loading until another has been used. Start in a default language and
    // nothing loads; change to one with its own font and that loads; change back and the default
    // loads too, since labels now have to be restored.
    if (!currentPreset || (currentPreset->DefaultFont && !fontsSwitched)) return;
    primaryFont = Resources::Load<Font>(PathOf(currentPreset->PrimaryLanguage));
    secondaryFont = Resources::Load<Font>(PathOf(currentPreset->SecondaryLanguage));
}

bool FontManager::SwitchFonts() {
    // In a round of ChangeAllFonts the first selector does the loading; the others find the code
    // unchanged and only get the answer.
    if (languageCode != Localization::Current().code) {
        languageCode = Localization::Current().code;
        LOG_INFO("[FontManager] Language selected: {0}", languageCode);
        LoadFonts();
        // Stays true from here on, so a later return to a default language still reaches the
        // labels.
        if (currentPreset && !currentPreset->DefaultFont) fontsSwitched = true;
    }
    return currentPreset && fontsSwitched;
}

std::shared_ptr<Material> FontManager::LoadMaterial(const std::string& font, const std::string& preset) {
    // The key is the full path with the language's folder, so equal presets of different folders
    // don't mix. Whatever the load returns is kept, even null, and isn't asked for again.
    auto [entry, isNew] = loadedFontMaterials.try_emplace(PathOf(font + " " + preset));
    if (isNew) entry->second = Resources::Load<Material>(entry->first);
    return entry->second;
}

std::shared_ptr<Material> FontManager::GetPrimaryFontMaterial(const std::string& preset) {
    return currentPreset ? LoadMaterial(currentPreset->PrimaryLanguage, preset) : nullptr;
}

std::shared_ptr<Material> FontManager::GetSecondaryFontMaterial(const std::string& preset) {
    return currentPreset ? LoadMaterial(currentPreset->SecondaryLanguage, preset) : nullptr;
}

void FontManager::AddFontSelector(Ref<LocalizedFontSelector> selector) {
    if (std::ranges::count(fontSelectors, selector) == 0) fontSelectors.push_back(selector);
}

void FontManager::RemoveFontSelector(Ref<LocalizedFontSelector> selector) {
    std::erase(fontSelectors, selector);
}

void FontManager::ChangeAllFonts() {
    for (auto& selector : fontSelectors)
        if (selector) selector->ChangeFont();
}

std::string LocalizedFontSelector::GetPresetString(LocalizedFontMaterialPreset preset) {
    // Empty text tells ChangeFont to leave the label's material alone.
    return preset == LocalizedFontMaterialPreset::Default ? "" : Format("{0}", preset);
}

void LocalizedFontSelector::OnStart() {
    if (!FontManager::Instance) return;
    FontManager::Instance->AddFontSelector(this);
    // Applied at once, so a label that starts after a language change doesn't wait for the next
    // one.
    ChangeFont();
}

void LocalizedFontSelector::OnDestroy() {
    if (FontManager::Instance) FontManager::Instance->RemoveFontSelector(this);
}

void LocalizedFontSelector::ChangeFont() {
    auto fonts = FontManager::Instance;
    auto label = GetComponent<Text>();
    if (!label || !fonts || !fonts->SwitchFonts()) return;
    bool secondary = Font == LocalizedFont::SecondaryNeucha;
    label->font = secondary ? fonts->GetSecondaryFont() : fonts->GetPrimaryFont();

    std::string preset = GetPresetString(MaterialPreset);
    if (preset.empty()) return;
    auto material =
        secondary ? fonts->GetSecondaryFontMaterial(preset) : fonts->GetPrimaryFontMaterial(preset);
    // If no such material is found, the label keeps the one it has.
    if (material) label->material = material;
}

void LanguageDropdown::OnStart() {
    auto dropdown = GetComponent<Dropdown>();
    std::vector<std::string> names;
    // Stays at -1 if the current language isn't among the listed ones.
    int current = -1;
    for (auto& language : Localization::Languages()) {
        if (EqualsIgnoringCase(language.name, "context")) continue;
        // The index counts listed names only: with \"context\", \"English\" and \"German\" in the
        // table and German current, it is 1.
        if (language.name == Localization::Current().name) current = int(names.size());
        names.push_back(language.name);
    }
    dropdown->SetOptions(names);
    dropdown->SetValueSilently(current);
    // The names are captured by copy because the handler outlives this method. A negative choice
    // is ignored, and fonts change only after SetLanguage has succeeded.
    dropdown->changed.Subscribe(this, [names](int chosen) {
        bool known = chosen >= 0 && Localization::SetLanguage(names.at(size_t(chosen)));
        if (known && FontManager::Instance) FontManager::Instance->ChangeAllFonts();
    });
}
