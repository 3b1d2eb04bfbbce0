#include "platform/Stages.h"

#include "base/Text.h"
#include "platform/drawing/Graphics.h"

#include <fstream>
#include <string_view>

namespace ORVO {

namespace {

constexpr int Columns = 3, Rows = 4, Width = 500, Gap = 4;
constexpr int Dot = 3, Line = 6 * Dot; // of the time above each picture

struct {
    PixelImage Picture;
    int Frames = 0;
    std::string Path; // named after its first frame
} sheet;

void Fill(int left, int top, int width, int height, std::uint8_t shade) {
    for (int y = top; y < top + height; ++y)
        std::fill_n(sheet.Picture.Pixels.begin() + (y * sheet.Picture.Width + left) * 3, width * 3, shade);
}

// A label would need a scene; these need nothing.
void WriteTime(std::string_view text, int left, int top) {
    constexpr std::string_view Signs = "0123456789.";
    constexpr int Dots[] = {075557, 026227, 071747, 071717, 055711, 074717,
                            074757, 071122, 075757, 075717, 02};
    for (char c : text) {
        for (int i = 0; i < 15; ++i)
            if (Dots[Signs.find(c)] >> (14 - i) & 1)
                Fill(left + i % 3 * Dot, top + i / 3 * Dot, Dot, Dot, 255);
        left += 4 * Dot;
    }
}

// Each pixel is the mean of those that it stands for.
void Place(const PixelImage& frame, int left, int top, int height) {
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < Width; ++x) {
            int x1 = x * frame.Width / Width, x2 = std::max(x1 + 1, (x + 1) * frame.Width / Width);
            int y1 = y * frame.Height / height, y2 = std::max(y1 + 1, (y + 1) * frame.Height / height);
            for (int part = 0; part < 3; ++part) {
                int sum = 0;
                for (int v = y1; v < y2; ++v)
                    for (int u = x1; u < x2; ++u)
                        sum += frame.Pixels[(v * frame.Width + u) * 3 + part];
                sheet.Picture.Pixels[((top + y) * sheet.Picture.Width + left + x) * 3 + part] =
                    std::uint8_t(sum / ((x2 - x1) * (y2 - y1)));
            }
        }
}

}

void Stages::AddToStrip(const std::string& folder, double time) {
    if (!Camera::Main() || !Graphics::Ready())
        return;
    PixelImage frame = Graphics::Read({0, 0, 1, 1});
    int height = Width * frame.Height / frame.Width, stepX = Width + Gap, stepY = Line + height + Gap;
    if (!sheet.Frames) {
        sheet.Picture = {Columns * stepX, Rows * stepY, {}};
        sheet.Picture.Pixels.assign(sheet.Picture.Width * sheet.Picture.Height * 3, 40);
        sheet.Path = folder + "/strip-" + Fixed(time, 2) + ".png";
    }
    int left = sheet.Frames % Columns * stepX, top = sheet.Frames / Columns * stepY;
    WriteTime(Fixed(time, 2), left + Dot, top + Dot / 2);
    Place(frame, left, top + Line, height);
    if (++sheet.Frames == Columns * Rows)
        SaveStrip();
}

void Stages::SaveStrip() {
    if (!std::exchange(sheet.Frames, 0))
        return;
    std::ofstream file(sheet.Path, std::ios::binary);
    file << WritePng(sheet.Picture);
    if (!file.flush())
        throw Error(sheet.Path + ": can't be written");
}

}
