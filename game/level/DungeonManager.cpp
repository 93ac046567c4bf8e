/*
 * Runs a timed dungeon: it books the entry fee, loads the area as its own child, counts the
 * seconds down and leads back to the hub. PayEntry comes before the hero's arrival and HeroArrived
 * after it. OnStart settles the name, and InitGame sets the clock that OnPhysicsStep reads while
 * isPlaying holds.
 */
#include "game/level/DungeonManager.h"

#include <utility>

#include "engine/core/Log.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/data/Localization.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/TimeController.h"
#include "game/appflow/cutscenes/CutSceneCameraPath.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/UntakenLoot.h"

REFLECT(DungeonManager) {
    FIELD(DungeonId);
    FIELD(ResourcePath);
    OPERATION(LoadPrefab);
    OPERATION(InitGame);
    OPERATION(StartGame);
    OPERATION(EndGame);
    OPERATION(ExitToPlayerHub);
}

void DungeonManager::PayEntry(int tokens) {
    auto& player = PlayerData::Instance();
    // The tokens leave the purse and are noted as untaken loot in one go, so that they are on
    // record until HeroArrived strikes the note.
    player.SaveTogether([&] {
        player.currencyManager->SubstractVirtualCurrency(tokens, CurrencyType::TO);
        UntakenLoot::Add(CurrencyType::TO, tokens);
    });
    tokensPaid = tokens;
}

void DungeonManager::HeroArrived() {
    // Zeroed as it is read, so a second arrival strikes nothing. Outside a dungeon the note stays.
    int paid = std::exchange(tokensPaid, 0);
    if (!paid || !IsInDungeon()) return;
    PlayerData::Instance().SaveTogether([&] { UntakenLoot::Take(CurrencyType::TO, paid); });
}

void DungeonManager::OnStart() {
    if (DungeonId.empty()) DungeonId = Constants::GetActiveSceneName();
    // A name left by whoever opened the dungeon beats the field, and the field beats the scene's
    // name.
    if (!DungeonName.empty()) DungeonId = DungeonName;
    DungeonName = DungeonId;  // which the title goes by
    LoadPrefab();
}

void DungeonManager::ReleaseInstance() {
    Singleton::ReleaseInstance();
    // On a restart the name must outlive this instance, for the next OnStart to find.
    if (!restarts) DungeonName.clear();
}

void DungeonManager::Clear() {
    auto manager = Instance();
    if (!manager) {
        LOG_ERROR("DungeonManager object is not in this sceen: ");
        return;
    }
    // From the last child down, so that removals do not shift those still to come.
    for (size_t count = manager->object.ChildCount(); count > 0; count--)
        manager->object.Child(count - 1)->DestroyNow();
}

void DungeonManager::Load(const std::string& name, const std::string& folder) {
    Clear();
    if (!Instance()) return;
    // Folder "Areas" and name "Cave" give "Areas/Cave/Cave".
    std::string path = Format("{0}/{1}/{1}", folder, name);
    if (auto area = Resources::Load<Template>(path))
        area->Instantiate(&Instance()->object)->name = name;
    else
        LOG_ERROR("There is no dungeon area {0}", path);
}

static void HideLastSeconds() {
    if (auto level = GamePlayController::Instance()) level->HideDungeonWarningTimer();
}

void DungeonManager::InitGame() {
    HideLastSeconds();  // of the run before
    StartTime = Time::RealNow();
    EndTime = StartTime + RUN_SECONDS;
}

void DungeonManager::OnPhysicsStep() {
    if (!isPlaying) return;
    float left = EndTime - Time::RealNow();
    // The display is touched only when the whole second changes: 59.9 and 59.1 both show 59.
    if (int(left) != previousTime) {
        previousTime = int(left);
        if (auto level = GamePlayController::Instance()) level->SetDungeonTimer(previousTime);
    }
    if (left < 0) EndGame(false);
}

void DungeonManager::EndGame(bool completed) {
    // Cleared first, or the next physics step would end the run again and open another dialog.
    isPlaying = false;
    if (completed) return HideLastSeconds();
    auto dialogs = DialogController::GetInstance();
    if (!dialogs) return;

    // The dialog calls back for its button, and again when it has gone.
    auto leave = [self = Ref<DungeonManager>(this), left = std::make_shared<bool>(false)] {
        // The flag is shared, so that copies of this callback see that one of them has already
        // run.
        if (*left || !self) return;
        *left = true;
        TimeController::ResumeTime("DungeonManager:EndGame", true);
        self->ExitToPlayerHub();
    };
    dialogs->ShowNotificationDialog(Localization::Get("Dialogs/Dungeon_TimeOverTitle"),
                                    Localization::Get("Dialogs/Dungeon_TimeOverMessage"), leave);
}

void DungeonManager::ExitToPlayerHub() {
    CutSceneCameraPath::StopCurrentCutSceneCameraPath();
    if (auto screen = GameScreen::Instance()) screen->LoadLevel(Constants::Scene_PlayerHub, false);
}
