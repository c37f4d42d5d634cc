"""Renders the sheet of a unit."""
import io
import json
import math
import os
import subprocess

from PIL import Image, ImageFilter

from . import packing
from .finish import crisp, outlined, shaded, tinted
from .units import SHEETS


def render(model):
    """Makes the model smaller until its views fit the sheet."""
    unit = model.unit
    model.fit()
    for _ in range(12):
        images = [image for layer in model.layers for image in finished(model, layer)]
        if write(unit, model.layers, images):
            return
        smaller = 0.96
        if unit.sheet:  # how small would fit, before rendering again
            boxes = packing.visible(images, unit.layout.density)
            while smaller > 0.6 and not packing.fitted(
                    [(x, y, math.ceil(w * smaller), math.ceil(h * smaller)) for x, y, w, h in boxes], *unit.sheet):
                smaller -= 0.02
        for obj in model.scale:
            model.scale[obj] *= smaller - 0.01
    raise RuntimeError("views never fit the sheet")


def finished(model, layer):
    """The layer's frames as they are in the sheet."""
    unit = model.unit
    reach = model.reach(layer) - 0.09  # room for the muzzle brake's own thickness
    images = model.views(unit, layer, reach, unit.layout.density)
    if layer.obj == "PlaneShadow":
        return [tinted((0, 0, 0), image.getchannel("A").filter(ImageFilter.GaussianBlur(1.6))) for image in images]
    images = [crisp(image) for image in images]
    if unit.layout.has_outline:
        images = [outlined(image, 0.55) for image in images]
    if unit.layout.has_shade and not unit.is_boat() and layer.obj != "Turret":
        images = [shaded(image, model, layer, frame) for image, frame in zip(images, layer.frames)]
    return images


def write(unit, layers, images):
    """Returns False if the frames don't fit the sheet."""
    density = unit.layout.density
    sizes = [layer.size for layer in layers for _ in layer.frames]
    names = [frame.name for layer in layers for frame in layer.frames]
    boxes, places, (width, height) = unit.layout.place(packing.visible(images, density), sizes, unit.sheet)
    if not places:
        return False
    sheet = Image.new("RGBA", (width * density, height * density))
    frames = []
    for image, (x, y, w, h), place, size in zip(images, boxes, places, sizes):
        part = image.crop((x * density, y * density, (x + w) * density, (y + h) * density))
        sheet.paste(part, (place[0] * density, place[1] * density))
        frames.append([*place, w, h] + ([x, y, *size] if (w, h) != size else []))
    path = os.path.join(SHEETS, unit.pic)
    os.makedirs(os.path.dirname(path), exist_ok=True)
    save_png(sheet, path + ".png", unit.layout.colours)
    with open(path + ".json", "w") as f:
        f.write('{"width": %d, "height": %d,\n"frames": %s,\n"names": %s}\n' %
                (width, height, json.dumps(frames), json.dumps(names)))
    return True


def save_png(image, path, colours=256):
    """Written in one go, so that an interrupted run leaves no half picture."""
    plain = io.BytesIO()
    image.save(plain, "PNG", compress_level=1)
    done = subprocess.run(["nice", "-n", "15", "pngquant", "--speed", "3", "--strip", str(colours), "-"],
                          input=plain.getvalue(), capture_output=True)
    if done.returncode:
        raise RuntimeError("pngquant: " + done.stderr.decode())
    with open(path, "wb") as f:
        f.write(done.stdout)
