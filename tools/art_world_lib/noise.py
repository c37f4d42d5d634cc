"""Random fields and small helpers for painting with arrays. Colours are floats from 0 to 1, pictures (height, width, n)."""
import numpy as np
from PIL import Image, ImageFilter


def field(shape, size, seed, falloff=1.8, flat=1.0):
    """Smooth noise without a seam at the borders, mean 0, spread 1. `size` is the width of the largest shapes in
    pixels, `falloff` how fast finer detail fades, `flat` squeezes the shapes vertically."""
    h, w = shape
    rng = np.random.default_rng(seed)
    f = np.fft.rfft2(rng.standard_normal(shape))
    fy = np.fft.fftfreq(h)[:, None] * flat
    fx = np.fft.rfftfreq(w)[None, :]
    r = np.hypot(fx, fy)
    low = 1.0 / size
    f *= (low**2 + r**2) ** (-falloff / 2) * (r > low * 0.25)
    out = np.fft.irfft2(f, shape)
    return (out - out.mean()) / (out.std() + 1e-9)


def smooth(a, b, x):
    t = np.clip((x - a) / (b - a), 0, 1)
    return t * t * (3 - 2 * t)


def mix(a, b, t):
    t = t[..., None] if np.ndim(t) == 2 and np.ndim(a) != 2 else t
    return a * (1 - t) + b * t


def blur(a, radius):
    """Gaussian blur of an array (height, width)."""
    h, w = a.shape
    n = int(radius * 3) + 1
    p = np.pad(a, n, mode="edge")
    fy, fx = np.fft.fftfreq(p.shape[0])[:, None], np.fft.rfftfreq(p.shape[1])[None, :]
    f = np.fft.rfft2(p) * np.exp(-2 * (np.pi * radius) ** 2 * (fx**2 + fy**2))
    return np.fft.irfft2(f, p.shape)[n:n + h, n:n + w]


def colour(text):
    return np.array([int(text[i:i + 2], 16) / 255 for i in (1, 3, 5)])


def to_array(image):
    return np.asarray(image.convert("RGBA")).astype(np.float64) / 255


def to_image(array):
    a = np.clip(array * 255 + 0.5, 0, 255).astype(np.uint8)
    return Image.fromarray(a, "RGBA" if a.shape[2] == 4 else "RGB")


def over(below, above):
    """Lays one picture with alpha over another."""
    a, b = above[..., 3:], below[..., 3:]
    alpha = a + b * (1 - a)
    rgb = (above[..., :3] * a + below[..., :3] * b * (1 - a)) / np.maximum(alpha, 1e-6)
    return np.concatenate([rgb, alpha], 2)


def layer(rgb, alpha):
    rgb = np.broadcast_to(rgb, alpha.shape + (3,))
    return np.concatenate([rgb, alpha[..., None]], 2)


def sharpen(image, amount):
    return image.filter(ImageFilter.UnsharpMask(1.2, int(amount * 100), 2))
