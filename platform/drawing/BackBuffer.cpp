#include "platform/drawing/Window.h"

#include <SDL.h>
#include <epoxy/egl.h>
#include <string_view>
#if __has_include(<epoxy/glx.h>)
#include <epoxy/glx.h>
#endif

namespace ORVO {

// What is painted comes into the window in one of three ways. X without a graphics card has a single picture
// that it copies into the window, or only a part of it, so that the rest costs nothing. Others have two or
// three in turn, and many tell how old the next one is. Elsewhere nobody knows what it holds.

#ifdef EPOXY_GLX_H
static bool CopiesParts() {
    bool isOfX = SDL_GetCurrentVideoDriver() == std::string_view("x11");
    Display* display = isOfX ? glXGetCurrentDisplay() : nullptr;
    auto has = [&](const char* extension) {
        return epoxy_has_glx_extension(display, DefaultScreen(display), extension);
    };
    return display && has("GLX_MESA_copy_sub_buffer") && !has("GLX_EXT_buffer_age"); // which cards have
}
#else
static bool CopiesParts() { return false; }
#endif

std::optional<int> Window::PictureAge() {
    if (CopiesParts()) {
        // Only whole pictures make the driver look how large the window is.
        static Vec2 last;
        if (Vec2 size = PixelSize(); !(size == last)) {
            SDL_GL_SwapWindow(SDL_GL_GetCurrentWindow());
            last = size;
        }
        return 1;
    }
    EGLDisplay display = epoxy_has_egl() ? eglGetCurrentDisplay() : nullptr;
    if (!display || !epoxy_has_egl_extension(display, "EGL_EXT_buffer_age"))
        return std::nullopt;
    int age = 0;
    eglQuerySurface(display, eglGetCurrentSurface(EGL_DRAW), EGL_BUFFER_AGE_EXT, &age);
    return age;
}

void Window::Show(std::span<const Changes::Part> changed) {
    if (changed.empty() || !CopiesParts())
        return SDL_GL_SwapWindow(SDL_GL_GetCurrentWindow());
#ifdef EPOXY_GLX_H
    for (const Changes::Part& part : changed)
        glXCopySubBufferMESA(glXGetCurrentDisplay(), glXGetCurrentDrawable(), part.Left, part.Bottom,
                             part.Width, part.Height);
#endif
}

}
