"""The list of missions, the briefing, the results of a battle."""
import math

import numpy as np

from kit import (SOFT, check, circle, curve, cut, field, frame, laurel, line, moved, plaque, poly, put_thing, ribbon,
                 ring, rrect, star)
from paint import tile
from registry import picture, sheet


@picture("gui/missions/bg.jpg", 1663, 768, density=1)
def bg(a):
    """The staff table: planks under a warm lamp, the edge of a map."""
    h, w = a.shape
    yy, xx = np.mgrid[0:h, 0:w].astype(np.float32)
    plank = (yy // 96).astype(int)
    grain = tile("brushed", a.shape, 2) * 0.16 + tile("paper", a.shape, 7) * 0.10
    tone = 1 + 0.07 * np.sin(plank * 12.9)
    wood = np.array([104, 68, 40], np.float32) * ((1 + grain) * tone)[..., None]
    a.lay(np.clip(wood, 0, 255), np.ones(a.shape, np.float32))
    a.shade(np.clip(1.4 - np.abs(yy % 96 - 1.0), 0, 1) * 0.65)
    a.add((255, 220, 160), np.clip(1 - np.abs(yy % 96 - 3.2), 0, 1) * 0.10)
    for x, y, turn, pw, ph, mat in ((120, 640, -7, 520, 380, "paper-dark"), (1480, 90, 9, 460, 330, "paper")):
        a.plate(moved(rrect(-pw / 2, -ph / 2, pw, ph, 3), x, y, 1, turn), mat, bevel=0, outline=0.8,
                shadow=(2, 5, 6, 0.55))
        for i in range(1, 6):
            for sx, sy, ex, ey in ((-pw / 2 + i * pw / 6, -ph / 2 + 6, -pw / 2 + i * pw / 6, ph / 2 - 6),
                                   (-pw / 2 + 6, -ph / 2 + i * ph / 6, pw / 2 - 6, -ph / 2 + i * ph / 6)):
                a.lay((92, 72, 44), a.mask(moved(line([(sx, sy), (ex, ey)], 1), x, y, 1, turn)) * 0.35)
    far = np.hypot((xx / w - 0.42) * 1.4, yy / h - 0.42)
    a.shade(np.clip(far * 1.15 - 0.10, 0, 0.86))
    a.add((255, 206, 130), np.clip(0.26 - far * 0.42, 0, 1))


@picture("gui/missions/map-bg", 991, 552, density=1.5)
def map_bg(a):
    """The board on which the map lies."""
    a.plate(cut(3, 2, 985, 540, 18), "leather", bevel=6, lip=6, shadow=(0, 3, 3, 0.6), outline=1.5, wear=0.2)
    # The map, 926 by 507, fills the field.
    a.plate(rrect(28.5, 18.5, 934, 515, 5), "brass", bevel=1.8, outline=0.9)
    a.plate(rrect(31.5, 21.5, 928, 509, 3), "dark", bevel=0, outline=1.4)
    for x in (16.5, 974.5):
        for y in (36, 276, 508):
            a.emblem(star(x, y, 8.5), "gold", line_=1, bevel=3)


# The player's troops. For the enemy's troops, the game turns the hue by 135 degrees, from this green to red.
OWN, LINES = ((40, 176, 84), (14, 112, 48), "paint", 0.08), (4, 52, 20)


@picture("gui/missions/front1", 425, 83)
def front1(a):
    # The arrow of an attack: thin at its root, pointing right.
    shape = curve((4, 44), (130, 30, 250, 26, 336, 25), (328, 4), (420, 41), (328, 79), (336, 58),
                  (250, 57, 130, 52, 4, 48))
    a.plate(shape, OWN, bevel=3, outline=1.6, lines=LINES)
    a.add((200, 255, 200), a.mask(curve((40, 42), (140, 33, 250, 30, 340, 30), (340, 35), (250, 35, 140, 37, 40, 44))) * 0.4)


@picture("gui/missions/front2", 300, 40)
def front2(a):
    # A line of defence: a band with teeth towards the enemy.
    teeth = [poly([(14 + i * 24, 22), (24 + i * 24, 4), (34 + i * 24, 22)]) for i in range(11)]
    a.plate(a.mask(rrect(4, 20, 292, 13, 5), *teeth), OWN, bevel=2.4, outline=1.4, lines=LINES)


@picture("gui/missions/front3", 210, 150)
def front3(a):
    arc = line([(14, 136), (14, 60, 60, 16, 196, 16)], 14)
    teeth = []
    for t in range(6):
        q = math.radians(186 + t * 15)
        x, y = 196 + 182 * math.cos(q), 136 + 120 * math.sin(q)
        teeth.append(moved(poly([(0, -9), (22, 0), (0, 9)]), x, y, 1, math.degrees(q)))
    a.plate(a.mask(arc, *teeth), OWN, bevel=2.4, outline=1.4, lines=LINES)


@picture("gui/missions/front4", 180, 180)
def front4(a):
    a.plate(ring(90, 90, 84, 70), OWN, bevel=3, outline=1.4, lines=LINES)
    a.lay((40, 176, 84), a.mask(circle(90, 90, 70)) * 0.22)


@picture("gui/missions/front5", 90, 62)
def front5(a):
    # A unit's mark as staffs draw it: a box with a sign.
    a.plate(rrect(3, 3, 84, 55, 5), OWN, bevel=3, outline=1.4, lines=LINES)
    a.lay((236, 255, 236), a.mask(line([(12, 11), (78, 50)], 4), line([(78, 11), (12, 50)], 4)) * 0.95)


# ---- the list

def entry(a, material, trim, dim=0.0):
    a.plate(cut(3, 2, 348, 78, 12, "1001"), "steel-dark", bevel=3, lip=4, shadow=(0, 2, 2, 0.5))
    a.plate(cut(6.5, 5.5, 341, 71, 10, "1001"), trim, bevel=1.3, outline=0.7)
    m = a.plate(cut(9, 8, 336, 66, 9, "1001"), material, bevel=3, outline=1.1, wear=0.25)
    a.sunk(cut(15, 14, 52, 54, 7, "1001"), alpha=0.65, depth=3)
    if dim:
        a.shade(m * dim)


for name, material, trim, dim in (("entry-open", "olive", "brass", 0), ("entry-sel", "orange", "gold", 0),
                                  ("entry-locked", "grey", "steel", 0.42)):
    @picture(f"gui/missions/{name}", 360, 88)
    def _(a, material=material, trim=trim, dim=dim):
        entry(a, material, trim, dim)


@picture("gui/missions/pack", 360, 88)
def pack(a):
    entry(a, "red", "gold")
    put_thing(a, "crate", 42, 40, 56)


for lang, text in (("en", "COMING SOON"), ("ru", "СКОРО")):
    @picture(f"gui/missions/coming-soon-{lang}", 200, 44)
    def _(a, text=text):
        ribbon(a, 2, 3, 196, 40)
        a.text(text, 100, 18, 20)


def medal(a, x, y, r, grey):
    a.plate(circle(x, y, r), "grey" if grey else "gold", bevel=r * 0.22, outline=1, shadow=(0, 1, 1, 0.5))
    a.plate(circle(x, y, r * 0.72), "steel-dark" if grey else "olive-dark", bevel=1, outline=0.8)
    a.emblem(star(x, y + r * 0.04, r * 0.62), "grey" if grey else "gold", line_=0, shadow=None, bevel=r * 0.16)


for name, grey in (("medal", False), ("medal-bw", True)):
    @picture(f"gui/missions/{name}", 32, 33, density=3)
    def _(a, grey=grey):
        medal(a, 16, 16, 14, grey)

    @picture(f"gui/missions/{name}-big", 68, 70)
    def _(a, grey=grey):
        medal(a, 34, 34, 31, grey)


@picture("gui/missions/objective-bg", 430, 96)
def objective(a):
    plaque(a)


@picture("gui/missions/check", 40, 38)
def check_(a):
    check(a, 2, 1, 36)


for name, material in (("army-plate", "olive"), ("army-plate-red", "red")):
    @picture(f"gui/missions/{name}", 132, 56)
    def _(a, material=material):
        plaque(a, material=material, rivets=False, field_=False)
        a.sunk(cut(58, 9, 64, 32, 5), alpha=0.7, depth=2.5)


@picture("gui/missions/title-bg", 640, 70)
def title_bg(a):
    a.plate(poly([(4, 3), (636, 3), (606, 60), (34, 60)]), "steel-dark", bevel=3, lip=4, shadow=SOFT)
    a.plate(poly([(14, 8), (626, 8), (600, 55), (40, 55)]), "olive-dark", bevel=3, wear=0.3)


# ---- results

def result(path, h, ribbon_, material):
    @picture(path, 860, h, density=1.5)
    def paint(a):
        rays = [poly([(430, 66), (430 + 500 * math.cos(t), 66 + 500 * math.sin(t)),
                      (430 + 500 * math.cos(t + 0.12), 66 + 500 * math.sin(t + 0.12))])
                for t in np.arange(0, 2 * math.pi, math.pi / 11)]
        frame(a, y=34, h=h - 34, header=92, material=material, trim="gold" if ribbon_ != "grey" else "silver")
        m = field(a, 26, 128, 808, h - 158)
        a.add((255, 214, 140), a.mask(*rays) * m * a.blur(a.mask(circle(430, 120, 200)), 70) * 0.2)
        # The headline stands on the band.
        ribbon(a, 120, 40, 620, 96, ribbon_, 34)
    return paint


@picture("gui/popup-win-new/popup-win", 860, 690, density=1.5)
def popup_win(a):
    """Without rays and ribbon: these move."""
    frame(a, y=34, h=656, header=92, trim="gold")
    field(a, 26, 128, 808, 532)


@picture("gui/popup-win-new/ribbon", 640, 112)
def victory_ribbon(a):
    ribbon(a, 10, 8, 620, 96, "orange", 34)


result("gui/popup-win-new/popup-defeat", 560, "grey", "steel-dark")
result("gui/popup-win-new/popup-defeat2", 690, "grey", "steel-dark")


@picture("gui/popup-win-new/laurels", 420, 190)
def laurels(a):
    laurel(a, 210, 84, 76, "gold", 9, 40)
    put_thing(a, "premium", 210, 88, 120)


@picture("gui/popup-win-new/row-bg", 560, 56)
def row(a):
    plaque(a, rivets=False)


@picture("gui/popup-win-new/reward-bg", 176, 128)
def reward(a):
    plaque(a)


STARS = ((76, 75), (91, 93), (111, 107), (91, 93), (75, 74))


@sheet("gui/popup-win-new/stars", 111, 107, 10, names=[f"star-{n}-{k}" for n in range(1, 6) for k in (1, 2)],
       sizes=[STARS[(i) // 2] for i in range(10)])
def stars(a, n):
    lit = n % 2 == 0
    r = min(a.w, a.h) / 2 - 4
    x, y = a.w / 2, a.h / 2 + r * 0.06
    a.emblem(star(x, y, r, 0.5), "gold" if lit else "steel-dark", bevel=r * 0.3, line_=2.4, light=0.6)
    if lit:
        a.add((255, 255, 210), a.blur(a.mask(circle(x - r * 0.2, y - r * 0.25, r * 0.3)), r * 0.16) * 0.5)


# Six pieces make a building: three across, two down, with the usual knobs.
def jigsaw(n):
    w, h = 245 / 3, 215 / 2
    col, row_ = (n - 1) % 3, (n - 1) // 3
    x, y = col * w, row_ * h
    shapes, holes = [poly([(x, y), (x + w, y), (x + w, y + h), (x, y + h)])], []
    knob = 13
    if col < 2:
        shapes.append(circle(x + w + knob * 0.55, y + h / 2, knob))
    if col > 0:
        holes.append(circle(x + knob * 0.55, y + h / 2, knob))
    if row_ == 0:
        shapes.append(circle(x + w / 2, y + h + knob * 0.55, knob))
    else:
        holes.append(circle(x + w / 2, y + knob * 0.55, knob))
    return shapes, holes


for number in range(1, 7):
    @picture(f"gui/popup-win-new/piece{number}", 245, 215)
    def _(a, number=number):
        shapes, holes = jigsaw(number)
        a.lay((0, 0, 0), np.ones(a.shape, np.float32))
        a.lay((255, 255, 255), a.without(a.mask(*shapes), *holes))


@picture("gui/popup-win-new/pieces-outline", 245, 215)
def pieces_outline(a):
    edge = np.zeros(a.shape, np.float32)
    for number in range(1, 7):
        shapes, holes = jigsaw(number)
        m = a.without(a.mask(*shapes), *holes)
        edge = np.maximum(edge, m * np.clip(a.blur(1 - m, 0.8) * 2.2, 0, 1))
    a.lay((255, 238, 190), edge * 0.85)
