"""Frames and grounds of windows."""
import numpy as np

from kit import cross, field, frame, round_button, star
from paint import tile
from registry import picture


def window(path, w, h, **more):
    @picture(path, w, h, density=1.5 if w * h > 400000 else 2)
    def paint(a):
        frame(a, **more)
    return paint


window("gui/basescene/popup-914x711", 914, 711, header=88)
window("gui/basescene/popup-663x519", 663, 519)
window("gui/popups/popup-small", 570, 469)
window("gui/popups/popups-info", 570, 374)
window("gui/building/building-popup", 910, 650, header=88)


def ground(path, w, h, material="canvas"):
    @picture(path, w, h, density=1.5 if w * h > 400000 else 2)
    def paint(a):
        field(a, 0, 0, w, h, ground=material)


ground("gui/building/popup-bg", 856, 599)
ground("gui/basescene/popup-bg", 614, 304)
ground("gui/popups/popup-small-bg", 522, 252)
ground("gui/popups/popups-info-bottom-bg", 522, 156)
ground("gui/popups/small-popup-bottom-bg1", 532, 114, "olive-dark")
ground("gui/popups/small-popup-bottom-bg2", 532, 114, "olive")


@picture("gui/basescene/close", 79, 80)
def close(a):
    round_button(a, "red", 39.5, 37, 33)
    cross(a, 39.5, 36.5, 38)


@picture("gui/royalbattle/close", 79, 80)
def close_royal(a):
    round_button(a, "red", 39.5, 37, 33, "gold")
    cross(a, 39.5, 36.5, 38)


def special(path, w, h, ribbon, material, trim="gold", ground="canvas", sign=None):
    """Windows of offers and events: the same frame in festive colours, with the field already in it."""
    @picture(path, w, h, density=1.5)
    def paint(a):
        frame(a, material=material, trim=trim, ribbon=ribbon)
        m = field(a, 28, 90, w - 56, h - 126, ground=ground)
        glow = a.blur(a.mask(circle(w / 2, h * 0.42, min(w, h) * 0.24)), 70) * m
        a.add((255, 206, 120), glow * 0.5)
        if sign:
            sign(a, m)


from kit import circle  # noqa: E402


def snow(a, m):
    rng = np.random.default_rng(4)
    for _ in range(90):
        x, y, r = rng.random() * a.w, 92 + rng.random() * (a.h - 130), 1 + 3.4 * rng.random() ** 2
        a.lay((244, 250, 255), a.blur(a.mask(circle(x, y, r)), 0.4) * m * (0.25 + 0.5 * rng.random()))


def laurels(a, m):
    del m
    for x in (58, a.w - 58):
        a.emblem(star(x, 46, 15), "gold", line_=1.2, bevel=4)


special("gui/premium/prem-popup", 917, 507, "red", "leather", sign=laurels)
special("gui/gadgets/gadgets-popup", 910, 501, "blue", "olive-dark")
special("gui/gonka/popup", 912, 504, "orange", "steel-dark")
special("gui/royalbattle/popup", 700, 711, "red", "olive-dark", sign=laurels)
special("gui/store/christmas-popup", 700, 711, "red", "blue", sign=snow)
special("gui/store/spec-popup", 700, 711, "red", "leather", sign=laurels)
special("gui/store/spec-events-popup", 700, 711, "orange", "olive-dark", sign=laurels)
special("gui/clanwar-award/popup", 658, 711, "blue", "steel-dark", sign=laurels)


@picture("popup-bg.jpg", 1663, 768, density=1)
def backdrop(a):
    """What lies behind an open window: dark canvas with a warm middle."""
    yy, xx = np.mgrid[0:a.shape[0], 0:a.shape[1]].astype(np.float32)
    far = np.hypot((xx / a.shape[1] - 0.5) * 1.5, yy / a.shape[0] - 0.45)
    base = np.array([74, 73, 49], np.float32) * np.clip(1.18 - far * 1.1, 0.26, 1.2)[..., None]
    base *= (1 + tile("canvas", a.shape) * 0.13 + tile("paper", a.shape, 3) * 0.12)[..., None]
    a.lay(np.clip(base, 0, 255), np.ones(a.shape, np.float32))
    # A camouflage net of large soft patches.
    patch = np.clip((tile("paint", a.shape, 5) + np.flip(tile("paper", a.shape, 8), 1)) * 0.8, 0, 1)
    a.shade(patch * 0.35)
