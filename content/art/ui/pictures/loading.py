"""The loading screen: six steel plates that lock round a hexagon, with a gun that fires once for each."""
import math

import numpy as np
from PIL import Image

from kit import circle, cut, laurel, poly, ring, rrect, star, thing
from paint import tile
from registry import picture, sheet

# Size of each piece and where its middle lands, seen from the screen's middle.
PIECES = {1: (672, 388, 336, -190), 2: (840, 776, 422, 2), 3: (672, 388, 334, 192), 4: (672, 388, -337, 196),
          5: (840, 776, -419, 1), 6: (672, 388, -334, -192)}
FAR = 1100


def wedge(n, inset=0.0):
    """A sixth of the plane, from the middle outwards, its sides moved in by `inset`."""
    start = {1: -90, 2: -30, 3: 30, 4: 90, 5: 150, 6: 210}[n]
    mid = math.radians(start + 30)
    ox, oy = 2 * inset * math.cos(mid), 2 * inset * math.sin(mid)
    a, b = math.radians(start), math.radians(start + 60)
    return [(ox, oy), (ox + FAR * math.cos(a), oy + FAR * math.sin(a)),
            (ox + FAR * 1.4 * math.cos(mid), oy + FAR * 1.4 * math.sin(mid)),
            (ox + FAR * math.cos(b), oy + FAR * math.sin(b))]


def piece(n):
    w, h, cx, cy = PIECES[n]
    dx, dy = w / 2 - cx, h / 2 - cy

    @picture(f"gui/loading/{n}", w, h, density=1.5)
    def paint(a):
        at = lambda points: poly([(x + dx, y + dy) for x, y in points])  # noqa: E731
        a.seed = n * 5
        a.plate(at(wedge(n, -1)), "steel-dark", bevel=6, outline=2.2)
        a.plate(at(wedge(n, 7)), "olive-dark", bevel=7, outline=2, wear=0.5, light=0.5)
        start = {1: -90, 2: -30, 3: 30, 4: 90, 5: 150, 6: 210}[n]
        mid = math.radians(start + 30)
        mx, my = math.cos(mid), math.sin(mid)
        # Plates riveted over the sheet, one ring after the other.
        for ring_, (r0, r1, mat) in enumerate(((250, 268, "steel-dark"), (470, 488, "steel-dark"))):
            half = math.tan(math.radians(30))
            for_r = []
            for r, s in ((r0, -1), (r1, -1), (r1, 1), (r0, 1)):
                side = (r * half - 16) * s
                for_r.append((mx * r - my * side + dx, my * r + mx * side + dy))
            a.plate(poly(for_r), mat, bevel=3, outline=1.4, wear=0.4)
            count = 5 + 4 * ring_
            r = (r0 + r1) / 2
            for i in range(count):
                side = (r * half - 34) * (2 * i / (count - 1) - 1)
                a.rivet(mx * r - my * side + dx, my * r + mx * side + dy, 4.2)
        # Warning stripes near the seam with the hexagon. The country's mark, further out, is a picture of its own.
        stripes = []
        half = math.tan(math.radians(30))
        for i in range(-6, 7):
            q = lambda r, side: (mx * r - my * side + dx, my * r + mx * side + dy)  # noqa: E731
            stripes.append(poly([q(284, i * 30 - 7), q(284, i * 30 + 8), q(304, i * 30 + 20), q(304, i * 30 + 5)]))
        band = a.mask(poly([(mx * r - my * s * (r * half - 22) + dx, my * r + mx * s * (r * half - 22) + dy)
                            for r, s in ((284, -1), (304, -1), (304, 1), (284, 1))]))
        worn = np.clip(0.9 + tile("paint", a.shape, n * 3) * 0.5, 0, 1)
        a.lay((196, 150, 52), band * worn * 0.8)
        a.lay((24, 23, 17), a.mask(*stripes) * band * worn * 0.9)
        # The lamp over the screen's middle lights the plates from within.
        yy, xx = np.mgrid[0:a.shape[0], 0:a.shape[1]].astype(np.float32) / a.k
        far = np.hypot(xx - dx, (yy - dy) * 1.2) / 900
        a.shade(np.clip(far * 0.75 - 0.12, 0, 0.62))
        a.add((255, 214, 140), np.clip(0.22 - far * 0.4, 0, 1))


for number in PIECES:
    piece(number)


def bars(x, y, half, thick):
    return [rrect(x - half, y - thick, 2 * half, 2 * thick, 0), rrect(x - thick, y - half, 2 * thick, 2 * half, 0)]


def stencil(country, *shapes):
    """The mark of a country, sprayed on steel long ago."""
    @picture(f"gui/loading/mark-{country}", 108, 108)
    def paint(a):
        a.lay((214, 205, 170), a.mask(*shapes) * np.clip(0.55 + tile("paint", a.shape, 4) * 0.6, 0, 1) * 0.6)


stencil(1, star(54, 54, 46))
stencil(2, *[poly([(54 + x * i, 54 + y * j) for i, j in ((8, 8), (46, 8), (46, 16), (16, 16), (16, 46), (8, 46))])
             for x in (-1, 1) for y in (-1, 1)])
stencil(3, ring(54, 54, 51, 46), star(54, 54, 42))


@picture("gui/loading/emblem-1", 136, 136)
def soviet(a):
    a.plate(star(68, 70, 62), "gold", bevel=3, lip=3, outline=1.6, shadow=(0, 3, 3, 0.6))
    a.plate(star(68, 70, 50), "red", bevel=9, outline=1.2, gloss=0.3)


@picture("gui/loading/emblem-2", 136, 136)
def german(a):
    a.plate(bars(68, 68, 54, 21), "silver", bevel=2.5, lip=3, outline=1.6, shadow=(0, 3, 3, 0.6))
    a.plate(bars(68, 68, 54, 14), "black", bevel=3, outline=1)


@picture("gui/loading/emblem-3", 136, 136)
def american(a):
    a.plate(circle(68, 68, 58), "silver", bevel=3, lip=3, outline=1.6, shadow=(0, 3, 3, 0.6))
    a.plate(circle(68, 68, 52), "blue", bevel=3, outline=1)
    a.plate(star(68, 69, 49), "white", bevel=6, outline=1.2)


def hexagon(x, y, rx, ry):
    return poly([(x, y - ry), (x + rx, y - ry / 2), (x + rx, y + ry / 2), (x, y + ry), (x - rx, y + ry / 2),
                 (x - rx, y - ry / 2)])


@picture("gui/loading/hex", 444, 490)
def hex_(a):
    a.plate(hexagon(222, 243, 216, 240), "steel-dark", bevel=9, lip=5, outline=2, shadow=(0, 2, 3, 0.7))
    a.plate(hexagon(222, 243, 203, 226), "brass", bevel=3, outline=1.2)
    a.plate(hexagon(222, 243, 198, 220), "olive", bevel=8, outline=1.6, wear=0.35)
    a.plate(hexagon(222, 243, 172, 191), "dark", bevel=0, outline=1.5)
    inner = a.mask(hexagon(222, 243, 172, 191))
    a.shade(a.blur(1 - inner, 12) * inner * 0.9)
    glow = a.blur(a.mask(circle(222, 175, 90)), 34) * inner
    a.add((255, 190, 96), glow * 0.62)
    rays = [poly([(222, 178), (222 + 400 * math.cos(t), 178 + 400 * math.sin(t)),
                  (222 + 400 * math.cos(t + 0.11), 178 + 400 * math.sin(t + 0.11))])
            for t in np.arange(0, 2 * math.pi, math.pi / 9)]
    a.add((255, 210, 130), a.mask(*rays) * inner * a.blur(a.mask(circle(222, 178, 130)), 30) * 0.22)
    laurel(a, 222, 216, 92, "gold", 8, 70)
    for i in range(6):
        t = math.radians(60 * i - 90)
        a.rivet(222 + 200 * math.cos(t), 243 + 218 * math.sin(t), 6)
    # The ledge on which the gun stands.
    a.plate(poly([(86, 120), (358, 120), (344, 142), (100, 142)]), "steel-dark", bevel=3.5, lip=4, outline=1.3,
            shadow=(0, 4, 4, 0.7), wear=0.4)
    a.rivets([(x, 131) for x in (112, 167, 222, 277, 332)], 3.4)
    a.plate(cut(104, 288, 236, 66, 14), "steel-dark", bevel=3, lip=4, shadow=(0, 3, 3, 0.6))
    a.sunk(cut(110, 294, 224, 54, 11), alpha=0.8)


WORDS = {"loading": ("LOADING", "ЗАГРУЗКА"), "searching": ("SEARCHING...", "ПОИСК..."),
         "found": ("PLAYER FOUND", "ИГРОК НАЙДЕН")}


def word(path, w, h, text, size, **more):
    @picture(path, w, h)
    def paint(a):
        a.text(text, w / 2, h / 2, size, width=w - 8, material="gold", stroke=1.6, **more)


for key, (en, ru) in WORDS.items():
    for lang, text in (("en", en), ("ru", ru)):
        word(f"gui/loading/{key}-{lang}", 212 if key == "loading" else 320, 52, text, 36)


def flash(a, x, y, grow, seed):
    rng = np.random.default_rng(seed)
    for color, size in (((255, 110, 20), 1.0), ((255, 190, 60), 0.74), ((255, 246, 206), 0.44)):
        pts = []
        spikes = 13
        for i in range(spikes * 2):
            t = 2 * math.pi * i / (spikes * 2)
            r = (1 if i % 2 else 0.42) * (0.75 + 0.5 * rng.random())
            pts.append((x + grow * size * r * math.cos(t) * 1.35 + grow * 0.45 * size, y + grow * size * r * math.sin(t) * 0.8))
        m = a.blur(a.mask(poly(pts)), 1.2)
        a.lay(color, m)


def smoke(a, x, y, size, alpha, seed):
    rng = np.random.default_rng(seed)
    for _ in range(9):
        px, py = x + size * (rng.random() - 0.2) * 1.5, y + size * (rng.random() - 0.62) * 0.95
        r = size * (0.22 + 0.22 * rng.random())
        px, py = min(px, a.w - 1.5 * r), max(py, 1.5 * r)  # whole puffs only
        tone = 150 + 70 * rng.random()
        a.lay((tone, tone * 0.97, tone * 0.9), a.blur(a.mask(circle(px, py, r)), r * 0.34) * alpha)


@sheet("gui/loading/cannon", 310, 145, 26, file="gui/loading/cannon-sheet")
def cannon(a, n):
    # Five shots of four frames and one of five; frame 26 is the gun at rest.
    step = (n - 1) % 4 if n <= 20 else n - 21
    step = 4 if n == 26 else step
    back = (0.16, 0.24, 0.12, 0.0, 0.0)[step]
    gun = thing(f"Thing_cannon({back})", 700)
    rest = thing("Thing_cannon(0)", 700)
    scale = 236 / rest.width * a.k
    small = gun.resize((round(gun.width * scale), round(gun.height * scale)), Image.LANCZOS)
    # The wheels stay in place while the barrel moves back: the trail's end is the fixed edge.
    a.put(small, 14, 142, small.width / a.k, small.height / a.k, anchor="lb", shadow=(0, 2, 2, 0.5))
    mx, my = 14 + small.width / a.k + 2, 142 - small.height / a.k + 9
    if step == 0:
        flash(a, mx, my, 34, n)
    elif step == 1:
        flash(a, mx, my, 24, n)
        smoke(a, mx + 10, my - 2, 36, 0.5, n)
    elif step == 2:
        smoke(a, mx + 8, my - 6, 46, 0.42, n)
    elif step == 3:
        smoke(a, mx + 10, my - 12, 48, 0.2, n)
