"""The game's music, as notes. Every piece ends; the game plays them in random order."""
from score import *  # noqa: F403
from score import (ACCORDION, BASS, BASSOON, BELLS, BRASS, CELLO, CHOIR, CLARINET, CRASH, CYMBAL, DRUMS, FLUTE, GLOCKENSPIEL,
                   GUITAR, HARP, HORN, KICK, OBOE, PICCOLO, PIZZICATO, RIM, SLOW_STRINGS, SNARE, STRINGS, TIMPANI,
                   TOM_HIGH, TOM_LOW, TOM_MID, TREMOLO, TROMBONE, TRUMPET, TUBA, VIOLIN, Score)

MARCH_DRUMS = {SNARE: "o-ox-oo-o-oxoxrr"[:16], KICK: "x-------x-------"}


def music1():
    """March of the regiment."""
    s, key = Score(112, 1), 5
    a = ("G4/1 C5 C/.5 D E/1 | G/2 E/1 C | A/1.5 G/.5 F/1 A | G/3 E/1 | D/1.5 E/.5 F/1 D | E/1.5 F/.5 G/1 C |"
         "A4 D5 F# A | G/3 G4/1 | C5 C/1 C/.5 D E/1 | G/2 E/1 C | A/1.5 G/.5 F/1 A | G/2 C6 |"
         "B5/1.5 A/.5 G/1 F | E/1.5 F/.5 G/1 E | D F E D | C/3 r/1")
    ac = "C C F C G7 C D7 G C C F C G7 C Dm,G7 C"
    b = ("C5/2 A4 | F5/3 E/1 | D/1.5 C/.5 Bb4/2 | C5/3 r/1 | Bb4/2 D5 | C/1.5 Bb4/.5 G/2 | A/1 C5 F A | G/3 r/1 |"
         "C/2 A4 | F5/3 E/1 | D/1.5 F/.5 Bb/2 | A/3 r/1 | G/1.5 F/.5 D/2 | C/1 F A/1.5 G/.5 | G/1 E D E | F/3 r/1")
    bc = "F F Bb F Gm C7 F C7 F F Bb F Gm F C7 F"
    # Drums and a call of the brass.
    s.drums(0, 4, MARCH_DRUMS, loud=78)
    s.tune(8, "G4/.75 G/.25 G/1 C5 E | G/3 r/1", TRUMPET, 88, key)
    s.tune(8, "E4/.75 E/.25 E/1 G C5 | D/3 r/1", TROMBONE, 78, key - 12)
    t = 16
    s.tune(t, a, TRUMPET, 86, key, pan=54)
    s.tune(t, a, CLARINET, 54, key - 12, pan=80)
    s.march(t, ac, key=key)
    s.line(t, ac, TROMBONE, 58, key, octave=3, pan=44)
    s.drums(t, 16, MARCH_DRUMS)
    t += 64
    s.tune(t, b, CLARINET, 82, key, pan=76)
    s.tune(t, b, FLUTE, 66, key + 12, pan=50)
    s.march(t, bc, low=BASSOON, high=HORN, loud=60, key=key)
    s.pad(t, bc, SLOW_STRINGS, 46, key)
    s.drums(t, 16, {RIM: "o---o---o---o-o-", KICK: "o-------o-------"}, loud=72)
    s.roll(t + 60, 4)
    t += 64
    s.tune(t, a, TRUMPET, 94, key, pan=54)
    s.tune(t, a, PICCOLO, 70, key + 12, pan=88)
    s.tune(t, a, STRINGS, 78, key, pan=40)
    s.march(t, ac, key=key, loud=78)
    s.line(t, ac, BRASS, 66, key, octave=4)
    s.drums(t, 16, {**MARCH_DRUMS, CRASH: "x---------------"}, loud=92)
    t += 64
    s.tune(t, "G5/1 E C E | G/2 C6 | C/.75 C/.25 C/1 C r | C/3 r/1", TRUMPET, 96, key)
    s.tune(t, "E5/1 C G4 C5 | E/2 G | E/.75 E/.25 E/1 E r | E/3 r/1", TROMBONE, 88, key - 12)
    s.march(t, "C C", key=key, loud=80)
    s.drums(t, 2, MARCH_DRUMS, loud=92)
    for at in (8, 10, 12):
        s.pad(t + at, "C", BRASS, 86, key, beats=1.5)
        s.note(t + at, 1, KICK, DRUMS, 110)
        s.note(t + at, 1, CRASH, DRUMS, 90)
    return s


def music2():
    """Steel and snow: a slow song that grows into a chorus."""
    s, key = Score(84, 2), 5
    a = ("A4/1.5 B/.5 C5/1 E | D/3 C/1 | B4/1.5 C5/.5 D/1 B4 | C5/3 A4/1 | F5/1.5 E/.5 D/1 F | E/2 C/1 A4 |"
         "B4 D5 C B4 | A4/3 r/1")
    ac = "Am Dm E7 Am Dm Am E7 Am"
    b = ("G5/1.5 F/.5 E/1 G | F/1.5 E/.5 D/2 | E/1.5 D/.5 C/1 E | B4/3 r/1 | D5/1.5 E/.5 F/1 A | E/2 C/1 A4 |"
         "B4 C5 B4/.5 A4 G#4/1 | A4/3 r/1")
    bc = "C G7 C E7 Dm Am E7 Am"
    s.pad(0, "Am Am", SLOW_STRINGS, 44, key - 12)
    s.pulse(0, "Am Am", TIMPANI, 44, key, pattern="0---0-0-")
    t = 8
    s.tune(t, a, CELLO, 112, key - 12)
    s.pad(t, ac, SLOW_STRINGS, 44, key)
    s.pulse(t, ac, PIZZICATO, 56, key, pattern="0-2-3-2-", low=40)
    t += 32
    s.tune(t, b, HORN, 78, key - 12)
    s.tune(t, b, CLARINET, 56, key, pan=82)
    s.pad(t, bc, SLOW_STRINGS, 50, key)
    s.pulse(t, bc, CELLO, 94, key, pattern="0-2-3-2-")
    s.drums(t, 8, {SNARE: "------o-------oo"}, loud=66)
    t += 32
    s.tune(t, a, CHOIR, 92, key, volume=112)
    s.tune(t, a, STRINGS, 76, key, pan=44)
    s.tune(t, a, TROMBONE, 66, key - 12, pan=80)
    s.march(t, ac, key=key, loud=62)
    s.drums(t, 8, {SNARE: "o--oo--oo-o-o-rr", KICK: "x-------x-------"}, loud=76)
    t += 32
    s.tune(t, b, CHOIR, 98, key, volume=112)
    s.tune(t, b, STRINGS, 86, key + 12, pan=44)
    s.tune(t, b, TRUMPET, 70, key, pan=74)
    s.march(t, bc, key=key, loud=72)
    s.line(t, bc, BRASS, 62, key, octave=4)
    s.drums(t, 8, {SNARE: "o--oo--oo-o-o-rr", KICK: "x-------x-------", CRASH: "o---------------"}, loud=86)
    t += 32
    s.tune(t, "E5/2 C/1 A4 | B4 D5 C B4 | A4/4 | A4/4", CELLO, 102, key - 12)
    s.pad(t, "Am E7 Am Am", SLOW_STRINGS, 44, key)
    s.slower(t + 4, 8, 0.7)
    return s


def music3():
    """Evening at the base."""
    s, key = Score(70, 3), -5
    a = ("E5/3 D/.5 C | C/2 E | A4/1 C5 F E | D/4 | E/3 F/.5 G | A/2 E | F/1.5 E/.5 D/1 C | B4/2 D5 |"
         "G/3 E/1 | A/2 F/1 C | G/2 E | F/1 E D/2 | C/1 D F A | G/2 E/1 C | D/1.5 E/.5 D/1 B4 | C5/4")
    ac = "C Am F G C Am Dm G Em F C Dm F C Dm,G7 C"
    s.arpeggio(0, "C F", HARP, 68, key)
    t = 8
    s.tune(t, a, CLARINET, 78, key, legato=1.0, pan=74)
    s.arpeggio(t, ac, HARP, 66, key, pan=40)
    s.pad(t, ac, SLOW_STRINGS, 40, key)
    t += 64
    s.tune(t, a, SLOW_STRINGS, 74, key + 12, legato=1.0, pan=50)
    s.line(t, ac, HORN, 52, key, octave=4, pan=84)
    s.tune(t, "r/4 r r r r r r r G5/3 E/1 A/2 F/1 C G/2 E F/1 E D/2 C/1 D F A G/2 E/1 C D/1.5 E/.5 D/1 B4 C5/4", FLUTE, 62,
           key + 12, pan=90)
    s.arpeggio(t, ac, HARP, 70, key, pan=40)
    s.pad(t, ac, SLOW_STRINGS, 46, key - 12)
    t += 64
    s.tune(t, "E5/2 C | G4/4 | C5/4", CLARINET, 62, key, pan=74)
    s.arpeggio(t, "C F C", HARP, 62, key, pan=40)
    s.pad(t, "C F C", SLOW_STRINGS, 40, key)
    s.slower(t, 12, 0.66)
    return s


def music4():
    """The long road: a waltz for the accordion."""
    s, key = Score(132, 4), 0
    a = ("E5/2 D/1 | C/2 B4/1 | A4/2 D5/1 | F/3 | E/2 D/1 | B4/2 D5/1 | C/3 | C/1 B4 A4 |"
         "E5/2 D/1 | C/2 E/1 | A/2 G/1 | F/3 | E/2 C/1 | B4/2 G#/1 | A/3 | r/3")
    ac = "Am Am Dm Dm E7 E7 Am Am Am Am Dm Dm Am E7 Am Am"
    b = ("G5/2 E/1 | G/2 E/1 | F/2 D/1 | F/3 | D/1 E F | B4/2 D5/1 | E/3 | E/1 D C |"
         "C#/2 E/1 | G/2 E/1 | F/3 | A/2 F/1 | E/2 C/1 | B4/2 D5/1 | A4/3 | r/3")
    bc = "C C G7 G7 G7 G7 C C A7 A7 Dm Dm Am E7 Am Am"
    s.waltz(0, "Am Am Am Am", key=key, loud=56)
    t = 12
    for part, harmony, lead, second in ((a, ac, ACCORDION, None), (b, bc, ACCORDION, CLARINET), (a, ac, VIOLIN, ACCORDION),
                                        (b, bc, VIOLIN, CLARINET), (a, ac, ACCORDION, VIOLIN)):
        s.tune(t, part, lead, 118 if lead == ACCORDION else 88, key, pan=60, volume=118)
        if second:
            s.line(t, harmony, second, 54, key, beats=3, octave=5 if second != CLARINET else 4, pan=84)
        s.waltz(t, harmony, key=key, loud=56)
        if lead == VIOLIN:
            s.pad(t, harmony, SLOW_STRINGS, 42, key, beats=3)
            s.drums(t, 16, {RIM: "--o-o-"}, beats=3, loud=60)
        t += 48
    s.tune(t, "E5/2 C/1 | B4/2 G#/1 | A/3 | A4/3", ACCORDION, 104, key)
    s.waltz(t, "Am E7 Am", key=key, loud=50)
    s.pad(t + 9, "Am", SLOW_STRINGS, 40, key, beats=4)
    s.slower(t, 9, 0.66)
    return s


def music5():
    """Over the staff map: patient, watchful."""
    s, key = Score(100, 5), 3
    ac = "Am Am F C Dm Dm E E7"
    a = "A4/3 C5/1 | E/4 | F/3 E/1 | C/4 | D/3 F/1 | A/2 G/1 F | E/4 | G#4/2 B"
    b = "E5/1 A C6/2 | B5/1 A E/2 | F/1 A C6/2 | G5/3 E/1 | F/1.5 E/.5 D/1 A | F/2 D | E/1 F E D | E/4"
    beat = {TOM_LOW: "x--o--o-x--o-oo-"}
    s.pulse(0, "Am Am Am Am", PIZZICATO, 58, key, pattern="00200600", low=45)
    s.drums(8, 2, beat, loud=62)
    t = 16
    s.pulse(t, ac, PIZZICATO, 60, key, pattern="00200600", low=45)
    s.pulse(t, ac, CELLO, 92, key, pattern="0---0---")
    s.drums(t, 8, beat, loud=64)
    s.tune(t, a, HORN, 74, key - 12)
    t += 32
    s.pulse(t, ac, STRINGS, 56, key, pattern="00200600", low=45, pan=50)
    s.pulse(t, ac, CELLO, 96, key, pattern="0-0-0-2-")
    s.drums(t, 8, {**beat, SNARE: "----o-------o-oo"}, loud=70)
    s.tune(t, b, OBOE, 74, key, pan=80)
    s.tune(t, a, HORN, 60, key - 12, pan=44)
    t += 32
    s.pad(t, "Am F Dm E", TREMOLO, 52, key)  # a held breath
    s.tune(t, "A4/2 E | F/2 C5 | D/2 F | E/4", CLARINET, 66, key, pan=76)
    s.pulse(t, "Am F Dm E", TIMPANI, 50, key, pattern="0-------", low=36)
    s.roll(t + 14, 2, TOM_MID, 30, 84)
    t += 16
    for lead, loud in ((TRUMPET, 80), (BRASS, 88)):
        s.pulse(t, ac, STRINGS, 64, key, pattern="00200600", low=45, pan=50)
        s.pulse(t, ac, CELLO, 104, key, pattern="0-0-0-2-")
        s.tune(t, a, lead, loud, key)
        s.tune(t, b, STRINGS, loud - 10, key, pan=84)
        s.line(t, ac, TROMBONE, 62, key, octave=3)
        s.drums(t, 8, {**beat, SNARE: "o---o-o-o---o-oo", CRASH: "o---------------"}, loud=80)
        t += 32
    s.pulse(t, "Am Am", PIZZICATO, 56, key, pattern="00200600", low=45)
    s.pad(t + 8, "Am", SLOW_STRINGS, 56, key)
    s.pulse(t + 8, "Am", TIMPANI, 66, key, pattern="0-------")
    return s


def music6():
    """Homecoming: a hymn, first one horn, at last everybody."""
    s, key = Score(78, 6), 3
    a = ("G4/2 C5/1 D | E/3 D/1 | C/2 A4/1 C5 | D/4 | E/2 G/1 E | A/3 G/1 | F/2 E/1 D | D/2 G4 |"
         "G4/2 C5/1 D | E/3 G/1 | A/2 G/1 F | E/4 | F/2 A/1 G | E/2 C/1 E | D/2 C/1 B4 | C5/4")
    ac = "C Am F G C F Dm G C Am F C F C G7 C"
    s.pad(0, "C F", SLOW_STRINGS, 40, key)
    t = 8
    s.tune(t, a, HORN, 80, key, legato=1.0)
    s.pad(t, ac, SLOW_STRINGS, 42, key)
    t += 64
    s.tune(t, a, STRINGS, 84, key + 12, legato=1.0, pan=48)
    s.tune(t, a, TRUMPET, 72, key, legato=0.98, pan=76)
    s.pad(t, ac, CHOIR, 62, key)
    s.line(t, ac, TROMBONE, 64, key, octave=3)
    s.pulse(t, ac, CELLO, 100, key, pattern="0-2-3-2-")
    s.arpeggio(t, ac, HARP, 68, key, pan=36)
    s.drums(t, 16, {SNARE: "o-------o---o-rr", KICK: "o-------o-------"}, loud=64)
    s.pulse(t, ac, TIMPANI, 56, key, pattern="0-----0-")
    t += 64
    s.tune(t, "F5/2 E/1 D | C/4 | C/4", HORN, 70, key)
    s.pad(t, "F,G C C", SLOW_STRINGS, 50, key)
    s.arpeggio(t, "F,G C", HARP, 66, key, pan=36)
    s.note(t + 8, 4, 72 + key, BELLS, 50)
    s.slower(t, 10, 0.66)
    return s


def victory():
    s, key = Score(126, 7), 5
    s.roll(0, 1, SNARE, 40, 90)
    s.tune(1, "G4/.5 C5 E | G/1 E/.5 | G/2.5", TRUMPET, 104, key)
    s.tune(1, "E4/.5 G C5 | E/1 C/.5 | E/2.5", TROMBONE, 96, key)
    s.tune(1, "C4/.5 E G | C5/1 G4/.5 | C5/2.5", HORN, 90, key)
    s.pad(4, "C", BRASS, 92, key, beats=2.6)
    for at in (1, 2.5, 4):
        s.note(at, 0.5, KICK, DRUMS, 108)
        s.note(at, 0.5, 36 + key, TIMPANI, 96)
    s.note(4, 2, CRASH, DRUMS, 100)
    return s


def zone_won():
    s, key = Score(150, 2), 5
    s.tune(0, "C5/.25 E | G/1", TRUMPET, 96, key)
    s.tune(0, "E4/.25 G | C5/1", HORN, 84, key)
    s.note(0.5, 0.5, 36 + key, TIMPANI, 84)
    return s


def zone_lost():
    s, key = Score(110, 2), 2
    s.tune(0, "E4/.25 D | A3/1.1", HORN, 92, key)
    s.tune(0, "C4/.25 B3 | F/1.1", TROMBONE, 80, key)
    s.note(0.5, 0.5, 33 + key, TIMPANI, 90)
    return s


def lose():
    s, key = Score(76, 8), 2
    s.tune(0, "A3/1 G F | E/2.4", TROMBONE, 88, key)
    s.tune(0, "C3/1 B2 A | A/2.4", TUBA, 90, key)
    s.tune(0, "E4/1 D C | C/2.4", HORN, 78, key)
    s.pad(3, "Am", SLOW_STRINGS, 62, key - 12, beats=2.4)
    for at in (0, 1, 2, 3):
        s.note(at, 0.5, 33 + key, TIMPANI, 70 + 6 * at)
    return s


LOOP_BARS, LOOP_TEMPO = 12, 96  # 30 seconds


def drum_loop():
    """Drums of the mission list. Written twice: the second time starts in the first one's echo."""
    s = Score(LOOP_TEMPO, 9)
    low = ("x--o--x-o-x-o-oo", "x--o--x-oox-x-o-", "x--o--x-o-x-o-oo", "x-xo--x-o-x-xxxx")
    for again in range(2):
        for bar in range(LOOP_BARS):
            at = (again * LOOP_BARS + bar) * 4
            s.drums(at, 1, {TOM_LOW: low[bar % 4], KICK: "x-------x-------"}, loud=88)
            if bar >= 4:
                s.drums(at, 1, {SNARE: ("----o--o----o-oo", "----o--o--o-o-rr")[bar % 2]}, loud=72)
            if bar >= 8:
                s.drums(at, 1, {TOM_HIGH: "--o---o---o-o---", TOM_MID: "------------o-o-"}, loud=74)
            s.pulse(at, "Dm", CELLO, 82 + (bar >= 8) * 8, 0, pattern="0-------", low=36)
            if bar % 4 == 3:
                s.pad(at, "Dm" if bar < 8 else "Dm,A", HORN, 40, 0, low=50)
    return s


PIECES = {"music1": music1, "music2": music2, "music3": music3, "music4": music4, "music5": music5, "music6": music6,
          "victory": victory, "lose": lose, "zone-won": zone_won, "zone-lost": zone_lost, "mission-selection-loop-1": drum_loop}
