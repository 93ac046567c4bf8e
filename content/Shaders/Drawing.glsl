// A picture that the player painted. Its strokes end at whole pixels; here their edges become soft.
void main() {
    vec2 near = 0.8 / vec2(textureSize(_MainTex, 0));
    vec4 around = texture(_MainTex, place + near) + texture(_MainTex, place - near) +
                  texture(_MainTex, place + vec2(near.x, -near.y)) + texture(_MainTex, place + vec2(-near.x, near.y));
    result = around * 0.25 * tint;
}
