// The graphics driver and fontconfig keep a little memory for good, which is no leak of ours. The driver's
// libraries stay loaded until the end, or the sanitizer could not tell whose memory it is.
#if defined(__SANITIZE_ADDRESS__)
#include <dlfcn.h>

#include <initializer_list>

extern "C" const char* __lsan_default_suppressions() {
    return "leak:libEGL\nleak:swrast_dri\nleak:libglapi\nleak:libGLdispatch\nleak:libfontconfig\n";
}

// The sanitizer of g++ 12 guesses the extent of the driver's thread-local memory from its address. A block
// that happens to begin 16 bytes into a page makes it guess wrong, and crash in its search for leaks.
extern "C" const char* __asan_default_options() { return "intercept_tls_get_addr=0"; }

static const bool kept = [] {
    for (const char* library : {"libEGL.so.1", "libGLdispatch.so.0", "libEGL_mesa.so.0",
                                "/usr/lib/x86_64-linux-gnu/dri/swrast_dri.so"})
        dlopen(library, RTLD_NOW | RTLD_NODELETE);
    return true;
}();
#endif
