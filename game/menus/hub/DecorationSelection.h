#pragma once

#include <memory>
#include <vector>

#include "game/menus/hub/DecorationObject.h"
#include "game/menus/hub/HubEditConfirmPanel.h"
#include "game/sketchbook/grid/LongPressEventTrigger.h"

class DecorationSelection;
class DrawingData;
class Image;
class LayoutGroup;
class ScrollView;
class Template;
class Text;
class TextController;

// A card of the list: one of the player's drawings, or "none" (Clear), or "draw a new one" (None).
class DecorationEntry : public LongPressEventTrigger {
public:
    Ref<Text> title;
    Ref<Image> image, selectedImage, enhancementImage;

    void SetDecorationSelection(Ref<DecorationSelection> owner) { selection = owner; }
    void SetType(DecorationType type);
    void SetDrawing(std::shared_ptr<DrawingData> newDrawing);
    const std::shared_ptr<DrawingData>& Drawing() const { return drawing; }
    bool LoadPicture();  // false: there was nothing to do
    bool Selected() const { return selected; }
    void Select(bool select);  // and none of the others

private:
    void SetEnhancement();

    Ref<DecorationSelection> selection;
    std::shared_ptr<DrawingData> drawing;
    bool selected = false, wantsPicture = false;
};

// The list of the player's decorations, for the place that was tapped. The one that is chosen stands there.
// Of the cards in view one picture is read in a frame.
class DecorationSelection : public Component, public IHubEditConfirmController {
public:
    Ref<TextController> titleController;
    Ref<ScrollView> scrollView;
    Ref<LayoutGroup> decorationLayout;
    std::shared_ptr<Template> decorationPrefab;

    void Show();
    void Hide();
    void SetDecorationButton(Ref<DecorationButton> button);  // which rests until the list leaves it
    void SelectDecoration(Ref<DecorationEntry> entry);       // unmarks all others
    void SelectDrawingForDecoration(DecorationEntry& entry);
    void ClearDecoration(DecorationEntry& entry);
    void CreateNewDrawing();
    void NewDrawingAdded(const std::shared_ptr<DrawingData>& drawing);
    void Refresh();
    bool CheckIfScrollIsFull() const;
    void OnCancel() override;

    void OnStart() override;
    void OnFrame() override;

private:
    void SetType(DecorationType newType);
    void ReleaseButton();
    void ListDrawings();
    void MarkDecoration();
    Ref<DecorationEntry> AddDecorationEntry();

    DecorationType type = DecorationType::None;
    Ref<DecorationButton> decorationButton;
    std::vector<Ref<DecorationEntry>> decorationEntries;
};
