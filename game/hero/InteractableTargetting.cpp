#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"

// Marks what only helps to lay a scene out: it goes as soon as the scene wakes.
class InteractableTargetting : public Component {
public:
    void OnCreate() override { object.Destroy(); }
};

REFLECT(InteractableTargetting) {}
