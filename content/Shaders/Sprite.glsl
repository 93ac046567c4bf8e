// Pictures, letters and everything flat that has one.
void main() { result = texture(_MainTex, place) * tint; }
