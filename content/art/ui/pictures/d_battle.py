"""Battle controls: action buttons, clock, pause, group buttons, army distribution."""
import math

import numpy as np

from kit import (SOFT, arrow, circle, cross, curve, cut, ellipse, moved, outlined, plaque, plus, poly, put_thing,
                 ring, round_button, rrect, star, thing)
from registry import picture


def action_face(a, color="olive"):
    """The round plate of an action button. Buttons stand 135 apart, so the plate stays below that."""
    x, y = a.w / 2, a.h / 2
    a.plate(circle(x, y, 64), "steel-dark", bevel=4, lip=5, shadow=(0, 3, 3, 0.6), outline=1.4)
    a.plate(circle(x, y, 58.5), "brass", bevel=2, outline=1)
    m = a.plate(circle(x, y, 55.5), color, bevel=5, outline=1.3, wear=0.2)
    a.add((255, 232, 170), a.blur(a.mask(circle(x, y - 4, 30)), 12) * m * 0.42)
    return x, y


def action(name, what, w=170, h=202, size=104, dx=0, dy=-2, color="olive", sign=None, look=""):
    @picture(f"gui/battle/action-{name}", w, h)
    def paint(a):
        x, y = action_face(a, color)
        if what:
            put_thing(a, what, x + dx, y + dy, size, look=look)
        if sign:
            sign(a, x, y)


def to(turn, dx=36, dy=34, material="orange", size=44):
    return lambda a, x, y: a.emblem(arrow(x + dx, y + dy, size, turn), material, bevel=3, gloss=0.3)


action("mine", "mine", 195, 165, 100)
action("desant", "walk", size=96, dx=-8, sign=to(0))
action("hook", "hook", size=100)
action("unhook", "hook", size=100, color="red", sign=lambda a, x, y: cross(a, x + 32, y + 32, 42, "cream"))
action("transport", "Thing_cannon(0)", size=118, dy=-10, sign=to(180, -4, 36))
action("leave", "sandbags", size=104, dy=6, sign=to(-90, 0, -22, size=56))
action("lie", "lie", size=116)
action("stand", "stand", size=104)
action("bury", "spade", size=100)
action("move", "tank", size=116, dy=4, look="#declare Turn = -32;", sign=to(-90, 30, -32, size=46))


@picture("gui/battle/action-shot", 170, 202)
def shot(a):
    # The flame picture is laid with its root 27 right of the middle and 9 above: there ends the barrel.
    x, y = action_face(a, "red")
    gun = outlined(thing("Thing_cannon(0)", 512), 6)
    a.put(gun, x + 31, y - 22, 112, 112, anchor="rt", shadow=(0, 3, 3, 0.5))


@picture("gui/battle/aim", 50, 50)
def aim(a):
    """On the shot button when a target has to be chosen."""
    ticks = [moved(rrect(-2.5, -22, 5, 13, 2), 25, 24, 1, turn) for turn in (0, 90, 180, 270)]
    a.emblem([ring(25, 24, 16, 11), circle(25, 24, 3.5), *ticks], "cream", bevel=1.2)


def falling(name, what, color="olive"):
    @picture(f"gui/battle/action-{name}", 170, 214)
    def paint(a):
        x, y = action_face(a, color)
        put_thing(a, what, x, y - 4, 126)


falling("paratrooper", "paratrooper", "blue")
falling("tank-desant", "tankdrop", "blue")


@picture("gui/battle/action-airattack", 243, 158)
def airattack(a):
    x, y = action_face(a, "blue")
    put_thing(a, "plane", x, y - 4, 150)


@picture("gui/battle/action-cancel", 99, 102)
def action_cancel(a):
    cross(a, 49.5, 50, 92, "red", line_=2.6)


@picture("gui/battle/fire", 131, 88)
def fire(a):
    rng = np.random.default_rng(5)
    for color, size in (((214, 60, 14), 1.0), ((255, 140, 26), 0.8), ((255, 214, 92), 0.58), ((255, 250, 222), 0.34)):
        tongues = []
        for i in range(7):
            t = math.radians(-27 + i * 9 + rng.normal() * 2)
            r = (118 if i == 3 else 58 + 30 * rng.random()) * size
            wide = 11 * size
            nx, ny = -math.sin(t) * wide, math.cos(t) * wide
            x, y = 8, 44
            tongues.append(curve((x, y), (x + 0.35 * r * math.cos(t) + nx, y + 0.35 * r * math.sin(t) + ny,
                                          x + 0.7 * r * math.cos(t) + nx * 0.8, y + 0.7 * r * math.sin(t) + ny * 0.8,
                                          x + r * math.cos(t), y + r * math.sin(t)),
                                 (x + 0.7 * r * math.cos(t) - nx * 0.8, y + 0.7 * r * math.sin(t) - ny * 0.8,
                                  x + 0.35 * r * math.cos(t) - nx, y + 0.35 * r * math.sin(t) - ny, x, y)))
        a.lay(color, a.blur(a.mask(*tongues, circle(22, 44, 15 * size)), 1.5 if size < 1 else 2.5))


POSITIONS = {1: [(0, 0), (1, 0), (-1, 0), (0, 1), (0, -1)], 2: [(0, 0), (0.5, 0), (-0.5, 0), (0, 0.5), (0, -0.5)],
             3: [(0, -1), (0.36, -0.2), (-0.36, 0.2), (0.9, 0.3), (-0.3, 0.9)]}
for n, places in POSITIONS.items():
    @picture(f"gui/battle/pos{n}", 172, 102)
    def _(a, places=places):
        a.plate(cut(4, 3, 164, 88, 22), "steel-dark", bevel=4, lip=5, shadow=(0, 3, 3, 0.6), outline=1.3)
        a.plate(cut(9, 8, 154, 78, 19), "brass", bevel=1.6, outline=0.9)
        a.plate(cut(11.5, 10.5, 149, 73, 18), "olive", bevel=4, outline=1.2, wear=0.25)
        a.sunk(poly([(86, 16), (152, 47), (86, 78), (20, 47)]), alpha=0.55, depth=3)
        for x, y in sorted(places, key=lambda p: p[0] + p[1]):
            px, py = 86 + (x - y) * 25, 46 + (x + y) * 12.5
            put_thing(a, "sol", px, py - 2, 27, shadow=(0, 2, 1.5, 0.6))


@picture("gui/battle/help-btn", 160, 160)
def help_btn(a):
    """Calls the reinforcements."""
    a.plate(circle(80, 78, 74), "steel-dark", bevel=4, lip=5, shadow=(0, 3, 3, 0.6), outline=1.4)
    a.plate(circle(80, 78, 68), "gold", bevel=2.4, outline=1)
    m = a.plate(circle(80, 78, 64), "green", bevel=6, outline=1.3, gloss=0.3)
    a.add((255, 240, 170), a.blur(a.mask(circle(80, 70, 34)), 12) * m * 0.4)
    put_thing(a, "sol", 74, 72, 108)
    round_button(a, "orange", 124, 124, 27)
    plus(a, 124, 123.5, 30)


@picture("gui/battle/top-text-bg", 479, 122)
def top_text(a):
    shape = poly([(4, -20), (475, -20), (440, 92), (418, 108), (61, 108), (39, 92)])
    a.plate(shape, "steel-dark", bevel=4, lip=5, shadow=(0, 3, 4, 0.55), outline=1.4)
    a.plate(poly([(13, -20), (466, -20), (434, 87), (414, 102), (65, 102), (45, 87)]), "brass", bevel=1.5, outline=0.8)
    a.plate(poly([(16, -20), (463, -20), (432, 86), (413, 99.5), (66, 99.5), (47, 86)]), "olive-dark", bevel=3.5,
            outline=1.2, wear=0.3)
    a.sunk(poly([(40, 6), (439, 6), (420, 82), (408, 90), (71, 90), (59, 82)]), alpha=0.5, depth=4)


@picture("gui/battle/timer-icon", 33, 33, density=3)
def timer_icon(a):
    a.plate(circle(16.5, 16.2, 15), "gold", bevel=2.4, outline=0.9)
    a.plate(circle(16.5, 16.2, 11.6), "white", bevel=0, outline=0.7)
    for i in range(12):
        a.lay((60, 50, 36), a.mask(moved(rrect(-0.5, -10.8, 1.1, 2.4, 0.4), 16.5, 16.2, 1, i * 30)) * 0.9)


@picture("gui/battle/timer-arrow", 14, 14, density=4)
def timer_arrow(a):
    a.lay((140, 24, 16), a.mask(poly([(6.1, 7.4), (6.6, 0.6), (7.4, 0.6), (7.9, 7.4)]), circle(7, 7, 1.7)))


def hud_small(path, sign):
    @picture(path, 94, 96)
    def paint(a):
        round_button(a, "olive", 47, 45, 42, "steel-dark", 5)
        sign(a)


hud_small("gui/battle/pause-btn1", lambda a: a.emblem([rrect(30, 27, 13, 36, 3), rrect(51, 27, 13, 36, 3)], "cream", 3))
hud_small("gui/battle/pause-btn2", lambda a: a.emblem(poly([(35, 24), (70, 45), (35, 66)]), "orange", 4, gloss=0.3))


@picture("gui/missions/back-btn", 112, 114)
def back(a):
    round_button(a, "red", 56, 54, 50, "steel-dark", 6)
    a.emblem([curve((28, 53), (51, 30), (51, 43), (76, 43, 84, 55, 82, 76), (74, 66, 66, 64, 51, 64), (51, 76))],
             "cream", bevel=4, line_=2.4)


@picture("gui/battle/point", 33, 27)
def point(a):
    a.plate(ellipse(16.5, 13.5, 15, 11), "orange", bevel=3, outline=1.2, shadow=(0, 1.5, 1, 0.5))
    a.sunk(ellipse(16.5, 13.2, 7, 5), alpha=0.8, depth=1)


@picture("gui/battle/unit-mark", 17, 11, density=4)
def unit_mark(a):
    a.lay((20, 50, 12), a.mask(ellipse(8.5, 5.5, 8.2, 5.2)) * 0.8)
    a.lay((140, 230, 70), a.mask(ellipse(8.5, 5.5, 7, 4.2)))
    a.lay((250, 255, 210), a.mask(ellipse(8.5, 5.0, 3, 1.7)))


@picture("gui/battle/pin-green", 52, 55)
def own_pin(a):
    tip = curve((10, 30), (16, 44, 24, 46, 26, 53), (28, 46, 36, 44, 42, 30))
    a.plate(a.mask(circle(26, 23, 20), tip), "green", bevel=3.4, outline=1.4, shadow=(0, 1.5, 1, 0.5), gloss=0.3)
    a.emblem(star(26, 23.6, 13), "cream", line_=0, shadow=(0, 1, 0.6, 0.5), bevel=2)


@picture("gui/battle/pin-red", 52, 55)  # another shape, too: not everybody can tell red from green
def enemy_pin(a):
    a.plate(poly([(26, 1), (51, 27), (26, 53), (1, 27)]), "red", bevel=3.4, outline=1.4, shadow=(0, 1.5, 1, 0.5), gloss=0.3)


for text in ("x1.5", "x2"):
    @picture(f"gui/battle/{text}", 44, 24, density=3)
    def _(a, text=text):
        a.plate(rrect(1, 1, 42, 21, 6), "red", bevel=2, outline=1)
        a.text(text, 22, 11.5, 17, (255, 240, 190), anchor="mm")


@picture("gui/battle/prem-slot", 99, 73)
def prem_slot(a):
    put_thing(a, "premium", 49, 36, 70)


# ---- group buttons and the distribution of the army

def group_frame(a, color, trim):
    a.plate(cut(3, 2, 111, 109, 18), "steel-dark", bevel=3.5, lip=5, shadow=(0, 2, 2, 0.55), outline=1.3)
    a.plate(cut(7, 6, 103, 101, 16), trim, bevel=1.8, outline=0.9)
    m = a.plate(cut(10, 9, 97, 95, 14.5), color, bevel=4, outline=1.2, wear=0.2)
    a.add((255, 232, 170), a.blur(a.mask(circle(58, 50, 24)), 11) * m * 0.4)


@picture("gui/distribution/btn-def", 117, 119)
def group_def(a):
    group_frame(a, "olive", "steel")


@picture("gui/distribution/btn-selected", 117, 119)
def group_sel(a):
    group_frame(a, "orange", "gold")


@picture("gui/distribution/btn-new", 117, 119)
def group_add(a):
    group_frame(a, "olive-dark", "steel")
    plus(a, 58, 55, 52, "green")


for state, color in (("def", "olive"), ("sel", "red")):
    @picture(f"gui/distribution/eraser-{state}", 108, 110)
    def _(a, color=color):
        round_button(a, color, 54, 52, 48, "steel-dark", 5)
        a.emblem([moved(rrect(-27, -13, 54, 26, 5), 54, 51, 1, -38)], "cream", bevel=3)
        a.lay((184, 52, 40), a.mask(moved(rrect(-26, -12, 22, 24, 4), 54, 51, 1, -38)) * 0.9)


@picture("gui/distribution/status-bg", 178, 66)
def status(a):
    plaque(a, field_=False, rivets=False)
    a.sunk(cut(60, 12, 106, 36, 5), alpha=0.75, depth=3)


@picture("gui/distribution/status-bg-red", 178, 66)
def status_red(a):
    plaque(a, material="red", field_=False, rivets=False)
    a.sunk(cut(60, 12, 106, 36, 5), alpha=0.75, depth=3)


for name, what, look in (("infantry", "sol", ""), ("artillery", "Thing_cannon(0)", ""),
                         ("vehicles", "tank", "#declare Turn = -20;"), ("aircraft", "plane", "")):
    @picture(f"gui/distribution/icon-{name}", 58, 52)
    def _(a, what=what, look=look):
        put_thing(a, what, 29, 25, 56, look=look, shadow=(0, 1.5, 1.2, 0.5))


@picture("gui/distribution/army-bg", 1000, 168, density=1.5)
def army_bg(a):
    a.plate(cut(3, 4, 994, 190, 20, "1100"), "steel-dark", bevel=4, outline=1.4, shadow=SOFT)
    a.plate(cut(9, 10, 982, 190, 17, "1100"), "brass", bevel=1.5, outline=0.8)
    a.plate(cut(12, 13, 976, 190, 16, "1100"), "olive-dark", bevel=4, outline=1.2, wear=0.3)
    a.sunk(rrect(22, 42, 956, 140, 8), alpha=0.5, depth=5)


for state, color in (("def", "olive"), ("sel", "orange")):
    @picture(f"gui/distribution/card-{state}", 112, 118)
    def _(a, color=color):
        plaque(a, material=color, rivets=False)


@picture("gui/distribution/card-base-army", 190, 118)
def base_army(a):
    plaque(a, material="blue", rivets=False)
