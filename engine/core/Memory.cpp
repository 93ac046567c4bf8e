#include "engine/core/Memory.h"

#include <malloc.h>

// All but small pictures get pages of their own and give them back when they go: their holes in the heap
// would seldom fit the next ones. The second value has to be set too, or each frame would give its memory
// back and fetch it again.
void Memory::KeepPicturesApart() {
#ifdef __GLIBC__
    mallopt(M_MMAP_THRESHOLD, 192 << 10);
    mallopt(M_TRIM_THRESHOLD, 32 << 20);
#endif
}

// Every thread keeps what was freed in a heap of its own, and the process would grow with each scene.
void Memory::GiveBackFree() {
#ifdef __GLIBC__
    malloc_trim(0);
#endif
}
