"""Finds mistakes that would spoil a battle on a finished map."""
from level import BUILDINGS, FENCES, GROUND_BLOCK, HEIGHTS, MINES, ROOF, around


def mistakes(level):
    found = []
    if level.width % 5 not in (0, 3, 4) or level.height % 5 not in (0, 3, 4):
        found.append("the last columns or rows would never carry fog")
    if level.name.startswith("multiplayer_") and level.start_cells():
        found += online(level)
    found += sights(level)
    if len(level.spawn) >= 9:
        blocked = [c for c in level.spawn if c in level.closed or c in level.no_tanks]
        if blocked:
            found.append(f"spawn cells are closed: {blocked[:4]}")
        for tanks in (False, True):
            seen = reach(level, level.spawn, tanks)
            for number in sorted(set(level.zone.values())):
                cells = {c for c, zone in level.zone.items() if zone == number}
                if not cells & (seen | level.water | level.deep):
                    found.append(f"no way to zone {number}" + (" for vehicles" if tanks else ""))
        found += doors(level)
        for side, kind, (x, y), _ in level.units:
            if side == 2 and kind not in MINES:
                near = min(max(abs(x - a), abs(y - b)) for a, b in level.spawn)
                if near < 10:
                    found.append(f"unit {kind} at {x},{y} stands {near} cells from the army")
    return found


def sights(level):
    """Checks that roads end at a place or the map's edge, and that nothing hides a bridge."""
    found, bases = [], {(kind, at): level.footprint(kind, at) for kind, at, _ in level.buildings}
    places = around(set().union(level.water, level.deep, level.rails, level.zone, level.spawn, *bases.values()), 3)
    for x, y in level.roads - places:
        sides = [(x + 1, y), (x - 1, y), (x, y + 1), (x, y - 1)]
        ground = level.land((x - 1) // GROUND_BLOCK, (y - 1) // GROUND_BLOCK)
        if sum(side in level.roads or not level.on_map(side) for side in sides) < 2 and ground not in ("sand", "ice"):
            found.append(f"the road ends in nothing at {x},{y}")
    for (x, y), way in level.rails.items():
        i, j = (1, 0) if way == "x" else (0, 1)
        if any(level.on_map(side) and side not in level.rails for side in ((x + i, y + j), (x - i, y - j))):
            found.append(f"the railway ends in nothing at {x},{y}")
    for bridge in (base for (kind, _), base in bases.items() if kind.startswith("bridge")):
        for (kind, at), base in bases.items():
            high = 0 if kind.startswith("bridge") else int(HEIGHTS[kind] + ROOF) // 32
            if 2 * sum(any((x + i, y + i) in base for i in range(1, high + 1)) for x, y in bridge) >= len(bridge):
                found.append(f"{kind} at {at[0]},{at[1]} hides a bridge")
    return found


def doors(level):
    """Soldiers go round fences, and enter a house on any side that they get to."""
    fences = {cell for name, cell in level.things if name.startswith(FENCES)}
    seen, found = reach(level, level.spawn, False, fences), []
    for kind, (x, y), _ in level.buildings:
        w, h = BUILDINGS[kind]
        sides = {(x - i, j) for i in range(1, w + 1) for j in (y, y - h - 1)}
        sides |= {(i, y - j) for j in range(1, h + 1) for i in (x, x - w - 1)}
        near = {(a + i, b + j) for a, b in sides - fences for i, j in ((0, 0), (1, 0), (-1, 0), (0, 1), (0, -1))}
        if not kind.startswith("bridge") and not near & seen:
            found.append(f"nobody can enter {kind} at {x},{y}")
    return found


def online(level):
    """Both armies need room, equal ways and five zones."""
    if sorted(level.spawn.values()) != [1, 2]:
        return ["an online map has one starting cell for each side"]
    found, starts = [], level.start_cells()
    shut = level.closed | level.no_tanks
    for side, start in starts.items():
        blocked = [cell for cell in level.army(start) if cell in shut or not level.on_map(cell)]
        if blocked:
            found.append(f"army {side} has no room at {blocked[:4]}")
    zones = {number: [c for c, zone in level.zone.items() if zone == number] for number in range(1, 6)}
    for number, cells in zones.items():
        # Zone 1 in the middle may have 6 x 6 cells, because a map with an even number of cells has no middle cell.
        if len(cells) not in ((25, 36) if number == 1 else (25,)) or any(cell in shut for cell in cells):
            found.append(f"zone {number} needs 5 x 5 open cells")
        elif min(min(x - 1, y - 1, level.width - x, level.height - y) for x, y in cells) < 5:
            found.append(f"zone {number} lies nearer than 5 cells to the edge")
    if any(unit.kind not in MINES for unit in level.units) or any(house.garrison for house in level.buildings):
        found.append("an online map has no troops of its own")
    one_sided = [c for c in shut if (level.width + 1 - c[0], level.height + 1 - c[1]) not in shut]
    if len(one_sided) > len(shut) / 50:
        found.append(f"the halves differ at {sorted(one_sided)[:6]}")
    seen = reach(level, [starts[1]], True)
    if level.name[12] == "7":  # the game recognises maps for ships by this digit
        for x, y in (cell for cell, kind in level.sea.items() if kind == 1):
            if not any(kind == 2 and abs(x - a) <= 3 and abs(y - b) <= 3 for (a, b), kind in level.sea.items()):
                found.append(f"nobody can land at the dock {x},{y}")
        return found
    found += [f"no road to zone {number}" for number, cells in zones.items() if not set(cells) & seen]
    if starts[2] not in seen:
        found.append("no road from army to army")
    return found


def reach(level, start, tanks, shut=frozenset()):
    """All cells to which units can go from these."""
    shut = level.closed | shut | (level.no_tanks if tanks else set())
    seen, wave = set(start) - shut, list(set(start) - shut)
    while wave:
        following = []
        for x, y in wave:
            for step in ((x + 1, y), (x - 1, y), (x, y + 1), (x, y - 1)):
                if level.on_map(step) and step not in seen and step not in shut:
                    seen.add(step)
                    following.append(step)
        wave = following
    return seen
