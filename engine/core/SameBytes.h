#pragma once

#include <cstring>
#include <vector>

// For plain records without gaps. Far quicker than to compare them one by one.
template <class T>
bool SameBytes(const std::vector<T>& a, const std::vector<T>& b) {
    return a.size() == b.size() && (a.empty() || std::memcmp(a.data(), b.data(), a.size() * sizeof(T)) == 0);
}
