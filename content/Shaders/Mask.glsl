// The shape of a sprite mask: where it is painted more than half.
PASS vec2 place;

#ifdef VERTEX
void main() {
    gl_Position = Place();
    place = uv;
}
#else
uniform sampler2D _MainTex;

void main() {
    result = texture(_MainTex, place);
    if (result.a < 0.5) discard;
}
#endif
