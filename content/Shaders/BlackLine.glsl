// The strokes of pencils: one colour a stroke, or one a point.
PASS vec4 tint;

#ifdef VERTEX
void main() {
    gl_Position = Place();
    tint = Tint();
}
#else
void main() { result = tint; }
#endif
