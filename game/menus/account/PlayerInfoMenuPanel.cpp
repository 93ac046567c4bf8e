#include "game/menus/account/PlayerInfoMenuPanel.h"

#include "engine/data/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/backend/PlayFabEvents.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/foundation/SceneParts.h"
#include "game/menus/MakePart.h"
#include "game/menus/account/InputForm.h"
#include "game/menus/account/LoginButton.h"
#include "game/menus/widgets/ScrollWithArrows.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"

REFLECT(LabelDetail) {
    FIELD(label);
    FIELD(value);
}

REFLECT(PlayerInfoMenuPanel) {
    BASE(MenuPanel);
    FIELD(title);
    FIELD(loginInputScroll);
    FIELD(loginDetailsScroll);
    FIELD(form);
    FIELD(noFieldsPicture);
    FIELD(playerAvatar);
    FIELD(playerAvatarNameContainer);
    FIELD(playerAvatarName);
    FIELD(defaultSprite);
    FIELD(buttonGroup);
    FIELD(linkUnlinkDialog);
    FIELD(labelDetailPrefab);
    OPERATION(SetLoginDetails);
    OPERATION(SignInButtonPressed);
    OPERATION(HideDialog);
    OPERATION(ConfirmLinkUnlink);
}

void LabelDetail::SetName(const std::string& newName) {
    label->text = Format(Localization::Get("PlayerInfoPanel/LoginInput_InputDetail"), newName);
}

void LabelDetail::SetValue(const std::string& text) {
    value->text = text;
    object.SetActive(!text.empty());
}

bool PlayerInfoMenuPanel::ValidateComponents(bool valid) {
    valid &= IsSet(labelDetailPrefab, "labelDetailPrefab");
    valid &= IsSet(form, "form");
    valid &= IsSet(loginInputScroll, "loginInputScroll");
    valid &= IsSet(loginDetailsScroll, "loginDetailsScroll");
    return MenuPanel::ValidateComponents(valid);
}

void PlayerInfoMenuPanel::ValidateOnCreate() {
    instance = this;
    MenuPanel::ValidateOnCreate();
    dialogType = DialogController::DialogType::PlayerInfoMenuPanel;
}

void PlayerInfoMenuPanel::OnStart() {
    MenuPanel::OnStart();
    if (auto first = buttonGroup ? buttonGroup->GetComponentInChildren<LoginButton>() : nullptr)
        LoginTypeButtonPressed(first);

    auto& player = PlayerData::Instance();
    if (player.playerDataLoaded.Get()) SetLoginDetails();
    player.playerDataLoaded.Skip(1).Is(true).Subscribe(this, [this] { FillDetails(); });
    player.playerLogin->WhenLoggedInToService([] {});  // the game begins without a login

    PlayFabWrapper::EventStream<LinkEvent>().Subscribe(this, [this](auto& event) {
        if (event->Error && event->Error->Error == ServiceErrorCode::LinkedDeviceAlreadyClaimed)
            ShowLinkUnlinkDialog();
    });
    PlayFabWrapper::EventStream<UpdateEvent>().Subscribe(this, [this](auto& event) {
        bool taken = event->Error && (event->Error->Error == ServiceErrorCode::UsernameNotAvailable ||
                                      event->Error->Error == ServiceErrorCode::EmailAddressNotAvailable);
        form->ShowAnswer(event->Success() ? "PlayerInfoPanel/Answer_Saved"
                         : taken          ? "PlayerInfoPanel/Answer_Taken"
                                          : "PlayerInfoPanel/Answer_Failed");
    });
}

void PlayerInfoMenuPanel::SetTitle() {
    if (title)
        title->text = Format(Localization::Get("PlayerInfoPanel/Title"), PlayerData::GetPluralPlayerName());
}

void PlayerInfoMenuPanel::ShowList(ScrollWithArrows& list) {
    for (auto& one : {loginDetailsScroll, loginInputScroll}) one->object.SetActive(one.Get() == &list);
    list.SetupComplete();
}

// The open one wears the colour that the first, of the details, has at the start.
void PlayerInfoMenuPanel::MarkTab(Ref<LoginButton> button) {
    if (!buttonGroup) return;
    Ref<SceneObject> details = buttonGroup->Child(0), tab = button ? &button->object : details;
    auto before = (openTab ? openTab : details)->GetComponent<Image>(), now = tab->GetComponent<Image>();
    Color mark = before->color;
    before->color = now->color.Get();
    now->color = mark;
    openTab = tab;
}

void PlayerInfoMenuPanel::SetLoginDetails() {
    MarkTab({});
    FillDetails();
    ShowList(*loginDetailsScroll);
}

void PlayerInfoMenuPanel::FillDetails() {
    auto& player = PlayerData::Instance();
    auto* login = player.LastLoginResult();
    for (auto& [name, text] : DetailsOf(login ? *login : LoginResult())) SetLoginDetail(name, text);
    if (player.currencyManager)
        SetLoginDetail("ScoreTotal", ToText(player.currencyManager->Balance(CurrencyType::IK)));
    FillAvatar();
    SetTitle();
}

static std::string DateForPanel(const std::optional<DateTime>& moment) {
    return moment ? moment->ToLocal().Write("yyyy-MM-dd HH:mm") : "";
}

// The device's custom id is not among them: it is all that one needs to log in.
std::vector<std::pair<const char*, std::string>> PlayerInfoMenuPanel::DetailsOf(const LoginResult& login) {
    AccountInfo account;
    if (login.InfoResultPayload) account = login.InfoResultPayload->Account.value_or(AccountInfo());
    auto identity = [](const std::string& id, const std::vector<std::string>& parts) {
        return id.empty() ? "" : Join(parts, " : ");
    };
    return {
        {"Username", account.Username},
        {"PlayFabId", login.PlayFabId},
        {"LastLoginTime", DateForPanel(login.LastLoginTime)},
        {"Created", account.PlayFabId.empty() ? "" : DateForPanel(account.Created)},
        {"AndroidDeviceInfo", account.AndroidDeviceId},
        {"FacebookInfo", identity(account.FacebookId, {account.FacebookId, account.FacebookName})},
        {"GameCenterInfo", account.GameCenterId},
        {"GoogleInfo", identity(account.GoogleId, {account.GoogleId, account.GoogleEmail,
                                                   account.GoogleLocale, account.GoogleGender})},
        {"IosDeviceInfo", account.IosDeviceId},
        {"KongregateInfo", identity(account.KongregateId, {account.KongregateName, account.KongregateId})},
        {"SteamInfo",
         identity(account.SteamId, {account.SteamId, account.SteamCountry, account.SteamCurrency})},
        {"TwitchInfo", identity(account.TwitchId, {account.TwitchUserName, account.TwitchId})},
        {"DisplayName", account.DisplayName},
        {"FirstLogin", DateForPanel(account.FirstLogin)},
    };
}

void PlayerInfoMenuPanel::SetLoginDetail(const std::string& name, const std::string& text) {
    auto& line = loginDetails[name];
    if (!line)
        line = MakePart<LabelDetail>(labelDetailPrefab, loginDetailsScroll->scrollRect->Content().object);
    if (!line) return;
    line->object.name = name + "LoginDetail";
    line->SetName(Localization::Get("PlayerInfoPanel/LoginDetails_" + name));
    line->SetValue(text);
}

void PlayerInfoMenuPanel::FillAvatar() {
    std::shared_ptr<DrawingData> hero;
    bool drawn = PlayerData::Instance().GetSelectedData(SketchbookDrawingType::Rararadi, hero);
    auto sprite = drawn ? hero->GetSprite() : nullptr;
    if (playerAvatar) playerAvatar->sprite = sprite ? sprite : defaultSprite;
    if (playerAvatarName) playerAvatarName->text = hero->name;
    if (playerAvatarNameContainer) playerAvatarNameContainer->SetActive(!hero->name.empty());
}

void PlayerInfoMenuPanel::LoginTypeButtonPressed(Ref<LoginButton> button) {
    currentButtonSelection = button;
    MarkTab(button);
    loginInputScroll->object.SetActive(true);
    form->SetupInputs(button->RequiredFields());
    ShowList(*loginInputScroll);
    bool empty = button->RequiredFields().empty();
    SetShown(noFieldsPicture, empty);
    if (empty) form->ShowAnswer("PlayerInfoPanel/Answer_NoFields");
}

void PlayerInfoMenuPanel::SignInButtonPressed() {
    if (currentButtonSelection && form->Verify(*currentButtonSelection, form->Inputs()))
        currentButtonSelection->ConnectAccount(form->Inputs());
}

void PlayerInfoMenuPanel::ShowLinkUnlinkDialog() {
    if (linkUnlinkDialog) linkUnlinkDialog->SetActive(true);
}

void PlayerInfoMenuPanel::HideDialog() {
    if (linkUnlinkDialog) linkUnlinkDialog->SetActive(false);
}

void PlayerInfoMenuPanel::ConfirmLinkUnlink() {
    HideDialog();
    PlayFabWrapper::Instance().ForceLinkDeviceToAccount();
}
