"""Finishes rendered views: harder edges, a dark rim, a shade on the ground, soot."""
import math

import numpy as np
from PIL import Image, ImageDraw, ImageFilter

from .layouts import ANIMS
from .model import COS, angle


def tinted(colour, mask):
    """One colour with this mask as its alpha."""
    return Image.merge("RGBA", [Image.new("L", mask.size, v) for v in colour] + [mask])


def crisp(image):
    """Edges a little harder, so that small details survive on a phone."""
    rgb = image.convert("RGB").filter(ImageFilter.UnsharpMask(radius=1.2, percent=55, threshold=2))
    rgb.putalpha(image.getchannel("A"))
    return rgb


def outlined(image, strength):
    """A thin dark rim lifts a green vehicle or a small man off green ground, and a turret off its hull."""
    alpha = image.getchannel("A")
    rim = alpha.filter(ImageFilter.MaxFilter(3)).filter(ImageFilter.GaussianBlur(0.5)).point(lambda a: a * strength)
    return Image.alpha_composite(tinted((26, 24, 16), rim), image)


def sooty(image):
    """Nothing shines or keeps its colour, whatever the model paints itself."""
    rgb = np.asarray(image.convert("RGB"), float)
    grey = rgb.mean(axis=2, keepdims=True)
    rgb = grey + (rgb - grey) * 0.8
    rgb = np.where(rgb > 95, 95 + (rgb - 95) * 0.35, rgb)
    result = Image.fromarray(rgb.clip(0, 255).astype("uint8"))
    result.putalpha(image.getchannel("A"))
    return result


def shaded(image, model, layer, frame):
    """A thin dark rim where the model touches the ground; the picture keeps its own pixels."""
    foot = model.marks.get("shade", model.marks.get("foot"))  # models on thin legs have a mark for their shade
    density = image.width / layer.size[0]
    scale, ground = model.scale[layer.obj] * density, model.centre[layer.obj] * COS
    turn = angle(frame.turn, layer.directions)
    mask = Image.new("L", image.size, 0)
    if foot:
        grow = 0.10
        back, front, side = foot[0] - grow, foot[1] + grow, foot[2] + grow
        corners = []
        for u, v in (back, -side), (front, -side), (front, side), (back, side):
            x = u * math.cos(turn) - v * math.sin(turn) + 0.10
            y = (u * math.sin(turn) + v * math.cos(turn)) / 2 + ground - 0.02
            corners.append((image.width / 2 + x * scale, image.height / 2 + y * scale))
        ImageDraw.Draw(mask).polygon(corners, fill=150)
        mask = edge_fade(mask.filter(ImageFilter.GaussianBlur(0.11 * scale)), 5 * density)
    elif "muzzlelow" in model.marks and ANIMS[frame.anim] in ("crawl", "shot2"):
        # a soldier who lies flat: his own outline
        beneath = image.getchannel("A").point(lambda a: a * 0.6)
        mask.paste(beneath, (round(0.06 * scale), round(0.05 * scale)))
        mask = edge_fade(mask.filter(ImageFilter.GaussianBlur(0.07 * scale)), 3 * density)
    else:
        # a soldier: a spot beneath, longer when the soldier falls
        fall = frame.step / 7 if ANIMS[frame.anim] == "die" else 0
        x = image.width / 2 + (0.05 - 0.25 * fall * math.cos(turn)) * scale
        y = image.height / 2 + (ground - 0.125 * fall * math.sin(turn)) * scale
        rx = (0.34 + 0.45 * fall * abs(math.cos(turn))) * scale
        ry = (0.17 + 0.2 * fall * abs(math.sin(turn))) * scale
        ImageDraw.Draw(mask).ellipse((x - rx, y - ry, x + rx, y + ry), fill=125)
        mask = mask.filter(ImageFilter.GaussianBlur(0.07 * scale))
    return Image.alpha_composite(tinted((18, 17, 12), mask), image)


def edge_fade(mask, width):
    """A soft mask must not end in a straight cut where the frame ends."""
    w, h = mask.size
    ramp = lambda n: np.clip(np.minimum(np.arange(n) + 0.5, n - np.arange(n) - 0.5) / width, 0, 1)
    return Image.fromarray((np.asarray(mask) * ramp(h)[:, None] * ramp(w)[None, :]).astype("uint8"))
