// The same window, context and smooth edges without the engine.
#include <GLES3/gl3.h>
#include <SDL.h>

#include <vector>

static constexpr int WIDTH = 1280, HEIGHT = 720, SAMPLES = 4;

// Attaches the buffer to whichever framebuffer is bound, so the caller has to bind the right one
// first. Nobody keeps the buffer's name: it goes when the context is deleted.
static void AddBuffer(GLenum format, GLenum slot, int samples) {
    GLuint buffer = 0;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    // With 0 samples this is the same as plain storage.
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, WIDTH, HEIGHT);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, slot, GL_RENDERBUFFER, buffer);
}

int main() {
    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER)) return 1;
    // SDL looks at these when it creates the window, so they have to be set before.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    auto* window = SDL_CreateWindow("Bare", 0, 0, WIDTH, HEIGHT, SDL_WINDOW_OPENGL);
    auto context = SDL_GL_CreateContext(window);
    // Also catches a window that could not be made, as SDL gives no context for a null window.
    if (!context) return 1;

    GLuint frames[2];
    glGenFramebuffers(2, frames);
    glBindFramebuffer(GL_FRAMEBUFFER, frames[0]);
    AddBuffer(GL_RGBA8, GL_COLOR_ATTACHMENT0, 0);
    glBindFramebuffer(GL_FRAMEBUFFER, frames[1]);
    AddBuffer(GL_RGBA8, GL_COLOR_ATTACHMENT0, SAMPLES);
    AddBuffer(GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT, SAMPLES);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    // glReadPixels cannot read a buffer with several samples, so the picture is first resolved
    // into the plain one. For that both rectangles have to be the same.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, frames[0]);
    glBlitFramebuffer(0, 0, WIDTH, HEIGHT, 0, 0, WIDTH, HEIGHT, GL_COLOR_BUFFER_BIT, GL_NEAREST);

    std::vector<unsigned char> pixels(WIDTH * HEIGHT * 4);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, frames[0]);
    // Returns only once the 1280 * 720 * 4 = 3,686,400 bytes are there, so the drawing is complete
    // by then.
    glReadPixels(0, 0, WIDTH, HEIGHT, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    SDL_GL_DeleteContext(context);
    SDL_DestroyWindow(window);
    SDL_Quit();
}
