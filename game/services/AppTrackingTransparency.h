#pragma once

namespace Util::AD {

// Whether the player allows tracking. This platform has no such permission, and never asks.
class AppTrackingTransparency {
public:
    enum class AuthorizationStatus { notDetermined, restricted, denied, authorized };

    static AuthorizationStatus status() { return DoGetAppTrackingAuthorizationStatus(); }
    static AuthorizationStatus DoGetAppTrackingAuthorizationStatus() {
        return AuthorizationStatus::notDetermined;
    }
    static void RequestAppTrackingAuthorization() {}
};

}  // namespace Util::AD
