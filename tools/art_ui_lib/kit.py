"""Parts that many interface pictures share: buttons, frames, medallions, fields. One look for the whole game."""
import math

import numpy as np
from PIL import Image
from scipy import ndimage

from paint import circle, curve, cut, ellipse, gear, line, moved, poly, ring, rrect, star  # noqa: F401
from registry import thing  # noqa: F401

SOFT = (0, 3, 3, 0.5)


def light_from_above(art, mask, strength=0.12):
    """A warm sheen over the upper part of a large plate."""
    t = np.linspace(1, 0, art.shape[0], dtype=np.float32)[:, None] ** 2
    art.add((255, 226, 160), mask * t * strength)


def button(art, color="green", x=0, y=0, w=None, h=None, r=11):
    """A push button in a steel rim, thick below, with room for its shadow."""
    w, h = w or art.w, h or art.h
    art.plate(rrect(x + 2, y + 1.5, w - 4, h - 9, r + 3), "steel-dark", bevel=2.5, lip=4, shadow=(0, 2, 1.6, 0.55),
              outline=1)
    face = rrect(x + 6, y + 5, w - 12, h - 17, r)
    art.plate(face, color, bevel=3.2, light=0.55, outline=1.1, gloss=0.42)
    art.add((255, 255, 220), art.blur(art.mask(rrect(x + 14, y + 7.5, w - 28, 2.2, 1)), 0.5) * 0.42)


def tile_button(art, color="olive", x=0, y=0, w=None, h=None, k=14, rim="brass", lip=5):
    """The square button of the HUD: a worn plate with cut corners in a thin bright rim."""
    w, h = w or art.w, h or art.h
    art.plate(cut(x + 3, y + 2, w - 6, h - 10, k), "steel-dark", bevel=3, lip=lip, shadow=(0, 2, 2, 0.55), outline=1.2)
    art.plate(cut(x + 6, y + 5, w - 12, h - 16, k - 2), rim, bevel=1.6, outline=0.8, light=0.4)
    face = cut(x + 8.5, y + 7.5, w - 17, h - 21, k - 3.5)
    art.plate(face, color, bevel=3.2, outline=1.1, wear=0.25, light=0.5)
    m = art.mask(face)
    glow = art.mask(ellipse(x + w / 2, y + h * 0.42, w * 0.40, h * 0.36))
    art.add((255, 232, 170), art.blur(glow, 12) * m * 0.30)
    return m


def round_button(art, color, x, y, r, rim="steel-dark", lip=4):
    art.plate(circle(x, y, r), rim, bevel=2.6, lip=lip, shadow=(0, 2, 1.6, 0.55), outline=1)
    art.plate(circle(x, y, r - 4), color, bevel=3.4, outline=1.1, gloss=0.4)


def medallion(art, x, y, r, rim="brass", ground="canvas-light"):
    art.plate(circle(x, y, r), rim, bevel=r * 0.14, outline=1.1, shadow=(0, 2, 2, 0.5))
    art.plate(circle(x, y, r * 0.86), ground, bevel=0.5, outline=1, light=0.2)
    m = art.mask(circle(x, y, r * 0.86))
    art.shade(art.blur(1 - m, r * 0.10) * m * 0.75)
    art.add((255, 232, 170), art.blur(art.mask(circle(x, y - r * 0.1, r * 0.45)), r * 0.18) * m * 0.28)


def frame(art, header=84, x=0, y=0, w=None, h=None, material="olive-dark", trim="brass", k=20, ground="canvas",
          ribbon=None):
    """A window: heavy plate with cut corners, a band for the title, a field for the content."""
    w, h = w or art.w, h or art.h
    art.plate(cut(x + 3, y + 2, w - 6, h - 9, k), "steel-dark", bevel=5, lip=4, shadow=(0, 2, 2, 0.6), outline=1.5,
              light=0.5)
    art.plate(cut(x + 8, y + 7, w - 16, h - 19, k - 3), trim, bevel=1.5, outline=0.8, light=0.35)
    body = cut(x + 10.5, y + 9.5, w - 21, h - 24, k - 4)
    m = art.plate(body, material, bevel=4, outline=1.2, wear=0.3, light=0.45)
    # title band
    band = poly([(x + w * 0.14, y + 13), (x + w * 0.86, y + 13), (x + w * 0.86 - 26, y + header - 6),
                 (x + w * 0.14 + 26, y + header - 6)])
    if ribbon:
        art.plate(band, ribbon, bevel=3, outline=1.2, shadow=(0, 2, 2, 0.5), gloss=0.2)
    else:
        art.sunk(band, color=(25, 26, 17), alpha=0.62, depth=4)
        for side in (-1, 1):
            cx = x + w / 2 + side * (w * 0.36 + (14 if w > 700 else -12))  # free of the cross in the corner
            if w > 600:
                art.emblem(star(cx, y + header / 2 + 2, 13), "brass", line_=1, bevel=4, shadow=(0, 1.5, 1, 0.5))
    light_from_above(art, m, 0.10)
    q = k * 0.62 + 12
    art.rivets([(x + q + 4, y + q + 2), (x + w - q - 4, y + q + 2), (x + q + 4, y + h - q - 9),
                (x + w - q - 4, y + h - q - 9)], 4)
    return m


def field(art, x, y, w, h, r=8, ground="canvas", alpha=1.0, rim="brass"):
    """The inner ground of a window."""
    art.plate(rrect(x, y, w, h, r), "steel-dark", bevel=1.6, outline=0.8, light=0.4)
    art.plate(rrect(x + 2.5, y + 2.5, w - 5, h - 5, r - 2), ground, bevel=0, outline=1.2)
    m = art.mask(rrect(x + 2.5, y + 2.5, w - 5, h - 5, r - 2))
    art.shade(art.blur(1 - m, 9) * m * 0.75)
    art.shade(art.blur(1 - m, 2) * m * 0.4)
    return m


def plaque(art, x=0, y=0, w=None, h=None, material="olive", r=9, rivets=True, field_=True, lip=3):
    """A row or card: a small plate with a pressed middle."""
    w, h = w or art.w, h or art.h
    art.plate(rrect(x + 2, y + 1.5, w - 4, h - 7, r), material, bevel=2.6, lip=lip, shadow=(0, 1.5, 1.5, 0.5), wear=0.2)
    if field_:
        art.sunk(rrect(x + 9, y + 8, w - 18, h - 20, r - 4), alpha=0.42, depth=3)
    if rivets and w > 90:
        q = 7.5
        for px in (x + q, x + w - q):
            for py in (y + q - 0.5, y + h - q - 5.5):
                art.rivet(px, py, 1.9)


def check(art, x, y, s, material="green"):
    """Check mark inside a square of side s."""
    path = poly([(x + s * a, y + s * b) for a, b in
                 ((0.08, 0.52), (0.24, 0.36), (0.42, 0.55), (0.78, 0.12), (0.94, 0.27), (0.43, 0.88))])
    art.emblem(path, material, bevel=s * 0.07, line_=max(1.4, s * 0.04))


def cross(art, x, y, s, material="cream", thick=0.22, line_=1.8):
    a = s / 2
    arm = lambda t: moved(rrect(-a, -s * thick / 2, s, s * thick, s * thick * 0.3), x, y, 1, t)  # noqa: E731
    art.emblem([arm(45), arm(-45)], material, bevel=s * 0.05, line_=line_)


def plus(art, x, y, s, material="cream", thick=0.3, line_=1.8):
    a = s / 2
    arm = lambda t: moved(rrect(-a, -s * thick / 2, s, s * thick, s * thick * 0.25), x, y, 1, t)  # noqa: E731
    art.emblem([arm(0), arm(90)], material, bevel=s * 0.06, line_=line_)


def arrow(x, y, s, turn=0.0):
    """A fat arrow head with a short shaft, pointing right, s long."""
    pts = [(-0.5, -0.17), (0.02, -0.17), (0.02, -0.44), (0.5, 0), (0.02, 0.44), (0.02, 0.17), (-0.5, 0.17)]
    return moved(poly([(a * s, b * s) for a, b in pts]), x, y, 1, turn)


def chevron(x, y, s, turn=0.0):
    pts = [(-0.28, -0.5), (0.02, -0.5), (0.4, 0), (0.02, 0.5), (-0.28, 0.5), (0.1, 0)]
    return moved(poly([(a * s, b * s) for a, b in pts]), x, y, 1, turn)


def ribbon(art, x, y, w, h, material="red", tail=14):
    """A cloth band with folded ends, for short words."""
    for side in (0, 1):
        sx = x if side == 0 else x + w
        d = 1 if side == 0 else -1
        art.plate(poly([(sx, y + h * 0.22), (sx + d * tail * 1.6, y + h * 0.22), (sx + d * tail * 1.6, y + h * 1.0),
                        (sx, y + h * 1.0), (sx + d * tail * 0.6, y + h * 0.6)]), material, bevel=1.5, outline=1,
                  shadow=(0, 1, 1, 0.4))
        art.shade(art.mask(poly([(sx, y + h * 0.22), (sx + d * tail * 1.6, y + h * 0.22), (sx + d * tail * 1.6, y + h),
                                 (sx, y + h), (sx + d * tail * 0.6, y + h * 0.6)])) * 0.35)
    art.plate(rrect(x + tail, y, w - 2 * tail, h * 0.8, 2), material, bevel=2, outline=1.1, shadow=(0, 1.5, 1.2, 0.45),
              gloss=0.25)


def laurel(art, x, y, r, material="gold", leaves=8, open_=60):
    """Two laurel branches round a point, open at the top."""
    shapes = []
    leaf = curve((0, 0), (0.25, -0.34, 0.75, -0.30, 1, 0), (0.75, 0.30, 0.25, 0.34, 0, 0))
    reach = 180 - open_ / 2
    for side in (-1, 1):
        for i in range(leaves):
            angle = 8 + i * (reach - 14) / (leaves - 1)
            a = math.radians(90 + side * angle)
            px, py = x + r * math.cos(a), y + r * math.sin(a)
            size = r * (0.46 - 0.016 * i)
            along = math.degrees(a) + side * 90  # the way the branch grows
            for lean in (38, -38):
                shapes.append(moved(leaf, px, py, size, along + lean))
        tip = math.radians(90 + side * reach)
        shapes.append(moved(leaf, x + r * math.cos(tip), y + r * math.sin(tip), r * 0.32,
                            math.degrees(tip) + side * 90))
        shapes.append(line([(x + r * math.cos(math.radians(90 + side * t)), y + r * math.sin(math.radians(90 + side * t)))
                            for t in range(0, int(reach), 5)], r * 0.05))
    art.emblem(shapes, material, bevel=1.6, line_=1.2)


def put_thing(art, name, x, y, size, shadow=(0, 3, 3, 0.55), outline=True, look="", **more):
    """A rendered thing with a thin dark line round it, fitted into a square of `size`."""
    image = thing(name, 512, look)
    if outline:
        image = outlined(image, 1.3 * 512 / (size * art.k) * art.k)
    art.put(image, x, y, size, size, shadow=shadow, **more)


def outlined(image, width, color=(20, 17, 10)):
    pad = int(width * 2) + 2
    big = Image.new("RGBA", (image.width + 2 * pad, image.height + 2 * pad))
    big.paste(image, (pad, pad))
    alpha = np.asarray(big)[..., 3].astype(np.float32) / 255
    far = ndimage.distance_transform_edt(alpha < 0.5)
    edge = np.clip(width + 0.5 - far, 0, 1) * 0.9
    under = np.zeros(alpha.shape + (4,), np.uint8)
    under[..., :3] = color
    under[..., 3] = edge * 255
    base = Image.fromarray(under, "RGBA")
    base.alpha_composite(big)
    return base
