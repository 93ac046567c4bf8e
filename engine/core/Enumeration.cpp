/*
 * Reads an enumeration's members from the text of its declaration, counting values as the language
 * does, and then looks them up by name or number.
 */
#include "engine/core/Enumeration.h"

#include "engine/core/Error.h"
#include "engine/core/Text.h"

EnumInfo::EnumInfo(std::string_view name, std::string_view declaration) : name(name) {
    int next = 0;
    for (const std::string& part : Split(declaration, ',')) {
        auto sides = Split(part, '=');
        std::string member(Trim(sides[0]));
        if (member.empty()) continue;  // after a last comma
        if (sides.size() > 1) {
            auto number = ParseInteger(sides[1]);
            // Only members already listed can be named here: "A = 3, B = A, C" gives 3, 3, 4.
            auto earlier = number ? std::nullopt : ValueOf(Trim(sides[1]));
            if (!number && !earlier)
                throw Error("enumeration " + this->name + ": cannot read the value of " + member);
            next = number ? int(*number) : *earlier;
        }
        // "None = -1, First, Last = 9" gives -1, 0 and 9.
        members.push_back({member, next++});
    }
}

std::string EnumInfo::NameOf(int value) const {
    for (auto& member : members)
        if (member.value == value) return member.name;
    return ToText(value);
}

std::optional<int> EnumInfo::ValueOf(std::string_view text) const {
    for (auto& member : members)
        if (member.name == text) return member.value;
    return {};
}
