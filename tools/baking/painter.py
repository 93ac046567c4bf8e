"""SVG into PNG by librsvg itself, and hand.cpp's last touch: a program for each picture takes far longer."""
import ctypes
import functools
import os
import tempfile
from ctypes import byref, c_char_p, c_double, c_int, c_size_t, c_uint, c_void_p
from pathlib import Path

from . import oven

HAND = Path(__file__).with_name("hand.cpp").read_bytes()
ARGB = 0  # of cairo
MMAP_THRESHOLD, TRIM_THRESHOLD = -3, -1  # of mallopt


class Pointer(c_void_p):
    """Stays one when a function gives it, where a c_void_p would become a number."""


class Rectangle(ctypes.Structure):
    _fields_ = [(name, c_double) for name in ("x", "y", "width", "height")]


class Problem(ctypes.Structure):
    _fields_ = [("domain", c_uint), ("code", c_int), ("message", c_char_p)]


@functools.cache
def _libraries():
    os.environ["RAYON_NUM_THREADS"] = "1"  # each core paints a picture of its own
    # Every step of a filter takes a canvas: keep the memory, as the system is slow to give it again.
    ctypes.CDLL(None).mallopt(MMAP_THRESHOLD, 1 << 30)
    ctypes.CDLL(None).mallopt(TRIM_THRESHOLD, 1 << 30)
    rsvg, cairo = ctypes.CDLL("librsvg-2.so.2"), ctypes.CDLL("libcairo.so.2")
    for maker in (rsvg.rsvg_handle_new_from_data, cairo.cairo_image_surface_create, cairo.cairo_create,
                  cairo.cairo_image_surface_get_data):
        maker.restype = Pointer
    return rsvg, cairo


@functools.cache
def hand():
    """The function of hand.cpp."""
    def build():
        with tempfile.NamedTemporaryFile() as library:
            oven.run([*"g++ -std=c++20 -O3 -ffast-math -shared -fPIC -x c++ - -o".split(), library.name], HAND)
            return Path(library.name).read_bytes()

    return ctypes.CDLL(oven.remember(HAND, build)).PaintByHand


class Drawing:
    def __init__(self, text):
        self.rsvg, self.cairo = _libraries()
        svg = text.encode()
        problem = ctypes.POINTER(Problem)()
        self.handle = self.rsvg.rsvg_handle_new_from_data(svg, c_size_t(len(svg)), byref(problem))
        if not self.handle:
            raise oven.Spoiled(problem.contents.message.decode())

    def __del__(self):
        if self.handle:
            ctypes.CDLL("libgobject-2.0.so.0").g_object_unref(self.handle)

    def extents(self, name):
        """Of the shape with that id, in its own coordinates: with its stroke, and without."""
        inked, bare = Rectangle(), Rectangle()
        shape = f"#{name}".encode()
        self.rsvg.rsvg_handle_get_geometry_for_element(self.handle, shape, byref(inked), byref(bare), None)
        return inked, bare

    def png(self, by_hand=()):
        """The hand needs to know the left and the top of the drawing, and its scale."""
        width, height = c_double(), c_double()
        self.rsvg.rsvg_handle_get_intrinsic_size_in_pixels(self.handle, byref(width), byref(height))
        size = round(width.value), round(height.value)
        surface = self.cairo.cairo_image_surface_create(ARGB, *size)
        brush = self.cairo.cairo_create(surface)
        painted = self.rsvg.rsvg_handle_render_document(self.handle, brush, byref(Rectangle(0, 0, width, height)), None)
        if painted and by_hand:
            self.cairo.cairo_surface_flush(surface)
            hand()(self.cairo.cairo_image_surface_get_data(surface), *size, *map(c_double, by_hand))
            self.cairo.cairo_surface_mark_dirty(surface)
        parts = []
        written = self.cairo.cairo_surface_write_to_png_stream(surface, _append, ctypes.py_object(parts))
        self.cairo.cairo_destroy(brush)
        self.cairo.cairo_surface_destroy(surface)
        if not painted or written != 0:
            raise oven.Spoiled("it is too large, or empty")
        return b"".join(parts)


@ctypes.CFUNCTYPE(c_int, ctypes.py_object, c_void_p, c_uint)
def _append(parts, data, size):
    parts.append(ctypes.string_at(data, size))
    return 0
