#include "tests/support/World.h"
