// A picture in one colour, with a hint of what is painted on it: somebody who is hurt.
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

void main() {
    vec4 picture = texture(_MainTex, place);
    result = mix(tint * picture.a, tint * picture, 0.3);
}
#endif
