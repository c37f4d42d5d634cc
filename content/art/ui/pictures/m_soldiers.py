"""Soldiers on the cards of their groups: head, hands and the weapon that tells their kind."""
import hashlib
import os

import numpy as np
from PIL import Image

from registry import MODELS, picture, thing

with open(os.path.join(MODELS, "soldiers.inc"), "rb") as model:
    VERSION = hashlib.sha1(model.read()).hexdigest()[:8]  # a changed model paints them anew
PEOPLE = f"""#declare High = 5;
#include "scene.inc"
#include "people.inc"
#include "soldiers.inc" // {VERSION}
#declare Look = 12; """
ARMIES = {
    "r": "Side=1 Steel=<0.20,0.23,0.10> CoatC=<0.30,0.27,0.14> TabC=<0.55,0.04,0.03> HatC=<0.30,0.27,0.14>",
    "n": "Side=2 Steel=<0.13,0.15,0.14> CoatC=<0.19,0.24,0.21> TabC=<0.06,0.10,0.08> HatC=<0.19,0.24,0.21> Badge=0",
    "u": "Side=3 Steel=<0.20,0.21,0.09> CoatC=<0.36,0.30,0.17> TabC=<0.36,0.30,0.17> HatC=<0.36,0.30,0.17> Kit=4",
}
# How each weapon is held: how steep it points up, where the right hand has it, and the left one, if it helps.
ACROSS = 27, "<-0.46,-0.66,-0.62>", 0.34
LOW = 21, "<-0.42,-0.64,-0.62>", 0.32
WEAPONS = {
    "rifle": ("Rifle(0.70, 0.50)", *ACROSS), "carbine": ("Rifle(0.56, 0.36)", 27, "<-0.40,-0.66,-0.62>", 0.26),
    "scoped": ("Rifle(0.70, 0.50) Scope()", *ACROSS), "drum": ("Drumgun()", 21, "<-0.42,-0.50,-0.62>", 0.32), "machinepistol": ("Machinepistol()", *LOW),
    "machinegun": ("Machinegun()", 17, "<-0.46,-0.62,-0.62>", 0.36), "tankrifle": ("Tankrifle()", 22, "<-0.50,-0.64,-0.62>", 0.34),
    "pistol": ("Pistol()", 66, "<-0.62,-0.50,-0.55>", 0), "rocket": ("Rockettube()", 78, "<-0.90,-0.52,-0.40>", 0),
    "faust": ("Faust()", 84, "<-0.82,-0.60,-0.45>", 0), "flame": ("Flamer()", 19, "<-0.54,-0.64,-0.62>", 0.33),
    "mortar": ("Mortarbomb()", 86, "<-0.74,-0.10,-0.60>", 0), "grenade": ("Stickgrenade()", 80, "<-0.72,-0.50,-0.5>", 0),
    "charge": ("Satchel()", 4, "<-0.28,-0.24,-0.66>", 0), "maxim": ("Maxim()", 12, "<-0.36,-0.62,-0.60>", 0),
}
SOLDIERS = {  # weapon, then other features. Words: see people.inc and soldiers.inc
    "sol1-r": "rifle HairC=<0.34,0.20,0.08>", "sol4-r": "maxim Moustache=1 Jaw=1.1",
    "sol8-r": "drum Hat=5 Jaw=1.08 HairC=<0.36,0.28,0.20>", "sol9-r": "rifle Hat=2 Frown=-0.3 Jaw=0.9 Nose=0.85 HairC=<0.50,0.34,0.14>",
    "sol24-r": "drum Kit=2 Frown=1 Jaw=1.14", "sol28-r": "tankrifle Moustache=1 HairC=<0.16,0.09,0.05>",
    "sol29-r": "pistol Hat=2 Kit=5 Frown=0.6 HairC=<0.10,0.06,0.04>", "sol30-r": "mortar Jaw=1.1 HairC=<0.44,0.30,0.14>",
    "sol74-r": "scoped Hat=2 Kit=5 Lady=1 Jaw=0.82 Nose=0.78 Frown=0.2 HairC=<0.46,0.24,0.08>",
    "sol87-r": "drum Hat=6 Kit=1 CoatC=<0.05,0.06,0.12> BandC=<0.04,0.05,0.11> Jaw=1.1 Moustache=3",
    "sol4-n": "maxim Jaw=1.05", "sol38-n": "rifle Cover=5 Steel=<0.20,0.17,0.12> CoatC=<0.26,0.19,0.12> Moustache=1 Glasses=1 HairC=<0.50,0.48,0.44>",
    "sol42-n": "machinepistol Cover=5 Steel=<0.19,0.24,0.21> HairC=<0.55,0.42,0.20>", "sol46-n": "pistol Hat=1 BandC=<0.06,0.10,0.08> Jaw=0.95 Long=1.1",
    "sol48-n": "grenade Cover=2 Steel=<0.30,0.27,0.13> Jaw=1.12 Frown=1", "sol51-n": "rifle HairC=<0.42,0.28,0.12>",
    "sol59-n": "faust HairC=<0.20,0.12,0.06> Jaw=1.04", "sol61-n": "mortar Jaw=1.08 HairC=<0.46,0.34,0.16>",
    "sol80-n": "scoped Cover=2 Steel=<0.30,0.27,0.13> Kit=5 Long=1.1 Frown=0.8", "sol82-n": "machinegun Kit=1 Jaw=1.16 Frown=1",
    "sol128-n": "flame Cover=3 Kit=3 Jaw=1.06",
    "sol145-u": "machinepistol Cover=2 Steel=<0.32,0.28,0.14> CoatC=<0.30,0.29,0.15> Frown=0.8 Jaw=1.1",
    "sol164-u": "rifle Frown=0 HairC=<0.46,0.30,0.14>", "sol165-u": "machinepistol Cover=1 Jaw=1.12 CoatC=<0.24,0.23,0.11>",
    "sol166-u": "carbine Cover=4 Steel=<0.16,0.15,0.09> Collar=3 Moustache=2 CoatC=<0.24,0.25,0.12> Frown=0.8", "sol167-u": "machinegun Cover=1 Kit=1 Jaw=1.16",
    "sol168-u": "charge Glasses=1 CoatC=<0.33,0.33,0.25>", "sol169-u": "rocket Cover=1 HairC=<0.5,0.28,0.1>",
    "sol170-u": "mortar Skin=<0.45,0.26,0.15> HairC=<0.06,0.04,0.03>", "sol171-u": "flame Cover=3 Kit=3 Jaw=1.06",
}


def card(name, words, path, w, h):
    weapon, *own = words.split()
    look = PEOPLE + "".join(" #declare {} = {};".format(*word.split("=")) for word in [*ARMIES[name[-1]].split(), *own])
    held, lean, grip, fore = WEAPONS[weapon]
    before = " Mortar()" if weapon == "mortar" else ""
    if "Hat=5" in own:
        before = " translate y*-0.06"  # the fur hat is higher than the others

    @picture(path, w, h)
    def paint(a):
        image = thing(f"union {{ Soldier(union {{ {held} }}, {lean}, {grip}, {fore}, 1){before} }}", 560, look, whole=True)
        image = image.crop((20, 0, 540, round(520 * h / w)))
        # He has no lower half: cloth runs out softly.
        pixels = np.asarray(image, np.float32).copy()
        rows, columns = pixels.shape[:2]
        side = np.minimum(np.arange(columns) + 0.5, columns - np.arange(columns) - 0.5) / (columns * 0.10)
        below = (rows - np.arange(rows) - 0.5) / (rows * 0.15)
        soft = [np.clip(ramp, 0, 1) ** 2 * (3 - 2 * np.clip(ramp, 0, 1)) for ramp in (below, side)]
        pixels[..., 3] *= soft[0][:, None] * soft[1][None, :]
        a.put(Image.fromarray(pixels.astype(np.uint8), "RGBA"), w / 2, 0, w, h, anchor="mt")


for soldier, kind in SOLDIERS.items():
    card(soldier, kind, f"icons/units/{soldier}-pin", 85, 80)
    card(soldier, kind, f"icons/units/big/{soldier}-pin", 293, 275)
