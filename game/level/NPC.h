#pragma once

#include <string>

#include "engine/core/Component.h"
#include "engine/core/Stream.h"
#include "game/progress/QuestTypes.h"

class Dialog;
class Image;
class StateMachine;
struct NPCQuestProgress;

// One of the village's folk: in a level until the hero rescues them, and from then on in the hub. There they
// ask for their house to be rebuilt, and then give quests.
class NPC : public Component {
public:
    NPCType type = NPCType::None;
    bool giveQuest = true;  // else it is always there, and has no house
    bool InPlayerHub = false;
    bool buildingRestored = false;
    std::string questId;                           // empty: it has none today
    NPCQuestStatus status = NPCQuestStatus::Open;  // as the bubble shows it

    // Only in the hub.
    std::string talkTemplate = "Village/Dialogs/Talk", rebuildTemplate = "Village/Dialogs/Rebuild",
                questTemplate = "Village/Dialogs/Quest";
    Ref<Image> speechBubble, bubbleIcon;
    Ref<SceneObject> bubblText;    // in place of the icon, when there is no quest
    Ref<StateMachine> rebuildFSM;  // is told "currentNPC" before all machines hear "RebuildSequence"

    bool IsRescued() const;
    void SetAsRescued();    // it stays for the rest of this visit
    void SendHeroOnward();  // the goal at the top says so, too
    void SetBuildingRestored();
    void RaiseHouse();  // before the player's eyes, and at no cost
    void SetupQuest(std::string id) { questId = std::move(id); }
    void initializeNPCStatus(bool fromPlayerHub);
    bool HasRequest() const;  // a house to rebuild, or a quest that is not paid yet
    void OnClick();

    void OnStart() override;

private:
    void ShowWhereItBelongs();
    void initializeNPC();
    void UpdateNPCDialog();
    void UpdateNPCStatus(const NPCQuestProgress& progress);
    void ShowBubble(bool shown, Color color, bool withIcon);
    template <class Popup>
    Ref<Popup> Open(const std::string& dialogTemplate);
    void OfferRebuild();
    void Rebuild(int cost);

    Ref<Dialog> popup;
    Subscription titleDataLoads;
};
