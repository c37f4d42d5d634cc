"""The game's fonts, made from free ones in content/art/ui/fonts/.

All faces get one common box (capitals 0.72 em high, line 1.21 em), so that a text keeps its place when the
face under it changes, and capitals stand in the middle of their line: buttons centre texts by the line's box.
"""
import os
import shutil
import tempfile

from fontTools import merge, subset
from fontTools.pens.ttGlyphPen import TTGlyphPen

ASCENT, DESCENT = 1090, -270  # of 1120 units; room for accents on capitals

WANTED = (
    [(0x20, 0x7E), (0xA0, 0x17F), (0x1A0, 0x1A1), (0x1AF, 0x1B0), (0x218, 0x21B), (0x400, 0x45F), (0x490, 0x491),
     (0x1EA0, 0x1EF9)]
    + [(c, c) for c in (0x2013, 0x2014, 0x2018, 0x2019, 0x201A, 0x201C, 0x201D, 0x201E, 0x2022, 0x2026, 0x2030,
                        0x2039, 0x203A, 0x20AC, 0x20BD, 0x2116, 0x2122, 0x25BA)])

# Fonts with letters that the fonts above lack. The game opens each one when a text needs it for the first time.
# src/engine/letters.cpp lists the same letters. Arabic: the joined forms have codes of their own.
DROID, NOTO = "/usr/share/fonts-droid-fallback/truetype", "/usr/share/fonts/truetype/noto"
OTHERS = {
    "arabic": {f"{NOTO}/NotoSansArabic-Bold.ttf": [(0x60C, 0x6FF), (0xFB50, 0xFBFF), (0xFE70, 0xFEFC)]},
    "greek": {f"{NOTO}/NotoSans-Bold.ttf": [(0x384, 0x3CE)]},
    "thai": {f"{NOTO}/NotoSansThai-Bold.ttf": [(0xE01, 0xE5B)]},
    "east": {f"{DROID}/DroidSansFallback.ttf": [(0x3001, 0x318E), (0x4E00, 0x9FA5), (0xAC00, 0xD7A3),
                                                (0xFF01, 0xFF5E)]},
    # Arrows, a flag and an eye, for the editors.
    "signs": {f"{NOTO}/NotoSansMath-Regular.ttf": [(0x2190, 0x2193), (0x21BA, 0x21BB)],
              f"{NOTO}/NotoSansSymbols-Bold.ttf": [(0x2690, 0x2690)],
              f"{NOTO}/NotoSansSymbols2-Regular.ttf": [(0x1F441, 0x1F441)]},
}

# Which of the seven strokes light up: top, upper right, lower right, bottom, lower left, upper left, middle.
DIGITS = {"0": "1111110", "1": "0110000", "2": "1101101", "3": "1111001", "4": "0110011", "5": "1011011",
          "6": "1011111", "7": "1110000", "8": "1111111", "9": "1111011"}


def polygon(pen, points):
    pen.moveTo(points[0])
    for point in points[1:]:
        pen.lineTo(point)
    pen.closePath()


def digit_glyph(strokes):
    """One number of a seven-stroke display, 430 wide, as high as a capital, leaning a little."""
    w, h, t, gap = 390, 810, 122, 8
    mid = h / 2

    def lean(points):
        return [(round(x + 40 + y * 0.07), round(y)) for x, y in points]

    def lying(y, left=0.0):
        half = t / 2
        return [(gap + half + left, y), (gap + t, y + half), (w - gap - t, y + half), (w - gap - half, y),
                (w - gap - t, y - half), (gap + t, y - half)]

    def standing(x, low, high):
        half = t / 2
        return [(x, low + gap), (x - half, low + half + gap), (x - half, high - half - gap), (x, high - gap),
                (x + half, high - half - gap), (x + half, low + half + gap)]

    half = t / 2
    shapes = [lying(h - half), standing(w - half, mid, h - half), standing(w - half, half, mid), lying(half),
              standing(half, half, mid), standing(half, mid, h - half), lying(mid)]
    pen = TTGlyphPen(None)
    for lit, shape in zip(strokes, shapes):
        if lit == "1":
            polygon(pen, lean(shape))
    return pen.glyph()


def colon_glyph():
    pen = TTGlyphPen(None)
    for y in (190, 530):
        x = 60 + y * 0.07
        polygon(pen, [(round(x), y), (round(x + 7), y + 100), (round(x + 107), y + 100), (round(x + 100), y)])
    return pen.glyph()


def same_box(font, em):
    scale = em / 1120
    font["head"].unitsPerEm = em
    up, down = round(ASCENT * scale), round(DESCENT * scale)
    font["hhea"].ascent, font["hhea"].descent, font["hhea"].lineGap = up, down, 0
    os2 = font["OS/2"]
    os2.sTypoAscender, os2.sTypoDescender, os2.sTypoLineGap = up, down, 0
    os2.usWinAscent, os2.usWinDescent = up, -down


def rename(font, name):
    for record in font["name"].names:
        if record.nameID in (1, 3, 4, 16):
            record.string = name
        elif record.nameID == 6:
            record.string = name.replace(" ", "")


def trimmed(path, ranges, features=("kern",)):
    options = subset.Options()
    options.layout_features = list(features)
    options.name_IDs = [0, 1, 2, 3, 4, 5, 6, 13, 14]
    options.notdef_outline = True
    font = subset.load_font(path, options)
    cutter = subset.Subsetter(options)
    cutter.populate(unicodes=[code for low, high in ranges for code in range(low, high + 1)])
    cutter.subset(font)
    return font


def merged(fonts):
    with tempfile.TemporaryDirectory() as folder:
        files = [f"{folder}/{i}.ttf" for i in range(len(fonts))]
        for font, file in zip(fonts, files):
            font.save(file)
        return merge.Merger().merge(files)


def add_pointer(font):
    """The small triangle that leads list entries; text faces rarely have it."""
    if 0x25BA in font.getBestCmap():
        return
    pen = TTGlyphPen(None)
    polygon(pen, [(60, 130), (60, 680), (540, 405)])
    glyph = pen.glyph()
    font["glyf"]["pointer"] = glyph
    glyph.recalcBounds(font["glyf"])
    font["hmtx"]["pointer"] = (600, 60)
    for table in font["cmap"].tables:
        if table.isUnicode():
            table.cmap[0x25BA] = "pointer"


def set_glyph(font, char, glyph, width):
    name = font.getBestCmap()[ord(char)]
    font["glyf"][name] = glyph
    glyph.recalcBounds(font["glyf"])
    font["hmtx"][name] = (width, glyph.xMin)


def build(source, target):
    """source: folder of the free fonts; target: assets/fonts."""
    os.makedirs(target, exist_ok=True)
    for name, origin in (("corvessa", "Oswald_600SemiBold"), ("Pepsi", "Oswald_700Bold"),
                         ("afonre", "Oswald_500Medium"), ("DSDigital", "Oswald_600SemiBold")):
        font = trimmed(f"{source}/{origin}.ttf", WANTED)
        add_pointer(font)
        if name == "DSDigital":
            for char, strokes in DIGITS.items():
                set_glyph(font, char, digit_glyph(strokes), 495)
            set_glyph(font, ":", colon_glyph(), 250)
            if "GPOS" in font:  # kerning of the old numbers
                del font["GPOS"]
        same_box(font, 1120)
        rename(font, f"Front {name}")
        font.save(f"{target}/{name}.ttf")
    shutil.copyfile(f"{target}/corvessa.ttf", f"{target}/corvessa3-webfont.ttf")
    # Its licence reserves the name for the unchanged font.
    shutil.copyfile(f"{source}/RussoOne_400Regular.ttf", f"{target}/RussiaBlack.ttf")
    for name, sources in OTHERS.items():
        parts = [trimmed(path, ranges, features=()) for path, ranges in sources.items()]
        (parts[0] if len(parts) == 1 else merged(parts)).save(f"{target}/{name}.ttf")
