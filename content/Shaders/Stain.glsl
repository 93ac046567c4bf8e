// Withered ground around a pool, on the same paper as the wash. "_Area" is its corner and size on the map.
#include "Shaders/Haze.inc"
PASS vec2 share;
PASS vec4 tint;
#ifdef VERTEX
void main() {
    gl_Position = Place();
    share = uv;
    tint = Tint();
}
#else
uniform sampler2D _MainTex, _Paper;
uniform vec4 _Area;
void main() {
    vec3 paper = texture(_Paper, (_Area.xy + share * _Area.zw) / vec2(48.0, 80.0)).rgb - 0.5;
    vec3 wash = tint.rgb / max(tint.a, 0.001);
    wash -= (wash - wash * wash) * dot(paper, vec3(0.45, 0.8, 0.35));
    float cover = texture(_MainTex, share).a * tint.a;
    result = vec4(mix(wash, _Haze.rgb, HazeAt(1.0 / gl_FragCoord.w)), 1.0) * cover;
}
#endif
