/*
 * Sorts loose tags into kinds by their beginnings, and picks from such kinds those that count as
 * tools.
 */
#include "game/foundation/DrawingAttributes.h"

#include "game/foundation/ChannelLogger.h"

DrawingAttributes::Map DrawingAttributes::GetAttributes(std::vector<std::string> tags) {
    Map attributes;
    for (AttributeType kind : EnumValues<AttributeType>()) {
        std::string name = ToText(kind);
        auto found = std::find_if(tags.begin(), tags.end(), [&](const std::string& tag) {
            // A tag shorter than the name is compared whole and so fails: "Fir" is no Fire.
            return EqualsIgnoringCase(std::string_view(tag).substr(0, name.size()), name);
        });
        if (found == tags.end()) continue;
        attributes[kind] = *found;
        // A taken tag serves no second kind. Of two tags beginning with Damage, the later one
        // stays behind and is logged.
        tags.erase(found);
    }
    for (auto& tag : tags)
        ChannelLogger::LogChannel("info", LogSeverity::Warning,
                                  "DrawingAttributes.GetAttributes tag not processed: {0}", tag);
    return attributes;
}

std::vector<DrawingAttributes::AttributeType> DrawingAttributes::GetToolAttributes(
    const std::vector<AttributeType>& keys) {
    std::vector<AttributeType> tools;
    // Goes by the order of declaration: Unique, Permanent and Duration fall out, so moving a
    // member across Weapon changes the result.
    std::copy_if(keys.begin(), keys.end(), std::back_inserter(tools),
                 [](AttributeType kind) { return kind >= AttributeType::Weapon; });
    return tools;
}
