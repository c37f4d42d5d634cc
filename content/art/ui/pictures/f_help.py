"""The officer who explains the game, and people in general: portraits of generals and players."""
import csv
import os

import numpy as np

from kit import button, circle, curve, cut, ellipse, outlined, poly, put_thing, rrect, thing
from paint import ROOT, tile
from registry import picture

PEOPLE = '#declare High = 5;\n#include "scene.inc"\n#include "people.inc"\n'
# The same man in the uniform of each edition: Soviet, German, American.
GUIDE = PEOPLE + ("#declare Moustache = 1; #declare Medals = 3; #declare Smile = 0.6; #declare Frown = -0.25; "
                  "#declare Look = -16; #declare HairC = <0.30, 0.22, 0.15>; ")
UNIFORMS = {
    1: "#declare CoatC = <0.25, 0.25, 0.11>; #declare BandC = <0.55, 0.04, 0.03>; #declare TabC = <0.55, 0.04, 0.03>; "
       "#declare Collar = 0; #declare Badge = 1; #declare Board = 0;",
    2: "#declare CoatC = <0.20, 0.25, 0.22>; #declare BandC = <0.07, 0.12, 0.10>; #declare TabC = <0.07, 0.12, 0.10>; "
       "#declare Collar = 0; #declare Badge = 0; #declare Board = 2;",
    3: "#declare CoatC = <0.26, 0.23, 0.11>; #declare BandC = <0.19, 0.165, 0.08>; #declare Badge = 0;",
}


def guide(party, uniform):
    look = GUIDE + uniform + " #declare HatC = CoatC;"

    @picture(f"gui/help/dunvelor-{party}", 430, 640)
    def whole(a):
        image = outlined(thing("Guide()", 1300, look + " #declare Arms = 0;"), 4)
        a.put(image, 215, 646, 424, 642, anchor="mb", shadow=(0, 4, 6, 0.5))

    @picture(f"gui/help/dunvelor-hint-{party}", 150, 150)
    def small(a):
        image = outlined(thing("Bust()", 512, look), 4)
        a.put(image, 75, 172, 170, 170, anchor="mb", shadow=(0, 2, 3, 0.5))


for number, cloth in UNIFORMS.items():
    guide(number, cloth)


@picture("gui/help/cloud", 760, 430, density=1.5)
def cloud(a):
    """What the officer says: a field slate with a point towards him on the left."""
    tail = poly([(30, 176), (2, 214), (30, 250)])
    a.plate(a.mask(cut(22, 3, 734, 414, 26), tail), "steel-dark", bevel=5, lip=5, shadow=(0, 4, 5, 0.6), outline=1.6)
    a.plate(cut(29, 10, 720, 400, 22), "brass", bevel=2, outline=0.9)
    a.plate(cut(32, 13, 714, 394, 21), "olive", bevel=4, outline=1.3, wear=0.3)
    a.sunk(cut(46, 27, 686, 366, 14), alpha=0.66, depth=6)
    a.rivets([(40, 200), (738, 200), (390, 20), (390, 400)], 3)


@picture("gui/help/cloud-wide", 760, 236, density=1.5)
def cloud_wide(a):
    """The same slate for lessons that leave the screen free: long and low."""
    tail = poly([(30, 84), (2, 114), (30, 146)])
    a.plate(a.mask(cut(22, 3, 734, 220, 22), tail), "steel-dark", bevel=5, lip=5, shadow=(0, 4, 5, 0.6), outline=1.6)
    a.plate(cut(28, 9, 722, 208, 19), "brass", bevel=2, outline=0.9)
    a.plate(cut(31, 12, 716, 202, 18), "olive", bevel=4, outline=1.3, wear=0.3)
    a.sunk(cut(43, 24, 692, 178, 12), alpha=0.66, depth=6)


@picture("gui/help/hint", 660, 130)
def hint(a):
    a.plate(cut(4, 3, 652, 116, 18), "steel-dark", bevel=4, lip=4, shadow=(0, 3, 3, 0.6), outline=1.4)
    a.plate(cut(9, 8, 642, 106, 15), "brass", bevel=1.5, outline=0.8)
    a.plate(cut(11.5, 10.5, 637, 101, 14), "olive", bevel=3, outline=1.1, wear=0.25)
    # The small officer stands at the left.
    a.sunk(cut(150, 20, 488, 81, 9), alpha=0.6, depth=4)


@picture("gui/help/lamp", 110, 130)
def lamp(a):
    a.lay((255, 206, 96), a.blur(a.mask(circle(55, 66, 26)), 13) * 0.55)
    put_thing(a, "lamp", 55, 64, 118)


@picture("gui/help/skip-btn", 200, 62)
def skip(a):
    button(a, "grey")


@picture("gui/help/next-btn", 232, 76)
def next_(a):
    # Drawn mirrored, it leads back.
    a.plate(poly([(4, 4), (192, 4), (226, 32), (192, 60), (4, 60)]), "steel-dark", bevel=3, lip=5, shadow=(0, 2, 2, 0.5))
    a.plate(poly([(9, 9), (190, 9), (218, 32), (190, 55), (9, 55)]), "green", bevel=3.5, outline=1.2, gloss=0.4)


@picture("gui/popups/sad-soldier", 215, 192)
def sad(a):
    look = PEOPLE + ('#declare Hat = 8; #declare HatC = <0.24, 0.27, 0.10>; #declare Frown = -1.4; #declare Smile = -1.2; '
                     '#declare Collar = 0; #declare Board = 0; #declare Medals = 0; #declare Look = 24;')
    a.put(outlined(thing("Bust()", 512, look), 3.4), 107, 196, 212, 206, anchor="mb", shadow=(0, 3, 4, 0.5))


# ---- portraits

# Coat, band of the cap and collar tabs by army.
ARMIES = {
    "su": "#declare CoatC = <0.25, 0.24, 0.11>; #declare BandC = <0.55, 0.04, 0.03>; #declare TabC = <0.55, 0.04, 0.03>;",
    "de": "#declare CoatC = <0.21, 0.25, 0.22>; #declare BandC = <0.08, 0.13, 0.11>; #declare TabC = <0.50, 0.05, 0.04>;",
    "us": "#declare CoatC = <0.28, 0.22, 0.11>; #declare BandC = <0.20, 0.15, 0.08>; #declare TabC = <0.2, 0.15, 0.08>;",
    "uk": "#declare CoatC = <0.33, 0.25, 0.12>; #declare BandC = <0.50, 0.05, 0.04>; #declare TabC = <0.50, 0.05, 0.04>;",
    "fr": "#declare CoatC = <0.14, 0.17, 0.26>; #declare BandC = <0.08, 0.09, 0.16>; #declare TabC = <0.50, 0.05, 0.04>;",
    "pl": "#declare CoatC = <0.27, 0.27, 0.16>; #declare BandC = <0.08, 0.13, 0.30>; #declare TabC = <0.08, 0.13, 0.30>;",
}
GROUNDS = {"su": (128, 62, 44), "de": (74, 86, 84), "us": (62, 92, 116), "uk": (104, 82, 52), "fr": (58, 74, 112),
           "pl": (124, 58, 62)}

# One line per general: army, then what makes the face. Words: see people.inc.
FACES = {
    1: "su Hat=1 Moustache=1 Medals=3 Order=1 HairC=<0.34,0.28,0.22> Jaw=1.12",
    2: "su Hat=2 Jaw=0.82 Hair=1 HairC=<0.46,0.24,0.08> Smile=0.7 Frown=-0.2 Nose=0.78 Collar=0 Lady=1",
    3: "su Hat=5 HairC=<0.30,0.22,0.16> Collar=2 Jaw=1.05",
    4: "su Hat=9 Jaw=1.1 Collar=0 Board=0 HairC=<0.18,0.10,0.05> Smile=0.4",
    5: "su Hat=1 Glasses=1 HairC=<0.48,0.46,0.42> Long=1.15 Jaw=0.92",
    6: "su Hat=7 Collar=3 Board=0 HairC=<0.42,0.26,0.10> Smile=0.6 Frown=0",
    7: "su Hat=2 Moustache=3 HairC=<0.12,0.07,0.04> Collar=0 Order=1",
    8: "su Hat=0 Hair=0 HairC=<0.50,0.48,0.44> Moustache=1 Jaw=1.18 Medals=3 Order=1",
    9: "de Hat=1 Glasses=2 Jaw=0.94 Long=1.12 HairC=<0.42,0.40,0.36> Collar=0",
    10: "su Hat=3 Collar=0 Board=0 Jaw=1.14 Frown=1 HairC=<0.16,0.09,0.05>",
    11: "de Hat=1 Moustache=2 Jaw=1.0 HairC=<0.38,0.26,0.12> Collar=0 Nose=1.2",
    12: "su Hat=5 Beard=1 Moustache=1 HairC=<0.44,0.40,0.36> Collar=2 Jaw=1.1",
    13: "us Hat=1 Glasses=3 Pipe=1 Jaw=1.1 HairC=<0.20,0.12,0.06>",
    14: "fr Hat=1 Moustache=3 Long=1.18 HairC=<0.22,0.14,0.08> Nose=1.3 Collar=0",
    15: "uk Hat=4 HatC=<0.07,0.08,0.07> Moustache=1 HairC=<0.46,0.30,0.14> Jaw=0.95",
    16: "su Hat=0 Hair=2 HairC=<0.14,0.08,0.04> Jaw=1.06 Frown=0.9 Order=1 Medals=3 Collar=0",
    17: "de Hat=7 Collar=2 Board=0 HairC=<0.55,0.42,0.20> Smile=0.5 Frown=0.1",
    18: "su Hat=1 Beard=1 Moustache=1 HairC=<0.12,0.07,0.04> Jaw=1.16",
    19: "us Hat=8 Collar=3 Board=0 Jaw=1.14 Frown=1 HairC=<0.44,0.42,0.38>",
    20: "su Hat=2 Jaw=1.02 HairC=<0.56,0.40,0.18> Smile=0.8 Frown=0 Collar=0 Order=1",
    21: "su Hat=1 Moustache=2 Glasses=1 HairC=<0.10,0.06,0.04> Jaw=0.9 Long=1.1",
    22: "uk Hat=1 Moustache=1 Pipe=1 HairC=<0.50,0.46,0.40> Jaw=1.0",
    23: "pl Hat=1 Moustache=3 HairC=<0.50,0.34,0.16> Jaw=1.04 Collar=0",
    24: "su Hat=6 BandC=<0.04,0.05,0.12> CoatC=<0.05,0.06,0.13> Jaw=1.08 HairC=<0.3,0.2,0.12> Order=1",
    25: "de Hat=1 Jaw=1.1 Frown=1 Long=1.1 HairC=<0.46,0.44,0.40> Collar=2 Nose=1.1",
    26: "uk Hat=8 Moustache=3 Collar=3 Board=0 HairC=<0.52,0.26,0.10> Smile=0.5",
    27: "su Hat=0 Hair=3 Glasses=1 HairC=<0.50,0.48,0.44> Beard=1 Moustache=1 Collar=0 Order=1",
    28: "us Hat=1 Glasses=3 Medals=4 Order=1 Jaw=1.16 HairC=<0.46,0.44,0.42> Frown=0.8",
    29: "su Hat=1 Medals=4 Order=1 Moustache=1 HairC=<0.14,0.09,0.05> Jaw=1.1 Frown=0.8 CoatC=<0.36,0.35,0.28>",
    30: "fr Hat=0 Hair=2 Moustache=2 HairC=<0.24,0.14,0.07> Collar=0 Smile=0.4 Nose=1.2",
    31: "de Hat=7 Glasses=0 Collar=2 Board=0 Moustache=1 HairC=<0.30,0.20,0.10> Medals=4 Order=1 Frown=0.8",
    32: "su Hat=5 Moustache=3 Collar=2 Medals=4 Order=1 HairC=<0.42,0.38,0.34> Jaw=1.14",
    33: "de Hat=3 Collar=0 Board=0 Jaw=1.12 Frown=1 HairC=<0.46,0.34,0.16>",
    34: "de Hat=1 Jaw=1.04 Medals=3 Order=1 HairC=<0.34,0.24,0.12> Moustache=0 Collar=0",
    35: "de Hat=0 Hair=2 HairC=<0.60,0.46,0.22> Collar=0 Jaw=0.96 Smile=0.3",
    36: "de Hat=2 HatC=<0.07,0.08,0.08> CoatC=<0.07,0.08,0.08> Collar=0 Jaw=1.0 Frown=0.8 HairC=<0.2,0.13,0.07>",
    37: "us Hat=1 Jaw=1.1 Medals=3 Order=1 HairC=<0.42,0.30,0.16> Smile=0.4",
    38: "us Hat=8 Collar=0 Board=0 Jaw=1.02 HairC=<0.12,0.07,0.04> Skin=<0.45,0.26,0.15> Smile=0.5 Frown=0.1",
    39: "us Hat=2 Pipe=1 Moustache=1 HairC=<0.44,0.28,0.12> Jaw=1.06",
    40: "us Hat=7 Collar=3 Board=0 HairC=<0.46,0.30,0.14> Smile=0.8 Frown=0",
    41: "us Hat=0 Hair=3 Glasses=1 HairC=<0.52,0.50,0.46> Jaw=1.12 Medals=4 Order=1",
}

# Portraits that players can choose for their profile.
PLAYERS = {
    1: "us Hat=8 Collar=0 Board=0 Medals=0 Smile=0.6 Frown=0", 2: "su Hat=2 Collar=0 Board=0 Medals=0 HairC=<0.5,0.34,0.14>",
    3: "de Hat=3 Collar=0 Board=0 Medals=0", 4: "uk Hat=8 Collar=3 Board=0 Medals=0 Moustache=1",
    5: "su Hat=9 Collar=0 Board=0 Medals=0 Smile=0.4", 6: "us Hat=7 Collar=2 Board=0 Medals=0 Glasses=0 Smile=0.7",
    7: "us Hat=0 Hair=2 Collar=0 Board=0 Medals=1 HairC=<0.12,0.07,0.04>", 8: "su Hat=5 Collar=2 Board=0 Medals=0 Beard=1 Moustache=1",
    9: "fr Hat=4 HatC=<0.08,0.10,0.18> Moustache=2 Collar=0 Board=0 Medals=0",
    10: "us Hat=8 Collar=0 Board=0 Medals=0 Skin=<0.40,0.23,0.13> HairC=<0.05,0.03,0.02> Smile=0.5 Frown=0",
    11: "uk Hat=2 Moustache=3 Collar=0 Board=0 Medals=1 HairC=<0.55,0.28,0.10>", 12: "us Hat=1 Glasses=3 Smile=0.3",
    13: "su Hat=3 Collar=0 Board=0 Medals=0 Frown=1 Jaw=1.15", 14: "de Hat=7 Collar=3 Board=0 Medals=0 HairC=<0.55,0.42,0.2>",
    15: "us Hat=6 BandC=<0.04,0.05,0.12> CoatC=<0.05,0.06,0.13> Smile=0.4", 16: "pl Hat=1 Collar=0 Moustache=1",
    17: "su Hat=2 Jaw=0.82 Nose=0.78 HairC=<0.28,0.13,0.05> Smile=0.7 Frown=-0.2 Collar=0 Board=0 Medals=0 Lady=1",
    18: "us Hat=8 Jaw=0.82 Nose=0.78 HairC=<0.60,0.42,0.18> Smile=0.7 Frown=-0.2 Collar=0 Board=0 Medals=0 Lady=1",
    19: "uk Hat=0 Hair=3 Glasses=1 Pipe=1 HairC=<0.45,0.42,0.38>", 20: "us Hat=9 Collar=0 Board=0 Medals=0 Skin=<0.62,0.38,0.22> HairC=<0.08,0.05,0.03>",
}


def face(text, turn):
    army, *words = text.split()
    look = PEOPLE + ARMIES[army] + " #declare HatC = CoatC; #declare Lady = 0;"
    if army != "su":  # only the Red Army wears a star on its caps
        look += " #declare Badge = 0;"
    for word in words:
        key, value = word.split("=")
        look += f" #declare {key} = {value};"
    return army, look + f" #declare Look = {turn};"


def portrait(path, text, turn, ground=None):
    @picture(path + ".jpg", 160, 160)
    def paint(a):
        army, look = face(text, turn)
        color = np.array(ground or GROUNDS[army], np.float32)
        yy, xx = np.mgrid[0:a.shape[0], 0:a.shape[1]].astype(np.float32) / a.k
        far = np.hypot(xx - 62, yy - 58) / 120
        back = color * (1.5 - far * 1.15)[..., None] * (1 + tile("canvas", a.shape, turn) * 0.12)[..., None]
        a.lay(np.clip(back, 0, 255), np.ones(a.shape, np.float32))
        rays = [poly([(80, 70), (80 + 200 * np.cos(t), 70 + 200 * np.sin(t)),
                      (80 + 200 * np.cos(t + 0.2), 70 + 200 * np.sin(t + 0.2))]) for t in np.arange(0, 6.28, 0.52)]
        a.add((255, 230, 170), a.mask(*rays) * 0.07)
        # The face fills the round mask: shoulders run out of the picture.
        a.put(outlined(thing("Bust()", 560, look), 3.2), 80, 13, 164, 300, anchor="mt", shadow=(3, 4, 6, 0.6))


def general_pictures():
    with open(os.path.join(ROOT, "content/dictionary/generals.tsv"), encoding="utf-8") as f:
        return {int(row["id"]): row["pic"] for row in csv.DictReader(f, delimiter="\t")}


for number, pic in general_pictures().items():
    portrait(f"gui/avatars/{pic}", FACES[number], 18 if number % 2 else -18)
for number, text in PLAYERS.items():
    portrait(f"gui/avatars/{number}", text, -16 if number % 2 else 16, (98, 104, 66))


@picture("gui/avatars/empty.jpg", 160, 160)
def empty(a):
    a.lay((74, 76, 54), np.ones(a.shape, np.float32))
    shape = a.mask(ellipse(80, 70, 32, 38), curve((14, 170), (20, 118, 50, 112, 80, 112), (110, 112, 140, 118, 146, 170)),
                   curve((40, 52), (40, 18, 120, 18, 120, 52)), rrect(34, 46, 92, 10, 5))
    a.lay((38, 39, 27), shape)
