// A cutout that squarely faces the camera, so that all but its picture is the same for each of its pixels.
// The alpha of its colour is log2 of its picture's pixels to a unit, in eighths.
#include "Shaders/Standing.inc"
flat PASS vec3 tint, haze;
flat PASS float level;  // which of the picture's smaller copies suits it
#ifdef VERTEX
void main() {
    vec4 hazedTint;
    Stand(vec4(color.rgb, 1.0), hazedTint, haze);
    tint = hazedTint.rgb;
    float pixelsPerUnit = length(transpose(_ToScreen)[1].xyz) * _Rows / 2.0 / gl_Position.w;
    level = color.a * 8.0 - log2(pixelsPerUnit) - 0.6;
}
#else
uniform sampler2D _MainTex;
void main() {
    vec4 paint = textureLod(_MainTex, place, level);
    result = vec4(paint.rgb * tint + haze * paint.a, paint.a);
}
#endif
