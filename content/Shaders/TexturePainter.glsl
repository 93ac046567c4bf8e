// The sheet that the player colours: what is painted already, and over it the stroke under the finger.
uniform sampler2D _MaskTex;
uniform sampler2D _ResultTex;
uniform sampler2D _BrushTex;

void main() {
    vec4 brush = texture(_BrushTex, place);
    vec4 painted = mix(texture(_ResultTex, place), brush, texture(_MaskTex, place).r * brush.a);
    result = (painted + texture(_MainTex, place) * (1.0 - painted.a)) * tint;
}
