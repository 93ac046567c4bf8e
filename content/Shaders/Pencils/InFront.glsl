// The particles of a drawing that stands in the air.
#include "Shaders/Pencils/Place.inc"
PASS vec4 tint;
PASS vec2 place;
#ifdef VERTEX
void main() {
    gl_Position = PlaceInFront();
    tint = Tint();
    place = Uv();
}
#else
uniform sampler2D _MainTex;
void main() { result = texture(_MainTex, place) * tint; }
#endif
