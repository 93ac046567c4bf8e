#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Maths.h"
#include "game/foundation/DrawingTypes.h"
#include "game/gameplay_ui/hud/HideableUI.h"

class Button;
class GuideItemInstance;
class Image;
class Sprite;
class Template;
class Text;

// The button of one picture to trace.
class SketchbookGuideEntry : public Component {
public:
    CLASS_ENUM(sketchbookGuideType, collectedGuide, defaultGuide, cancel, none, proGuide, restoreGuide)

    sketchbookGuideType guideType = sketchbookGuideType::collectedGuide;
    std::string guideId;
    std::shared_ptr<Sprite> guideSprite, cancelSprite;
    Ref<Button> button;
    Ref<Image> icon;
    Ref<Image> selected;  // marks the active guide
    Color selectedColor = Color::White;

    void SetupGuide(sketchbookGuideType type, std::string id);  // "none" keeps what it has
    void SetSprite(std::shared_ptr<Sprite> sprite);
    void SetSprite(const Stream<std::shared_ptr<Sprite>>& sprites);
    void Refresh();
    void OnButtonClick();

    void OnStart() override;
};

// The guides that the player has for the kind of drawing in progress. Drawing mode knows which is active.
class SketchbookGuidePanel : public HideableUI {
public:
    Ref<SceneObject> layout;  // of the buttons
    Ref<Text> title;
    std::shared_ptr<Template> guideTemplate;
    Value<bool> guideIsSetup{false};

    void SetupGuides();  // looks anew which the player has
    void SetupType(SketchbookDrawingType type, std::string readyMadeInstanceId);
    void RefreshButtons();
    std::shared_ptr<Sprite> DefaultGuide() const;
    const std::vector<Ref<SketchbookGuideEntry>>& Buttons() const { return buttons; }

    void OnStart() override;

private:
    using GuideType = SketchbookGuideEntry::sketchbookGuideType;

    void ChangeGuideImage();
    Ref<SketchbookGuideEntry> SetupButton(GuideType type, const std::string& id,
                                          std::shared_ptr<Sprite> picture);
    void ShowActiveGuide();

    std::vector<Ref<SketchbookGuideEntry>> buttons;
    std::map<SketchbookDrawingType, std::vector<std::shared_ptr<GuideItemInstance>>> guides;
    SketchbookDrawingType drawingType = SketchbookDrawingType::None;
    std::string instanceId;
};
