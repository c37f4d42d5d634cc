"""Contact sheets: units as the battle shows them, in some directions."""
import json
import math
import os

import numpy as np
from PIL import Image, ImageDraw

from .model import angle
from .units import GEOMETRY, SHEETS, described

TURNS = 0, 2, 4, 6, 8, 10, 12, 15


def cut(pic, names):
    """These frames of a sheet at their full size."""
    description = described(pic)
    sheet = Image.open(os.path.join(SHEETS, pic + ".png")).convert("RGBA")
    density = sheet.width // description["width"]
    found = {}
    for name, (x, y, w, h, *trim) in zip(description["names"], description["frames"]):
        if name in names:
            left, top, *size = [n * density for n in trim or (0, 0, w, h)]
            found[name] = Image.new("RGBA", size)
            part = sheet.crop((x * density, y * density, (x + w) * density, (y + h) * density))
            found[name].paste(part, (left, top))
    return [found[name] for name in names], density


def towards(layer, turn, column):
    """The name of a frame that looks into this direction. The poses are spread over the columns."""
    frames = [frame for frame in layer.frames if frame.turn == turn * layer.directions // 16] or layer.frames
    return frames[column * len(frames) // len(TURNS)].name


def composed(unit, column):
    """Hull and turret put together by the data of the units table. In the last column, the turret looks aside."""
    turn = TURNS[column]
    layers = unit.layers()
    if layers[-1].obj != "Turret":
        (hull,), density = cut(unit.pic, [towards(layers[0], turn, column)])
        return hull, density
    aside = (turn + 3) % 16 if column == len(TURNS) - 1 else turn
    (hull, turret), density = cut(unit.pic, [towards(layers[0], turn, column), towards(layers[1], aside, column)])
    canvas = Image.new("RGBA", (hull.width + 160 * density, hull.height + 100 * density))
    with open(GEOMETRY) as f:
        place = json.load(f)[unit.pic]
    x = place["tower_position"] * math.cos(angle(turn))
    y = place["tower_position"] / 2 * math.sin(angle(turn)) + place["tower_offset_y"]
    for image, left, top in (hull, 0, 0), (turret, x, y):
        canvas.alpha_composite(image, (max(0, int(canvas.width / 2 + left * density - image.width / 2)),
                                       max(0, int(canvas.height / 2 + top * density - image.height / 2))))
    return canvas, density


def sheet(units, path, zoom):
    """Each unit in a row, on the colour of the battle's ground."""
    rows = []
    for unit in units:
        row = []
        for column in range(len(TURNS)):
            image, density = composed(unit, column)
            image = image.crop(image.getbbox())
            scale = zoom * 2 / density
            row.append(image.resize((max(1, int(image.width * scale)), max(1, int(image.height * scale))),
                                    Image.LANCZOS))
        rows.append(row)
    heights = [max(image.height for image in row) + 24 for row in rows]
    width = max(sum(image.width + 18 for image in row) for row in rows) + 90
    grain = np.random.default_rng(1).normal(0, 5, (sum(heights), width, 1))
    page = Image.fromarray((np.array((96, 112, 52)) + grain).astype("uint8"))
    pen, y = ImageDraw.Draw(page), 0
    for unit, row, height in zip(units, rows, heights):
        pen.text((4, y + 4), unit.pic, fill=(255, 255, 255))
        x = 84
        for image in row:
            page.paste(image, (x, y + (height - image.height) // 2), image)
            x += image.width + 18
        y += height
    page.save(path)
    print(path, page.size)
