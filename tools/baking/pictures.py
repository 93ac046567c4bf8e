"""SVG into PNG.

A picture whose <svg> has a width is painted as it stands. One that has only a viewBox is a drawing: 10 to a
unit, its foot at 0,0, flat shapes with the classes of Themes/Base.css. Themes/Hand.svg and hand.cpp paint it, at
24 pixels a unit unless its <svg> says data-pixels="48", and a .sprite beside it holds foot and scale.

Its colours are the meadow's unless it says data-theme="Snow". What lies below Props/ is also painted, into
Themes/THEME/Props/, for every other theme that strews it, is used with a map that names it or is asked for it by
that path, unless the theme has a drawing of its own there.

With data-border="20" it is a frame for the interface: that much of each edge keeps its size, 2.5 of a canvas's
units to one, and the rest stretches.
"""
import functools
import json
import re
from pathlib import Path

from . import oven, painter

PIXELS_PER_UNIT = 24
FRAME_SCALE = 2.5
USUAL_THEME = "Meadow"
REACH = {"part": 8, "bit": 5, "cut": 5}  # how far the filters of Themes/Hand.svg look beyond their shape


def claims(source):
    return source.suffix in (".svg", ".css")


def jobs(content, source):
    name = source.relative_to(content)
    if source.suffix == ".css":  # the ground is painted at run time, from the same palettes
        return [oven.copy(name, source.read_bytes())]
    if name == Path("Themes/Hand.svg"):
        return []

    text = source.read_text()
    attributes, shapes = _split(text)
    if "width" in attributes or "viewBox" not in attributes:
        return [_paint(name, text)]

    made = _drawing(content, name, attributes.get("data-theme", USUAL_THEME), attributes, shapes)
    if name.parts[0] == "Props":
        for theme, props in _props_of_themes(content).items():
            if theme != USUAL_THEME and name.stem in props and not (content / "Themes" / theme / name).exists():
                made += _drawing(content, Path("Themes", theme, name), theme, attributes, shapes)
    return made


@functools.cache
def _props_of_themes(content):
    """For each theme, the words among which the names of its props are."""
    texts = {path.stem: "Cliff " + path.read_text() for path in sorted((content / "Themes").glob("*.json"))}
    for scene in content.rglob("*.json"):
        text = scene.read_text()
        for theme, prop in re.findall(r'"Themes/(\w+)/Props/(\w+)"', text):
            if theme in texts:
                texts[theme] += f" {prop}"
        for terrain in re.findall(r'"Terrain"\s*:\s*\{(?:[^{}]|\{[^{}]*\})*\}', text):
            fields = dict(re.findall(r'"(map|theme)"\s*:\s*"([^"]*)"', terrain))
            theme, level = Path(fields.get("theme", "")).name, content / f'{fields.get("map")}.map'
            if theme in texts and level.exists():
                texts[theme] += level.read_text()
    return {theme: set(re.findall(r"\w+", text)) for theme, text in texts.items()}


def _split(text):
    """The attributes of <svg>, and what stands in it."""
    found = re.search(r"<svg([^>]*)>(.*)</svg>", text, re.DOTALL)
    if not found:
        return {}, ""
    return dict(re.findall(r'([\w:-]+)="([^"]*)"', found[1])), found[2]


def _drawing(content, name, theme, attributes, shapes):
    themes = content / "Themes"
    x, y, width, height = map(float, attributes["viewBox"].split())
    pixels = float(attributes.get("data-pixels", PIXELS_PER_UNIT))
    palette = (themes / "Base.css").read_text() + (themes / f"{theme}.css").read_text()
    filters = _split((themes / "Hand.svg").read_text())[1]

    def draw(shapes, more=""):
        return f"""<svg xmlns="http://www.w3.org/2000/svg" viewBox="{attributes["viewBox"]}"
            width="{int(width * pixels / 10)}" height="{int(height * pixels / 10)}">
            {filters}<style>{palette}</style>{more}<g class="ink">{shapes}</g></svg>"""

    def paint():
        return painter.Drawing(draw(*_confine(shapes, draw, filters))).png((x, y, pixels / 10))

    painter.hand()  # built once, before the workers want it
    sprite = {"texture": str(name.with_suffix("")), "pivot": [-x / width, 1 + y / height], "pixelsPerUnit": pixels}
    if "data-border" in attributes:
        sprite["border"] = [float(attributes["data-border"]) * pixels / 10] * 4
        sprite["pixelsPerUnit"] = pixels * 10 / FRAME_SCALE
    return [oven.Job(name.with_suffix(".png"), draw(shapes).encode() + painter.HAND, paint),
            oven.copy(name.with_suffix(".sprite"), json.dumps(sprite).encode())]


def _confine(shapes, draw, filters):
    """The shapes, and for each a filter that works only around it: on the whole picture it would take twice as long."""
    kinds = []

    def number(tag):
        kinds.append(tag[1])
        return f'{tag[0]} id="shape{len(kinds)}"'

    shapes = re.sub(r'<\w+(?=[^>]* class="(?:[^"]* )?(part|bit|cut)[ "])(?![^>]* (?:id|transform)=)', number, shapes)
    steps = dict(re.findall(r'<filter id="(\w+)".*?>(.*?)</filter>', filters, re.DOTALL))
    drawing, confined = painter.Drawing(draw(shapes)), ""
    for place, kind in enumerate(kinds, 1):
        inked, bare = drawing.extents(f"shape{place}")
        reach = REACH[kind]
        if bare.width and bare.height:  # the filter's region is given in parts of them
            confined += f"""<filter id="{kind}{place}"
                x="{-(bare.x + reach) / bare.width}" width="{(inked.width + 2 * reach) / bare.width}"
                y="{-(bare.y + reach) / bare.height}" height="{(inked.height + 2 * reach) / bare.height}"
                >{steps[kind]}</filter><style>#shape{place} {{ filter: url(#{kind}{place}) }}</style>"""
    return shapes, confined


def _paint(name, text):
    return oven.Job(name.with_suffix(".png"), text.encode(), lambda: painter.Drawing(text).png())
