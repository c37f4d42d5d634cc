"""Compares every sheet with its layout."""
import glob
import os

from PIL import Image

from art_world_lib import sheets

from .units import SHEETS, described, with_wrecks


def faults(unit):
    picture = os.path.join(SHEETS, unit.pic + ".png")
    if not os.path.exists(picture) or not os.path.exists(picture[:-4] + ".json"):
        return ["missing"]
    layout, density = described(unit.pic), unit.layout.density
    size = layout["width"], layout["height"]
    found = []
    if unit.sheet and size != unit.sheet:
        found.append("sheet size")
    if Image.open(picture).size != (size[0] * density, size[1] * density):
        found.append("picture size")
    frames = [(frame.name, layer.size) for layer in unit.layers() for frame in layer.frames]
    return found + sheets.faults(layout, *map(list, zip(*frames)))


def print_faults(units, stale):
    """Returns their number. `stale`: pairs of kind and unit."""
    units = with_wrecks(units.values())
    found = [f"{unit.pic}: the {kind} is out of date" for kind, unit in stale]
    found += [f"{unit.pic}: {fault}" for unit in units for fault in faults(unit)]
    for fault in found:
        print(fault)
    total = sum(os.path.getsize(file) for file in glob.glob(SHEETS + "/**/*.*", recursive=True))
    print(f"{len(units)} sheets, {total / 1e6:.1f} MB, {len(found)} faults")
    return len(found)
