"""Places the frames of a sheet.

A box is the visible part of a frame: x, y, width, height. Each function for a layout gets the boxes, the full sizes of
the frames and the size of the sheet. It returns the boxes that it used, their places and the size of the sheet, or no
places if there isn't enough room.
"""
import math

from art_world_lib.sheets import shelves


def bounds(image, alpha):
    """The smallest rectangle that contains all pixels with more than this alpha."""
    return image.getchannel("A").point(lambda a: 255 if a > alpha else 0).getbbox()


def visible(images, density):
    """The box of each frame in whole units."""
    boxes = []
    for image in images:
        box = bounds(image, 6) or (0, 0, density, density)
        x, y = box[0] // density, box[1] // density
        boxes.append((x, y, -(-box[2] // density) - x, -(-box[3] // density) - y))
    return boxes


class FreeSpace:
    """The largest free rectangles of a sheet (MaxRects); 1 unit to the edge, 2 between boxes."""

    def __init__(self, width, height):
        self.free = [(1, 1, width, height)]  # each box takes 2 units more to the right and below

    def put(self, w, h):
        """Where the shorter side leaves the smallest gap; None if there isn't enough room."""
        w, h = w + 2, h + 2
        gaps = [(min(fw - w, fh - h), max(fw - w, fh - h), x, y) for x, y, fw, fh in self.free if w <= fw and h <= fh]
        if not gaps:
            return None
        px, py = min(gaps, key=lambda gap: gap[:2])[2:]
        left = set()
        for x, y, fw, fh in self.free:
            if px >= x + fw or px + w <= x or py >= y + fh or py + h <= y:
                left.add((x, y, fw, fh))
                continue
            if px > x:
                left.add((x, y, px - x, fh))
            if px + w < x + fw:
                left.add((px + w, y, x + fw - px - w, fh))
            if py > y:
                left.add((x, y, fw, py - y))
            if py + h < y + fh:
                left.add((x, py + h, fw, y + fh - py - h))
        self.free = []
        for rect in sorted(left, key=lambda r: -r[2] * r[3]):
            if not any(is_inside(rect, other) for other in self.free):
                self.free.append(rect)
        return px, py


def is_inside(a, b):
    return a[0] >= b[0] and a[1] >= b[1] and a[0] + a[2] <= b[0] + b[2] and a[1] + a[3] <= b[1] + b[3]


def fitted(boxes, width, height):
    """Places in a sheet of this size, or None."""
    space, places = FreeSpace(width, height), [None] * len(boxes)
    for i in sorted(range(len(boxes)), key=lambda i: (-boxes[i][3], -boxes[i][2])):
        places[i] = space.put(*boxes[i][2:])
        if not places[i]:
            return None
    return places


def anywhere(boxes, sizes, sheet):
    if sheet:
        return boxes, fitted(boxes, *sheet), sheet
    width = max(64, int(math.sqrt(sum((b[2] + 2) * (b[3] + 2) for b in boxes)) * 1.02) // 8 * 8 + 8)
    places, height = shelves([b[2:] for b in boxes], width)  # quick for hundreds of frames
    return boxes, places if height <= 1200 else None, (width, height)


def in_grid(boxes, sizes, sheet):
    """Whole frames of one size."""
    w, h = sizes[0]
    columns = sheet[0] // (w + 2)
    places = [(1 + (w + 2) * (i % columns), 1 + (h + 2) * (i // columns)) for i in range(len(sizes))]
    return [(0, 0, w, h) for _ in sizes], places, sheet


def in_column(boxes, sizes, sheet):
    places, y = [], 1
    for box in boxes:
        places.append((1, y))
        y += box[3] + 2
    fits = y - 1 <= sheet[1] and max(box[2] for box in boxes) + 2 <= sheet[0]
    return boxes, places if fits else None, sheet


def in_row(boxes, sizes, sheet):
    """As high as the sheet."""
    places, x = [], 1
    for box in boxes:
        places.append((x, 0))
        x += box[2] + 2
    return [(x, 0, w, sheet[1]) for x, _, w, _ in boxes], places if x - 1 <= sheet[0] else None, sheet
