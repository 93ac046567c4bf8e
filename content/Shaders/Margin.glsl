// The painting ends in dry brush strokes before the screen does. "uv" is the place on the screen.
PASS vec2 place;
#ifdef VERTEX
void main() {
    gl_Position = vec4(uv, -1.0, 1.0);
    place = uv;
}
#else
uniform sampler2D _Paper;
uniform vec4 _Page;
void main() {
    vec3 paper = texture(_Paper, place * vec2(1.25, 0.7)).rgb;
    float edge = length(max(1.0 - (1.0 - abs(place)) / vec2(0.1, 0.18), 0.0));
    float bare = clamp((edge - 0.98 + paper.g * 0.3 + paper.b * 0.06 + paper.r * 0.1) * 16.0, 0.0, 1.0);
    result = vec4(_Page.rgb * (0.98 + 0.04 * paper.r), 1.0) * max(bare, edge * edge * 0.3);
}
#endif
