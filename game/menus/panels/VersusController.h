/*
 * Declares the one object that both owns the developer controls for prizes and listens to the
 * prize service. The overrides answer the service's callbacks, many of them with a log line only,
 * and the Button_ methods go the other way and call the service. Both sides meet in two members:
 * the player id that each start passes on, and the challenge that is now active.
 */
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/services/PrizeService.h"
#include "game/foundation/Singleton.h"

class InputField;
class Toggle;

// Starts the prize service and answers it. The missions menu makes it, and only while prizes are switched on.
class VersusController : public Quenlo::Singleton<VersusController>, public PrizeListener {
public:
    // These references may be unset; the code then takes the mode as online and the texts as
    // empty.
    Ref<Toggle> offlineMode;  // controls for developers
    Ref<InputField> externalPlayerIdField, phoneNumberField, verificationCodeField;

    // Empty until a challenge is activated, and again after one ends with an empty status.
    std::optional<PrizeChallenge> ActiveChallenge;

    void ReInitVersusButton();
    static void DeleteVersusSavedId();
    static std::string GetExternalPlayerIdFromSaveData();

    // Returns the first T among the children whose object has exactly this name, or an empty
    // reference, so the caller must test the result.
    template <class T>
    Ref<T> GetChildComponent(std::string_view name, bool includeInactive) const {
        for (auto& found : object.GetComponentsInChildren<T>(includeInactive))
            if (found->object.name == name) return found;
        return {};
    }

    int GetChallengeProgress(const std::string& text) override;
    bool DeveloperFulfillPrize(const std::string&) override { return true; }
    Handshake DeveloperAuthorizationHandshakeParams() override;
    void OnLoginTry() override { LogCallback("OnLoginTry"); }
    void OnLoginSucceed() override;
    void OnLoginPasswordSucceed() override { LogCallback("OnLoginPasswordSucceed"); }
    void OnLoginTokenSucceed() override { LogCallback("OnLoginTokenSucceed"); }
    void OnLogoutSucceed() override;
    void OnOpenVersus() override { LogCallback("OnOpenVersus"); }
    void OnCloseVersus() override { LogCallback("OnCloseVersus"); }
    void OnGetAvailableChallenges() override;
    void OnChallengeActivated(const PrizeChallenge& challenge) override;
    void OnWonChallenges(const std::vector<PrizeChallenge>& challenges) override;

    void OnLoadedActiveChallenges() { LogCallback("OnLoadedActiveChallenges"); }
    void OnChallengeCompleted() { LogCallback("OnChallengeCompleted"); }
    // In this group an empty status stands for success and other text for the error.
    void OnChallengeWon(const Status& status, const PrizeChallenge& challenge);
    void OnChallengeLose(const Status& status, const PrizeChallenge& challenge);
    void OnChallengeCancel(const Status& status, const PrizeChallenge& challenge);
    void OnChallengeUpdate(const Status& status, const PrizeChallenge& challenge);
    void OnGotPrizes() { Button_PrizePopUps(); }

    void Button_Versus();
    void Button_Reinit();
    void Button_PrizePopUps();
    void Button_FulfillAllDLC();
    void Button_SendCode();
    void Button_VerifyCode();
    // Only stores the id; it reaches the service with the next StartService. Button_Versus
    // overwrites it from the text field first.
    void ExternalPlayerIdValueChanged(std::string id) { m_str_externalPlayerId = std::move(id); }
    void OnValueChanged_BuildTypeDropdown(int type);

    void OnStart() override;
    void OnFrame() override;

private:
    static void LogCallback(const char* name);
    void StartService(std::vector<std::string> eventNames);
    void EndChallenge(const char* callback, const Status& status, PrizeService::View view,
                      const std::string& prize);

    // May be empty. OnStart can fill it from PlayFab, and the developer controls can replace it.
    std::string m_str_externalPlayerId;
};
