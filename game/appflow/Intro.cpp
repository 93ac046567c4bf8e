#include "game/appflow/Intro.h"

#include "engine/core/Reflection.h"
#include "engine/core/Scene.h"
#include "game/backend/PlayerTitleData.h"
#include "game/playerdata/PlayerData.h"

REFLECT(Intro) { FIELD(next); }

void Intro::OnStart() {
    auto& values = PlayerTitleData::Instance();
    if (!values.dataLoaded || !PlayerData::Instance().playerDataLoaded) values.OfflineLogin();
    // After a change of the account they come with the login.
    values.dataLoaded.AsStream().First([](bool loaded) { return loaded; }).Subscribe(this, [this](bool) {
        Scenes::Load(next);
    });
}
