#pragma once

#include <algorithm>
#include <optional>
#include <ranges>
#include <utility>
#include <vector>

#include "engine/core/Random.h"

// What the game asks of lists and maps beyond the standard library's algorithms.
namespace Quenlo {
// The winner among those that pass the filter: prefer(best so far, newcomer) gives one of the two.
template <std::ranges::range Items, class Filter, class Prefer>
auto GetBest(const Items& items, Filter filter, Prefer prefer) {
    std::optional<std::ranges::range_value_t<Items>> best;
    for (const auto& item : items) {
        if (!filter(item)) continue;
        auto winner = best ? prefer(*best, item) : item;
        best = std::move(winner);
    }
    return best;
}
template <std::ranges::range Items, class Prefer>
auto GetBest(const Items& items, Prefer prefer) {
    auto any = [](const auto&) { return true; };
    return GetBest(items, any, prefer);
}

// The empty value when there is nothing to choose from.
template <std::ranges::sized_range Items>
std::ranges::range_value_t<Items> RandomChoice(const Items& items) {
    if (std::ranges::empty(items)) return {};
    return *std::ranges::next(std::ranges::begin(items), Random::Range(0, int(std::ranges::size(items))));
}

// By the game's own chance, so that a seed repeats it on every machine.
template <class T>
void Shuffle(std::vector<T>& list) {
    int count = int(list.size());
    for (int i = 0; i + 1 < count; i++) std::swap(list[size_t(i)], list[size_t(Random::Range(i, count))]);
}

template <class T, class Match>
bool RemoveFirst(std::vector<T>& list, Match match) {
    auto found = std::ranges::find_if(list, match);
    if (found == list.end()) return false;
    list.erase(found);
    return true;
}

// The first of each value, in their order.
template <class T>
[[nodiscard]] std::vector<T> RemoveDuplicates(const std::vector<T>& list) {
    std::vector<T> distinct;
    for (const T& item : list)
        if (std::ranges::find(distinct, item) == distinct.end()) distinct.push_back(item);
    return distinct;
}
}  // namespace Quenlo

namespace Extensions {
template <class Map, class Key>
typename Map::mapped_type GetValueOrDefault(const Map& map, const Key& key,
                                            typename Map::mapped_type otherwise = {}) {
    auto found = map.find(key);
    return found == map.end() ? otherwise : found->second;
}
}  // namespace Extensions
