#include "platform/drawing/Window.h"

#include "base/Text.h"
#include "platform/Engine.h"

#include <SDL.h>
#include <epoxy/egl.h>
#include <string_view>
#include <utility>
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

void Window::OutliveRefusals() {
    void* x11 = SDL_LoadObject("libX11.so.6");
    void* handler = x11 ? SDL_LoadFunction(x11, "XSetErrorHandler") : nullptr;
    if (!handler)
        return;
    reinterpret_cast<decltype(&XSetErrorHandler)>(handler)([](Display*, XErrorEvent* refused) {
        Log::Error(Format("The X server refuses request {0}.{1} with error {2}", int(refused->request_code),
                          int(refused->minor_code), int(refused->error_code)));
        const bool isGone = refused->error_code == BadWindow || refused->error_code == BadDrawable;
        if (isGone && refused->resourceid == glXGetCurrentDrawable()) { // somebody has taken our window away
            SDL_Event quit = {SDL_QUIT};
            SDL_PushEvent(&quit);
        }
        return 0;
    });
}
#else
static bool CopiesParts() { return false; }
void Window::OutliveRefusals() {}
#endif

// So often had the window changed its size when the driver looked last how large it is. It does so only after
// a whole picture, at the first drawing, and may see a size that we haven't heard of yet. A part that is
// counted from another size lies where its picture has none, and the program would end.
static int changesSeen = -1;

bool Window::KeepsPicture() { return CopiesParts(); }

std::optional<int> Window::PictureAge() {
    if (CopiesParts()) {
        if (std::exchange(changesSeen, SizeChanges()) == SizeChanges())
            return 1;
        SDL_GL_SwapWindow(SDL_GL_GetCurrentWindow());
        return 0;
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
    SDL_PumpEvents(); // now we have heard of each size that the driver can have seen
    if (changesSeen != SizeChanges())
        return; // the next picture fits
#ifdef EPOXY_GLX_H
    for (const Changes::Part& part : changed)
        glXCopySubBufferMESA(glXGetCurrentDisplay(), glXGetCurrentDrawable(), part.Left, part.Bottom,
                             part.Width, part.Height);
#endif
}

}
