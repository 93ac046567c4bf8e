#pragma once

#include <memory>

#include "engine/core/Component.h"

class Image;
class MOTDMessageItem;
class MOTDPanel;
class Text;
struct MOTDItem;

// One page of the news. It may have a picture, and a link to the web or to a scene.
class MOTDMessage : public Component {
public:
    Ref<Text> title, subHeading, content;
    Ref<SceneObject> imageGroup;
    Ref<Image> icon;
    Ref<SceneObject> urlGroup;
    Ref<Text> urlText;
    std::shared_ptr<MOTDItem> mOTDItem;

    void Setup(std::shared_ptr<MOTDItem> item, Ref<MOTDPanel> owner);  // without a text it closes the panel
    std::shared_ptr<MOTDMessageItem> GetLocalizedMessage() const;  // in the player's language, else the first
    bool checkValidURL() const;
    void OnURLButtonClick();

private:
    void Fill();
    void GiveUp(const char* reason);
    bool LeadsToScene() const;

    Ref<MOTDPanel> panel;
    std::shared_ptr<MOTDMessageItem> msgItem;
};
