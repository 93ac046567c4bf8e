/*
 * Reads the developer's keys once a frame and acts on the screen and the hero directly. Apart from
 * that, it fills a dropdown with item ids from the catalogue and lets a panel be switched on and
 * off.
 */
#include "game/gameplay_ui/dialogs/PlaygroundManager.h"

#include "engine/input/Input.h"
#include "engine/ui/Dropdown.h"
#include "game/appflow/GameScreen.h"
#include "game/hero/Player.h"
#include "game/playerdata/CatalogData.h"

REFLECT(PlaygroundManager) {
    FIELD(primarySpawn);
    FIELD(puzzleSpawn);
    FIELD(monsterSpawn);
    FIELD(objectSpawn);
    FIELD(artSpawn);
    FIELD(DebugMenu);
    FIELD(DebugDropdown);
    OPERATION(ToggleDebugPanel);
}

void PlaygroundManager::OnStart() {
    // The list is built from the catalogue, so it waits until that has loaded.
    CatalogData::Instance().catalogDataLoaded.OnceTrue(this, [this] { SetupDebugDropdown(); });
}

void PlaygroundManager::DebugKeyCheck() {
    constexpr int HEALING = 200, HARM = 5;
    constexpr Vector3 ABOVE{0, 10, 0};
    // Comes before the check for a hero, so a restart works even when there is none.
    if (auto screen = GameScreen::Instance(); screen && Input::WentDown("R")) screen->RestartLevel(true);
    auto hero = Player::instance;
    if (!hero) return;
    if (Input::WentDown("H")) hero->GainHealth(HEALING);
    if (Input::WentDown("T")) hero->Hurt(HARM, DamageSource::Generic, "");
    char digit = '0';
    for (auto& spawn : {primarySpawn, puzzleSpawn, monsterSpawn, objectSpawn, artSpawn}) {
        // The digit is raised before use, so the first spawn gets 1. It also advances past a spawn
        // that is not set, which keeps artSpawn on 5 whichever of the others are missing.
        std::string key(1, ++digit);
        if (spawn && (Input::WentDown(key) || Input::WentDown("Keypad " + key)))
            hero->transform.SetPosition(spawn->transform.Position() + ABOVE);
    }
}

void PlaygroundManager::ToggleDebugPanel() { DebugMenu->SetActive(!DebugMenu->IsActiveSelf()); }

void PlaygroundManager::SetupDebugDropdown() {
    if (!DebugDropdown) return;
    auto& catalog = CatalogData::Instance();
    std::vector<std::string> names;
    for (auto& items : {catalog.GetToolBlueprints(), catalog.GetPencils()})
        for (auto& item : items)
            if (item) names.push_back(item->ItemId);
    DebugDropdown->GetComponent<Dropdown>()->SetOptions(names);
}
