#pragma once

#include <functional>

#include "game/drawing/ColorPaletteController.h"
#include "game/gameplay_ui/hud/HideableUI.h"
#include "game/menus/hub/ColorItemObject.h"
#include "game/menus/hub/HubEditConfirmPanel.h"

class Image;
class Text;

// The button for one thing that can be coloured.
class ColorItemEntry : public Component {
public:
    Ref<Image> icon;
    Ref<Text> label;
    Ref<Button> button;  // else the first one here or below

    ColorItemType Type() const { return type; }
    void SetType(ColorItemType newType);
    void SetOnClick(std::function<void(ColorItemEntry&)> action);

private:
    ColorItemType type = ColorItemType::None;
};

// The player's palettes and colours, for the thing that was chosen.
class ColorDrawer : public ColorPaletteController, public IHubEditConfirmController {
public:
    Ref<Text> instructions;

    void Show();
    void Hide();
    void ShowPaletteOf(PalloColor color);
    void OnCancel() override { Hide(); }

    void OnStart() override;
};

// Lists what can be coloured. It slides away for the colours, and its tab brings it back.
class ColorItemDrawer : public TabbedHideableUI, public IHubEditConfirmController {
public:
    Ref<Text> title, instructions;
    Ref<LayoutGroup> grid;
    std::shared_ptr<Template> colorItemEntryPrefab, colorDrawerPrefab;

    void Show() override;
    void Hide() override;
    void HideAll();  // the colours too
    void OnCancel() override;
    void Clear();
    void AddColorItem(ColorItemType type);
    void OpenColorDrawer(ColorItemEntry& entry);

    void OnStart() override;

private:
    Ref<ColorDrawer> colorDrawer;  // made when it is first needed
};
