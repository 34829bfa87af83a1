/*
 * Computes a colour gradient of 640 x 480 pixels, adds a few Exif values and saves both under the
 * path given. The pixels stay in a vector, and the image passed to the library is only a view of
 * it, so the vector must live until saving ends.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/ImageStatus.h>
#include <Vyk/ImageIO/SaveImage.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>

#include <cstdint>
#include <iostream>
#include <vector>

namespace
{

constexpr int kWidth = 640;
constexpr int kHeight = 480;

/// Red grows to the right, green to the bottom.
std::vector<std::uint8_t> MakePixels()
{
    std::vector<std::uint8_t> pixels;
    // Multiplying before dividing keeps the integer result from being 0 everywhere. The last
    // column gives 639 * 255 / 640 = 254, so no sample exceeds 8 bits.
    for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kWidth; ++x)
            for (const int sample : {x * 255 / kWidth, y * 255 / kHeight, 128})
                pixels.push_back(static_cast<std::uint8_t>(sample));
    return pixels;
}

Vyk::Exif MakeMetadata()
{
    Vyk::Exif exif;
    exif.SetValue(Vyk::Exif::kMetaDataMakerKey, "Vyk");
    exif.SetValue(Vyk::Exif::kMetaDataModelKey, "Picture");
    // In Exif, 1 means that the picture is already upright.
    exif.SetValue(Vyk::Exif::kMetaDataOrientationKey, 1);
    exif.SetValue(Vyk::Exif::kMetaDataDateTimeOriginalKey, "2024:01:02 03:04:05");
    return exif;
}

}  // namespace

/// Makes a picture for those who have none at hand.
int main(int argc, char** argv)
{
    if (argc != 2)
    {
        std::cerr << "usage: vyk_picture <output.jpg|.tif>\n";
        return 2;
    }
    const Vyk::ScopedFramework framework;
    const std::vector<std::uint8_t> pixels = MakePixels();
    const void* const plane = pixels.data();
    // Interlaced colours need one plane pointer. Rows follow each other without gaps, so the
    // stride is 3 * 640 = 1920 bytes, just as MakePixels lays them out.
    const auto view = Vyk::PixelData::CreateNoOwnership(
        &plane, 1, Vyk::kSampleType8u, Vyk::kSampleLayoutRGB_Interlaced, kWidth, kHeight, 3 * kWidth);
    const auto metadata = Vyk::Metadata::Metadata::CreateMetadata_Legacy(MakeMetadata());
    Vyk::ImageStatus status;
    if (Vyk::SavePixelDataWithExifDeduceFormat(*view, *metadata, argv[1], {}, &status, nullptr)) return 0;
    std::cerr << status << '\n';
    return 1;
}
