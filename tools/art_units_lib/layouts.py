"""The layouts of sheets: which frames each has, and how its pictures differ from those of a tank.

The battle finds frames by name, so their names and order are fixed.
"""
import re
from dataclasses import dataclass
from typing import Callable, NamedTuple

from . import packing

ANIMS = ["crawl", "die", "idle", "shot1", "shot2", "shot3", "walk", "reloading", "transport", "train"]
THROWERS = {24, 28, 30, 48, 59, 61, 168, 169, 170}  # infantry units with a main weapon


class Frame(NamedTuple):
    """What a model reads to know its pose."""
    name: str
    turn: int = 0
    state: int = 0  # raised, loaded, banking
    anim: int = 0  # index of ANIMS
    step: int = 0
    steps: int = 1  # length of the animation


@dataclass
class Layer:
    """Frames that show the same object of the model and have the same full size."""
    obj: str  # macro of the model
    size: tuple
    frames: list
    directions: int = 16  # of a full turn


def turning(obj, size, *prefixes, directions=16):
    """A full turn for each state of the model. A frame's name is the prefix of its state and its direction."""
    frames = [Frame(f"{prefix}{turn + 1}", turn, state)
              for state, prefix in enumerate(prefixes) for turn in range(directions)]
    return Layer(obj, size, frames, directions)


def animated(obj, size, directions, **anims):
    """Each animation with its number of steps, in each direction."""
    frames = [Frame(f"{anim}-{turn + 1}-{step + 1:02d}", turn, 0, ANIMS.index(anim), step, steps)
              for anim, steps in anims.items() for turn in range(directions) for step in range(steps)]
    return Layer(obj, size, frames, directions)


def sequence(unit, steps):
    return [Layer("Hull", unit.body, [Frame(f"{step + 1:02d}", step=step) for step in range(steps)])]


def trench(unit):
    return [Layer("Hull", unit.body, [Frame(f"{turn + 1:02d}", turn) for turn in range(16)])]


def plane(unit):
    frames = [Frame(f"{unit.prefix}-{turn + 1}-{bank + 1}-{screw + 1}", turn, bank, step=screw)
              for turn in range(4) for bank in range(6) for screw in range(3)]
    return [Layer("Flying", unit.body, frames, 4), turning("PlaneShadow", unit.body, unit.shadow, directions=4)]


def soldier(unit):
    anims = dict(crawl=6, die=8, idle=4, shot1=2, shot2=2, shot3=6, walk=8)
    if int(re.search(r"\d+", unit.pic)[0]) not in THROWERS:
        del anims["shot3"]
    return [animated("Crew", unit.body, 8, **anims)]


def gun(unit):
    if unit.body[0] > 200:  # long-range guns hardly move, and their pictures are large
        return [animated("Crew", unit.body, 16, reloading=3, transport=2)]
    return [animated("Crew", unit.body, 16, reloading=5, transport=4)]


def wreck(unit):
    """Eight views about the same centre as the living unit's; larger, for a turret that flew off."""
    name = unit.pic.rpartition("/")[2]
    frames = [Frame(f"{name}-{n + 1}", 2 * n) for n in range(8)]
    return [Layer("Wreck", (unit.body[0] + 120, unit.body[1] + 80), frames)]


def hull(unit, *prefixes):
    return turning("Hull", unit.body, *prefixes)


def turret(unit, *prefixes):
    return turning("Turret", unit.turret, *prefixes)


def wagon(unit):
    return turning("Hull", unit.body, "b", directions=4)


@dataclass(frozen=True)
class Layout:
    """The defaults are those of a tank."""
    name: str
    layers: Callable  # of a unit
    burns: bool = False  # leaves a wreck, unless it is a boat
    is_soldier: bool = False
    is_long: bool = False  # may be longer than 18 m
    has_icon: bool = True
    has_outline: bool = True
    has_shade: bool = True  # on the ground beneath it
    place: Callable = packing.anywhere
    density: int = 2  # pixels per unit
    colours: int = 128  # one unit has few; all sheets together stay below 60 MB


LAYOUTS = {layout.name: layout for layout in (
    # hull and turret, hull alone, rocket launchers, anti-aircraft guns
    Layout("HT", lambda unit: [hull(unit, "b"), turret(unit, "t")], burns=True),
    Layout("B", lambda unit: [hull(unit, "" if unit.pic == "kfz251h" else "b")], burns=True),
    Layout("RL", lambda unit: [hull(unit, "b1-", "b2-")], burns=True),
    Layout("AA", lambda unit: [hull(unit, "b"), turret(unit, "t1-", "t2-")], burns=True),
    # guns with their crews, soldiers, machine guns on wheels
    Layout("GUN", gun, burns=True, is_long=True),
    Layout("SOL", soldier, is_soldier=True),
    Layout("SOL-MG", lambda unit: [animated("Crew", unit.body, 8, die=8, shot1=1)], is_soldier=True),
    # aircraft, transport ships, locomotives, wagons, armoured wagons
    Layout("AIR", plane, is_long=True, has_outline=False, has_shade=False, density=1),
    Layout("TS", lambda unit: [hull(unit, "c", "e", "o")], is_long=True, has_shade=False),
    Layout("LOCO", lambda unit: [animated("Hull", unit.body, 4, train=5)], is_long=True, place=packing.in_grid),
    Layout("CAR", lambda unit: [wagon(unit)], is_long=True, place=packing.in_column),
    Layout("ARM", lambda unit: [wagon(unit), turret(unit, "t")], is_long=True),
    # miners at work, trenches, parachutists
    Layout("SEQ7", lambda unit: sequence(unit, 7), has_icon=False, has_outline=False, place=packing.in_row),
    Layout("SEQ16", trench, has_icon=False, has_outline=False, has_shade=False),
    Layout("SEQ26", lambda unit: sequence(unit, 26), has_icon=False, has_outline=False, has_shade=False),
)}
# Rust and soot are small spots that don't pack well: one pixel a unit is enough under smoke and fire.
WRECK = Layout("WRECK", wreck, density=1, colours=64)
