/*
 * Decodes and encodes JPEG files in memory with libjpeg, as a reference for tests, and makes
 * pixels to feed it. Both codecs first install the error handling of ThrowErrors, then take
 * libjpeg's steps in the order it demands: create, attach memory, set up, start, pass the rows,
 * finish or destroy.
 */
#include "Support/JpegFile.h"

#include <cstdio>
#include <cstdlib>
#include <random>
#include <stdexcept>

#include <jpeglib.h>

namespace VykTest
{

namespace
{

// jpeg_std_error fills the whole struct, so the replacements have to come after it. The default
// error_exit ends the process; throwing instead lets a test expect the failure. libjpeg relies on
// error_exit not returning. The struct must outlive the codec that points to it.
jpeg_error_mgr& ThrowErrors(jpeg_error_mgr& errors)
{
    jpeg_std_error(&errors);
    errors.error_exit = [](j_common_ptr codec) {
        char text[JMSG_LENGTH_MAX];
        codec->err->format_message(codec, text);
        throw std::runtime_error(text);
    };
    errors.output_message = [](j_common_ptr) {};
    return errors;
}

}  // namespace

JpegPixels DecodeJpeg(const std::string& file)
{
    jpeg_error_mgr errors;
    jpeg_decompress_struct codec;
    codec.err = &ThrowErrors(errors);
    jpeg_create_decompress(&codec);
    // libjpeg reads straight from the string's memory, without a copy.
    jpeg_mem_src(&codec, reinterpret_cast<const unsigned char*>(file.data()), file.size());
    jpeg_read_header(&codec, TRUE);
    jpeg_start_decompress(&codec);
    JpegPixels pixels{static_cast<int>(codec.output_width),
                      static_cast<int>(codec.output_height),
                      codec.output_components,
                      {}};
    const std::size_t rowSize = std::size_t{codec.output_width} * codec.output_components;
    pixels.samples.resize(rowSize * codec.output_height);
    while (codec.output_scanline < codec.output_height)
    {
        // jpeg_read_scanlines advances output_scanline, which both ends the loop and picks the
        // next row.
        JSAMPROW row = pixels.samples.data() + codec.output_scanline * rowSize;
        jpeg_read_scanlines(&codec, &row, 1);
    }
    jpeg_destroy_decompress(&codec);
    return pixels;
}

std::string EncodeJpeg(const JpegPixels& pixels, JpegScans scans, const std::string& colorProfile)
{
    jpeg_error_mgr errors;
    jpeg_compress_struct codec;
    codec.err = &ThrowErrors(errors);
    jpeg_create_compress(&codec);
    unsigned char* data = nullptr;
    unsigned long size = 0;
    // With a null pointer and size 0, libjpeg allocates the buffer itself and enlarges it as
    // needed. The caller then has to free it.
    jpeg_mem_dest(&codec, &data, &size);
    codec.image_width = pixels.width;
    codec.image_height = pixels.height;
    codec.input_components = pixels.channels;
    codec.in_color_space = pixels.channels == 1 ? JCS_GRAYSCALE : pixels.channels == 3 ? JCS_RGB : JCS_CMYK;
    // The defaults depend on in_color_space, so that is set before. They would also overwrite a
    // progressive script, so that comes after.
    jpeg_set_defaults(&codec);
    if (scans == JpegScans::Progressive) jpeg_simple_progression(&codec);
    jpeg_start_compress(&codec, TRUE);
    // The profile goes into markers, which libjpeg accepts only between jpeg_start_compress and
    // the first row.
    if (!colorProfile.empty())
        jpeg_write_icc_profile(&codec, reinterpret_cast<const JOCTET*>(colorProfile.data()),
                               static_cast<unsigned int>(colorProfile.size()));
    const std::size_t rowSize = std::size_t{codec.image_width} * pixels.channels;
    while (codec.next_scanline < codec.image_height)
    {
        auto* row = const_cast<JSAMPROW>(pixels.samples.data()) + codec.next_scanline * rowSize;
        jpeg_write_scanlines(&codec, &row, 1);
    }
    jpeg_finish_compress(&codec);
    jpeg_destroy_compress(&codec);
    // data and size are final only after jpeg_finish_compress.
    const std::string file(reinterpret_cast<const char*>(data), size);
    std::free(data);
    return file;
}

JpegPixels MakeJpegPixels(int width, int height, int channels)
{
    JpegPixels pixels{width, height, channels, {}};
    // The default seed gives the same noise in each run.
    std::minstd_rand random;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            for (int channel = 0; channel < channels; ++channel)
                pixels.samples.push_back(static_cast<unsigned char>(
                    (x * 100 / width + y * 100 / height * (channel + 1) + random() % 32) % 256));
    return pixels;
}

}  // namespace VykTest
