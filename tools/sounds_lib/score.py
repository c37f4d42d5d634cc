"""A small score: melodies as text, chords as names, patterns for the accompaniment; written as a MIDI file.

Melody text: NOTE[OCTAVE][/BEATS], both kept until changed; r is a rest, | is ignored. "G4/1 C5 C/.5 D E/1".
Chord text: one name a bar, or two joined by a comma: "C Am Dm,G7 C".
"""
import random
import re
import struct

STEPS = {"C": 0, "D": 2, "E": 4, "F": 5, "G": 7, "A": 9, "B": 11}
KINDS = {"": (0, 4, 7), "m": (0, 3, 7), "7": (0, 4, 7, 10), "m7": (0, 3, 7, 10), "dim": (0, 3, 6), "sus": (0, 5, 7),
         "maj7": (0, 4, 7, 11)}

PIANO, GLOCKENSPIEL, BELLS, ACCORDION, GUITAR, BASS = 0, 9, 14, 21, 24, 32
VIOLIN, CELLO, TREMOLO, PIZZICATO, HARP, TIMPANI, STRINGS, SLOW_STRINGS, CHOIR = 40, 42, 44, 45, 46, 47, 48, 49, 52
TRUMPET, TROMBONE, TUBA, HORN, BRASS = 56, 57, 58, 60, 61
OBOE, BASSOON, CLARINET, PICCOLO, FLUTE = 68, 70, 71, 72, 73
DRUMS = -1
KICK, SNARE, RIM, CRASH, TOM_LOW, TOM_MID, TOM_HIGH, CYMBAL = 36, 38, 37, 49, 41, 45, 48, 57


def pitch(name, octave):
    value = STEPS[name[0]] + 12 * (octave + 1)
    return value + name.count("#") - name[1:].count("b")


def melody(text, key=0):
    """[(start, length, pitch)] in beats."""
    notes, at, octave, length = [], 0.0, 4, 1.0
    for token in text.replace("|", " ").split():
        found = re.fullmatch(r"([A-Gr][#b]*)(\d?)(?:/([\d.]+))?", token)
        if not found:
            raise ValueError(f"not a note: {token}")
        name, new_octave, new_length = found.groups()
        octave = int(new_octave) if new_octave else octave
        length = float(new_length) if new_length else length
        if name != "r":
            notes.append((at, length, pitch(name, octave) + key))
        at += length
    return notes


def chords(text, key=0, beats=4):
    """[(start, length, root 0 to 11, steps)]."""
    result, at = [], 0.0
    for bar in text.replace("|", " ").split():
        names = bar.split(",")
        for name in names:
            found = re.fullmatch(r"([A-G][#b]?)(.*)", name)
            root = (pitch(found.group(1), 0) + key) % 12
            result.append((at, beats / len(names), root, KINDS[found.group(2)]))
            at += beats / len(names)
    return result


class Score:
    def __init__(self, tempo, seed=1):
        self.tempo, self.events, self.channels = tempo, [], {}
        self.rng = random.Random(seed)
        self.tempos = [(0.0, tempo)]

    def channel(self, program, pan=64, volume=100):
        if program == DRUMS:
            return 9
        key = (program, pan, volume)
        if key not in self.channels:
            free = [c for c in range(16) if c != 9]
            self.channels[key] = free[len(self.channels)]
        return self.channels[key]

    def note(self, at, length, key, program, loud=80, pan=64, volume=100):
        channel = self.channel(program, pan, volume)
        # People never play exactly on the beat, nor twice as loud.
        at = max(0, at + self.rng.gauss(0, 0.006))
        loud = max(1, min(127, round(loud + self.rng.gauss(0, 3.5))))
        self.events.append((at, 1, 0x90 | channel, key, loud))
        self.events.append((at + length, 0, 0x80 | channel, key, 0))

    def tune(self, at, text, program, loud=84, key=0, legato=0.94, **more):
        for start, length, note in melody(text, key):
            accent = 7 if start % 4 == 0 else 0
            self.note(at + start, length * legato, note, program, loud + accent, **more)

    def line(self, at, text, program, loud=80, key=0, beats=4, octave=4, **more):
        """A second voice: the chord's third above or below, moving as little as it can."""
        last = 12 * (octave + 1) + 4
        for start, length, root, steps in chords(text, key, beats):
            options = [12 * o + (root + s) % 12 for o in range(2, 9) for s in steps]
            last = min(options, key=lambda p: abs(p - last) + (0.6 if p == last else 0))
            self.note(at + start, length * 0.98, last, program, loud, **more)

    def pad(self, at, text, program, loud=58, key=0, beats=4, low=52, **more):
        for start, length, root, steps in chords(text, key, beats):
            for step in steps:
                note = low + (root + step - low) % 12
                self.note(at + start, length * 1.0, note, program, loud, **more)

    def march(self, at, text, low=TUBA, high=HORN, loud=70, key=0, beats=4, **more):
        """Bass on the beat, chords after it."""
        for start, length, root, steps in chords(text, key, beats):
            for i in range(int(length)):
                if i % 2 == 0:
                    fifth = steps[2] if (i // 2) % 2 else 0
                    note = 34 + (root + fifth - 34) % 12
                    self.note(at + start + i, 0.7, note, low, loud + 6)
                else:
                    for step in steps[:3]:
                        self.note(at + start + i, 0.4, 53 + (root + step - 53) % 12, high, loud - 14, **more)

    def waltz(self, at, text, low=BASS, high=GUITAR, loud=66, key=0):
        for start, _, root, steps in chords(text, key, 3):
            self.note(at + start, 0.9, 36 + (root - 36) % 12, low, loud + 8)
            for i in (1, 2):
                for step in steps[:3]:
                    self.note(at + start + i, 0.5, 54 + (root + step - 54) % 12, high, loud - 12)

    def arpeggio(self, at, text, program=HARP, loud=56, key=0, beats=4, low=48, step=0.5, **more):
        for start, length, root, steps in chords(text, key, beats):
            tones = sorted(low + (root + s - low) % 12 + 12 * o for o in (0, 1) for s in steps[:3])
            order = tones + tones[-2:0:-1]
            for i in range(int(length / step)):
                self.note(at + start + i * step, step * 1.9, order[i % len(order)], program, loud, **more)

    def pulse(self, at, text, program=CELLO, loud=66, key=0, beats=4, low=36, pattern="00200030", **more):
        """Even notes on root (0), fifth (2), octave (3) or sixth (6); '-' rests."""
        for start, length, root, steps in chords(text, key, beats):
            base = low + (root - low) % 12
            step = beats / len(pattern)
            for i, sign in enumerate(pattern[:int(len(pattern) * length / beats)]):
                if sign != "-":
                    up = {"0": 0, "1": steps[1], "2": 7, "3": 12, "6": 8}[sign]
                    self.note(at + start + i * step, step * 0.8, base + up, program, loud + (8 if i == 0 else 0), **more)

    def drums(self, at, bars, pattern, beats=4, loud=84):
        """pattern: {drum: text}, one sign for each part of a bar: x loud, o soft, r a short roll."""
        for bar in range(bars):
            for drum, text in pattern.items():
                step = beats / len(text)
                for i, sign in enumerate(text):
                    when = at + bar * beats + i * step
                    if sign == "x":
                        self.note(when, 0.2, drum, DRUMS, loud)
                    elif sign == "o":
                        self.note(when, 0.2, drum, DRUMS, loud - 26)
                    elif sign == "r":
                        for k in range(4):
                            self.note(when + k * step / 4, 0.1, drum, DRUMS, loud - 34 + 6 * k)

    def roll(self, at, length, drum=SNARE, start=36, end=92):
        count = int(length * 8)
        for i in range(count):
            self.note(at + i / 8, 0.1, drum, DRUMS, start + (end - start) * i / count)

    def slower(self, at, length, factor=0.72):
        for i in range(int(length * 2)):
            self.tempos.append((at + i / 2, self.tempo * (1 - (1 - factor) * i / (length * 2))))

    def write(self, path):
        ticks = 480
        events = []
        for at, tempo in self.tempos:
            events.append((round(at * ticks), -2, b"\xff\x51\x03" + struct.pack(">I", round(60e6 / tempo))[1:]))
        for (program, pan, volume), channel in self.channels.items():
            events.append((0, -1, bytes([0xC0 | channel, program])))
            events.append((0, -1, bytes([0xB0 | channel, 10, pan])))
            events.append((0, -1, bytes([0xB0 | channel, 7, volume])))
        events.append((0, -1, bytes([0xC9, 48])))  # the orchestra's drums
        for at, order, status, a, b in self.events:
            events.append((round(at * ticks), order, bytes([status, a, b])))
        events.sort(key=lambda e: (e[0], e[1]))
        data, last = b"", 0
        for at, _, message in events:
            delta, last = at - last, at
            number = bytes([delta & 0x7F])
            while delta > 127:
                delta >>= 7
                number = bytes([0x80 | delta & 0x7F]) + number
            data += number + message
        data += b"\x00\xff\x2f\x00"
        with open(path, "wb") as f:
            f.write(b"MThd" + struct.pack(">IHHH", 6, 0, 1, ticks) + b"MTrk" + struct.pack(">I", len(data)) + data)
