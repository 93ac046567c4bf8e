// Props and figures. They lean back to face the camera, but take their depth as if they stood upright: else
// their heads would sink into a cliff behind them. Only for small meshes, which arrive in world coordinates.
#include "Shaders/Haze.inc"
PASS vec2 place;
PASS vec4 tint;
PASS vec3 haze;
#ifdef VERTEX
uniform float _Time;
const vec3 RIGHT = vec3(0.643, 0.0, -0.766), AWAY = vec3(0.766, 0.0, 0.643);
void main() {
    vec2 extra = floor(uv / 2.0);  // a prop's sway in hundredths, and the height of its floor
    float height = position.y - extra.y;
    float wind = sin(_Time * 1.7 + position.x * 0.06 + position.z * 0.04) * extra.x * 0.01 * height;
    gl_Position = _ToScreen * vec4(position + RIGHT * wind, 1.0);
    vec4 upright = _ToScreen * vec4(position - AWAY * (max(height, 0.0) * 0.667 + 1.5), 1.0);
    gl_Position.z = max(upright.z / upright.w, -1.0) * gl_Position.w;
    float far = HazeAt(gl_Position.w);
    tint = Tint();
    haze = _Haze.rgb * far * tint.a;
    tint.rgb *= 1.0 - far;
    place = uv - extra * 2.0;
}
#else
uniform sampler2D _MainTex;
void main() {
    vec4 paint = texture(_MainTex, place, -0.6);
    result = paint * tint + vec4(haze * paint.a, 0.0);
}
#endif
