#pragma once

#include <functional>
#include <vector>

#include "engine/core/Component.h"

class BackButton;
class Button;
class ChoicePanel;
class Loadout;
class TextController;
struct LevelRecommendedDetail;
struct StageDetail;

// The screen on which the player packs pencils and tools for a level. Whatever is chosen there, completing
// it packs everything that the player owns.
class LoadoutController : public Component {
public:
    using Action = std::function<void()>;

    static inline Ref<LoadoutController> instance;

    Ref<TextController> title;
    Ref<BackButton> cancelButton;
    Ref<Button> confirmButton;  // there only while a pencil is packed
    std::vector<Ref<ChoicePanel>> choices;
    std::vector<Ref<Loadout>> loadouts;
    Action onCompleteAction, onCancelAction;
    Property<bool> setupCompleted;  // every choice panel is filled

    void Show();  // completes at once
    void OnComplete();
    void OnCancel();
    void Close();
    void SaveLoadout();
    void Refresh();

    // Without a screen: the action, then the packing.
    static void DoComplete(const Action& action);
    static void SetAllToolsInLoadout();
    static void SetAllPencilsInLoadout();

    void SetRecommended(int level, int stage);
    void SetRecommended(const StageDetail* stage);
    void SetRecommended(const LevelRecommendedDetail& recommended);
    void EquipChanged(bool equipped);
    void SetupComplete();  // one more choice panel is filled

    void OnCreate() override;
    void OnStart() override;

private:
    size_t choicePanelsCompleted = 0;
};
