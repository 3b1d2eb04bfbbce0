#include "tools/atlas/Raster.h"

#include "base/Error.h"
#include "base/Text.h"
#include "tools/atlas/Pages.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <librsvg/rsvg.h>
#include <regex>

namespace ORVO::AtlasTool {

namespace {

struct Surface {
    cairo_surface_t* Pixels;
    int Width, Height, Stride;
    const std::uint32_t* Data;

    Surface(int width, int height)
        : Pixels(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height)), Width(width),
          Height(height), Stride(cairo_image_surface_get_stride(Pixels) / 4),
          Data(reinterpret_cast<const std::uint32_t*>(cairo_image_surface_get_data(Pixels))) {}
    ~Surface() { cairo_surface_destroy(Pixels); }
    Surface(const Surface&) = delete;
    Surface& operator=(const Surface&) = delete;

    bool IsEmptyRow(int y, int from, int to) const {
        return std::all_of(Data + y * Stride + from, Data + y * Stride + to,
                           [](std::uint32_t pixel) { return pixel >> 24 == 0; });
    }
    bool IsEmptyColumn(int x, int from, int to) const {
        for (int y = from; y < to; ++y)
            if (Data[y * Stride + x] >> 24)
                return false;
        return true;
    }
};

struct Edges {
    int Left, Top, Right, Bottom; // the last two are the first pixels outside
};

Edges InkOf(const Surface& surface) {
    Edges ink = {0, 0, surface.Width, surface.Height};
    while (ink.Top < ink.Bottom && surface.IsEmptyRow(ink.Top, 0, surface.Width))
        ++ink.Top;
    while (ink.Bottom > ink.Top && surface.IsEmptyRow(ink.Bottom - 1, 0, surface.Width))
        --ink.Bottom;
    while (ink.Left < ink.Right && surface.IsEmptyColumn(ink.Left, ink.Top, ink.Bottom))
        ++ink.Left;
    while (ink.Right > ink.Left && surface.IsEmptyColumn(ink.Right - 1, ink.Top, ink.Bottom))
        --ink.Right;
    return ink;
}

// The cell of the sheet's grid in which the middle of the part stands.
Box CellOf(const RsvgRectangle& part, Vec2 cell) {
    float column = std::floor(float(part.x + part.width / 2) / cell.X);
    float row = std::floor(float(part.y + part.height / 2) / cell.Y);
    return {column * cell.X, row * cell.Y, cell.X, cell.Y};
}

// Blue lies lowest in Cairo's pixels.
std::uint32_t RedLowest(std::uint32_t pixel) {
    return (pixel & 0xff00ff00) | (pixel >> 16 & 0xff) | (pixel & 0xff) << 16;
}

}

struct Painter::Drawing {
    std::string File, Text;
    RsvgHandle* Handle = nullptr;
    RsvgRectangle Sheet = {}; // the drawing's own units

    ~Drawing() {
        if (Handle)
            g_object_unref(Handle);
    }

    // Draws that much of the sheet, with so many pixels for each unit.
    void Render(const Surface& surface, const Box& part, const Picture& picture) {
        cairo_t* cairo = cairo_create(surface.Pixels);
        cairo_scale(cairo, picture.Scale, picture.Scale);
        RsvgRectangle viewport = {0, 0, part.Width, part.Height};
        GError* error = nullptr;
        bool drawn = false;
        if (picture.Part.empty())
            drawn = rsvg_handle_render_document(Handle, cairo, &viewport, &error);
        else if (RsvgHandle* cut = Cut(part, picture.Pen, &error)) {
            drawn = rsvg_handle_render_layer(cut, cairo, ("#" + picture.Part).c_str(), &viewport, &error);
            g_object_unref(cut);
        }
        cairo_destroy(cairo);
        cairo_surface_flush(surface.Pixels);
        if (!drawn)
            Fail(picture, error);
    }

    // The drawing on a sheet that ends where the part does: librsvg makes each shadow on a surface as
    // large as the sheet.
    RsvgHandle* Cut(const Box& part, float pen, GError** error) const {
        static const std::regex size(R"(\s(viewBox|width|height)=("[^"]*"|'[^']*'))");
        std::size_t start = Text.find("<svg") + 4, end = Text.find('>', start);
        std::string text = Text.substr(0, start) +
                           Format(" viewBox=\"{0} {1} {2} {3}\"", part.X, part.Y, part.Width, part.Height) +
                           std::regex_replace(Text.substr(start, end - start), size, "") + Text.substr(end);
        if (pen != 1) {
            static const std::regex outline(R"~(stroke-width="(3\.[5-9]|4(\.[0-2])?)")~");
            text = std::regex_replace(text, outline, Format("stroke-width=\"{0}\"", 4 * pen));
        }
        return rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), text.size(), error);
    }

    [[noreturn]] static void Fail(const Picture& picture, GError* error) {
        std::string why = error ? error->message : "can't be drawn";
        g_clear_error(&error);
        throw Error(Format("{0}: {1}: {2}", picture.Where, picture.File, why));
    }
};

Painter::Painter(std::string folder) : folder(std::move(folder)) {}
Painter::~Painter() = default;

Painter::Drawing& Painter::Open(const Picture& picture) {
    for (const auto& drawing : drawings)
        if (drawing->File == picture.File)
            return *drawing;
    auto drawing = std::make_unique<Drawing>();
    drawing->File = picture.File;
    GError* error = nullptr;
    std::string path = (std::filesystem::path(folder) / picture.File).string();
    drawing->Handle = rsvg_handle_new_from_file(path.c_str(), &error);
    if (!drawing->Handle)
        Drawing::Fail(picture, error);
    std::ifstream file(path, std::ios::binary);
    drawing->Text.assign(std::istreambuf_iterator<char>(file), {});
    gboolean hasWidth, hasHeight, hasSheet;
    RsvgLength width, height;
    rsvg_handle_get_intrinsic_dimensions(drawing->Handle, &hasWidth, &width, &hasHeight, &height, &hasSheet,
                                         &drawing->Sheet);
    if (!hasSheet) {
        drawing->Sheet = {};
        if (!rsvg_handle_get_intrinsic_size_in_pixels(drawing->Handle, &drawing->Sheet.width,
                                                      &drawing->Sheet.height))
            throw Error(Format("{0}: {1} states no size", picture.Where, picture.File));
    }
    if (drawing->Sheet.width <= 0 || drawing->Sheet.height <= 0)
        throw Error(Format("{0}: {1} has no size", picture.Where, picture.File));
    return *drawings.emplace_back(std::move(drawing));
}

Raster Painter::Paint(const Picture& picture) {
    Drawing& drawing = Open(picture);
    const RsvgRectangle& sheet = drawing.Sheet;
    float scale = picture.Scale;

    // The sheet as it is, the part's cell, or as much as the part needs. A blurred shadow reaches
    // further than the part's outline, by how much nobody tells: look at a larger piece until its rim
    // is empty.
    bool fitted = !picture.Part.empty() && !picture.Cell;
    Box cut = {0, 0, float(sheet.width), float(sheet.height)};
    std::unique_ptr<Surface> surface;
    Edges ink;
    float reach = 24;
    for (;; reach *= 2) {
        if (!picture.Part.empty()) {
            // What librsvg calls the part's ink can reach to the sheet's corner; its shapes never do.
            RsvgRectangle viewport = {0, 0, sheet.width, sheet.height}, outline, shapes;
            std::string id = "#" + picture.Part;
            GError* error = nullptr;
            if (!rsvg_handle_get_geometry_for_layer(drawing.Handle, id.c_str(), &viewport, &outline, &shapes,
                                                    &error))
                Drawing::Fail(picture, error);
            if (picture.Cell)
                cut = CellOf(shapes, *picture.Cell);
            else {
                cut.X = std::floor(float(shapes.x) - reach);
                cut.Y = std::floor(float(shapes.y) - reach);
                cut.Width = std::ceil(float(shapes.x + shapes.width) + reach) - cut.X;
                cut.Height = std::ceil(float(shapes.y + shapes.height) + reach) - cut.Y;
            }
        }
        int width = int(std::ceil(cut.Width * scale)), height = int(std::ceil(cut.Height * scale));
        if (width > 4 * LargestPage || height > 4 * LargestPage)
            throw Error(
                Format("{0}: \"{1}\" is too large; a smaller scale helps", picture.Where, picture.Name));
        surface = std::make_unique<Surface>(width, height);
        drawing.Render(*surface, cut, picture);
        ink = InkOf(*surface);
        bool cutOff = ink.Left == 0 || ink.Top == 0 || ink.Right == width || ink.Bottom == height;
        if (!fitted || !cutOff || reach > 200)
            break;
    }
    if (ink.Left >= ink.Right)
        throw Error(Format("{0}: \"{1}\" is an empty picture", picture.Where, picture.Name));

    // A part is cut out along whole units, so that its size and borders are plain numbers.
    Box whole = cut;
    if (fitted) {
        whole.X = cut.X + std::floor(ink.Left / scale);
        whole.Y = cut.Y + std::floor(ink.Top / scale);
        whole.Width = cut.X + std::ceil(ink.Right / scale) - whole.X;
        whole.Height = cut.Y + std::ceil(ink.Bottom / scale) - whole.Y;
    }
    // One empty pixel around it keeps its edge smooth.
    ink = {std::max(ink.Left - 1, 0), std::max(ink.Top - 1, 0), std::min(ink.Right + 1, surface->Width),
           std::min(ink.Bottom + 1, surface->Height)};

    Raster raster;
    raster.Width = whole.Width;
    raster.Height = whole.Height;
    raster.Pivot = picture.Pivot;
    if (picture.Joint)
        raster.Pivot = {(picture.Joint->X - float(sheet.x) - whole.X) / whole.Width,
                        1 - (picture.Joint->Y - float(sheet.y) - whole.Y) / whole.Height};
    raster.PixelWidth = ink.Right - ink.Left;
    raster.PixelHeight = ink.Bottom - ink.Top;
    raster.Drawn.Width = raster.PixelWidth / scale / whole.Width;
    raster.Drawn.Height = raster.PixelHeight / scale / whole.Height;
    raster.Drawn.X = (cut.X + ink.Left / scale - whole.X) / whole.Width;
    raster.Drawn.Y = 1 - (cut.Y + ink.Bottom / scale - whole.Y) / whole.Height;
    if (raster.PixelWidth + 2 * Margin > LargestPage || raster.PixelHeight + 2 * Margin > LargestPage)
        throw Error(Format("{0}: \"{1}\" has {2} × {3} pixels, and a page only {4}; a smaller scale helps",
                           picture.Where, picture.Name, raster.PixelWidth, raster.PixelHeight, LargestPage));
    for (int y = ink.Top; y < ink.Bottom; ++y)
        for (int x = ink.Left; x < ink.Right; ++x)
            raster.Pixels.push_back(RedLowest(surface->Data[y * surface->Stride + x]));
    return raster;
}

}
