"""Icons of gadgets and research, generals' and gadgets' cards, shoulder straps."""
import csv
import math
import os

import numpy as np

from kit import circle, curve, cut, laurel, line, medallion, moved, outlined, plaque, poly, put_thing, rrect, star
from paint import ROOT
from registry import existing, picture


def rows(table):
    with open(os.path.join(ROOT, f"content/dictionary/{table}.tsv"), encoding="utf-8") as f:
        return list(csv.DictReader(f, delimiter="\t"))


# The thing that shows each gadget; the others are named like their pictures.
GADGETS = {"whetstone": "whetstone", "helmet": "sol", "spade": "spade", "guards-badge": "premium", "track-links": "tracklinks",
           "tow-rope": "towrope", "side-skirts": "skirts", "fuel-can": "fuelcan", "tank-sight": "sight",
           "tungsten-shell": "shell", "gun-shield": "gunshield", "range-table": "book", "bomb-sight": "bombsight",
           "flight-jacket": "jacket", "map-case": "mapcase", "binoculars": "lens", "watch": "clock", "aerial-photo": "photo",
           "broken-baton": "baton", "armour-plates": "armour", "firing-map": "map", "clan-pennant": "pennant",
           "clan-standard": "standard", "clan-banner": "banner"}


def unit_icon(pic):
    return existing(f"icons/units/big/{pic}.png")


units = {row["id"]: row["pic"] for row in rows("units")}
for row in rows("gadgets"):
    @picture(f"icons/gadgets/{row['pic']}", 198, 198)
    def _(a, row=row):
        a.lay((255, 222, 140), a.blur(a.mask(circle(99, 99, 42)), 24) * 0.4)
        if row["pic"].startswith("crew-"):
            medallion(a, 99, 97, 88)
            image = unit_icon(units.get(row["unit_influence"], ""))
            if image:
                a.put(outlined(image.crop(image.getbbox()), 4), 99, 97, 168, 150, shadow=(0, 4, 4, 0.5))
            else:
                put_thing(a, "tank", 99, 97, 160, look="#declare Turn = -28;")
        else:
            put_thing(a, GADGETS.get(row["pic"], row["pic"]), 99, 97, 176, shadow=(0, 4, 5, 0.5))


# ---- research: a blueprint with the first unit of its kind, or a sign
RESEARCH = {"light-tank": ("tank", "#declare Turn = -32;"), "field-gun": ("Thing_cannon(0)", ""), "submachine-gun": ("stand", ""),
            "medium-tank": ("tank", "#declare Turn = -14;"), "anti-tank": ("rocket", ""), "anti-aircraft": ("plane", ""),
            "heavy-tank": ("tank", "#declare Turn = 22;"), "aviation": ("plane", ""), "mortar": ("grenade", ""),
            "rockets": ("rocket", ""), "tank-destroyer": ("tank", "#declare Turn = 40;"), "howitzer": ("Thing_cannon(0.2)", ""),
            "elite": ("walk", ""), "bomber": ("plane", ""), "late-tank": ("tank", "#declare Turn = -50;"),
            "airborne": ("paratrooper", ""), "super-heavy": ("tank", "#declare Turn = 8;"), "siege-gun": ("shells", ""),
            "self-propelled": ("Thing_cannon(0)", ""), "special-training": ("stand", ""), "tank-guns": ("shells", ""),
            "radio": ("radio", ""), "engines": ("tools", ""), "workshops": ("tools", ""), "cast-armour": ("shield", ""),
            "gunnery": ("Thing_cannon(0.2)", ""), "combined-arms": ("premium", "")}
# Units whose own pictures show the research best.
MODELS = {"light-tank": "m24", "field-gun": "tool-3in", "medium-tank": "sharman", "heavy-tank": "m26", "tank-destroyer": "m10",
          "late-tank": "m48", "super-heavy": "t30", "aviation": "p47", "bomber": "b17", "anti-aircraft": "m16",
          "rockets": "t34-rocket", "howitzer": "tool-155", "siege-gun": "tool-240", "submachine-gun": "sol165-u",
          "elite": "sol166-u", "mortar": "sol170-u", "anti-tank": "sol169-u", "self-propelled": "m40",
          "special-training": "sol167-u", "tank-guns": "m4e8", "engines": "m26-m", "cast-armour": "m60", "gunnery": "tool-8in"}
# The same for the laboratories of the other countries, with their own units.
MODELS |= {f"{kind}-ger": pic for kind, pic in {
    "light-tank": "t2", "field-gun": "tool-pak40", "medium-tank": "t4", "heavy-tank": "t6", "tank-destroyer": "hetzer",
    "late-tank": "mk3", "super-heavy": "jagdtiger", "aviation": "plane2", "bomber": "plane3", "anti-aircraft": "flac",
    "rockets": "pw42", "howitzer": "tool-sfh18", "siege-gun": "tool-pak44", "submachine-gun": "sol42-n",
    "elite": "sol46-n", "mortar": "sol61-n", "anti-tank": "sol59-n", "self-propelled": "hummel",
    "special-training": "sol82-n", "tank-guns": "t3", "engines": "panzerkampfwagen", "cast-armour": "panther",
    "gunnery": "karl"}.items()}
MODELS |= {f"{kind}-sov": pic for kind, pic in {
    "light-tank": "bt5", "field-gun": "tool-76", "medium-tank": "t34-76", "heavy-tank": "kv1", "tank-destroyer": "su85",
    "late-tank": "is1", "super-heavy": "obj279", "aviation": "plane1", "bomber": "plane6", "anti-aircraft": "zen37",
    "rockets": "bm13", "howitzer": "tool-152", "siege-gun": "tool-203", "submachine-gun": "sol8-r", "elite": "sol29-r",
    "mortar": "sol30-r", "anti-tank": "sol28-r", "self-propelled": "isu157", "special-training": "sol4-r",
    "tank-guns": "t34-85", "engines": "t44", "cast-armour": "is3", "gunnery": "tool-100"}.items()}


def research(a, pic, round_):
    image = unit_icon(MODELS.get(pic, ""))
    if image:
        a.put(outlined(image.crop(image.getbbox()), 3), a.w / 2, a.h / 2, a.w * 0.92, a.h * 0.86, shadow=(0, 2, 2, 0.5))
    else:
        what, look = RESEARCH.get(pic, ("flask", ""))
        put_thing(a, what, a.w / 2, a.h / 2, min(a.w, a.h) * (0.94 if round_ else 0.92), look=look, shadow=(0, 2, 2, 0.5))


for pic in sorted({row["pic"] for table in ("research", "research_ger", "research_usa") for row in rows(table)}):
    @picture(f"icons/research/{pic}", 109, 94)
    def _(a, pic=pic):
        # Blueprint paper with a grid.
        m = a.plate(rrect(1, 1, 107, 91, 6), ((58, 104, 146), (34, 68, 104), "paper", 0.14), bevel=1, outline=1.1)
        for i in range(1, 11):
            a.lay((190, 220, 244), a.mask(rrect(i * 10, 2, 0.6, 89, 0)) * m * 0.28)
            a.lay((190, 220, 244), a.mask(rrect(2, i * 10, 105, 0.6, 0)) * m * 0.28)
        a.add((190, 220, 255), a.blur(a.mask(circle(54, 44, 20)), 12) * m * 0.4)
        research(a, pic, False)

    @picture(f"icons/research/{pic}-pin", 55.7, 55.7)
    def _(a, pic=pic):
        research(a, pic, True)


# ---- cards of gadgets and generals

METALS = {"gold": "gold", "silver": "silver", "bronze": "bronze"}
for name, metal in METALS.items():
    @picture(f"gui/commanders/gad-{name}", 251, 253)
    def _(a, metal=metal):
        a.plate(cut(4, 3, 243, 240, 22), "steel-dark", bevel=4, lip=5, shadow=(0, 2, 3, 0.55), outline=1.4)
        a.plate(cut(9, 8, 233, 230, 19), metal, bevel=4, outline=1.1)
        m = a.plate(cut(18, 17, 215, 212, 14), "canvas-light", bevel=1, outline=1.4)
        a.shade(a.blur(1 - m, 14) * m * 0.75)
        tint = {"gold": (255, 204, 96), "silver": (190, 226, 240), "bronze": (244, 168, 110)}[metal]
        a.add(tint, a.blur(a.mask(circle(125, 112, 52)), 30) * m * 0.6)
        a.sunk(cut(26, 184, 199, 38, 8), alpha=0.55, depth=3)

    @picture(f"gui/commanders/gad-{name}-count", 84, 63)
    def _(a, metal=metal):
        a.plate(cut(2, 2, 80, 54, 12), "steel-dark", bevel=2.6, lip=2, shadow=(0, 1.5, 1.5, 0.5))
        a.plate(cut(5, 5, 74, 48, 10), metal, bevel=3, outline=1)
        a.sunk(cut(11, 11, 62, 36, 7), alpha=0.75, depth=2.5)

for name, metal in (("golden", "gold"), ("silver", "silver"), ("standart", "bronze")):
    @picture(f"gui/gadgets/block-{name}2", 262, 330)
    def _(a, metal=metal):
        a.plate(cut(4, 3, 254, 317, 22), "steel-dark", bevel=4, lip=5, shadow=(0, 2, 3, 0.55), outline=1.4)
        a.plate(cut(9, 8, 244, 307, 19), metal, bevel=4, outline=1.1)
        m = a.plate(cut(18, 17, 226, 289, 14), "olive", bevel=3, outline=1.3, wear=0.2)
        a.sunk(cut(28, 58, 206, 176, 10), alpha=0.42, depth=5)
        a.add((255, 232, 170), a.blur(a.mask(circle(131, 146, 50)), 30) * m * 0.4)


@picture("gui/commanders/ava-bg", 100.8, 100.8)
def ava_bg(a):
    # The portrait is multiplied onto the white disc.
    a.plate(circle(50.4, 49.6, 48.6), "gold", bevel=4, outline=1.3)
    a.plate(circle(50.4, 49.6, 42.6), "white", bevel=0, outline=1.2)


for name, metal in (("def", "olive"), ("silver", "silver"), ("gold", "gold")):
    @picture(f"gui/commanders/com-{name}", 262, 330)
    def _(a, metal=metal):
        a.plate(cut(4, 3, 254, 317, 22), "steel-dark", bevel=4, lip=5, shadow=(0, 2, 3, 0.55), outline=1.4)
        a.plate(cut(9, 8, 244, 307, 19), metal if metal != "olive" else "brass", bevel=3, outline=1.1)
        m = a.plate(cut(15, 14, 232, 295, 16), "olive", bevel=4, outline=1.3, wear=0.3)
        a.add((255, 232, 170), a.blur(a.mask(circle(131, 104, 56)), 26) * m * 0.35)
        a.plate(circle(131, 104, 74), metal if metal != "olive" else "brass", bevel=5, outline=1.2, shadow=(0, 2, 3, 0.5))
        a.plate(circle(131, 104, 64), "white", bevel=0, outline=1.3)
        a.sunk(cut(28, 190, 206, 40, 8), alpha=0.6, depth=3)
        a.sunk(cut(28, 238, 206, 58, 8), alpha=0.4, depth=3)


@picture("gui/commanders/skill-bg", 92, 104)
def skill(a):
    plaque(a, rivets=False)


@picture("gui/commanders/slot", 150, 152)
def slot(a):
    medallion(a, 75, 74, 70)


@picture("gui/commanders/take-off", 60, 60)
def take_off(a):
    # Everything comes back: an arrow that runs round.
    def at(turn, r):
        return 30 + r * math.cos(math.radians(turn)), 29 + r * math.sin(math.radians(turn))
    turns = range(-40, 231, 6)
    a.emblem([poly([at(t, 21) for t in turns] + [at(t, 13) for t in reversed(turns)]),
              poly([at(-40, 6), at(-40, 28), at(-82, 18)])], "cream")


# ---- shoulder straps, from sergeant major to supreme commander

def strap(a, rank):
    """rank 1 to 20: stripes, then small stars, large stars, at last a wreath."""
    body = curve((8, 94), (8, 22), (32, 4), (56, 22), (56, 94))
    high = rank >= 11
    a.plate(body, "gold" if high else "olive", bevel=2.4, outline=1.5, shadow=(0, 1.5, 1.5, 0.5), light=0.5)
    edge = a.mask(body)
    inner = a.mask(moved(body, 4.2, 6.3, 0.868))
    a.lay((168, 30, 22), np.clip(edge * (edge - inner), 0, 1) * 0.9)
    if high:
        # Woven braid.
        for i in range(-4, 16):
            a.lay((150, 96, 20), a.mask(line([(10, i * 8), (32, i * 8 + 9), (54, i * 8)], 1.6)) * inner * 0.55)
    a.plate(circle(32, 17, 4), "gold", bevel=3, outline=0.8)
    if rank <= 2:
        for i in range(rank + 1):
            a.plate(rrect(11, 74 - i * 12, 42, 7, 1), "gold", bevel=1.6, outline=0.8)
        return
    if rank <= 10:
        lines = 1 if rank <= 6 else 2
        for i in range(lines):
            x = 32 if lines == 1 else 23 + i * 18
            a.lay((176, 34, 24), a.mask(rrect(x - 1.6, 26, 3.2, 66, 0)) * inner)
        count = (rank - 2) if rank <= 6 else rank - 6
        size = 7 if rank <= 6 else 9
        places = {1: [(32, 74)], 2: [(20, 78), (44, 78)], 3: [(20, 80), (44, 80), (32, 60)],
                  4: [(20, 80), (44, 80), (32, 62), (32, 44)]}[count]
        for x, y in places:
            a.emblem(star(x, y, size), "gold", line_=1, bevel=2, shadow=(0, 1, 0.8, 0.5))
    elif rank <= 15:
        count = rank - 10
        top = 82
        for i in range(min(count, 4)):
            a.emblem(star(32, top - i * 16, 10.5), "silver", line_=1.2, bevel=3, shadow=(0, 1, 0.8, 0.5))
        if count == 5:
            a.emblem(star(32, 58, 19), "silver", line_=1.4, bevel=5, shadow=(0, 1, 1, 0.5))
    else:
        a.emblem(star(32, 46, 17), "red" if rank < 20 else "silver", line_=1.4, bevel=5, shadow=(0, 1, 1, 0.5))
        laurel(a, 32, 74, 11, "silver", 4, 70)
        for i in range(rank - 15):
            a.emblem(star(14 + i * 9, 89, 3.8), "silver", line_=0.6, bevel=1, shadow=None)


for row in rows("generals_military_rank"):
    @picture(f"gui/popup-win-new/pogony/{row['pic']}", 64, 96, density=3)
    def _(a, row=row):
        strap(a, int(row["sort"]))
