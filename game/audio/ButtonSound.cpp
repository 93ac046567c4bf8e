#include "game/audio/ButtonSound.h"

#include "engine/ui/Button.h"
#include "game/audio/FMODController.h"

REFLECT(ButtonSound) { FIELD(sound); }

// Not as a listener: a dialog that gives its button a new task removes those.
void ButtonSound::OnCreate() {
    GetComponent<Button>()->clicked.AsStream().Subscribe(this, [this](Nothing) { PlaySound(sound); });
}
