#include "game/menus/account/PlayfabInfoPanel.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Text.h"
#include "game/playerdata/PlayerData.h"

REFLECT(PlayfabInfoPanel) { FIELD(textTemplate); }

void PlayfabInfoPanel::OnStart() {
    if (!PlayerData::Exists()) return;
    PlayerData::Instance().playerDataLoaded.Subscribe(this, [this](bool loaded) {
        auto& player = PlayerData::Instance();
        auto* login = player.LastLoginResult();
        if (!loaded || !login) return;
        AddLine("Playfab Info", login->PlayFabId);
        AddLine("LastLoginTime",
                login->LastLoginTime ? login->LastLoginTime->Write("yyyy-MM-dd HH:mm:ss") : "");
        for (auto type : EnumValues<SketchbookDrawingType>())
            if (type != SketchbookDrawingType::None)
                AddLine(ToText(type), ToText(player.HowManySketchbookDrawings(type)));
    });
}

void PlayfabInfoPanel::AddLine(const std::string& title, const std::string& value) {
    auto line = SceneObject::Instantiate(textTemplate->object, &object);
    line->name = title;
    line->SetActive(true);
    line->GetComponent<Text>()->text = Format("{0}: {1}", title, value);
}
