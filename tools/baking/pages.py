"""Pages for a browser. Their sources name terms of Localization.csv, as {{Tos/Title}}: each language gets a file.

{{language}} is the language's code, which also stands in the file's name: Help.html makes Help.en.html.
"""
import csv
import re

from . import oven


def claims(source):
    return source.suffix == ".html"


def jobs(content, source):
    with open(content / "Localization.csv", encoding="utf-8", newline="") as file:
        titles, *table = csv.reader(file)
    name = source.relative_to(content)
    return [_page(name, source.read_text(), title.split("[")[1].rstrip("]"),
                  {line[0]: line[column] for line in table})
            for column, title in enumerate(titles) if "[" in title]


def _page(name, text, language, terms):
    words = {**terms, "language": language}
    missing = [term for term in re.findall(r"{{(.+?)}}", text) if term not in words]

    def fill():
        if missing:
            raise oven.Spoiled(f"no text for {', '.join(missing)}")
        return re.sub(r"{{(.+?)}}", lambda found: words[found[1]], text).encode()

    recipe = f"page {language} {text} {[words.get(term) for term in re.findall(r'{{(.+?)}}', text)]}"
    return oven.Job(name.with_suffix(f".{language}.html"), recipe.encode(), fill)
