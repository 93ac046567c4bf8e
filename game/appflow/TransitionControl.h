#pragma once

#include <string>

#include "engine/core/Component.h"
#include "game/appflow/IBlackout.h"

class GameScreen;

// Where the transition scene is to lead; to the title when it is empty.
namespace NextScene {
inline std::string nextScene;
inline void Clear() { nextScene.clear(); }
}  // namespace NextScene

// Runs the small scene that lies between any two others.
class TransitionControl : public Component, public IBlackout {
public:
    Ref<GameScreen> gameScreen;

    Property<bool>& IsReady() override { return ready; }
    void OnStart() override;

private:
    Property<bool> ready{false};  // there is never anything to see
};
