"""The whole map as the game draws it, without fog; zones, the army's place and units are marked."""
from PIL import Image, ImageDraw

from write import PICTURES

SCALE = 0.5
MARGIN = 200  # scene units round the map
ZONE = (255, 210, 40, 70)
SPAWN = (60, 140, 255, 70)
SIDES = {1: (40, 90, 255), 2: (230, 30, 20)}


def draw(writer, images, target):
    level = writer.level
    names = {PICTURES + number: name for name, number in writer.pictures.items()}
    loaded = {}

    def at(x, y):
        return ((x - y + level.height) * 32 + MARGIN) * SCALE, ((x + y) * 16 + MARGIN) * SCALE

    def picture(name):
        if name not in loaded:
            width, height = writer.sizes[name]
            with Image.open(images / (name + ".png")) as source:
                loaded[name] = source.convert("RGBA").resize(
                    (max(1, round(width * SCALE)), max(1, round(height * SCALE))), Image.LANCZOS)
        return loaded[name]

    size = [round(((level.width + level.height) * step + 2 * MARGIN) * SCALE) for step in (32, 16)]
    whole = Image.new("RGBA", size, (90, 90, 84, 255))
    for group in ("ground", "soil", "roads", "terrain", "Ob"):
        for owner, gid, cell in writer.placed:
            if owner == group:
                stamp = picture(names[gid])
                x, y = at(*cell)
                whole.alpha_composite(stamp, (max(0, round(x - stamp.width / 2)), max(0, round(y + 16 * SCALE - stamp.height))))
    marks = Image.new("RGBA", size)
    pen = ImageDraw.Draw(marks)
    for cells, colour in ((level.zone, ZONE), (level.spawn, SPAWN)):
        for x, y in cells:
            pen.polygon([at(x - 0.5, y - 0.5), at(x + 0.5, y - 0.5), at(x + 0.5, y + 0.5), at(x - 0.5, y + 0.5)], fill=colour)
    for side, kind, cell, _ in level.units:
        x, y = at(*cell)
        pen.ellipse([x - 5, y - 4, x + 5, y + 4], fill=SIDES[side], outline=(255, 255, 255))
        pen.text((x + 5, y - 6), str(kind), fill=(255, 255, 255))
    for x in range(10, level.width, 10):
        for y in range(10, level.height, 10):
            pen.text(at(x, y), f"{x},{y}", fill=(255, 255, 160), anchor="mm")
    whole.alpha_composite(marks)
    target.mkdir(parents=True, exist_ok=True)
    whole.convert("RGB").save(target / (level.name + ".png"))
