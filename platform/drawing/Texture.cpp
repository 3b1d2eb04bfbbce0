#include "platform/drawing/Texture.h"

#include "platform/Signal.h"

#include <algorithm>
#include <epoxy/gl.h>

namespace ORVO {

static std::vector<Texture*>& Existing() {
    static std::vector<Texture*> all;
    return all;
}

constexpr std::size_t RoomOnCard = 256 << 20;
static int frame = 1;

Texture::Texture() { Existing().push_back(this); }

Texture::~Texture() {
    std::erase(Existing(), this);
    if (name)
        glDeleteTextures(1, &name);
}

void Texture::ForgetAll() {
    for (Texture* texture : Existing())
        texture->name = 0;
}

void Texture::Bind() {
    seen = frame;
    if (name) {
        glBindTexture(GL_TEXTURE_2D, name);
    } else {
        glGenTextures(1, &name);
        glBindTexture(GL_TEXTURE_2D, name);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        Upload();
    }
    Refresh();
}

std::size_t Texture::AllBytes() {
    std::size_t bytes = 0;
    for (const Texture* texture : Existing())
        bytes += texture->Bytes();
    return bytes;
}

void Texture::MakeRoom() {
    ++frame;
    if (AllBytes() <= RoomOnCard)
        return;
    auto oldest =
        std::min_element(Existing().begin(), Existing().end(), [](const Texture* a, const Texture* b) {
            return std::pair(!a->name, a->seen) < std::pair(!b->name, b->seen);
        });
    if ((*oldest)->seen + 1 == frame) // in the frame that was just drawn
        return;
    glDeleteTextures(1, &(*oldest)->name);
    (*oldest)->name = 0;
}

void Texture::WarmUp() {
    if (AllBytes() > RoomOnCard / 2)
        return;
    for (Texture* texture : Existing()) {
        if (texture->name)
            continue;
        texture->Begin();
        if (!texture->IsComing())
            texture->Bind();
        return;
    }
}

// --- Pictures ---

// The mean of each four pixels. Premultiplied, so that what can't be seen has no say.
static MipLevels::Level Half(const MipLevels::Level& large) {
    MipLevels::Level half = {std::max(1, large.Width / 2), std::max(1, large.Height / 2), {}};
    half.Pixels.resize(std::size_t(half.Width) * half.Height);
    for (int y = 0; y < half.Height; ++y) {
        const std::uint32_t* upper = &large.Pixels[std::size_t(2 * y) * large.Width];
        const std::uint32_t* lower = 2 * y + 1 < large.Height ? upper + large.Width : upper;
        int last = large.Width - 1;
        for (int x = 0; x < half.Width; ++x) {
            std::uint32_t four[] = {upper[2 * x], upper[std::min(2 * x + 1, last)], lower[2 * x],
                                    lower[std::min(2 * x + 1, last)]};
            std::uint32_t even = 0x00020002, odd = 0x00020002;
            for (std::uint32_t pixel : four) {
                even += pixel & 0x00ff00ff;
                odd += pixel >> 8 & 0x00ff00ff;
            }
            half.Pixels[std::size_t(y) * half.Width + x] = (even >> 2 & 0x00ff00ff) | (odd >> 2 & 0x00ff00ff)
                                                                                          << 8;
        }
    }
    return half;
}

MipLevels MipLevels::Of(Level whole) {
    MipLevels mips;
    mips.Levels.push_back(std::move(whole));
    // No further: what stands side by side on a page would run together.
    while (mips.Levels.size() < 4 && std::min(mips.Levels.back().Width, mips.Levels.back().Height) > 1)
        mips.Levels.push_back(Half(mips.Levels.back()));
    return mips;
}

void PictureTexture::Begin() {
    if (!OnCard() && !reading.valid())
        reading = std::async(std::launch::async, [this] { return MipLevels::Of(read()); });
}

bool PictureTexture::IsComing() const {
    return reading.valid() && reading.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

void PictureTexture::Upload() {
    if (!reading.valid())
        reading = std::async(std::launch::deferred, [this] { return MipLevels::Of(read()); });
    MipLevels mips;
    Guarded("picture", [&] { mips = reading.get(); });
    if (mips.Levels.empty())
        mips.Levels.push_back({1, 1, {0}});
    const auto& levels = mips.Levels;
    glTexStorage2D(GL_TEXTURE_2D, int(levels.size()), GL_RGBA8, levels[0].Width, levels[0].Height);
    for (int i = 0; i < int(levels.size()); ++i)
        glTexSubImage2D(GL_TEXTURE_2D, i, 0, 0, levels[i].Width, levels[i].Height, GL_RGBA, GL_UNSIGNED_BYTE,
                        levels[i].Pixels.data());
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
}

}
