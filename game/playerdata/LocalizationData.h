#pragma once

#include "game/backend/IPlayFabNotify.h"
#include "game/foundation/Singleton.h"

// Chooses the language when the game starts and brings the texts: those that ship with the game, and later
// ones from content storage.
class LocalizationData : public Singleton<LocalizationData>, public IPlayFabNotify {
public:
    inline static bool IsLocalized = false;  // once the player's data are there

    std::string defaultLocalizationText = "Localization.csv";

    static void Start(const std::string& table);  // also without a scene
    void RefreshLocalizationFromCDN();

    void DownloadComplete(const DownloadEvent& event, const Downloaded& downloaded) override;
    void ReceivedCDNPath(const DownloadEvent& event, const std::string& address) override;
    void LogError() override;

protected:
    void OnSingletonAwake() override { Start(defaultLocalizationText); }
};
