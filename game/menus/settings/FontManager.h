#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Enumeration.h"

class Font;
class Material;

// On a label whose letters are those of the language's own font.
class LocalizedFontSelector : public Component {
public:
    CLASS_ENUM(LocalizedFont, PrimaryItim, SecondaryNeucha)
    CLASS_ENUM(LocalizedFontMaterialPreset, Default, DropShadow, BlackOutline, BlackOutlineDropShadow,
               BlackOutlineStoreItem, BlackOutlineThick, WhiteOutline, WhiteOutlineThick, BlueOutline)

    LocalizedFont Font = LocalizedFont::PrimaryItim;
    LocalizedFontMaterialPreset MaterialPreset = LocalizedFontMaterialPreset::Default;

    static std::string GetPresetString(LocalizedFontMaterialPreset preset);  // empty for the default
    void ChangeFont();

    void OnStart() override;
    void OnDestroy() override;
};

// Knows which fonts belong to the language of the moment. It outlives scenes; the newest one wins.
class FontManager : public Component {
public:
    struct LocalizedFontPreset {
        std::string languageCode;
        bool DefaultFont = false;                        // labels have these fonts already
        std::string LanguageFolder;                      // below "Fonts"; may be empty
        std::string PrimaryLanguage, SecondaryLanguage;  // the fonts' names there
    };

    static inline Ref<FontManager> Instance;

    std::vector<LocalizedFontPreset> LanguageFonts;

    bool SwitchFonts();  // catches up with the language; whether labels need other fonts than they came with
    void LoadFonts();
    const LocalizedFontPreset* GetPreset(std::string_view code) const;

    std::shared_ptr<Font> GetPrimaryFont() const { return primaryFont; }
    std::shared_ptr<Font> GetSecondaryFont() const { return secondaryFont; }
    std::shared_ptr<Material> GetPrimaryFontMaterial(const std::string& preset);  // none when it is missing
    std::shared_ptr<Material> GetSecondaryFontMaterial(const std::string& preset);

    void AddFontSelector(Ref<LocalizedFontSelector> selector);
    void RemoveFontSelector(Ref<LocalizedFontSelector> selector);
    void ChangeAllFonts();

    void OnCreate() override;
    void OnStart() override { SwitchFonts(); }

private:
    std::string PathOf(const std::string& name) const;
    std::shared_ptr<Material> LoadMaterial(const std::string& font, const std::string& preset);

    std::string languageCode;
    const LocalizedFontPreset* currentPreset = nullptr;
    bool fontsSwitched = false;  // some language has brought fonts of its own
    std::shared_ptr<Font> primaryFont, secondaryFont;
    std::map<std::string, std::shared_ptr<Material>> loadedFontMaterials;
    std::vector<Ref<LocalizedFontSelector>> fontSelectors;
};

// On a dropdown: offers every language of the table, and switches texts and fonts together.
class LanguageDropdown : public Component {
public:
    void OnStart() override;
};
