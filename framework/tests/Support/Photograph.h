/*
 * Makes small in-memory photographs for tests: one function supplies Exif values of a known camera
 * and lens, the other draws a pattern and joins it with whatever Exif it is given.
 */
#pragma once

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/PixelDataImage.h>
#include <Vyk/Metadata/Exif/Exif.h>

namespace VykTest
{

/// A NikonD70 with the lens "48" at 50 mm and f/8.
inline Vyk::Exif ExifOfKitLens()
{
    using Vyk::Exif;
    Exif exif;
    exif.SetValue(Exif::kMetaDataMakerKey, "NIKON CORPORATION");
    exif.SetValue(Exif::kMetaDataModelKey, "NIKON D70");
    exif.SetValue(Exif::kMetaDataFocalLengthKey, 50.0);
    exif.SetValue(Exif::kMetaDataApertureKey, 8.0);
    exif.SetValue(Exif::kMetaDataLensIDKey, "48");
    return exif;
}

/// With a pattern, so that every shift shows.
inline Vyk::SharedPtr<Vyk::Image> ImageWith(const Vyk::Exif& exif, int width = 60, int height = 40)
{
    VYKImage image(width, height, Vyk::kSampleType8u, Vyk::kSampleLayoutRGB_Interlaced);
    // The address of the pixels is asked for only after this call.
    VYKImage_Create(&image, "");
    auto* row = static_cast<std::uint8_t*>(image.GetChannelBufferAddress(0));
    // x counts samples, not pixels, so the channels of a pixel differ. Row 0 begins 0, 1, 2, 3 and
    // row 1 begins 1, 0, 3, 2. Values stay within 0 to 127.
    for (int y = 0; y < height; ++y, row += image.GetRowByteSize())
        for (int x = 0; x < 3 * width; ++x)
            row[x] = (x ^ y) & 127;
    return Vyk::SharedPtr<Vyk::Image>(Vyk::CreateImageFromPixelData(*image.GetPixelData(), exif));
}

}  // namespace VykTest
