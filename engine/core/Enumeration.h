#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// The names and values of an enumeration, read once from the text of its own declaration:
//   ENUM(LogSeverity, Message, Warning, Error)
//   ENUM(Page, None = -1, First, Last = 9)
// declares the enumeration and makes its members known by name. Inside a class use CLASS_ENUM.
class EnumInfo {
public:
    struct Member {
        std::string name;
        int value;
    };

    EnumInfo(std::string_view name, std::string_view declaration);

    const std::string& Name() const { return name; }
    const std::vector<Member>& Members() const { return members; }  // in declaration order

    // The first member with the value, or the number itself as text.
    std::string NameOf(int value) const;
    std::optional<int> ValueOf(std::string_view member) const;

private:
    std::string name;
    std::vector<Member> members;
};

#define ENUM(Type, ...)                                  \
    enum class Type : int { __VA_ARGS__ };               \
    inline const EnumInfo& DescribeEnum(Type*) {         \
        static const EnumInfo info(#Type, #__VA_ARGS__); \
        return info;                                     \
    }

#define CLASS_ENUM(Type, ...)                            \
    enum class Type : int { __VA_ARGS__ };               \
    friend const EnumInfo& DescribeEnum(Type*) {         \
        static const EnumInfo info(#Type, #__VA_ARGS__); \
        return info;                                     \
    }

template <class T>
concept DescribedEnum = std::is_enum_v<T> && requires(T* type) {
    DescribeEnum(type);
};

template <DescribedEnum T>
const EnumInfo& EnumOf() {
    return DescribeEnum(static_cast<T*>(nullptr));
}

template <DescribedEnum T>
std::string ToText(T value) {
    return EnumOf<T>().NameOf(int(value));
}

// The member of exactly this name, or nothing.
template <DescribedEnum T>
std::optional<T> ParseEnum(std::string_view name) {
    auto value = EnumOf<T>().ValueOf(name);
    return value ? std::optional<T>(T(*value)) : std::nullopt;
}

// Every value in declaration order.
template <DescribedEnum T>
std::vector<T> EnumValues() {
    std::vector<T> values;
    for (auto& member : EnumOf<T>().Members()) values.push_back(T(member.value));
    return values;
}
