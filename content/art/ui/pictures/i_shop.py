"""The shop, offers, premium, prizes."""
import csv
import math
import os

import numpy as np

from kit import button, circle, cut, ellipse, laurel, line, moved, poly, put_thing, ribbon, rrect, star, thing
from paint import ROOT
from registry import picture, sheet


def rows(table):
    with open(os.path.join(ROOT, f"content/dictionary/{table}.tsv"), encoding="utf-8") as f:
        return list(csv.DictReader(f, delimiter="\t"))


def card(a, material, trim="gold", rays=True):
    """A prize or product card in bright colours with a light behind its goods."""
    w, h = a.w, a.h
    a.plate(cut(3, 2, w - 6, h - 10, 16), "steel-dark", bevel=3, lip=5, shadow=(0, 2, 2, 0.55), outline=1.3)
    a.plate(cut(7, 6, w - 14, h - 18, 14), trim, bevel=2, outline=0.9)
    m = a.plate(cut(10.5, 9.5, w - 21, h - 25, 12), material, bevel=4, outline=1.2)
    if rays:
        cx, cy = w / 2, h * 0.46
        beams = [poly([(cx, cy), (cx + 400 * math.cos(t), cy + 400 * math.sin(t)),
                       (cx + 400 * math.cos(t + 0.17), cy + 400 * math.sin(t + 0.17))])
                 for t in np.arange(0, 2 * math.pi, math.pi / 8)]
        a.add((255, 240, 180), a.mask(*beams) * m * 0.13)
        a.add((255, 236, 170), a.blur(a.mask(circle(cx, cy, min(w, h) * 0.2)), min(w, h) * 0.11) * m * 0.55)
    return m


# ---- resource cards; the number stands in the corner that the goods leave free
for name, w, h, what, color, x, y in (("spec-blk-2", 272, 236, "medals", "red", 172, 126),
                                      ("spec-blk-gold", 272, 236, "money", "olive", 168, 132),
                                      ("spec-blk-speedup", 272, 236, "horn", "blue", 160, 132),
                                      ("spec-blk-ruda", 272, 254, "metal", "blue", 150, 96),
                                      ("spec-blk-soldiers", 272, 254, "sol", "olive", 116, 100)):
    @picture(f"gui/store/{name}", w, h)
    def _(a, what=what, color=color, x=x, y=y, name=name):
        m = card(a, color)
        corner = {"spec-blk-ruda": (20, a.h - 20), "spec-blk-soldiers": (a.w - 20, a.h - 20)}.get(name, (20, 14))
        a.shade(a.blur(a.mask(ellipse(*corner, 116, 62)), 18) * m * 0.72)
        put_thing(a, what, x, y, 158)

for name, trim in (("gui/store/commander-bg", "gold"), ("gui/clanwar-award/commander", "brass"),
                   ("gui/clanwar-award/commander-silver", "silver"), ("gui/clanwar-award/commander-gold", "gold")):
    @picture(name, 187, 188)
    def _(a, trim=trim):
        a.plate(circle(93.5, 92, 88), "steel-dark", bevel=4, lip=3, shadow=(0, 2, 2, 0.5), outline=1.3)
        if trim != "brass":
            laurel(a, 93.5, 92, 74, trim, 10, 46)
        a.plate(circle(93.5, 92, 68), trim, bevel=5, outline=1.2)
        a.plate(circle(93.5, 92, 61), "white", bevel=0, outline=1.4)


@picture("gui/store/spec-timer-icon-circle", 64, 64)
def timer_circle(a):
    a.plate(circle(32, 31.4, 30), "gold", bevel=4, outline=1.2)
    a.plate(circle(32, 31.4, 23.5), "white", bevel=0, outline=1)
    for i in range(12):
        a.lay((70, 56, 36), a.mask(moved(rrect(-1, -21.5, 2, 4.6, 0.8), 32, 31.4, 1, i * 30)))


@picture("gui/store/spec-timer-icon-arrow", 18, 41, density=3)
def timer_hand(a):
    a.lay((160, 30, 18), a.mask(poly([(7.4, 21), (8.3, 3), (9.7, 3), (10.6, 21)]), circle(9, 20.5, 3.6)))


def lettered(path, text, w, h, size, material="gold", stroke=2.0, **more):
    @picture(path, w, h)
    def paint(a):
        a.text(text, a.w / 2, a.h / 2 - 1, size, width=a.w - 10, material=material, stroke=stroke, **more)


for n in (50, 20, 10):
    @picture(f"gui/store/store-{n}", 112, 108)
    def _(a, n=n):
        a.plate(star(56, 52, 52, 0.80, 14), "red", bevel=4, outline=1.4, shadow=(0, 2, 2, 0.5), gloss=0.2)
        a.text(f"-{n}%", 56, 51, 33, (255, 244, 206), stroke=1.2, turn=8)

PILES = {10: (1, 0), 20: (2, 0), 50: (3, 0), 100: (3, 1), 200: (4, 1), 500: (5, 1), 1000: (6, 2)}
for n, (count, crate) in PILES.items():
    lettered(f"gui/store/medals-{n}", str(n), 200, 72, 58)

    @picture(f"gui/store/medals-bg-{n}", 276, 262)
    def _(a, n=n, count=count, crate=crate):
        card(a, "red" if n < 100 else "orange" if n < 500 else "blue")
        if crate:
            put_thing(a, "crate", 138, 126, 150 if crate == 1 else 176)
        places = [(0, 0), (-48, 6), (48, 6), (-24, 26), (26, 28), (0, 44)]
        for i in range(count):
            dx, dy = places[i]
            put_thing(a, "medals", 138 + dx, 106 + dy + 22 * bool(crate), 132 if count == 1 else 92)

resources = sorted({(word, int(row[column])) for row in rows("products")
                    for word, column in (("money", "coins"), ("metal", "steel"), ("sol", "soldiers")) if row[column]})
for word, amount in resources:
    lettered(f"gui/store/{word}-{amount}", f"{amount}", 130, 48, 36, "cream", 1.6)

for name, title, color, things in (("ultra", ("ULTRA", "УЛЬТРА"), "blue", ("crate", "money", "metal")),
                                   ("bronze", ("BRONZE", "БРОНЗА"), "bronze", ("crate", "money")),
                                   ("starter", ("STARTER", "СТАРТ"), "olive", ("money", "metal"))):
    @picture(f"gui/store/pack-{name}", 276, 262)
    def _(a, color=color, things=things):
        card(a, color)
        for i, what in enumerate(things):
            put_thing(a, what, 138 + (i - (len(things) - 1) / 2) * 62, 80 + 6 * (i % 2), 92)

    for lang, text in zip(("en", "ru"), title):
        @picture(f"gui/store/pack-header-{name}-{lang}", 220, 54)
        def _(a, text=text):
            ribbon(a, 2, 3, 216, 48, "gold")  # badges beside it are red
            a.text(text, 110, 22, 26, (74, 36, 12), shadow=False)

for n in (1, 2, 3):
    @picture(f"gui/store/speedup-{n}", 276, 262)
    def _(a, n=n):
        card(a, ("olive", "blue", "orange")[n - 1])
        for i in range(n):
            put_thing(a, "horn", 138 + (i - (n - 1) / 2) * 44, 104 + (i % 2) * 22, 150 - 16 * n)

for n in ("50", "200"):
    lettered(f"gui/store/speedup-{n}", n, 200, 72, 58)


def endless(a, x, y, s):
    """The sign for as many as you like."""
    a.emblem([line([(x, y), (x - s * 0.22, y - s * 0.34, x - s * 0.5, y - s * 0.30, x - s * 0.5, y),
                    (x - s * 0.5, y + s * 0.30, x - s * 0.22, y + s * 0.34, x, y),
                    (x + s * 0.22, y - s * 0.34, x + s * 0.5, y - s * 0.30, x + s * 0.5, y),
                    (x + s * 0.5, y + s * 0.30, x + s * 0.22, y + s * 0.34, x, y)], s * 0.13)], "gold", bevel=s * 0.05,
             line_=2)


@picture("gui/store/speedup-unlim", 200, 72)
def speedup_unlim(a):
    endless(a, 100, 35, 100)


for lang, text in (("en", "UNLIMITED"), ("ru", "БЕЗЛИМИТ")):
    lettered(f"gui/popups/unlim-{lang}", text, 130, 34, 24, "gold", 1.2)

BADGES = {"most-profitable": ("BEST VALUE", "САМОЕ ВЫГОДНОЕ", "orange"), "best-deal": ("BEST DEAL", "ЛУЧШАЯ ЦЕНА", "red"),
          "hit": ("POPULAR", "ХИТ", "red")}
for name, (en, ru, color) in BADGES.items():
    for lang, text in (("en", en), ("ru", ru)):
        @picture(f"gui/store/{name}-{lang}", 150 if name == "hit" else 232, 70)
        def _(a, text=text, color=color):
            w = a.w
            a.plate(moved(rrect(-w / 2 + 8, -20, w - 16, 40, 5), w / 2, 34, 1, -5), color, bevel=3, outline=1.3,
                    shadow=(0, 2, 2, 0.5), gloss=0.4)
            a.text(text, w / 2, 33, 26, (255, 246, 214), width=w - 40, stroke=1, turn=5)

for lang, text in (("en", "EXCLUSIVE"), ("ru", "ЭКСКЛЮЗИВ")):
    @picture(f"gui/store/exc-{lang}", 110, 38)
    def _(a, text=text):
        ribbon(a, 1, 2, 108, 36, "red", 7)
        a.text(text, 55, 16, 17, (255, 240, 190), width=84)

COUNTRIES = {"ru": ("ussr", "SOVIET UNITS", "ТЕХНИКА СССР", "red"), "de": ("germany", "GERMAN UNITS", "ТЕХНИКА ГЕРМАНИИ", "steel"),
             "us": ("usa", "AMERICAN UNITS", "ТЕХНИКА США", "blue")}
def pack_ground(a, color):
    """The upper 52 for a header, two light places for units, the lower 76 for a button."""
    m = card(a, color, rays=False)
    for x in (84, a.w - 84):
        beams = [poly([(x, 130), (x + 300 * math.cos(t), 130 + 300 * math.sin(t)),
                       (x + 300 * math.cos(t + 0.2), 130 + 300 * math.sin(t + 0.2))]) for t in np.arange(0, 6.28, 0.52)]
        a.add((255, 240, 180), a.mask(*beams) * a.blur(a.mask(circle(x, 130, 56)), 16) * m * 0.16)
        a.add((255, 236, 170), a.blur(a.mask(ellipse(x, 130, 38, 34)), 20) * m * 0.55)
    a.sunk(rrect(16, a.h - 88, a.w - 32, 68, 9), alpha=0.4, depth=4)


for code, (word, en, ru, color) in COUNTRIES.items():
    @picture(f"gui/store/tech-{code}", 300, 290)
    def _(a, color=color):
        pack_ground(a, color)

    for lang, text in (("en", en), ("ru", ru)):
        @picture(f"gui/store/{word}-{lang}", 240, 42)
        def _(a, text=text):
            ribbon(a, 2, 2, 236, 38, "gold", 11)
            a.text(text, 120, 16.5, 21, (74, 36, 12), shadow=False, width=188)


@picture("gui/store/subscribe", 300, 290)
def subscribe(a):
    pack_ground(a, "orange")


for i, amount in enumerate((50, 150, 300, 600, 1200), 1):
    lettered(f"gui/store/new/gold{amount}", str(amount), 200, 72, 58)

    @picture(f"gui/store/new/gold{i}", 276, 262)
    def _(a, i=i):
        card(a, ("olive", "olive", "blue", "red", "orange")[i - 1])
        for k in range(min(i, 4)):
            dx, dy = ((0, 0), (-44, 20), (44, 20), (0, 36))[k] if i > 1 else (0, 10)
            put_thing(a, "gold", 138 + dx, 96 + dy, 150 - 10 * i)


@picture("gui/store/new/gold-icon", 75, 79)
def gold_icon(a):
    put_thing(a, "gold", 37.5, 39, 72, shadow=(0, 1.4, 1.2, 0.5))


for name, what, size in (("basket-icon", "cart", 50), ("box-icon", "crate", 60), ("tank-icon", "tank", 60),
                         ("general-icon", "cap", 60), ("gadget-icon", "lens", 60)):
    @picture(f"gui/store/{name}", size, size)
    def _(a, what=what, size=size):
        put_thing(a, what, size / 2, size / 2 - 1, size - 4, shadow=(0, 1.4, 1, 0.5))


@picture("gui/store/buy-plate", 190, 62)
def buy_plate(a):
    button(a, "green")


@picture("gui/store/discount-tape", 84, 130)
def tape(a):
    a.plate(poly([(4, 4), (78, 4), (78, 122), (41, 104), (4, 122)]), "red", bevel=3, outline=1.3, shadow=(0, 2, 2, 0.5),
            gloss=0.2)


@picture("gui/store/price-line", 150, 24)
def price_line(a):
    a.lay((204, 30, 20), a.mask(line([(4, 18), (146, 6)], 5)))


@picture("gui/store/section-bg", 840, 280, density=1.5)
def section(a):
    a.sunk(rrect(2, 2, 836, 276, 12), alpha=0.45, depth=6)


# ---- premium

for n, what in enumerate(("money", "metal", "sol", "tank"), 1):
    @picture(f"gui/premium/prem{n}", 150, 140)
    def _(a, what=what):
        put_thing(a, what, 72, 66, 122)
        put_thing(a, "premium", 118, 106, 56)

    @picture(f"gui/premium/prem-blk{n}", 204, 250)
    def _(a, n=n):
        card(a, ("red", "orange", "blue", "olive")[n - 1])

for name in ("x2", "x3"):
    @picture(f"gui/premium/{name}", 86, 80)
    def _(a, name=name):
        a.plate(star(43, 39, 38, 0.82, 12), "red", bevel=3, outline=1.3, shadow=(0, 2, 2, 0.5))
        a.text(name, 43, 38, 33, (255, 244, 206), stroke=1.2)


@picture("gui/premium/badge", 74, 74)
def prem_badge(a):
    put_thing(a, "premium", 37, 36, 72)


# ---- the prize wheel and its cards

for name, color in (("unit-sov-tech", "red"), ("unit-nem-tech", "steel"), ("res", "olive")):
    for state in ("def", "sel"):
        @picture(f"gui/award/{name}-{state}", 173, 216)
        def _(a, color=color, on=state == "sel"):
            m = card(a, "orange" if on else color, "gold" if on else "brass")
            a.sunk(rrect(16, 164, 141, 32, 5), alpha=0.5, depth=2.5)
            if on:
                a.add((255, 240, 180), m * 0.12)


@picture("gui/award/wheel", 614, 305)
def wheel(a):
    """The upper half of a wheel of fortune, its hub on the lower edge."""
    cx, cy = 307, 306
    a.plate(circle(cx, cy, 302), "steel-dark", bevel=6, outline=1.6)
    a.plate(circle(cx, cy, 294), "gold", bevel=5, outline=1.2)
    for i in range(8):
        t0, t1 = math.pi + i * math.pi / 8, math.pi + (i + 1) * math.pi / 8
        arc = [(cx + 280 * math.cos(t0 + (t1 - t0) * k / 12), cy + 280 * math.sin(t0 + (t1 - t0) * k / 12))
               for k in range(13)]
        a.plate(poly([(cx, cy), *arc]), ("red", "cream", "olive", "cream")[i % 4], bevel=3, outline=1.1)
        a.rivet(cx + 287 * math.cos(t0), cy + 287 * math.sin(t0), 5, "gold")
    a.plate(circle(cx, cy, 74), "gold", bevel=8, outline=1.4, shadow=(0, 0, 6, 0.6))
    a.plate(circle(cx, cy, 60), "red", bevel=5, outline=1.3)
    put_thing(a, "premium", cx, cy - 14, 84)


@picture("gui/award/x2-info-icon", 60, 56)
def x2_info(a):
    a.plate(circle(30, 27, 25), "red", bevel=3, outline=1.2, shadow=(0, 1.5, 1.2, 0.5))
    a.text("x2", 30, 26.5, 25, (255, 244, 206))


@picture("gui/award/pointer", 60, 76)
def pointer(a):
    a.emblem(poly([(6, 6), (54, 6), (30, 68)]), "orange", bevel=5, line_=2.2, gloss=0.4)


@picture("gui/popups/gift-blk-full", 148, 182)
def gift_block(a):
    card(a, "red")
    put_thing(a, "gift", 74, 84, 108)


# ---- boxes of gadgets: one chest in three metals, its lid in 25 steps
for name, metal in (("golden", "T_Gold"), ("silver", "T_Silver"), ("standart", "T_Olive")):
    @sheet(f"gui/gadgets/gadgetbox-{name}", 228, 219, 25)
    def _(a, n, metal=metal):
        t = (n - 1) / 24
        open_ = t * t * (3 - 2 * t)
        image = thing(f"Chest_(texture {{ {metal} }}, {open_:.3f})", 440, whole=True)
        a.put(image, 114, 112, 250, 250, shadow=(0, 3, 4, 0.5))
