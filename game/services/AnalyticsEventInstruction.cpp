/*
 * Writes analytics events to the log, and builds the fields of the event for a gained item or
 * currency. OnExecute adds the members of the instruction to a copy of its event data and hands
 * the result to the bridge.
 */
#include "game/services/AnalyticsEventInstruction.h"

#include "engine/core/Log.h"

namespace Analytics {

AnalyticsSendResult AnalyticsBridge::Send(const std::string& eventName, const Json& eventData) {
    // Only the number of fields is logged, not their contents; null data has no size to ask for
    // and is shown as "{}".
    LOG_INFO("[Analytics] {0} :: {1} fields", eventName,
             eventData.IsNull() ? "{}" : ToText(eventData.Size()));
    return AnalyticsSendResult::Ok;
}

AnalyticsEventInstructionItemAcquired::AnalyticsEventInstructionItemAcquired(
    std::string inCurrencyType, std::string inTransactionContext, float inAmount, std::string inItemId,
    std::string inItemType, std::string inLevel, std::string inTransactionId, Json inEventData)
    : AnalyticsEventInstruction("ItemAcquired", std::move(inEventData)),
      currencyType(std::move(inCurrencyType)),
      transactionContext(std::move(inTransactionContext)),
      amount(inAmount),
      itemId(std::move(inItemId)),
      itemType(std::move(inItemType)),
      level(std::move(inLevel)),
      transactionId(std::move(inTransactionId)) {}

AnalyticsSendResult AnalyticsEventInstructionItemAcquired::OnExecute(const std::string& name,
                                                                     const Json& data) {
    // A copy, since the instruction's own data must stay unchanged if it is executed again. The
    // members are written over entries of the same name.
    Json fields = data;
    fields["currencyType"] = currencyType;
    fields["transactionContext"] = transactionContext;
    fields["amount"] = amount;
    fields["itemId"] = itemId;
    // From here on an empty text means that the value does not apply, and its key is left out
    // altogether.
    if (!itemType.empty()) fields["itemType"] = itemType;
    if (!level.empty()) fields["level"] = level;
    if (!transactionId.empty()) fields["transactionId"] = transactionId;
    AnalyticsBridge::Send(name, fields);
    return AnalyticsSendResult::Ok;
}

}  // namespace Analytics
