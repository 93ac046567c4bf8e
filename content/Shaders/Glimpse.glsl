// The hero again, faintly, over whatever hides it: bushes, trees and cliffs.
#pragma inFront
void main() { result = texture(_MainTex, place) * tint; }
