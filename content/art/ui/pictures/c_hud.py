"""Controls of the home base."""
import numpy as np

from kit import (arrow, button, check, chevron, circle, cross, curve, cut, ellipse, gear, medallion, plus, poly,
                 put_thing, ribbon, round_button, rrect, tile_button)
from registry import existing, picture, thing


def bar(name, what):
    @picture(f"basescene/{name}-blk", 235, 108)
    def paint(a):
        # The amount stands in the dark field, 7 above the middle.
        a.plate(cut(42, 17, 188, 62, 12, "0111"), "steel-dark", bevel=3, lip=4, shadow=(0, 2, 2, 0.5))
        a.plate(cut(44, 20, 183, 56, 10, "0111"), "brass", bevel=1.2, outline=0.7, light=0.3)
        a.plate(cut(44, 22, 181, 52, 9, "0111"), "olive", bevel=2.6, wear=0.25)
        a.sunk(cut(54, 28, 164, 40, 6, "0110"), color=(22, 23, 14), alpha=0.8, depth=3)
        medallion(a, 41, 48, 38)
        put_thing(a, what, 41, 47, 68)


for name, what in (("money", "money"), ("iron", "metal"), ("humans", "sol"), ("medals", "medals")):
    bar(name, what)


@picture("basescene/add", 59, 61)
def add(a):
    round_button(a, "green", 29.5, 28, 25)
    plus(a, 29.5, 27.5, 27)


def pin(name, w, h, color):
    @picture(f"basescene/{name}", w, h)
    def paint(a):
        # A round sign on a point; the point is the anchor.
        r = w / 2 - 4
        cx, cy = w / 2, r + 3
        tip = curve((cx - r * 0.80, cy + r * 0.56), (cx - r * 0.3, cy + r * 1.0, cx - 6, h - 16, cx, h - 3),
                    (cx + 6, h - 16, cx + r * 0.3, cy + r * 1.0, cx + r * 0.80, cy + r * 0.56))
        m = a.mask(circle(cx, cy, r), tip)
        a.plate(m, color, bevel=4, outline=1.4, shadow=(0, 2, 1.5, 0.4), gloss=0.2)
        a.plate(circle(cx, cy, r - 6.5), "brass", bevel=1.4, outline=0.8)
        a.plate(circle(cx, cy, r - 8.5), "canvas-light", bevel=0, outline=1)
        inside = a.mask(circle(cx, cy, r - 8.5))
        a.shade(a.blur(1 - inside, 4) * inside * 0.7)
        a.add((255, 232, 170), a.blur(a.mask(circle(cx, cy - 4, r * 0.4)), 7) * inside * 0.4)


pin("res-money", 97, 108, "green")
pin("res-metal", 113, 133, "blue")
pin("res-sol", 97, 108, "orange")
pin("res-tech", 97, 108, "red")


@picture("basescene/pin-shadow", 80, 29)
def pin_shadow(a):
    a.lay((0, 0, 0), a.blur(a.mask(ellipse(40, 14.5, 28, 8)), 3) * 0.55)


def tool(path, what, w=128, h=132, size=92, dy=-4, color="olive", label=False, look=""):
    """A square button with a thing on it; `label`: room for a word below."""
    @picture(path, w, h)
    def paint(a):
        tile_button(a, color)
        if label:
            a.sunk(rrect(13, h - 46, w - 26, 27, 5), alpha=0.72, depth=2.5)
        if what:
            put_thing(a, what, w / 2, h / 2 + dy, size, look=look)


tool("basescene/build-btn", "tools", size=94)
tool("basescene/commanders-btn", "cap", 190, 118, 92, -14, label=True)
tool("basescene/netplay-btn", "globe", 172, 142, 92, -16, label=True)
tool("basescene/army-btn", None, 172, 142, label=True)
tool("basescene/mega-task-btn", None, 128, 132)
tool("basescene/units-shop-btn", "cart", 150, 138, 96, -16, "green", True)
tool("basescene/units-shop-btn-red", "cart", 150, 138, 88, -18, "red", True)
tool("basescene/clans-btn", "shield", 132, 128, 94, -4)
tool("basescene/daily-award-btn", "gift", 132, 134, 96, -6)
tool("basescene/daily-award-btn-bw", "clock", 132, 134, 84, -6, "grey")


@picture("basescene/settings-btn", 88, 92)
def settings(a):
    tile_button(a, k=11)
    a.emblem(gear(44, 42, 25), "silver", bevel=4)


@picture("basescene/vk-btn", 88, 92)
def vk(a):
    # Two people: the page of the players' group.
    tile_button(a, "blue", k=11)
    people(a, 44, 42, 1)


@picture("basescene/fb-btn", 88, 92)
def fb(a):
    tile_button(a, "blue", k=11)
    a.emblem(curve((20, 26), (68, 26), (68, 54), (46, 54), (34, 66), (35, 54), (20, 54)), "cream", bevel=2)
    for i in range(3):
        a.lay((36, 66, 100), a.mask(circle(33 + i * 11, 40, 3.4)))


def people(a, x, y, s):
    for dx, dy, q in ((-10, -2, 0.86), (10, -2, 0.86), (0, 2, 1.06)):
        a.emblem([circle(x + dx * s, y + (dy - 9) * s, 7.4 * q * s),
                  curve((x + (dx - 12 * q) * s, y + (dy + 16) * s),
                        (x + (dx - 12 * q) * s, y + (dy - 3) * s, x + (dx + 12 * q) * s, y + (dy - 3) * s,
                         x + (dx + 12 * q) * s, y + (dy + 16) * s))], "cream", bevel=2, line_=1.4, shadow=None)


for army in (1, 2, 3):  # one for each edition
    @picture(f"basescene/battle-btn{army}", 224, 198)
    def _(a, army=army):
        """The largest button of the base: a tank bursting through its frame."""
        a.plate(cut(4, 34, 214, 150, 24), "steel-dark", bevel=4, lip=6, shadow=(0, 3, 3, 0.6), outline=1.5)
        a.plate(cut(9, 39, 204, 138, 21), "gold", bevel=2, outline=1)
        m = a.plate(cut(13, 43, 196, 130, 19), "orange", bevel=5, outline=1.4)
        a.add((255, 240, 170), a.blur(a.mask(ellipse(111, 92, 62, 30)), 16) * m * 0.5)
        put_thing(a, "tank", 112, 82, 196, look=f"#declare Turn = -32; #declare Army = {army};")
        a.plate(cut(16, 132, 190, 42, 10), "steel-dark", bevel=2, outline=1)
        a.sunk(cut(19, 135, 184, 36, 8), alpha=0.7)


@picture("basescene/battle-panel", 420, 110)
def battle_panel(a):
    a.plate(cut(-20, 4, 434, 96, 16), "steel-dark", bevel=3, lip=4, shadow=(0, 2, 2, 0.5))
    a.plate(cut(-20, 8, 430, 88, 14), "brass", bevel=1.4, outline=0.7)
    a.plate(cut(-20, 10.5, 427, 83, 13), "olive", bevel=3, wear=0.3)
    # One large button, blue as the ready army that it buys.
    button(a, "blue", 8, 14, 364, 82)
    a.sunk(rrect(302, 25, 58, 52, 8), alpha=0.5)


@picture("basescene/battle-panel-open", 62, 64)
def panel_open(a):
    round_button(a, "orange", 31, 30, 28)
    a.emblem(chevron(33, 30, 30), "cream")


@picture("basescene/battle-panel-close", 46, 48)
def panel_close(a):
    round_button(a, "red", 23, 22, 20)
    cross(a, 23, 21.5, 23, line_=1.3)


@picture("basescene/mega-task-corner", 66, 34)
def corner(a):
    ribbon(a, 0, 2, 66, 32, tail=6)


@picture("basescene/extend-btn", 160, 176)
def extend(a):
    """A signpost on the land: more ground to buy."""
    a.plate(rrect(72, 90, 14, 78, 3), "leather", bevel=3, shadow=(3, 2, 2, 0.5))
    a.plate(cut(4, 6, 150, 104, 14), "steel-dark", bevel=3, lip=4, shadow=(0, 3, 3, 0.5))
    a.plate(cut(8, 10, 142, 94, 12), "olive", bevel=3.4, wear=0.35)
    a.sunk(rrect(17, 18, 124, 36, 6), alpha=0.5)
    a.sunk(rrect(17, 60, 124, 36, 6), alpha=0.65)
    a.emblem(arrow(138, 26, 44), "orange", line_=1.6)


for color in ("green", "red"):
    @picture(f"basescene/clans-timer-{color}", 148, 46)
    def _(a, color=color):
        button(a, color, r=8)

    @picture(f"basescene/timer-{color}", 132, 44)
    def _(a, color=color):
        a.plate(rrect(1, 1, 130, 39, 9), "steel-dark", bevel=2.4, lip=2, shadow=(0, 1.5, 1.5, 0.5))
        a.plate(rrect(5, 4.5, 122, 31, 6), color, bevel=2.4, outline=1)
        a.sunk(rrect(10, 8, 112, 24, 4), alpha=0.5)


@picture("basescene/champion-icon", 70, 72)
def champion(a):
    medallion(a, 35, 34, 32)
    put_thing(a, "sol", 35, 34, 54)


@picture("basescene/upgrade-timer-bg", 170, 62)
def upgrade_timer(a):
    a.plate(cut(2, 2, 166, 50, 10), "steel-dark", bevel=2.6, lip=3, shadow=(0, 2, 2, 0.5))
    a.plate(cut(6, 6, 158, 42, 8), "olive", bevel=2.4, wear=0.2)
    a.sunk(rrect(48, 11, 108, 32, 5), alpha=0.75)
    put_thing(a, "clock", 27, 27, 42, shadow=None)


@picture("basescene/build-speedup-btn", 132, 66)
def speedup(a):
    button(a, "orange")


@picture("basescene/build-speedup-icon", 52, 50)
def speedup_icon(a):
    put_thing(a, "horn", 26, 25, 50, shadow=(0, 1, 1, 0.5))


@picture("basescene/destroy-zone", 340, 117)
def destroy(a):
    a.plate(cut(4, -30, 332, 136, 26), "steel-dark", bevel=4, lip=5, shadow=(0, 3, 3, 0.6))
    a.plate(cut(9, -30, 322, 130, 23), "red", bevel=4, wear=0.3)
    stripes = [poly([(x, -4), (x + 18, -4), (x - 12, 18), (x - 30, 18)]) for x in range(20, 370, 36)]
    a.lay((24, 22, 16), a.mask(*stripes) * a.mask(cut(12, -30, 316, 44, 2)) * 0.75)
    a.emblem([rrect(138, 46, 64, 9, 3), rrect(158, 38, 24, 9, 3), poly([(144, 59), (196, 59), (190, 97), (150, 97)])],
             "cream", bevel=2.4)
    for x in (156, 168, 180):
        a.lay((120, 30, 22), a.mask(rrect(x, 65, 4.4, 26, 2)) * 0.8)


@picture("basescene/destroy-cancel", 180, 79)
def destroy_cancel(a):
    button(a, "grey")
    cross(a, 90, 34, 40)


@picture("basescene/destroy-confirm", 180, 79)
def destroy_confirm(a):
    button(a, "green")
    check(a, 71, 15, 38, "cream")


# ---- shared pieces of the base windows

@picture("gui/basescene/count", 45, 48)
def count(a):
    round_button(a, "red", 22.5, 21.5, 20, "brass", 2)


@picture("gui/basescene/upgrade-arrow", 43, 43)
def up(a):
    a.emblem(arrow(21.5, 21, 36, -90), "green", bevel=3, gloss=0.4)


@picture("gui/basescene/info-icon", 30, 31)
def info(a):
    round_button(a, "blue", 15, 14.5, 13, "silver", 1)
    a.emblem([rrect(12.7, 12.6, 4.8, 9, 1.6), circle(15.1, 8.4, 2.6)], "white", line_=0, shadow=None, bevel=0.4)


@picture("gui/nii/info-icon-big", 60, 62)
def info_big(a):
    round_button(a, "blue", 30, 29, 26, "silver", 2)
    a.emblem([rrect(25.5, 25, 9.4, 18, 3), circle(30.2, 16.8, 5)], "white", line_=0, shadow=None, bevel=0.8)


@picture("gui/basescene/clock-icon-blue", 22, 22, density=3)
def clock_blue(a):
    a.plate(circle(11, 11, 10), "blue", bevel=1.6, outline=0.8)
    a.plate(circle(11, 11, 7.4), "white", bevel=0, outline=0.6)
    a.lay((30, 40, 60), a.mask(rrect(10.2, 5.6, 1.7, 6.4, 0.8), rrect(10.2, 10.3, 5, 1.7, 0.8)))


@picture("gui/basescene/upgrade-btn", 240, 79)
def upgrade(a):
    button(a, "green")


@picture("gui/basescene/cancel-btn", 240, 79)
def cancel(a):
    button(a, "red")


def icon(path, what, w, h, look="", size=None):
    @picture(path, w, h)
    def paint(a):
        put_thing(a, what, w / 2, h / 2 - 1, size or max(w, h), shadow=(0, 2, 1.6, 0.5), look=look)


for path, what, w, h in (("icon-money", "money", 75, 79), ("icon-metal", "metal", 75, 84), ("icon-sol", "sol", 75, 84),
                         ("icon-medals", "medals", 104, 100), ("icon-boost", "horn", 75, 79),
                         ("icon-gold", "gold", 75, 79)):
    @picture(f"gui/hq/{path}", w, h)
    def _(a, what=what, w=w, h=h):
        image = thing(what)
        fit = min((w - 4) / image.width, (h - 5) / image.height)
        put_thing(a, what, w / 2, h / 2 - 0.8, max(image.width, image.height) * fit, shadow=(0, 1.4, 1.2, 0.5))


# What a headquarters allows: the highest level, buildings of one kind, upgrades at a time, extensions of the base.
@picture("gui/hq/icon-1", 64, 64)
def limit_level(a):
    house(a, 28, 34, 54)
    a.emblem(arrow(48, 24, 34, -90), "green", bevel=3, gloss=0.4, line_=1.5)


@picture("gui/hq/icon-2", 64, 64)
def limit_copies(a):
    for x, y in ((23, 21), (42, 30), (24, 43)):
        house(a, x, y, 40)


@picture("gui/hq/icon-3", 64, 64)
def limit_upgrades(a):
    put_thing(a, "tools", 27, 29, 50, shadow=(0, 1.4, 1.2, 0.5))
    put_thing(a, "clock", 46, 44, 34, shadow=(0, 1.4, 1.2, 0.5))


@picture("gui/hq/icon-4", 64, 64)
def limit_land(a):
    put_thing(a, "map", 31, 33, 56, shadow=(0, 1.4, 1.2, 0.5))
    a.emblem(arrow(48, 46, 28), "orange", bevel=2.4, line_=1.4)


def house(a, x, y, size):
    image = existing("buildings-upg-screen/hqus1.png")
    if image:
        a.put(image.crop(image.getbbox()), x, y, size, size, shadow=(0, 1, 1, 0.5))
    else:
        put_thing(a, "crate", x, y, size)


@picture("gui/hq/avatar", 150, 152)
def avatar(a):
    medallion(a, 75, 74, 71)


@picture("gui/hq/avatar-mask", 121, 121)
def mask_(a):
    # White disc on black: what lies under the black is cut away.
    a.lay((0, 0, 0), np.ones(a.shape, np.float32))
    a.lay((255, 255, 255), a.mask(circle(60.5, 60.5, 58)))


@picture("gui/hq/btn-get-icon", 52, 50)
def get_icon(a):
    check(a, 6, 5, 40, "cream")


@picture("gui/force/excl-icon", 43, 43)
def excl(a):
    round_button(a, "red", 21.5, 20, 18, "white", 2)
    a.emblem([rrect(18.5, 9, 6, 13, 2.5), circle(21.5, 27.5, 3.4)], "white", line_=0, shadow=None, bevel=0.6)
