#pragma once

#include "game/foundation/Singleton.h"

// Keeps its object across scene changes. The first one of a run stays, every later one goes.
class DontDestroyOnSceneChange : public Quenlo::ManualSingleton<DontDestroyOnSceneChange> {};
