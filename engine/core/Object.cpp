#include "engine/core/Object.h"

#include <deque>
#include <string>
#include <vector>

#include "engine/core/Reflection.h"

namespace {
// Never shrinks and never dies, so that a Ref in a static can be asked at any time.
struct Lives {
    std::deque<Life> places;
    std::vector<Life*> free;
    uint64_t lastId = 0;
};
Lives& TheLives() {
    static Lives& lives = *new Lives;
    return lives;
}
}  // namespace

Object::Object() {
    Lives& lives = TheLives();
    if (lives.free.empty()) {
        life = &lives.places.emplace_back();
    } else {
        life = lives.free.back();
        lives.free.pop_back();
    }
    life->id = id = ++lives.lastId;
}

Object::~Object() { EndLife(); }

void Object::EndLife() {
    if (life->id != id) return;
    life->id = 0;
    TheLives().free.push_back(life);
}

void ThrowDeadReference(const char* type) {
    throw Error("used a " + ReadableTypeName(type) + " that does not exist (any more)");
}
