/*
 * Holds the game's pictures and finds them by name. The first request builds the library, which
 * reads the index files of the atlas into sprites that point to their pages; the pages get their
 * size from the index and a function that reads their pixels. A name that is not there yields a
 * marker picture instead of null. Pictures made at run time stay outside the library and belong to
 * whoever made them.
 */
#include "base/Text.h"
#include "platform/Drawing.h"
#include "platform/EmptyParts.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/drawing/Png.h"
#include "platform/drawing/Window.h"

#include <algorithm>
#include <deque>
#include <set>
#include <sstream>

namespace ORVO {

namespace {

constexpr int Cells = 16;
using EmptyCells = std::array<unsigned, Cells>; // rows from the top, a bit for each cell, the leftmost lowest

// Every picture of the game, as the index files of the atlas list them.
struct SpriteLibrary {
    // A deque, since its elements stay where they are while it grows: `ByName` and `Empty` hold
    // pointers to them, and callers keep such pointers too.
    std::deque<Sprite> Sprites;
    // The keys look into the names stored in `Sprites`, so those names must not change.
    std::map<std::string_view, const Sprite*> ByName;
    std::map<const Sprite*, EmptyCells> Empty; // of what is drawn of them, where there are any
    // A deque for the same reason: sprites point to their pages.
    std::deque<PictureTexture> Pages;
    std::vector<std::string> PageFiles;
    std::set<std::string, std::less<>> Missing; // already logged
    Sprite Marker;

    SpriteLibrary() {
        Guarded("pictures", [&] {
            for (const std::string& file : Assets::List("art"))
                if (file.ends_with(".index"))
                    ReadIndex("art/" + file.substr(0, file.size() - 6));
        });
        // Stands where a picture is missing: plain, and in a colour that nothing else has.
        Pages.emplace_back([] { return MipLevels::Level{1, 1, {0xffff40ff}}; });
        Marker = {"", 100, 100};
        Marker.Page = &Pages.back();
        Marker.Part = {0, 0, 1, 1};
        Marker.Solid = {0, 0, 1, 1};
    }

    void ReadIndex(const std::string& atlas) {
        std::istringstream lines(Assets::Read(atlas + ".index"));
        // All atlases share `Pages`, while an index numbers its own from 0, so this offset is
        // added to each number read.
        std::size_t firstPage = Pages.size();
        for (std::string line; std::getline(lines, line);) {
            std::istringstream words(line);
            // Numbers have a decimal point here, whatever the locale of the program.
            words.imbue(std::locale::classic());
            Sprite sprite;
            words >> sprite.Name;
            if (sprite.Name == "page") {
                std::string path = Format("{0}-{1}.png", atlas, int(Pages.size() - firstPage));
                PictureTexture& page = Pages.emplace_back([path] { return ReadPagePng(Assets::Read(path)); });
                page.OfAtlas = true;
                words >> page.Width >> page.Height;
                PageFiles.push_back(path);
                continue;
            }
            std::size_t page;
            Box place, &drawn = sprite.Drawn;
            words >> page >> place.X >> place.Y >> place.Width >> place.Height >> sprite.Width >>
                sprite.Height >> sprite.Pivot.X >> sprite.Pivot.Y >> drawn.X >> drawn.Y >> drawn.Width >>
                drawn.Height;
            for (float& border : sprite.Border)
                words >> border;
            // Turns pixels counted downwards into fractions counted upwards. If what is drawn is
            // 50 pixels high and fills the whole picture, top 10 and bottom 40 become 0.8 and 0.2.
            auto read = [&](Sprite::Edges& edges) { // in pixels, from the upper left corner of what is drawn
                float left, top, right, bottom;
                words >> left >> top >> right >> bottom;
                edges = {drawn.X + left / place.Width * drawn.Width,
                         drawn.Y + (1 - bottom / place.Height) * drawn.Height,
                         drawn.X + right / place.Width * drawn.Width,
                         drawn.Y + (1 - top / place.Height) * drawn.Height};
            };
            read(sprite.Solid);
            std::size_t pieces = 0;
            words >> pieces;
            // Stops as soon as the line runs out, so a wrong count can't add pieces without end.
            for (std::size_t i = 0; i < pieces && words; ++i)
                read(sprite.Inked.emplace_back());
            // The stream is asked first, as `page` may be unset when reading failed. A page has to
            // be listed before the pictures that lie on it.
            if (!words || firstPage + page >= Pages.size())
                throw Error(Format("{0}.index is damaged at \"{1}\"", atlas, line));
            const Texture& on = Pages[firstPage + page];
            sprite.Page = &on;
            sprite.Part = {place.X / float(on.Width), place.Y / float(on.Height),
                           place.Width / float(on.Width), place.Height / float(on.Height)};
            // The local sprite is spent after this; pointers and the name have to come from the
            // stored one.
            Sprites.push_back(std::move(sprite));
            // This last word may be absent. It has four hex digits for each of the 16 rows, 64 in
            // all: "8001" marks the rightmost and the leftmost cell of a row.
            if (std::string rows; words >> rows && rows.size() == 4 * Cells)
                for (int row = 0; row < Cells; ++row)
                    Empty[&Sprites.back()][row] = unsigned(std::stoul(rows.substr(4 * row, 4), nullptr, 16));
            // The first picture keeps the name. The second is still stored and listed by `All`,
            // but can't be found by name.
            if (!ByName.emplace(Sprites.back().Name, &Sprites.back()).second)
                Log::Error(Format("Two pictures are called \"{0}\"", Sprites.back().Name));
        }
    }
};

SpriteLibrary& Pictures() {
    // Never deleted, so pointers to sprites hold even while the program shuts down.
    static SpriteLibrary* library = new SpriteLibrary; // for as long as the program runs
    return *library;
}

// Sprite and texture live in one object, and `Page` points into it; a copy would still point to
// the pixels of the first.
struct MadeSprite : Sprite {
    PictureTexture Pixels;
    explicit MadeSprite(PictureTexture::Reader read) : Pixels(std::move(read)) {}
};

}

bool IsEmptyAt(const Sprite& picture, Vec2 part) {
    const Box& drawn = picture.Drawn;
    if (!drawn.Contains(part))
        return true;
    const auto& known = Pictures().Empty;
    auto cells = known.find(&picture);
    auto cell = [](float at) { return std::clamp(int(at * Cells), 0, Cells - 1); };
    // Rows count from the top but `part.Y` from below, hence the 1 minus. With the whole picture
    // drawn, {0.5, 0.9} falls into row 1, column 8. The clamp keeps the far edge, which would give
    // 16, in cell 15. A picture without an entry counts as filled wherever it is drawn.
    return cells != known.end() && cells->second[cell(1 - (part.Y - drawn.Y) / drawn.Height)] >>
                                           cell((part.X - drawn.X) / drawn.Width) &
                                       1;
}

const Sprite* Sprites::Find(std::string_view name) {
    const auto& known = Pictures().ByName;
    auto found = known.find(name);
    return found == known.end() ? nullptr : found->second;
}

const Sprite* Sprites::Get(std::string_view name) {
    if (const Sprite* found = Find(name)) {
        if (Window::IsShown()) // soon somebody will see it
            const_cast<Texture*>(found->Page)->Begin();
        return found;
    }
    SpriteLibrary& library = Pictures();
    // The set takes a name once, so a picture asked for in every frame is logged a single time.
    if (library.Missing.emplace(name).second)
        Log::Error(Format("There is no picture \"{0}\"", name));
    return &library.Marker;
}

std::vector<const Sprite*> Sprites::All() {
    std::vector<const Sprite*> all;
    for (const Sprite& sprite : Pictures().Sprites)
        all.push_back(&sprite);
    return all;
}

std::vector<std::string> Sprites::Pages() { return Pictures().PageFiles; }

const Sprite* MakeSprite(const PixelImage& image) {
    if (image.Empty())
        return nullptr;
    // The reader holds its own copy of the image, so it doesn't depend on the caller's staying
    // alive.
    auto* made = new MadeSprite([image] {
        MipLevels::Level pixels = {image.Width, image.Height, {}};
        pixels.Pixels.reserve(image.Pixels.size() / 3);
        // Three bytes become one number with red lowest and alpha full: 255, 0, 0 gives
        // 0xff0000ff.
        for (std::size_t i = 0; i + 2 < image.Pixels.size(); i += 3)
            pixels.Pixels.push_back(0xff000000u | image.Pixels[i + 2] << 16 | image.Pixels[i + 1] << 8 |
                                    image.Pixels[i]);
        return pixels;
    });
    made->Width = float(made->Pixels.Width = image.Width);
    made->Height = float(made->Pixels.Height = image.Height);
    made->Page = &made->Pixels;
    made->Part = {0, 0, 1, 1};
    made->Solid = {0, 0, 1, 1};
    return made;
}

// Takes what `MakeSprite` returned, or null, which does nothing. A sprite of the library must not
// come here, as it is no `MadeSprite`.
void FreeSprite(const Sprite* sprite) { delete static_cast<const MadeSprite*>(sprite); }

}
