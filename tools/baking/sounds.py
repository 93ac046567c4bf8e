"""Recipes and tunes into Ogg; tools/measure-sounds judges the results.

A line of a .recipes file is a name, "once" or "loop", a loudness in dB, and layers joined by " + " (an indented
line goes on). A layer is "source | sox effects | dB": each is scaled to the same peak, then by its dB. Sources:

    synth SECONDS ...          sox's synth; write a falling sweep 310:255
    hit SECONDS ...            the same, struck: at once there, dying away
    swell SECONDS ...          the same, coming and going
    sparks SECONDS PER_SECOND  random ticks: crackle, drops, grain
    notes PROGRAM TEMPO ABC    eighths, without spaces, on a General MIDI instrument from 0; 70-12 is an octave down

After "each Flute=73 Horn=60" every recipe is made once for each of these folders, with the value in place of $.
A loop comes out half a second shorter than its layers. The .tune files are described in tunes.py.
"""
import re
import subprocess
import tempfile
from dataclasses import dataclass
from pathlib import Path

from . import oven, tunes

RATE = 44100
FONT = Path("/usr/share/sounds/sf3/FluidR3Mono_GM.sf3")
HIGHEST_PEAK = -2.5  # dB: Ogg overshoots a little
CLICK = 6  # dB of treble at a loop's seam above that of its surroundings
VERSION = 2  # raise it when the same recipe is to sound different


@dataclass
class Sound:
    name: Path  # below the content, without ".ogg"
    loops: bool
    loudness: float
    layers: str = ""
    score: str = ""  # in place of layers: a stem, as ABC
    starts: tuple = ()  # of a stem's sections, in frames; the last is its length


def claims(source):
    return source.suffix in (".recipes", ".tune")


def jobs(content, source):
    return [oven.Job(Path(f"{sound.name}.ogg"), f"{VERSION} {sound}".encode(), lambda sound=sound: _make(sound))
            for sound in read(content, source)]


def read(content, source):
    """The sounds that a source describes."""
    name = source.relative_to(content).with_suffix("")
    text = re.sub(r"(?m)(^|\s)#.*", "", source.read_text())
    if source.suffix == ".tune":
        tune = tunes.Tune(text)
        starts = tuple(round(seconds * RATE) for seconds in tune.starts())
        return [Sound(Path(f"{name}.{stem.name}"), True, stem.loudness, score=tune.score(stem), starts=starts)
                for stem in tune.stems]

    sounds, folders = [], [("", "")]
    for words in filter(None, map(str.split, re.sub(r"\n +", " ", text).splitlines())):
        if words[0] == "each":
            folders = [word.split("=") for word in words[1:]]
            continue
        for folder, value in folders:
            layers = " ".join(words[3:]).replace("$", value)
            sounds.append(Sound(name.parent / folder / words[0], words[1] == "loop", float(words[2]), layers))
    return sounds


def sox(*arguments):
    """What sox reports. With -R its noise is the same every time."""
    done = subprocess.run(["sox", "-R", "-V1", "--single-threaded", *map(str, arguments)], capture_output=True, text=True)
    if done.returncode != 0:
        raise oven.Spoiled(done.stderr.strip())
    return done.stdout + done.stderr


def figure(label, inputs, effects=""):
    """One line of sox's statistics, in dB; silence is -200."""
    effects = effects if "stats" in effects else effects + " stats"
    return figures(label, sox(*inputs, "-n", *effects.split()))[0]


def figures(label, statistics):
    """Of all channels together, then of each if there are two."""
    found = re.search(rf"^{label} dB(.*)", statistics, re.MULTILINE)
    return [max(float(value), -200) for value in found[1].split()] if found else [-200]


def loudness(file):
    """Of the loudest moment, weighted like the ear. The statistics skip their first second, hence the padding."""
    weighted = "-n gain -6 highpass 38 0.5q treble 4 1500 pad 1 stats -w 0.2"
    loudest, *sides = figures("RMS Pk", sox(file, *weighted.split()))
    return loudest + (9 if sides else 6)


def seam(file):
    """The treble that is heard when a loop comes round, and not in the 50 ms on either side."""
    ends, treble = [f"|sox '{file}' -p trim -0.1", f"|sox '{file}' -p trim 0 0.1"], "highpass 8000 highpass 8000"
    return (figure("Pk lev", ends, f"{treble} trim 0.0995 0.001")
            - figure("Pk lev", ends, f"{treble} trim 0.05 =0.0995 =0.101 =0.15"))


def _make(sound):
    with tempfile.TemporaryDirectory() as name:
        folder = Path(name)
        mix, done, ogg = folder / "mix.wav", folder / "done.wav", folder / "done.ogg"
        if sound.score:
            _play(sound.score, mix)
            statistics = _close_loop(mix, done, sound.starts[-1])
        elif sound.loops:
            _mix(sound.layers, mix)
            faded = folder / "faded.wav"
            sox(mix, faded, *"fade q 0.5 -0 0.5".split())
            statistics = _close_loop(faded, done, int(oven.run(["soxi", "-s", mix])) - RATE // 2)
        else:
            _mix(sound.layers, mix)
            trim = "highpass 30 silence 1 1s -66d reverse silence 1 1s -58d fade h 0.02 reverse fade h 0.001 stats"
            statistics = sox(mix, done, *trim.split())
        gain = min(sound.loudness - loudness(done), HIGHEST_PEAK - figures("Pk lev", statistics)[0])
        comments = ["LOOP=1"] * sound.loops + [f"SECTION={start}" for start in sound.starts[:-1]]
        for quality in (4, 5, 8):  # 3 takes longer than 4
            sox(done, "-C", quality, "--comment", "\n".join(comments), ogg, "gain", gain)
            if not sound.loops or seam(ogg) <= CLICK:
                break
        return ogg.read_bytes()


def _close_loop(source, result, period):
    """What rings past the end is laid over the start: cutting it off would click. Gives the result's statistics."""
    tail = result.with_name("tail.wav")
    sox(source, tail, "trim", f"{period}s")
    return sox("-m", "-v", 1, source, "-v", 1, tail, result, "trim", 0, f"{period}s", "stats")


def _mix(layers, result):
    raw, inputs = result.with_name("raw.wav"), []
    for number, layer in enumerate(layers.split(" + ")):
        source, effects, balance = (layer.split("|") + ["", ""])[:3]
        kind, *arguments = source.split()
        if kind not in SOURCES:
            raise oven.Spoiled(f"there is no source {kind}")
        SOURCES[kind](raw, *arguments)
        shaped = result.with_name(f"{number}.wav")
        # 24 dB down first, or the filters clip.
        sox(raw, "-b", 32, shaped, "gain", -24, "channels", 1, *effects.split(), "norm", float(balance or 0) - 12)
        inputs += ["-v", 1, shaped]
    sox(*(["-m"] if len(inputs) > 3 else []), *inputs, result)


def _synth(result, *arguments):
    sox("-r", RATE, "-n", "-b", 32, result, "synth", *arguments)


def _hit(result, seconds, *arguments):
    _synth(result, seconds, *arguments, "fade", "h", 0.002, *["fade", "t", 0, seconds, seconds] * 3)


def _swell(result, seconds, *arguments):
    _synth(result, seconds, *arguments, "fade", "h", min(float(seconds) * 0.35, 0.25), seconds, float(seconds) * 0.6)


def _sparks(result, seconds, per_second):
    """Noise pushed so far into clipping that only its rarest dips are left."""
    share = 2 * float(per_second) / RATE
    _synth(result, seconds, "whitenoise", "dcshift", 2 - share, "dcshift", -1, "vol", 1 / share)


def _notes(result, instrument, tempo, notes):
    _play(f"X:1\nM:none\nL:1/8\nQ:1/4={tempo}\nK:C\n{tunes.choose(instrument)}\n{notes}\n", result)


def _play(score, result):
    """Both programs report success whatever they lack."""
    if not FONT.is_file():
        raise oven.Spoiled(f"there is no sound font at {FONT}")
    abc, midi, orders = (result.with_suffix(kind) for kind in (".abc", ".mid", ".orders"))
    abc.write_text(score)
    complaints = re.findall(r".*(?:Error|Warning).*", oven.run(["abc2midi", abc, "-o", midi]).decode())
    if complaints:
        raise oven.Spoiled(complaints[0])
    # Ordered like this, and without a reset, it reads only the instruments that play, not always a piano and all drums.
    orders.write_text(f"load {FONT} 0\n" + "prog 9 0\n" * ("MIDI channel 10" in score))
    said = oven.run(["fluidsynth", "-niq", "-C0", "-g", "0.5", "-r", str(RATE), "-O", "float", "-z", "1024",
                     "-o", "synth.dynamic-sample-loading=1", "-o", "synth.default-soundfont=",
                     "-o", "player.reset-synth=0", "-f", orders, "-F", result, midi])
    if b"loaded SoundFont" not in said:
        raise oven.Spoiled("the sound font could not be loaded")


SOURCES = {"synth": _synth, "hit": _hit, "swell": _swell, "sparks": _sparks, "notes": _notes}
