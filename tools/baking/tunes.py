"""A .tune file into one ABC score for each of its stems. All stems have the same length and play in step.

    tempo 100                  quarters a minute
    metre 4/4
    key G
    section a
      chords G Em/B Am7,D G    one a bar, or two joined by a comma; a slash names the bass
      flute B3d g2fe | Z | …   ABC, in eighths, with Z for a bar's rest; a section may have more lines, of any name
      harp 48:158-c.c.         or a pattern on chords whose roots lie from note 48 up
    section b
      key Em                   for this section
    form a b a c
    stem calm -23              its loudness in dB, then its players: instrument, volume, pan, what, and when
      73 100 54 flute          General MIDI program 73 plays the line, and rests in a section that has none
      46+12 90 84 harp 1-3,5   an octave up, in these places of the form
      drum 80 -  76:x.xx       a pattern on drum 76, which has its own place

A pattern has a sign for each eighth and repeats: 1 3 5 7 are the chord's notes from its bass up, 8 9 0 the root, the
second and the third an octave higher, v the fifth below, c the whole chord; . rests, - holds until the chord changes,
and a | between bars only helps the reader.
"""
import re
from dataclasses import dataclass, field

NOTE_NAMES = "=C ^C =D ^D =E =F ^F =G ^G =A ^A =B".split()
# What lies above the root, in semitones.
CHORDS = {"": (4, 7), "m": (3, 7), "7": (4, 7, 10), "m7": (3, 7, 10), "maj7": (4, 7, 11), "6": (4, 7, 9),
          "m6": (3, 7, 9), "sus": (5, 7), "aug": (4, 8), "dim": (3, 6), "dim7": (3, 6, 9), "m7b5": (3, 6, 10)}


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

    def starts(self):
        """The seconds at which the sections of the form begin, and last the tune's length."""
        bars = [len(section["chords"].split()) for section in self.form]
        return [sum(bars[:place]) * self.eighths * 30 / float(self.settings["tempo"]) for place in range(len(bars) + 1)]

    def score(self, stem):
        lines = ["X:1", "M:{metre}\nL:1/8\nQ:1/4={tempo}\nK:{key}".format(**self.settings)]
        for number, (instrument, volume, pan, what, *when) in enumerate(stem.players, 1):
            lines += [f"V:{number}"]
            if instrument == "drum":  # all drums share a channel, and so its volume and pan
                lines += ["%%MIDI channel 10", f"%%MIDI beat {volume} {int(volume) - 8} {int(volume) - 20} 2"]
            else:
                lines += [choose(instrument), f"%%MIDI control 7 {volume}", f"%%MIDI control 10 {pan}"]
                lines += ["%%MIDI chordattack 10"]  # a strum: no hand strikes all strings at once
            places = _places(when[0]) if when else range(1, len(self.form) + 1)
            for place, section in enumerate(self.form, 1):
                line = what if ":" in what else section.get(what, "")
                lines += [f"[K:{section.get('key', self.settings['key'])}]" +
                          self._bars(section, line if place in places else "", instrument == "drum") + " |"]
        return "\n".join(lines) + "\n"

    def _bars(self, section, line, drums):
        chords = section["chords"].split()
        if not line:
            return " | ".join("Z" for _ in chords)
        if not re.fullmatch(r"\d+:\S+", line):
            return _phrased(line)
        lowest, pattern = line.replace("|", "").split(":")
        signs = pattern * (len(chords) * self.eighths)
        bars = []
        for bar, names in enumerate(chord.split(",") for chord in chords):
            beats = signs[bar * self.eighths:(bar + 1) * self.eighths]
            half = -(-self.eighths // 2)  # of seven eighths, the first chord has four
            if len(names) == 2 and beats[half] == "-":
                held = beats[:half].rstrip("-")[-1:] or "."
                beats = beats[:half] + held + beats[half + 1:]
            notes = []
            for step in re.finditer(r".-*", beats):
                sign, chord = step[0][0], names[step.start() * len(names) // self.eighths]
                note = "z" if sign in ".-" else _note(int(lowest)) if drums else _tone(sign, chord, int(lowest))
                notes.append(f"{note}{len(step[0])}")
            bars.append(" ".join(notes))
        return " | ".join(bars)


def choose(instrument):
    """The ABC that chooses an instrument such as 70-12."""
    program, shift = re.fullmatch(r"(\d+)([+-]\d+)?", instrument).groups()
    return f"%%MIDI program {program}\n%%MIDI transpose {int(shift or 0)}"


def _phrased(line):
    """What lies between two rests is one breath: it swells towards its middle."""
    bars = line.split("|")
    for phrase in re.finditer("#+", "".join(" " if bar.strip() == "Z" else "#" for bar in bars)):
        for place in range(*phrase.span()):
            from_middle = (place - phrase.start() + 0.5) / len(phrase[0]) * 2 - 1
            bars[place] = f"[I:MIDI control 11 {127 - round(36 * from_middle ** 2)}]{bars[place]}"
    return "|".join(bars)


def _places(when):
    """Those of 1-3,5."""
    ends = [part.split("-") for part in when.split(",")]
    return [place for part in ends for place in range(int(part[0]), int(part[-1]) + 1)]


def _tone(sign, chord, lowest):
    root, kind, bass = re.fullmatch(r"([A-G][#b]?)([^/]*)/?(.*)", chord).groups()
    tones = (0, *CHORDS[kind])
    root = lowest + (_pitch(root) - lowest) % 12
    if sign == "c":
        return "[" + "".join(_note(lowest + (root + step - lowest) % 12) for step in tones) + "]"
    if sign == "1" and bass:
        return _note(lowest + (_pitch(bass) - lowest) % 12)
    steps = {"1": 0, "3": tones[1], "5": tones[2], "7": tones[-1], "8": 12, "9": 14, "0": 12 + tones[1], "v": -5}
    return _note(root + steps[sign])


def _pitch(name):
    return NOTE_NAMES.index("=" + name[0]) + name.count("#") - name.count("b")


def _note(number):
    octave = number // 12 - 5
    name = NOTE_NAMES[number % 12]
    return name.lower() + "'" * (octave - 1) if octave > 0 else name + "," * -octave
