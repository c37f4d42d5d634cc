"""Writes a map in the form that the game reads."""
import json

from level import BUILDINGS, FENCES, GROUND_BLOCK, GROUNDS, HIGHEST, LOCOMOTIVE, PATCHES, Problem

ROAD_PIECES = {  # arms: up-left, up-right, down-right, down-left
    "0110": 1, "1001": 2, "0011": 3, "1100": 4, "0101": 5, "1010": 6, "1111": 11, "0111": 13, "1011": 14, "1110": 15,
    "1101": 16, "1000": 7, "0100": 9, "0001": 10, "0010": 12}
CROSSING = 17  # of two roads one cell wide
TRENCH_SIDES = ((0, -1), (1, 0), (0, 1), (-1, 0))
TRENCH_CORNERS = ((1, -1), (1, 1), (-1, 1), (-1, -1))  # each between the side of its number and the next


def middle(bx, by):
    """The cell in the middle of a block of ground."""
    return tuple(block * GROUND_BLOCK + GROUND_BLOCK // 2 + 1 for block in (bx, by))


def vehicle_rotation(facing):
    return {1: 0, 15: 22.5, 16: 40}.get(facing, 45 + 22.5 * facing)


# Marks of cells have the ids of zones, or these numbers added to a side, a kind of coast, or the reach of a hill.
SIDE, SEA, HILL, HILL_NO_ART = 100, 110, 120, 140
# The first numbers of the sets of tiles.
MARKS, UNITS, PICTURES = 1, 1001, 3001


class Writer:
    def __init__(self, level, sizes):
        self.level, self.sizes = level, sizes
        self.pictures, self.records = {}, []
        self.groups = {}
        self.placed = []  # group, gid, cell

    def picture(self, name, properties=()):
        if name not in self.pictures:
            if name not in self.sizes:
                raise Problem(f"{self.level.name}: there is no picture {name}")
            width, height = self.sizes[name]
            extra = "".join(f", {key} = {json.dumps(value)}" for key, value in properties)
            extra = f", properties = {{ {extra[2:]} }}" if extra else ""
            self.pictures[name] = len(self.records)
            self.records.append(f'{{ id = {len(self.records)}, image = "assets/images/{name}.png", width = {width:g}, '
                                f"height = {height:g}{extra} }}")
        return PICTURES + self.pictures[name]

    def add(self, group, gid, cell, rotation=0, height=0, properties=()):
        self.placed.append((group, gid, cell))
        extra = "".join(f"{key} = {json.dumps(value)}, " for key, value in properties)
        self.groups.setdefault(group, []).append(
            f'{{ gid = {gid}, x = {32 * cell[0]}, y = {32 * cell[1]}, rotation = {rotation:g}, name = "", '
            f"height = {height:g}, properties = {{ {extra}}} }}")

    def season(self, name):
        """The snowed copy of a picture, if it is winter and there is one."""
        return name + "-w" if self.level.winter and name + "-w" in self.sizes else name

    def thing(self, group, name, cell, properties=()):
        self.add(group, self.picture(name, properties), cell, 0, self.sizes[name][1])

    def layer(self, name, value):
        level = self.level
        data = ",".join(str(value((x, y))) for y in range(1, level.height + 1) for x in range(1, level.width + 1))
        return (f'{{ name = "{name}", type = "tilelayer", width = {level.width}, height = {level.height}, '
                f"data = {{ {data} }} }}")

    def patch(self, name, cell, group="soil"):
        """A picture whose middle lies on this cell."""
        down = round((self.sizes[name][1] / 2 - 16) / 32)
        self.thing(group, name, (min(cell[0] + down, self.level.width), min(cell[1] + down, self.level.height)))

    def land(self):
        level, random = self.level, self.level.random
        kinds = {}
        for by in range((level.height + GROUND_BLOCK - 1) // GROUND_BLOCK):
            for bx in range((level.width + GROUND_BLOCK - 1) // GROUND_BLOCK):
                kinds[bx, by] = kind = level.land(bx, by)
                cell = min((bx + 1) * GROUND_BLOCK, level.width), min((by + 1) * GROUND_BLOCK, level.height)
                self.thing("ground", self.season(f"terrain/ground-{kind}{random.randint(1, 4)}"), cell)
        for corner in ((1, 1), (level.width, 1), (1, level.height), (level.width, level.height)):
            self.thing("terrain", "terrain/corner", corner)
        # Where two kinds of ground meet, the higher one covers the edge of the other one softly. Water gets a shore first.
        shore = "snow" if level.winter else "sand"
        last_x, last_y = max(kinds)
        borders = [[kinds[x, y] for x in range(last_x + 1)] for y in (0, last_y)]
        borders += [[kinds[x, y] for y in range(last_y + 1)] for x in (0, last_x)]
        is_sea = any(border[i:i + 3] == ["water"] * 3 for border in borders for i in range(len(border)))  # no river is so wide
        edge = "surf" if is_sea else "bank"
        for rank, kind in enumerate(GROUNDS):
            for name, far in (((shore, 1), (edge, 1), (kind, 2)) if kind == "water" else ((kind, 1),)):
                for (bx, by), own in kinds.items():
                    steps = range(-far, far + 1)
                    near = (kinds.get((bx + i, by + j), own) for i in steps for j in steps)
                    if own == kind and any(GROUNDS.index(other) < rank for other in near):
                        self.patch(self.season(f"terrain/soft-{name}"), middle(bx, by))
        # Water that leaves the map at the top has no shore there.
        for (bx, by), own in kinds.items():
            if own == "water" and bx == 0:
                self.patch("terrain/soft-water", middle(-1, by))
            if own == "water" and by == 0:
                self.patch("terrain/soft-water", middle(bx, -1))
        self.slopes()
        for number, cell in sorted(level.patches, key=lambda patch: patch[0] in PATCHES["pond"]):  # ponds cover other patches
            if number in PATCHES["pond"] or number not in PATCHES["ford"] and not self.wet(cell):
                self.patch(self.season(f"terrain/patch{number}"), cell)

    def slopes(self):
        """The edges of hills that a player can see; the other two look away."""
        for x, y in sorted(self.level.hill):
            for along, at, beyond in (("x", x, (x, y + 1)), ("y", y, (x + 1, y))):
                if at % 2 and self.level.on_map(beyond) and beyond not in self.level.hill and not self.wet((x, y), 1):
                    self.patch(self.season(f"terrain/slope-{along}{at // 2 % 3 + 1}"), (x, y))

    def wet(self, cell, far=4):
        """Grass and soil there would float on the water."""
        steps = range(-far, far + 1)
        return any((cell[0] + i, cell[1] + j) in self.level.water for i in steps for j in steps)

    def is_road(self, cell, opposite):
        """A road that reaches the map's edge goes on behind it."""
        return cell in self.level.roads or (not self.level.on_map(cell) and opposite in self.level.roads)

    def ways(self):
        level = self.level
        ending = "-w" if level.winter else ""
        for x, y in sorted(level.roads, key=lambda c: (c[0] + c[1], c[0])):
            near = ((x - 1, y), (x, y - 1), (x + 1, y), (x, y + 1))
            arms = "".join(str(int(self.is_road(cell, (2 * x - cell[0], 2 * y - cell[1])))) for cell in near)
            is_broad = any((x + i, y + j) in level.roads for i in (-1, 1) for j in (-1, 1))
            piece = CROSSING if arms == "1111" and not is_broad else ROAD_PIECES.get(arms, 8)
            self.thing("roads", f"terrain/way{piece}{ending}", (x, y))
        for cell, along in sorted(level.rails.items()):  # over the road, where they cross
            self.thing("roads", f"terrain/rail-{along}{ending}", cell)
        for number, cell in level.patches:
            if number in PATCHES["ford"]:  # its ruts show through the water
                self.patch(f"terrain/patch{number}", cell, "roads")
        # Where a road or track crosses a trench, the ground is solid. Over a ditch for tanks, this crossing is wider.
        solid = level.trench & (level.roads | set(level.rails))
        solid |= {(x + i, y + j) for x, y in solid & level.ditch for i, j in TRENCH_SIDES}
        dug = level.trench - solid
        for x, y in sorted(dug, key=lambda c: (c[0] + c[1], c[0])):
            sides = [(x + i, y + j) in dug for i, j in TRENCH_SIDES]
            corners = [(x + i, y + j) in dug for i, j in TRENCH_CORNERS]
            mask = sum(1 << i for i, is_dug in enumerate(sides) if is_dug)
            mask += sum(16 << i for i, is_dug in enumerate(corners) if is_dug and sides[i] == sides[(i + 1) % 4])
            self.thing("roads", f"terrain/ditch-{mask}{ending}", (x, y))

    def things(self):
        level = self.level
        ending = "-w" if level.winter else ""
        rows = []
        for name, cell in level.things:
            picture = "buildings/env/" + name
            if picture + ending in self.sizes:
                picture += ending
            properties = []
            if name.startswith(FENCES):
                properties = [("isDestructible", True), ("pathToImg", picture + "-broken.png")]
            if name.startswith(("tree", "pole", "post")):
                properties = [("anchor_y", 1)]
            rows.append((cell, lambda p=picture, c=cell, q=properties: self.thing("Ob", p, c, q)))
        for kind, cell, garrison in level.buildings:
            picture = f"buildings/{kind}{ending if kind + ending in BUILDINGS else ''}-1"
            flags = [("isBuilding", True)]
            if kind == "tower1":
                flags.append(("isTower", True))
            if kind.startswith("bridge"):
                flags = [("isBridge", True), ("isBuilding", True)]
            held = list(zip(("unitDictID", "unitsNumber", "playerSide"), garrison or ()))
            rows.append((cell, lambda p=picture, c=cell, f=flags, h=held: self.add(
                "Ob", self.picture(p, f), c, 0, 2 * self.sizes[p][1] - 64, h)))
        for _, write in sorted(rows, key=lambda row: (row[0][0] + row[0][1], row[0][0])):
            write()

    def units(self, infantry):
        for side, kind, cell, facing in self.level.units:
            rotation = 45 * ((facing + 1) // 2) if kind in infantry else vehicle_rotation(facing)
            properties = []
            if kind == LOCOMOTIVE:
                properties = list(zip(("direction", "cars"), self.level.trains[cell]))
            for group in ("enemy_layer", "enemy_layer1") if self.level.staged else ("enemy_layer",):
                self.add(group, UNITS + 2 * kind + side - 1, cell, rotation, 0, properties)

    def text(self, infantry):
        level = self.level
        self.land()
        self.ways()
        self.things()
        self.units(infantry)
        mark = lambda cells: lambda cell: int(cell in cells)
        hill = lambda reach, noart: MARKS + reach + (HILL_NO_ART if noart else HILL)
        layers = [
            self.layer("NoWay", mark(level.closed)),
            self.layer("spawn_zone", lambda c: 0 if c not in level.spawn else MARKS + SIDE + level.spawn[c] if level.spawn[c] else MARKS),
            self.layer("ballistics_layer", mark(level.blocks_fire)),
            self.layer("NoTanks", mark(level.no_tanks)),
            self.layer("height_layer", lambda c: hill(*level.hill[c]) if c in level.hill else 0),
            self.layer("event_layer", lambda c: MARKS + level.zone[c] if c in level.zone else 0),
            self.layer("trench_layer", mark(level.trench)),
            self.layer("sea_way", lambda c: MARKS + SEA + level.sea[c] if c in level.sea else 0)]
        for name in ("ground", "soil", "roads", "terrain", "Ob", "enemy_layer", *(["enemy_layer1"] * level.staged)):
            layers.append(f'{{ name = "{name}", type = "objectgroup", objects = {{\n' +
                          ",\n".join(self.groups.get(name, [])) + " } }")
        marks = ["{ id = 0 }"] + [f"{{ id = {n}, properties = {{ eventID = {n} }} }}" for n in range(1, 100)]
        marks += [f"{{ id = {SIDE + n}, properties = {{ playerSide = {n} }} }}" for n in (1, 2)]
        marks += [f"{{ id = {SEA + n}, properties = {{ type = {n} }} }}" for n in (1, 2)]
        marks += [f"{{ id = {HILL + n}, properties = {{ minDistance = {n} }} }}" for n in range(1, HIGHEST + 1)]
        marks += [f"{{ id = {HILL_NO_ART + n}, properties = {{ minDistance = {n}, noArt = true }} }}"
                  for n in range(1, HIGHEST + 1)]
        kinds = sorted({(unit.kind, unit.side) for unit in level.units})
        units = [f"{{ id = {2 * kind + side - 1}, properties = {{ unit_dict_id = {kind}, player_side = {side} }} }}"
                 for kind, side in kinds]
        trench = ' trenchType = "winter" ' if level.winter else " "
        return ("return {\n properties = {" + trench + "},\n tilesets = {\n  { firstgid = " + str(MARKS) + ", tiles = { " +
                ", ".join(marks) + " } },\n  { firstgid = " + str(UNITS) + ", tiles = { " + ", ".join(units) +
                " } },\n  { firstgid = " + str(PICTURES) + ", tiles = {\n" + ",\n".join(self.records) + " } } },\n layers = {\n" +
                ",\n".join(layers) + " } }\n")
