// A stroke while it is drawn: wax on rough paper.
#include "Shaders/Pencils/Place.inc"
PASS vec3 pencil;
#ifdef VERTEX
void main() {
    gl_Position = PlaceInFront();
    pencil = color.rgb * _Color.rgb;
}
#else
#include "Shaders/Pencils/Paint.inc"
void main() {
    float tooth = Noise(gl_FragCoord.xy * vec2(0.55, 0.35));
    result = vec4(mix(pencil * 0.9, PAPER, smoothstep(0.6, 1.0, tooth) * 0.6), 1.0);
}
#endif
