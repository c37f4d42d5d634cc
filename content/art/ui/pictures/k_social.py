"""Settings, friends, clans, duels, promo codes; flags of countries and coats of clans."""
import math

import numpy as np

from kit import (arrow, button, circle, cross, curve, cut, ellipse, gear, line, medallion, moved, plaque, poly,
                 put_thing, ring, round_button, rrect, star)
from registry import existing, picture

# ---- flags: a few words each. h, v: stripes lying or standing; then signs laid on them.
RED, BLUE, GREEN, WHITE, BLACK, GOLD = "#d0202c", "#1d3f94", "#14803c", "#f6f4ee", "#1c1a18", "#f4c01e"
SKY, NAVY, ORANGE, MAROON, DEEP = "#5aa7dc", "#14255f", "#ee7d1c", "#8c1d2f", "#0b5c32"


def stripes(way, *colors, parts=None):
    def draw(a):
        total = sum(parts or [1] * len(colors))
        at = 0
        for i, color in enumerate(colors):
            size = (parts or [1] * len(colors))[i] / total
            if way == "h":
                a.lay(color, a.mask(rrect(0, at * 40, 60, size * 40 + 0.3, 0)))
            else:
                a.lay(color, a.mask(rrect(at * 60, 0, size * 60 + 0.3, 40, 0)))
            at += size
    return draw


def nordic(ground, outer, inner=None):
    def draw(a):
        stripes("h", ground)(a)
        for color, w in ((outer, 10 if inner else 8), (inner, 5)):
            if color:
                a.lay(color, a.mask(rrect(21 - w / 2, 0, w, 40, 0), rrect(0, 20 - w / 2, 60, w, 0)))
    return draw


def jack(a, w=60, h=40):
    """The crosses of the United Kingdom in the upper left w by h."""
    area = a.mask(rrect(0, 0, w, h, 0))
    a.lay(NAVY, area)
    k = w / 60
    a.lay(WHITE, a.mask(line([(0, 0), (w, h)], 8 * k, cap="butt"), line([(w, 0), (0, h)], 8 * k, cap="butt")) * area)
    a.lay(RED, a.mask(line([(0, 0), (w, h)], 2.8 * k, cap="butt"), line([(w, 0), (0, h)], 2.8 * k, cap="butt")) * area)
    a.lay(WHITE, a.mask(rrect(w / 2 - 6.6 * k, 0, 13.2 * k, h, 0), rrect(0, h / 2 - 6.6 * k, w, 13.2 * k, 0)) * area)
    a.lay(RED, a.mask(rrect(w / 2 - 4 * k, 0, 8 * k, h, 0), rrect(0, h / 2 - 4 * k, w, 8 * k, 0)) * area)


def sign(color, *paths):
    return lambda a: a.lay(color, a.mask(*paths))


def crescent(color, ground, x, y, r):
    return lambda a: a.lay(color, a.without(a.mask(circle(x, y, r)), circle(x + r * 0.34, y, r * 0.8)))


def usa(a):
    stripes("h", *([RED, WHITE] * 6 + [RED]))(a)
    a.lay(NAVY, a.mask(rrect(0, 0, 26, 21.5, 0)))
    for r in range(5):
        for c in range(6 - r % 2):
            a.lay(WHITE, a.mask(star(2.8 + c * 4.1 + (r % 2) * 2.05, 2.6 + r * 4.1, 1.5)))


def maple(a):
    stripes("v", RED, WHITE, RED, parts=[1, 2, 1])(a)
    leaf = [(30, 7), (33, 13), (37, 11), (36, 19), (41, 15), (42.5, 18), (46, 18), (44, 23), (36, 28.5), (31, 27.6),
            (31, 34), (29, 34), (29, 27.6), (24, 28.5), (16, 23), (14, 18), (17.5, 18), (19, 15), (24, 19), (23, 11), (27, 13)]
    a.lay(RED, a.mask(poly(leaf)))


def southern(green=None):
    def draw(a):
        stripes("h", NAVY)(a)
        jack(a, 30, 20)
        for x, y, r in ((46, 8, 2.6), (52, 16, 2.4), (46, 32, 2.8), (39, 19, 2.6)):
            a.lay(green or WHITE, a.mask(star(x, y, r, points=5 if green else 7)))
        if not green:
            a.lay(WHITE, a.mask(star(15, 30, 4, points=7)))
    return draw


def hoist(color):
    return sign(color, poly([(0, 0), (26, 20), (0, 40)]))


FLAGS = {
    "uk": [jack], "gb": [jack], "ru": [stripes("h", WHITE, BLUE, RED)], "de": [stripes("h", BLACK, RED, GOLD)],
    "fr": [stripes("v", BLUE, WHITE, RED)], "it": [stripes("v", GREEN, WHITE, RED)],
    "pt": [stripes("v", GREEN, RED, parts=[2, 3]), sign(GOLD, circle(24, 20, 8)), sign(RED, rrect(20, 15, 8, 10, 3)), sign(WHITE, rrect(21.6, 16.6, 4.8, 6.6, 2))],
    "es": [stripes("h", RED, GOLD, RED, parts=[1, 2, 1]), sign(MAROON, rrect(14, 14, 8, 11, 3))],
    "pl": [stripes("h", WHITE, RED)],
    "cs": [stripes("h", WHITE, RED), hoist(BLUE)], "cz": [stripes("h", WHITE, RED), hoist(BLUE)],
    "hu": [stripes("h", RED, WHITE, GREEN)], "id": [stripes("h", RED, WHITE)],
    "sk": [stripes("h", WHITE, BLUE, RED), sign(WHITE, rrect(9, 9, 16, 22, 6)), sign(RED, rrect(10.5, 10.5, 13, 19, 5)), sign(WHITE, rrect(16, 13, 2, 13, 0), rrect(13, 15.4, 8, 2, 0), rrect(12, 19.4, 10, 2, 0))],
    "nl": [stripes("h", "#ae1c28", WHITE, "#21468b")], "th": [stripes("h", RED, WHITE, NAVY, WHITE, RED, parts=[1, 1, 2, 1, 1])],
    "tr": [stripes("h", "#e0202a"), crescent(WHITE, RED, 23, 20, 10), sign(WHITE, star(35, 20, 4.6, turn=18))],
    "vi": [stripes("h", "#da251d"), sign(GOLD, star(30, 21, 12))], "vn": [stripes("h", "#da251d"), sign(GOLD, star(30, 21, 12))],
    "zh": [stripes("h", "#de2910"), sign(GOLD, star(11, 11, 6), *(star(x, y, 2, turn=t) for x, y, t in ((21, 4, 20), (25, 8.5, 40), (25, 14, 0), (21, 18, 20))))],
    "us": [usa], "ca": [maple], "au": [southern()], "nz": [southern(RED)], "ua": [stripes("h", "#1d63c0", GOLD)],
    "by": [stripes("h", RED, GREEN, parts=[2, 1]), sign(WHITE, rrect(0, 0, 6, 40, 0)), sign(RED, *(poly([(3, y), (5.4, y + 3), (3, y + 6), (0.6, y + 3)]) for y in range(1, 40, 8)))],
    "kz": [stripes("h", "#1fa6bd"), sign(GOLD, circle(30, 17, 6.5), star(30, 17, 11, 0.7, 16), curve((19, 24), (24, 31, 36, 31, 41, 24), (36, 28, 24, 28, 19, 24)))],
    "lt": [stripes("h", GOLD, GREEN, RED)], "lv": [stripes("h", MAROON, WHITE, MAROON, parts=[2, 1, 2])],
    "ee": [stripes("h", "#1f7ac4", BLACK, WHITE)], "fi": [nordic(WHITE, BLUE)], "se": [nordic("#1a62a8", GOLD)],
    "no": [nordic(RED, WHITE, NAVY)], "dk": [nordic(RED, WHITE)], "is": [nordic("#1a4fa0", WHITE, RED)],
    "at": [stripes("h", RED, WHITE, RED)], "ch": [stripes("h", RED), sign(WHITE, rrect(26.5, 9, 7, 22, 0), rrect(19, 16.5, 22, 7, 0))],
    "be": [stripes("v", BLACK, GOLD, RED)], "ie": [stripes("v", GREEN, WHITE, ORANGE)], "ro": [stripes("v", BLUE, GOLD, RED)],
    "md": [stripes("v", BLUE, GOLD, RED), sign(MAROON, rrect(26, 13, 8, 13, 3))],
    "bg": [stripes("h", WHITE, GREEN, RED)], "gr": [stripes("h", *(["#1d6fb8", WHITE] * 4 + ["#1d6fb8"])), sign("#1d6fb8", rrect(0, 0, 22.2, 22.2, 0)), sign(WHITE, rrect(8.9, 0, 4.4, 22.2, 0), rrect(0, 8.9, 22.2, 4.4, 0))],
    "rs": [stripes("h", RED, BLUE, WHITE), sign(WHITE, rrect(15, 10, 9, 13, 4)), sign(RED, rrect(16.4, 11.4, 6.2, 10, 3))],
    "hr": [stripes("h", RED, WHITE, BLUE), sign(RED, rrect(24, 10, 12, 15, 3)), sign(WHITE, *(rrect(24 + (c * 2 + r % 2) * 3, 10 + r * 3, 3, 3, 0) for r in range(4) for c in range(2)))],
    "si": [stripes("h", WHITE, BLUE, RED), sign(BLUE, rrect(12, 7, 9, 12, 4))],
    "br": [stripes("h", "#109a40"), sign(GOLD, poly([(30, 4), (55, 20), (30, 36), (5, 20)])), sign(NAVY, circle(30, 20, 8.6))],
    "mx": [stripes("v", "#0a6b48", WHITE, RED), sign("#8a6a2c", circle(30, 20, 5))],
    "cl": [stripes("h", WHITE, RED), sign(BLUE, rrect(0, 0, 20, 20, 0)), sign(WHITE, star(10, 10, 6))],
    "co": [stripes("h", GOLD, BLUE, RED, parts=[2, 1, 1])], "pe": [stripes("v", RED, WHITE, RED)],
    "in": [stripes("h", ORANGE, WHITE, GREEN), sign(NAVY, ring(30, 20, 5.4, 4.4), circle(30, 20, 1.2))],
    "jp": [stripes("h", WHITE), sign("#bc002d", circle(30, 20, 11.5))],
    "kr": [stripes("h", WHITE), sign(RED, circle(30, 20, 9)), sign(BLUE, curve((21, 20), (21, 32, 39, 32, 39, 20), (36, 25, 30, 22, 30, 20), (30, 17, 23, 16, 21, 20)))],
    "il": [stripes("h", WHITE, BLUE, WHITE, BLUE, WHITE, parts=[2, 3, 12, 3, 2]), sign(BLUE, star(30, 20, 7, 0.577, 6))],
    "eg": [stripes("h", RED, WHITE, BLACK), sign(GOLD, circle(30, 20, 4))], "ma": [stripes("h", "#c1272d"), sign(DEEP, star(30, 21, 9))],
    "dz": [stripes("v", GREEN, WHITE), crescent(RED, WHITE, 30, 20, 9), sign(RED, star(35, 20, 4))],
    "tn": [stripes("h", RED), sign(WHITE, circle(30, 20, 10)), crescent(RED, WHITE, 30, 20, 7)],
    "za": [stripes("h", RED, BLUE), sign(WHITE, rrect(20, 13, 40, 14, 0), poly([(0, -2), (12, -2), (34, 20), (12, 42), (0, 42)])), sign(GREEN, rrect(18, 16, 42, 8, 0), poly([(0, 3), (26, 20), (0, 37)])), sign(BLACK, poly([(0, 9), (14, 20), (0, 31)]))],
    "ng": [stripes("v", GREEN, WHITE, GREEN)], "ph": [stripes("h", BLUE, RED), hoist(WHITE), sign(GOLD, circle(8, 20, 4))],
    "my": [stripes("h", *([RED, WHITE] * 7)), sign(NAVY, rrect(0, 0, 30, 23, 0)), crescent(GOLD, NAVY, 12, 11, 7), sign(GOLD, star(21, 11, 5, 0.5, 11))],
    "sg": [stripes("h", RED, WHITE), crescent(WHITE, RED, 12, 10, 7)],
    "tw": [stripes("h", RED), sign(NAVY, rrect(0, 0, 30, 20, 0)), sign(WHITE, star(15, 10, 8, 0.6, 12))],
    "ge": [stripes("h", WHITE), sign(RED, rrect(26, 0, 8, 40, 0), rrect(0, 16, 60, 8, 0), *(rrect(x - 3, y - 1, 6, 2, 0) for x in (13, 47) for y in (8, 32)), *(rrect(x - 1, y - 3, 2, 6, 0) for x in (13, 47) for y in (8, 32)))],
    "am": [stripes("h", RED, BLUE, ORANGE)], "az": [stripes("h", "#1ba6d8", RED, GREEN), crescent(WHITE, RED, 28, 20, 5), sign(WHITE, star(34, 20, 3, 0.5, 8))],
    "uz": [stripes("h", "#1e9fc4", WHITE, GREEN), crescent(WHITE, SKY, 9, 7, 5)], "mn": [stripes("v", RED, BLUE, RED), sign(GOLD, rrect(8, 12, 4, 18, 1))],
    "kg": [stripes("h", RED), sign(GOLD, circle(30, 20, 7), star(30, 20, 11, 0.8, 20))],
    "ar": [stripes("h", SKY, WHITE, SKY), sign(GOLD, star(30, 20, 5.4, 0.6, 16))],
    "uy": [stripes("h", *([WHITE, "#1d4fa0"] * 4 + [WHITE])), sign(WHITE, rrect(0, 0, 22.2, 22.2, 0)), sign(GOLD, star(11, 11, 8, 0.55, 16))],
    "ve": [stripes("h", GOLD, BLUE, RED), sign(WHITE, *(star(30 + 12 * math.sin(t), 27 - 9 * math.cos(t), 1.7) for t in np.linspace(-1.25, 1.25, 8)))],
    "ec": [stripes("h", GOLD, BLUE, RED, parts=[2, 1, 1]), sign("#8a6a2c", ellipse(30, 17, 6, 8)), sign(SKY, ellipse(30, 18, 3.6, 5))],
    "bo": [stripes("h", RED, GOLD, GREEN)], "py": [stripes("h", RED, WHITE, BLUE), sign(GREEN, ring(30, 20, 5.2, 3.6)), sign(GOLD, star(30, 20, 2.8))],
    "cr": [stripes("h", BLUE, WHITE, RED, WHITE, BLUE, parts=[1, 1, 2, 1, 1])],
    "pa": [stripes("h", WHITE), sign(RED, rrect(30, 0, 30, 20, 0), star(45, 30, 6)), sign(BLUE, rrect(0, 20, 30, 20, 0), star(15, 10, 6))],
    "do": [stripes("h", WHITE), sign(BLUE, rrect(0, 0, 26.5, 16.5, 0), rrect(33.5, 23.5, 26.5, 16.5, 0)), sign(RED, rrect(33.5, 0, 26.5, 16.5, 0), rrect(0, 23.5, 26.5, 16.5, 0))],
    "gt": [stripes("v", SKY, WHITE, SKY), sign(GREEN, ring(30, 20, 5, 3))],
    "hn": [stripes("h", "#1d86c8", WHITE, "#1d86c8"), sign("#1d86c8", *(star(x, y, 2.2) for x, y in ((30, 20), (22, 17), (38, 17), (22, 23.4), (38, 23.4))))],
    "sv": [stripes("h", BLUE, WHITE, BLUE), sign(GREEN, ring(30, 20, 5, 3.6)), sign(GOLD, poly([(30, 17), (33, 22), (27, 22)]))],
    "ni": [stripes("h", "#2f7fd0", WHITE, "#2f7fd0"), sign(GOLD, ring(30, 20, 5, 4)), sign(SKY, poly([(30, 17), (33, 22), (27, 22)]))],
    "cu": [stripes("h", BLUE, WHITE, BLUE, WHITE, BLUE), hoist(RED), sign(WHITE, star(9, 20, 6))],
    "pr": [stripes("h", RED, WHITE, RED, WHITE, RED), hoist(BLUE), sign(WHITE, star(9, 20, 6))],
    "lu": [stripes("h", RED, WHITE, SKY)], "mt": [stripes("v", WHITE, RED)],
    "ao": [stripes("h", RED, BLACK), sign(GOLD, ring(30, 20, 8, 6), star(30, 20, 4))],
    "mz": [stripes("h", GREEN, WHITE, BLACK, WHITE, GOLD, parts=[6, 1, 6, 1, 6]), hoist(RED), sign(GOLD, star(9, 20, 6))],
    "cy": [stripes("h", WHITE), sign("#d98a1c", ellipse(30, 17, 12, 5, -14)), sign(GREEN, ellipse(25, 30, 5, 1.6, 20), ellipse(35, 30, 5, 1.6, -20))],
    "ba": [stripes("h", NAVY), sign(GOLD, poly([(18, 0), (50, 0), (50, 40)])), sign(WHITE, *(star(13 + i * 6.4, 3 + i * 8.5, 3) for i in range(5)))],
    "mk": [stripes("h", RED), sign(GOLD, star(30, 20, 36, 0.13, 8)), sign(RED, circle(30, 20, 7)), sign(GOLD, circle(30, 20, 5.8))],
    "ae": [stripes("h", GREEN, WHITE, BLACK), sign(RED, rrect(0, 0, 15, 40, 0))],
    "sa": [stripes("h", GREEN), sign(WHITE, rrect(16, 27, 28, 1.8, 0.9), *(rrect(15 + i * 5, 12 + i % 2, 3.4, 9, 1.5) for i in range(6)))],
    "ir": [stripes("h", GREEN, WHITE, RED), sign(RED, ring(30, 20, 4.4, 3), rrect(29.2, 15.4, 1.6, 9, 0.6))],
    "iq": [stripes("h", RED, WHITE, BLACK), sign(GREEN, *(rrect(17 + i * 9.4, 17.4, 7, 5, 1.5) for i in range(3)))],
    "pk": [stripes("v", WHITE, DEEP, parts=[1, 3]), crescent(WHITE, DEEP, 36, 21, 9), sign(WHITE, star(43, 14, 3.4, turn=30))],
    "tj": [stripes("h", RED, WHITE, GREEN, parts=[2, 3, 2]), sign(GOLD, poly([(26, 24), (25, 19), (28, 21), (30, 17), (32, 21), (35, 19), (34, 24)]))],
    "tm": [stripes("h", GREEN), sign(MAROON, rrect(7, 0, 9, 40, 0)), crescent(WHITE, GREEN, 27, 10, 6)],
}
FLAGS["cn"] = FLAGS["zh"]  # the country and its language
for code, layers in FLAGS.items():
    @picture(f"gui/translate/flags/{code}", 60, 40)
    def _(a, layers=layers):
        for layer in layers:
            layer(a)
        cloth = a.mask(rrect(0.6, 0.6, 58.8, 38.8, 4))
        # Light folds, so that flags look like cloth and white ones keep their edge.
        for x in range(60):
            fold = math.sin(x / 60 * 2 * math.pi * 1.5 + 0.6)
            column = a.mask(rrect(x, 0, 1.02, 40, 0))
            if fold < 0:
                a.shade(column * -fold * 0.16)
            else:
                a.add((255, 255, 255), column * fold * 0.12)
        a.shade(np.clip(1.4 - np.minimum.reduce([np.broadcast_to(e, a.shape) for e in (
            (np.arange(a.shape[1]) / a.k)[None, :], (np.arange(a.shape[0]) / a.k)[:, None],
            (60 - np.arange(a.shape[1]) / a.k)[None, :], (40 - np.arange(a.shape[0]) / a.k)[:, None])]), 0, 1) * 0.4)
        a.px *= cloth[..., None]

# ---- coats of clans, drawn on white because the game multiplies them onto a frame
SHIELD = curve((18, 16), (50, 8), (82, 16), (84, 56, 72, 78, 50, 92), (28, 78, 16, 56, 18, 16))
ROUND = circle(50, 50, 40)
SWORDS = [moved(poly([(-3, 26), (-3, -24), (0, -34), (3, -24), (3, 26)]), 50, 50, 1, t) for t in (42, -42)] + \
         [moved(rrect(-10, 18, 20, 4.5, 2), 50, 50, 1, t) for t in (42, -42)]
WING = curve((52, 40), (62, 26, 78, 26, 88, 32), (80, 36), (84, 42), (74, 44), (76, 50), (66, 51), (66, 57), (56, 58, 50, 52, 52, 40))
TOWER = poly([(34, 72), (36, 42), (32, 42), (32, 28), (39, 28), (39, 34), (46, 34), (46, 28), (54, 28), (54, 34), (61, 34),
              (61, 28), (68, 28), (68, 42), (64, 42), (66, 72)])
ANCHOR = [rrect(47, 30, 6, 42, 2), ring(50, 27, 7, 3.6), rrect(36, 38, 28, 5, 2), line([(28, 56), (32, 74, 68, 74, 72, 56)], 6)]
BOLT = poly([(56, 18), (32, 54), (47, 54), (40, 84), (68, 44), (53, 44), (62, 18)])
FLAME = curve((50, 20), (58, 36, 74, 44, 70, 64), (66, 80, 34, 80, 30, 64), (27, 52, 38, 48, 40, 36), (46, 42, 50, 34, 50, 20))
CHEVRONS = [poly([(28, y), (50, y - 16), (72, y), (72, y + 9), (50, y - 7), (28, y + 9)]) for y in (42, 58, 74)]
OAK = [curve((50, 20), (62, 24, 60, 32, 66, 36), (72, 44, 62, 48, 66, 56), (64, 66, 54, 62, 52, 70), (52, 84), (48, 84), (48, 70),
             (46, 62, 36, 66, 34, 56), (38, 48, 28, 44, 34, 36), (40, 32, 38, 24, 50, 20))]
TANK = [rrect(24, 54, 52, 14, 7), poly([(30, 53), (36, 45), (66, 45), (72, 53)]), rrect(40, 34, 22, 12, 5), rrect(58, 37, 26, 4, 1.5)]
COATS = [(SHIELD, "red", [star(50, 50, 26)], "gold"), (SHIELD, "blue", SWORDS, "silver"), (ROUND, "olive", TANK, "gold"),
         (SHIELD, "steel-dark", [BOLT], "gold"), (ROUND, "red", SWORDS, "gold"), (SHIELD, "olive", [TOWER], "silver"),
         (ROUND, "blue", ANCHOR, "gold"), (SHIELD, "orange", [FLAME], "red"), (SHIELD, "green", CHEVRONS, "gold"),
         (ROUND, "steel-dark", [WING, moved(WING, 100, 0, 1, 0, True), star(50, 48, 9)], "silver"),
         (SHIELD, "leather", OAK, "gold"), (ROUND, "green", [star(50, 50, 27, 0.5, 8)], "cream"), (SHIELD, "red", [TOWER], "gold"),
         (ROUND, "orange", [gear(50, 50, 28, 10)], "steel-dark"), (SHIELD, "blue", [star(50, 34, 12), star(36, 58, 12), star(64, 58, 12)], "gold"),
         (SHIELD, "steel", TANK, "red"), (ROUND, "leather", [BOLT], "gold"), (SHIELD, "grey", [WING, moved(WING, 100, 0, 1, 0, True), star(50, 48, 9)], "red"),
         (ROUND, "red", CHEVRONS, "cream")]
for number, (shape, ground, charge, metal) in enumerate(COATS, 1):
    @picture(f"gui/translate/flags/coat/{number}", 100, 100)
    def _(a, shape=shape, ground=ground, charge=charge, metal=metal):
        a.lay((255, 255, 255), np.ones(a.shape, np.float32))
        a.plate(shape, "gold" if metal != "silver" else "silver", bevel=4, outline=1.6)
        a.plate(moved(shape, 6, 6, 0.88), ground, bevel=3, outline=1.2)
        a.emblem(charge, metal, bevel=3, line_=1.4)

for number, colors in enumerate(((RED, WHITE, RED), (BLUE, GOLD, BLUE), (BLACK, GOLD, BLACK), (GREEN, WHITE, GREEN),
                                 (MAROON, GOLD, NAVY), (WHITE, RED, WHITE), (ORANGE, BLACK, ORANGE), (NAVY, WHITE, RED),
                                 (DEEP, GOLD, RED)), 20):
    @picture(f"gui/translate/flags/coat/{number}", 100, 100)
    def _(a, colors=colors, number=number):
        for i, color in enumerate(colors):
            shape = rrect(0, i * 33.4, 100, 33.6, 0) if number % 2 else rrect(i * 33.4, 0, 33.6, 100, 0)
            a.lay(color, a.mask(shape))
        a.add((255, 255, 255), a.blur(a.mask(ellipse(34, 26, 40, 20)), 12) * 0.2)
        a.emblem([star(50, 50, 22), SWORDS[0], SWORDS[1]] if number % 3 == 0 else [star(50, 50, 22)] if number % 3 == 1 else [BOLT],
                 "cream" if colors[1] != WHITE else "gold", bevel=3, line_=1.6)

# ---- clans
for name, metal in (("clan-logo-def", "brass"), ("clan-logo-sel", "gold"), ("clan-logoflag-def", "silver"),
                    ("clan-logoflag-sel", "gold")):
    @picture(f"gui/clans/{name}", 124, 126)
    def _(a, name=name, metal=metal):
        if name.endswith("sel"):
            a.lay((255, 214, 90), a.blur(a.mask(circle(62, 62, 56)), 4) * 0.9)
        a.plate(circle(62, 61, 57), metal, bevel=6, outline=1.4, shadow=(0, 2, 2, 0.4))
        a.plate(circle(62, 61, 49), "white", bevel=0, outline=1.3)

for name, what in (("power", "shield"), ("wisdom", "book"), ("wealth", "money")):
    @picture(f"gui/clans/clan-spec-{name}", 92, 92)
    def _(a, what=what):
        medallion(a, 46, 45, 43)
        put_thing(a, what, 46, 45, 68)

for number, color in ((1, "green"), (2, "red"), (3, "blue")):
    @picture(f"gui/duels/blk{number}", 780, 104)
    def _(a, color=color):
        plaque(a, material=color, field_=False)
        a.sunk(rrect(10, 9, 84, 78, 7), alpha=0.5, depth=4)
        a.sunk(rrect(102, 9, 668, 78, 7), alpha=0.40, depth=4)

# ---- settings
for number in (1, 2, 3):
    @picture(f"gui/about/sound{number}", 96, 90)
    def _(a, number=number):
        metal = "grey" if number == 1 else "cream"
        a.emblem(poly([(10, 32), (26, 32), (48, 14), (48, 74), (26, 56), (10, 56)]), metal, bevel=3)
        if number == 1:
            cross(a, 70, 44, 36, "red")
        else:
            a.emblem([line([(58, 30), (66, 38, 66, 50, 58, 58)], 5)] + ([line([(66, 20), (82, 34, 82, 54, 66, 68)], 5)] if number == 2 else []),
                     metal, bevel=1.5)
        if number == 3:
            a.emblem([ellipse(72, 62, 8, 6, -20), rrect(77, 24, 4, 38, 1), curve((78, 24), (84, 30, 92, 34, 90, 46), (88, 38, 82, 36, 78, 36))],
                     "orange", bevel=2)

for name, w, h in (("promo-popup", 560, 300), ("promo-big", 420, 200), ("promo-big2", 420, 200), ("promo-small", 380, 96)):
    @picture(f"gui/about/promo/{name}", w, h)
    def _(a, w=w, h=h, name=name):
        r = h * 0.11
        body = a.without(a.mask(rrect(2, 2, w - 4, h - 8, 9)), *(circle(x, h / 2 - 2, r) for x in (2, w - 2)))
        a.plate(body, "paper" if name != "promo-big2" else "paper-dark", bevel=2, outline=1.3, shadow=(0, 2, 3, 0.5))
        a.lay((150, 60, 36), a.mask(*(rrect(h * 0.86, y, 1.8, 7, 0.8) for y in range(10, int(h - 14), 13))) * 0.7)

for name, what in (("promo-premium", "premium"), ("promo-speedup", "horn")):
    @picture(f"gui/about/promo/{name}", 120, 116)
    def _(a, what=what):
        put_thing(a, what, 60, 57, 110)


def paper_field(a):
    a.plate(rrect(1, 1, a.w - 2, a.h - 4, 8), "steel-dark", bevel=2, outline=1)
    a.plate(rrect(5, 5, a.w - 10, a.h - 12, 5), "paper", bevel=0, outline=1)
    m = a.mask(rrect(5, 5, a.w - 10, a.h - 12, 5))
    a.shade(a.blur(1 - m, 4) * m * 0.5)


for path, w, h in (("gui/about/promo/promo-input", 420, 80), ("gui/popups/nick-input", 420, 72), ("gui/about/promo/help-input-code", 260, 170),
                   ("gui/about/promo/help-input-condition", 260, 170)):
    @picture(path, w, h)
    def _(a):
        paper_field(a)


@picture("gui/about/promo/promo-input-placeholder", 300, 40)
def placeholder(a):
    for i in range(8):
        a.lay((104, 80, 50), a.mask(rrect(10 + i * 36, 28, 26, 4, 2)) * 0.75)


@picture("gui/about/promo/tab1", 200, 60)
def promo_tab(a):
    a.plate(cut(2, 4, 196, 60, 12, "1100"), "steel-dark", bevel=2.5, outline=1.2)
    a.plate(cut(6, 8, 188, 60, 9, "1100"), "orange", bevel=3, outline=1, gloss=0.3)


for name, color in (("gui/about/promo/btn-repay", "orange"), ("gui/about/promo/btn-get", "green"), ("gui/popups/confirm-btn", "green")):
    @picture(name, 240, 79)
    def _(a, color=color):
        button(a, color)


@picture("gui/about/promo/btn-repay-icon", 52, 50)
def repay(a):
    put_thing(a, "letter", 26, 25, 48, shadow=(0, 1, 1, 0.5))


# ---- friends, invitations, reviews
for name, w, h in (("friend-item", 720, 92), ("vk-search", 720, 92), ("friend-ava-info-bg", 360, 150), ("invite-bg", 520, 240),
                   ("bottom-info-bg", 520, 110), ("get-medals-popup-bg", 520, 250)):
    @picture(f"gui/popups/{name}", w, h)
    def _(a, name=name):
        plaque(a, material="blue" if name == "vk-search" else "olive")


@picture("gui/popups/cup", 40, 40)
def cup(a):
    put_thing(a, "Cup(texture { T_Gold })", 20, 19.6, 39, shadow=(0, 1, 0.8, 0.5))


@picture("gui/popups/back-btn", 79, 80)
def back(a):
    round_button(a, "olive", 39.5, 37, 33)
    a.emblem(arrow(39, 37, 42, 180), "cream")


@picture("gui/popups/send-icon", 52, 48)
def send(a):
    put_thing(a, "letter", 26, 24, 50, shadow=(0, 1, 1, 0.5))


@picture("gui/popups/vk-search-btn", 66, 68)
def search(a):
    round_button(a, "green", 33, 32, 30)
    a.emblem([ring(30, 29, 12, 7.4), moved(rrect(11, -3.4, 15, 6.8, 3), 30, 29, 1, 45)], "cream", line_=1.4)


def people(a, x, y, s):
    for dx, dy, q in ((-10, -2, 0.86), (10, -2, 0.86), (0, 2, 1.06)):
        a.emblem([circle(x + dx * s, y + (dy - 9) * s, 7.4 * q * s),
                  curve((x + (dx - 12 * q) * s, y + (dy + 16) * s),
                        (x + (dx - 12 * q) * s, y + (dy - 3) * s, x + (dx + 12 * q) * s, y + (dy - 3) * s,
                         x + (dx + 12 * q) * s, y + (dy + 16) * s))], "cream", bevel=2, line_=1.4, shadow=None)


@picture("gui/popups/vk-group", 72, 66)
def group(a):
    people(a, 36, 32, 1.35)


for name, what in (("rate-vk", None), ("rate-fb", "radio"), ("rate-mail", "letter")):
    @picture(f"gui/popups/{name}", 110, 112)
    def _(a, what=what):
        a.plate(rrect(3, 2, 104, 100, 20), "steel-dark", bevel=3, lip=4, shadow=(0, 2, 2, 0.5))
        a.plate(rrect(8, 7, 94, 90, 16), "blue", bevel=4, outline=1.2, gloss=0.3)
        if what:
            put_thing(a, what, 55, 51, 76)
        else:
            people(a, 55, 51, 1.5)


for name, turn in (("save-icon", 90), ("restore-icon", -90)):
    @picture(f"gui/popups/{name}", 60, 60)
    def _(a, turn=turn):
        a.emblem(arrow(30, 24, 40, turn), "cream")
        a.emblem([rrect(8, 46, 44, 7, 2), rrect(8, 36, 7, 16, 2), rrect(45, 36, 7, 16, 2)], "cream", bevel=1.4)


# ---- big quests, places of the best clans
for name, what in (("hq", None), ("oil", "oilrig"), ("missions", "map"), ("netwin", "globe"), ("leader", "cap")):
    @picture(f"gui/quests/{name}", 220, 190)
    def _(a, name=name, what=what):
        a.lay((255, 222, 140), a.blur(a.mask(circle(110, 92, 50)), 26) * 0.4)
        if what:
            put_thing(a, what, 110, 94, 170)
            return
        image = existing("buildings-upg-screen/hq3.png")
        if image:
            a.put(image.crop(image.getbbox()), 110, 94, 208, 178, shadow=(0, 3, 4, 0.45))
        else:
            put_thing(a, "crate", 110, 94, 170)


@picture("gui/quests/land", 220, 190)
def land(a):
    a.lay((255, 222, 140), a.blur(a.mask(circle(110, 92, 50)), 26) * 0.4)
    far, right, near, left = (110, 34), (214, 86), (110, 138), (6, 86)
    earth = [(x, y + 14) for x, y in (right, near, left)]
    a.plate(poly([left, near, right, *earth]), ((126, 92, 58), (74, 52, 32), "paper", 0.3), bevel=0, outline=1.2,
            shadow=(0, 4, 4, 0.5))
    a.plate(poly([far, right, near, left]), ((132, 156, 66), (92, 118, 44), "paper", 0.3), bevel=1, outline=1.2)
    for name, (x, y), (dx, dy) in (("y", far, (-26, 13)), ("x", far, (26, 13))):
        image = existing(f"buildings/env/fence-{name}.png")
        for i in range(4) if image else ():
            a.put(image, x + (i + 0.5) * dx, y + (i + 0.5) * dy - 4, 64, 48)
    a.emblem(arrow(112, 96, 78), "orange", bevel=4, line_=2)


# What a quest asks for, and the seasons of events: shown by pictures that the player knows already.
KNOWN = {
    "airfield": "buildings-upg-screen/aero3", "lab": "buildings-upg-screen/lab3", "warehouse": "buildings-upg-screen/storage3",
    "tank-factory": "buildings-upg-screen/tanks3", "gun-factory": "buildings-upg-screen/artillery3",
    "base-army": "buildings-upg-screen/barracks3", "fir": "buildings-upg-screen/fir", "coins": "gui/hq/icon-money",
    "steel": "gui/hq/icon-metal", "soldiers": "gui/hq/icon-sol", "infantry": "icons/units/big/sol164-u",
    "vehicles": "icons/units/big/sharman", "guns": "icons/units/big/tool-57",
    "victory": "gui/kit/laurels", "row": "gui/netplay/cup-gold",
    "clanwar": "gui/clans/clan-spec-power", "campaign": "none", "summer": "buildings/env/tree1",
    "autumn": "buildings/env/tree6", "winter": "buildings/env/tree5-w"}
for name, source in KNOWN.items():
    @picture(f"gui/quests/{name}", 220, 190)
    def _(a, source=source):
        a.lay((255, 222, 140), a.blur(a.mask(circle(110, 92, 50)), 26) * 0.4)
        image = existing(source + ".png")
        if image:
            a.put(image.crop(image.getbbox()), 110, 94, 200, 172, shadow=(0, 3, 4, 0.45))
        else:
            put_thing(a, "map", 110, 94, 170)

# Numbers of medals for the first ten places.
for number in sorted({first // place for first in (20, 30, 50, 100, 200) for place in range(1, 11)}):
    @picture(f"gui/top-10/{number}", 60, 60)
    def _(a, number=number):
        a.text(str(number), 30, 29, 44, material="gold", stroke=2, width=54)


@picture("gui/popups/edit-btn", 56, 58)
def edit(a):
    round_button(a, "green", 28, 27, 25)
    pencil = [rrect(-15, -4.4, 6, 8.8, 2), rrect(-7.4, -4.4, 15, 8.8, 0.6), poly([(9.2, -4.4), (18, 0), (9.2, 4.4)])]
    a.emblem([moved(part, 27, 28, 1, 135) for part in pencil], "cream", line_=1.4)
