// The graphics driver and fontconfig keep a little memory for good, which is no leak of ours. The driver's
// libraries stay loaded until the end, or the sanitizer could not tell whose memory it is.
#if defined(__SANITIZE_ADDRESS__)
#include <dlfcn.h>

#include <initializer_list>

extern "C" const char* __lsan_default_suppressions() {
    return "leak:libEGL\nleak:swrast_dri\nleak:libglapi\nleak:libGLdispatch\nleak:libfontconfig\n";
}

static const bool kept = [] {
    for (const char* library : {"libEGL.so.1", "libGLdispatch.so.0", "libEGL_mesa.so.0",
                                "/usr/lib/x86_64-linux-gnu/dri/swrast_dri.so"})
        dlopen(library, RTLD_NOW | RTLD_NODELETE);
    return true;
}();
#endif
