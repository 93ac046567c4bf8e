#include "game/hero/Playground.h"

#include "engine/core/Reflection.h"
#include "engine/core/Time.h"
#include "engine/render/Texture.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"

REFLECT(Playground::Loan) {
    FIELD(type);
    FIELD(name);
    FIELD(picture);
}
REFLECT(Playground) { FIELD(drawings); }

std::shared_ptr<DrawingData> Playground::Lend(const Loan& loan) {
    auto data = std::make_shared<DrawingData>();
    data->type = loan.type;
    data->name = loan.name;
    data->lastModified = DateTime::Now();
    auto& player = PlayerData::Instance();
    if (!data->SavePNGFile(loan.picture->EncodePng()) || !player.SaveNewDrawing(data)) return nullptr;
    player.SelectDrawing(data);
    return data;
}

void Playground::OnCreate() {
    Time::SetPhysicsStep(0.033f);  // as the launcher would have
    auto& player = PlayerData::Instance();
    if (!PlayerTitleData::Instance().dataLoaded) PlayerTitleData::Instance().OfflineLogin();
    for (const Loan& loan : drawings)
        if (loan.picture && !player.HasADrawingOfType(Constants::GetSketchbookDrawingType(loan.type)))
            Lend(loan);
}
