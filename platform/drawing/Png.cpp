#include "platform/drawing/Png.h"

#include "platform/Drawing.h"

#include <png.h>

namespace ORVO {

namespace {

// A PNG that is being read or written; an opened one has to be freed in any case.
struct PngFile : png_image {
    PngFile() : png_image{} { version = PNG_IMAGE_VERSION; }
    ~PngFile() { png_image_free(this); }
    PngFile(const PngFile&) = delete;
    PngFile& operator=(const PngFile&) = delete;

    // Nobody makes pictures of that size for this game, so the file is damaged or means harm.
    bool Open(std::string_view bytes) {
        return png_image_begin_read_from_memory(this, bytes.data(), bytes.size()) && width <= 8192 &&
               height <= 8192;
    }
};

}

MipLevels::Level ReadPagePng(std::string_view bytes) {
    PngFile file;
    if (!file.Open(bytes))
        throw Error("A page of pictures is damaged");
    file.format = PNG_FORMAT_RGBA;
    MipLevels::Level page = {int(file.width), int(file.height), {}};
    page.Pixels.resize(std::size_t(page.Width) * page.Height);
    if (!png_image_finish_read(&file, nullptr, page.Pixels.data(), 0, nullptr))
        throw Error("A page of pictures is damaged");
    return page;
}

PixelImage ReadPng(std::string_view bytes) {
    PngFile file;
    if (!file.Open(bytes))
        return {};
    file.format = PNG_FORMAT_RGB;
    PixelImage image = {int(file.width), int(file.height), {}};
    image.Pixels.resize(PNG_IMAGE_SIZE(file));
    png_color white = {255, 255, 255}; // behind what is transparent
    if (!png_image_finish_read(&file, &white, image.Pixels.data(), 0, nullptr))
        return {};
    return image;
}

std::string WritePng(const PixelImage& image) {
    if (image.Empty())
        return {};
    PngFile file;
    file.width = png_uint_32(image.Width);
    file.height = png_uint_32(image.Height);
    file.format = PNG_FORMAT_RGB;
    file.flags = PNG_IMAGE_FLAG_FAST;
    std::string bytes(PNG_IMAGE_PNG_SIZE_MAX(file), '\0');
    png_alloc_size_t size = bytes.size();
    if (!png_image_write_to_memory(&file, bytes.data(), &size, 0, image.Pixels.data(), 0, nullptr))
        throw Error(std::string("A picture can't be written: ") + file.message);
    bytes.resize(size);
    return bytes;
}

}
