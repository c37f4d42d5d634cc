"""Painter of the interface: shapes become plates of metal, canvas or paper under one warm light from the upper left.

All lengths are logical units; a picture holds PX pixels per unit. A shape is a mask (an array from 0 to 1, made
by the path functions below); `plate` turns it into a solid thing with bevel, wear, outline and shadow.
"""
import functools
import math
import os

import cairo
import numpy as np
from PIL import Image, ImageDraw, ImageFont
from scipy import ndimage

ROOT = os.path.dirname(os.path.dirname(os.path.dirname(os.path.abspath(__file__))))
PX = 2
LIGHT = (-0.5, -0.86)

# Materials: colour at the top, colour at the bottom, texture, strength of the texture.
MATERIALS = {
    "olive": ((111, 117, 74), (76, 82, 50), "paint", 0.16),
    "olive-dark": ((70, 74, 47), (47, 50, 32), "paint", 0.16),
    "steel": ((122, 126, 120), (74, 78, 75), "brushed", 0.13),
    "steel-dark": ((68, 71, 67), (40, 42, 40), "brushed", 0.14),
    "brass": ((246, 208, 124), (164, 112, 44), "brushed", 0.10),
    "silver": ((232, 236, 236), (134, 142, 146), "brushed", 0.08),
    "bronze": ((226, 158, 104), (130, 74, 38), "brushed", 0.10),
    "gold": ((255, 226, 120), (206, 138, 26), "brushed", 0.07),
    "canvas": ((58, 57, 40), (42, 41, 29), "canvas", 0.16),
    "canvas-light": ((92, 90, 62), (72, 70, 48), "canvas", 0.14),
    "leather": ((112, 74, 44), (72, 45, 26), "paper", 0.22),
    "paper": ((236, 220, 182), (208, 186, 142), "paper", 0.13),
    "paper-dark": ((196, 174, 130), (164, 140, 98), "paper", 0.15),
    "green": ((122, 182, 62), (58, 118, 30), "paint", 0.07),
    "orange": ((244, 168, 62), (194, 96, 22), "paint", 0.07),
    "blue": ((92, 150, 192), (38, 84, 128), "paint", 0.07),
    "red": ((214, 78, 52), (142, 30, 22), "paint", 0.07),
    "grey": ((146, 146, 138), (92, 92, 86), "paint", 0.07),
    "dark": ((38, 38, 31), (24, 24, 19), "canvas", 0.12),
    "white": ((255, 252, 240), (226, 218, 196), "paint", 0.03),
    "cream": ((255, 244, 204), (232, 206, 142), "paint", 0.03),
    "black": ((22, 22, 18), (12, 12, 10), "paint", 0.05),
}


@functools.lru_cache(maxsize=None)
def texture(kind):
    """A tile of 1024 pixels, mean 0, about -1 to 1."""
    rng = np.random.default_rng(len(kind) * 7 + ord(kind[0]))

    def noise(sigma):
        field = ndimage.gaussian_filter(rng.standard_normal((1024, 1024)).astype(np.float32), sigma, mode="wrap")
        return field / field.std()

    if kind == "brushed":
        field = 0.7 * noise((0.6, 26)) + 0.35 * noise((30, 60))
    elif kind == "canvas":
        y, x = np.mgrid[0:1024, 0:1024]
        weave = np.sin(x * math.pi / 2) * 0.5 + np.sin(y * math.pi / 2) * 0.5
        field = 0.5 * weave + 0.35 * noise(0.7) + 0.5 * noise(28)
    elif kind == "paper":
        field = 0.3 * noise((0.7, 2.2)) + 0.3 * noise(3) + 0.6 * noise(36)
    else:
        field = 0.25 * noise(0.8) + 0.3 * noise((2, 7)) + 0.55 * noise(30)
    return np.clip(field * 0.6, -1.6, 1.6).astype(np.float32)


def tile(kind, shape, seed=0):
    tex = texture(kind)
    oy, ox = (seed * 331) % 1024, (seed * 577) % 1024
    ys = (np.arange(shape[0]) + oy) % 1024
    xs = (np.arange(shape[1]) + ox) % 1024
    return tex[np.ix_(ys, xs)]


def rgb(color):
    if isinstance(color, str):
        color = color.lstrip("#")
        return tuple(int(color[i:i + 2], 16) for i in (0, 2, 4))
    return color


# ---- paths: functions that draw on a cairo context; join them in a list

def rrect(x, y, w, h, r):
    def draw(c):
        q = min(r, w / 2, h / 2)
        c.new_sub_path()
        c.arc(x + w - q, y + q, q, -math.pi / 2, 0)
        c.arc(x + w - q, y + h - q, q, 0, math.pi / 2)
        c.arc(x + q, y + h - q, q, math.pi / 2, math.pi)
        c.arc(x + q, y + q, q, math.pi, 1.5 * math.pi)
        c.close_path()
    return draw


def cut(x, y, w, h, k, corners="1111"):
    """A rectangle with cut corners: upper left, upper right, lower right, lower left."""
    a, b, d, e = (k if ch == "1" else 0 for ch in corners)
    return poly([(x + a, y), (x + w - b, y), (x + w, y + b), (x + w, y + h - d), (x + w - d, y + h),
                 (x + e, y + h), (x, y + h - e), (x, y + a)])


def poly(points):
    def draw(c):
        c.move_to(*points[0])
        for point in points[1:]:
            c.line_to(*point)
        c.close_path()
    return draw


def circle(x, y, r):
    def draw(c):
        c.new_sub_path()
        c.arc(x, y, r, 0, 2 * math.pi)
        c.close_path()
    return draw


def ellipse(x, y, rx, ry, turn=0.0):
    def draw(c):
        c.save()
        c.translate(x, y)
        c.rotate(math.radians(turn))
        c.scale(rx, ry)
        c.new_sub_path()
        c.arc(0, 0, 1, 0, 2 * math.pi)
        c.close_path()
        c.restore()
    return draw


def star(x, y, r, inner=0.42, points=5, turn=0.0):
    pts = []
    for i in range(points * 2):
        a = math.radians(turn - 90 + i * 180 / points)
        q = r if i % 2 == 0 else r * inner
        pts.append((x + q * math.cos(a), y + q * math.sin(a)))
    return poly(pts)


def ring(x, y, r, hole):
    def draw(c):
        c.new_sub_path()
        c.arc(x, y, r, 0, 2 * math.pi)
        c.close_path()
        c.new_sub_path()
        c.arc_negative(x, y, hole, 2 * math.pi, 0)
        c.close_path()
    return draw


def gear(x, y, r, teeth=8, depth=0.2, hole=0.38):
    def draw(c):
        pts = []
        for i in range(teeth):
            for off, q in ((-0.30, 1 - depth), (-0.19, 1), (0.19, 1), (0.30, 1 - depth)):
                a = 2 * math.pi * (i + off) / teeth
                pts.append((x + r * q * math.cos(a), y + r * q * math.sin(a)))
        poly(pts)(c)
        c.new_sub_path()
        c.arc_negative(x, y, r * hole, 2 * math.pi, 0)
        c.close_path()
    return draw


def line(points, width, closed=False, cap="round"):
    """A stroke as a shape."""
    def draw(c):
        c.set_line_width(width)
        c.set_line_cap({"round": cairo.LINE_CAP_ROUND, "butt": cairo.LINE_CAP_BUTT}[cap])
        c.set_line_join(cairo.LINE_JOIN_ROUND if cap == "round" else cairo.LINE_JOIN_MITER)
        c.move_to(*points[0])
        for point in points[1:]:
            if len(point) == 6:
                c.curve_to(*point)
            else:
                c.line_to(*point)
        if closed:
            c.close_path()
        c.stroke()
    draw.strokes = True
    return draw


def curve(start, *parts):
    """A closed outline of straight (2 numbers) and curved (6 numbers) parts."""
    def draw(c):
        c.move_to(*start)
        for part in parts:
            if len(part) == 6:
                c.curve_to(*part)
            else:
                c.line_to(*part)
        c.close_path()
    return draw


def moved(path, x=0, y=0, scale=1.0, turn=0.0, flip=False):
    def draw(c):
        c.save()
        c.translate(x, y)
        c.rotate(math.radians(turn))
        c.scale(-scale if flip else scale, scale)
        for one in path if isinstance(path, list) else [path]:
            one(c)
        c.restore()
    draw.strokes = any(getattr(one, "strokes", False) for one in (path if isinstance(path, list) else [path]))
    return draw


class Art:
    """One picture; `px` holds premultiplied colour and alpha as floats."""

    def __init__(self, w, h, px=None):
        self.w, self.h = w, h
        self.k = px or PX
        self.shape = (max(1, round(h * self.k)), max(1, round(w * self.k)))
        self.px = np.zeros(self.shape + (4,), np.float32)
        self.seed = 1

    # ---- masks

    def mask(self, *paths):
        surface = cairo.ImageSurface(cairo.FORMAT_A8, self.shape[1], self.shape[0])
        c = cairo.Context(surface)
        c.scale(self.k, self.k)
        c.set_fill_rule(cairo.FILL_RULE_WINDING)
        for path in paths:
            c.new_path()
            path(c)
            if not getattr(path, "strokes", False):
                c.fill()
            else:
                c.new_path()
        surface.flush()
        data = np.frombuffer(surface.get_data(), np.uint8).reshape(self.shape[0], surface.get_stride())
        return data[:, :self.shape[1]].astype(np.float32) / 255

    def without(self, mask, *paths):
        return np.clip(mask - self.mask(*paths), 0, 1)

    def blur(self, mask, radius):
        return ndimage.gaussian_filter(mask, radius * self.k) if radius > 0 else mask

    def shifted(self, mask, x, y):
        return ndimage.shift(mask, (y * self.k, x * self.k), order=1) if x or y else mask

    # ---- laying colour on the picture

    def lay(self, color, alpha):
        """color: one colour or an array (0 to 255); alpha: array from 0 to 1."""
        col = np.asarray(rgb(color), np.float32) / 255
        a = alpha[..., None]
        self.px[..., :3] = self.px[..., :3] * (1 - a) + col * a
        self.px[..., 3] = self.px[..., 3] * (1 - alpha) + alpha

    def add(self, color, alpha):
        """Light on what is there; never outside of it."""
        col = np.asarray(rgb(color), np.float32) / 255
        cover = self.px[..., 3:4]
        self.px[..., :3] = np.minimum(self.px[..., :3] + col * alpha[..., None] * cover, cover)

    def shade(self, alpha):
        self.px[..., :3] *= (1 - alpha)[..., None]

    def shadow(self, mask, x=0, y=3, blur=3, alpha=0.5, color=(0, 0, 0)):
        soft = self.blur(self.shifted(mask, x, y), blur) * alpha
        under = soft * (1 - self.px[..., 3])
        # The shadow falls on what is there and on the empty ground alike.
        self.lay(color, soft) if self.px[..., 3].any() else self.lay(color, under)

    def glow(self, mask, color, blur=6, alpha=0.8):
        self.lay(color, np.clip(self.blur(mask, blur) * 1.6, 0, 1) * alpha)

    def plate(self, mask, material="olive", bevel=3.0, light=0.55, outline=1.2, wear=0.0, shadow=None, lip=0.0,
              gloss=0.0, lines=(16, 15, 10), gradient=True, round_=True):
        """Fills a shape with a material.

        bevel: width of the slope at the edge; lip: how thick the plate looks from below; wear: bare metal at the
        edges; gloss: light on the upper half; shadow: (x, y, blur, alpha).
        """
        if not isinstance(mask, np.ndarray):
            mask = self.mask(*(mask if isinstance(mask, list) else [mask]))
        hit = np.argwhere(mask > 0.003)
        if not len(hit):
            return mask
        if shadow:
            self.shadow(mask, *shadow)
        top, left = hit.min(0)
        bottom, right = hit.max(0) + 1
        pad = 2
        y0, x0 = max(0, top - pad), max(0, left - pad)
        y1, x1 = min(self.shape[0], bottom + pad + int(lip * self.k) + 2), min(self.shape[1], right + pad)
        part = mask[y0:y1, x0:x1]
        kind = MATERIALS[material] if isinstance(material, str) else material
        high, low = np.asarray(kind[0], np.float32), np.asarray(kind[1], np.float32)

        sub = Art.__new__(Art)
        sub.k, sub.shape, sub.px = self.k, part.shape, self.px[y0:y1, x0:x1]
        if lip:
            steps = int(round(lip * self.k))
            under = part.copy()
            for i in range(1, steps + 1):
                under = np.maximum(under, np.roll(part, i, 0))
            sub.lay(low * 0.42, under)

        depth = ndimage.distance_transform_edt(np.pad(part > 0.5, 1))[1:-1, 1:-1].astype(np.float32) / self.k
        t = np.linspace(0, 1, part.shape[0], dtype=np.float32)[:, None]
        if not gradient:
            t = t * 0 + 0.5
        body = high * (1 - t[..., None]) + low * t[..., None]
        body = np.broadcast_to(body, part.shape + (3,)).copy()
        tex = tile(kind[2], part.shape, self.seed)
        self.seed += 1
        body *= (1 + tex * kind[3])[..., None]

        if bevel > 0:
            lift = np.clip(depth / bevel, 0, 1)
            if round_:
                lift = np.sqrt(1 - (1 - lift) ** 2)
            lift = ndimage.gaussian_filter(lift, 0.35 * self.k)
            gy, gx = np.gradient(lift * bevel * self.k)
            slope = np.clip(gx * LIGHT[0] + gy * LIGHT[1], -1.5, 1.5) * light
            body += np.where(slope > 0, (255 - body.mean(-1)) * slope * 0.75, 0)[..., None] * np.array([1.0, 0.95, 0.8])
            body *= (1 + np.minimum(slope, 0) * 0.85)[..., None]
        if wear:
            edge = np.clip(1 - depth / 2.2, 0, 1) * (tile("paint", part.shape, self.seed + 9) * 0.5 + 0.5)
            bare = np.clip((edge - (0.95 - wear * 0.5)) * 6, 0, 1)
            scratch = np.clip((tile("brushed", part.shape, self.seed + 3) - 1.32) * 5, 0, 1) * wear * 0.5
            m = np.clip(bare + scratch, 0, 1)[..., None]
            body = body * (1 - m) + np.array([178, 176, 160], np.float32) * m
        if gloss:
            rows = np.linspace(0, 1, part.shape[0], dtype=np.float32)[:, None]
            inner = np.clip((depth - bevel * 0.7) / 1.0, 0, 1)
            body += (255 - body) * (np.clip(0.5 - rows, 0, 0.5) * gloss * inner)[..., None]
        if outline:
            edge = np.clip(1 - (depth - 0.25) / outline, 0, 1) if outline > 0 else 0
            body = body * (1 - edge[..., None] * 0.82) + np.asarray(lines, np.float32) * edge[..., None] * 0.82
        sub.lay(np.clip(body, 0, 255), part)
        return mask

    def sunk(self, path, color=(24, 24, 17), alpha=0.75, depth=3.0, texture_="canvas", rim=0.35):
        """A field pressed into the plate: dark, with a shadow at its upper edge and a light line at the lower."""
        mask = path if isinstance(path, np.ndarray) else self.mask(path)
        self.add((255, 236, 190), np.clip(self.shifted(mask, 0.4, 1.0) - mask, 0, 1) * rim)
        grain = 1 + tile(texture_, self.shape, self.seed) * 0.12
        self.seed += 1
        self.lay(np.asarray(rgb(color), np.float32) * grain[..., None], mask * alpha)
        inside = np.clip(mask - self.shifted(mask, 0.7, 1.4), 0, 1)
        soft = self.blur(1 - mask, depth) * mask
        self.shade(np.clip(inside * 0.5 + soft * 0.75, 0, 0.9) * mask)
        return mask

    def rivet(self, x, y, r=3.2, material="steel"):
        m = self.mask(circle(x, y, r * 1.35))
        self.shade(self.blur(m, 0.8) * 0.55)
        self.plate(circle(x, y, r), material, bevel=r, light=0.8, outline=0.6)

    def rivets(self, points, r=3.2, material="steel"):
        for x, y in points:
            self.rivet(x, y, r, material)

    def emblem(self, paths, material="cream", bevel=1.6, line_=1.8, shadow=(0, 2, 1.6, 0.55), light=0.45, gloss=0.0):
        """A sign that reads at any size: dark line round it, small bevel, shadow below."""
        m = paths if isinstance(paths, np.ndarray) else self.mask(*(paths if isinstance(paths, list) else [paths]))
        wide = m
        if line_:
            far = ndimage.distance_transform_edt(m < 0.5).astype(np.float32) / self.k
            wide = np.clip(line_ + 0.25 - far, 0, 0.5) * 2
            wide = np.maximum(np.clip(wide, 0, 1), m)
        if shadow:
            self.shadow(wide, *shadow)
        if line_:
            self.lay((22, 20, 13), wide * 0.92)
        self.plate(m, material, bevel=bevel, light=light, outline=0, gloss=gloss)
        return m

    def text(self, string, x, y, size, color=(255, 241, 187), font="corvessa", anchor="mm", shadow=True, width=None,
             material=None, stroke=0.0, turn=0.0):
        """Lettering that is part of a picture."""
        while True:
            face = ImageFont.truetype(font_path(font), round(size * self.k))
            if width is None or face.getlength(string) <= width * self.k or size < 6:
                break
            size *= 0.95
        layer = Image.new("L", (self.shape[1], self.shape[0]))
        ImageDraw.Draw(layer).text((x * self.k, (y - size * 0.0) * self.k), string, font=face, fill=255, anchor=anchor)
        if turn:
            layer = layer.rotate(turn, Image.BICUBIC, center=(x * self.k, y * self.k))
        m = np.asarray(layer, np.float32) / 255
        if stroke:
            far = ndimage.distance_transform_edt(m < 0.5).astype(np.float32) / self.k
            self.lay((24, 20, 12), np.clip(np.clip(stroke + 0.25 - far, 0, 0.5) * 2, 0, 1))
        if shadow:
            self.lay((0, 0, 0), self.blur(self.shifted(m, 0, max(1, size * 0.06)), 0.4) * 0.75)
        if material:
            self.plate(m, material, bevel=1.4, light=0.4, outline=0)
        else:
            self.lay(color, m)
        return m

    # ---- other pictures

    def put(self, image, x, y, w=None, h=None, alpha=1.0, shadow=None, anchor="mm", turn=0.0, flip=False, grey=False,
            within=None):
        """Lays a picture (PIL image or Art) with its anchor at x, y, fitted into w by h."""
        if isinstance(image, Art):
            image = image.image()
        if flip:
            image = image.transpose(Image.FLIP_LEFT_RIGHT)
        if turn:
            image = image.rotate(turn, Image.BICUBIC, expand=True)
        iw, ih = image.size
        if w or h:
            scale = min((w or 1e9) * self.k / iw, (h or 1e9) * self.k / ih)
        else:
            scale = self.k / PX
        size = max(1, round(iw * scale)), max(1, round(ih * scale))
        pixels = np.asarray(image.convert("RGBa").resize(size, Image.LANCZOS), np.float32) / 255
        if grey:
            pixels = pixels.copy()
            pixels[..., :3] = pixels[..., :3].mean(-1, keepdims=True) * 0.8
        px, py = x * self.k, y * self.k
        px -= {"l": 0, "m": size[0] / 2, "r": size[0]}[anchor[0]]
        py -= {"t": 0, "m": size[1] / 2, "b": size[1]}[anchor[1]]
        px, py = round(px), round(py)
        x0, y0 = max(0, px), max(0, py)
        x1, y1 = min(self.shape[1], px + size[0]), min(self.shape[0], py + size[1])
        if x1 <= x0 or y1 <= y0:
            return
        full = np.zeros_like(self.px)
        full[y0:y1, x0:x1] = pixels[y0 - py:y1 - py, x0 - px:x1 - px]
        if within is not None:
            full *= within[..., None]
        if shadow:
            self.shadow(full[..., 3], *shadow)
        full *= alpha
        self.px = self.px * (1 - full[..., 3:4]) + full

    def image(self):
        a = self.px[..., 3:4]
        color = np.where(a > 1e-4, self.px[..., :3] / np.maximum(a, 1e-4), 0)
        out = np.concatenate([np.clip(color, 0, 1), np.clip(a, 0, 1)], -1)
        return Image.fromarray((out * 255 + 0.5).astype(np.uint8), "RGBA")


def font_path(name):
    return os.path.join(ROOT, "assets/fonts", name + ".ttf")
