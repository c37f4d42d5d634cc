"""Every picture of the battle map, the home base and the effects: name, size, density and who paints it.

Sizes are logical units; the file holds `density` pixels per unit. A painter is "module:function"; it gets the
entry and returns a picture (or, for a sheet, its frames) at the file's density.
"""
from dataclasses import dataclass, field


@dataclass
class Picture:
    path: str  # below assets/images/, without ending
    w: float
    h: float
    painter: str
    args: dict = field(default_factory=dict)
    density: int = 2
    ending: str = "png"
    colours: int = 256  # palette size; 0 keeps all colours


@dataclass
class Sheet:
    path: str
    names: list
    sizes: list  # full frame size of each frame
    painter: str
    args: dict = field(default_factory=dict)
    density: int = 1
    trim: bool = True
    colours: int = 256

    @property
    def pixels(self):
        """Size of the first frame."""
        return tuple(round(n * self.density) for n in self.sizes[0])


PICTURES: list = []
SHEETS: list = []


def pic(path, w, h, painter, density=2, ending="png", colours=256, **args):
    PICTURES.append(Picture(path, w, h, painter, args, density, ending, colours))


def sheet(path, count, w, h, painter, density=1, names=None, sizes=None, trim=True, colours=256, **args):
    names = names or [f"{i:02d}" for i in range(1, count + 1)]
    SHEETS.append(Sheet(path, names, sizes or [(w, h)] * count, painter, args, density, trim, colours))


# --- Battle buildings ---------------------------------------------------------------------------------------------
# size in cells (w along map x, h along map y), picture size, stages of destruction, room for soldiers, height of the
# walls for taps and of the windows for fire; `winter` tells whether a snowed copy exists.
@dataclass
class BattleBuilding:
    name: str
    w: int
    h: int
    size: tuple
    stages: int
    room: int
    wall: int
    window: int
    hp: int
    armor: int
    winter: bool = True


BATTLE_BUILDINGS = [
    BattleBuilding("hut1", 2, 2, (160, 128), 3, 4, 34, 27, 250, 10),
    BattleBuilding("house1", 3, 3, (240, 208), 3, 5, 64, 38, 400, 15),
    BattleBuilding("house2", 3, 3, (240, 208), 3, 5, 64, 40, 400, 15),
    BattleBuilding("house3", 4, 3, (304, 224), 3, 6, 64, 40, 500, 20),
    BattleBuilding("barn1", 4, 3, (304, 224), 3, 6, 56, 38, 350, 10),
    BattleBuilding("flats1", 5, 4, (448, 352), 4, 10, 140, 50, 900, 30),
    BattleBuilding("church1", 4, 3, (304, 336), 4, 6, 90, 34, 800, 30),
    BattleBuilding("works1", 6, 4, (432, 320), 4, 8, 80, 42, 1000, 35),
    BattleBuilding("tower1", 1, 1, (144, 176), 2, 2, 110, 100, 200, 5),
    BattleBuilding("hall1", 4, 4, (304, 400), 4, 10, 88, 30, 900, 30),
    BattleBuilding("station1", 7, 3, (480, 272), 4, 8, 50, 32, 800, 30),
    BattleBuilding("hangar1", 6, 4, (432, 288), 4, 6, 60, 24, 600, 20),
    BattleBuilding("harbour1", 6, 4, (432, 336), 4, 8, 80, 28, 900, 30),
    BattleBuilding("fort1", 6, 5, (432, 288), 4, 10, 56, 38, 2000, 60),
    BattleBuilding("castle1", 6, 5, (432, 368), 4, 10, 58, 34, 1500, 50),
    BattleBuilding("reichstag1", 8, 6, (544, 400), 4, 12, 88, 34, 2500, 50),
    BattleBuilding("mill1", 2, 2, (176, 224), 3, 3, 90, 42, 250, 10),
    BattleBuilding("plane1", 3, 3, (240, 176), 3, 0, 30, 0, 150, 5),
    BattleBuilding("bunker1", 2, 2, (128, 112), 2, 1, 22, 14, 800, 60, False),
    BattleBuilding("bunker2", 2, 2, (128, 112), 2, 1, 22, 14, 800, 60, False),
    BattleBuilding("bunker3", 2, 2, (128, 112), 2, 1, 22, 14, 800, 60, False),
    BattleBuilding("bunker4", 2, 2, (128, 112), 2, 1, 22, 14, 800, 60, False),
    BattleBuilding("bridge-x", 6, 3, (400, 192), 3, 0, 0, 0, 700, 30),
    BattleBuilding("bridge-y", 3, 6, (400, 192), 3, 0, 0, 0, 700, 30),
    BattleBuilding("bridge-y-left", 3, 6, (400, 192), 3, 0, 0, 0, 700, 30, False),  # halves of a broad one
    BattleBuilding("bridge-y-right", 3, 6, (400, 192), 3, 0, 0, 0, 700, 30, False),
    BattleBuilding("bridge-x-rail", 6, 3, (400, 192), 3, 0, 0, 0, 700, 30, False),
    BattleBuilding("bridge-y-rail", 3, 6, (400, 192), 3, 0, 0, 0, 700, 30, False),
]

# Pillboxes have no winter rows in the game's tables; the battlefield itself takes their snowed copies.
for b in BATTLE_BUILDINGS:
    for season in ("", "-w") if b.winter or b.name.startswith("bunker") else ("",):
        for stage in range(1, b.stages + 1):
            pic(f"buildings/{b.name}{season}-{stage}", *b.size, "buildings:battle", model=b.name, stage=stage,
                winter=bool(season), base=(b.w, b.h), held="")
        if b.name == "tower1":
            for held in "rnu":
                pic(f"buildings/{b.name}{season}-1{held}", *b.size, "buildings:battle", model=b.name, stage=1,
                    winter=bool(season), base=(b.w, b.h), held=held)

# --- Small things on the map --------------------------------------------------------------------------------------
BROKEN = ["fence-x", "fence-y", "wall-x", "wall-y", "hedge-x", "hedge-y"]
PLANTS = [f"tree{i}" for i in range(1, 9)]
SMALL = [f"bush{i}" for i in range(1, 5)] + [f"rock{i}" for i in range(1, 5)] + ["haystack"]
for season in ("", "-w"):
    for name in BROKEN:
        for ruin in ("", "-broken"):
            pic(f"buildings/env/{name}{season}{ruin}", 64, 48, "buildings:small", model=name, winter=bool(season),
                ruin=bool(ruin))
    for name in PLANTS:
        pic(f"buildings/env/{name}{season}", 96, 144, "buildings:small", model=name, winter=bool(season), ruin=False)
    for name in SMALL:
        pic(f"buildings/env/{name}{season}", 64, 48, "buildings:small", model=name, winter=bool(season), ruin=False)
pic("buildings/env/pole", 64, 144, "buildings:small", model="pole", winter=False, ruin=False)
pic("buildings/env/post", 64, 96, "buildings:small", model="post", winter=False, ruin=False)
pic("buildings/env/snowman", 114, 70, "buildings:small", model="snowman", winter=True, ruin=False)
pic("buildings/env/crater4", 211, 115, "terrain:crater")

# --- Ground of the battle map -------------------------------------------------------------------------------------
GROUNDS = ["grass", "field", "mud", "sand", "snow", "water"]
SOIL = ("field", "mud")  # has a snowed copy


def seasons(kind):
    """Endings of the pictures of this ground, and whether they are snowed."""
    return {"": False, "-w": True}.items() if kind in SOIL else [("", False)]


for kind in GROUNDS + ["ice"]:  # which lies lower than all others: they run out over it
    for i in range(1, 5):
        for ending, winter in seasons(kind):
            pic(f"terrain/ground-{kind}{i}{ending}", 322, 161, "terrain:ground_tile", kind=kind, variant=i, winter=winter)

for kind in GROUNDS + ["bank", "surf"]:  # along rivers and the sea
    for ending, winter in seasons(kind):
        pic(f"terrain/soft-{kind}{ending}", 576, 288, "terrain:soft", kind=kind, winter=winter)

# Arms of the road pieces: a up-left, b up-right, c down-left, d down-right. 7, 9, 10 and 12 are ends of a road.
WAY_ARMS = {1: "bd", 2: "ac", 3: "cd", 4: "ab", 5: "cb", 6: "ad", 7: "a", 8: "", 9: "b", 10: "c", 11: "abcd", 12: "d",
            13: "bcd", 14: "acd", 15: "abd", 16: "abc"}
for n, arms in WAY_ARMS.items():
    pic(f"terrain/way{n}", 64, 32, "terrain:way", arms=arms, winter=False)
    pic(f"terrain/way{n}-w", 64, 32, "terrain:way", arms=arms, winter=True)
for season in ("", "-w"):
    pic(f"terrain/way17{season}", 64, 32, "terrain:way", arms="abcd", winter=bool(season), crossing=True)

for along in "xz":
    for season in ("", "-w"):
        pic(f"terrain/rail-{'x' if along == 'x' else 'y'}{season}", 64, 32, "terrain:rail", along=along, winter=bool(season))


def ditch_masks():
    """Shapes of a trench cell. Sides: 1 up-right, 2 down-right, 4 down-left, 8 up-left; corners: 16 right, 32 bottom,
    64 left, 128 top. A corner counts only when both or none of its two sides are set."""
    shapes = []
    for mask in range(256):
        if all(bool(mask & a) == bool(mask & b) or not mask & corner
               for corner, a, b in ((16, 1, 2), (32, 2, 4), (64, 4, 8), (128, 8, 1))):
            shapes.append(mask)
    return shapes


for mask in ditch_masks():
    pic(f"terrain/ditch-{mask}", 64, 40, "terrain:ditch", mask=mask, winter=False)
    pic(f"terrain/ditch-{mask}-w", 64, 40, "terrain:ditch", mask=mask, winter=True)

# Soft-edged stains that break up the ground. Shores are water over land; the level tool lays them with any overlap.
PATCHES = [("mud", 320, 160), ("mud", 192, 96), ("field", 448, 224), ("field", 320, 160), ("dry", 384, 192),
           ("dry", 224, 112), ("lush", 448, 224), ("flowers", 256, 128), ("water", 512, 256), ("water", 320, 160),
           ("craters", 384, 192), ("snow", 448, 224), ("ford", 448, 224)]
for i, (kind, w, h) in enumerate(PATCHES, 1):
    for ending, winter in seasons(kind):
        pic(f"terrain/patch{i}{ending}", w, h, "terrain:patch", kind=kind, seed=i, winter=winter)
for along in "xy":
    for i in range(1, 4):
        for ending in ("", "-w"):
            pic(f"terrain/slope-{along}{i}{ending}", 192, 96, "terrain:slope", along=along, seed=i, winter=bool(ending))
pic("terrain/crests", 176, 76, "terrain:crests", density=1)
pic("terrain/corner", 64, 48, "terrain:clear", density=1)
pic("terrain/road1", 46, 23, "terrain:road_bit")
pic("terrain/road2", 64, 32, "terrain:road_bit")

# --- Single pictures of the battle --------------------------------------------------------------------------------
for path, w, h in [("particles/bullet", 6, 35), ("bullet", 14, 14), ("particles/faust", 14, 25), ("bm13rocket", 22, 11),
                   ("bomb", 26, 50), ("particles/shot-smoke", 52, 52), ("particles/shot-fire", 52, 52),
                   ("particles/mine", 37, 31), ("particles/mine-glow", 143, 70), ("particles/mine-led-light", 36, 18),
                   ("icons/anchor", 48, 48)]:
    pic(path, w, h, "marks:single", name=path.split("/")[-1])
pic("vehicles/tank-des", 297, 304, "buildings:piece", name="tank-des")
for name in ["fill5", "fill", "fill1"]:
    pic(f"shadow-of-war/{name}", 63.5, 31.5, "marks:fog", piece=name)
for letter in "soia":
    for n in range(1, 5):
        pic(f"shadow-of-war/{letter}{n}", 64, 32, "marks:fog", piece=f"{letter}{n}")
for n in range(1, 5):
    pic(f"shadow-of-war/s{n}_5", 64, 32, "marks:fog", piece=f"s{n}")
for name, w, h in [("black", 64, 32), ("block2", 64, 32), ("transparent", 64, 32), ("01", 64, 32),
                   ("buildings/grid-128x64", 128, 64), ("zoom-in-btn", 124, 125), ("zoom-out-btn", 124, 125)]:
    pic(name, w, h, "marks:single", name=name.split("/")[-1])

# --- Home base: land ----------------------------------------------------------------------------------------------
LAND = "basescene/basescene-map/"
for name, w, h in [("map-left-side", 1024, 768), ("map-middle-side", 665, 768), ("map-right-side", 268, 768),
                   ("map-left-side-trees", 669, 78), ("map-middle-side-trees", 367, 81), ("bg2", 1024, 768),
                   ("exp-env-top1", 425, 143), ("exp-env-top2", 399, 139), ("exp-env-top3", 402, 156),
                   ("exp-env-bottom1", 495, 130), ("exp-env-bottom2", 490, 106), ("exp-env-bottom3", 495, 127),
                   ("exp-top", 314, 49), ("exp-bottom", 351, 49), ("exp-fence", 12, 600), ("exp-fence-shadow", 37, 15)]:
    pic(LAND + name, w, h, "land:piece", name=name)
pic(LAND + "bg1", 1024, 768, "land:piece", density=1, ending="jpg", name="bg1")
for n, arms in WAY_ARMS.items():
    if n not in (7, 9, 10, 12):
        pic(f"basescene/{n}", 64, 32, "land:road", arms=arms)
pic("basescene/9", 45, 32, "land:joint", number=9)
pic("basescene/10", 45, 32, "land:joint", number=10)


# --- Home base: buildings -----------------------------------------------------------------------------------------
@dataclass
class BaseBuilding:
    kinds: dict  # rows of the table of buildings that show these pictures, and the name of their scaffolding
    name: str
    w: int
    h: int
    wall: int  # room above the footprint's top corner
    levels: int = 5
    box: bool = True
    folder: str = "buildings-upg-screen/"
    fixed: tuple = ()  # width, height, dx, dy where the picture's place is given

    @property
    def size(self):
        return self.fixed[:2] if self.fixed else (32 * (self.w + self.h), 16 * (self.w + self.h) + self.wall)

    @property
    def shift(self):
        return self.fixed[2:] if self.fixed else (0, -self.wall / 2)


BASE_BUILDINGS = [
    BaseBuilding({35: "hqus"}, "hqus", 8, 5, 64),
    BaseBuilding({7: "station"}, "station", 6, 5, 0, fixed=(321, 199, -20, -45)),
    BaseBuilding({6: "pump"}, "pump", 6, 9, 56),
    BaseBuilding({3: "barracks"}, "barracks", 5, 12, 40),
    BaseBuilding({30: "lab", 4: "lab"}, "lab", 5, 5, 56),
    BaseBuilding({38: "usatankfactory", 28: "usatanks"}, "usatanks", 12, 5, 56),
    BaseBuilding({34: "vehicles"}, "vehicles", 7, 4, 56),
    BaseBuilding({2: "artillery"}, "artillery", 8, 2, 56),
    BaseBuilding({14: "aero"}, "aero", 6, 8, 56),
    BaseBuilding({33: "storage"}, "storage", 4, 4, 48),
    BaseBuilding({1: "hq"}, "hq", 4, 9, 0, fixed=(428, 234.5, 17, -18)),
    BaseBuilding({5: "tanks", 36: "usatankfactory_ussr"}, "tanks", 4, 4, 56),
    BaseBuilding({31: "tanksde", 37: "tankfactory"}, "tanksde", 6, 4, 56),
    BaseBuilding({29: "hqde"}, "hqde", 4, 7, 56),
    *[BaseBuilding({n: f"decor{n}"}, f"decor{n}", 2, 2, 90, levels=1, box=False) for n in range(15, 26)],
    BaseBuilding({26: "fir"}, "fir", 2, 2, 90, levels=1, box=False),
    BaseBuilding({27: "firgold"}, "firgold", 2, 2, 130, levels=1, box=False),
    BaseBuilding({32: "cake"}, "cake", 3, 3, 70, levels=1, box=False),
    BaseBuilding({8: "gate1", 9: "gate1"}, "gate1", 1, 1, 0, levels=1, box=False, folder=LAND, fixed=(96, 96, 0, -24)),
    BaseBuilding({10: "gate2"}, "gate2", 1, 1, 0, levels=1, box=False, folder=LAND, fixed=(96, 96, 0, -24)),
    BaseBuilding({11: "gate3"}, "gate3", 1, 1, 0, levels=1, box=False, folder=LAND, fixed=(96, 96, 0, -24)),
    BaseBuilding({12: "camp1"}, "camp1", 1, 1, 0, levels=1, box=False, folder="buildings/oilderrick/",
                 fixed=(96, 80, 0, -16)),
    BaseBuilding({13: "camp2"}, "camp2", 1, 1, 0, levels=1, box=False, folder="buildings/oilderrick/",
                 fixed=(96, 80, 0, -16)),
]

for b in BASE_BUILDINGS:
    for level in range(1, b.levels + 1):
        name = b.name + (str(level) if b.levels > 1 else "")
        pic(b.folder + name, *b.size, "buildings:base", model=b.name, level=level, base=(b.w, b.h), shift=b.shift)
    if b.box:
        for name in sorted(set(b.kinds.values())):
            pic(f"buildings-upg-screen/box-{name}", *b.size, "buildings:box", model=b.name, base=(b.w, b.h),
                shift=b.shift)

for name, w, h in [("rails2", 85.5, 43.5), ("deadlock3", 47.5, 26), ("loco2", 154, 88), ("vag2", 101.5, 62.5),
                   ("vag4", 105.5, 65.5)]:
    pic(f"buildings/railwaystation/{name}", w, h, "buildings:piece", name=name)
pic("buildings-upg-screen/box-railways", 510, 266, "buildings:piece", name="box-railways")
pic("buildings/oilderrick/guardtower4", 124.5, 99.5, "buildings:piece", name="guardtower4")
pic("buildings/oilderrick/guardtower3", 125.5, 100, "buildings:piece", name="guardtower3")
for i in (1, 2):
    pic(f"buildings/trainingcamp/half-size/campfence1-{i}", 67, 50, "buildings:piece", name=f"campfence1-{i}")
for sign in ("tanks", "cannons", "vehicles"):
    for lang in ("ru", "en", "de") if sign != "vehicles" else ("ru", "en"):  # vehicles: an American factory
        pic(f"buildings-upg-screen/{sign}-{lang}", 64, 49, "buildings:sign", sign=sign, lang=lang)

# --- Effects ------------------------------------------------------------------------------------------------------
for name, count, w, h in [("shot1", 9, 64, 55), ("shot2", 8, 50, 38), ("exp2", 32, 118, 110), ("metal", 7, 123, 103),
                          ("shot-cloud", 22, 76, 87), ("elka-flares", 64, 76, 100)]:
    sheet(f"particles/{name}", count, w, h, f"effects:{name.replace('-', '_')}", density=2)
for name, count, w, h in [("exp7", 50, 334, 337), ("expl4", 64, 237, 235), ("expl5", 63, 116, 169),
                          ("fire", 32, 102, 232), ("firegun-par", 32, 41, 264), ("pulemet", 15, 258, 210),
                          ("bm13-expl", 73, 128, 128), ("ship-par-add", 64, 72, 217), ("smoke1", 64, 63, 222),
                          ("vs", 16, 430, 430), ("box-light2-add", 32, 450, 250),
                          ("golden-elka-flares-add", 64, 86, 168), ("exp1", 32, 94, 94), ("expl3", 48, 123, 187)]:
    sheet(f"particles/{name}", count, w, h, f"effects:{name.replace('-', '_')}")
# Large clouds are stored at half size: stretched again they look the same, in a quarter of the memory.
SOFT = {"particles/exp7", "particles/expl4"}
for country, ending in (("r", ""), ("n", "-n"), ("u", "-u")):
    sheet(f"basescene/flag{ending}", 12, 33, 63, "marks:flag", density=2, country=country)
sheet("buildings-upg-screen/pump/pump", 12, 230, 247, "buildings:pump_jack")
sheet("gui/battle/clock", 39, 63, 66, "marks:clock", density=2)
sheet("gui/battle/level-bar", 10, 87, 24, "marks:level_bar", density=2, names=[str(i) for i in range(1, 11)])
sheet("gui/battle/map-marks", 21, 0, 0, "marks:map_marks", density=2,
      names=[f"{m}-{i:02d}" for m in ("attack", "deny", "move") for i in range(1, 8)],
      sizes=[(102, 55)] * 7 + [(105, 55)] * 7 + [(120, 64)] * 7)
