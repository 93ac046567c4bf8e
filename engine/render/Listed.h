#pragma once

#include <cstddef>
#include <vector>

// Base of what the engine must find again every frame without searching the scenes: all living ones of a
// class, in no particular order, those of templates included.
template <class T>
class Listed {
public:
    static const std::vector<T*>& All() { return List(); }

protected:
    Listed() : place(List().size()) { List().push_back(static_cast<T*>(this)); }
    Listed(const Listed&) = delete;
    ~Listed() {
        List().back()->Listed::place = place;
        List()[place] = List().back();
        List().pop_back();
    }

private:
    static std::vector<T*>& List() {
        static auto& list = *new std::vector<T*>();
        return list;
    }
    size_t place;
};
