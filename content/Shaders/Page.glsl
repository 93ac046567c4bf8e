// The sheet under the player's finger. Strokes end at whole pixels there; here their outlines run smoothly
// through the steps, as sharp as the window can show. The rubber leaves white, which is bare paper: what lies
// below the sheet shows again.
vec4 Paint(vec4 color) { return min(min(color.r, color.g), color.b) > color.a - 0.002 ? vec4(0.0) : color; }
vec4 At(float x, float y) {
    return Paint(textureLod(_MainTex, place + vec2(x, y) / vec2(textureSize(_MainTex, 0)), 0.0));
}
void main() {
    vec2 pixel = place * vec2(textureSize(_MainTex, 0));
    float step = length(dFdx(pixel));  // from one of the window's pixels to the next
    vec4 seen = At(0.0, 1.6);
    if (seen != At(1.4, -0.8) || seen != At(-1.4, -0.8)) {
        // An outline: the pixel takes that of two colours which has more of the surroundings.
        vec4 here = Paint(texelFetch(_MainTex, ivec2(pixel), 0)), other = here, sum = vec4(0.0);
        for (float y = -3.0; y < 4.0; y += 2.0)
            for (float x = -3.0; x < 4.0; x += 2.0) {
                vec4 near = At(x, y);
                sum += near * exp((x * x + y * y) * -0.125);
                if (distance(near, here) > distance(other, here)) other = near;
            }
        vec4 change = other - here;
        float share = dot(sum / 5.837 - here, change) / max(dot(change, change), 0.0001);
        seen = here + change * clamp((share - 0.5) * 4.0 / max(step, 0.7) + 0.5, 0.0, 1.0);
    }
    result = seen * tint;
}
