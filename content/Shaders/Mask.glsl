// The shape of a sprite mask: only what is painted counts.
PASS vec2 place;

#ifdef VERTEX
void main() {
    gl_Position = Place();
    place = uv;
}
#else
uniform sampler2D _MainTex;

void main() {
    if (texture(_MainTex, place).a < 0.2) discard;
    result = vec4(1.0);
}
#endif
