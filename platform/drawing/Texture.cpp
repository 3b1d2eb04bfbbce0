#include "platform/drawing/Texture.h"

#include "platform/Signal.h"

#include <algorithm>
#include <cmath>
#include <epoxy/gl.h>
#include <span>

namespace ORVO {

static std::vector<Texture*>& Existing() {
    static std::vector<Texture*> all;
    return all;
}

constexpr std::size_t RoomOnCard = 80 << 20;
static int frame = 1;

Texture::Texture() { Existing().push_back(this); }

Texture::~Texture() {
    std::erase(Existing(), this);
    LeaveCard();
}

void Texture::LeaveCard() {
    if (name)
        glDeleteTextures(1, &name);
    name = 0;
    bytes = 0;
}

void Texture::ForgetAll() {
    for (Texture* texture : Existing())
        texture->name = 0, texture->bytes = 0;
}

void Texture::Need(float newScale) {
    scale = seen == frame ? std::max(scale, newScale) : newScale;
    seen = frame;
}

void Texture::Load() {
    seen = std::max(seen, frame - 1);
    LeaveCard();
    DropUnseen(); // a new scene doesn't share the card with the old one
    glGenTextures(1, &name);
    static int versions = 0;
    version = ++versions;
    glBindTexture(GL_TEXTURE_2D, name);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    Upload();
}

void Texture::Bind() {
    glBindTexture(GL_TEXTURE_2D, name);
    Refresh();
}

std::size_t Texture::AllBytes() {
    std::size_t bytes = 0;
    for (const Texture* texture : Existing())
        bytes += texture->bytes;
    return bytes;
}

void Texture::DropUnseen() {
    // In a scene that fills the card alone, mouths and eyes come and go: they aren't read again each time.
    constexpr std::size_t AlwaysSpare = 6 << 20;
    std::size_t all = AllBytes(), unseen = 0;
    for (const Texture* texture : Existing())
        unseen += texture->seen == frame ? 0 : texture->bytes;
    while (all > RoomOnCard && unseen > AlwaysSpare) {
        auto longer = [](const Texture* a, const Texture* b) {
            return std::pair(!a->name, a->seen) < std::pair(!b->name, b->seen);
        };
        Texture& oldest = **std::min_element(Existing().begin(), Existing().end(), longer);
        all -= oldest.bytes;
        unseen -= oldest.bytes;
        oldest.LeaveCard();
    }
}

void Texture::MakeRoom() {
    DropUnseen();
    ++frame;
}

Texture* Texture::NextRead() {
    auto read = std::ranges::find_if(Existing(), [](const Texture* texture) { return texture->IsRead(); });
    return read == Existing().end() ? nullptr : *read;
}

bool Texture::DropRead() {
    Texture* read = NextRead();
    if (read)
        read->Forget();
    return read;
}

void Texture::WarmUp() {
    if (Texture* read = NextRead())
        return read->Load();
    if (AllBytes() > RoomOnCard / 2)
        return;
    Texture* missing = nullptr;
    for (Texture* texture : Existing())
        if (!texture->name && (!missing || (texture->IsDoor() && !missing->IsDoor())))
            missing = texture;
    if (!missing)
        return;
    missing->Begin();
    if (!missing->IsComing())
        missing->Load();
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

// Each pixel is the mean of those that it covers, as far as it covers them: at most three in a row.
static MipLevels::Level Smaller(const MipLevels::Level& large, float part) {
    MipLevels::Level small = {
        int(std::ceil(float(large.Width) * part)), int(std::ceil(float(large.Height) * part)), {}};
    small.Pixels.resize(std::size_t(small.Width) * small.Height);
    struct Cover {
        int At[3];
        std::uint32_t Share[3]; // of 256
    };
    auto cover = [](int from, int to) {
        std::vector<Cover> all(to);
        double step = double(from) / to;
        for (int i = 0; i < to; ++i) {
            int first = int(i * step);
            std::uint32_t left = 256;
            for (int k = 0; k < 3; ++k) {
                double covered =
                    std::min((i + 1) * step, first + k + 1.0) - std::max(i * step, first + double(k));
                std::uint32_t share =
                    std::min(left, std::uint32_t(std::lround(std::max(0.0, covered) / step * 256)));
                all[i].At[k] = std::min(first + k, from - 1);
                all[i].Share[k] = k == 2 ? left : share;
                left -= share;
            }
        }
        return all;
    };
    const std::vector<Cover> columns = cover(large.Width, small.Width),
                             rows = cover(large.Height, small.Height);
    std::vector<std::uint32_t> even(large.Width), odd(large.Width); // a row, two colours to a number
    for (int y = 0; y < small.Height; ++y) {
        for (int x = 0; x < large.Width; ++x) {
            std::uint32_t sumEven = 0x00800080, sumOdd = 0x00800080;
            for (int k = 0; k < 3; ++k) {
                std::uint32_t pixel = large.Pixels[std::size_t(rows[y].At[k]) * large.Width + x];
                sumEven += (pixel & 0x00ff00ff) * rows[y].Share[k];
                sumOdd += (pixel >> 8 & 0x00ff00ff) * rows[y].Share[k];
            }
            even[x] = sumEven >> 8 & 0x00ff00ff;
            odd[x] = sumOdd >> 8 & 0x00ff00ff;
        }
        for (int x = 0; x < small.Width; ++x) {
            std::uint32_t sumEven = 0x00800080, sumOdd = 0x00800080;
            for (int k = 0; k < 3; ++k) {
                sumEven += even[columns[x].At[k]] * columns[x].Share[k];
                sumOdd += odd[columns[x].At[k]] * columns[x].Share[k];
            }
            small.Pixels[std::size_t(y) * small.Width + x] =
                (sumEven >> 8 & 0x00ff00ff) | (sumOdd & 0xff00ff00);
        }
    }
    return small;
}

MipLevels MipLevels::Of(Level whole, float part) {
    MipLevels mips;
    if (part < 1)
        whole = Smaller(whole, part);
    mips.Levels.push_back(std::move(whole));
    // No further than to an eighth: what stands side by side on a page would run together.
    for (; part > 0.2f && std::min(mips.Levels.back().Width, mips.Levels.back().Height) > 1; part /= 2)
        mips.Levels.push_back(Half(mips.Levels.back()));
    return mips;
}

float PictureTexture::part = 1;
int PictureTexture::coming = 0;

PictureTexture::~PictureTexture() { Forget(); }

void PictureTexture::Forget() {
    if (std::exchange(reading, {}).valid())
        coming -= Width * Height;
}

void PictureTexture::FitAtlas(int lines, bool isPlayed) {
    float fitting = lines <= 540 ? 0.5f : lines <= 720 ? 2.0f / 3 : lines <= 810 ? 0.75f : 1;
    if (std::exchange(part, fitting) == fitting)
        return;
    for (Texture* texture : Existing())
        if (auto* page = dynamic_cast<PictureTexture*>(texture); page && page->OfAtlas) {
            page->Detail = part;
            page->Forget();
            if (!isPlayed)
                page->LeaveCard();
        }
}

// People are six times as large in a dialog as in the house, where the largest copies of their pages would
// only fill the card. It mixes the two copies that are nearest in size, and for what stands askew it may take
// the next larger one too.
int PictureTexture::SparedAt(float newScale, float part) {
    float here = newScale / part;
    return here > 0.25f ? 0 : here > 0.125f ? 1 : 2;
}

// Not all at once: a large one takes 20 MB until it is on the card.
void PictureTexture::Begin() {
    constexpr int MostComing = 1'200'000;
    if ((OnCard() && shown == Part() && spared <= SparedSoon()) || reading.valid() ||
        (coming && coming + Width * Height > MostComing))
        return;
    coming += Width * Height;
    reading = std::async(std::launch::async, [this, size = Part()] { return MipLevels::Of(read(), size); });
}

bool PictureTexture::IsRead() const {
    return reading.valid() && reading.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

void PictureTexture::Upload() {
    MipLevels mips;
    Guarded("picture", [&] {
        if (reading.valid()) {
            coming -= Width * Height;
            mips = reading.get();
        } else
            mips = MipLevels::Of(read(), Part());
    });
    if (mips.Levels.empty())
        mips.Levels.push_back({1, 1, {0}});
    shown = Part();
    spared = std::min(SparedSoon(), int(mips.Levels.size()) - 1);
    std::span levels = std::span(mips.Levels).subspan(spared);
    if (Height > 1080) // it fills the screen, as the doors do, and is never drawn small
        levels = levels.first(1);
    glTexStorage2D(GL_TEXTURE_2D, int(levels.size()), GL_RGBA8, levels[0].Width, levels[0].Height);
    for (int i = 0; i < int(levels.size()); ++i) {
        bytes += levels[i].Pixels.size() * 4;
        glTexSubImage2D(GL_TEXTURE_2D, i, 0, 0, levels[i].Width, levels[i].Height, GL_RGBA, GL_UNSIGNED_BYTE,
                        levels[i].Pixels.data());
    }
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
}

}
