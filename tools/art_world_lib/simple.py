"""Plain painters that fill every place with a picture of the right size."""
import colorsys
import math
import zlib

from PIL import Image, ImageDraw


def hue(text, s=0.35, v=0.55):
    r, g, b = colorsys.hsv_to_rgb(zlib.crc32(text.encode()) % 360 / 360, s, v)
    return int(r * 255), int(g * 255), int(b * 255)


def shade(c, f):
    return tuple(min(255, int(v * f)) for v in c) + (255,)


def block(entry):
    """An isometric block that fills the footprint."""
    d = entry.density
    size = (round(entry.w * d), round(entry.h * d))
    im = Image.new("RGBA", size)
    dr = ImageDraw.Draw(im)
    w, h = entry.args.get("base", (1, 1))
    cx = size[0] / 2
    bottom = size[1] - (64 if "stage" in entry.args and w > 1 else 0)
    top = bottom - 16 * (w + h) * d
    z = min(top, 60 * d) * (0.8 if entry.args.get("stage", 1) == 1 else 0.3)
    span = 32 * (w + h) * d
    k = min(1, size[0] / span) * 0.9
    mid = (top + bottom) / 2
    corner = lambda a, b, up: (cx + (a - b) * 16 * d * k, mid + (a + b) * 8 * d * k - up)
    t, r, b, l = (-w, -h), (w, -h), (w, h), (-w, h)
    c = hue(entry.path.rstrip("0123456789-"))
    dr.polygon([corner(*l, 0), corner(*b, 0), corner(*b, z), corner(*l, z)], shade(c, 1.0))
    dr.polygon([corner(*b, 0), corner(*r, 0), corner(*r, z), corner(*b, z)], shade(c, 0.7))
    dr.polygon([corner(*p, z) for p in (t, r, b, l)], shade(c, 1.35))
    return im


def blob(entry):
    size = (round(entry.w * entry.density), round(entry.h * entry.density))
    im = Image.new("RGBA", size)
    ImageDraw.Draw(im).ellipse((size[0] * 0.1, size[1] * 0.1, size[0] * 0.9, size[1] * 0.95), hue(entry.path) + (255,))
    return im


def diamond(entry):
    size = (round(entry.w * entry.density), round(entry.h * entry.density))
    im = Image.new("RGBA", size)
    w, h = size
    colours = {"grass": (96, 110, 52), "field": (139, 117, 62), "mud": (98, 80, 56), "sand": (176, 156, 110),
               "snow": (226, 231, 238), "water": (52, 84, 104)}
    c = colours.get(entry.args.get("kind"), hue(entry.path))
    ImageDraw.Draw(im).polygon([(w / 2, 0), (w, h / 2), (w / 2, h), (0, h / 2)], c + (255,))
    return im


def plain(entry):
    size = (round(entry.w * entry.density), round(entry.h * entry.density))
    return Image.new("RGBA", size, (104, 112, 62, 255))


def frames(entry):
    out = []
    n = len(entry.names)
    for i, (w, h) in enumerate(entry.sizes):
        d = entry.density
        additive = entry.path.endswith("-add") or entry.path.endswith("/vs")
        im = Image.new("RGB" if additive else "RGBA", (w * d, h * d))
        r = 0.25 + 0.75 * math.sin(math.pi * (i + 0.5) / n)
        cx, cy, rx, ry = w * d / 2, h * d / 2, w * d / 2 * r, h * d / 2 * r
        ImageDraw.Draw(im).ellipse((cx - rx, cy - ry, cx + rx, cy + ry), (230, 150, 60) + (() if additive else (220,)))
        out.append(im)
    return out
