"""SVG into PNG by librsvg itself: starting rsvg-convert takes as long as painting a small picture."""
import ctypes
from ctypes import byref, c_char_p, c_double, c_int, c_size_t, c_uint, c_void_p

from . import oven

RSVG, CAIRO, GOBJECT = map(ctypes.CDLL, ("librsvg-2.so.2", "libcairo.so.2", "libgobject-2.0.so.0"))
ARGB = 0


class Pointer(c_void_p):
    """Stays one when a function gives it, where a c_void_p would become a number."""


class Rectangle(ctypes.Structure):
    _fields_ = [(name, c_double) for name in ("x", "y", "width", "height")]


class Problem(ctypes.Structure):
    _fields_ = [("domain", c_uint), ("code", c_int), ("message", c_char_p)]


for maker in (RSVG.rsvg_handle_new_from_data, CAIRO.cairo_image_surface_create, CAIRO.cairo_create):
    maker.restype = Pointer


class Drawing:
    def __init__(self, text):
        svg = text.encode()
        problem = ctypes.POINTER(Problem)()
        self.handle = RSVG.rsvg_handle_new_from_data(svg, c_size_t(len(svg)), byref(problem))
        if not self.handle:
            raise oven.Spoiled(problem.contents.message.decode())
        width, height = c_double(), c_double()
        RSVG.rsvg_handle_get_intrinsic_size_in_pixels(self.handle, byref(width), byref(height))
        self.frame = Rectangle(0, 0, width, height)

    def __del__(self):
        GOBJECT.g_object_unref(self.handle)

    def extent(self, name):
        """Left, top, width and height of what the shape of that id covers, in pixels."""
        extent = Rectangle()
        RSVG.rsvg_handle_get_geometry_for_layer(self.handle, f"#{name}".encode(), byref(self.frame), byref(extent),
                                                None, None)
        return extent.x, extent.y, extent.width, extent.height

    def png(self):
        surface = CAIRO.cairo_image_surface_create(ARGB, round(self.frame.width), round(self.frame.height))
        brush = CAIRO.cairo_create(surface)
        parts = []
        painted = RSVG.rsvg_handle_render_document(self.handle, brush, byref(self.frame), None)
        written = CAIRO.cairo_surface_write_to_png_stream(surface, _append, ctypes.py_object(parts))
        CAIRO.cairo_destroy(brush)
        CAIRO.cairo_surface_destroy(surface)
        if not painted or written != 0:
            raise oven.Spoiled("it is too large, or empty")
        return b"".join(parts)


@ctypes.CFUNCTYPE(c_int, ctypes.py_object, c_void_p, c_uint)
def _append(parts, data, size):
    parts.append(ctypes.string_at(data, size))
    return 0
