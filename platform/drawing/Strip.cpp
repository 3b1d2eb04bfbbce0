/*
 * Gathers frames, made smaller and marked with their time, on one sheet of three by four, and
 * writes it as a PNG. The sheet is shared state: the first frame sets its size and file name, and
 * the twelfth saves it. A sheet that is only partly filled is written when `SaveStrip` is called
 * from outside.
 */
#include "platform/Stages.h"

#include "base/Text.h"
#include "platform/drawing/Graphics.h"

#include <fstream>
#include <string_view>

namespace ORVO {

namespace {

constexpr int Across = 3, Down = 4, Width = 500, Gap = 4;
constexpr int DotSize = 3, TimeHeight = 6 * DotSize; // of the time above each picture

// `Frames` at 0 means that no sheet is begun, whatever the picture still holds.
struct {
    PixelImage Picture;
    int Frames = 0;
    std::string Path; // named after its first frame
} sheet;

void Shade(int left, int top, int width, int height, std::uint8_t shade) {
    for (int y = top; y < top + height; ++y)
        std::fill_n(sheet.Picture.Pixels.begin() + (y * sheet.Picture.Width + left) * 3, width * 3, shade);
}

// A label would need a scene; these need nothing.
void WriteTime(std::string_view text, int left, int top) {
    constexpr std::string_view Signs = "0123456789.";
    // One number for each of `Signs`, in the same order. An octal digit is a row of three dots,
    // the top row first, and the highest bit is the left one. The text may hold no other signs, as
    // the place found is used as an index.
    constexpr int Dots[] = {075557, 026227, 071747, 071717, 055711, 074717,
                            074757, 071122, 075757, 075717, 02};
    for (char c : text) {
        for (int i = 0; i < 15; ++i)
            if (Dots[Signs.find(c)] >> (14 - i) & 1)
                Shade(left + i % 3 * DotSize, top + i / 3 * DotSize, DotSize, DotSize, 255);
        left += 4 * DotSize;
    }
}

// Each pixel is the mean of those that it stands for.
void AddSmaller(const PixelImage& frame, int left, int top, int height) {
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < Width; ++x) {
            // Neighbouring blocks meet without a gap: at a frame width of 1920, pixel 0 takes
            // columns 0 to 2 and pixel 1 takes 3 to 6. The maximum keeps at least one column when
            // the frame is narrower than 500, so the mean never divides by zero.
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
    // A frame of 1920 by 1080 becomes 500 by 281, which makes steps of 504 and 303.
    int height = Width * frame.Height / frame.Width, stepX = Width + Gap, stepY = TimeHeight + height + Gap;
    if (!sheet.Frames) {
        sheet.Picture = {Across * stepX, Down * stepY, {}};
        sheet.Picture.Pixels.assign(sheet.Picture.Width * sheet.Picture.Height * 3, 40);
        sheet.Path = folder + "/strip-" + Fixed(time, 2) + ".png";
    }
    // Fills row by row: the fifth frame, number 4, goes to column 1 of row 1.
    int left = sheet.Frames % Across * stepX, top = sheet.Frames / Across * stepY;
    WriteTime(Fixed(time, 2), left + DotSize, top + DotSize / 2);
    AddSmaller(frame, left, top + TimeHeight, height);
    if (++sheet.Frames == Across * Down)
        SaveStrip();
}

void Stages::SaveStrip() {
    // The count is reset before writing, so even after a failed write the next frame begins a new
    // sheet. With nothing gathered no file is touched.
    if (!std::exchange(sheet.Frames, 0))
        return;
    std::ofstream file(sheet.Path, std::ios::binary);
    file << WritePng(sheet.Picture);
    if (!file.flush())
        throw Error(sheet.Path + ": can't be written");
}

}
