#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Resource.h"

// A bank as a scene names it: "Sounds/Music" is the file Sounds/Music.bank, and the bank "Music".
class BankAsset : public Resource {
public:
    std::string name, bytes;
};

// What sounds when an event is played.
struct SoundEvent {
    struct Layer {
        std::string sample;
        std::string parameter;      // none: it is always heard
        std::vector<float> points;  // values of the parameter: silent, full; and maybe full, silent again

        float GainAt(float value) const;
    };
    struct Duck {
        std::string bus;
        float decibels = 0, muffling = 0;
    };

    std::vector<Layer> layers;
    std::vector<Duck> ducks;
    std::string folder, bus = "bus:/", vca;
    float pitch = 0, decibels = 0;
    float vary = 0, reach = 0, every = 0, lasts = 0, fade = 0.1f;
};

// Says what the events sound like, as text. A line is patterns, joined by commas, and what holds for them:
//
//   Creatures/*            bus=bus:/World vca=vca:/SFX reach=90
//   Creatures/Goat/*       goat vary=1
//   *_Hit,*_Hurt           pitch=4
//   Music/Meadow           meadow.calm +meadow.lively@Intensity:10:30
//   snapshot:/Pause        silence duck=bus:/World,-12,1
//
// A pattern with a slash is for the path after "event:/", any other for the last name. All lines that fit
// hold, later ones over earlier ones, but pitches and decibels add up. An event exists once a line names its
// sound.
//
//   NAME           the sample Sounds/FOLDER/NAME, or "silence"; it replaces those named before
//   +NAME          another sample, in step with the first
//   NAME@P:a:b     comes in as the parameter P goes from a to b; with :c:d it leaves again from c to d
//   folder=        where the samples lie
//   pitch=, vary=  semitones; and up to so many more or less, by chance
//   db=            decibels
//   reach=         from how far beside the camera's line of sight it is heard; 0: it has no place
//   every=         played again after about so many seconds, until it is stopped
//   lasts=, fade=  seconds after which it stops by itself; seconds that it takes to fade out
//   bus=, vca=     the volumes that it obeys
//   duck=BUS,DB,M  while it plays, that bus is so much quieter and muffled (0 to 1): what a snapshot does
class SoundBank {
public:
    SoundBank(std::string_view name, std::string_view text);  // logs the words that it cannot understand

    std::optional<SoundEvent> Find(std::string_view path) const;

private:
    struct Rule {
        std::vector<std::string> patterns, words;
    };
    std::vector<Rule> rules;
};
