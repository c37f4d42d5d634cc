"""The units: rows of sheets.csv with their models."""
import csv
import hashlib
import json
import os
import re
from dataclasses import dataclass, replace

from .layouts import LAYOUTS, WRECK, Layout

ROOT = os.path.dirname(os.path.dirname(os.path.dirname(os.path.abspath(__file__))))
ART = os.path.join(ROOT, "content/art/units")
SHEETS = os.path.join(ROOT, "assets/images/vehicles")
ICONS = os.path.join(ROOT, "assets/images/icons/units")
GEOMETRY = os.path.join(ROOT, "content/dictionary/unit_geometry.json")
TRANSPORTS = ("desant-usa", "desant-usa-group", "desant-tank")  # have icons, but fly with the sheet of halifax


@dataclass(frozen=True)
class Unit:
    pic: str
    layout: Layout
    body: tuple  # full size of a frame, in units
    turret: tuple
    sheet: tuple  # size, or None: as large as the frames need
    prefix: str  # of the names of an aircraft's frames
    shadow: str  # the same for its shadow
    side: str  # country that paints it
    model: str  # text for the renderer

    def layers(self):
        return self.layout.layers(self)

    def is_boat(self):
        return "BoatHull" in self.model

    def burns(self):
        return self.layout.burns and not self.is_boat()

    def wreck(self):
        """Its wreck has a sheet of its own, so that a battle loads only the few it needs."""
        return replace(self, pic=f"wrecked/{self.pic}", layout=WRECK, sheet=None)

    def macros(self):
        """The files that its model needs."""
        files = ["scene.inc", "parts.inc"]
        if re.search(r"Seated|ManAt|Weapon", self.model):
            files.append("soldier.inc")
        if "Plane()" in self.model:
            files.append("aircraft.inc")
        return files

    def digest(self, kind):
        """Changes when the picture of this kind has to be rendered again."""
        row = {**vars(self), "layout": self.layout.name}
        text = row.pop("model")
        digest = hashlib.sha256(json.dumps(row, sort_keys=True).encode() + text.encode())
        for name in sorted(self.macros() + ["wreck.inc"] * (kind == "sheet" and self.burns())):
            for line in open(os.path.join(ART, name), "rb"):
                if kind == "icon" or b"// portrait" not in line:  # faces only matter in icons
                    digest.update(line)
        return digest.hexdigest()[:16]


def models():
    """Texts of the models by picture, each after the one that it is based on."""
    own, base = {}, {}
    folder = os.path.join(ART, "models")
    for name in sorted(os.listdir(folder)):
        current = None
        for line in open(os.path.join(folder, name)):
            head = re.match(r"//== (\S+)(?: from (\S+))?", line)
            if head:
                current = head[1]
                own[current], base[current] = "", head[2]
            elif current:
                own[current] += line

    def text(pic):
        return (text(base[pic]) if base[pic] else "") + own[pic]

    return {pic: text(pic) for pic in own}


def size(text):
    return tuple(int(v) for v in text.split("x")) if text else None


def load():
    """All units by picture."""
    units, texts = {}, models()
    with open(os.path.join(ART, "sheets.csv")) as f:
        for row in csv.DictReader(line for line in f if not line.startswith("#")):
            sizes = {key: size(row[key]) for key in ("body", "turret", "sheet")}
            units[row["pic"]] = Unit(**{**row, **sizes, "layout": LAYOUTS[row["layout"]]}, model=texts[row["pic"]])
    return units


def transports():
    plane, texts = load()["halifax"], models()
    return [replace(plane, pic=pic, side="us", model=texts[pic]) for pic in TRANSPORTS]


def with_wrecks(units):
    """The units and their wrecks: each has a sheet."""
    return [*units, *(unit.wreck() for unit in units if unit.burns())]


def described(pic):
    """The description of a rendered sheet, as the game reads it."""
    with open(os.path.join(SHEETS, pic + ".json")) as f:
        return json.load(f)
