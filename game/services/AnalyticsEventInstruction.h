/*
 * Defines the events that AnalyticsManager queues and the bridge they are sent through. An
 * instruction carries a name and data; Execute passes both to OnExecute, where the derived type
 * adds its prefix or its fields before calling the bridge. The result goes back to the queue,
 * which decides whether the event is finished.
 */
#pragma once

#include <string>

#include "engine/data/Json.h"

namespace Analytics {

// The queue treats TooManyRequests differently from the rest: it keeps the event for a later
// attempt, while any other result removes it.
enum class AnalyticsSendResult {
    Ok,
    NotInitialized,
    Disabled,
    TooManyItems,
    SizeLimitReached,
    TooManyRequests,
    InvalidData,
    UnsupportedPlatform
};

// The one seam at which an analytics service would be attached. It writes a line: nothing leaves the device.
namespace AnalyticsBridge {
AnalyticsSendResult Send(const std::string& eventName, const Json& eventData);
}

// An event on its way to the bridge.
class AnalyticsEventInstruction {
public:
    AnalyticsEventInstruction(std::string inEventName, Json inEventData = {})
        : eventName(std::move(inEventName)), eventData(std::move(inEventData)) {}
    // Virtual because the queue owns instructions through pointers to this base class.
    virtual ~AnalyticsEventInstruction() = default;

    std::string eventName;
    Json eventData;  // an object, or null

    AnalyticsSendResult Execute() { return OnExecute(eventName, eventData); }

protected:
    virtual AnalyticsSendResult OnExecute(const std::string& name, const Json& data) = 0;
};

// The prefix is part of the type, so each prefix gives a class of its own without further code. A
// string literal cannot be a template argument, which is why the prefixes are named arrays.
template <const char* PREFIX>
class PrefixedInstruction : public AnalyticsEventInstruction {
public:
    using AnalyticsEventInstruction::AnalyticsEventInstruction;

protected:
    AnalyticsSendResult OnExecute(const std::string& name, const Json& data) override {
        // The prefix is joined on only when sending, so eventName keeps the bare name: "boss" goes
        // out as "CutsceneStart_boss".
        AnalyticsBridge::Send(PREFIX + name, data);
        return AnalyticsSendResult::Ok;
    }
};

inline constexpr char NO_PREFIX[] = "", CUTSCENE_START[] = "CutsceneStart_",
                      FIRST_TIME[] = "FirstInteraction_", LEVEL_QUIT[] = "LevelQuit_";
using AnalyticsEventInstructionCustom = PrefixedInstruction<NO_PREFIX>;
using AnalyticsEventInstructionCutsceneStart = PrefixedInstruction<CUTSCENE_START>;
using AnalyticsEventInstructionFirstTime = PrefixedInstruction<FIRST_TIME>;
using AnalyticsEventInstructionLevelQuit = PrefixedInstruction<LEVEL_QUIT>;

// An item or a currency was gained.
class AnalyticsEventInstructionItemAcquired : public AnalyticsEventInstruction {
public:
    AnalyticsEventInstructionItemAcquired(std::string inCurrencyType, std::string inTransactionContext,
                                          float inAmount, std::string inItemId, std::string inItemType,
                                          std::string inLevel, std::string inTransactionId, Json inEventData);

    // The last three texts are optional: itemType, level and transactionId are sent only when not
    // empty.
    std::string currencyType, transactionContext;
    float amount;
    std::string itemId, itemType, level, transactionId;

protected:
    AnalyticsSendResult OnExecute(const std::string& name, const Json& data) override;
};

}  // namespace Analytics
