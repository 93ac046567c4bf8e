/*
 * Shows a villager's portrait and one localized text, and speaks the explaining line, once the
 * title data has loaded. The dialog type and the villager must be set before that, because they
 * choose the term, the portrait and the voice.
 */
#include "game/menus/missions/NPCDialog.h"

#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/backend/TitleData.h"
#include "game/foundation/Constants.h"

REFLECT(NPCDialog) {
    BASE(NPCPopup);
    FIELD(dialogType);
    FIELD(dialogText);
    FIELD(icon);
}

void NPCDialog::OnStart() {
    NPCPopup::OnStart();
    TitleData::Instance().dataLoaded.OnceTrue(this, [this] { LoadDialog(); });
}

std::string NPCDialog::Term() const {
    switch (dialogType) {
        case NPCDialogType::QUEST_DIALOG: return Format(Constants::NPCDialogLoc, npcType);
        case NPCDialogType::HOUSE_REBUILD:
            // Whole numbers leave out the upper bound, so this picks text 1 or 2.
            return Format(Constants::NPCRebuildQuestBefore_Loc, NameInCapitals(), Random::Range(1, 3));
        case NPCDialogType::HOUSE_REBUILD2:
            return Format(Constants::NPCRebuildQuestSickRararadi_Loc, NameInCapitals());
    }
    return {};
}

void NPCDialog::LoadDialog() {
    dialogText->term = Term();
    auto portrait = Constants::GetSprite(npcType);
    icon->sprite = portrait;
    icon->object.SetActive(portrait != nullptr);
    PlayAudioExplain();
}
