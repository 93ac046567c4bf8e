// The drawn hero and its tool. As with every cut-out, its depth is that of an upright figure. "_Wash" is the
// colour of what ails it, with the strength in its alpha; dark lines stay dark, so the drawing can be known.
// "_Reach" brings a tool so far forward that it does not sink into a hedge beside the hero.
PASS vec2 place;
PASS vec4 tint;
#ifdef VERTEX
uniform float _Reach;
const vec3 AWAY = vec3(0.766, 0.0, 0.643);
void main() {
    gl_Position = Place();
    vec4 upright = _ToScreen * inverse(_ToWorld) * vec4(InWorld() - AWAY * (uv.y * 4.0 + 2.0 + _Reach), 1.0);
    gl_Position.z = max(upright.z / upright.w, -1.0) * gl_Position.w;
    place = Uv();
    tint = Tint();
}
#else
uniform sampler2D _MainTex;
uniform vec4 _Wash;
void main() {
    vec4 paint = texture(_MainTex, place, -0.4);
    float light = dot(paint.rgb, vec3(0.3, 0.5, 0.2));
    paint.rgb = mix(paint.rgb, _Wash.rgb * (0.4 * paint.a + 0.6 * light), _Wash.a);
    result = paint * tint;
}
#endif
