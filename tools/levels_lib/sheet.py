"""The map on the briefing table: ink and water colour on a folded sheet of paper, as a staff officer draws it."""
import numpy
from PIL import Image, ImageDraw, ImageFilter

from level import BUILDINGS, GROUND_BLOCK, HEIGHTS

SIZE = 926, 507
SCALE = 2  # drawn so much larger
PAPER, INK = (208, 190, 148), (58, 30, 22)
LAND = {"grass": (190, 194, 134), "field": (214, 192, 128), "mud": (184, 160, 118), "sand": (226, 210, 164),
        "snow": (226, 229, 228), "ice": (178, 202, 212)}
HOMES = ("hut1", "house1", "house2", "house3", "barn1", "flats1")
ROOFS = {True: ((196, 98, 66), (150, 74, 50), (104, 46, 34)), False: ((112, 94, 88), (84, 66, 62), (56, 42, 40))}
BLUR = ImageFilter.GaussianBlur


def cell_size(level, width, height):
    return min(width * 0.96 / (level.width + level.height), height * 1.84 / (level.width + level.height))


def array(image):
    return numpy.asarray(image).astype("float32")


def image(values):
    return Image.fromarray(numpy.clip(values, 0, 255).astype("uint8"))


def blend(values, colour, share):
    return values + (numpy.array(colour, "float32") - values) * numpy.clip(share, 0, 1)[..., None]


class Sheet:
    def __init__(self, level):
        self.level = level
        self.width, self.height = SIZE[0] * SCALE, SIZE[1] * SCALE
        self.unit = cell_size(level, self.width, self.height)

    def at(self, x, y):
        level = self.level
        aside = (level.width - level.height) / 2  # the middle of a long map
        return (self.width / 2 + (x - y - aside) * self.unit,
                self.height / 2 + (x + y - (level.width + level.height) / 2) * self.unit / 2)

    def block(self, x, y, width, height):
        """Corners of an area whose last cell is x, y: back, right, front, left."""
        return [self.at(x - width, y - height), self.at(x, y - height), self.at(x, y), self.at(x - width, y)]

    def mask(self, cells, grow, soft):
        shape = Image.new("L", (self.width, self.height))
        pen = ImageDraw.Draw(shape)
        for x, y in cells:
            pen.polygon(self.block(x + grow, y + grow, 1 + 2 * grow, 1 + 2 * grow), fill=255)
        return shape.filter(BLUR(soft))

    def land(self):
        """Colour washes that run out into the paper at the map's edge."""
        level, whole = self.level, self.block(self.level.width, self.level.height, self.level.width, self.level.height)
        wash = Image.new("RGB", (self.width, self.height), PAPER)
        pen = ImageDraw.Draw(wash)
        pen.polygon(whole, fill=LAND.get(level.base, LAND["grass"]))
        for (bx, by), kind in level.ground.items():
            block = self.block((bx + 1) * GROUND_BLOCK, (by + 1) * GROUND_BLOCK, GROUND_BLOCK, GROUND_BLOCK)
            pen.polygon(block, fill=LAND.get(kind, LAND["grass"]))
        edge = Image.new("L", wash.size)
        ImageDraw.Draw(edge).polygon(whole, fill=255)
        paper = Image.new("RGB", wash.size, PAPER)
        paper.paste(wash.filter(BLUR(9)), mask=edge.filter(BLUR(10)))
        return array(paper)

    def hills(self, paper):
        """Light from the left and brown contour lines."""
        if not self.level.hill:
            return paper
        height = array(self.mask(self.level.hill, 0.4, self.unit * 2.2)) / 255
        down, right = numpy.gradient(height)
        paper = paper * (1 - numpy.clip((0.8 * right + 0.9 * down) * 9, -0.16, 0.16))[..., None]
        slope = numpy.hypot(right, down)
        for line in (0.2, 0.45, 0.7, 0.92):
            paper = blend(paper, (140, 92, 52), 0.55 * numpy.exp(-((height - line) / (slope * 1.1 + 1e-4)) ** 2) * (slope > 0.0015))
        return paper

    def water(self, paper):
        """Darker in the middle, with lines along its banks."""
        shape = self.mask(self.level.water | self.level.deep, 0.15, 4).point(lambda a: 255 * (a > 127)).filter(BLUR(1.2))
        near = array(shape.filter(BLUR(9)))[..., None] / 255
        tone = numpy.array((112, 150, 168)) * (0.80 + 0.26 * near)
        for line in (0.66, 0.8):
            tone = tone + 26 * numpy.exp(-((near - line) / 0.018) ** 2)
        share = array(shape)[..., None] / 255
        bank = array(shape.filter(ImageFilter.FIND_EDGES).filter(BLUR(1))) / 255 * 1.6
        return blend(paper * (1 - share) + tone * share, (52, 78, 92), bank)

    def steps(self, cells):
        """Lines from the middle of each cell to its neighbours."""
        for x, y in sorted(cells):
            for near in ((x + 1, y), (x, y + 1)):
                if near in cells:
                    yield self.at(x - 0.5, y - 0.5), self.at(near[0] - 0.5, near[1] - 0.5)

    def ways(self, pen):
        level = self.level
        for place in range(10, max(level.width, level.height), 10):  # the sheet's grid
            if place < level.width:
                pen.line([self.at(place, 0), self.at(place, level.height)], fill=(150, 134, 98))
            if place < level.height:
                pen.line([self.at(0, place), self.at(level.width, place)], fill=(150, 134, 98))
        for colour, width in (((96, 70, 44), 11), ((238, 222, 176), 7)):
            for line in self.steps(level.roads):
                pen.line(line, fill=colour, width=width)
                for x, y in line:
                    pen.ellipse([x - width / 2 + 0.5, y - width / 2 + 0.5, x + width / 2 - 0.5, y + width / 2 - 0.5], fill=colour)
        for (x, y), along in level.rails.items():  # a line with sleepers
            dx, dy = (0.5, 0) if along == "x" else (0, 0.5)
            pen.line([self.at(x - 0.5 - dx, y - 0.5 - dy), self.at(x - 0.5 + dx, y - 0.5 + dy)], fill=(40, 36, 34), width=5)
            dx, dy = dy * 0.7, dx * 0.7
            pen.line([self.at(x - 0.5 - dx, y - 0.5 - dy), self.at(x - 0.5 + dx, y - 0.5 + dy)], fill=(40, 36, 34), width=3)
        for (ax, ay), (bx, by) in self.steps(level.trench):  # a line with teeth
            pen.line([(ax, ay), (bx, by)], fill=(70, 40, 30), width=5)
            pen.line([((ax + bx) / 2, (ay + by) / 2), ((ax + bx) / 2, (ay + by) / 2 - 9)], fill=(70, 40, 30), width=4)

    def tree(self, pen, x, y):
        px, py = self.at(x - 0.5, y - 0.5)
        size = self.unit * 0.62 * (0.85 + 0.06 * ((x * 7 + y * 13) % 5))
        top, tone = py - size * 1.1, (x * 5 + y * 3) % 3 * 7
        pen.ellipse([px - size, top - size, px + size, top + size * 1.05], fill=(62 + tone, 82 + tone, 40), outline=(40, 52, 28), width=2)
        pen.ellipse([px - size * 0.65, top - size * 0.75, px + size * 0.15, top + size * 0.05], fill=(112 + tone, 132 + tone, 70))

    def house(self, pen, kind, x, y):
        """Homes are red blocks, other buildings are grey, and bridges are flat."""
        base = self.block(x - 1, y - 1, *BUILDINGS[kind])
        up = HEIGHTS[kind] / 64 * self.unit
        if not up:
            pen.polygon(base, fill=(176, 160, 128), outline=INK)
            return
        back, right, front, left = [(px, py - up) for px, py in base]
        roof, lit, dark = ROOFS[kind in HOMES]
        pen.polygon([base[3], base[2], front, left], fill=lit, outline=INK)
        pen.polygon([base[2], base[1], right, front], fill=dark, outline=INK)
        pen.polygon([back, right, front, left], fill=roof, outline=INK)

    def standing(self, pen):
        """Woods and houses from back to front, over the shadows that fall to the right."""
        trees = [(x, y) for name, (x, y) in self.level.things if name.startswith("tree")]
        for x, y in trees:
            px, py = self.at(x - 0.5, y - 0.5)
            size = self.unit * 0.62
            pen.ellipse([px - size * 0.4, py - size * 0.3, px + size * 1.7, py + size * 0.5], fill=(112, 112, 72))
        for kind, (x, y), _ in self.level.buildings:
            back, right, front, _ = self.block(x - 1, y - 1, *BUILDINGS[kind])
            far = HEIGHTS[kind] / 64 * self.unit * 0.9
            pen.polygon([back, *[(px + far, py - far * 0.13) for px, py in (back, right, front)], front], fill=(120, 108, 78))
        rows = [(x + y, self.tree, (x, y)) for x, y in trees]
        rows += [(x + y - 1, self.house, (kind, x, y)) for kind, (x, y), _ in self.level.buildings]
        for _, draw_one, what in sorted(rows, key=lambda row: row[0]):
            draw_one(pen, *what)

    def aged(self, paper):
        """Stains, folds and dark edges. Fine grain would make the files ten times as large."""
        stains = numpy.random.default_rng(3).normal(0, 5, (self.height // 110, self.width // 110)).astype("float32")
        stains = array(Image.fromarray(stains).resize((self.width, self.height), Image.BICUBIC))
        y, x = numpy.mgrid[0:self.height, 0:self.width]
        inward = numpy.clip(numpy.minimum.reduce([x, y, self.width - x, self.height - y]) / 90, 0, 1)
        light = 0.72 + 0.28 * inward * inward * (3 - 2 * inward)
        for away in (x - self.width / 3, x - self.width * 2 / 3, y - self.height / 2):
            light = light * (1 - 0.10 * numpy.exp(-(away / 3) ** 2) + 0.05 * numpy.exp(-((away - 6) / 5) ** 2))
        return image(array(paper) * light[..., None] + stains[..., None])


def draw(level, target):
    """`level` is finished: what grows along its edges stands there."""
    sheet = Sheet(level)
    paper = image(sheet.water(sheet.hills(sheet.land())))
    pen = ImageDraw.Draw(paper)
    sheet.ways(pen)
    sheet.standing(pen)
    target.parent.mkdir(parents=True, exist_ok=True)
    sheet.aged(paper).resize(SIZE, Image.LANCZOS).quantize(128, dither=Image.Dither.NONE).save(target, optimize=True)
