"""Building windows: tiles of the construction menu, unit and research cards, parameters of units."""
import csv
import os


from kit import button, circle, cut, ellipse, plaque, put_thing, rrect, thing
from paint import ROOT
from registry import existing, picture

HOUSES = "buildings-upg-screen/"


def building(a, path, w=None, h=None, dy=0, grey=False):
    """A building on a patch of ground, seen as it stands on the base."""
    w, h = w or a.w, h or a.h
    ground = a.mask(ellipse(a.w / 2, a.h * 0.70 + dy, w * 0.44, h * 0.24))
    a.lay((0, 0, 0), a.blur(ground, 9) * 0.28)
    image = existing(path)
    if image:
        a.put(image.crop(image.getbbox()), a.w / 2, a.h / 2 + dy, w - 8, h - 8, shadow=(0, 3, 4, 0.45), grey=grey)
    else:
        put_thing(a, "crate", a.w / 2, a.h / 2, h * 0.8)


# The names that the menu asks for, and the picture of the base behind each.
TILES = {"headquarters": "hq3", "artillery": "artillery3", "barracks": "barracks3", "lab": "lab3", "tanks": "tanks3",
         "oil-derrick": "pump3", "airfield": "aero3", "usatanks": "usatanks3", "vehicles": "vehicles3"}
SPECIAL = {"hqde": "hqde3", "hqus": "hqus3", "tanksde": "tanksde3", "storage": "storage4", "usatankfactory_ussr": "tanks3",
           "tankfactory": "tanksde3", "usatankfactory": "usatanks3", "gate1": "", "gate2": "", "gate3": "", "camp1": "",
           "camp2": ""}

for tile_, house in TILES.items():
    @picture(f"gui/building/{tile_}", 226, 176)
    def _(a, house=house):
        building(a, f"{HOUSES}{house}.png")


def rows(table):
    with open(os.path.join(ROOT, f"content/dictionary/{table}.tsv"), encoding="utf-8") as f:
        return list(csv.DictReader(f, delimiter="\t"))


def house_of(row):
    name = row["pic"]
    if row["type"] == "2":
        return f"basescene/basescene-map/{name}.png" if name.startswith("gate") else f"buildings/oilderrick/{name}.png"
    if name in SPECIAL and SPECIAL[name]:
        return f"{HOUSES}{SPECIAL[name]}.png"
    return f"{HOUSES}{name}{'3' if row['type'] == '1' else ''}.png"


# The pictures of level 1, for buildings that are prizes.
FIRST = {row["building_id"]: f"{HOUSES}{row['pic']}.png" for row in rows("building_level_pic") if row["building_level"] == "1"}

done = set()
for row in rows("buildings"):
    name = row["pic"].replace("/", "")
    if name in done:
        continue
    done.add(name)
    if int(row["id"]) >= 15 and f"gui/building/{row['pic']}" not in {f"gui/building/{t}" for t in TILES}:
        @picture(f"gui/building/{row['pic']}", 226, 176)
        def _(a, path=house_of(row)):
            building(a, path)

    @picture(f"gui/award-popup/{name}", 245, 215)
    def _(a, path=FIRST.get(row["id"]) or house_of(row)):
        # Prizes stand in a warm light, without a card.
        a.lay((255, 214, 120), a.blur(a.mask(circle(122, 104, 54)), 26) * 0.5)
        building(a, path)


@picture("gui/building/comingsoon", 226, 176)
def coming(a):
    put_thing(a, "tools", 113, 86, 132)


SIGNS = {"hq": ("HEADQUARTERS", "ШТАБ"), "airfield": ("AIRFIELD", "АЭРОДРОМ"),
         "tanks": ("TANK FACTORY", "ТАНКОВЫЙ ЗАВОД")}  # of offers and tasks
for name, words in SIGNS.items():
    for lang, text in zip(("en", "ru"), words):
        @picture(f"gui/building/{name}-{lang}", 214, 42)
        def _(a, text=text):
            a.plate(cut(2, 2, 210, 35, 8), "steel-dark", bevel=2.2, lip=2, shadow=(0, 1.5, 1.5, 0.5))
            a.plate(cut(5, 5, 204, 29, 6), "olive-dark", bevel=2, wear=0.3)
            a.text(text, 107, 18.5, 21, (255, 238, 180), width=186)
            a.rivets([(13, 19.5), (201, 19.5)], 2)


@picture("gui/building/tile-bg", 244, 262)
def tile_bg(a):
    plaque(a, field_=False)
    a.sunk(rrect(10, 10, 224, 192, 7), alpha=0.5, depth=6)
    m = a.mask(rrect(10, 10, 224, 192, 7))
    a.add((255, 224, 150), a.blur(a.mask(circle(122, 96, 46)), 28) * m * 0.5)


@picture("gui/building/build-icon-green", 52, 50)
def build_icon(a):
    put_thing(a, "tools", 26, 25, 48, shadow=(0, 1, 1, 0.5))


for suffix, material in (("", "olive"), ("-bw", "grey")):
    @picture(f"gui/building/unit-block{suffix}", 262, 272)
    def _(a, material=material):
        plaque(a, material=material, field_=False)
        a.sunk(rrect(10, 42, 242, 136, 7), alpha=0.42, depth=5)
        a.sunk(rrect(10, 9, 242, 28, 5), alpha=0.62, depth=3)

    @picture(f"gui/building/unit-bg{suffix}", 232, 128)
    def _(a, material=material):
        m = a.plate(rrect(1, 1, 230, 126, 8), {"olive": "canvas-light", "grey": "grey"}[material], bevel=1, outline=1)
        a.shade(a.blur(1 - m, 10) * m * 0.8)
        a.add((255, 232, 170), a.blur(a.mask(ellipse(116, 58, 50, 26)), 18) * m * 0.5)

for suffix, material in (("", "olive"), ("-blue", "blue"), ("-orange", "orange"), ("-green", "green"), ("-grey", "grey")):
    @picture(f"gui/building/block{suffix}", 268, 122)
    def _(a, material=material):
        plaque(a, material=material, field_=False)
        a.sunk(rrect(10, 10, 92, 94, 7), alpha=0.5, depth=4)


@picture("gui/building/block-back", 268, 122)
def _(a):
    plaque(a, material="blue", field_=False)


for color in ("green", "blue", "orange"):
    @picture(f"gui/building/btn-{color}", 230, 66)
    def _(a, color=color):
        button(a, color)


@picture("gui/building/status-bg", 230, 44)
def status(a):
    a.sunk(rrect(2, 2, 226, 39, 7), alpha=0.72, depth=3)


def small_icon(path, what, size=44, look=""):
    @picture(path, size, size)
    def paint(a):
        put_thing(a, what, size / 2, size / 2 - 0.6, size - 2, shadow=(0, 1, 0.8, 0.5), look=look)


small_icon("gui/building/char-icon1", "lens")
small_icon("gui/building/char-icon2", "shells")
small_icon("gui/building/char-icon4", "shield")
small_icon("gui/building/char-icon5", "clock")
small_icon("gui/building/upgrade-popup-icon-speed", "bolt", 64)
small_icon("gui/building/upgrade-popup-icon-capacity", "barrel", 64)
small_icon("gui/building/upgrade-popup-icon-weight", "crate", 64)


@picture("gui/unit-info/unit-bg", 100, 100)
def unit_bg(a):
    a.plate(rrect(2, 1, 96, 94, 12), "steel-dark", bevel=2.6, lip=2, outline=1.1)
    m = a.plate(rrect(6, 5, 88, 86, 9), "canvas-light", bevel=1, outline=1)
    a.shade(a.blur(1 - m, 8) * m * 0.8)
    a.add((255, 232, 170), a.blur(a.mask(circle(50, 44, 20)), 12) * m * 0.5)


for name, what, w in (("damage", "shells", 81), ("endurance", "armour", 82.5), ("armor", "shield", 64), ("speed", "bolt", 64),
                      ("turn-speed", "tracklinks", 64), ("shot-speed", "clock", 64), ("shot-distance", "sight", 64),
                      ("vision", "lens", 64)):
    @picture(f"gui/unit-info/icon-{name}", w, w)
    def _(a, what=what, w=w):
        put_thing(a, what, w / 2, w / 2 - 0.8, w - 4, shadow=(0, 1.4, 1.2, 0.5))


for name, house in (("hq", "hq4"), ("usatanks", "usatanks4")):
    @picture(f"gui/force/{name}", 300, 240)
    def _(a, house=house):
        building(a, f"{HOUSES}{house}.png")


# The drum of the oil window: three pictures at the same place. The game moves the oil down.
for name, model in (("back", "drum(1)"), ("oil", "oil()"), ("front", "drum(-1)")):
    @picture(f"gui/building/drum-{name}", 280, 280)
    def _(a, model=model):
        image = thing(f"Thing_{model}", 640, "#declare High = 15;", whole=True)
        a.put(image, 140, 140, 280, 280, shadow=None)
