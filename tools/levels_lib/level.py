"""A map as its author wrote it, carried out on a grid of cells. Cells count from 1; x goes to the lower right of the
screen, y to the lower left."""
import random
import re
import zlib

GROUND_BLOCK = 5  # a ground picture covers so many cells each way
BUILDINGS = {  # base in cells, how many men the game's table lets in
    "hut1": (2, 2), "house1": (3, 3), "house2": (3, 3), "house3": (4, 3), "barn1": (4, 3), "flats1": (5, 4),
    "church1": (4, 3), "works1": (6, 4), "tower1": (1, 1), "bunker1": (2, 2), "bunker2": (2, 2), "bunker3": (2, 2),
    "bunker4": (2, 2), "bridge-x": (6, 3), "bridge-y": (3, 6)}
FENCES = ("fence", "wall", "hedge")
PATCHES = {"mud": (1, 2), "ploughed": (3, 4), "dry": (5, 6), "lush": (7,), "flowers": (8,), "pond": (9, 10),
           "shelled": (11,), "snow": (12,)}


class Problem(Exception):
    pass


class Level:
    def __init__(self, name, lines):
        self.name = name
        self.width = self.height = 70
        self.base, self.winter = "grass", False
        self.ground = {}      # block -> kind
        self.roads, self.closed, self.no_tanks, self.blocks_fire = set(), set(), set(), set()
        self.trench, self.spawn, self.zone, self.hill, self.sea = set(), {}, {}, {}, {}
        self.water = set()
        self.patches, self.things, self.buildings, self.units = [], [], [], []
        self.taken = set()    # nothing grows here
        self.random = random.Random(zlib.crc32(name.encode()))
        for number, line in enumerate(lines, 1):
            words = line.split("#")[0].split()
            if not words:
                continue
            try:
                getattr(self, "do_" + words[0].replace("-", "_"))(*words[1:])
            except AttributeError as error:
                raise Problem(f"{name}:{number}: no such word: {words[0]} ({error})")
            except (ValueError, TypeError, Problem) as error:
                raise Problem(f"{name}:{number}: {line.strip()}: {error}")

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

    def do_river(self, width, *points):
        wide = int(width)
        for x, y in self.line(points):
            for i in range(wide):
                for j in range(wide):
                    self.water.add((x + i - wide // 2, y + j - wide // 2))

    def do_patch(self, kind, *cells):
        for at in cells:
            self.patches.append((self.random.choice(PATCHES[kind]), self.cell(at)))

    def do_road(self, *points):
        """Straight pieces look straight on the screen, so a road that goes aside does it in one bend half way."""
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

    def do_hill(self, at, size, reach="3", *rest):
        for cell in self.area(at, size):
            self.hill[cell] = int(reach) + (20 if "noart" in rest else 0)

    # --- things ---
    def do_house(self, kind, at, garrison=None):
        """garrison: 2*38x3 = side 2, unit 38, three men"""
        self.buildings.append((kind, self.cell(at), garrison))

    def do_bridge(self, way, at):
        self.buildings.append(("bridge-" + way, self.cell(at), None))

    def do_wood(self, at, size, density="0.5"):
        for cell in self.area(at, size):
            edge = 0.6 if self.random.random() < 0.3 else 1
            if self.random.random() < float(density) * edge:
                self.things.append(("tree%d" % self.random.randint(1, 8), cell))
            else:
                self.no_tanks.add(cell)
                if self.random.random() < 0.12:
                    self.things.append(("bush%d" % self.random.randint(1, 4), cell))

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

    def do_poles(self, gap, *points):
        for i, cell in enumerate(self.line(points)):
            if i % int(gap) == 0:
                self.things.append(("pole", cell))

    def barrier(self, kind, points):
        cells = self.line(points)
        for i, (x, y) in enumerate(cells):
            near = cells[min(i + 1, len(cells) - 1)] if i + 1 < len(cells) else cells[i - 1]
            way = "" if kind == "hedge" else "-x" if near[0] != x else "-y"
            self.things.append((kind + way, (x, y)))

    def do_fence(self, *points):
        self.barrier("fence", points)

    def do_wall(self, *points):
        self.barrier("wall", points)

    def do_hedge(self, *points):
        self.barrier("hedge", points)

    def do_trench(self, *points):
        self.trench.update(self.line(points))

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

    def do_train(self, side, at, direction, cars):
        self.train = (int(side), self.cell(at), int(direction), cars)
        self.units.append((int(side), 88, self.cell(at), 1, 1))

    # --- what follows from it ---
    def finish(self):
        bridges = set()
        for kind, (x, y), _ in self.buildings:
            w, h = BUILDINGS[kind]
            base = {(x - 1 - i, y - 1 - j) for i in range(w) for j in range(h)}
            for cell in base:
                if not self.on_map(cell):
                    raise Problem(f"{self.name}: {kind} at {x},{y} leaves the map")
            if kind.startswith("bridge"):
                bridges |= base
                continue
            if base & self.taken:
                raise Problem(f"{self.name}: {kind} at {x},{y} stands in another building")
            self.closed |= base
            self.blocks_fire |= base
            self.taken |= base | {(x, y)}
        self.water = {cell for cell in self.water if self.on_map(cell)}
        self.closed |= self.water - bridges
        keep_free = self.taken | self.roads | self.trench | self.water | set(self.sea)
        keep_free |= {(x + i, y + j) for x, y in self.spawn for i in (-1, 0, 1) for j in (-1, 0, 1)}
        placed, things = set(), []
        for name, cell in self.things:
            solid = name.startswith(("tree", "rock", "pole"))
            if cell in placed or not self.on_map(cell) or cell in keep_free or cell in bridges:
                continue
            if solid and any(cell == at for _, _, at, _, _ in self.units):
                continue
            placed.add(cell)
            things.append((name, cell))
            if solid:
                self.closed.add(cell)
        self.things = things
        self.no_tanks -= self.roads | set(self.spawn)
        self.closed -= self.roads - self.water
        self.place_units()

    def place_units(self):
        used, placed = set(), []
        for side, kind, (x, y), count, facing in self.units:
            near = sorted(((i * i + j * j, x + i, y + j) for i in range(-4, 5) for j in range(-4, 5)))
            for _, cx, cy in near:
                if count == 0:
                    break
                cell = cx, cy
                if self.on_map(cell) and cell not in used and (cell not in self.closed or kind in (63, 64, 88)):
                    used.add(cell)
                    placed.append((side, kind, cell, facing))
                    count -= 1
            if count:
                raise Problem(f"{self.name}: no room for unit {kind} at {x},{y}")
        self.units = placed

    def reach(self, start, tanks):
        shut = self.closed | (self.no_tanks if tanks else set())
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
        """What would spoil a battle on this map."""
        found = []
        if self.width % 5 not in (0, 3, 4) or self.height % 5 not in (0, 3, 4):
            found.append("the last columns or rows would never carry fog")
        if len(self.spawn) >= 9:
            blocked = [c for c in self.spawn if c in self.closed or c in self.no_tanks]
            if blocked:
                found.append(f"spawn cells are closed: {blocked[:4]}")
            for tanks in (False, True):
                seen = self.reach(self.spawn, tanks)
                for number in sorted(set(self.zone.values())):
                    cells = {c for c, zone in self.zone.items() if zone == number}
                    if not cells & seen and not cells & self.water:
                        found.append(f"no way to zone {number}" + (" for vehicles" if tanks else ""))
            for side, kind, (x, y), _ in self.units:
                if side == 2 and kind not in (63, 64):
                    near = min(max(abs(x - a), abs(y - b)) for a, b in self.spawn)
                    if near < 10:
                        found.append(f"unit {kind} at {x},{y} stands {near} cells from the army")
        return found
