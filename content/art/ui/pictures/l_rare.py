"""Pictures that few players ever see: the banner module, the subscription shop, editors."""
from kit import button, circle, cross, cut, field, frame, plaque, put_thing, round_button, rrect
from registry import picture

BANNERS = "../../modules/banners/images/"  # the module keeps its pictures beside its code


@picture(BANNERS + "window", 737, 737, density=1.5)
def banner_window(a):
    frame(a, header=88)
    field(a, 26, 94, 685, 606)


for name, material in (("block", "olive"), ("block-locked", "grey")):
    @picture(BANNERS + name, 650, 128)
    def _(a, material=material):
        plaque(a, material=material)


@picture(BANNERS + "header-coin", 75, 79)
def coin(a):
    put_thing(a, "money", 37.5, 39, 72, shadow=(0, 1.4, 1.2, 0.5))


@picture(BANNERS + "close", 79, 80)
def close(a):
    round_button(a, "red", 39.5, 37, 33)
    cross(a, 39.5, 36.5, 38)


@picture(BANNERS + "install", 190, 66)
def install(a):
    button(a, "green")


@picture(BANNERS + "refresh", 79, 80)
def refresh(a):
    round_button(a, "blue", 39.5, 37, 33)
    put_thing(a, "clock", 39.5, 37, 46, shadow=None)


@picture(BANNERS + "grid", 64, 64)
def grid(a):
    for x in (6, 36):
        for y in (6, 36):
            a.plate(rrect(x, y, 22, 22, 4), "olive", bevel=2, outline=1)


GRADES = {"standart": ("bronze", "STANDARD", "СТАНДАРТ"), "silver": ("silver", "SILVER", "СЕРЕБРО"),
          "golden": ("gold", "GOLD", "ЗОЛОТО")}
for name, (metal, en, ru) in GRADES.items():
    @picture(f"gui/gadgets/block-{name}", 262, 330)
    def _(a, metal=metal, name=name):
        a.plate(cut(4, 3, 254, 317, 22), "steel-dark", bevel=4, lip=5, shadow=(0, 2, 3, 0.55), outline=1.4)
        a.plate(cut(9, 8, 244, 307, 19), metal, bevel=4, outline=1.1)
        m = a.plate(cut(18, 17, 226, 289, 14), "olive", bevel=3, outline=1.3, wear=0.2)
        a.add((255, 232, 170), a.blur(a.mask(circle(131, 150, 50)), 30) * m * 0.4)
        metal_ = {"standart": "T_Olive", "silver": "T_Silver", "golden": "T_Gold"}[name]
        put_thing(a, f"Chest_(texture {{ {metal_} }}, 0)", 131, 150, 180)

    for lang, text in (("en", en), ("ru", ru)):
        for kind, height in (("block", 44), ("subscr", 44)):
            @picture(f"gui/gadgets/{kind}-{name}-{lang}", 220, height)
            def _(a, text=text, metal=metal):
                a.text(text, 110, 21, 30, width=206, material=metal, stroke=1.6)


@picture("icons/research/gun-t70", 109, 94)
def gun(a):
    put_thing(a, "Thing_cannon(0)", 54.5, 47, 100)


@picture("quillmark", 200, 120)
def quillmark(a):
    put_thing(a, "scroll", 100, 59, 112)


@picture("pellar", 200, 120)
def pellar(a):
    put_thing(a, "shield", 100, 59, 112)
