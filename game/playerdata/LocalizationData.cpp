/*
 * Imports the shipped texts and picks a language, then can replace the texts with a downloaded
 * table. RefreshLocalizationFromCDN asks for the file's address, ReceivedCDNPath gets it and sends
 * the request, and the answer is imported there. DownloadComplete therefore has nothing to do.
 */
#include "game/playerdata/LocalizationData.h"

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/data/Localization.h"
#include "engine/data/Settings.h"
#include "engine/services/Application.h"
#include "engine/services/Http.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/services/AnalyticsManager.h"

REFLECT(LocalizationData) {
    FIELD(defaultLocalizationText);
    OPERATION(RefreshLocalizationFromCDN);
}

void LocalizationData::Start(const std::string& table) {
    auto csv = Resources::LoadFile(table);
    if (!csv || !Localization::Import(*csv)) LOG_ERROR("The texts in {0} cannot be read", table);
    std::string device = Application::SystemLanguage();
    std::string chosen = Settings::GetText(PlayerTitleData::PlayerTitleData_Key_LanguageIndexKey);
    // Tries the player's stored choice, then the device's language, then its part before the
    // hyphen, and stops at the first that is accepted: "de-AT" is tried whole and then as "de".
    // Without a hyphen the same text is tried twice.
    bool known = Localization::SetLanguage(chosen) || Localization::SetLanguage(device) ||
                 Localization::SetLanguage(device.substr(0, device.find('-')));
    if (!known) Localization::SetLanguage("English");
    LOG_INFO("*** System Language: {0}", device);
    LOG_INFO("*** Initial Languge Setting: {0}", Localization::Current().name);
}

void LocalizationData::RefreshLocalizationFromCDN() {
    PlayFabWrapper::Instance().GetCDNFileURLFromPlayFab(Constants::localization_csv_cdnpath,
                                                        Ref<LocalizationData>(this));
}

void LocalizationData::ReceivedCDNPath(const DownloadEvent& event, const std::string& address) {
    if (!event.Success() || address.empty()) return;
    HttpRequest request;
    request.address = address;
    Http::Send(request, [](const HttpAnswer& answer) {
        // After an error or an empty body, the texts imported earlier stay in use.
        if (!answer.Succeeded())
            LOG_ERROR("Error in getting localization from CDN{0}", answer.error);
        else if (!answer.body.empty())
            Localization::Import(answer.body);
        // Reported after a failure too, so this step is reached whatever the download brings.
        AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::localization_loaded);
    });
}

void LocalizationData::DownloadComplete(const DownloadEvent&, const Downloaded&) {}

void LocalizationData::LogError() {
    ChannelLogger::LogChannel("Notify Error", LogSeverity::Error, " Error Object Details: Localizationdata");
}
