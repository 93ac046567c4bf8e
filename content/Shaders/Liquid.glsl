// Water, lava, ice and corruption. The picture holds the distances to the shore and to the foot of the bank.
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
uniform vec4 _Map, _Shallow, _Deep, _Foam, _Bank;
uniform float _Time, _Flow;
void main() {
    vec3 paper = texture(_Paper, place / vec2(48.0, 80.0)).rgb - 0.5;
    vec3 field = texture(_MainTex, place * _Map.xy).rgb;
    float far = 1.0 / gl_FragCoord.w, sharp = 330.0 / far;
    float bank = field.g * 16.0 - 2.0 + paper.r * 0.06;
    float depth = min(field.r * 16.0 - 1.6, bank);
    vec3 wash = mix(_Shallow.rgb, _Deep.rgb, clamp(min(depth / 8.0, 1.1 - field.b * 0.45) + paper.g * 0.8, 0.0, 1.0));
    float ring = abs(fract(depth * 0.4 + field.b * 0.5 + _Time * _Flow) - 0.5);
    float ripple = clamp((field.b * 0.26 - 0.06 - depth * 0.011 - ring) * sharp * 3.5, 0.0, 1.0);
    float foam = clamp((0.2 + field.b * 0.7 - depth) * sharp, 0.0, 1.0);
    wash = mix(wash, _Foam.rgb, max(ripple * 0.75, foam * 0.9));
    vec3 earth = _Bank.rgb * (0.95 - 0.06 * bank + paper.g * 0.5 + paper.b * 0.2) * clamp(0.4 - bank * 1.5, 0.5, 1.0);
    wash = mix(earth, wash, clamp(bank * sharp + 0.5, 0.0, 1.0));
    wash -= (wash - wash * wash) * dot(paper, vec3(0.4, 0.5, 0.15));
    result = vec4(mix(wash, _Haze.rgb, HazeAt(far)), 1.0);
}
#endif
