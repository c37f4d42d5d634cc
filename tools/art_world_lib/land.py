"""Land of the home base: painted ground with its fixed roads, fence, forest and railway, cut into the pictures that the
scene lays side by side, and the road pieces that join it."""
import functools
import random
import zlib
from pathlib import Path

import numpy as np
from PIL import Image

from . import ground, render, roads
from .noise import blur, colour, field, layer, mix, over, smooth, to_array, to_image

LEFT, RIGHT, HEIGHT = -87, 1602, 768  # the land that is painted in one go
MIDDLE = 937  # where the middle picture begins
EDGE = 1344  # the fence on the right, until the base grows


def sources(entry):
    here = Path(__file__)
    own = [here, here.with_name("roads.py"), here.with_name("ground.py")]
    return own + ([render.MODELS / "scene.inc", render.MODELS / "parts.inc"] if entry.painter.endswith("piece") else [])


def cell(i, j):
    return 160 + 32 * (i - 1), 38 + 32 * (j - 1) - (0 if i % 2 else 16)


def down_right(i, j, n):
    """n cells from (i, j) to the lower right."""
    cells = [(i, j)]
    while len(cells) < n:
        i, j = (i + 1, j) if i % 2 == 0 else (i + 1, j + 1)
        cells.append((i, j))
    return cells


def lines():
    """Middle lines of the fixed roads as screen points, with the roads' continuation outside the base."""
    one, two, three = down_right(1, 1, 19), down_right(1, 2, 18), down_right(20, 11, 4)
    six = down_right(17, 12, 22)
    first = [(cell(*one[0])[0] - 320, cell(*one[0])[1] - 160)] + [cell(*c) for c in one + three + [(22, 13), (21, 13), (20, 14)]]
    second = [(cell(*two[0])[0] - 320, cell(*two[0])[1] - 160)] + [cell(*c) for c in two + [(19, 11), (20, 11)]]
    x, y = cell(*six[-1])
    last = [cell(*c) for c in [(19, 11), (18, 12)] + six] + [(x + 640, y + 320)]
    return [first, second, last]


def plane(px, py):
    """Screen point to the flat coordinates in which roads are drawn."""
    return py + px / 2, py - px / 2


def road_distance(x, z):
    out = np.full(x.shape, 1e9)
    for line in lines():
        pts = [plane(*p) for p in line]
        for a, b in zip(pts, pts[1:]):
            out = np.minimum(out, roads.segment(x, z, a, b))
    return out


def rails():
    """The two tracks of the station, from the buffers to where they leave the screen."""
    return [((1094 - 50, 181 + 25), (1094 + 520, 181 - 260)), ((1127 - 50, 195 + 25), (1127 + 520, 195 - 260))]


def painted(x0, w, h, density, with_ways=True, seed=5):
    """The bare ground from x0 on: grass, wear, roads, ballast."""
    full = (HEIGHT * density, 2048 * density)
    noise_full = ground.free_noise(full, density)
    cut = slice((x0 - LEFT) * density, (x0 - LEFT + w) * density)

    def noise(size, s, falloff=1.6, flat=0.6):
        return noise_full(size, s, falloff, flat)[:h * density, cut]

    shape = (h * density, w * density)
    px = (x0 + (np.arange(shape[1]) + 0.5) / density)[None, :]
    py = ((np.arange(shape[0]) + 0.5) / density)[:, None]
    x, z = py + px / 2, py - px / 2
    rgb = ground.paint("grass", noise, seed=seed)
    # broad lights and shades keep the meadow from looking like a carpet
    rgb = rgb * (1 + 0.055 * noise(260, 900, 2.2)[..., None])
    rgb = mix(rgb, colour("#8f8c50"), smooth(0.5, 2.2, noise(120, 901, 2.0)) * 0.35)
    road = road_distance(x, z) if with_ways else np.full(x.shape, 999.0)
    worn = smooth(70, 8, road + 16 * noise(36, 902, 1.4)) * smooth(-1.6, 1.2, noise(40, 903, 1.5))
    dirt = ground.tones(noise(30, 904, 1.4) * 0.7 + noise(4, 905, 0.9) * 0.5, "#6f5d3d", "#86714c", "#9c875f")
    rgb = mix(rgb, dirt, worn * 0.75)
    patches = smooth(1.15, 2.0, noise(64, 906, 1.7) + 0.25 * noise(6, 907, 1.0))
    rgb = mix(rgb, dirt, patches * 0.6)
    for a, b in rails() if with_ways else ():
        d = roads.segment(x, z, plane(*a), plane(*b)) + 2.0 * noise(6, 908, 1.0)
        bed = ground.tones(noise(3, 909, 0.7) * 0.8 + noise(20, 910, 1.3) * 0.4, "#6b6452", "#888069", "#a39b84")
        rgb = mix(rgb, bed, smooth(15, 10, d) * 0.9)
    for fx, fy, half in ((1562, 372, 34), (30, 476, 20)):  # fields outside the fence
        cx, cz = plane(fx, fy)
        inner = ground.rectangle(x, z, cx - half, cz - half * 0.8, cx + half, cz + half * 0.8) + 0.8 * noise(5, 911, 1.1)
        rgb = mix(rgb, ground.paint("field", noise, furrows=z, seed=1), smooth(-1, 1.5, inner))
    surface, cover = roads.surface(road, noise)
    return mix(rgb, surface, cover)


# --- Things that stand on the land -------------------------------------------------------------------------------
# Trees are rendered once, four of each kind, and then planted as pictures: a forest of models would take minutes.
KINDS = ["Leafy({p}, 40, 14, CLeaf)", "Leafy({p}, 34, 13, CLeaf*0.88)", "Leafy({p}, 44, 15, srgb <0.42, 0.46, 0.17>)",
         "Spruce({p}, 52, 13, CLeaf*0.66)", "Spruce({p}, 44, 12, CLeaf*0.6)", "Bush({p}, 8, CLeaf*0.95)",
         "Bush({p}, 6, srgb <0.46, 0.47, 0.2>)", "Leafy({p}, 38, 14, srgb <0.36, 0.40, 0.14>)"]
CELL_W, CELL_H, FOOT = 72, 88, 74

WALL = """
#macro Wall(A, B) #local D = vlength(B - A); #local N = max(1, int(D/7)); #local V = (B - A)/N; #local Q = degrees(atan2(-V.z, V.x));
  #for (I, 0, N - 1) union { box { <0, 1, -0.5>, <D/N*0.92, 10 + rand(R)*1.4, 0.5> texture { pigment { srgb <0.50, 0.39, 0.26>*(0.8 + rand(R)*0.4) } } }
    #if (mod(I, 4) = 0) box { <-1, 0, -1>, <1, 13, 1> texture { pigment { srgb <0.36, 0.28, 0.19> } } } #end rotate y*Q translate A + V*I } #end
  union { box { <0, 7.4, 0.5>, <D, 8.6, 1.1> } box { <0, 3, 0.5>, <D, 4.2, 1.1> } texture { pigment { srgb <0.42, 0.32, 0.21> } } rotate y*Q translate A } #end
"""


def shades(picture, size):
    """Darkness of the ground in a picture of nothing but shadows."""
    lit = to_array(picture.resize(size, Image.BILINEAR))[..., :3].mean(2)
    return np.clip(blur(np.clip(1 - lit / np.percentile(lit, 99), 0, 1), 0.9) * 0.95, 0, 0.62)


@functools.lru_cache
def saplings(density):
    """Cut-out trees and their shadows, [kind][variant]."""
    w, h = CELL_W * len(KINDS), CELL_H * 4
    objects = []
    for k, text in enumerate(KINDS):
        for v in range(4):
            x, z = plane(CELL_W * (k + 0.4), CELL_H * v + FOOT)
            objects.append("object { " + text.format(p=f"<{x:.1f}, 0, {z:.1f}>") + " }")
    body = "#declare M = union {\n" + "\n".join(objects) + "\n}\nShow(M)\n"
    size = (w * density, h * density)
    top, _ = render.trace_text(body, {}, (w, h), (w / 2, h / 2), size, False)
    dark, _ = render.trace_text(body, {}, (w, h), (w / 2, h / 2), (w, h), True)
    top, dark = render.finish(to_array(top), 11), shades(dark, size)
    out = []
    for k in range(len(KINDS)):
        row = []
        for v in range(4):
            box = np.s_[v * CELL_H * density:(v + 1) * CELL_H * density, k * CELL_W * density:(k + 1) * CELL_W * density]
            row.append((to_image(top[box]), to_image(layer(render.SHADE, dark[box]))))
        out.append(row)
    return out


class Stage:
    """Collects trees and models by their place on the screen and paints a window of the land with them."""

    def __init__(self, seed):
        self.dice = random.Random(seed)
        self.text, self.trees = [], []

    def put(self, kind, px, py, scale=1.0):
        self.trees.append((py, px, kind, self.dice.randrange(4), scale, self.dice.random()))

    def model(self, text, px, py):
        x, z = plane(px, py)
        self.text.append(f"object {{ {text} translate <{x:.1f}, 0, {z:.1f}> }}")

    def wall(self, a, b):
        (ax, az), (bx, bz) = plane(*a), plane(*b)
        self.text.append(f"Wall(<{ax:.1f}, 0, {az:.1f}>, <{bx:.1f}, 0, {bz:.1f}>)")

    def forest(self, inside, box, step=17, mix_in="001123344577", bushes=0.25, scale=1.0):
        """Trees on a loose grid wherever inside(x, y) allows it."""
        x0, y0, x1, y1 = box
        y = y0
        while y < y1:
            x = x0 + self.dice.random() * step
            while x < x1:
                px, py = x + self.dice.uniform(-5, 5), y + self.dice.uniform(-4, 4)
                if inside(px, py):
                    kind = self.dice.choice("56") if self.dice.random() < bushes else self.dice.choice(mix_in)
                    self.put(int(kind), px, py, scale * self.dice.uniform(0.8, 1.15))
                x += step * scale
            y += step * 0.62 * scale

    def render(self, x0, y0, w, h, density):
        """Everything that stands in the window, and the shadow on the ground."""
        size = (round(w * density), round(h * density))
        shadow, trees = Image.new("RGBA", size), Image.new("RGBA", size)
        for py, px, kind, variant, scale, tone in sorted(self.trees):
            if not (x0 - 60 < px < x0 + w + 60 and y0 - 10 < py < y0 + h + 90):
                continue
            tree, shade = saplings(density)[kind][variant]
            cut = (max(1, round(tree.width * scale)), max(1, round(tree.height * scale)))
            left = round((px - x0 - CELL_W * 0.4 * scale) * density)
            top = round((py - y0 - FOOT * scale) * density)
            paste(shadow, shade.resize(cut, Image.BILINEAR), left, top)
            # trees stand in each other's shade, darkest at the foot
            rgba = to_array(tree.resize(cut, Image.LANCZOS))
            height = np.linspace(0, CELL_H / FOOT, cut[1])[:, None, None]
            rgba[..., :3] *= (0.88 + 0.22 * tone) * (1.06 - 0.42 * smooth(0.35, 1.0, height))
            paste(trees, to_image(rgba), left, top)
        out, dark = to_array(trees), to_array(shadow)[..., 3]
        if self.text:
            body = WALL + "#declare M = union {\n" + "\n".join(self.text) + "\n}\nShow(M)\n"
            shift = (x0 + w / 2, y0 + h / 2)
            models, _ = render.trace_text(body, {}, (w, h), shift, size, False)
            floor, _ = render.trace_text(body, {}, (w, h), shift, (round(w), round(h)), True)
            out = over(out, render.finish(to_array(models), 11))
            dark = np.maximum(dark, shades(floor, size))
        return out, np.clip(dark, 0, 0.62)


def paste(image, part, x, y):
    """Lays a picture over another, also across the border."""
    box = (max(0, -x), max(0, -y), min(part.width, image.width - x), min(part.height, image.height - y))
    if box[0] < box[2] and box[1] < box[3]:
        image.alpha_composite(part.crop(box), (max(0, x), max(0, y)))


def near_road(px, py, reach):
    x, z = plane(np.array([px]), np.array([py]))
    return road_distance(x, z)[0] < reach


def near_rails(px, py, reach):
    x, z = plane(px, py)
    return any(roads.segment(np.array(x), np.array(z), plane(*a), plane(*b)) < reach for a, b in rails())


def fence_lines():
    """The perimeter of the base, apart from the right side, which moves when the base grows."""
    return [((160, 118), (160, 700)), ((160, 700), (256, 738)), ((256, 738), (1290, 738)), ((248, 62), (1262, 62))]


def base_stage():
    s = Stage(3)
    for a, b in fence_lines():
        s.wall(a, b)
    s.forest(lambda x, y: y < 50 and not near_road(x, y, 34) and not near_rails(x, y, 30) and x > 60, (60, -6, 1338, 52))
    s.forest(lambda x, y: x < 140 and not near_road(x, y, 40) and not (0 < x < 130 and 330 < y < 500), (-110, 0, 142, 800))
    # a farm in the clearing on the left, a field with hay on the right
    s.model("House(-22, -13, 22, 13, 17, 14, 0, Plaster(CPlaster), CTile, 0)", 58, 400)
    s.model("Windows(<-22, 6, 13>, <22, 6, 13>, 4, 0, 5, 7, CWhite)", 58, 400)
    s.model("House(-12, -10, 12, 10, 12, 10, 1, Boards(CWood*1.2), CRust, 1)", 14, 432)
    s.model("Fence(<-30, 0, 26>, <34, 0, 26>, 7)", 58, 408)
    for x, y in ((104, 392), (92, 452), (30, 462), (112, 470)):
        s.put(6, x, y, 0.8)
    for x, y in ((1452, 318), (1474, 326), (1462, 344)):
        s.model("cone { 0, 7, y*13, 1 texture { Tone(srgb <0.56, 0.46, 0.26>, 0.25) } }", x, y)
    s.forest(lambda x, y: x > 1372 and not near_road(x, y, 36) and not near_rails(x, y, 34) and not (1440 < x and 300 < y < 430),
             (1372, 0, 1640, 830))
    return s


def base_land(x0, w, density, with_ways=True):
    """A window of the finished land."""
    rgb = painted(x0, w, HEIGHT, density, with_ways)
    top, dark = base_stage().render(x0, 0, w, HEIGHT, density)
    rgb = mix(rgb, render.SHADE, dark)
    return over(layer(rgb, np.ones(rgb.shape[:2])), top)


# Where the scene puts the loose pieces, by their middle. Those of an extension count from the old right fence.
PLACES = {
    "map-left-side-trees": (534, 731), "map-middle-side-trees": (1060, 730), "exp-env-top": (170, 57), "exp-top": (170, 99),
    "exp-env-bottom": (170, 704), "exp-bottom": (170, 686), "guardtower4": (40, 78), "guardtower3": (40, 664),
}


def ways(px, py):
    """Distance to the nearest road or track."""
    x, z = plane(px, py)
    return np.minimum.reduce([road_distance(x, z)] + [roads.segment(x, z, plane(*a), plane(*b)) for a, b in rails()])


def ways_below(entry, scale):
    """The first extension lies over the old corners, where the road and the railway leave: the same, seen from its pictures."""
    cx, cy = PLACES[entry.args["name"].rstrip("123")]
    return lambda px, py: ways(np.asarray(EDGE + cx + (px - entry.w / 2) * scale), np.asarray(cy + (py - entry.h / 2) * scale)) / scale


def strip(entry, bottom, scale=1.0, seed=0, kinds="001123344577", way=None):
    """A row of trees on clear ground. Those at the bottom stand below the screen's edge and show their crowns."""
    s = Stage(seed)
    w, h, d = entry.w, entry.h, entry.density
    band = (h * 0.30, h * 0.86)
    if bottom:
        band = (h + 2, h + 40) if h < 90 else (h * 0.86, h + 34)
    def free(x, y, margin):
        return margin < x < w - margin and (way is None or way(x, y) > 34)

    # whole crowns only: towards the sides the wood runs out in bushes
    s.forest(lambda x, y: free(x, y, 26 * scale), (0, band[0], w, band[1]), 17, kinds, 0.3, scale)
    s.forest(lambda x, y: free(x, y, 14 * scale) and not 26 * scale < x < w - 26 * scale, (0, band[0], w, band[1]), 12, "56", 1, scale)
    top, dark = s.render(0, 0, w, h, d)
    under = field(dark.shape, 30 * d, seed, 1.5)
    ys = (np.arange(dark.shape[0]) / d)[:, None]
    xs = (np.arange(dark.shape[1]) / d)[None, :]
    rim = smooth(0, 22, np.minimum(xs, w - xs)) * np.ones_like(dark)
    grass = smooth(band[0] - 16, band[0] + 10, ys + 5 * under) * (1 if bottom else smooth(h - 2, h * 0.8, ys + 5 * under)) * rim
    floor = layer(ground.tones(under, "#4d562a", "#5d6632", "#6c7339"), grass * 0.75)
    floor = over(floor, layer(render.SHADE, dark * rim))
    if way is not None:
        floor[..., 3] *= smooth(16, 36, way(xs * np.ones_like(dark), ys * np.ones_like(dark)))
    return over(floor, top)


def piece(entry):
    name, d = entry.args["name"], entry.density
    w, h = entry.w, entry.h
    if name == "map-left-side":
        return to_image(base_land(LEFT, w, d)[..., :3])
    if name == "map-middle-side":
        out = base_land(MIDDLE, w, d)
        # Beyond the fence only the road and the railway belong to this picture: the rest moves when the base grows.
        px = (MIDDLE + np.arange(w * d) / d)[None, :]
        py = (np.arange(h * d) / d)[:, None]
        out[..., 3] *= np.maximum(smooth(EDGE + 8, EDGE, px), smooth(30, 20, ways(px, py)))
        return to_image(out)
    if name == "map-right-side":
        return to_image(base_land(1600 - w, w, d, with_ways=False)[..., :3])
    if name in ("bg1", "bg2"):
        out = painted_meadow(w, h, d)
        if name == "bg1":
            return to_image(out)
        px = np.arange(w * d) / d
        return to_image(layer(out, np.ones(out.shape[:2]) * smooth(0, 140, px)[None, :]))
    if name.endswith("trees"):
        return to_image(strip(entry, True, 0.95, zlib.crc32(name.encode()) % 99))
    if name.startswith("exp-env-top"):
        return to_image(strip(entry, False, 1.25, 20 + int(name[-1]), way=ways_below(entry, 0.8) if name[-1] == "3" else None))
    if name.startswith("exp-env-bottom"):
        return to_image(strip(entry, True, 1.05, 30 + int(name[-1]), way=ways_below(entry, 1) if name[-1] == "1" else None))
    s = Stage(1)
    if name == "exp-fence-shadow":
        ys, xs = np.mgrid[0:h * d, 0:w * d] / d
        a = smooth(1, 0.2, np.hypot((xs - w / 2) / (w / 2), (ys - h / 2) / (h / 2)))
        return to_image(layer(render.SHADE, a * 0.5))
    if name == "exp-fence":
        s.wall((w / 2, 14), (w / 2, h - 2))
    else:
        s.wall((5, h - 10), (w - 5, h - 10))
        for x in (5, w - 5):  # strong posts: between two lengths of fence a gap stays open
            s.model("union { box { <-2, 0, -2>, <2, 15, 2> texture { TConcrete } } box { <-2.6, 15, -2.6>, <2.6, 16.4, 2.6> texture { TConcrete } } }", x, h - 10)
    top, dark = s.render(0, 0, w, h, d)
    return to_image(over(layer(render.SHADE, dark), top))


def painted_meadow(w, h, d):
    """Plain ground of the same look as the base's."""
    noise = ground.free_noise((h * d, w * d), d)
    rgb = ground.paint("grass", noise, seed=5)
    rgb = rgb * (1 + 0.055 * noise(260, 900, 2.2)[..., None])
    return mix(rgb, colour("#8f8c50"), smooth(0.5, 2.2, noise(120, 901, 2.0)) * 0.35)


def road_piece(w, h, d, arms):
    """A cell of road, cut along the cell's edges."""
    shape = (round(h * d), round(w * d))
    x, z = ground.local(shape, d, (0, 0))
    distance = roads.arms_distance(x, z, arms)
    rgb, cover = roads.surface(distance, roads.cell_noise(shape, d))
    inside = smooth(17.0, 16.2, np.maximum(np.abs(x), np.abs(z)))
    return layer(rgb, cover * inside)


def road(entry):
    return to_image(road_piece(entry.w, entry.h, entry.density, entry.args["arms"]))


def joint(entry):
    """A short bit of road that the scene turns and stretches between two pieces."""
    d = entry.density
    out = road_piece(64, 32, d, "cb" if entry.args["number"] == 9 else "ad")
    image = to_image(out)
    return image.resize((round(entry.w * d), round(entry.h * d)), Image.LANCZOS)
