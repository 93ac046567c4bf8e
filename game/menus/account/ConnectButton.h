#pragma once

#include "engine/core/Component.h"
#include "game/backend/PlayerConnect.h"

enum class RevokeAccountOption : int;

// Stands for one account service, and shows whether the player's game is connected with it.
class ConnectButton : public Component {
public:
    LoginIdentityProvider loginType = LoginIdentityProvider::Organic;  // or Facebook
    Ref<SceneObject> checkMark;

    void OnStart() override;
    void OnClick();  // links the player's account, or offers to end the link

private:
    void Connect();
    void SetEnabled(bool enable);
    void WhenLinkIsKnown(std::function<void(bool linked)> then);
    void TryToLinkPlayFab();
    void TryToLinkFacebook();
    void AskToUnlink();
    void Link(bool force);
    void OnConnectResult(ConnectResultCode code, const std::string& message, ServiceErrorCode error);
    void OnRevoke(RevokeAccountOption option);
    ConnectFinished Result();  // OnConnectResult, for as long as this lives

    bool knownAsLinked = false, restartGameAfterConnect = false;
};
