// The painted wash of a level, on paper. "uv" is the place on the map in units.
#pragma solid
#include "Shaders/Haze.inc"
#include "Shaders/Paper.inc"
PASS vec2 share;
flat PASS vec2 fray;
#ifdef VERTEX
uniform vec4 _Map;
void main() {
    gl_Position = Place();
    PassHaze();
    PassPaper(uv);
    share = uv * _Map.xy;
    fray = vec2(0.5, 0.8) * _Map.xy;
}
#else
uniform sampler2D _MainTex;
void main() {
    vec3 paper = Paper();
    vec3 wash = texture(_MainTex, share + paper.rb * fray).rgb;
    wash -= (wash - wash * wash) * dot(paper, vec3(0.45, 0.8, 0.35));
    result = vec4(Hazed(wash), 1.0);
}
#endif
