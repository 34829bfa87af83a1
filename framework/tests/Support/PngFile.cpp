/*
 * Hands libpng a file held in memory through a read callback, lets it decode the whole image in
 * one call, and copies the rows without gaps into one vector.
 */
#include "Support/PngFile.h"

#include <cstring>
#include <stdexcept>

#include <png.h>

namespace VykTest
{

PngPixels DecodePng(const std::string& file)
{
    std::size_t position = 0;
    struct Input
    {
        const std::string& file;
        std::size_t& position;
    } input{file, position};
    // The error handler must not return to libpng, so it throws; warnings are dropped.
    png_structp codec = png_create_read_struct(
        PNG_LIBPNG_VER_STRING, nullptr,
        [](png_structp, png_const_charp text) { throw std::runtime_error(text); },
        [](png_structp, png_const_charp) {});
    png_infop info = png_create_info_struct(codec);
    png_set_read_fn(codec, &input, [](png_structp reader, png_bytep data, std::size_t size) {
        auto& [bytes, next] = *static_cast<Input*>(png_get_io_ptr(reader));
        // The position never passes the end, so the subtraction cannot wrap.
        if (size > bytes.size() - next) png_error(reader, "end of file");
        std::memcpy(data, bytes.data() + next, size);
        next += size;
    });
    png_read_png(codec, info, PNG_TRANSFORM_EXPAND | PNG_TRANSFORM_SWAP_ENDIAN, nullptr);
    // The transforms have already changed the info, so a palette image reports 3 or 4 channels of
    // 8 bits here.
    PngPixels pixels{static_cast<int>(png_get_image_width(codec, info)),
                     static_cast<int>(png_get_image_height(codec, info)),
                     png_get_channels(codec, info),
                     png_get_bit_depth(codec, info),
                     {}};
    const png_bytepp rows = png_get_rows(codec, info);
    for (int y = 0; y < pixels.height; ++y)
        pixels.samples.insert(pixels.samples.end(), rows[y], rows[y] + png_get_rowbytes(codec, info));
    png_destroy_read_struct(&codec, &info, nullptr);
    return pixels;
}

}  // namespace VykTest
