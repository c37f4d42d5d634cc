"""Numbers that belong to the pictures: where flags, smoke, signs and taps go."""
import json

from PIL import Image

from . import catalogue, land

# Pictures that join buildings to a fixed road of the home base, by kind of building, then by road ("6") or by road and
# cell ("3:20-11"). Each has a name, a scale, and its distance from the entrance cell towards the road, in cells.
JOINS = {
    (1, 29, 6): {
        "1": [["basescene/5", 1, 0.78]],
        "3:20-11": [["basescene/5", 1, 0.6], ["terrain/road2", 0.7, 1.0]],
        "3:23-12": [["basescene/5", 1, 0.5], ["terrain/road2", 0.7, 0.9], ["terrain/road1", 0.7, 1.15]],
        "3": [["terrain/road2", 0.75, 0.75]],
        "6": [["basescene/5", 1, 0.78]],
    },
    (4, 31): {"6": [["basescene/6", 1, 0.78]]},
    (5,): {"6": [["basescene/6", 1, 0.6], ["terrain/road2", 0.8, 1.0]]},
}
# Steps from the top cell of the footprint to the entrance (down-right, down-left).
ENTRANCES = {1: (4, 3), 2: (1, 6), 3: (7, 0), 4: (3, 1), 5: (3, 1), 6: (3, 5), 14: (7, 3), 28: (3, 11), 29: (3, 3),
             30: (4, 3), 31: (3, 0), 33: (3, 2), 34: (1, 6), 35: (4, 3), 36: (3, 1), 37: (3, 0), 38: (3, 11)}


def tidy(v):
    if isinstance(v, (list, tuple)):
        return [tidy(x) for x in v]
    return int(v) if v == int(v) else round(v, 1)


def hull(points):
    """Convex outline, counter-clockwise on paper."""
    points = sorted(set(points))

    def half(ps):
        out = []
        for p in ps:
            while len(out) > 1 and ((out[-1][0] - out[-2][0]) * (p[1] - out[-2][1])
                                    - (out[-1][1] - out[-2][1]) * (p[0] - out[-2][0])) <= 0:
                out.pop()
            out.append(p)
        return out[:-1]

    return half(points) + half(points[::-1])


def outline(path, w, h, convex=True):
    """Tap outline of what is solid in a picture, from its centre, with few corners."""
    im = Image.open(path).convert("RGBA").getchannel("A")
    im = im.resize((round(w / 4), round(h / 4)), Image.BOX).point(lambda a: 255 if a > 150 else 0)
    px = im.load()
    points = [(x, y) for y in range(im.height) for x in range(im.width) if px[x, y]]
    if not points:
        return []
    if convex:
        ring = hull([(x + dx, y + dy) for x, y in points for dx in (0, 1) for dy in (0, 1)])
    else:
        columns = sorted({x for x, _ in points})
        top = [(x + dx, min(y for at, y in points if at == x)) for x in columns for dx in (0, 1)]
        bottom = [(x + dx, max(y for at, y in points if at == x) + 1) for x in columns for dx in (0, 1)]
        ring = top + bottom[::-1]
    while len(ring) > 10:  # drop the corner that changes the area least
        def area(i):
            (ax, ay), (bx, by), (cx, cy) = ring[i - 1], ring[i], ring[(i + 1) % len(ring)]
            return abs((bx - ax) * (cy - ay) - (by - ay) * (cx - ax))
        ring.pop(min(range(len(ring)), key=area))
    return [[tidy(x * 4 - w / 2), tidy(y * 4 - h / 2)] for x, y in ring]


def base_buildings(root, marks):
    kinds = {}
    for b in catalogue.BASE_BUILDINGS:
        full = 32 * (b.w + b.h)
        for kind, box in b.kinds.items():
            # Kind 4 shows the pictures of kind 30 on a smaller footprint.
            k = 32 * 7 / full if kind == 4 else 1
            w, h = b.size
            sx, sy = b.shift
            row = {"size": tidy([w * k, h * k]), "shift": tidy([sx * k, sy * k])}
            if b.box:
                row["box"] = {"picture": f"buildings-upg-screen/box-{box}", "size": row["size"], "shift": row["shift"]}
            row["pictures"] = {}
            for level in range(1, b.levels + 1):
                name = b.name + (str(level) if b.levels > 1 else "")
                own = {"outline": outline(root / f"assets/images/{b.folder}{name}.png", w, h)}
                own.update(marks.get(b.folder + name, {}))
                row["pictures"][name] = {key: [[tidy(p[0] * k), tidy(p[1] * k), *p[2:]] for p in points]
                                         for key, points in own.items()}
            if kind in ENTRANCES:
                a, d = ENTRANCES[kind]
                fw, fh = (3, 4) if kind == 4 else (b.w, b.h)
                top = (16 * (fw - fh), -8 * (fw + fh) + 16)  # centre of the footprint's top cell
                row["entrance"] = tidy([top[0] + 32 * (a - d), top[1] + 16 * (a + d)])
                side = (-32, 16) if d == fw - 1 else (32, 16)
                for group, roads in JOINS.items():
                    if kind in group:
                        row["joins"] = {road: [{"picture": p, "scale": s, "x": tidy(row["entrance"][0] + side[0] * f),
                                                "y": tidy(row["entrance"][1] + side[1] * f)} for p, s, f in pieces]
                                        for road, pieces in roads.items()}
            kinds[str(kind)] = row
    return dict(sorted(kinds.items(), key=lambda kv: int(kv[0])))


def base_land():
    """Places of the loose pieces of the base's land and of the station, by their middle."""
    places = {name: tidy(at) for name, at in land.PLACES.items()}
    step, low = 60, 10  # the rails' pieces overlap; the ground lies below the middle of a train's picture

    def track(x, y, pieces):
        return [[x - 26 + step * i, y + low + 13 - step / 2 * i] for i in range(pieces)]

    station = {"rails": tidy(track(22, 13, 7) + track(55, 27, 8)), "buffers": tidy([[-46, 57], [-13, 71], [-30, 64]]),
               "box-railways": [215, -43]}
    return {"places": places, "station": station}


def battle_buildings(root):
    rows = {}
    for b in catalogue.BATTLE_BUILDINGS:
        w, h, (W, H), z, win = b.w, b.h, b.size, b.wall, b.window
        e = H / 2 - 32
        bridge = b.name.startswith("bridge")
        select = [] if bridge else [(0, 32), (32 * h, 32 - 16 * h), (32 * h, 32 - 16 * h - z),
                                    (32 * (h - w), 32 - 16 * (w + h) - z), (-32 * w, 32 - 16 * w - z),
                                    (-32 * w, 32 - 16 * w)]
        fire = [[], [], [], []] if not b.room else [
            [(16 * h, e - 8 * h - win)], [(-16 * w, e - 8 * w - win)],
            [(16 * h - 32 * w, e - 16 * w - 8 * h - win)], [(32 * h - 16 * w, e - 16 * h - 8 * w - win)]]
        for season in ("", "-w") if b.winter else ("",):
            # Taps a little beside a small house count, too; even farther for a tower, which is narrow, and a
            # pillbox, which is mostly an enemy's.
            if select and b.room not in (1, 2):
                picture = root / f"assets/images/buildings/{b.name}{season}-1.png"
                solid = outline(picture, W, H, convex=max(w, h) < 3)
                select = [(x, y + 64 - H / 2) for x, y in solid]
            rows[f"buildings/{b.name}{season}"] = {
                "width": w, "height": h, "anchor_point": [0, H - 64], "destruction_stages": b.stages, "units": b.room,
                "hp": b.hp, "armor": b.armor, "selection_points": tidy(select), "fire_points": tidy(fire),
                "picture": [W, H], "object_height": 2 * H - 64, "isBridge": bridge, "isTower": b.name == "tower1"}
    return rows


def dump(path, value):
    """JSON with one line per innermost record, so that differences stay readable."""
    def text(v, depth):
        flat = json.dumps(v)
        if len(flat) + 2 * depth < 118 or not isinstance(v, dict):
            return flat
        pad = "  " * (depth + 1)
        return "{\n" + ",\n".join(f"{pad}{json.dumps(k)}: {text(x, depth + 1)}" for k, x in v.items()) + "\n" + pad[2:] + "}"
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(text(value, 0) + "\n")


def write(root, marks):
    dump(root / "assets/lists/base_buildings.json", {"kinds": base_buildings(root, marks), "land": base_land()})
    dump(root / "content/dictionary/buildings_ingame_geometry.json", battle_buildings(root))
