#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "game/menus/panels/MenuPanel.h"

class InputForm;
struct LoginResult;
class LoginButton;
class ScrollWithArrows;
class Sprite;
class Template;
class Text;

// One fact about the account. It is there only while it has a value.
class LabelDetail : public Component {
public:
    Ref<Text> label, value;

    void SetName(const std::string& newName);
    void SetValue(const std::string& text);
};

// Who the player is: the hero's drawing and the account's details, or else a form for one way to log in.
class PlayerInfoMenuPanel : public MenuPanel {
public:
    // The names and texts of the lines about an account, in their order. One without a text does not show.
    static std::vector<std::pair<const char*, std::string>> DetailsOf(const LoginResult& login);

    Ref<Text> title;
    Ref<ScrollWithArrows> loginInputScroll, loginDetailsScroll;
    Ref<InputForm> form;
    Ref<SceneObject> noFieldsPicture;  // in place of a form for which nothing has to be typed
    Ref<Image> playerAvatar;
    Ref<SceneObject> playerAvatarNameContainer;
    Ref<Text> playerAvatarName;
    std::shared_ptr<Sprite> defaultSprite;  // for a hero who is not drawn yet
    Ref<SceneObject> buttonGroup;           // holds the login buttons
    Ref<SceneObject> linkUnlinkDialog;      // asks whether this device moves to the present account
    std::shared_ptr<Template> labelDetailPrefab;

    static Ref<PlayerInfoMenuPanel> Instance() { return instance; }

    void SetLoginDetails();  // and shows them
    void LoginTypeButtonPressed(Ref<LoginButton> button);
    void SignInButtonPressed();

    void ShowLinkUnlinkDialog();
    void HideDialog();
    void ConfirmLinkUnlink();

    void OnStart() override;

protected:
    bool ValidateComponents(bool valid) override;
    void ValidateOnCreate() override;
    void SetTitle() override;

private:
    void SetLoginDetail(const std::string& name, const std::string& text);
    void FillDetails();
    void FillAvatar();
    void MarkTab(Ref<LoginButton> button);  // none: of the details
    void ShowList(ScrollWithArrows& list);

    static inline Ref<PlayerInfoMenuPanel> instance;
    Ref<LoginButton> currentButtonSelection;
    Ref<SceneObject> openTab;
    std::map<std::string, Ref<LabelDetail>> loginDetails;
};
