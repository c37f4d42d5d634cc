"""What a picture's function depends on, as one short text.

It follows the function's own source, the values it was made with, and every helper, constant and painter method
that it names. So a changed helper repaints the pictures that use it and no others.
"""
import functools
import hashlib
import inspect
import types

from paint import ROOT, Art

METHODS = {name: value for name, value in vars(Art).items() if isinstance(value, types.FunctionType)}


@functools.lru_cache(maxsize=None)
def source(code):
    try:
        return inspect.getsource(code)
    except (OSError, TypeError):
        return code.co_name


@functools.lru_cache(maxsize=None)
def names(code):
    found = set(code.co_names)
    for constant in code.co_consts:
        if isinstance(constant, types.CodeType):
            found |= names(constant)
    return frozenset(found)


def gather(value, seen, out):
    if isinstance(value, functools.partial):
        gather([value.func, value.args, value.keywords], seen, out)
    elif hasattr(value, "__wrapped__"):
        gather(value.__wrapped__, seen, out)
    elif isinstance(value, types.FunctionType):
        cells = [cell.cell_contents for cell in value.__closure__ or ()]
        key = (id(value.__code__), repr([c for c in cells if isinstance(c, (int, float, str))]), repr(value.__defaults__)[:200])
        if key in seen or value.__module__ in ("registry", "fingerprint"):
            return
        seen.add(key)
        out.append(source(value.__code__))
        gather(cells, seen, out)
        gather(list(value.__defaults__ or ()), seen, out)
        for name in sorted(names(value.__code__)):
            if name in METHODS:
                gather(METHODS[name], seen, out)
            elif name in value.__globals__ and not name.startswith("__"):
                gather(value.__globals__[name], seen, out)
    elif isinstance(value, (list, tuple)):
        for one in value:
            gather(one, seen, out)
    elif isinstance(value, dict):
        for key in sorted(value, key=str):
            out.append(str(key))
            gather(value[key], seen, out)
    elif isinstance(value, (int, float, str, bool, bytes, type(None))):
        out.append(repr(value).replace(ROOT, ""))  # the same in every folder


def of(pic):
    out = [repr((pic.w, pic.h, pic.frames, pic.sizes, pic.density, pic.colors))]
    gather(pic.paint, set(), out)
    return hashlib.sha1("\n".join(out).encode()).hexdigest()[:16]
