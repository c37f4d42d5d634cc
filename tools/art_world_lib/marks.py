"""Small drawn things: projectiles, fog pieces, order marks, clock, health bar, flag."""
import math

import numpy as np
from PIL import Image, ImageChops, ImageDraw, ImageFilter

from .noise import colour, field, layer, mix, smooth, to_array, to_image

FINE = 4  # drawn larger and shrunk, for smooth edges


class Canvas:
    """Draws in logical units at four times the file's density."""

    def __init__(self, w, h, density, ground=(0, 0, 0, 0)):
        self.size = (round(w * density), round(h * density))
        self.k = density * FINE
        self.image = Image.new("RGBA", (self.size[0] * FINE, self.size[1] * FINE), ground)
        self.draw = ImageDraw.Draw(self.image)

    def points(self, pts):
        return [(x * self.k, y * self.k) for x, y in pts]

    def polygon(self, pts, fill):
        self.draw.polygon(self.points(pts), fill)

    def line(self, pts, fill, width):
        self.draw.line(self.points(pts), fill, max(1, round(width * self.k)), joint="curve")

    def ellipse(self, cx, cy, rx, ry, fill=None, outline=None, width=0):
        box = [(cx - rx) * self.k, (cy - ry) * self.k, (cx + rx) * self.k, (cy + ry) * self.k]
        self.draw.ellipse(box, fill, outline, round(width * self.k))

    def over(self, other):
        self.image.alpha_composite(other.image)
        self.draw = ImageDraw.Draw(self.image)

    def done(self):
        # shrink with the alpha multiplied in, so that no dark seam appears
        a = to_array(self.image)
        a[..., :3] *= a[..., 3:]
        small = Image.fromarray((a * 255).astype(np.uint8), "RGBA").resize(self.size, Image.BOX)
        b = to_array(small)
        b[..., :3] /= np.maximum(b[..., 3:], 1e-3)
        return to_image(b)


def shaded(image, amount=0.35):
    """Gives a flat shape volume: light from the upper left."""
    a = image.getchannel("A")
    r = max(1, image.width // 22)
    soft = a.filter(ImageFilter.GaussianBlur(r))
    light = np.asarray(ImageChops.offset(soft, -r, -r)).astype(float) - np.asarray(ImageChops.offset(soft, r, r)).astype(float)
    rgba = to_array(image)
    rgba[..., :3] = np.clip(rgba[..., :3] * (1 - amount * light[..., None] / 128), 0, 1)
    return to_image(rgba)


def glow(w, h, d, tone, power=1.6, strength=1.0):
    ys, xs = np.mgrid[0:round(h * d), 0:round(w * d)]
    r = np.hypot((xs + 0.5) / (w * d) * 2 - 1, (ys + 0.5) / (h * d) * 2 - 1)
    return to_image(layer(colour(tone), np.clip(1 - r, 0, 1) ** power * strength))


def puff(w, h, d, tones, seed):
    ys, xs = np.mgrid[0:round(h * d), 0:round(w * d)]
    r = np.hypot((xs + 0.5) / (w * d) * 2 - 1, (ys + 0.5) / (h * d) * 2 - 1)
    n = field(r.shape, w * d * 0.3, seed, 1.7)
    a = smooth(0.95, 0.25, r + 0.13 * n)
    t = np.clip(0.5 + 0.28 * n - 0.35 * (r - 0.4) + 0.25 * (0.5 - ys / (h * d)), 0, 1)
    rgb = mix(colour(tones[0]), colour(tones[1]), np.clip(t * 2, 0, 1)[..., None])
    rgb = mix(rgb, colour(tones[2]), np.clip(t * 2 - 1, 0, 1)[..., None])
    return to_image(layer(rgb, a * 0.92))


def single(entry):
    name, w, h, d = entry.args["name"], entry.w, entry.h, entry.density
    c = Canvas(w, h, d)
    if name == "bullet" and h > w:  # a streak, tip up
        rgba = np.zeros((round(h * d), round(w * d), 4))
        ys, xs = np.mgrid[0:rgba.shape[0], 0:rgba.shape[1]] + 0.5
        across, along = np.abs(xs / (w * d) * 2 - 1), ys / (h * d)
        rgba[..., 3] = np.clip(1.15 - along, 0, 1) ** 1.3 * smooth(1, 0.1, across) * smooth(0, 0.06, along)
        rgba[..., :3] = mix(colour("#ff9a2e"), colour("#fff3c4"), (smooth(0.8, 0.0, across) * (1 - along))[..., None])
        return to_image(rgba)
    if name == "bullet":
        c.ellipse(7, 7, 4.6, 4.6, "#2b2824")
        c.ellipse(6.2, 6, 2.6, 2.4, "#7b746a")
        c.ellipse(5.6, 5.3, 1.1, 1.0, "#d9d2c4")
    elif name == "faust":  # rocket grenade, nose down
        c.polygon([(5.6, 1), (8.4, 1), (8.4, 12), (5.6, 12)], "#6f6a4b")
        for x in (2.2, 9.4):
            c.polygon([(x, 1), (x + 2.4, 1), (x + 2.4, 5), (x, 5)], "#4d4a33")
        c.polygon([(5, 11), (9, 11), (12.6, 16), (12.6, 19), (7, 24.6), (1.4, 19), (1.4, 16)], "#7d7750")
    elif name == "bm13rocket":  # nose left
        c.polygon([(7, 3.4), (19, 3.4), (19, 7.6), (7, 7.6), (1, 5.5)], "#5d6240")
        c.polygon([(15.5, 3.4), (19, 0.6), (21.4, 0.6), (20, 5.5), (21.4, 10.4), (19, 10.4), (15.5, 7.6)], "#3f432c")
    elif name == "bomb":  # nose down
        c.polygon([(6, 1), (20, 1), (18, 9), (16, 16), (10, 16), (8, 9)], "#3d4034")
        c.line([(13, 1), (13, 14)], "#23251e", 1)
        c.ellipse(13, 29, 8.4, 17, "#5a5f49")
        c.polygon([(7, 38), (19, 38), (13, 49)], "#5a5f49")
        c.line([(5.2, 24), (20.8, 24)], "#c9a53a", 1.6)
    elif name == "shot-smoke":
        return puff(w, h, d, ("#5f5a52", "#8f897e", "#c9c3b6"), 3)
    elif name == "shot-fire":
        return puff(w, h, d, ("#8c2f12", "#f08a24", "#ffe9a0"), 4)
    elif name == "mine":
        c.ellipse(18.5, 18, 17, 11.5, "#23241c")
        c.ellipse(18.5, 15.5, 17, 11.5, "#4d5138")
        c.ellipse(18.5, 13.5, 10, 6.4, "#333624")
        c.ellipse(18.5, 12, 9.4, 6, "#666b4a")
        c.ellipse(18.5, 11, 3.4, 2.2, "#8c2a1c")
    elif name == "mine-glow":
        return glow(w, h, d, "#ff5230", 1.3, 0.85)
    elif name == "mine-led-light":
        return glow(w, h, d, "#ff3a1c", 1.0)
    elif name == "anchor":
        c.ellipse(24, 24, 22, 22, "#1d3242", "#d9cf9f", 2)
        ink = "#f1e8c6"
        c.ellipse(24, 12.5, 3.4, 3.4, None, ink, 2)
        c.line([(24, 16), (24, 38)], ink, 3)
        c.line([(17.5, 20), (30.5, 20)], ink, 2.6)
        c.line([(12.5, 28), (15, 34), (24, 38.4), (33, 34), (35.5, 28)], ink, 3)
        for s in (-1, 1):
            c.polygon([(24 + s * 14.5, 27), (24 + s * 8, 30), (24 + s * 13, 35)], ink)
        return c.done()
    elif name in ("black", "block2", "01"):
        c.polygon([(w / 2, 0), (w, h / 2), (w / 2, h), (0, h / 2)], {"black": "#000000", "block2": "#c03a2a", "01": "#3a7ac0"}[name])
        return c.done()
    elif name == "grid-128x64":
        c.line([(64, 0.5), (127.5, 32), (64, 63.5), (0.5, 32), (64, 0.5)], "#ffffff", 1)
        return c.done()
    elif name.startswith("zoom"):
        c.ellipse(54, 54, 40, 40, "#39402ccc", "#e8ddb0", 7)
        c.line([(84, 84), (112, 112)], "#e8ddb0", 12)
        c.line([(36, 54), (72, 54)], "#e8ddb0", 7)
        if "in" in name.split("-"):
            c.line([(54, 36), (54, 72)], "#e8ddb0", 7)
        return c.done()
    else:
        return c.done()  # transparent
    return shaded(c.done())


def fog(entry):
    """Shade over unseen ground. "fill" covers a cell; the lettered pieces round off its border."""
    piece, d, s = entry.args["piece"], entry.density, 8
    W, H = round(entry.w * d), round(entry.h * d)
    ys, xs = np.mgrid[0:H * s, 0:W * s]
    sx, sy = (xs + 0.5) / (W * s) * 2 - 1, (ys + 0.5) / (H * s) * 2 - 1
    x, z = sy + sx, sy - sx  # along columns and rows, -1 to 1 within the cell
    inside = np.maximum(np.abs(x), np.abs(z)) <= 1
    if not piece.startswith("fill"):
        n = int(piece[1]) - 1
        round_off = x**2 + z**2 > 1
        corner = [(x < 0) & (z < 0), (x > 0) & (z < 0), (x > 0) & (z > 0), (x < 0) & (z > 0)][n]
        half = [x > 0, z > 0, x < 0, z < 0][n]
        diagonal = [x + z < 0, x - z > 0, x + z > 0, z - x > 0][n]
        inside &= {"o": corner & round_off, "i": ~(corner & round_off), "a": half & round_off, "s": diagonal}[piece[0]]
    a = inside.reshape(H, s, W, s).mean((1, 3))
    return to_image(layer(colour("#0b0e0c"), a))


def flag(entry):
    """The army's colours; the pole stands at the left edge of the picture."""
    frames, d = [], entry.density
    w, h = entry.sizes[0]
    k = d * FINE
    cloth_w, cloth_h = 27, 19
    ground, sign = {"r": ("#a8201a", "#e9bd4a"), "n": ("#c9c6b8", "#1c1c1a"), "u": ("#24406e", "#f3efe4")}[entry.args["country"]]
    cloth = Image.new("RGBA", (cloth_w * k, cloth_h * k), ground)
    dr = ImageDraw.Draw(cloth)
    dr.rectangle((0, 0, cloth.width - 1, cloth.height - 1), outline="#d6b659", width=k)
    x, y = cloth.width * 0.47, cloth.height * 0.52
    if entry.args["country"] == "n":  # the cross of its tanks
        for tone, long, wide in (("#f3efe4", 6.6, 2.9), (sign, 6.6, 1.6)):
            dr.rectangle((x - long * k, y - wide * k, x + long * k, y + wide * k), tone)
            dr.rectangle((x - wide * k, y - long * k, x + wide * k, y + long * k), tone)
        dr.rectangle((x - 6.6 * k, y - 1.6 * k, x + 6.6 * k, y + 1.6 * k), sign)
    else:
        size = 6.6
        if entry.args["country"] == "r":  # in the corner at the pole
            x, y, size = cloth.width * 0.27, cloth.height * 0.36, 4.6
        dr.polygon([(x + math.sin(i * math.pi / 5) * (size if i % 2 == 0 else size * 0.41) * k,
                     y - math.cos(i * math.pi / 5) * (size if i % 2 == 0 else size * 0.41) * k) for i in range(10)], sign)
    src = to_array(cloth)
    for f in range(len(entry.names)):
        out = np.zeros((h * k, w * k, 4))
        u = np.arange(cloth.width) / cloth.width
        phase = 2 * math.pi * (u * 1.25 - f / len(entry.names))
        drop = (np.sin(phase) * 2.3 * u ** 0.8 + u * 1.6) * k
        light = 1 + 0.34 * np.cos(phase) * u ** 0.5
        for i in range(cloth.width):
            y = int(2.4 * k + drop[i])
            x = int(4.4 * k + i * 0.98)
            out[y:y + cloth.height, x, :3] = np.clip(src[:, i, :3] * light[i], 0, 1)
            out[y:y + cloth.height, x, 3] = 1
        image = to_image(out)
        dr = ImageDraw.Draw(image)
        dr.rectangle((3 * k, 2 * k, 4.7 * k, h * k), "#d8d3c4")
        dr.rectangle((4.2 * k, 2 * k, 4.7 * k, h * k), "#8f8a7c")
        dr.ellipse((2.3 * k, 0.2 * k, 5.3 * k, 3.2 * k), "#dcb44c")
        frames.append(image.resize((w * d, h * d), Image.LANCZOS))
    return frames


def clock(entry):
    frames = []
    w, h = entry.sizes[0]
    n = len(entry.names)
    for f in range(n):
        c = Canvas(w, h, entry.density)
        cx, cy, a = 31.5, 35.5, 2 * math.pi * f / n
        c.polygon([(28, 1), (35, 1), (35, 8), (28, 8)], "#6d6a58")
        c.line([(50, 12), (55, 17)], "#6d6a58", 5)
        c.ellipse(cx, cy, 29, 29, "#2a2b21")
        c.ellipse(cx, cy, 27, 27, "#b9a766")
        c.ellipse(cx, cy, 23, 23, "#f2ead0")
        box = [(cx - 21) * c.k, (cy - 21) * c.k, (cx + 21) * c.k, (cy + 21) * c.k]
        if f:
            c.draw.pieslice(box, -90, -90 + math.degrees(a), "#a8b26a")
        for i in range(12):
            t = i * math.pi / 6
            r = 16.5 if i % 3 == 0 else 18.5
            c.line([(cx + math.sin(t) * r, cy - math.cos(t) * r), (cx + math.sin(t) * 21, cy - math.cos(t) * 21)], "#4a4734", 1.7)
        c.line([(cx - math.sin(a) * 4, cy + math.cos(a) * 4), (cx + math.sin(a) * 18, cy - math.cos(a) * 18)], "#a32c1b", 3)
        c.ellipse(cx, cy, 3.4, 3.4, "#3a3729")
        frames.append(shaded(c.done(), 0.18))
    return frames


def level_bar(entry):
    frames = []
    w, h = entry.sizes[0]
    for n in range(1, 11):
        c = Canvas(w, h, entry.density)
        c.draw.rounded_rectangle((0, 3 * c.k, w * c.k - 1, 21 * c.k), 4 * c.k, "#14160fe6")
        t = (n - 1) / 9
        full = mix(colour("#c8321e"), colour("#e0b02c"), min(1, t * 2)) if t < 0.5 else mix(colour("#e0b02c"), colour("#6fae33"), t * 2 - 1)
        tone = tuple(int(v * 255) for v in full)
        dark = tuple(int(v * 165) for v in full)
        for i in range(10):
            x = 4 + i * 8
            if i < n:
                c.draw.rectangle((x * c.k, 7 * c.k, (x + 6.9) * c.k, 17 * c.k), tone)
                c.draw.rectangle((x * c.k, 12.4 * c.k, (x + 6.9) * c.k, 17 * c.k), dark)
            else:
                c.draw.rectangle((x * c.k, 7 * c.k, (x + 6.9) * c.k, 17 * c.k), "#3a3c32")
        frames.append(c.done())
    return frames


def map_marks(entry):
    """Marks that lie on the ground where an order was given: attack, refused, move."""
    frames = []
    for name, (w, h) in zip(entry.names, entry.sizes):
        kind, i = name.split("-")
        t = (int(i) - 1) / 7
        c = Canvas(w, h, entry.density)
        cx, cy, rx = w / 2, h / 2, w / 2 - 3

        def at(r, angle):
            return cx + math.cos(angle) * r * rx, cy + math.sin(angle) * r * rx * 0.5

        def wedge(r0, r1, angle, spread, fill):
            c.polygon([at(r0, angle), at(r1, angle - spread), at((r1 + r0) / 2 + 0.12, angle), at(r1, angle + spread)], fill)

        for shadow in (True, False):
            dy = 1.4 if shadow else 0
            cy = h / 2 + dy
            if kind == "attack":
                tone = "#2a0b06a0" if shadow else "#f0472c"
                pulse = 0.5 + 0.5 * math.cos(2 * math.pi * t)
                c.ellipse(cx, cy, rx * 0.62, rx * 0.31, None, tone, 3)
                for k in range(4):
                    wedge(0.30 + 0.18 * pulse, 0.78 + 0.20 * pulse, math.pi / 4 + k * math.pi / 2, 0.17, tone)
                c.ellipse(cx, cy, 4.5, 2.6, tone)
            elif kind == "deny":
                tone = "#200a08c0" if shadow else "#ffd23c"
                s = 0.72 + 0.12 * math.sin(2 * math.pi * t)
                c.ellipse(cx, cy, rx * 0.9, rx * 0.45, None, tone, 5)
                for k in (0, 1):
                    a = math.pi / 4 + k * math.pi / 2
                    c.line([at(s, a), at(s, a + math.pi)], tone, 8)
            else:
                tone = "#10200aa0" if shadow else "#a5dc4a"
                for k in range(2):
                    r = (t + k * 0.5) % 1
                    fade = int(255 * min(1, 3 * (1 - r)) * (0.6 if shadow else 1))
                    c.ellipse(cx, cy, rx * (0.25 + 0.72 * r), rx * (0.25 + 0.72 * r) * 0.5, None, tone[:7] + f"{fade:02x}", 3.4)
                drop = abs(math.sin(math.pi * t)) * 9
                c.polygon([(cx - 11, cy - 17 - drop), (cx + 11, cy - 17 - drop), (cx, cy - 2 - drop)], tone)
        frames.append(c.done())
    return frames
