"""A .tune file into one ABC score for each of its stems. All stems have the same length and play in step.

    tempo 100                  quarters a minute
    metre 4/4
    key G
    section a
      chords G Em Am,D G       one a bar, or two joined by a comma
      melody B3d g2fe | ...    ABC, in eighths; a section may have more lines, of any name
    form a b a b
    stem calm -23              its loudness in dB, then its players: instrument, volume, pan, what, and when
      73 100 54 melody 1,2     General MIDI program 73 plays the line in the first two sections of the form
      46+12 90 84 48:158-c.c.  an octave up, a pattern on chords whose roots lie from note 48 up
      drum 80 -  76:x.xx       a pattern on drum 76, which has its own place

A pattern has a sign for each eighth and repeats: 1 3 5 8 0 are the chord's root, third, fifth, octave and tenth,
v the fifth below, c the whole chord; - holds, and . rests.
"""
import re
from dataclasses import dataclass, field

NOTE_NAMES = "=C ^C =D ^D =E =F ^F =G ^G =A ^A =B".split()


@dataclass
class Stem:
    name: str
    loudness: float
    players: list = field(default_factory=list)


class Tune:
    def __init__(self, text):
        self.settings, self.stems, sections = {}, [], {}
        for line in filter(str.strip, text.splitlines()):
            word, rest = line.split(None, 1)
            if word == "section":
                section = sections[rest] = {}
            elif word == "stem":
                self.stems.append(Stem(rest.split()[0], float(rest.split()[1])))
            elif not line.startswith(" "):
                self.settings[word] = rest
            elif self.stems:
                self.stems[-1].players.append(line.split())
            else:
                section[word] = rest
        self.form = [sections[name] for name in self.settings["form"].split()]
        beats, unit = map(int, self.settings["metre"].split("/"))
        self.eighths = beats * 8 // unit  # in a bar

    def seconds(self):
        bars = sum(len(section["chords"].split()) for section in self.form)
        return bars * self.eighths * 30 / float(self.settings["tempo"])

    def score(self, stem):
        lines = ["X:1", "M:{metre}\nL:1/8\nQ:1/4={tempo}\nK:{key}".format(**self.settings)]
        for number, (instrument, volume, pan, what, *when) in enumerate(stem.players, 1):
            lines += [f"V:{number}"]
            if instrument == "drum":  # all drums share a channel, and so its volume and pan
                lines += ["%%MIDI channel 10", f"%%MIDI beat {volume} {int(volume) - 8} {int(volume) - 20} 2"]
            else:
                lines += [choose(instrument), f"%%MIDI control 7 {volume}", f"%%MIDI control 10 {pan}"]
            for place, section in enumerate(self.form, 1):
                plays = not when or str(place) in when[0].split(",")
                lines += [self._bars(section, what if plays else "0:.", instrument == "drum") + " |"]
        return "\n".join(lines) + "\n"

    def _bars(self, section, what, drums):
        if ":" not in what:
            return section[what]
        lowest, pattern = what.split(":")
        chords = section["chords"].split()
        signs = pattern * (len(chords) * self.eighths)
        bars = []
        for bar, names in enumerate(chord.split(",") for chord in chords):
            notes = []
            for step in re.finditer(r".-*", signs[bar * self.eighths:(bar + 1) * self.eighths]):
                sign, chord = step[0][0], names[step.start() * len(names) // self.eighths]
                note = "z" if sign in ".-" else _note(int(lowest)) if drums else _tone(sign, chord, int(lowest))
                notes.append(f"{note}{len(step[0])}")
            bars.append(" ".join(notes))
        return " | ".join(bars)


def choose(instrument):
    """The ABC that chooses an instrument such as 70-12."""
    program, shift = re.fullmatch(r"(\d+)([+-]\d+)?", instrument).groups()
    return f"%%MIDI program {program}\n%%MIDI transpose {int(shift or 0)}"


def _tone(sign, chord, lowest):
    root = NOTE_NAMES.index("=" + chord[0]) + chord.count("#") - chord.count("b")
    third = 3 if chord.endswith("m") else 4
    if sign == "c":
        return "[" + "".join(_note(lowest + (root + step - lowest) % 12) for step in (0, third, 7)) + "]"
    steps = {"1": 0, "3": third, "5": 7, "8": 12, "0": 12 + third, "v": -5}
    return _note(lowest + (root - lowest) % 12 + steps[sign])


def _note(number):
    octave = number // 12 - 5
    name = NOTE_NAMES[number % 12]
    return name.lower() + "'" * (octave - 1) if octave > 0 else name + "," * -octave
