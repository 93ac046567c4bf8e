#include "game/appflow/Launch.h"

int main(int count, char** arguments) { return Launch({arguments + 1, arguments + count}); }
