// A root that lies on the ground. Unlike a cut-out's, its picture can slide.
void main() { result = texture(_MainTex, place) * tint; }
