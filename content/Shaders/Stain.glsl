// Withered ground around a pool, on the same paper as the wash. "_Area" is its corner and size on the map.
#include "Shaders/Haze.inc"
#include "Shaders/Paper.inc"
PASS vec2 share;
flat PASS vec4 withered;
#ifdef VERTEX
uniform vec4 _Area;
void main() {
    gl_Position = Place();
    PassHaze();
    PassPaper(_Area.xy + uv * _Area.zw);
    share = uv;
    withered = color * _Color;
}
#else
uniform sampler2D _MainTex;
void main() {
    vec3 wash = withered.rgb;
    wash -= (wash - wash * wash) * dot(Paper(), vec3(0.45, 0.8, 0.35));
    result = vec4(Hazed(wash), 1.0) * (texture(_MainTex, share).a * withered.a);
}
#endif
