// The shape of a sprite mask: a soft edge covers a part of each pixel.
PASS vec2 place;

#ifdef VERTEX
void main() {
    gl_Position = Place();
    place = uv;
}
#else
uniform sampler2D _MainTex;

void main() { result = texture(_MainTex, place); }
#endif
