#pragma once

#include <vector>

// Base of what the engine must find again every frame without searching the scenes: all living ones of a
// class, in no particular order, those of templates included.
template <class T>
class Listed {
public:
    static std::vector<T*> All() {
        std::vector<T*> all;
        all.reserve(List().size());
        for (Listed* one : List()) all.push_back(static_cast<T*>(one));
        return all;
    }

protected:
    Listed() : place(List().size()) { List().push_back(this); }
    Listed(const Listed&) = delete;
    ~Listed() {
        List().back()->place = place;
        List()[place] = List().back();
        List().pop_back();
    }

private:
    static std::vector<Listed*>& List() {
        static auto& list = *new std::vector<Listed*>();
        return list;
    }
    size_t place;
};
