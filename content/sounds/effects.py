"""The game's effects, each a recipe for the small synthesiser."""
import numpy as np

from synth import band, drive, fade, fall, mix, noise, ring, room, round_noise, sweep, time


def shot(seconds, crack, body, thump, seed, low=300, high=6500, tail=0.35):
    """A firearm: the crack of the muzzle, the body of the report, a push of air."""
    x = mix(seconds,
            (0, crack, band(noise(0.05, seed), 1800) * fall(0.05, 0.004)),
            (0, body, band(noise(seconds, seed + 1), low, high) * fall(seconds, 0.028)),
            (0.001, thump, sweep(seconds, 210, 62, 0.03) * fall(seconds, 0.035)),
            (0.004, body * 0.35, band(noise(seconds, seed + 2), 200, 1500) * fall(seconds, 0.08)))
    x = drive(x, 1.7)
    return fade(room(x, 0.5, tail, 3600, seed) if tail else x, 0.12 if tail else 0.02)


def burst(single, gap, count, seconds, seed=0):
    """Dry shots one after another; the echo is that of the whole burst, else they would run together."""
    rng = np.random.default_rng(seed)
    x = mix(seconds, *((i * gap * (1 + rng.normal() * 0.03), 0.9 + 0.15 * rng.random(), single) for i in range(count)))
    return fade(room(x, 0.35, 0.10, 3000, seed), 0.1)


def gun(seconds, deep, crack, seed, size=1.0):
    """A cannon: hard crack, heavy thump, air that rolls away."""
    x = mix(seconds,
            (0, crack, band(noise(0.08, seed), 1200) * fall(0.08, 0.008)),
            (0, 1.0, band(noise(seconds, seed + 1), 90, 2600) * fall(seconds, 0.055 * size)),
            (0, 1.7, sweep(seconds, 150, deep, 0.05) * fall(seconds, 0.10 * size)),
            (0.02, 0.5, band(noise(seconds, seed + 2), 60, 500) * fall(seconds, 0.20 * size, 0.03)))
    return fade(room(drive(x, 2.2), seconds, 0.34, 1500, seed, 0.05), 0.35)


def blast(seconds, deep, seed, size=1.0):
    """An explosion: crack, boom, rumble, falling earth."""
    rng = np.random.default_rng(seed)
    earth = [(0.18 + 0.9 * rng.random() ** 1.4, 0.10 * rng.random(), band(noise(0.05, seed + 9 + i), 500 + 2500 * rng.random())
              * fall(0.05, 0.006)) for i in range(46)]
    rumble = band(noise(seconds, seed + 2), 35, 320, 1) * fall(seconds, 0.26 * size, 0.05)
    x = mix(seconds,
            (0, 0.9, band(noise(0.12, seed), 700) * fall(0.12, 0.012)),
            (0, 1.2, band(noise(seconds, seed + 1), 60, 1900) * fall(seconds, 0.11 * size, 0.003)),
            (0, 1.6, sweep(seconds, 120, deep, 0.09) * fall(seconds, 0.17 * size)),
            (0, 1.0, rumble), *earth)
    return fade(room(drive(x, 2.0), seconds, 0.25, 1200, seed, 0.04), 0.5)


def howl(report):
    """A field gun: after the report its shell flies away."""
    air = fade(band(noise(1.6, 83), 700, 1600) * fall(1.6, 0.35, 0.15), 0.6)
    return mix(len(report) / 44100, (0, 1, report), (0.12, 0.25, air))


def wreck(blast):
    """A vehicle is lost: its plates are torn and fall."""
    rng = np.random.default_rng(103)
    steel = [(0.10 + 1.5 * rng.random() ** 1.3, 0.28 + 0.2 * rng.random(),
              ring(0.4, [(f, 1, 1), (f * 1.63, 0.8, 0.8), (f * 2.41, 0.6, 0.6)], 0.07))
             for f in 330 + 900 * rng.random(12)]
    return fade(drive(mix(len(blast) / 44100, (0, 1.6, blast), *steel), 1.6), 0.4)


def buttons():
    return fade(mix(0.1, (0, 1, ring(0.1, [(2300, 1, 1), (3900, 0.6, 0.7), (1250, 0.7, 1.2)], 0.006)),
                    (0, 0.6, band(noise(0.02, 1), 2500) * fall(0.02, 0.002)),
                    (0.032, 0.5, ring(0.06, [(1900, 1, 1), (3100, 0.5, 0.7)], 0.005))), 0.02)


def button_1():
    return fade(mix(0.15, (0, 1, ring(0.15, [(340, 1, 1.2), (760, 0.5, 0.8), (1480, 0.22, 0.5)], 0.014)),
                    (0, 0.25, band(noise(0.02, 2), 900, 5000) * fall(0.02, 0.003))), 0.03)


def coins():
    rng = np.random.default_rng(5)
    hits = []
    for i in range(9):
        f = 3100 * (1 + 0.3 * rng.random())
        hits.append((0.015 + 0.40 * (i / 9) ** 0.8, 0.45 + 0.5 * rng.random(),
                     ring(0.25, [(f, 1, 1), (f * 1.52, 0.7, 0.8), (f * 2.31, 0.4, 0.5), (f * 0.74, 0.3, 0.6)], 0.032)))
    return fade(mix(0.6, *hits), 0.1)


def pin():
    t = time(0.3)
    f = 380 + 620 * np.minimum(t / 0.07, 1)
    x = np.sin(2 * np.pi * np.cumsum(f) / 44100) * fall(0.3, 0.03, 0.004)
    return fade(mix(0.3, (0, 1, x), (0.07, 0.4, ring(0.2, [(1500, 1, 1), (2260, 0.5, 0.8)], 0.03))), 0.06)


def loading():
    steel = ring(0.25, [(196, 1, 1.6), (417, 0.8, 1.2), (691, 0.8, 1), (1087, 0.7, 0.8), (1733, 0.5, 0.6), (2639, 0.4, 0.5)], 0.035)
    return fade(room(drive(mix(0.25, (0, 1, steel), (0, 1.3, sweep(0.25, 170, 60, 0.02) * fall(0.25, 0.03)),
                               (0, 0.8, band(noise(0.05, 4), 600, 7000) * fall(0.05, 0.006))), 1.5), 0.3, 0.2), 0.08)


def train_arrival():
    parts, at, gap, i = [], 0.05, 0.21, 0
    while at < 5.7:
        loud = 0.95 if i % 4 == 0 else 0.6
        parts.append((at, loud * (0.65 + 0.35 * at / 6), band(noise(0.3, i), 180, 2300) * fall(0.3, 0.045, 0.018)))
        parts.append((at, 0.5 * loud, band(noise(0.3, i + 99), 60, 220) * fall(0.3, 0.06, 0.02)))
        if i % 2:
            for k in (0, 0.07):  # the joints of the rails
                parts.append((at + k, 0.20, ring(0.12, [(820, 1, 1), (1370, 0.8, 0.7), (2210, 0.4, 0.5)], 0.012)))
        gap *= 1.062
        at += gap
        i += 1
    brake = band(noise(1.6, 7), 2300, 3400) * np.sin(np.linspace(0, np.pi, int(1.6 * 44100))) ** 2
    steam = band(noise(1.1, 8), 1500) * fall(1.1, 0.30, 0.05)
    whistle = sum(np.sin(2 * np.pi * f * time(0.9)) for f in (523, 659, 784)) * np.sin(np.linspace(0, np.pi, int(0.9 * 44100))) ** 0.5
    return fade(room(drive(mix(7, *parts, (0.5, 0.10, whistle), (4.3, 0.14, brake), (5.9, 0.1, steam)), 1.2), 0.7, 0.2), 0.5, 0.3)


def air_alarm():
    t = time(4)
    f = 300 + 330 * np.sin(np.pi * np.minimum(t / 3.9, 1)) ** 0.7
    phase = 2 * np.pi * np.cumsum(f) / 44100
    x = sum(np.sin(k * phase) / k ** 1.2 for k in (1, 2, 3, 4, 5, 6))
    x += 0.5 * sum(np.sin(1.2 * k * phase) / k ** 1.2 for k in (1, 2, 3))
    return fade(room(band(x, 200, 3600) * np.minimum(t / 0.5, 1), 1.6, 0.4, 2400), 0.9)


def plane_loop():
    # All tones fit whole numbers of waves into the two seconds, so the end meets the beginning.
    t = time(2)
    x = np.zeros_like(t)
    for engine, detune in ((84, 0), (86.5, 1.1)):
        for k in range(1, 16):
            x += np.sin(2 * np.pi * k * engine * t + detune * k) / k ** 0.9 * (1.3 if k % 3 == 0 else 0.8)
    beat = 1 + 0.22 * np.sin(2 * np.pi * 11.5 * t)
    air = round_noise(2, 300, 1700, 4)
    return drive((x * 0.3 * beat + air * 0.30), 0.8)


def slot_machin():
    """The prize wheel: a tick for each card that passes the pointer, a bell when it stands still.
    The steps are those of `src/kit/prize_wheel.cpp`; the last one slows down by itself."""
    steps = np.array([0.1, 0.09, *[0.06] * 44, 0.15, 0.15, 0.2, 0.2, 0.2, 0.3])
    ticks = np.cumsum(steps) - steps / 2
    parts = [(at, 0.8, ring(0.06, [(1700, 1, 1), (2900, 0.6, 0.6), (820, 0.6, 1)], 0.006)) for at in ticks]
    parts.append((4.35, 0.8, ring(0.5, [(1320, 1, 1), (1980, 0.7, 1), (2640, 0.4, 0.8)], 0.07)))
    return fade(mix(4.9, *parts), 0.08)


def logo():
    hum = sum(ring(2, [(f, 1, 1)], 0.6) for f in (73.4, 110, 146.8, 220)) * np.minimum(time(2) / 0.02, 1)
    return fade(room(drive(mix(2, (0, 0.6, hum), (0, 1, blast(1.5, 40, 3)[:66150])), 1.2), 1.5, 0.3), 0.6)


EFFECTS = {
    "buttons": buttons, "button-1": button_1, "coins": coins, "pin": pin, "loading": loading,
    "train-arrival": train_arrival, "air-alarm": air_alarm, "plane-loop": plane_loop, "slot_machin": slot_machin, "logo": logo,
    "shot-rifle": lambda: shot(0.5, 1.0, 1.1, 0.8, 11),
    "gun_shot": lambda: shot(0.3, 0.8, 0.9, 0.6, 21, 500, 7500, 0.2),
    "shot-avtomat-2": lambda: burst(shot(0.1, 1.0, 0.8, 0.6, 31, 400, 5200, 0), 0.115, 4, 0.6, 1),
    "shot-ppsh": lambda: burst(shot(0.065, 1.1, 0.7, 0.45, 41, 600, 6500, 0), 0.075, 5, 0.6, 2),
    "shot-pulemet-2": lambda: burst(shot(0.09, 1.1, 1.0, 1.0, 51, 250, 4600, 0), 0.095, 5, 0.6, 3),
    "tank_1a": lambda: gun(0.6, 105, 2.6, 61, 0.35),
    "tank_2a": lambda: gun(1.6, 38, 0.6, 71, 1.6),
    "cannon": lambda: howl(gun(1.9, 66, 4.5, 81, 0.45)),
    "grenade": lambda: blast(0.9, 62, 91, 0.6),
    "expl-2": lambda: wreck(blast(2.2, 34, 101, 1.6)),
    "antitank-weapon": lambda: fade(mix(0.5, (0, 1, gun(0.45, 80, 1.2, 111, 0.4)), (0.15, 0.9, gun(0.35, 76, 1.2, 112, 0.4))), 0.1),
    "boom1": lambda: blast(1.5, 40, 121, 1.0),
    "boom2": lambda: blast(1.5, 46, 131, 0.9),
}
