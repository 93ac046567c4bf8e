#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"

struct UniqueObjectStateItem {
    std::string _key;
    bool _state = false;

    bool operator==(const UniqueObjectStateItem& other) const { return _key == other._key; }
};

// The unique objects that the player has used.
struct UniqueObjectStates {
    std::vector<UniqueObjectStateItem> _items;

    bool Exists(std::string_view key) const;
    void Add(std::string key) { _items.push_back({std::move(key), true}); }
};

// A thing that can be used once in the whole game. Its machine calls Interact, and from then on gets the
// event "SavedState" whenever the scene starts.
class UniqueObject : public Component {
public:
    static UniqueObjectStates GetStates();
    std::string GetUniqueName() const;  // "Chest_Level_1x2"
    void Interact();

    void OnStart() override;
};
