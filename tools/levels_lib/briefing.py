"""The animation on the briefing's map."""
import json
import math

from sheet import SIZE, cell_size
from tables import FOLDER, MISSIONS, rows

PLANS = FOLDER / "briefing_animations.json"  # the cells `animation` of the tables override it
ASIDE = 6  # cells from the nearest place: units farther away aren't met on the way
ARROW, ARROW_LENGTH = 1, 425  # pictures gui/missions/front1 to front5 and their width
LINE, CIRCLE, TROOPS = 2, 4, 5
OWN, ENEMY = 1, 2


def plan(level, prey=None, script=()):
    """The pieces that move over the map: troops, their arrows growing toward the goal, and a ring round it. The layer
    they lie in is drawn at half height, so circles stay circles on the ground.

    `prey`: the kind that the second objective wants destroyed. Those that stand aside are shown as troops.
    `script`: the mission's events. If a place has to be held, enemy arrows begin where enemies come from."""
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
    held = not any(unit.side == 2 and level.zone.get(unit.cell) == 1 for unit in level.units)
    arrows = list(level.arrows)
    if not arrows and held:
        entries = {number for (x, y), number in level.zone.items() if number >= 5 and min(
            x - 1, y - 1, level.width - x, level.height - y) < 2}  # at the map's edge; the others are on the way
        entries &= {int(event["zone_from"] or 0) for event in script if event["units_side"] == "2"}
        arrows = [(ENEMY, middle(c for c, n in level.zone.items() if n == entry), goal) for entry in sorted(entries)]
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
    wanted = {unit.cell for unit in level.units if unit.side == 2 and unit.kind == prey}
    for group in parts({(x + i, y + j) for x, y in wanted for i in range(-3, 4) for j in range(-3, 4)}):
        place = middle(wanted & set(group))
        if min((math.dist(place, c) for c, number in level.zone.items() if number == 1), default=0) > ASIDE:
            still(TROOPS, ENEMY, at(place), 0.6, (1, 1, 1, 1))
    return [[{"objectId": number, "type": kind, "x": round(x), "y": round(y), "xScale": round(x_scale, 2),
              "yScale": round(y_scale, 2), "rotation": round(turn), "visibility": shown, "alliance": side}
             for number, (kind, side, states) in enumerate(pieces, 1)
             for x, y, x_scale, y_scale, turn, shown in (states[frame],)] for frame in range(4)]


def middle(cells):
    cells = list(cells)
    return sum(x for x, _ in cells) / len(cells), sum(y for _, y in cells) / len(cells)


def parts(cells):
    """Connected components of cells; corners connect, too."""
    rest = set(cells)
    while rest:
        part = [rest.pop()]
        for x, y in part:
            near = {(x + i, y + j) for i in (-1, 0, 1) for j in (-1, 0, 1)} & rest
            rest -= near
            part += near
        yield part


def plans(levels):
    """The animations of all missions, by the picture of the briefing's map."""
    return {mission["pic"]: {"animation": plan(
        levels[mission["map_id"]], int(mission["target2_unit_id"]) if mission["target2_type"] == "2" else None,
        [event for event in script if event["mission_id"] == mission["id"]])}
        for table, (_, events) in MISSIONS.items() for script in (rows(events),) for mission in rows(table)
        if mission["map_id"] in levels}


def write_plans(levels):
    lines = [f"{json.dumps(picture)}: {json.dumps(drawn, separators=(',', ':'))}" for picture, drawn in plans(levels).items()]
    PLANS.write_text("{\n" + ",\n".join(lines) + "\n}\n")
