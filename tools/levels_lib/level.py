"""Reads the statements of a map and carries them out on a grid of cells. Cells count from 1; x grows to the lower right of
the screen, y to the lower left."""
import csv
import json
import math
import pathlib
import random
import re
import zlib

SOURCES = pathlib.Path(__file__).resolve().parents[2] / "content/levels"

GROUND_BLOCK = 5  # a ground picture covers 5 x 5 cells


def geometry():
    """Measured on the pictures. Values that the building editor saved in the table override them."""
    folder = SOURCES.parent / "dictionary"
    houses = json.loads((folder / "buildings_ingame_geometry.json").read_text())
    with open(folder / "buildings_ingame.tsv", newline="") as file:
        for row in csv.DictReader(file, delimiter="\t", quoting=csv.QUOTE_NONE):
            if row["pic"] in houses:
                houses[row["pic"]] |= {name: json.loads(row[name])
                                       for name in ("width", "height", "selection_points") if row.get(name)}
    return {name.removeprefix("buildings/"): house for name, house in houses.items()}


GEOMETRY = geometry()
BUILDINGS = {name: (row["width"], row["height"]) for name, row in GEOMETRY.items()}  # cells that it covers
HEIGHTS = {  # heights of the walls; a bridge has none
    name: row["selection_points"][1][1] - row["selection_points"][2][1] if row["selection_points"] else 0
    for name, row in GEOMETRY.items()}
ROOF = 50  # height of a roof above the walls
FENCES = ("fence", "wall", "hedge")
PATCHES = {"mud": (1, 2), "ploughed": (3, 4), "dry": (5, 6), "lush": (7,), "flowers": (8,), "pond": (9, 10),
           "shelled": (11,), "snow": (12,), "ford": (13,)}
PONDS = {9: (26, 40), 10: (13, 18)}  # squared radius in cells of the deep part, and of the whole pond


class Problem(Exception):
    pass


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
        self.roads, self.closed, self.no_tanks, self.blocks_fire = set(), set(), set(), set()
        self.trench, self.spawn, self.zone, self.hill, self.sea = set(), {}, {}, {}, {}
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
            except AttributeError as error:
                raise Problem(f"{name}:{number}: {line.strip()}: no such word ({error})")
            except KeyError as error:
                raise Problem(f"{name}:{number}: {line.strip()}: there is no {error}")
            except Exception as error:  # the line of the map says more than a traceback
                raise Problem(f"{name}:{number}: {line.strip()}: {error}")

    def say(self, line):
        words = line.split("#")[0].split()
        if words:
            getattr(self, "do_" + words[0].replace("-", "_"))(*words[1:])

    # --- places ---
    def cell(self, text):
        match = re.fullmatch(r"(\d+),(\d+)", text)
        if not match:
            raise Problem(f"{text} is no cell")
        return int(match[1]), int(match[2])

    def area(self, at, size):
        x, y = self.cell(at)
        match = re.fullmatch(r"(\d+)x(\d+)", size)
        if not match:
            raise Problem(f"{size} is no size")
        return [(x + i, y + j) for j in range(int(match[2])) for i in range(int(match[1]))
                if x + i <= self.width and y + j <= self.height]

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
        self.width, self.height = (int(n) for n in size.split("x"))

    def do_ground(self, kind, at=None, size=None):
        if at is None:
            self.base = kind
            return
        for x, y in self.area(at, size):
            self.ground[(x - 1) // GROUND_BLOCK, (y - 1) // GROUND_BLOCK] = kind

    def do_winter(self):
        self.winter = True

    def do_water(self, at, size):
        for cell in self.area(at, size):
            self.water.add(cell)

    def do_deep(self, at, size):
        """Water for ships. Its outermost cells are closed, so that units can't walk in and ships can't run ashore."""
        self.deep.update(self.area(at, size))

    def do_river(self, width, *points):
        wide = int(width)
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
        """A road. Straight pieces look best on the screen, so it has one bend half way if its ends aren't on a line."""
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

    def do_hill(self, at, size, reach="3", *rest):
        for cell in self.area(at, size):
            self.hill[cell] = int(reach) + (20 if "noart" in rest else 0)

    # --- things ---
    def build(self, kind, cell, garrison=None):
        """garrison: 2*38x3 = side 2, unit 38, three men"""
        if garrison and not re.fullmatch(r"[12]\*\d+x\d+", garrison):
            raise Problem(f"{garrison} is no garrison; 2*38x3 is one")
        if kind not in BUILDINGS:
            raise KeyError(kind)
        self.buildings.append((kind, cell, garrison))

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
            elif self.random.random() < float(density) * (0.7 if depth < 0.15 else 1):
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
                if edge < float(depth) * wave and self.random.random() < float(density):
                    self.wild.append(("tree", (x, y)))

    def do_scatter(self, share="0.012"):
        """Lone trees, bushes and stones in groups over the open ground."""
        for _ in range(int(self.width * self.height * float(share) / 3)):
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
        x, y = self.cell(at)
        w, h = (int(n) for n in size.split("x"))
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
        self.buildings += [("barn1", (x + 6, y + 5), None), ("hut1", (x + 10, y + 4), None)]
        self.patches.append((self.random.choice(PATCHES["snow" if self.winter else "dry"]), (x + 6, y + 6)))
        self.things += [("haystack", (x + 2, y + 7)), ("haystack", (x + 3, y + 8))]
        self.things += [("fence-x", (x + i, y)) for i in range(11) if i not in (3, 4)]
        self.things += [("fence-y", (x, y + i)) for i in range(1, 9)]
        self.things += [("fence-x", (x + i, y + 9)) for i in range(7)]
        self.tree((x + 8, y + 8))

    def do_street(self, start, end, *houses):
        """Houses on both sides of a straight road, in turn; houses that the map's author placed stay.
        Each is a kind, or kind=garrison; "-" leaves a gap."""
        (ax, ay), (bx, by) = self.cell(start), self.cell(end)
        along_x = ay == by
        places = {0: min(ax, bx) if along_x else min(ay, by), 1: min(ax, bx) if along_x else min(ay, by)}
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
            self.build(kind, cell, garrison or None)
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
            self.things.append(("tree%d" % self.random.randint(1, 8), self.cell(at)))

    def do_avenue(self, gap, *points):
        for i, cell in enumerate(self.line(points)):
            if i % int(gap) == 0:
                self.things.append(("tree%d" % self.random.randint(1, 8), cell))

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
        for i, cell in enumerate(self.line(points)):
            if i % int(gap) == 0:
                self.things.append(("pole", cell))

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
        for x, y in self.line(points):
            for cell in ((x, y), (x + 1, y), (x, y + 1), (x + 1, y + 1)):
                self.trench.add(cell)
                self.ditch.add(cell)
                self.no_tanks.add(cell)

    def do_block(self, at, size="1x1"):
        self.closed.update(self.area(at, size))

    # --- battle ---
    def do_spawn(self, at, size, side="0"):
        for cell in self.area(at, size):
            self.spawn[cell] = int(side)

    def do_zone(self, number, at, size="1x1"):
        for cell in self.area(at, size):
            if self.zone.get(cell, int(number)) != int(number):
                raise Problem(f"{cell} belongs to zone {self.zone[cell]} already")
            self.zone[cell] = int(number)

    def do_sea(self, kind, at, size="1x1"):
        for cell in self.area(at, size):
            self.sea[cell] = {"dock": 1, "landing": 2}[kind]

    def unit(self, side, kind, where, facing):
        if not where:
            raise Problem("a unit, its facing, then cells")
        for at in where:
            count = 1
            if "*" in at:
                at, many = at.split("*")
                count = int(many)
            self.units.append((side, int(kind), self.cell(at), count, int(facing)))

    def do_enemy(self, kind, facing, *where):
        """where: 20,30 or 20,30*5 for five round that cell"""
        self.unit(2, kind, where, facing)

    def do_friend(self, kind, facing, *where):
        self.unit(1, kind, where, facing)

    def do_arrow(self, side, start, end):
        self.arrows.append(({"own": 1, "enemy": 2}[side], self.cell(start), self.cell(end)))

    def do_train(self, side, at, direction, cars):
        self.trains[self.cell(at)] = int(direction), cars
        self.units.append((int(side), 88, self.cell(at), 1, 1))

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
            self.buildings.append((kind, (self.width + 2 - x + w, self.height + 2 - y + h), garrison))

    # --- results ---
    def start_cells(self):
        """The start of each side's army on an online map."""
        return {side: cell for cell, side in self.spawn.items() if side}

    def footprint(self, kind, at):
        """The cells that a house covers. They lie behind the cell `at`, which isn't one of them."""
        w, h = BUILDINGS[kind]
        return {(at[0] - 1 - i, at[1] - 1 - j) for i in range(w) for j in range(h)}

    def step_aside(self):
        """Moves houses off roads, trenches and ponds. Otherwise units would walk through walls."""
        ways = self.roads | set(self.rails) | self.trench | self.ponds()
        full = ways | self.water | self.deep | set(self.spawn) | {at for _, _, at, _, _ in self.units}
        near = [(i, j) for i in range(-4, 5) for j in range(-4, 5)]
        for number, (kind, (x, y), garrison) in enumerate(self.buildings):
            if kind.startswith("bridge") or not self.footprint(kind, (x, y)) & ways:
                continue
            others = set()
            for other, (name, at, _) in enumerate(self.buildings):
                if other != number:
                    others |= self.footprint(name, at) | {at}
            w, h = BUILDINGS[kind]

            def inward(step):  # move towards the middle, so that both halves of an online map stay equal
                return (abs(step[0]) + abs(step[1]), abs(2 * (x + step[0]) - w - 1 - self.width) +
                        abs(2 * (y + step[1]) - h - 1 - self.height))

            for i, j in sorted(near, key=inward):
                base = self.footprint(kind, (x + i, y + j))
                if all(map(self.on_map, base)) and not base & full and not (base | {(x + i, y + j)}) & others:
                    self.buildings[number] = kind, (x + i, y + j), garrison
                    break

    def bridge(self, kind, x, y):
        """A bridge with a track, and each half of a broad bridge, has a picture of its own."""
        beside = {"-left": (kind, (x + 3, y), None), "-right": (kind, (x - 3, y), None)}
        endings = ["-rail"] * bool(self.footprint(kind, (x, y)) & set(self.rails))
        endings += [side for side, other in beside.items() if other in self.buildings]
        return next((kind + ending for ending in endings if kind + ending in BUILDINGS), kind)

    def land(self, bx, by):
        """The ground that a block shows: water, if it covers most of it."""
        wet = sum((bx * GROUND_BLOCK + i, by * GROUND_BLOCK + j) in self.water for i in range(1, 6) for j in range(1, 6))
        return "water" if wet >= 13 else self.ground.get((bx, by), self.base)

    def shore(self):
        """Cells in which waves are drawn, though they are land: water runs out over the next ground."""
        wet = {(x, y) for y in range(-1, self.height + 2) for x in range(-1, self.width + 2)
               if self.land((x - 1) // GROUND_BLOCK, (y - 1) // GROUND_BLOCK) == "water"}
        return around(wet, 1) - self.deep

    def finish(self):
        bridges, walls = set(), set()
        self.step_aside()
        self.buildings = [(self.bridge(kind, *at) if kind.startswith("bridge") else kind, at, garrison)
                          for kind, at, garrison in self.buildings]
        for kind, (x, y), _ in self.buildings:
            base = self.footprint(kind, (x, y))
            for cell in base:
                if not self.on_map(cell):
                    raise Problem(f"{self.name}: {kind} at {x},{y} leaves the map")
            if kind.startswith("bridge"):
                bridges |= base
                continue
            if base & self.taken:
                raise Problem(f"{self.name}: {kind} at {x},{y} stands in another building")
            if base & (self.water | self.deep):
                raise Problem(f"{self.name}: {kind} at {x},{y} stands in the water")
            walls |= base
            self.blocks_fire |= base
            self.taken |= base | {(x, y)}
        self.trench -= walls | self.ponds(0)
        self.closed |= walls
        self.water = {cell for cell in self.water if self.on_map(cell)}
        self.closed |= self.water - bridges
        self.closed |= {(x, y) for x, y in self.deep if any(
            self.on_map((x + i, y + j)) and (x + i, y + j) not in self.deep for i in (-1, 0, 1) for j in (-1, 0, 1))}
        keep_free = self.taken | self.roads | self.trench | self.water | set(self.sea)
        keep_free |= {(x + i, y + j) for x, y in self.rails for i in (-1, 0, 1) for j in (-1, 0, 1)}  # trains are wider than the track
        keep_free |= {(x + i, y + j) for x, y in self.spawn for i in (-1, 0, 1) for j in (-1, 0, 1)}
        if self.start_cells():
            for x, y in self.start_cells().values():
                keep_free |= {(x + i, y + j) for i in range(-4, 6) for j in range(-4, 6)}
            keep_free |= {(x + i, y + j) for x, y in self.zone for i in (-1, 0, 1) for j in (-1, 0, 1)}
        placed, things = set(), []
        for name, cell in sorted(self.things, key=lambda thing: thing[0] != "post"):
            solid = name.startswith(("tree", "rock", "pole", "post"))
            if cell in placed or not self.on_map(cell) or cell in keep_free or cell in bridges:
                if name == "post":
                    raise Problem(f"{self.name}: no room for the flag at {cell[0]},{cell[1]}")
                continue
            if solid and any(cell == at for _, _, at, _, _ in self.units):
                continue
            placed.add(cell)
            things.append((name, cell))
            if solid:
                self.closed.add(cell)
        self.grow_wild(placed, things, keep_free | bridges)
        self.things = [(name, cell) for name, cell in things if cell not in self.ponds()]
        wet = self.shore() - bridges
        if not self.start_cells():  # units can't start in water, on a track, in a wall or on sandbags
            solid = walls | {at for name, at in things if name == "post"}
            full = around(wet, 1) | self.ponds() | around(self.rails, 2) | around(solid, 1)
            self.spawn = {cell: side for cell, side in self.spawn.items() if cell not in self.closed | full}
        self.no_tanks -= self.roads | set(self.rails) | set(self.spawn) | (keep_free if self.start_cells() else set())
        self.closed -= (self.roads | set(self.rails)) - self.water - walls
        self.place_units(self.closed | (wet - self.roads))

    def ponds(self, part=1):
        """Cells that their pictures show under water, or only the deep ones."""
        return set().union(*(self.disc(number, at, part) for number, at in self.patches if number in PONDS))

    def grow_wild(self, placed, things, keep_free):
        keep_free = keep_free | set(self.zone) | self.tilled
        keep_free |= {(x + i, y + j) for x, y in self.roads | set(self.rails) for i in (-1, 0, 1) for j in (-1, 0, 1)}
        keep_free |= {(x + i, y + j) for _, _, (x, y), _, _ in self.units for i in (-1, 0, 1) for j in (-1, 0, 1)}
        for kind, cell in self.wild:
            if cell in placed or cell in keep_free or not self.on_map(cell):
                continue
            land = self.ground.get(((cell[0] - 1) // GROUND_BLOCK, (cell[1] - 1) // GROUND_BLOCK), self.base)
            if land in ("water", "ice") or (land == "sand" and kind == "tree"):
                continue
            placed.add(cell)
            things.append((kind + str(self.random.randint(1, 8 if kind == "tree" else 4)), cell))
            if kind != "bush":
                self.closed.add(cell)

    def place_units(self, shut):
        used, placed = set(), []
        for side, kind, (x, y), count, facing in self.units:
            near = sorted(((i * i + j * j, x + i, y + j) for i in range(-4, 5) for j in range(-4, 5)))
            for _, cx, cy in near:
                if count == 0:
                    break
                cell = cx, cy
                if self.on_map(cell) and cell not in used and (cell not in shut or kind in (63, 64, 88)):
                    used.add(cell)
                    placed.append((side, kind, cell, facing))
                    count -= 1
            if count:
                raise Problem(f"{self.name}: no room for unit {kind} at {x},{y}")
        self.units = placed

    def reach(self, start, tanks, shut=frozenset()):
        shut = self.closed | shut | (self.no_tanks if tanks else set())
        seen, wave = set(start) - shut, list(set(start) - shut)
        while wave:
            following = []
            for x, y in wave:
                for step in ((x + 1, y), (x - 1, y), (x, y + 1), (x, y - 1)):
                    if self.on_map(step) and step not in seen and step not in shut:
                        seen.add(step)
                        following.append(step)
            wave = following
        return seen

    def check(self):
        """Finds mistakes that would spoil a battle on this map."""
        found = []
        if self.width % 5 not in (0, 3, 4) or self.height % 5 not in (0, 3, 4):
            found.append("the last columns or rows would never carry fog")
        if self.name.startswith("multiplayer_") and self.start_cells():
            found += self.check_online()
        found += self.check_sights()
        if len(self.spawn) >= 9:
            blocked = [c for c in self.spawn if c in self.closed or c in self.no_tanks]
            if blocked:
                found.append(f"spawn cells are closed: {blocked[:4]}")
            for tanks in (False, True):
                seen = self.reach(self.spawn, tanks)
                for number in sorted(set(self.zone.values())):
                    cells = {c for c, zone in self.zone.items() if zone == number}
                    if not cells & (seen | self.water | self.deep):
                        found.append(f"no way to zone {number}" + (" for vehicles" if tanks else ""))
            found += self.check_doors()
            for side, kind, (x, y), _ in self.units:
                if side == 2 and kind not in (63, 64):
                    near = min(max(abs(x - a), abs(y - b)) for a, b in self.spawn)
                    if near < 10:
                        found.append(f"unit {kind} at {x},{y} stands {near} cells from the army")
        return found

    def check_sights(self):
        """Checks that roads end at a place or the map's edge, and that nothing hides a bridge."""
        found, bases = [], {(kind, at): self.footprint(kind, at) for kind, at, _ in self.buildings}
        places = around(set().union(self.water, self.deep, self.rails, self.zone, self.spawn, *bases.values()), 3)
        for x, y in self.roads - places:
            sides = [(x + 1, y), (x - 1, y), (x, y + 1), (x, y - 1)]
            ground = self.land((x - 1) // GROUND_BLOCK, (y - 1) // GROUND_BLOCK)
            if sum(side in self.roads or not self.on_map(side) for side in sides) < 2 and ground not in ("sand", "ice"):
                found.append(f"the road ends in nothing at {x},{y}")
        for (x, y), way in self.rails.items():
            i, j = (1, 0) if way == "x" else (0, 1)
            if any(self.on_map(side) and side not in self.rails for side in ((x + i, y + j), (x - i, y - j))):
                found.append(f"the railway ends in nothing at {x},{y}")
        for bridge in (base for (kind, _), base in bases.items() if kind.startswith("bridge")):
            for (kind, at), base in bases.items():
                high = 0 if kind.startswith("bridge") else int(HEIGHTS[kind] + ROOF) // 32
                if 2 * sum(any((x + i, y + i) in base for i in range(1, high + 1)) for x, y in bridge) >= len(bridge):
                    found.append(f"{kind} at {at[0]},{at[1]} hides a bridge")
        return found

    def check_doors(self):
        """Soldiers go round fences, and enter a house on any side that they get to."""
        fences = {cell for name, cell in self.things if name.startswith(FENCES)}
        seen, found = self.reach(self.spawn, False, fences), []
        for kind, (x, y), _ in self.buildings:
            w, h = BUILDINGS[kind]
            sides = {(x - i, j) for i in range(1, w + 1) for j in (y, y - h - 1)}
            sides |= {(i, y - j) for j in range(1, h + 1) for i in (x, x - w - 1)}
            near = {(a + i, b + j) for a, b in sides - fences for i, j in ((0, 0), (1, 0), (-1, 0), (0, 1), (0, -1))}
            if not kind.startswith("bridge") and not near & seen:
                found.append(f"nobody can enter {kind} at {x},{y}")
        return found

    def check_online(self):
        found = []
        starts = self.start_cells()
        if sorted(self.spawn.values()) != [1, 2]:
            found.append("an online map has one starting cell for each side")
        shut = self.closed | self.no_tanks
        for side, (x, y) in starts.items():
            block = [(x + i, y + j) for i in range(-4, 6) for j in range(-4, 6)]
            blocked = [cell for cell in block if cell in shut or not self.on_map(cell)]
            if blocked:
                found.append(f"army {side} has no room at {blocked[:4]}")
        zones = {number: [c for c, zone in self.zone.items() if zone == number] for number in range(1, 6)}
        for number, cells in zones.items():
            # Zone 1 in the middle may have 6 x 6 cells, because a map with an even number of cells has no middle cell.
            if len(cells) not in ((25, 36) if number == 1 else (25,)) or any(cell in shut for cell in cells):
                found.append(f"zone {number} needs 5 x 5 open cells")
            elif min(min(x - 1, y - 1, self.width - x, self.height - y) for x, y in cells) < 5:
                found.append(f"zone {number} lies nearer than 5 cells to the edge")
        if any(kind not in (63, 64) for _, kind, _, _ in self.units) or any(held for _, _, held in self.buildings):
            found.append("an online map has no troops of its own")
        one_sided = [c for c in shut if (self.width + 1 - c[0], self.height + 1 - c[1]) not in shut]
        if len(one_sided) > len(shut) / 50:
            found.append(f"the halves differ at {sorted(one_sided)[:6]}")
        seen = self.reach([starts[1]], True)
        if self.name[12] == "7":  # the game recognises maps for ships by this digit
            for x, y in (cell for cell, kind in self.sea.items() if kind == 1):
                if not any(kind == 2 and abs(x - a) <= 3 and abs(y - b) <= 3 for (a, b), kind in self.sea.items()):
                    found.append(f"nobody can land at the dock {x},{y}")
            return found
        found += [f"no road to zone {number}" for number, cells in zones.items() if not set(cells) & seen]
        if starts[2] not in seen:
            found.append("no road from army to army")
        return found
