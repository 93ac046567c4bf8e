// Pen lines on the ground: "uv" leads from the middle to the edge. Far ones are widened, or they would vanish.
// They smooth their own edges in a fringe, as a screen without a graphics chip does not.
#include "Shaders/Haze.inc"
PASS vec4 ink;
PASS vec2 across;  // its length is 1 at the edge
#ifdef VERTEX
void main() {
    float far = Place().w / 67.0;
    float halfWidth = max(length(uv) * (0.4 + 0.6 * far), 0.001), withFringe = halfWidth + 0.09 * far;
    vec2 outwards = uv / max(length(uv), 0.0001);
    gl_Position = _ToScreen * vec4(position + vec3(outwards.x, 0.0, outwards.y) * withFringe, 1.0);
    across = outwards * withFringe / halfWidth;
    ink = vec4(mix(color.rgb, _Haze.rgb, HazeAt(gl_Position.w)), 1.0) * color.a * min(length(uv) * 40.0, 1.0);
}
#else
void main() {
    float pixel = length(vec4(dFdx(across), dFdy(across))) + 0.0001;
    result = ink * clamp((1.0 - length(across)) / pixel + 0.5, 0.0, min(2.0 / pixel, 1.0));
}
#endif
