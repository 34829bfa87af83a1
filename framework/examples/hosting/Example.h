/*
 * Shared ground for the hosting examples: a check that throws, a runner that turns exceptions into
 * an exit code, and makers of a small photograph. Run starts the framework, and
 * RunWithoutFramework then moves the process into a temporary folder, calls the example and cleans
 * up. The makers report failure through REQUIRE, so they belong inside a running example.
 */
#pragma once

#include <Vyk/Core/Image.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Correction/VykException.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/PixelDataImage.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <stdexcept>
#include <string>

/// Ends the example with a failure unless the condition holds.
#define REQUIRE(...)        \
    ((__VA_ARGS__) ? void() \
                   : throw std::runtime_error("line " + std::to_string(__LINE__) + ": " #__VA_ARGS__))

/// Runs an example in an empty folder of its own and answers the exit code.
inline int RunWithoutFramework(void (*example)())
{
    // mkdtemp replaces the six X in place, so the string must be writable and afterwards holds the
    // real path.
    std::string folder = std::filesystem::temp_directory_path() / "vyk-example-XXXXXX";
    if (!mkdtemp(folder.data())) return EXIT_FAILURE;
    // Applies to the whole process, so relative names in an example, such as photo.tif, land in
    // this folder.
    std::filesystem::current_path(folder);
    int result = EXIT_FAILURE;
    try
    {
        example();
        // The example has returned by now, so its local objects are gone before the checks.
        // Success is set only after both steps pass.
        Vyk::ScopedFramework::SanityChecksOnClosure_throws();
        result = EXIT_SUCCESS;
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << '\n';
    }
    catch (const VykException& error)
    {
        std::cerr << error.GetDescription() << '\n';
    }
    std::filesystem::remove_all(folder);
    return result;
}

inline int Run(void (*example)())
{
    // Declared first, so that it outlives the example and the checks.
    const Vyk::ScopedFramework framework;
    return RunWithoutFramework(example);
}

/// Of an image with 8 bits. Rows may have gaps between them.
inline std::uint8_t* Row(Vyk::PixelData& pixels, int y, int plane = 0)
{
    // Strides count bytes, and the wider type keeps the product from overflowing an int.
    return static_cast<std::uint8_t*>(pixels.Buffer(plane)) + std::ptrdiff_t{y} * pixels.RowStride();
}

constexpr int kWidth = 300;
constexpr int kHeight = 200;

/// Red grows to the right, green to the bottom, and blue is 100.
inline Vyk::PixelData MakePixels()
{
    Vyk::PixelData pixels(Vyk::kSampleType8u, Vyk::kSampleLayoutRGB_Interlaced, kWidth, kHeight, "picture");
    REQUIRE(!pixels.IsInvalid());
    for (int y = 0; y < kHeight; ++y)
    {
        std::uint8_t* next = Row(pixels, y);
        // The last pixel is (149, 199, 100), so all samples fit 8 bits. The corrections example
        // relies on blue being 100 when it expects 168 in the corner.
        for (int x = 0; x < kWidth; ++x)
            for (const int sample : {x / 2, y, 100})
                *next++ = static_cast<std::uint8_t>(sample);
    }
    return pixels;
}

inline Vyk::Exif MakeExif()
{
    Vyk::Exif exif;
    REQUIRE(exif.SetValue(Vyk::Exif::kMetaDataMakerKey, "NIKON CORPORATION"));
    REQUIRE(exif.SetValue(Vyk::Exif::kMetaDataModelKey, "NIKON D700"));
    REQUIRE(exif.SetValue(Vyk::Exif::kMetaDataFocalLengthKey, 50.0));
    return exif;
}

// Never returns null, so callers may use the result unchecked.
inline Vyk::SharedPtr<Vyk::Image> MakePhotograph()
{
    const Vyk::SharedPtr image(Vyk::CreateImageFromPixelData(MakePixels(), MakeExif()));
    REQUIRE(image);
    return image;
}
