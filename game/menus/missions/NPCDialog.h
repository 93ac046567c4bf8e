#pragma once

#include "game/menus/missions/NPCPopup.h"

class Image;
class Text;

ENUM(NPCDialogType, QUEST_DIALOG, HOUSE_REBUILD, HOUSE_REBUILD2)

// A villager's few words: small talk, or why the house has to wait.
class NPCDialog : public NPCPopup {
public:
    NPCDialogType dialogType = NPCDialogType::QUEST_DIALOG;
    Ref<Text> dialogText;
    Ref<Image> icon;

    void LoadDialog();

    void OnStart() override;

private:
    std::string Term() const;
};
