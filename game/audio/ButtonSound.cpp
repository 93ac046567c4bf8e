#include "game/audio/ButtonSound.h"

#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "game/audio/FMODController.h"

REFLECT(ButtonSound) { FIELD(sound); }

// Not as a listener: a dialog that gives its button a new task removes those.
void ButtonSound::OnCreate() {
    auto play = [this] { PlaySound(sound); };
    if (auto button = GetComponent<Button>()) button->clicked.Subscribe(this, play);
    if (auto toggle = GetComponent<Toggle>()) toggle->changed.Subscribe(this, play);
    if (auto slider = GetComponent<Slider>()) slider->released.Subscribe(this, play);
}
