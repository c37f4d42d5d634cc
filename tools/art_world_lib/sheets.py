"""Packs frames into one picture and describes them for the engine."""
import json

import numpy as np
from PIL import Image


def content_box(frame, density):
    """The visible part of a frame in logical units, or one unit where nothing is visible."""
    if frame.mode == "RGBA":
        box = frame.getchannel("A").point(lambda a: 255 if a > 3 else 0).getbbox()
    else:
        box = frame.convert("L").point(lambda v: 255 if v > 3 else 0).getbbox()
    if not box:
        return 0, 0, 1, 1
    x0, y0 = box[0] // density, box[1] // density
    x1, y1 = -(-box[2] // density), -(-box[3] // density)
    return x0, y0, x1 - x0, y1 - y0


def shelves(sizes, width):
    """Places boxes in rows, tallest first; 1 unit to the edge, 2 between. Returns places and the height used."""
    places = [None] * len(sizes)
    x, y, row = 1, 1, 0
    for i in sorted(range(len(sizes)), key=lambda i: (-sizes[i][1], -sizes[i][0], i)):
        w, h = sizes[i]
        if x + w + 1 > width:
            x, y, row = 1, y + row + 2, 0
        places[i] = (x, y)
        x, row = x + w + 2, max(row, h)
    return places, y + row + 1


def pack(frames, sizes, density, trim):
    """Returns the sheet picture and its description. Black is nothing in an additive sheet, as clear is elsewhere."""
    boxes = []
    for frame, (w, h) in zip(frames, sizes):
        assert frame.size == (w * density, h * density), (frame.size, w, h, density)
        boxes.append(content_box(frame, density) if trim else (0, 0, w, h))
    area = sum((b[2] + 2) * (b[3] + 2) for b in boxes)
    width = max(max(b[2] for b in boxes) + 2, int(area**0.5 * 1.03))
    while True:
        places, height = shelves([b[2:] for b in boxes], width)
        if height <= width * 1.12:
            break
        width = int(width * 1.03) + 1
    mode = frames[0].mode
    sheet = Image.new(mode, (width * density, height * density))
    rects = []
    for frame, box, place, (w, h) in zip(frames, boxes, places, sizes):
        bx, by, bw, bh = box
        part = frame.crop((bx * density, by * density, (bx + bw) * density, (by + bh) * density))
        sheet.paste(part, (place[0] * density, place[1] * density))
        rects.append([*place, bw, bh, bx, by, w, h] if trim else [*place, bw, bh])
    return sheet, {"width": width, "height": height, "frames": rects}


def write_description(path, names, layout):
    lines = ",\n".join("    " + json.dumps(f) for f in layout["frames"])
    path.write_text(
        "{\n"
        f'  "width": {layout["width"]},\n  "height": {layout["height"]},\n'
        f'  "frames": [\n{lines}\n  ],\n'
        f'  "names": {json.dumps(names)}\n'
        "}\n")


def faults(layout, names, sizes):
    """Compares a description with the names and full sizes of the frames that the sheet should have."""
    if layout["names"] != names or len(layout["frames"]) != len(names):
        return ["names, order or number of frames"]
    found = []
    taken = np.zeros((layout["height"], layout["width"]), bool)
    for name, (x, y, w, h, *trim), size in zip(names, layout["frames"], sizes):
        left, top, *full = trim or (0, 0, w, h)
        if tuple(full) != tuple(size):
            found.append(f"{name}: full size {full}, not {size}")
        if min(left, top) < 0 or left + w > size[0] or top + h > size[1]:
            found.append(f"{name}: leaves its frame")
        if min(x, y) < 0 or x + w > layout["width"] or y + h > layout["height"]:
            found.append(f"{name}: leaves the sheet")
        if taken[y:y + h, x:x + w].any():
            found.append(f"{name}: overlaps")
        taken[y:y + h, x:x + w] = True
    return found
