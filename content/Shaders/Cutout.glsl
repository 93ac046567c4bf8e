// Figures, things, and props that lie on the ground.
#include "Shaders/Standing.inc"
PASS vec4 tint;
PASS vec3 haze;
#ifdef VERTEX
void main() { Stand(Tint(), tint, haze); }
#else
uniform sampler2D _MainTex;
void main() {
    vec4 paint = texture(_MainTex, place, -0.6);
    result = paint * tint + vec4(haze * paint.a, 0.0);
}
#endif
