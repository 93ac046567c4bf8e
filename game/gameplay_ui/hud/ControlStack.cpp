/*
 * Keeps a list of the objects that want control switched off, and gives control back when the last
 * of them lets go. The first holder raises the disabling event and the last release the enabling
 * one; what happens between the two is silent. If A and B both disable, A's release changes
 * nothing and B's brings control back, and the order in which they let go does not matter.
 */
#include "game/gameplay_ui/hud/ControlStack.h"

#include <algorithm>

#include "engine/core/SceneObject.h"
#include "game/foundation/ChannelLogger.h"

REFLECT(ControlStack) {
    FIELD(onDisableControl);
    FIELD(onEnableControl);
    OPERATION(DisableControl);
    OPERATION(EnableControl);
    OPERATION(ForceEnableControl);
}

void ControlStack::DisableControl(Ref<SceneObject> from) {
    if (!from) return;
    ChannelLogger::LogChannel("info", LogSeverity::Message, "ControlStack DisableControl from: {0}",
                              from->name);
    // Checked before the holder is added, so the event comes only with the first one.
    if (holders.empty()) OnDisableControl();
    // An object is listed once however often it asks, so a single EnableControl releases it.
    if (std::ranges::find(holders, from) == holders.end()) holders.push_back(from);
}

void ControlStack::EnableControl(Ref<SceneObject> from) {
    if (from)
        ChannelLogger::LogChannel("info", LogSeverity::Message, "ControlStack EnableControl from: {0}",
                                  from->name);
    if (from && std::ranges::find(holders, from) == holders.end())
        ChannelLogger::LogChannel(
            "info", LogSeverity::Message,
            "{0} is calling EnableControl before calling DisableControl (generally happens on startup",
            from->name);
    // Called even for an empty reference or one that holds nothing, since Release also clears out
    // holders that are gone.
    Release(from);
    if (IsHeld() && holders.front())
        ChannelLogger::LogChannel(
            "info", LogSeverity::Message,
            "Control Stack not relinquishing control as we still have {0} holding control",
            holders.front()->name);
}

bool ControlStack::IsHeldWithin(const SceneObject& whole) const {
    auto isPart = [&](const Ref<SceneObject>& holder) {
        // Climbs from the holder through its parents until it meets the given object or runs out;
        // the object itself counts as part of the whole.
        Ref<SceneObject> one = holder;
        while (one && one.Id() != whole.Id()) one = one->Parent();
        return bool(one);
    };
    // The check for a holder is needed because all_of is true for an empty list.
    return IsHeld() && std::ranges::all_of(holders, isPart);
}

void ControlStack::ForceEnableControl() {
    // Drops all holders at once and raises the event even if there were none. A later
    // EnableControl from one of them finds nothing to release.
    holders.clear();
    OnEnableControl();
}

void ControlStack::Release(Ref<SceneObject> holder) {
    // Holders whose reference has become empty go too, or a destroyed object could keep control
    // switched off for good.
    size_t released = std::erase_if(holders, [&](auto& one) { return !one || one == holder; });
    // Asking for a real release keeps the event from being raised again when nothing was held.
    if (released > 0 && holders.empty()) OnEnableControl();
}
