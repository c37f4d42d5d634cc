"""The command line of the painter: what is stale, painting in parallel, compression, checks, contact sheets."""
import argparse
import hashlib
import importlib
import json
import os
import subprocess
import sys
import tempfile
from concurrent.futures import ProcessPoolExecutor, as_completed
from pathlib import Path

from PIL import Image, ImageDraw

from . import catalogue, data, sheets

ROOT = Path(__file__).resolve().parents[2]
IMAGES = ROOT / "assets/images"
BUILT = ROOT / "content/art/world/built.json"
MARKS = ROOT / "content/art/world/marks.json"  # points that the models printed when they were painted


def load(path):
    return json.loads(path.read_text()) if path.exists() else {}


def painter(entry):
    module, name = entry.painter.split(":")
    module = importlib.import_module(f".{module}", __package__)
    return module, getattr(module, name)


def digest(entry):
    """Changes when the entry, its painter's source or a model that it reads changes."""
    module, _ = painter(entry)
    h = hashlib.sha256(repr(entry).encode())
    files = [Path(module.__file__)]
    if hasattr(module, "sources"):
        files = module.sources(entry)
    for f in files:
        h.update(Path(f).read_bytes())
    return h.hexdigest()[:16]


def target(entry):
    return IMAGES / f"{entry.path}.{getattr(entry, 'ending', 'png')}"


def save_png(image, path, colours):
    """Writes a PNG with a palette where that loses nothing visible."""
    path.parent.mkdir(parents=True, exist_ok=True)
    with tempfile.NamedTemporaryFile(suffix=".png", delete=False) as t:
        image.save(t.name)
    done = False
    if colours:
        r = subprocess.run(["pngquant", "--force", "--strip", "--speed", "2", "--quality", "0-96", "--output", str(path),
                            str(colours), t.name], capture_output=True)
        done = r.returncode == 0
    if not done:
        image.save(path, optimize=True)
    os.unlink(t.name)


def pixels(entry, layout):
    """Size of a sheet's picture."""
    size = layout["width"] * entry.density, layout["height"] * entry.density
    return tuple(-(-n // 2) for n in size) if entry.path in catalogue.SOFT else size


def paint(entry):
    os.nice(15)
    _, function = painter(entry)
    result = function(entry)
    marks = result.info.get("marks") if isinstance(result, Image.Image) else None
    if isinstance(entry, catalogue.Sheet):
        image, layout = sheets.pack(result, entry.sizes, entry.density, entry.trim)
        if entry.path in catalogue.SOFT:
            image = image.resize(pixels(entry, layout), Image.BOX)
        save_png(image, target(entry), entry.colours)
        sheets.write_description(target(entry).with_suffix(".json"), entry.names, layout)
    elif entry.ending == "jpg":
        target(entry).parent.mkdir(parents=True, exist_ok=True)
        result.convert("RGB").save(target(entry), quality=88, optimize=True, progressive=False)
    else:
        save_png(result, target(entry), entry.colours)
    return marks


def number(v):
    return str(int(v)) if v == int(v) else str(v)


def write_list():
    lines = []
    for e in catalogue.PICTURES:
        name = e.path if e.ending == "png" else f"{e.path}.{e.ending}"
        lines.append(f"{name},{number(e.w)},{number(e.h)}")
    for s in catalogue.SHEETS:
        layout = json.loads(target(s).with_suffix(".json").read_text())
        lines.append(f"{s.path},{layout['width']},{layout['height']}")
    path = ROOT / "assets/lists/world.csv"
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text("\n".join(sorted(lines)) + "\n")


def check():
    """Prints every fault of the files and returns their number."""
    faults = []
    listed = set()
    for e in catalogue.PICTURES:
        f = target(e)
        listed.add(f)
        if not f.exists():
            faults.append(f"missing: {e.path}")
            continue
        with Image.open(f) as im:
            if im.size != (round(e.w * e.density), round(e.h * e.density)):
                faults.append(f"{e.path}: {im.size} instead of {e.w} x {e.h} at {e.density} pixels per unit")
    for s in catalogue.SHEETS:
        f = target(s)
        listed.add(f)
        if not f.exists() or not f.with_suffix(".json").exists():
            faults.append(f"missing: {s.path}")
            continue
        layout = json.loads(f.with_suffix(".json").read_text())
        with Image.open(f) as im:
            if im.size != pixels(s, layout):
                faults.append(f"{s.path}: picture and description differ in size")
        faults += [f"{s.path}: {fault}" for fault in sheets.faults(layout, s.names, s.sizes)]
    total = sum(f.stat().st_size for f in listed if f.exists())
    for fault in faults:
        print(fault)
    print(f"{len(listed)} files, {total / 1e6:.1f} MB, {len(faults)} faults")
    return len(faults)


def contact(names, out, colour):
    """Pictures side by side at the size a player sees, on the colour of the battle's ground."""
    shown = [e for e in catalogue.PICTURES + catalogue.SHEETS if any(n in e.path for n in names)]
    cells = []
    for e in shown:
        im = Image.open(target(e)).convert("RGBA")
        im = im.resize((max(1, round(im.width / e.density)), max(1, round(im.height / e.density))), Image.LANCZOS)
        cells.append((e.path.split("/")[-1], im))
    width, x, y, row, places = 1600, 4, 4, 0, []
    for _, im in cells:
        if x + im.width > width:
            x, y, row = 4, y + row + 16, 0
        places.append((x, y))
        x, row = x + max(im.width, 30) + 6, max(row, im.height)
    page = Image.new("RGBA", (width, y + row + 20), colour)
    draw = ImageDraw.Draw(page)
    for (name, im), (px, py) in zip(cells, places):
        page.alpha_composite(im, (px, py)) if px + im.width <= width else page.paste(im, (px, py))
        draw.text((px, py + im.height), name, fill="white")
    out.parent.mkdir(parents=True, exist_ok=True)
    page.convert("RGB").save(out)
    print(out)


def main(argv):
    p = argparse.ArgumentParser(
        prog="tools/art_world", description=sys.modules["__main__"].__doc__,
        formatter_class=argparse.RawDescriptionHelpFormatter)
    p.add_argument("names", nargs="*")
    p.add_argument("--check", action="store_true")
    p.add_argument("--sheet", nargs="+")
    p.add_argument("--out", type=Path, default=ROOT / "build/contact.png")
    p.add_argument("--ground", default="#6c7440")
    p.add_argument("--jobs", type=int, default=3)
    p.add_argument("--keep", action="store_true")
    a = p.parse_args(argv)
    if a.check:
        return 1 if check() else 0
    if a.sheet:
        contact(a.sheet, a.out, a.ground)
        return 0
    built = load(BUILT)
    entries = catalogue.PICTURES + catalogue.SHEETS
    digests = {e.path: digest(e) for e in entries}
    if a.names:
        stale = [e for e in entries if any(n in e.path for n in a.names)]
    else:
        stale = [e for e in entries if built.get(e.path) != digests[e.path] or not target(e).exists()]
    done, marks = {}, {}
    failed = 0
    if a.keep:
        done, stale = {e.path: digests[e.path] for e in stale}, []
    with ProcessPoolExecutor(a.jobs) as pool:
        jobs = {pool.submit(paint, e): e for e in stale}
        for job in as_completed(jobs):
            path = jobs[job].path
            try:
                found = job.result()
                done[path] = digests[path]
                if found is not None:
                    marks[path] = found
            except Exception as error:  # one broken model must not stop the others
                failed += 1
                print(f"{path}: {error}", file=sys.stderr)
    # another run may have written in the meantime
    built = {path: d for path, d in {**load(BUILT), **done}.items() if path in digests}
    BUILT.write_text(json.dumps(dict(sorted(built.items())), indent=0) + "\n")
    marks = {path: m for path, m in {**load(MARKS), **marks}.items() if m and path in digests}
    write_list()
    data.dump(MARKS, dict(sorted(marks.items())))
    data.write(ROOT, marks)
    print(f"{len(stale) - failed} painted, {failed} failed")
    return 1 if failed else 0
