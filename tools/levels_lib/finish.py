"""Finishes a map: moves houses out of the way, lets plants grow, and closes the cells on which something stands."""
from level import BUILDINGS, GROUND_BLOCK, LOCOMOTIVE, MINES, Building, Problem, around


def finish(level):
    step_aside(level)
    level.buildings = [Building(bridge(level, kind, *at) if kind.startswith("bridge") else kind, at, garrison)
                       for kind, at, garrison in level.buildings]
    walls, bridges = build(level)
    level.trench -= walls | level.ponds(0)
    level.water = {cell for cell in level.water if level.on_map(cell)}
    shallow = {cell for cell in level.deep if any(level.on_map(c) and c not in level.deep for c in around([cell], 1))}
    level.closed |= walls | (level.water - bridges) | shallow
    free = kept_free(level)
    level.things = place_things(level, free | bridges)
    grow_wild(level, free | bridges)
    level.things = [(name, cell) for name, cell in level.things if cell not in level.ponds()]
    waves = shore(level) - bridges
    if not level.start_cells():  # units can't start in water, on a track, in a wall or on sandbags
        solid = walls | {at for name, at in level.things if name == "post"}
        full = level.closed | around(waves, 1) | level.ponds() | around(level.rails, 2) | around(solid, 1)
        level.spawn = {cell: side for cell, side in level.spawn.items() if cell not in full}
    level.no_tanks -= level.roads | set(level.rails) | set(level.spawn) | (free if level.start_cells() else set())
    level.closed -= (level.roads | set(level.rails)) - level.water - walls
    place_units(level, level.closed | (waves - level.roads))


def step_aside(level):
    """Moves houses off roads, trenches and ponds. Otherwise units would walk through walls."""
    ways = level.roads | set(level.rails) | level.trench | level.ponds()
    full = ways | level.water | level.deep | set(level.spawn) | {unit.cell for unit in level.units}
    near = [(i, j) for i in range(-4, 5) for j in range(-4, 5)]
    for number, (kind, (x, y), garrison) in enumerate(level.buildings):
        if kind.startswith("bridge") or not level.footprint(kind, (x, y)) & ways:
            continue
        others = set()
        for other, (name, at, _) in enumerate(level.buildings):
            if other != number:
                others |= level.footprint(name, at) | {at}
        w, h = BUILDINGS[kind]

        def inward(step):  # move towards the middle, so that both halves of an online map stay equal
            return (abs(step[0]) + abs(step[1]), abs(2 * (x + step[0]) - w - 1 - level.width) +
                    abs(2 * (y + step[1]) - h - 1 - level.height))

        for i, j in sorted(near, key=inward):
            base = level.footprint(kind, (x + i, y + j))
            if all(map(level.on_map, base)) and not base & full and not (base | {(x + i, y + j)}) & others:
                level.buildings[number] = Building(kind, (x + i, y + j), garrison)
                break


def bridge(level, kind, x, y):
    """A bridge with a track, and each half of a broad bridge, has a picture of its own."""
    beside = {"-left": (kind, (x + 3, y), None), "-right": (kind, (x - 3, y), None)}
    endings = ["-rail"] * bool(level.footprint(kind, (x, y)) & set(level.rails))
    endings += [side for side, other in beside.items() if other in level.buildings]
    return next((kind + ending for ending in endings if kind + ending in BUILDINGS), kind)


def build(level):
    """Returns the cells under walls and those under bridges."""
    walls, bridges = set(), set()
    for kind, (x, y), _ in level.buildings:
        base = level.footprint(kind, (x, y))
        if not all(map(level.on_map, base)):
            raise Problem(f"{level.name}: {kind} at {x},{y} leaves the map")
        if kind.startswith("bridge"):
            bridges |= base
            continue
        if base & level.taken:
            raise Problem(f"{level.name}: {kind} at {x},{y} stands in another building")
        if base & (level.water | level.deep):
            raise Problem(f"{level.name}: {kind} at {x},{y} stands in the water")
        walls |= base
        level.taken |= base | {(x, y)}
    level.blocks_fire |= walls
    return walls, bridges


def kept_free(level):
    """Cells on which no tree, stone or fence stands."""
    free = level.taken | level.roads | level.trench | level.water | set(level.sea)
    free |= around(level.rails, 1) | around(level.spawn, 1)  # trains are wider than the track
    if starts := level.start_cells():
        free |= around(level.zone, 1).union(*map(level.army, starts.values()))
    return free


def place_things(level, free):
    """Returns the things that have room. Flags come first."""
    placed, units = {}, {unit.cell for unit in level.units}
    for name, cell in sorted(level.things, key=lambda thing: thing[0] != "post"):
        if cell in placed or cell in free or not level.on_map(cell):
            if name == "post":
                raise Problem(f"{level.name}: no room for the flag at {cell[0]},{cell[1]}")
            continue
        is_solid = name.startswith(("tree", "rock", "pole", "post"))
        if is_solid and cell in units:
            continue
        placed[cell] = name
        if is_solid:
            level.closed.add(cell)
    return [(name, cell) for cell, name in placed.items()]


def grow_wild(level, free):
    taken = {cell for _, cell in level.things} | free | set(level.zone) | level.tilled
    taken |= around(level.roads | set(level.rails) | {unit.cell for unit in level.units}, 1)
    for kind, (x, y) in level.wild:
        if (x, y) in taken or not level.on_map((x, y)):
            continue
        land = level.ground.get(((x - 1) // GROUND_BLOCK, (y - 1) // GROUND_BLOCK), level.base)
        if land in ("water", "ice") or (land == "sand" and kind == "tree"):
            continue
        taken.add((x, y))
        level.things.append((kind + str(level.random.randint(1, 8 if kind == "tree" else 4)), (x, y)))
        if kind != "bush":
            level.closed.add((x, y))


def shore(level):
    """Cells in which waves are drawn, though they are land: water runs out over the next ground."""
    wet = {(x, y) for y in range(-1, level.height + 2) for x in range(-1, level.width + 2)
           if level.land((x - 1) // GROUND_BLOCK, (y - 1) // GROUND_BLOCK) == "water"}
    return around(wet, 1) - level.deep


def place_units(level, shut):
    """Each unit gets the free cell that is nearest to its own."""
    near = sorted((i * i + j * j, i, j) for i in range(-4, 5) for j in range(-4, 5))
    used = set()
    for number, unit in enumerate(level.units):
        (x, y), goes_anywhere = unit.cell, unit.kind in (*MINES, LOCOMOTIVE)
        free = (cell for cell in ((x + i, y + j) for _, i, j in near)
                if level.on_map(cell) and cell not in used and (goes_anywhere or cell not in shut))
        cell = next(free, None)
        if not cell:
            raise Problem(f"{level.name}: no room for unit {unit.kind} at {x},{y}")
        used.add(cell)
        level.units[number] = unit._replace(cell=cell)
