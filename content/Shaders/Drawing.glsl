// A picture that the player painted. Its strokes end at whole pixels; here their edges become soft.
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
    vec2 near = 0.8 / vec2(textureSize(_MainTex, 0));
    vec4 around = texture(_MainTex, place + near) + texture(_MainTex, place - near) +
                  texture(_MainTex, place + vec2(near.x, -near.y)) + texture(_MainTex, place + vec2(-near.x, near.y));
    result = around * 0.25 * tint;
}
#endif
