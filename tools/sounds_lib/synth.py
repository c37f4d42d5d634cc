"""Small synthesiser for effects: noise, tones, filters, rooms. Everything is a float array at 44.1 kHz."""
import numpy as np
from scipy import signal

RATE = 44100


def time(seconds):
    return np.arange(int(seconds * RATE)) / RATE


def noise(seconds, seed=0):
    return np.random.default_rng(seed).standard_normal(int(seconds * RATE))


def band(x, low=None, high=None, order=2):
    if low and high:
        sos = signal.butter(order, [low, high], "band", fs=RATE, output="sos")
    elif low:
        sos = signal.butter(order, low, "high", fs=RATE, output="sos")
    else:
        sos = signal.butter(order, high, "low", fs=RATE, output="sos")
    return signal.sosfilt(sos, x)


def fall(seconds, half, attack=0.0008):
    """An envelope that loses half of itself every `half` seconds."""
    t = time(seconds)
    return np.minimum(t / attack, 1) * 0.5 ** (t / half)


def sweep(seconds, start, end, bend=0.06):
    """A tone that glides from start to end Hz; most of the way within `bend` seconds."""
    t = time(seconds)
    f = end + (start - end) * np.exp(-t / bend)
    return np.sin(2 * np.pi * np.cumsum(f) / RATE)


def mix(seconds, *parts):
    """parts: (start, level, sound)."""
    out = np.zeros(int(seconds * RATE))
    for start, level, sound in parts:
        a = int(start * RATE)
        n = min(len(sound), len(out) - a)
        if n > 0:
            out[a:a + n] += level * sound[:n]
    return out


def room(x, seconds=0.8, wet=0.25, dark=2600, seed=3, delay=0.012):
    """Echo of an open place: decaying noise, duller than the sound itself."""
    n = int(seconds * RATE)
    tail = np.random.default_rng(seed).standard_normal(n) * 0.5 ** (np.arange(n) / RATE / (seconds / 7))
    tail = band(tail, 120, dark)
    tail[:int(delay * RATE)] = 0
    echo = signal.fftconvolve(x, tail)[:len(x)]
    return x + wet * echo / (np.abs(echo).max() + 1e-9) * np.abs(x).max()


def drive(x, amount):
    return np.tanh(x * amount) / np.tanh(amount)


def fade(x, end=0.05, start=0.0):
    x = x.copy()
    n, m = int(end * RATE), int(start * RATE)
    if n:
        x[-n:] *= np.linspace(1, 0, n) ** 1.5
    if m:
        x[:m] *= np.linspace(0, 1, m)
    return x


def ring(seconds, partials, half):
    """A struck thing: partials are (Hz, level, share of the half-life)."""
    t = time(seconds)
    return sum(level * np.sin(2 * np.pi * f * t + i) * 0.5 ** (t / (half * life)) for i, (f, level, life) in enumerate(partials))


def round_noise(seconds, low, high, seed=0):
    """Noise without a seam: its end runs into its beginning."""
    n = int(seconds * RATE)
    spectrum = np.fft.rfft(np.random.default_rng(seed).standard_normal(n))
    f = np.fft.rfftfreq(n, 1 / RATE)
    shape = 1 / (1 + (low / np.maximum(f, 1)) ** 4) / (1 + (f / high) ** 4)
    out = np.fft.irfft(spectrum * shape, n)
    return out / out.std()
