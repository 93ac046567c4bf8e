/*
 * Remembers which unique objects have been used, as one record in the player's title data.
 * Interact reads the whole list, appends this object's name, then stores and saves it. OnStart
 * looks for that name and, if it is there, sends the machine its event.
 */
#include "game/level/UniqueObject.h"

#include <algorithm>

#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/machines/StateMachine.h"
#include "game/backend/PlayerTitleData.h"

REFLECT(UniqueObjectStateItem) {
    FIELD(_key);
    FIELD(_state);
}

REFLECT(UniqueObjectStates) { FIELD(_items); }

REFLECT(UniqueObject) { OPERATION(Interact); }

static constexpr const char* UNIQUE_OBJECTS_KEY = PlayerTitleData::PlayerTitleData_Key_UniqueObjectStates;

bool UniqueObjectStates::Exists(std::string_view key) const {
    // The key alone decides, whatever _state holds, and a key entered twice counts like one.
    return std::ranges::count(_items, key, &UniqueObjectStateItem::_key) > 0;
}

UniqueObjectStates UniqueObject::GetStates() {
    UniqueObjectStates states;
    auto stored = PlayerTitleData::Instance().TryGetPlayerTitleData(UNIQUE_OBJECTS_KEY);
    if (stored && !stored->empty()) ReadRecord(*stored, states);
    return states;
}

// Renaming the object or its scene loses the memory, and namesakes in one scene share it.
std::string UniqueObject::GetUniqueName() const { return object.name + "_" + object.GetScene()->name; }

void UniqueObject::OnStart() {
    auto machine = GetComponent<StateMachine>();
    if (machine && GetStates().Exists(GetUniqueName())) machine->SendEvent("SavedState");
}

void UniqueObject::Interact() {
    UniqueObjectStates states = GetStates();
    states.Add(GetUniqueName());
    auto& values = PlayerTitleData::Instance();
    values.AddOrUpdatePlayerTitleData(UNIQUE_OBJECTS_KEY, WriteRecord(states));
    values.SaveInBackground();  // at once, like what it gave: else a kill has it there again
}
