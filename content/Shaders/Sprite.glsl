// Pictures, letters and everything flat that has one.
PASS vec4 tint;
PASS vec2 place;

#ifdef VERTEX
void main() {
    gl_Position = Place();
    tint = Tint();
    place = uv;
}
#else
uniform sampler2D _MainTex;

void main() { result = texture(_MainTex, place) * tint; }
#endif
