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
    // A line as grey as rocks and water, the wind's, shows more of the paper.
    float bright = max(max(pencil.r, pencil.g), pencil.b), dull = min(min(pencil.r, pencil.g), pencil.b);
    float grey = step(abs(bright - 0.6), 0.07) * step(0.6, dull / bright);
    float tooth = Noise(gl_FragCoord.xy * vec2(0.55, 0.35)) + 0.3 * grey;
    result = vec4(mix(pencil * 0.9, PAPER, smoothstep(0.6, 1.0, tooth) * (0.6 + 0.4 * grey)), 1.0);
}
#endif
