// "uv" is in units along the rim and down from it. The picture goes to and fro, so it need not tile.
#pragma solid
#pragma oneSided
#include "Shaders/Haze.inc"
PASS vec2 place;
PASS vec4 light;
#ifdef VERTEX
void main() {
    gl_Position = Place();
    PassHaze();
    place = uv;
    light = color;
}
#else
uniform sampler2D _MainTex;
void main() {
    float along = abs(fract(place.x / 80.0) - 0.5) * 1.84 + 0.04;
    vec3 stone = texture(_MainTex, vec2(along, (23.0 - place.y) / 24.0)).rgb * light.rgb * 2.0;
    result = vec4(mix(hazeColor, Hazed(stone), min(light.a * 1.5, 1.0)), 1.0);
}
#endif
