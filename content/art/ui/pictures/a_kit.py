"""Pieces that several windows share: gui/kit."""
import math

from kit import (SOFT, arrow, button, check, chevron, circle, cross, cut, laurel, medallion, moved, plaque, plus,
                 poly, put_thing, ribbon, round_button, rrect)
from registry import picture

COLORS = ("green", "orange", "blue", "red", "grey")

for color in COLORS:
    for name, w, h in (("btn", 240, 79), ("btn-small", 180, 60), ("btn-wide", 320, 79)):
        @picture(f"gui/kit/{name}-{color}", w, h)
        def _(a, color=color):
            button(a, color)

    @picture(f"gui/kit/btn-round-{color}", 72, 74)
    def _(a, color=color):
        round_button(a, color, 36, 34, 32)


def tab(a, on):
    a.plate(cut(2, 4 if on else 10, a.w - 4, a.h, 12, "1100"), "steel-dark", bevel=2.5, outline=1.2, shadow=SOFT)
    a.plate(cut(6, 8 if on else 14, a.w - 12, a.h, 9, "1100"), "orange" if on else "olive", bevel=3, outline=1,
            gloss=0.35 if on else 0, wear=0 if on else 0.2)
    if not on:
        a.shade(a.px[..., 3] * 0.28)


for w, name in ((200, "tab"), (150, "tab-small"), (260, "tab-wide")):
    for on in (False, True):
        @picture(f"gui/kit/{name}-{'active' if on else 'def'}", w, 60)
        def _(a, on=on):
            tab(a, on)

for name, w, h in (("row-bg", 800, 90), ("row-bg-small", 500, 70), ("card-bg", 200, 230), ("card-bg-small", 140, 150),
                   ("plate", 300, 110), ("plate-small", 180, 64)):
    for state, material in (("", "olive"), ("-sel", "orange"), ("-bw", "grey"), ("-blue", "blue")):
        @picture(f"gui/kit/{name}{state}", w, h)
        def _(a, material=material):
            plaque(a, material=material)


@picture("gui/kit/field", 400, 200)
def _(a):
    a.sunk(rrect(2, 2, 396, 196, 10), alpha=0.7, depth=5)


@picture("gui/kit/input", 420, 66)
def _(a):
    a.plate(rrect(1, 1, 418, 63, 8), "steel-dark", bevel=2, outline=1)
    a.plate(rrect(5, 5, 410, 54, 5), "paper", bevel=0, outline=1)
    m = a.mask(rrect(5, 5, 410, 54, 5))
    a.shade(a.blur(1 - m, 4) * m * 0.5)


@picture("gui/kit/check", 44, 44)
def _(a):
    check(a, 4, 4, 36)


@picture("gui/kit/check-bg", 48, 48)
def _(a):
    a.plate(rrect(2, 1, 44, 44, 8), "steel-dark", bevel=2.4, outline=1)
    a.sunk(rrect(7, 6, 34, 34, 5), alpha=0.8)


@picture("gui/kit/cross", 44, 44)
def _(a):
    cross(a, 22, 22, 42, "red")


@picture("gui/kit/plus", 44, 44)
def _(a):
    plus(a, 22, 22, 36, "green")


@picture("gui/kit/minus", 44, 44)
def _(a):
    a.emblem(rrect(4, 16, 36, 12, 3), "orange")


for way, turn in (("right", 0), ("down", 90), ("left", 180), ("up", 270)):
    @picture(f"gui/kit/arrow-{way}", 64, 66)
    def _(a, turn=turn):
        round_button(a, "olive", 32, 31, 29)
        a.emblem(chevron(32 + 2 * (turn in (0,)) - 2 * (turn == 180), 31, 32, turn), "cream")

    @picture(f"gui/kit/pointer-{way}", 90, 90)
    def _(a, turn=turn):
        a.emblem(arrow(45, 45, 78, turn), "orange", bevel=4, line_=2.4, gloss=0.4)


@picture("gui/kit/ribbon", 240, 56)
def _(a):
    ribbon(a, 2, 3, 236, 48)


@picture("gui/kit/ribbon-gold", 240, 56)
def _(a):
    ribbon(a, 2, 3, 236, 48, "gold")


@picture("gui/kit/laurels", 260, 220)
def _(a):
    laurel(a, 130, 106, 82)


@picture("gui/kit/glow", 400, 400)
def _(a):
    a.lay((255, 214, 120), a.blur(a.mask(circle(200, 200, 80)), 48) * 0.95)


@picture("gui/kit/rays", 520, 520)
def _(a):
    rays = [poly([(260, 260), (260 + 400 * math.cos(t), 260 + 400 * math.sin(t)),
                  (260 + 400 * math.cos(t + 0.16), 260 + 400 * math.sin(t + 0.16))])
            for t in [i * math.pi / 10 for i in range(20)]]
    a.lay((255, 222, 140), a.blur(a.mask(*rays), 2) * a.blur(a.mask(circle(260, 260, 120)), 52) * 0.9)


@picture("gui/kit/spinner", 72, 72)
def _(a):
    for i in range(12):
        t = i * math.pi / 6
        a.lay((255, 241, 187), a.mask(moved(rrect(16, -3.5, 15, 7, 3.5), 36, 36, 1, i * 30)) * (0.12 + 0.07 * i))
        del t


@picture("gui/kit/lock", 64, 72)
def _(a):
    put_thing(a, "lock", 32, 34, 62)


@picture("gui/kit/round-bg", 100, 102)
def _(a):
    medallion(a, 50, 49, 46)


@picture("gui/kit/excl", 43, 43)
def _(a):
    round_button(a, "red", 21.5, 20, 18, "white", 2)
    a.emblem([rrect(18.5, 9, 6, 13, 2.5), circle(21.5, 27.5, 3.4)], "white", line_=0, shadow=None, bevel=0.6)


for color in ("green", "orange", "blue", "red"):
    @picture(f"gui/kit/bar-{color}", 300, 22)
    def _(a, color=color):
        a.plate(rrect(0, 0, 300, 22, 7), color, bevel=3, outline=0.8, gloss=0.6)


@picture("gui/kit/bar-bg", 312, 34)
def _(a):
    a.plate(rrect(0, 0, 312, 33, 12), "steel-dark", bevel=2.4, outline=1)
    a.sunk(rrect(5, 5, 302, 23, 8), alpha=0.9)


@picture("gui/kit/slider-knob", 56, 60)
def _(a):
    round_button(a, "orange", 28, 27, 25)
    for i in (-1, 0, 1):
        a.lay((40, 24, 10), a.mask(rrect(27 + i * 6, 19, 2.4, 16, 1)) * 0.6)


@picture("gui/kit/divider", 4, 120)
def _(a):
    a.lay((10, 10, 6), a.mask(rrect(0, 4, 2, 112, 1)) * 0.6)
    a.lay((255, 236, 180), a.mask(rrect(2, 4, 1.4, 112, 1)) * 0.25)


@picture("gui/kit/divider-h", 600, 4)
def _(a):
    a.lay((10, 10, 6), a.mask(rrect(4, 0, 592, 2, 1)) * 0.6)
    a.lay((255, 236, 180), a.mask(rrect(4, 2, 592, 1.4, 1)) * 0.25)


@picture("gui/kit/btn-battle", 300, 124)
def _(a):
    a.plate(cut(3, 3, 294, 108, 22), "steel-dark", bevel=4, lip=6, shadow=(0, 3, 3, 0.6), outline=1.5)
    a.plate(cut(9, 9, 282, 96, 18), "gold", bevel=2, outline=1)
    a.plate(cut(13, 13, 274, 88, 16), "orange", bevel=5, outline=1.4, gloss=0.5)
    for x, turn in ((38, 0), (262, 180)):
        a.emblem([chevron(x, 57, 44, turn), chevron(x + (18 if turn == 0 else -18), 57, 30, turn)], "cream", line_=1.2)


@picture("gui/kit/btn-battle-bw", 300, 124)
def _(a):
    a.plate(cut(3, 3, 294, 108, 22), "steel-dark", bevel=4, lip=6, shadow=(0, 3, 3, 0.6), outline=1.5)
    a.plate(cut(9, 9, 282, 96, 18), "silver", bevel=2, outline=1)
    a.plate(cut(13, 13, 274, 88, 16), "grey", bevel=5, outline=1.4, gloss=0.3)
    for x, turn in ((38, 0), (262, 180)):
        a.emblem([chevron(x, 57, 44, turn), chevron(x + (18 if turn == 0 else -18), 57, 30, turn)], "silver", line_=1.2)
