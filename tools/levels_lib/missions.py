"""Checks the tables of missions and their scripts against the maps."""
import heapq
import json
import math

from briefing import CIRCLE, PLANS, plan, plans
from level import SOURCES
from sheet import SIZE, cell_size
from tables import MISSIONS, rows

HOLD = 3            # kind of goal
COME, MOVE = 1, 3   # types of events: new units go somewhere, or existing units do
LOOK_ROUND = 60     # no enemy may reach a place that has to be held before this second, even if nobody stops it
CELL = 33           # its length on the usual ways, in the units of `speed`
FAST = 60           # speed of units that stand on the map already
SETTING_OUT = 3     # seconds until a group has turned and got going
NEAR = 2            # cells between a ring and its place


def check(levels):
    """levels: by name. Yields the mistakes."""
    if json.loads(PLANS.read_text()) != plans(levels):
        yield f"{PLANS.name} is older than its sources: run tools/levels"
    kinds = {int(row["id"]): row for row in rows("units")}
    for missions, (_, events) in MISSIONS.items():
        scripts = {}
        for event in rows(events):
            scripts.setdefault(event["mission_id"], []).append(event)
        for mission in rows(missions):
            if not (SOURCES / (mission["map_id"] + ".txt")).exists():
                yield f"{missions}.tsv: mission {mission['id']}: there is no map {mission['map_id']}"
            if level := levels.get(mission["map_id"]):
                if not level.spawn or 1 not in level.zone.values():
                    yield f"{level.name}: a mission needs a place for the army, and zone 1"
                    continue
                script = scripts.get(mission["id"], [])
                found = [*check_rings(level, mission), *check_zones(level, script)]
                if mission["win_type"] == str(HOLD):
                    found += check_arrivals(level, script, kinds)
                yield from (f"{level.name}: {problem}" for problem in found)


def rings(pieces):
    return {(piece["x"], piece["y"]) for piece in pieces if piece["type"] == CIRCLE}


def check_rings(level, mission):
    """Only an animation from the game's editor can have rings at wrong places."""
    if not mission.get("animation"):
        return
    shown, wanted = rings(json.loads(mission["animation"])[-1]), rings(plan(level)[-1])
    apart = NEAR * cell_size(level, *SIZE)
    if len(shown) != len(wanted) or any(min(math.dist(place, ring) for ring in shown) > apart for place in wanted):
        yield f"the briefing's rings lie elsewhere than the places: ./play --start front mission={mission['id']}"


def check_zones(level, script):
    known = {0, *level.zone.values()}
    for event in script:
        for column in "trigger_zone", "zone_from", "zone_to":
            if int(event[column] or 0) not in known:
                yield f"event {event['id']}: {column} {event[column]} isn't on the map"


def check_arrivals(level, script, kinds):
    """The script mustn't send enemies to a place that has to be held while a new player still looks round."""
    events = {event["id"]: event for event in script}
    ways = {}

    def starts(event):
        before = events.get(event["trigger_event"] or None)
        return float(event["trigger_time"] or 0) + (starts(before) if before else 0)

    def way(zone, tanks):
        if tanks not in ways:
            ways[tanks] = distances(level, {c for c, number in level.zone.items() if number == 1}, tanks)
        return min((ways[tanks].get(c, math.inf) for c, number in level.zone.items() if number == zone), default=math.inf)

    for event in script:
        kind = int(event["event_type"])
        if kind not in (COME, MOVE) or event["units_side"] != "2" or event["zone_to"] != "1" or int(event["trigger_zone"] or 0):
            continue
        units = [kinds[unit[0]] for unit in json.loads(event["units"] or "[]")] if kind == COME else []
        movers = [(unit["type"][0] != "2", float(unit["speed"])) for unit in units] or [(True, FAST)]
        arrives = starts(event) + SETTING_OUT + min(
            way(int(event["zone_from"]), not_on_foot) * CELL / speed for not_on_foot, speed in movers)
        if arrives < LOOK_ROUND - 0.5:  # it is rounded in the message
            yield f"event {event['id']} is at a place to be held after {arrives:.0f} s; nobody should be before {LOOK_ROUND}"


def distances(level, places, tanks):
    """Cells from each open cell to the nearest of the places."""
    shut = (level.closed | (level.no_tanks if tanks else set())) - places
    far, open_ends = dict.fromkeys(places, 0.0), [(0.0, place) for place in places]
    heapq.heapify(open_ends)
    while open_ends:
        gone, (x, y) = heapq.heappop(open_ends)
        if gone > far[x, y]:
            continue
        for i, j in (1, 0), (-1, 0), (0, 1), (0, -1), (1, 1), (1, -1), (-1, 1), (-1, -1):
            cell, now = (x + i, y + j), gone + math.hypot(i, j)
            if level.on_map(cell) and cell not in shut and now < far.get(cell, math.inf):
                far[cell] = now
                heapq.heappush(open_ends, (now, cell))
    return far
