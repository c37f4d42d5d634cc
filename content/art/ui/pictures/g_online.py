"""Online battles: zones, holding bar, the task panel of the base, the online window."""
import math

import numpy as np

from kit import (arrow, button, circle, curve, cut, ellipse, field, frame, line, medallion, moved, plaque, poly,
                 put_thing, ribbon, rrect, star, thing)
from registry import picture, sheet

# The last number is the length of a dash: the enemy's rim has no gaps, because red and green look alike to some.
ZONES = {"grey": ((214, 214, 200), (150, 150, 140), 0.66), "green": ((170, 240, 90), (60, 150, 30), 0.66),
         "red": ((255, 120, 84), (190, 34, 20), 1.02)}
for name, (bright, deep, dashed) in ZONES.items():
    @picture(f"gui/netplay/zone-{name}", 323, 163)
    def _(a, bright=bright, deep=deep, dashed=dashed):
        outer, inner = a.mask(ellipse(161.5, 81.5, 158, 79)), a.mask(ellipse(161.5, 81.5, 146, 73))
        a.lay(deep, outer * 0.30)
        a.lay(deep, np.clip(a.blur(1 - outer, 14) * outer * 1.3, 0, 1) * 0.6)
        a.lay((20, 20, 14), np.clip(outer - inner, 0, 1) * 0.55)
        for i in range(24):
            t, u = 2 * math.pi * i / 24, 2 * math.pi * (i + dashed) / 24
            dash = [(161.5 + 152 * math.cos(t + (u - t) * k / 5), 81.5 + 76 * math.sin(t + (u - t) * k / 5))
                    for k in range(6)]
            a.lay(bright, a.mask(line(dash, 5.4, cap="butt")))


@picture("gui/netplay/flagpole", 247, 151)
def flagpole(a):
    # The pole stands in the middle; its shadow falls to the right.
    a.lay((0, 0, 0), a.blur(a.mask(poly([(122, 136), (126, 140), (238, 112), (236, 109)])), 1.4) * 0.4)
    a.plate(ellipse(123, 137, 21, 10), "steel-dark", bevel=4, lip=4, outline=1.2)
    a.plate(rrect(120.5, 8, 5.6, 128, 2.5), "silver", bevel=2.4, outline=0.9)
    a.emblem(circle(123.3, 8, 5.5), "gold", line_=1, bevel=4, shadow=None)


@picture("gui/netplay/buoy", 247, 151)
def buoy(a):
    """The same pole on a float, for zones at sea; rings run out from it over the water."""
    for r, alpha in ((27, 0.25), (21, 0.45)):
        ring_ = a.mask(ellipse(123, 137, r, r * 0.45)) - a.mask(ellipse(123, 137, r - 2, r * 0.45 - 1.4))
        a.lay((205, 226, 230), a.blur(np.clip(ring_, 0, 1), 0.5) * alpha)
    a.plate(rrect(120.5, 8, 5.6, 116, 2.5), "silver", bevel=2.4, outline=0.9)
    a.emblem(circle(123.3, 8, 5.5), "gold", line_=1, bevel=4, shadow=None)
    a.plate(poly([(115, 112), (132, 112), (140, 136), (134, 142), (123, 144), (112, 142), (106, 136)]), "red", bevel=4,
            outline=1.1)
    a.plate(poly([(112, 120), (135, 120), (137.5, 128), (109, 128)]), "white", bevel=2, outline=0.6)


@picture("gui/netplay/flag-white", 23, 62)
def flag_white(a):
    cloth = curve((3, 2), (10, 6, 15, 10, 14, 20), (22, 28, 16, 40, 20, 58), (14, 61, 8, 58, 4, 60), (2, 40, 6, 20, 3, 2))
    a.plate(cloth, "white", bevel=3.4, outline=1.1, light=0.7)
    a.lay((150, 144, 126), a.mask(line([(9, 12), (13, 28, 8, 42, 12, 56)], 1.4)) * 0.6)


@sheet("gui/netplay/flag", 48, 41, 7)
def flag(a, n):
    """Red; turned by hue it becomes the own side's flag, so it holds no other colour."""
    phase = 2 * math.pi * (n - 1) / 7
    wave = lambda x: 3.2 * math.sin(x / 46 * 2 * math.pi * 1.15 - phase) * (0.25 + 0.75 * x / 46)  # noqa: E731
    xs = np.linspace(1, 46, 24)
    shape = [(x, 6 + wave(x)) for x in xs] + [(x, 34 + wave(x)) for x in xs[::-1]]
    m = a.mask(poly(shape))
    a.plate(m, ((238, 62, 44), (200, 36, 24), "paint", 0.05), bevel=0, outline=1.1, lines=(78, 8, 4))
    for x in range(2, 46):
        slope = math.cos(x / 46 * 2 * math.pi * 1.15 - phase)
        col = a.mask(rrect(x, 0, 1.05, 41, 0)) * m
        if slope > 0:
            a.shade(col * slope * 0.34)
        else:
            a.add((255, 160, 140), col * -slope * 0.34)


@picture("gui/netplay/flag-star", 24, 24, density=4)
def flag_star(a):
    """On the own side's flag: not everybody can tell red from green."""
    a.emblem(star(12, 12.4, 11), "cream", line_=1, bevel=1.5)


@picture("gui/netplay/bar-bottom-fill", 514, 34)
def bar_bottom(a):
    a.plate(rrect(1, 1, 512, 30, 14), "steel-dark", bevel=3, lip=2, outline=1.2)
    a.sunk(rrect(5, 9, 504, 14, 6), alpha=0.92, depth=2)


for color in ("red", "green", "blue"):
    @picture(f"gui/netplay/bar-fill-{color}", 251, 12)
    def _(a, color=color):
        a.plate(rrect(0, 0, 251, 12, 1), color, bevel=3.4, outline=0.4, gloss=0.7)

    @picture(f"gui/netplay/timer-bg-{color}", 101, 45)
    def _(a, color=color):
        a.plate(cut(1, 1, 99, 40, 9), "steel-dark", bevel=2.6, lip=2, outline=1.1)
        a.plate(cut(4.5, 4.5, 92, 33, 7), color, bevel=2.4, outline=1)
        a.sunk(rrect(10, 9, 81, 23, 4), alpha=0.6, depth=2)


@picture("gui/netplay/bar-glass-add", 510, 27)
def glass(a):
    a.lay((120, 120, 104), a.blur(a.mask(rrect(8, 6, 494, 5, 2.5)), 0.8))
    a.lay((40, 40, 34), a.blur(a.mask(rrect(8, 17, 494, 3, 1.5)), 0.8) * 0.8)


@picture("gui/netplay/vs-small", 37, 47)
def vs(a):
    shape = curve((3, 4), (18.5, 1), (34, 4), (35, 26, 28, 38, 18.5, 45), (9, 38, 2, 26, 3, 4))
    a.plate(shape, "gold", bevel=2.4, outline=1.2)
    a.plate(moved(shape, 3.1, 3.6, 0.832), "red", bevel=2.4, outline=1)
    a.text("VS", 18.5, 20, 19, (255, 244, 206))


@picture("gui/netplay/vs", 160, 190)
def vs_big(a):
    shape = curve((8, 14), (80, 3), (152, 14), (158, 104, 128, 152, 80, 184), (32, 152, 2, 104, 8, 14))
    a.plate(shape, "gold", bevel=7, outline=1.8, shadow=(0, 4, 5, 0.6))
    a.plate(moved(shape, 12, 13, 0.85), "red", bevel=6, outline=1.5)
    a.text("VS", 80, 84, 84, (255, 244, 206), stroke=2)


for name, look in (("def", "T_Steel"), ("gold", "T_Gold"), ("silver", "T_Silver"), ("bronze", "T_Bronze")):
    @picture(f"gui/netplay/cup-{name}", 31, 30, density=4)
    def _(a, look=look):
        put_thing(a, f"Cup(texture {{ {look} }})", 15.5, 15, 29, shadow=None)

    @picture(f"gui/netplay/item-{name}", 620, 64)
    def _(a, name=name):
        plaque(a, material={"def": "olive", "gold": "gold", "silver": "silver", "bronze": "bronze"}[name], rivets=False)


# ---- the task panel of the home base

@picture("gui/netplay/process-tube-mask", 260, 24)
def tube_mask(a):
    # The fill is 65 wide and seen through the white part.
    a.lay((0, 0, 0), np.ones(a.shape, np.float32))
    a.lay((255, 255, 255), a.mask(rrect(97.5, 4, 65, 16, 8)))


@picture("gui/netplay/tube-fill", 65, 16)
def tube_fill(a):
    a.plate(rrect(0, 0, 65, 16, 1), "green", bevel=3, outline=0.3, gloss=0.8)


@picture("gui/netplay/tube-bg", 77, 28)
def tube_bg(a):
    a.plate(rrect(0.5, 0.5, 76, 26, 12), "steel-dark", bevel=2.4, outline=1)
    a.sunk(rrect(5, 5, 67, 17, 8), alpha=0.92, depth=2)


@picture("gui/netplay/task-btn", 112, 116)
def task_btn(a):
    a.plate(circle(56, 54, 52), "steel-dark", bevel=3, lip=5, shadow=(0, 2, 2, 0.55), outline=1.3)
    a.plate(circle(56, 54, 47), "gold", bevel=2, outline=1)
    m = a.plate(circle(56, 54, 44), "olive", bevel=5, outline=1.2, wear=0.2)
    a.add((255, 232, 170), a.blur(a.mask(circle(56, 48, 22)), 10) * m * 0.5)


def strip(a, color):
    # Its flat left edge slides out from behind a round button.
    a.plate(cut(-20, 3, a.w + 17, a.h - 12, 14), "steel-dark", bevel=3, lip=4, shadow=(0, 2, 2, 0.5))
    a.plate(cut(-20, 7, a.w + 13, a.h - 20, 12), "brass", bevel=1.4, outline=0.7)
    a.plate(cut(-20, 9.5, a.w + 10.5, a.h - 25, 11), color, bevel=3, wear=0.3)
    medallion(a, 64, a.h / 2 - 3, 55, "gold" if color != "olive" else "brass")


@picture("gui/netplay/task-item1", 440, 150)
def task1(a):
    strip(a, "olive")
    a.sunk(rrect(128, 20, 292, 104, 8), alpha=0.5, depth=4)


@picture("gui/netplay/task-item2", 440, 150)
def task2(a):
    strip(a, "orange")


@picture("gui/netplay/task-ribbon", 104, 30)
def task_ribbon(a):
    ribbon(a, 1, 1, 102, 28, tail=8)


for name, color in (("btn-green", "green"), ("btn-bw", "grey")):
    @picture(f"gui/netplay/{name}", 150, 92)
    def _(a, color=color):
        button(a, color)


def gifts(a, two, grey=False):
    if two:
        a.put(thing("gift"), 66, 44, 60, 60, shadow=(0, 2, 1.5, 0.5), grey=grey)
    a.put(thing("gift"), 40 if two else 50, 52 if two else 47, 72 if two else 86, 72 if two else 86,
          shadow=(0, 2, 1.5, 0.5), grey=grey)


for name, two in (("gift", False), ("double-gift", True)):
    @picture(f"gui/netplay/{name}", 100, 96)
    def _(a, two=two):
        gifts(a, two)

    @picture(f"gui/netplay/{name}-bw", 100, 96)
    def _(a, two=two):
        gifts(a, two, True)


@picture("gui/netplay/arrow", 58, 50)
def arrow_(a):
    a.emblem(arrow(29, 24, 50), "orange", bevel=3, gloss=0.4)


# ---- tabs at the side of the online window: battle, clans, race, cup, royal battle, battle of the best
TABS = ("tank", "shield", "bolt", "Cup(texture { T_Gold })", "premium", "medals")
for number, what in enumerate(TABS, 1):
    for state in ("def", "active"):
        @picture(f"gui/netplay/panel-btn-{number}-{state}", 116, 104)
        def _(a, what=what, on=state == "active"):
            a.plate(cut(3, 3, 130, 92, 16, "1001"), "steel-dark", bevel=3, lip=4, shadow=(0, 2, 2, 0.5))
            a.plate(cut(7, 7, 130, 84, 13, "1001"), "gold" if on else "steel", bevel=1.6, outline=0.8)
            m = a.plate(cut(10, 10, 130, 78, 12, "1001"), "orange" if on else "olive", bevel=3.5, wear=0.2)
            a.add((255, 232, 170), a.blur(a.mask(circle(62, 44, 20)), 10) * m * (0.5 if on else 0.25))
            put_thing(a, what, 63, 47, 74, look="#declare Turn = -24;" if what == "tank" else "")


@picture("gui/netplay/window", 1240, 720, density=1.25)
def window(a):
    frame(a, header=78)
    field(a, 26, 84, 1188, 604)


# ---- search for an opponent

for name, material, trim in (("shield1", "olive", "brass"), ("shield2", "red", "brass"), ("shield-gold", "orange", "gold"),
                             ("shield-silver", "steel", "silver")):
    for flagged in ("", "-flag"):
        @picture(f"gui/loading/vs-upgrade/{name}{flagged}", 330, 380)
        def _(a, material=material, trim=trim, flagged=flagged):
            shape = curve((16, 34), (90, 22, 130, 14, 165, 4), (200, 14, 240, 22, 314, 34),
                          (322, 190, 270, 316, 165, 374), (60, 316, 8, 190, 16, 34))
            a.plate(shape, "steel-dark", bevel=6, lip=4, outline=2, shadow=(0, 4, 5, 0.6))
            a.plate(moved(shape, 8.2, 9, 0.95), trim, bevel=4, outline=1.2)
            m = a.plate(moved(shape, 16.5, 18, 0.90), material, bevel=7, outline=1.5, wear=0.35)
            a.sunk(moved(shape, 41, 34, 0.75), alpha=0.35, depth=8)
            a.add((255, 232, 170), a.blur(a.mask(circle(165, 150, 60)), 30) * m * 0.35)
            if flagged:
                a.sunk(curve((60, 70), (165, 52), (270, 70), (272, 150, 262, 190, 250, 214), (80, 214),
                             (68, 190, 58, 150, 60, 70)), alpha=0.6, depth=5)


@picture("gui/loading/vs-upgrade/flag-mask", 330, 380)
def flag_mask(a):
    a.lay((0, 0, 0), np.ones(a.shape, np.float32))
    a.lay((255, 255, 255), a.mask(curve((60, 70), (165, 52), (270, 70), (272, 150, 262, 190, 250, 214), (80, 214),
                                        (68, 190, 58, 150, 60, 70))))


def rewards(name, what):
    @picture(f"gui/loading/{name}", 90, 90)
    def paint(a):
        put_thing(a, what, 45, 44, 86)


for name, what in (("order1", "medals"), ("champion", "Cup(texture { T_Gold })"), ("cake", "cake"), ("order4", "premium")):
    rewards(name, what)


# ---- progress bar of downloads

@picture("gui/loading/skillbar-wide-shadow", 214, 50)
def bar_shadow(a):
    a.lay((0, 0, 0), a.blur(a.mask(rrect(14, 14, 186, 24, 12)), 4) * 0.6)


@picture("gui/loading/skillbar-wide-bg", 190, 30)
def bar_bg(a):
    a.sunk(rrect(1, 1, 188, 27, 12), alpha=0.95, depth=3)


@picture("gui/loading/skillbar-wide-frame", 198, 38)
def bar_frame(a):
    a.plate(a.without(a.mask(rrect(1, 1, 196, 34, 16)), rrect(7, 7, 184, 22, 11)), "brass", bevel=2.4, outline=1)


@picture("gui/loading/skillbar-wide-light-add", 178, 22)
def bar_light(a):
    a.lay((96, 96, 84), a.blur(a.mask(rrect(6, 4, 166, 4, 2)), 0.8))


@picture("gui/loading/skillbar-fill-blue", 178, 22)
def bar_fill(a):
    a.plate(rrect(0, 0, 178, 22, 10), "blue", bevel=4, outline=0.6, gloss=0.7)
