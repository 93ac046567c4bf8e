// The game's data without its play. That it links is the whole test.
int main() {}
