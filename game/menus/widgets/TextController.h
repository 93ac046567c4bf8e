#pragma once

#include <memory>
#include <string>

#include "engine/core/Component.h"

class Image;
class Sprite;
class Text;

// A title with a description and an icon. What was given as a term follows the language.
class TextController : public Component {
public:
    std::string defaultLocalizationString;  // with "_Description" also the description's term
    Ref<Text> text, description;
    Ref<Image> textBackground, icon, iconBackground;
    Ref<SceneObject> iconVS;  // marks a prize challenge
    Property<std::string> titleStr;

    void SetTitle(const std::string& title);  // as the player reads it
    void SetTitleFromLocalization(const std::string& term);
    void SetDescription(const std::string& term);
    void SetDefaultText();
    void RefreshLocalization();

    void SetIcon(std::shared_ptr<Sprite> sprite);
    void SetIconBackground(std::shared_ptr<Sprite> sprite);
    void SetTitleBackground(std::shared_ptr<Sprite> sprite);  // none: no background
    void ShowVSIcon(bool show);

    void OnCreate() override;
    void OnStart() override;

private:
    std::string titleLocalizationKey, descriptionLocalizationKey;
};
