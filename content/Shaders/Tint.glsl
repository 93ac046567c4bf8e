// A picture in one colour, with a hint of what is painted on it: somebody who is hurt.
void main() {
    vec4 picture = texture(_MainTex, place);
    result = mix(tint * picture.a, tint * picture, 0.3);
}
