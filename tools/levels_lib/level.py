"""Reads the statements of a map and carries them out on a grid of cells. Cells count from 1; x grows to the lower right of
the screen, y to the lower left."""
import inspect
import json
import math
import pathlib
import random
import re
import zlib
from typing import NamedTuple

from tables import FOLDER, rows

SOURCES = pathlib.Path(__file__).resolve().parents[2] / "content/levels"

GROUND_BLOCK = 5  # a ground picture covers 5 x 5 cells


def geometry():
    """Measured on the pictures. Values that the building editor saved in the table override them."""
    houses = json.loads((FOLDER / "buildings_ingame_geometry.json").read_text())
    for row in rows("buildings_ingame"):
        if row["pic"] in houses:
            houses[row["pic"]] |= {name: json.loads(row[name])
                                   for name in ("width", "height", "selection_points") if row.get(name)}
    return {name.removeprefix("buildings/"): house for name, house in houses.items()}


GEOMETRY = geometry()
UNITS = {row["id"] for row in rows("units")}
BUILDINGS = {name: (row["width"], row["height"]) for name, row in GEOMETRY.items()}  # cells that it covers
HEIGHTS = {  # heights of the walls; a bridge has none
    name: row["selection_points"][1][1] - row["selection_points"][2][1] if row["selection_points"] else 0
    for name, row in GEOMETRY.items()}
ROOF = 50  # height of a roof above the walls
GROUNDS = ("ice", "grass", "field", "mud", "sand", "snow", "water")  # each covers the edges of those before it
HIGHEST = 20  # greatest reach of a hill, in cells
FENCES = ("fence", "wall", "hedge")
MOST_MEN = 100  # in a house, or round a cell
MINES, LOCOMOTIVE = (63, 64), 88  # kinds of units
PATCHES = {"mud": (1, 2), "ploughed": (3, 4), "dry": (5, 6), "lush": (7,), "flowers": (8,), "pond": (9, 10),
           "shelled": (11,), "snow": (12,), "ford": (13,)}
PONDS = {9: (26, 40), 10: (13, 18)}  # squared radius in cells of the deep part, and of the whole pond


class Unit(NamedTuple):
    side: int
    kind: int
    cell: tuple
    facing: int


class Garrison(NamedTuple):
    kind: int
    men: int
    side: int


class Building(NamedTuple):
    kind: str
    cell: tuple  # the free one in front
    garrison: Garrison | None = None


class Problem(Exception):
    pass


def whole(word, least, most):
    """The word as a number from `least` to `most`."""
    if not word.isdecimal() or not least <= int(word) <= most:
        raise Problem(f"{word} is no number from {least} to {most}")
    return int(word)


def decimal(word):
    if not re.fullmatch(r"\d+(\.\d+)?", word):
        raise Problem(f"{word} is no number")
    return float(word)


def unit_id(word):
    if word not in UNITS:
        raise Problem(f"there is no unit {word}")
    return int(word)


def size_of(word):
    match = re.fullmatch(r"(\d+)x(\d+)", word)
    if not match:
        raise Problem(f"{word} is no size")
    return int(match[1]), int(match[2])


def around(cells, far):
    """These cells and their neighbours."""
    steps = range(-far, far + 1)
    return {(x + i, y + j) for x, y in cells for i in steps for j in steps}


class Level:
    def __init__(self, name, lines):
        self.name = name
        self.width = self.height = 70
        self.base, self.winter = "grass", False
        self.ground = {}      # block -> kind
        self.rails = {}       # cell -> x or y
        self.roads, self.trench = set(), set()
        self.closed, self.no_tanks, self.blocks_fire = set(), set(), set()
        self.spawn, self.zone, self.hill, self.sea = {}, {}, {}, {}
        self.ditch = set()    # trenches that stop tanks
        self.water, self.deep = set(), set()
        self.staged = False   # units stand in the staging editor's layer too
        self.patches, self.things, self.buildings, self.units = [], [], [], []
        self.trains = {}      # direction and cars, by the locomotive's cell
        self.arrows = []      # on the briefing's map: side, from, to
        self.wild = []        # plants, where nothing else is
        self.tilled = set()   # fields, without wild plants
        self.taken = set()    # nothing grows here
        self.random = random.Random(zlib.crc32(name.encode()))
        for number, line in enumerate(lines, 1):
            try:
                self.say(line)
            except KeyError as error:
                raise Problem(f"{name}:{number}: {line.strip()}: there is no {error}")
            except Exception as error:  # the line of the map says more than a traceback
                raise Problem(f"{name}:{number}: {line.strip()}: {error}")

    def say(self, line):
        words = line.split("#")[0].split()
        if words:
            statement = getattr(self, "do_" + words[0].replace("-", "_"), None)
            if not statement:
                raise Problem("no such word")
            signature = inspect.signature(statement)
            try:
                signature.bind(*words[1:])
            except TypeError:
                raise Problem(f"its words are {signature}")
            statement(*words[1:])

    # --- places ---
    def cell(self, text):
        match = re.fullmatch(r"(\d+),(\d+)", text)
        if not match:
            raise Problem(f"{text} is no cell")
        return int(match[1]), int(match[2])

    def area(self, at, size):
        (x, y), (w, h) = self.cell(at), size_of(size)
        return [(x + i, y + j) for j in range(h) for i in range(w) if x + i <= self.width and y + j <= self.height]

    def line(self, points, diagonal=False):
        """Cells from point to point; without diagonals each one touches the next at a side."""
        cells = []
        stops = [self.cell(point) for point in points]
        for (x, y), (to_x, to_y) in zip(stops, stops[1:]):
            steps_x, steps_y = abs(to_x - x), abs(to_y - y)
            dx, dy = (to_x > x) - (to_x < x), (to_y > y) - (to_y < y)
            cells.append((x, y))
            done_x = done_y = 0
            while done_x < steps_x or done_y < steps_y:
                if done_y >= steps_y or (done_x < steps_x and (done_x + 0.5) * steps_y < (done_y + 0.5) * steps_x):
                    x, done_x = x + dx, done_x + 1
                else:
                    y, done_y = y + dy, done_y + 1
                cells.append((x, y))
        return [c for i, c in enumerate(cells) if i == 0 or c != cells[i - 1]] or stops

    def on_map(self, cell):
        return 1 <= cell[0] <= self.width and 1 <= cell[1] <= self.height

    # --- land ---
    def do_size(self, size):
        self.width, self.height = size_of(size)

    def do_ground(self, kind, at=None, size="1x1"):
        if kind not in GROUNDS:
            raise KeyError(kind)
        if at is None:
            self.base = kind
            return
        for x, y in self.area(at, size):
            self.ground[(x - 1) // GROUND_BLOCK, (y - 1) // GROUND_BLOCK] = kind

    def do_winter(self):
        self.winter = True

    def do_water(self, at, size):
        self.water.update(self.area(at, size))

    def do_deep(self, at, size):
        """Water for ships. Its outermost cells are closed, so that units can't walk in and ships can't run ashore."""
        self.deep.update(self.area(at, size))

    def do_river(self, width, *points):
        wide = whole(width, 1, self.width)
        for x, y in self.line(points):
            for i in range(wide):
                for j in range(wide):
                    self.water.add((x + i - wide // 2, y + j - wide // 2))

    def do_patch(self, kind, *cells):
        for at in cells:
            self.patches.append((self.random.choice(PATCHES[kind]), self.cell(at)))

    def do_pond(self, *cells):
        """A round pond. Units cross it only on a road, but can use its shallow edge."""
        for at in cells:
            self.do_patch("pond", at)
            disc = self.disc(*self.patches[-1], 0)
            self.closed |= disc
            self.tilled |= disc

    def disc(self, number, middle, part):
        """Cells of a pond: the deep ones, or all that are wet."""
        return {(middle[0] + i, middle[1] + j) for i in range(-6, 7) for j in range(-6, 7)
                if i * i + j * j <= PONDS[number][part]}

    def do_road(self, *points):
        """A road. Straight pieces look best on the screen, so it turns twice half way if its ends aren't on a line."""
        stops = [self.cell(point) for point in points]
        way = [stops[0]]
        for (x, y), (to_x, to_y) in zip(stops, stops[1:]):
            if x != to_x and y != to_y:
                if abs(to_x - x) >= abs(to_y - y):
                    middle = (x + to_x) // 2
                    way += [(middle, y), (middle, to_y)]
                else:
                    middle = (y + to_y) // 2
                    way += [(x, middle), (to_x, middle)]
            way.append((to_x, to_y))
        self.roads.update(c for c in self.line([f"{x},{y}" for x, y in way]) if self.on_map(c))

    def do_rail(self, start, end):
        """A straight track. Trains of the mission script go from one of its ends to the other."""
        (ax, ay), (bx, by) = self.cell(start), self.cell(end)
        if ax != bx and ay != by:
            raise Problem("a railway is straight")
        self.rails.update({cell: "x" if ay == by else "y" for cell in self.line([start, end])})

    def do_hill(self, at, size, reach="3", noart=""):
        if noart not in ("", "noart"):
            raise KeyError(noart)
        self.hill.update(dict.fromkeys(self.area(at, size), (whole(reach, 1, HIGHEST), noart == "noart")))

    # --- things ---
    def build(self, kind, cell, garrison=None):
        """garrison: 2*38x3 = side 2, unit 38, three men"""
        if kind not in BUILDINGS:
            raise KeyError(kind)
        if garrison:
            match = re.fullmatch(r"([12])\*(\d+)x(\d+)", garrison)
            if not match:
                raise Problem(f"{garrison} is no garrison; 2*38x3 is one")
            garrison = Garrison(unit_id(match[2]), whole(match[3], 1, MOST_MEN), int(match[1]))
        self.buildings.append(Building(kind, cell, garrison or None))

    def do_house(self, kind, at, garrison=None):
        self.build(kind, self.cell(at), garrison)

    def do_bridge(self, way, at):
        self.build("bridge-" + way, self.cell(at))

    def tree(self, cell):
        self.things.append(("tree%d" % self.random.randint(1, 8), cell))

    def bush(self, cell):
        self.things.append(("bush%d" % self.random.randint(1, 4), cell))

    def do_wood(self, at, size, density="0.5"):
        """Round and ragged; a wood at the map's edge goes on behind it."""
        cells = self.area(at, size)
        left, top = cells[0]
        right, bottom = cells[-1]
        if left == 1:
            left -= right - left
        if top == 1:
            top -= bottom - top
        if right == self.width:
            right += right - max(left, 1)
        if bottom == self.height:
            bottom += bottom - max(top, 1)
        for x, y in cells:
            across = abs(2 * x - left - right) / (right - left + 1)
            down = abs(2 * y - top - bottom) / (bottom - top + 1)
            ragged = 0.12 * math.sin(x * 1.3 + y * 0.7) + 0.1 * math.sin(y * 1.9 - x * 0.4)
            depth = 1 + ragged - (across ** 3 + down ** 3) ** (1 / 3)
            if depth < 0:
                if depth > -0.15 and self.random.random() < 0.2:
                    self.bush((x, y))
            elif self.random.random() < decimal(density) * (0.7 if depth < 0.15 else 1):
                self.tree((x, y))
            else:
                self.no_tanks.add((x, y))
                if self.random.random() < 0.15:
                    self.bush((x, y))

    def do_border(self, depth="4", density="0.5"):
        """Trees along the map's edge, in tongues up to this deep; roads and zones stay open."""
        for y in range(1, self.height + 1):
            for x in range(1, self.width + 1):
                edge = min(x - 1, y - 1, self.width - x, self.height - y)
                along = x if min(y - 1, self.height - y) == edge else y
                wave = 0.55 + 0.3 * math.sin(along * 0.37 + x // 40) + 0.25 * math.sin(along * 0.83 + 2 * (y // 40))
                if edge < decimal(depth) * wave and self.random.random() < decimal(density):
                    self.wild.append(("tree", (x, y)))

    def do_scatter(self, share="0.012"):
        """Lone trees, bushes and stones in groups over the open ground."""
        for _ in range(int(self.width * self.height * decimal(share) / 3)):
            x, y = self.random.randint(2, self.width - 1), self.random.randint(2, self.height - 1)
            kind = self.random.choice(("tree", "tree", "bush", "bush", "rock"))
            for _ in range(self.random.randint(1, 5)):
                self.wild.append((kind, (x + self.random.randint(-2, 2), y + self.random.randint(-2, 2))))

    def do_orchard(self, at, size):
        for x, y in self.area(at, size):
            if (x - self.cell(at)[0]) % 3 == 0 and (y - self.cell(at)[1]) % 3 == 0:
                self.things.append(("tree1", (x, y)))
            self.tilled.add((x, y))

    def do_field(self, kind, at, size, edge="hedge"):
        """Ploughed land or a meadow with a hedge, fence or wall round it; gates are two cells wide."""
        if edge not in (*FENCES, "open"):
            raise KeyError(edge)
        x, y = self.cell(at)
        w, h = size_of(size)
        for i in range(x + 2, x + w - 1, 4):
            for j in range(y + 2, y + h - 1, 4):
                self.patches.append((self.random.choice(PATCHES[kind]), (i, j)))
        self.tilled.update(self.area(at, f"{w + 1}x{h + 1}"))
        if edge == "open":
            return
        corners = [(x, y), (x + w, y), (x + w, y + h), (x, y + h), (x, y)]
        for (ax, ay), (bx, by) in zip(corners, corners[1:]):
            cells = self.line([f"{ax},{ay}", f"{bx},{by}"])[:-1]
            gate = len(cells) // 2
            way = "-x" if ay == by else "-y"
            self.things += [(edge + way, cell) for i, cell in enumerate(cells) if i not in (gate, gate - 1)]

    def do_farm(self, at):
        """Barn, hut and haystacks in a fenced yard of 11 x 9 cells: open toward the lower right, a gate above."""
        x, y = self.cell(at)
        self.buildings += [Building("barn1", (x + 6, y + 5)), Building("hut1", (x + 10, y + 4))]
        self.patches.append((self.random.choice(PATCHES["snow" if self.winter else "dry"]), (x + 6, y + 6)))
        self.things += [("haystack", (x + 2, y + 7)), ("haystack", (x + 3, y + 8))]
        self.things += [("fence-x", (x + i, y)) for i in range(11) if i not in (3, 4)]
        self.things += [("fence-y", (x, y + i)) for i in range(1, 9)]
        self.things += [("fence-x", (x + i, y + 9)) for i in range(7)]
        self.tree((x + 8, y + 8))

    def do_street(self, start, end, *houses):
        """Houses on both sides of a straight road, in turn.
        Each is a kind, or kind=garrison; "-" leaves a gap."""
        (ax, ay), (bx, by) = self.cell(start), self.cell(end)
        along_x = ay == by
        places = [min(ax, bx) if along_x else min(ay, by)] * 2  # of the next house on each side
        last = max(ax, bx) if along_x else max(ay, by)
        for number, word in enumerate(houses):
            side = number % 2
            if word == "-":
                places[side] += 4
                continue
            kind, _, garrison = word.partition("=")
            w, h = BUILDINGS[kind]
            length, depth = (w, h) if along_x else (h, w)
            place = places[side]
            if place + length > last + 1:
                raise Problem(f"the street is full before {word}")
            across = (ay if along_x else ax) + (depth + 2 if side else -1)
            front = place + length
            cell = (front, across) if along_x else (across, front)
            self.build(kind, cell, garrison)
            behind = (ay if along_x else ax) + (depth + 3 if side else -depth - 3)
            for i in range(0, length + 2, 2):
                if self.random.random() < 0.5:
                    self.wild.append(("tree", (place + i, behind) if along_x else (behind, place + i)))
            places[side] = front + self.random.randint(1, 2)

    def do_include(self, name):
        """Includes all statements of another map."""
        for line in (SOURCES / (name + ".txt")).read_text().splitlines():
            self.say(line)

    def do_staged(self):
        self.staged = True

    def do_trees(self, *cells):
        for at in cells:
            self.tree(self.cell(at))

    def do_avenue(self, gap, *points):
        for cell in self.line(points)[::whole(gap, 1, self.width)]:
            self.tree(cell)

    def do_rocks(self, *cells):
        for at in cells:
            self.things.append(("rock%d" % self.random.randint(1, 4), self.cell(at)))

    def do_haystack(self, *cells):
        for at in cells:
            self.things.append(("haystack", self.cell(at)))

    def do_post(self, *cells):
        """Sandbags and a flag, which mark a place that has to be held."""
        for at in cells:
            self.things.append(("post", self.cell(at)))

    def do_poles(self, gap, *points):
        self.things += [("pole", cell) for cell in self.line(points)[::whole(gap, 1, self.width)]]

    def barrier(self, kind, points):
        cells = self.line(points)
        for i, (x, y) in enumerate(cells):
            near = cells[min(i + 1, len(cells) - 1)] if i + 1 < len(cells) else cells[i - 1]
            way = "-x" if near[0] != x else "-y"
            self.things.append((kind + way, (x, y)))

    def do_fence(self, *points):
        self.barrier("fence", points)

    def do_wall(self, *points):
        self.barrier("wall", points)

    def do_hedge(self, *points):
        self.barrier("hedge", points)

    def do_trench(self, *points):
        self.trench.update(self.line(points))

    def do_ditch(self, *points):
        """Two cells wide, so that no vehicle slips through at a corner."""
        cells = {(x + i, y + j) for x, y in self.line(points) for i in (0, 1) for j in (0, 1)}
        self.trench |= cells
        self.ditch |= cells
        self.no_tanks |= cells

    def do_block(self, at, size="1x1"):
        self.closed.update(self.area(at, size))

    # --- battle ---
    def do_spawn(self, at, size, side="0"):
        for cell in self.area(at, size):
            self.spawn[cell] = whole(side, 0, 2)

    def do_zone(self, number, at, size="1x1"):
        zone = whole(number, 1, 99)
        for cell in self.area(at, size):
            if self.zone.setdefault(cell, zone) != zone:
                raise Problem(f"{cell} belongs to zone {self.zone[cell]} already")

    def do_sea(self, kind, at, size="1x1"):
        for cell in self.area(at, size):
            self.sea[cell] = {"dock": 1, "landing": 2}[kind]

    def post_units(self, side, kind, facing, places):
        """places: 20,30 or 20,30*5 for five on that cell, who spread out when the map is finished"""
        if not places:
            raise Problem("a unit, its facing, then cells")
        if unit_id(kind) == LOCOMOTIVE:
            raise Problem("a locomotive and its cars are a `train`")
        for place in places:
            at, star, count = place.partition("*")
            unit = Unit(side, unit_id(kind), self.cell(at), whole(facing, 1, 16))
            self.units += [unit] * (whole(count, 1, MOST_MEN) if star else 1)

    def do_enemy(self, kind, facing, *places):
        self.post_units(2, kind, facing, places)

    def do_friend(self, kind, facing, *places):
        self.post_units(1, kind, facing, places)

    def do_arrow(self, side, start, end):
        self.arrows.append(({"own": 1, "enemy": 2}[side], self.cell(start), self.cell(end)))

    def do_train(self, side, at, direction, cars):
        for car in cars.split(","):
            unit_id(car)
        self.trains[self.cell(at)] = whole(direction, 1, 4), cars
        self.units.append(Unit(whole(side, 1, 2), LOCOMOTIVE, self.cell(at), 1))

    def do_mirror(self):
        """Repeats all statements so far, rotated by 180 degrees, so that the map is fair for two armies. Zones 2 and 3,
        and 4 and 5, change places, and so do the sides."""
        turn = lambda cell: (self.width + 1 - cell[0], self.height + 1 - cell[1])
        blocks = lambda size: (size + GROUND_BLOCK - 1) // GROUND_BLOCK - 1
        zones, sides = {2: 3, 3: 2, 4: 5, 5: 4}, {1: 2, 2: 1}
        for cells in (self.roads, self.closed, self.no_tanks, self.trench, self.ditch, self.water, self.deep, self.tilled):
            cells.update([turn(cell) for cell in cells])
        for marks, others in ((self.hill, {}), (self.sea, {}), (self.zone, zones), (self.spawn, sides)):
            for cell, mark in list(marks.items()):
                marks.setdefault(turn(cell), others.get(mark, mark))
        for (x, y), kind in list(self.ground.items()):
            self.ground.setdefault((blocks(self.width) - x, blocks(self.height) - y), kind)
        for things in (self.things, self.wild, self.patches):
            things[:] = [both for name, cell in things for both in ((name, cell), (name, turn(cell)))]
        for kind, (x, y), garrison in list(self.buildings):
            w, h = BUILDINGS[kind]
            self.buildings.append(Building(kind, (self.width + 2 - x + w, self.height + 2 - y + h), garrison))

    # --- what the statements mean ---
    def start_cells(self):
        """The start of each side's army on an online map."""
        return {side: cell for cell, side in self.spawn.items() if side}

    def army(self, start):
        """The cells that an army takes on an online map."""
        return [(start[0] + i, start[1] + j) for i in range(-4, 6) for j in range(-4, 6)]

    def footprint(self, kind, at):
        """The cells that a house covers. They lie behind the cell `at`, which isn't one of them."""
        w, h = BUILDINGS[kind]
        return {(at[0] - 1 - i, at[1] - 1 - j) for i in range(w) for j in range(h)}

    def land(self, bx, by):
        """The ground that a block shows: water, if it covers most of it."""
        steps = range(1, GROUND_BLOCK + 1)
        wet = sum((bx * GROUND_BLOCK + i, by * GROUND_BLOCK + j) in self.water for i in steps for j in steps)
        return "water" if 2 * wet > GROUND_BLOCK ** 2 else self.ground.get((bx, by), self.base)

    def ponds(self, part=1):
        """Cells that their pictures show under water, or only the deep ones."""
        return set().union(*(self.disc(number, at, part) for number, at in self.patches if number in PONDS))
