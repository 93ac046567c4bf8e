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
    static bool TakeInk(int cost);  // false: there is too little, and the player is told so

    void SetType(NPCType type, int cost);
    void OnAccept() { Answer(true); }
    void OnCancel() { Answer(false); }

private:
    void Answer(bool accepted);
};
