/*
 * Paints the main camera's view once a frame and brings it to the window, and lets pictures be
 * taken of it. Textures are fitted and room is made for them before painting; further ones are
 * warmed up after showing, and not while pages are missing. Saving a shot paints nothing itself,
 * so a frame has to be drawn before.
 */
#include "platform/Stages.h"

#include "platform/drawing/Frame.h"
#include "platform/drawing/Graphics.h"
#include "platform/drawing/Texture.h"
#include "platform/drawing/Window.h"

#include <fstream>

namespace ORVO {

static void Paint(const Camera& camera, Graphics::Target target) {
    Vec2 size = camera.PixelSize();
    Graphics::Paint(ListFrame(camera), camera, int(size.X), int(size.Y), target);
}

void Stages::Draw() {
    const Camera* camera = Camera::Main();
    if (!camera || !Graphics::Ready())
        return;
    bool isShown = Window::IsShown();
    PictureTexture::FitAtlas(int(camera->PixelSize().Y), isShown);
    Texture::MakeRoom();
    bool isSaved = !Engine::Options().ShotsFolder.empty();
    Paint(*camera, isShown && !isSaved ? Graphics::Target::Window : Graphics::Target::Picture);
    if (!isShown)
        return;
    Graphics::Show();
    if (!Graphics::MissesPages)
        Texture::WarmUp();
}

void Stages::SaveShot(const std::string& path) {
    if (!Camera::Main() || !Graphics::Ready())
        return;
    std::ofstream file(path, std::ios::binary);
    file << WritePng(Graphics::Read({0, 0, 1, 1}));
    // Flushing here brings out a failed write, or a file that never opened, while it can still be
    // reported.
    if (!file.flush())
        throw Error(path + ": can't be written");
}

void Sprites::HideLoading(bool hidden) {
    // Without a shown window nothing is hidden, and the second flag, the opposite of this one,
    // asks to wait for pages instead.
    Graphics::MissesPages = hidden && Window::IsShown();
    Graphics::WaitsForPages = !Graphics::MissesPages;
}
bool Sprites::AreLoaded() { return !Graphics::MissesPages; }

PixelImage Capture(const Camera& camera, Box part) {
    if (part.Width <= 0 || part.Height <= 0 || !Graphics::Ready())
        return {};
    Paint(camera, Graphics::Target::Picture);
    return Graphics::Read(part);
}

}
