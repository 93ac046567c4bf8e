#pragma once

#include <functional>

#include "game/menus/missions/NPCPopup.h"

class Image;
class Text;

// Offers to rebuild somebody's house for ink.
class NPCRebuildDialog : public NPCPopup {
public:
    Ref<Text> questNameText, questOwnerText, dialogText, costText;
    Ref<Image> icon;
    std::function<void(bool accepted)> callback;

    static int CostOf(NPCType type);
    static bool HasInk(int cost);  // false: there is too little, and the player is told so
    static bool TakeInk(int cost);

    void SetType(NPCType type, int cost);
    // At its price, which the owner hears when the player accepts.
    void Offer(NPCType type, Owner owner, std::function<void(int cost)> accepted);
    void OnAccept() { Answer(true); }
    void OnCancel() { Answer(false); }

private:
    void Answer(bool accepted);
};
