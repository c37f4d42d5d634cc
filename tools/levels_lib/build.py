"""The command line: reads and checks all maps, then writes levels, briefing maps and path caches."""
import argparse
import pathlib
import subprocess
import sys
import tempfile
import zipfile
from concurrent.futures import ProcessPoolExecutor

import briefing
import missions
import sheet
import view
from check import mistakes
from finish import finish
from level import SOURCES, Level, Problem
from tables import MISSIONS, rows
from write import Writer

ROOT = pathlib.Path(__file__).resolve().parents[2]
LEVELS = ROOT / "src/levels"
ARCHIVE = LEVELS / "levels.zip"
SERVER = ROOT / "server/static/orbek"  # what the game server hands out
SERVED = SERVER / "maps"  # online levels


def picture_sizes():
    sizes = {}
    for path in sorted((ROOT / "assets/lists").glob("*.csv")):
        for line in path.read_text().splitlines():
            cells = line.split(",")
            if len(cells) >= 3 and cells[1].replace(".", "").isdigit():
                sizes[cells[0]] = float(cells[1]), float(cells[2])
    return sizes


def read_levels():
    """Returns all maps, their writers and texts by name, and what is wrong with them."""
    sizes = picture_sizes()
    infantry = {int(row["id"]) for row in rows("units") if row["type"].startswith("2")}
    levels, writers, texts, problems = {}, {}, {}, []
    for source in sorted(SOURCES.glob("*.txt")):
        name = source.stem
        try:
            level = Level(name, source.read_text().splitlines())
            finish(level)
            problems += [f"{name}: {found}" for found in mistakes(level)]
            writer = Writer(level, sizes)
            texts[name] = writer.text(infantry)
            levels[name], writers[name] = level, writer
        except Problem as error:
            problems.append(str(error))
    return levels, writers, texts, problems


def unpacked(archive):
    """The contents of its files by name. Other versions of zlib pack the same contents into other bytes."""
    if not archive.exists():
        return {}
    with zipfile.ZipFile(archive) as files:
        return {name: files.read(name) for name in files.namelist()}


def unbuilt(texts):
    """The maps whose last build differs from these texts, or that have never been built."""
    built = unpacked(ARCHIVE) | {path.name: path.read_bytes() for folder in (LEVELS, SERVED) for path in folder.glob("*.level")}
    return [name for name, text in texts.items() if built.get(name + ".level") != text.encode()]


def write_levels(texts):
    unfinished = ARCHIVE.with_suffix(".new")
    with zipfile.ZipFile(unfinished, "w", zipfile.ZIP_DEFLATED, compresslevel=9) as archive:
        for name, text in texts.items():
            if name == "multiplayer_1":
                (LEVELS / (name + ".level")).write_text(text)
            elif name.startswith("multiplayer") or name.isdigit():
                (SERVED / (name + ".level")).write_text(text)
            else:
                entry = zipfile.ZipInfo(name + ".level", (1980, 1, 1, 0, 0, 0))  # the same bytes from the same sources
                entry.compress_type = zipfile.ZIP_DEFLATED
                archive.writestr(entry, text)
    unfinished.replace(ARCHIVE)


def draw_briefings(levels, changed):
    """Draws the briefing maps of the changed levels, and those that are missing."""
    shown = {row["map_id"] for table in MISSIONS for row in rows(table)}
    drawn = {name: ROOT / "assets/images/maps" / (name + ".png") for name in levels if name in shown}
    stale = [name for name, target in drawn.items() if name in changed or not target.exists()]
    print(f"drawing {len(stale)} briefing maps", flush=True)
    with ProcessPoolExecutor(4) as pool:
        for job in [pool.submit(sheet.draw, levels[name], drawn[name]) for name in stale]:
            job.result()
    lines = [f"maps/{name},{sheet.SIZE[0]},{sheet.SIZE[1]}" for name in drawn]
    (ROOT / "assets/lists/maps.csv").write_text("\n".join(lines) + "\n")


def write_paths(folder):
    """Lets the game search the paths of all mission scripts, and those between the zones of online maps."""
    subprocess.run(["bash", "-c", ". tools/setup.sh && build fight"], cwd=ROOT, check=True)
    jobs = []
    for table, (edition, _) in MISSIONS.items():
        for row in rows(table):
            if (SOURCES / (row["map_id"] + ".txt")).exists():
                jobs.append(["--edition", str(edition), "--mission", row["id"], "--paths", folder / "local_maps_cache"]
                            + ["--pack"] * (table == "pack_missions"))
    jobs += [["--map", level.stem, "--paths", folder / "maps_cache"] for level in sorted(SERVED.glob("*.level"))]
    for job in jobs:
        subprocess.run([ROOT / "build/bin/fight", *job], cwd=ROOT, check=True)
    return len(jobs)


def old_paths():
    """Names the path caches that would be written differently today."""
    with tempfile.TemporaryDirectory() as folder:
        write_paths(pathlib.Path(folder))
        for path in sorted(pathlib.Path(folder).glob("*/*")):
            if unpacked(SERVER / path.relative_to(folder)) != unpacked(path):
                yield f"{path.name} is older than its map or script: run tools/levels --paths"


def main():
    parser = argparse.ArgumentParser(prog="tools/levels", description=sys.modules["__main__"].__doc__)
    parser.add_argument("--check", action="store_true",
                        help="only check the maps, and that the built ones are up to date; with --paths, their ways, too")
    parser.add_argument("--map", nargs="+", default=[], help="also draw these briefing maps, though their levels haven't changed")
    parser.add_argument("--view", metavar="DIR", help="draw the maps of --map, or all, as the game shows them into DIR")
    parser.add_argument("--paths", action="store_true",
                        help="let the game search the ways of all mission scripts and between the zones of online maps, for its "
                             "server to hand out")
    arguments = parser.parse_args()
    if arguments.paths and not arguments.check:
        print(f"{write_paths(SERVER)} path caches")
        return 0
    levels, writers, texts, problems = read_levels()
    problems += [f"there is no map {name}" for name in arguments.map if not (SOURCES / (name + ".txt")).exists()]
    if arguments.view:
        for name, writer in writers.items():
            if name in (arguments.map or levels):
                view.draw(writer, ROOT / "assets/images", pathlib.Path(arguments.view))
    if arguments.check:
        problems += missions.check(levels)
        problems += [f"{name}: the built map is older than its source: run tools/levels" for name in unbuilt(texts)]
        problems += old_paths() if arguments.paths else []
    for problem in problems:
        print(problem, file=sys.stderr)
    if arguments.check or arguments.view or problems:
        return bool(problems)
    draw_briefings(levels, arguments.map + unbuilt(texts))  # first: later nothing tells which levels have changed
    write_levels(texts)
    briefing.write_plans(levels)
    print(f"{len(levels)} levels")
    return 0
