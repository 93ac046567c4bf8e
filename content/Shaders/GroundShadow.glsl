// A round spot that is even in the middle and soft at its rim.
void main() { result = tint * (1.0 - smoothstep(0.25, 0.5, distance(place, vec2(0.5)))); }
