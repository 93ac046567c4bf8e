#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/core/Enumeration.h"
#include "engine/ui/Overlays.h"
#include "game/drawing/IColorPicker.h"
#include "game/foundation/Singleton.h"
#include "game/menus/hub/ColorItemObject.h"
#include "game/menus/hub/DecorationObject.h"
#include "game/menus/hub/HubEditConfirmPanel.h"

class ColorDrawer;
class ColorItemDrawer;
class DecorationSelection;
class SketchbookButtonController;
class Template;
class TextController;

ENUM(HubEditMode, None = -1, Edit, ColorItem, Decoration)

struct IDecorationEvent {
    virtual ~IDecorationEvent() = default;
};
struct ModeChangeDecorationEvent : IDecorationEvent {
    explicit ModeChangeDecorationEvent(HubEditMode mode);
    HubEditMode mode;
};
struct DecorationEvent : IDecorationEvent {
    DecorationEvent();
};

// The village's edit mode: the hero rests, the camera is moved by hand, and the player colours things or
// puts drawings at places. The drawings stay there; the colours are gone with the next visit.
class HubEditController : public Singleton<HubEditController>,
                          public IColorPicker,
                          public IHubEditConfirmController {
public:
    Ref<SceneObject> hubEditBackgroundParent;  // the edit layer, a canvas
    Ref<TextController> title;
    Ref<ColorItemDrawer> colorItemDrawer;
    Ref<SketchbookButtonController> sketchbookButtonController;  // its button begins the editing
    Ref<HubEditConfirmPanel> hubEditConfirmPanel;                // else the first one below
    std::shared_ptr<Template> decorationSelectionPrefab, decorationButtonPrefab;

    // At once when there is an editor; else it looks again every second.
    static void WhenPresent(Owner owner, std::function<void(HubEditController&)> action);
    static bool IsEditing();

    template <class T>
    Stream<std::shared_ptr<const T>> EventStream() const {
        return events.Select([](auto& event) { return std::dynamic_pointer_cast<const T>(event); })
            .Where([](auto& wanted) { return wanted != nullptr; });
    }
    HubEditMode CurrentEditMode() const { return currentEditMode; }
    void ChangeEditMode(HubEditMode mode);
    void ToggleEditMode();
    void ShowUI();
    void HideUI() { ChangeEditMode(HubEditMode::None); }
    void ShowEditButton();
    void HideEditButton();

    void AddColorItem(Ref<IColorItem> item) { colorItems.push_back(item); }
    std::vector<ColorItemType> GetColorItemTypes() const;  // one for each item
    void SetColorItem(Ref<ColorDrawer> colorDrawer, ColorItemType type);
    void SetColor(Color color) override;
    bool PreviewColorSelection(ColorItemType type, Color color);  // false: there is nothing of the kind
    void OnConfirmColorSelection();
    void OnCancelColorSelection();

    Ref<DecorationButton> CreateDecorationButton(DecorationType type, Ref<IDecoration> decorationObject);
    void OpenDecorationSelection(Ref<DecorationButton> decorationButton);
    void CloseDecorationSelection();

    void CenterCamera(Ref<SceneObject> target);

    void OnStart() override;
    void OnLateFrame() override;

private:
    void OnConfirm() override { OnConfirmColorSelection(); }
    void OnCancel() override { OnCancelColorSelection(); }
    std::vector<Ref<IColorItem>> ItemsOf(ColorItemType type) const;
    void EndColorSelection();
    void SetTitle();
    void SetUIByMode(HubEditMode mode);
    void BeginEditing();
    void EndEditing();

    HubEditMode currentEditMode = HubEditMode::None;
    ColorItemType currentColorItem = ColorItemType::None;
    DecorationType currentDecoration = DecorationType::None;
    Subject<std::shared_ptr<const IDecorationEvent>> events;
    std::vector<Ref<IColorItem>> colorItems;
    Overlays::Hold overlay;
    Ref<DecorationSelection> decorationSelection;  // made when it is first needed
};
