// The painted wash of a level, on paper. "uv" is the place on the map in units.
#pragma solid
#include "Shaders/Haze.inc"
PASS vec2 place;
#ifdef VERTEX
void main() {
    gl_Position = Place();
    place = uv;
}
#else
uniform sampler2D _MainTex, _Paper;
uniform vec4 _Map;
void main() {
    vec3 paper = texture(_Paper, place / vec2(48.0, 80.0)).rgb - 0.5;
    vec3 wash = texture(_MainTex, (place + paper.rb * vec2(0.5, 0.8)) * _Map.xy).rgb;
    wash -= (wash - wash * wash) * dot(paper, vec3(0.45, 0.8, 0.35));
    result = vec4(mix(wash, _Haze.rgb, HazeAt(1.0 / gl_FragCoord.w)), 1.0);
}
#endif
