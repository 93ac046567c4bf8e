#include "engine/services/Hardware.h"

#include <SDL.h>

std::unique_ptr<Hardware> Hardware::MakeLocal() { return std::make_unique<LocalHardware>(); }

int LocalHardware::MemorySize() const { return SDL_GetSystemRAM(); }

void LocalHardware::KeepScreenOn() { SDL_DisableScreenSaver(); }

PermissionState LocalHardware::Permission(const std::string& name) const {
    auto found = withheld.find(name);
    return found == withheld.end() ? PermissionState::Granted : found->second;
}

void LocalHardware::RequestPermission(const std::string& name) {
    if (Permission(name) == PermissionState::ShouldAsk) withheld[name] = answer;
}
