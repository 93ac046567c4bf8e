
/*
 * Turns enumeration values into localization terms and texts back into values, working on EnumInfo
 * so that the header's templates only need to cast.
 */
#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "engine/data/Localization.h"

namespace Enumerations {

std::string TermOf(const EnumInfo& info, int value) {
    // A type named ToolType with a member Axe gives Enumerations/ToolType_Axe.
    return Format("Enumerations/{0}_{1}", info.Name(), info.NameOf(value));
}

std::string GetLocalized(const EnumInfo& info, int value) { return Localization::Get(TermOf(info, value)); }

std::optional<int> TryParse(const EnumInfo& info, std::string_view text) {
    if (auto value = info.ValueOf(Trim(text))) return *value;
    // A number counts only if a member has it, so no caller receives a value outside the
    // enumeration.
    if (auto number = ParseInteger(text))
        for (auto& member : info.Members())
            if (member.value == *number) return member.value;
    return {};
}

int Parse(const EnumInfo& info, std::string_view text) {
    if (auto value = TryParse(info, text)) return *value;
    throw Error(Format("{0} has no member {1}", info.Name(), text));
}

}  // namespace Enumerations
