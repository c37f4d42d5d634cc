"""The command line: what is stale, rendering in parallel, and what is written beside the pictures."""
import argparse
import json
import os
import shutil
import sys
import tempfile
from concurrent.futures import ThreadPoolExecutor, as_completed

from . import check, contact, geometry, icon, sheet, wreck
from .model import Model
from .units import ART, GEOMETRY, ICONS, ROOT, SHEETS, described, load, transports, with_wrecks

BUILT = os.path.join(ART, "built.json")


def render_sheets(unit):
    """Returns the unit's data for the units table."""
    with tempfile.TemporaryDirectory(prefix="art-") as folder:
        model = Model(unit, folder)
        sheet.render(model)
        if unit.burns():
            wreck.render(model)
        return geometry.data(model)


RENDER = {"sheet": render_sheets, "icon": icon.render}


def wanted(units, args):
    """What the command line asks for: pairs of kind and unit."""
    chosen = [unit for unit in units.values() if not args.names or unit.pic in args.names]
    work = [("sheet", unit) for unit in chosen]
    if args.icons or args.check:
        work += [("icon", unit) for unit in chosen if unit.layout.has_icon]
        work += [("icon", unit) for unit in transports() if not args.names]
    return work


def pictures(kind, unit):
    """The files that are rendered together."""
    folder, units = (ICONS, [unit]) if kind == "icon" else (SHEETS, with_wrecks([unit]))
    return [os.path.join(folder, one.pic + ".png") for one in units]


def key(kind, unit):
    """In the list of what was built."""
    return "icon:" + unit.pic if kind == "icon" else unit.pic


def read(path):
    if not os.path.exists(path):
        return {}
    with open(path) as f:
        return json.load(f)


def write(path, data):
    with open(path, "w") as f:
        f.write("{\n" + ",\n".join(f"{json.dumps(k)}: {json.dumps(data[k])}" for k in sorted(data)) + "\n}\n")


def write_sizes(units):
    """Natural sizes, as the engine reads them."""
    lines = []
    for unit in with_wrecks(units.values()):
        if os.path.exists(os.path.join(SHEETS, unit.pic + ".json")):  # a new unit may not be rendered yet
            size = described(unit.pic)
            lines.append(f"vehicles/{unit.pic},{size['width']},{size['height']}")
    for unit in [*units.values(), *transports()]:
        if unit.layout.has_icon:
            for folder, (w, h) in zip(("big/", ""), icon.sizes(unit)):
                lines.append(f"icons/units/{folder}{unit.pic},{w},{h}")
    with open(os.path.join(ROOT, "assets/lists/units.csv"), "w") as f:
        f.write("\n".join(sorted(lines)) + "\n")


def main(arguments):
    ask = argparse.ArgumentParser(prog="tools/art_units", description=sys.modules["__main__"].__doc__,
                                  formatter_class=argparse.RawDescriptionHelpFormatter)
    ask.add_argument("names", nargs="*")
    ask.add_argument("--check", action="store_true")
    ask.add_argument("--sheet", nargs="+", metavar="NAME")
    ask.add_argument("--out", default=os.path.join(tempfile.gettempdir(), "units.png"))
    ask.add_argument("--zoom", type=float, default=1.0)
    ask.add_argument("--force", action="store_true")
    ask.add_argument("--icons", action="store_true", help="render the icons too")
    ask.add_argument("--jobs", type=int, default=3)
    args = ask.parse_args(arguments)
    units = load()
    unknown = [name for name in args.names + (args.sheet or []) if name not in units]
    if unknown:
        return "no such unit: " + " ".join(unknown)
    if args.check:
        return 1 if check.print_faults(units, stale(wanted(units, args))) else 0
    if args.sheet:
        contact.sheet([units[name] for name in args.sheet], args.out, args.zoom)
        return 0
    return render(units, wanted(units, args), args.force, args.jobs)


def stale(work):
    """What has changed since it was rendered, or lacks a picture."""
    built = read(BUILT)
    return [(kind, unit) for kind, unit in work if built.get(key(kind, unit)) != unit.digest(kind)
            or not all(map(os.path.exists, pictures(kind, unit)))]


def render(units, work, force, jobs):
    """Renders what changed, or everything by force."""
    for program in "povray", "pngquant":
        if not shutil.which(program):
            return f"{program} is missing: install the packages of tools/packages-content.txt"
    built, shapes = read(BUILT), read(GEOMETRY)
    work = work if force else stale(work)
    digests = {key(*job): job[1].digest(job[0]) for job in work}
    failed = 0
    with ThreadPoolExecutor(jobs) as pool:
        running = {pool.submit(RENDER[kind], unit): (kind, unit) for kind, unit in work}
        for done in as_completed(running):
            kind, unit = running[done]
            try:
                data = done.result()
            except Exception as fault:  # one bad model must not stop the others
                failed += 1
                print(f"{unit.pic}: {fault}", file=sys.stderr, flush=True)
                continue
            if data:
                shapes[unit.pic] = data
                write(GEOMETRY, shapes)
            built[key(kind, unit)] = digests[key(kind, unit)]
            write(BUILT, built)
            print(kind, unit.pic, flush=True)
    write_sizes(units)
    print(f"{len(work) - failed} rendered, {failed} failed")
    return 1 if failed else 0
