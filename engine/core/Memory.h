#pragma once

// The memory of the whole process.
namespace Memory {
void KeepPicturesApart();  // the game and its measurements begin with it; the tests are quicker without
void GiveBackFree();       // to the system; it takes longer than a frame's work
}  // namespace Memory
