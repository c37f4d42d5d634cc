"""The map on the briefing table: ink and water colour on old paper."""
import json
import math

import numpy
from PIL import Image, ImageDraw, ImageFilter

SIZE = 926, 507
COLOURS = {"grass": (196, 196, 146), "field": (212, 194, 140), "mud": (190, 168, 128), "sand": (222, 208, 168),
           "snow": (222, 224, 220), "ice": (176, 196, 202)}


ARROW, ARROW_LENGTH = 1, 425  # pictures gui/missions/front1 to front5 and their width
LINE, CIRCLE, TROOPS = 2, 4, 5
OWN, ENEMY = 1, 2


def cell_size(level, width, height):
    return min(width * 0.96 / (level.width + level.height), height * 1.84 / (level.width + level.height))


def plan(level):
    """The pieces that move over the map: troops, their arrows growing toward the goal, and a ring round it. The layer
    they lie in is drawn at half height, so circles stay circles on the ground."""
    unit = cell_size(level, *SIZE)
    pieces = []  # type, side, then one state for each keyframe: x, y, x scale, y scale, rotation, shown

    aside = (level.width - level.height) / 2  # the middle of a long map

    def at(cell):
        x, y = cell
        return (x - y - aside) * unit, (x + y - (level.width + level.height) / 2) * unit

    def still(kind, side, place, scale, shown, turn=0):
        pieces.append((kind, side, [(*place, scale, scale, turn, seen) for seen in shown]))

    goals = [middle(part) for part in parts(c for c, number in level.zone.items() if number == 1)]
    goal = min(goals, key=lambda place: math.dist(place, middle(level.spawn)))
    held = not any(side == 2 and level.zone.get(cell) == 1 for side, _, cell, _ in level.units)
    arrows = list(level.arrows)
    if not arrows and held:
        entries = sorted({number for number in level.zone.values() if number >= 5})
        arrows = [(ENEMY, middle(c for c, n in level.zone.items() if n == entry), goal) for entry in entries]
    elif not arrows:
        arrows = [(OWN, middle(level.spawn), goal)]
    for place in goals:
        still(CIRCLE, OWN if held else ENEMY, at(place), 0.75, (1, 1, 1, 1) if held else (0, 0, 1, 1))
    for side, start, end in arrows:
        (ax, ay), (bx, by) = at(start), at(end)
        length, turn = math.hypot(bx - ax, by - ay), math.degrees(math.atan2(by - ay, bx - ax))
        states = []
        for part, shown in ((0.1, 0), (0.5, 1), (0.85, 1), (0.85, 1)):
            states.append((ax + (bx - ax) * part / 2, ay + (by - ay) * part / 2, length * part / ARROW_LENGTH,
                           0.5 + 0.4 * part, turn, shown))
        pieces.append((ARROW, side, states))
        still(TROOPS, side, (ax, ay), 0.6, (1, 1, 1, 1))
    if not held:
        for place in goals:
            still(TROOPS, ENEMY, at(place), 0.6, (1, 1, 1, 0))
    return [[{"objectId": number, "type": kind, "x": round(x), "y": round(y), "xScale": round(x_scale, 2),
              "yScale": round(y_scale, 2), "rotation": round(turn), "visibility": shown, "alliance": side}
             for number, (kind, side, states) in enumerate(pieces, 1)
             for x, y, x_scale, y_scale, turn, shown in (states[frame],)] for frame in range(4)]


def middle(cells):
    cells = list(cells)
    return sum(x for x, _ in cells) / len(cells), sum(y for _, y in cells) / len(cells)


def parts(cells):
    """Cells that hang together, also at corners."""
    rest = set(cells)
    while rest:
        part = [rest.pop()]
        for x, y in part:
            near = {(x + i, y + j) for i in (-1, 0, 1) for j in (-1, 0, 1)} & rest
            rest -= near
            part += near
        yield part


def write_plans(levels, folder, anew):
    """Puts the plans into the tables of missions, column `animation`, where it is empty or the map is named in `anew`.

    All others may have been drawn by hand, in the game's editor.
    """
    for table in ("missions", "missions_ger", "missions_usa", "pack_missions"):
        path = folder / (table + ".tsv")
        lines = [line.split("\t") for line in path.read_text().splitlines()]
        if "animation" not in lines[0]:
            lines = [line + ["animation" if number == 0 else ""] for number, line in enumerate(lines)]
        place, name = lines[0].index("animation"), lines[0].index("map_id")
        for line in lines[1:]:
            line += [""] * (len(lines[0]) - len(line))
            if line[name] in levels and (not line[place] or line[name] in anew):
                line[place] = json.dumps(plan(levels[line[name]]), separators=(",", ":"))
        path.write_text("\n".join("\t".join(line) for line in lines) + "\n")


def draw(level, target):
    scale = 2
    width, height = SIZE[0] * scale, SIZE[1] * scale
    unit = cell_size(level, width, height)

    aside = (level.width - level.height) / 2

    def at(x, y):
        return width / 2 + (x - y - aside) * unit, height / 2 + (x + y - (level.width + level.height) / 2) * unit / 2

    paper = Image.new("RGB", (width, height), (206, 190, 150))
    pen = ImageDraw.Draw(paper)

    def cells(chosen, colour, grow=0.0):
        for x, y in chosen:
            a, b = x - 1 - grow, y - 1 - grow
            c, d = x + grow, y + grow
            pen.polygon([at(a, b), at(c, b), at(c, d), at(a, d)], fill=colour)

    pen.polygon([at(0, 0), at(level.width, 0), at(level.width, level.height), at(0, level.height)],
                fill=COLOURS.get(level.base, COLOURS["grass"]))
    for (bx, by), kind in level.ground.items():
        cells([(bx * 5 + i, by * 5 + j) for i in range(1, 6) for j in range(1, 6)], COLOURS.get(kind, COLOURS["grass"]))
    cells(level.hill, (186, 172, 122), 0.2)
    cells(level.water | level.deep, (128, 158, 168), 0.2)
    paper = paper.filter(ImageFilter.GaussianBlur(5))
    pen = ImageDraw.Draw(paper)
    for x, y in sorted(level.roads):
        for near in ((x + 1, y), (x, y + 1)):
            if near in level.roads:
                pen.line([at(x - 0.5, y - 0.5), at(near[0] - 0.5, near[1] - 0.5)], fill=(146, 104, 66), width=7)
    for (x, y), along in level.rails.items():  # as maps draw them: a line with sleepers
        dx, dy = (0.5, 0) if along == "x" else (0, 0.5)
        pen.line([at(x - 0.5 - dx, y - 0.5 - dy), at(x - 0.5 + dx, y - 0.5 + dy)], fill=(64, 58, 54), width=4)
        pen.line([at(x - 0.5 - dy, y - 0.5 - dx), at(x - 0.5 + dy, y - 0.5 + dx)], fill=(64, 58, 54), width=3)
    for name, (x, y) in level.things:
        if name.startswith("tree"):
            px, py = at(x - 0.5, y - 0.5)
            pen.ellipse([px - 7, py - 9, px + 7, py + 5], fill=(122, 138, 88), outline=(88, 100, 62))
    for x, y in level.trench:
        for near in ((x + 1, y), (x, y + 1)):
            if near in level.trench:
                pen.line([at(x - 0.5, y - 0.5), at(near[0] - 0.5, near[1] - 0.5)], fill=(92, 60, 44), width=9)
    from level import BUILDINGS
    for kind, (x, y), _ in level.buildings:
        w, h = BUILDINGS[kind]
        corners = [at(x - 1 - w, y - 1 - h), at(x - 1, y - 1 - h), at(x - 1, y - 1), at(x - 1 - w, y - 1)]
        pen.polygon(corners, fill=(150, 70, 54) if not kind.startswith("bridge") else (120, 112, 100), outline=(70, 40, 34))
    # Stains of old paper. Fine grain would make the files ten times as large.
    stains = numpy.random.default_rng(3).normal(0, 6, (height // 110, width // 110))
    stains = numpy.asarray(Image.fromarray(stains.astype("float32")).resize((width, height), Image.BICUBIC))
    y, x = numpy.mgrid[0:height, 0:width]
    edge = numpy.clip(numpy.minimum.reduce([x, y, width - x, height - y]) / 60, 0.72, 1)
    toned = numpy.asarray(paper).astype("float32") * edge[..., None] + stains[..., None]
    paper = Image.fromarray(numpy.clip(toned, 0, 255).astype("uint8")).resize(SIZE, Image.LANCZOS)
    target.parent.mkdir(parents=True, exist_ok=True)
    paper.quantize(64, dither=Image.Dither.NONE).save(target, optimize=True)
