"""tools/levels [--check] [--map NAME...] [--view DIR] [--paths]: builds src/levels/levels.zip and the briefing maps."""
import argparse
import csv
import pathlib
import subprocess
import sys
import zipfile
from concurrent.futures import ProcessPoolExecutor

from level import Level, Problem
from write import Writer

ROOT = pathlib.Path(__file__).resolve().parents[2]
SERVED = ROOT / "server/static/orbek/maps"  # online levels come from the game server
PATHS = ROOT / "server/static/orbek/local_maps_cache"
ONLINE_PATHS = ROOT / "server/static/orbek/maps_cache"


def picture_sizes():
    sizes = {}
    for path in sorted((ROOT / "assets/lists").glob("*.csv")):
        for line in path.read_text().splitlines():
            cells = line.split(",")
            if len(cells) >= 3 and cells[1].replace(".", "").isdigit():
                sizes[cells[0]] = float(cells[1]), float(cells[2])
    return sizes


def infantry():
    with open(ROOT / "content/dictionary/units.tsv", newline="") as file:
        return {int(row["id"]) for row in csv.DictReader(file, delimiter="\t") if (row["type"] or "0").startswith("2")}


def missions():
    """Edition, number, map and whether it belongs to a pack."""
    for edition, table in ((1, "missions"), (2, "missions_ger"), (3, "missions_usa"), (1, "pack_missions")):
        with open(ROOT / f"content/dictionary/{table}.tsv", newline="") as file:
            for row in csv.DictReader(file, delimiter="\t"):
                yield edition, row["id"], row["map_id"], "pack" in table


def is_served(name):
    return name.startswith("multiplayer") or name.isdigit()


def write_paths():
    subprocess.run(["bash", "-c", ". tools/setup.sh && build fight"], cwd=ROOT, check=True)
    made = 0
    for edition, number, name, is_packed in missions():
        if (ROOT / "content/levels" / (name + ".txt")).exists():
            words = ["--edition", str(edition), "--mission", number, "--paths", str(PATHS), *["--pack"] * is_packed]
            subprocess.run([ROOT / "build/bin/fight", *words], cwd=ROOT, check=True)
            made += 1
    for level in sorted(SERVED.glob("*.level")):
        words = ["--map", level.stem, "--paths", str(ONLINE_PATHS)]
        subprocess.run([ROOT / "build/bin/fight", *words], cwd=ROOT, check=True)
        made += 1
    print(f"{made} path caches")
    return 0


def main():
    parser = argparse.ArgumentParser(prog="tools/levels", description="Builds src/levels/levels.zip and the briefing maps.")
    parser.add_argument("--check", action="store_true", help="only check the maps")
    parser.add_argument("--map", nargs="*", help="draw only these briefing maps, and their front lines anew")
    parser.add_argument("--view", metavar="DIR", help="draw the maps of --map, or all, as the game shows them into DIR")
    parser.add_argument("--paths", action="store_true",
                        help="let the game search the ways of all mission scripts and between the zones of online maps, for its "
                             "server to hand out")
    arguments = parser.parse_args()
    if arguments.paths:
        return write_paths()
    sizes, soldiers = picture_sizes(), infantry()
    built, problems = {}, []
    for source in sorted((ROOT / "content/levels").glob("*.txt")):
        try:
            level = Level(source.stem, source.read_text().splitlines())
            level.finish()
            problems += [f"{level.name}: {found}" for found in level.check()]
            writer = Writer(level, sizes)
            built[source.stem] = level, writer.text(soldiers)
            if arguments.view and (not arguments.map or level.name in arguments.map):
                from view import draw as view
                view(level, writer, ROOT / "assets/images", pathlib.Path(arguments.view))
        except (Problem, KeyError) as error:
            problems.append(str(error))
    if arguments.check:
        from missions import check
        problems += check({name: level for name, (level, _) in built.items()}, ROOT / "content/dictionary")
    for problem in problems:
        print(problem, file=sys.stderr)
    if arguments.check or arguments.view or problems:
        return bool(problems)

    (ROOT / "src/levels").mkdir(exist_ok=True)
    with zipfile.ZipFile(ROOT / "src/levels/levels.zip", "w", zipfile.ZIP_DEFLATED, compresslevel=9) as archive:
        for name, (_, text) in built.items():
            if not is_served(name):
                entry = zipfile.ZipInfo(name + ".level", (1980, 1, 1, 0, 0, 0))  # the same bytes from the same sources
                entry.compress_type = zipfile.ZIP_DEFLATED
                archive.writestr(entry, text)
    for name, (_, text) in built.items():
        if name == "multiplayer_1":
            (ROOT / "src/levels" / (name + ".level")).write_text(text)
        elif is_served(name):
            SERVED.mkdir(parents=True, exist_ok=True)
            (SERVED / (name + ".level")).write_text(text)

    from briefing import write_plans
    from sheet import draw
    write_plans({name: level for name, (level, _) in built.items()}, ROOT / "content/dictionary",
                arguments.map or [])
    shown, stale = {name for _, _, name, _ in missions()}, []
    for name, (level, _) in built.items():
        target = ROOT / "assets/images/maps" / (name + ".png")
        source = ROOT / "content/levels" / (name + ".txt")
        if name in shown and (arguments.map is None or name in arguments.map):
            if arguments.map or not target.exists() or target.stat().st_mtime < source.stat().st_mtime:
                stale.append((level, target))
    with ProcessPoolExecutor(4) as pool:
        list(pool.map(draw, *zip(*stale)) if stale else ())
    lines = [f"maps/{name},926,507" for name in built if name in shown]
    (ROOT / "assets/lists/maps.csv").write_text("\n".join(lines) + "\n")
    print(f"{len(built)} levels")
    return 0


if __name__ == "__main__":
    try:
        sys.exit(main())
    except ImportError as missing:
        sys.exit(f"{missing}: it is in a package of tools/packages-content.txt")
