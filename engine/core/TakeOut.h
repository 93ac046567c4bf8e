#pragma once

#include <vector>

// Takes elements out of a list before any of them goes: their end may change the list again.
template <class T, class Test>
std::vector<T> TakeOut(std::vector<T>& list, Test test) {
    std::vector<T> taken;
    std::erase_if(list, [&](const T& one) {
        if (!test(one)) return false;
        taken.push_back(one);
        return true;
    });
    return taken;
}
