// A picture that loses its colours: all of them when the amount is 1.
uniform float _EffectAmount;
void main() {
    vec4 picture = texture(_MainTex, place) * tint;
    float grey = dot(picture.rgb, vec3(0.3, 0.59, 0.11));
    result = vec4(mix(picture.rgb, vec3(grey), _EffectAmount), picture.a);
}
