#pragma once

#include "engine/core/Stream.h"

class LoggablePlayFabEvent;

// Tells the player that the hosted service has failed, and offers to try again or else to start over.
namespace PlayfabErrorDialog {
Subscription Watch(Owner owner);  // shows every critical failure for as long as the owner lives
void Show(const LoggablePlayFabEvent& event);
}  // namespace PlayfabErrorDialog
