#include <Vyk/Foundation/Geometry/Orientation.h>
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/ImageStatus.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/Metadata/Model/KeyTexts.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/PixelProcessing/Operations/PixelComparison.h>
#include <Vyk/PixelProcessing/Operations/Rotation.h>

#include "Example.h"

namespace
{

using namespace Vyk;

/// As the user should see it. The metadata is that of the file, as previews may have none.
PixelData GetUprightPixels(const Image& image, const Metadata::Metadata& metadata)
{
    PixelData pixels(kSampleType8u, kSampleLayoutRGB_Planar, image.Size(), "pixels");
    REQUIRE(CopySubImageToPixelData(&image, Rect::FromSize(image.Size()), pixels));
    const auto name = metadata.GetTagItem(Metadata::TagId::Orientation);
    if (!name) return pixels;

    // The codes of EXIF, from 1, in the order of the turns that undo them.
    const int code = ConvertOrientationFromString(std::get<std::string>(*name)).value();
    const auto turn = static_cast<OrientationType>(code - 1);
    PixelData upright(kSampleType8u, kSampleLayoutRGB_Planar,
                      IsQuarterTurn(turn) ? image.Size().Rotated() : image.Size(), "upright");
    REQUIRE(Rotate(pixels, upright, turn));
    return upright;
}

void ShowUpright()
{
    Exif exif = MakeExif();
    REQUIRE(exif.SetValue(Exif::kMetaDataOrientationKey, 7));  // mirrored and turned
    const SharedPtr image(CreateImageFromPixelData(MakePixels(), exif));
    PixelData upright = GetUprightPixels(*image, *image->GetMetadata());
    REQUIRE(upright.Size() == Size(kHeight, kWidth));
    REQUIRE(Row(upright, 0, 0)[0] == (kWidth - 1) / 2 && Row(upright, 0, 1)[0] == kHeight - 1);
}

void Host()
{
    ImageStatus status;
    REQUIRE(MakePhotograph()->SaveDeduceFormat("photo.tif", {}, &status, nullptr));

    // For a browser: size and metadata, without decoding pixels.
    const SharedPtr info(LoadInfoImage("photo.tif", ExifLoadingOptionsFull(), &status, nullptr));
    REQUIRE(info && info->Size() == Size(kWidth, kHeight));

    double done = 0;
    ProgressWithCallback progress([&](double, double total) { done = total; });
    const SharedPtr image(LoadFullImage("photo.tif", ExifLoadingOptionsFull(), &status, &progress));
    REQUIRE(image && done > 0.99);

    // The image keeps its pixels in tiles; the host gets a copy in the layout that it asks for.
    PixelData pixels(kSampleType8u, kSampleLayoutRGB_Interlaced, image->Size(), "loaded");
    REQUIRE(CopySubImageToPixelData(image.Get(), Rect::FromSize(image->Size()), pixels));
    REQUIRE(ComparePixelDataBuffers(pixels, MakePixels()));

    REQUIRE(image->SaveAsJPEG("photo.jpg", *image->GetMetadata(), {.quality = 95}, &status, nullptr));

    // A save that is cancelled, like one that fails, leaves the old file.
    const auto size = std::filesystem::file_size("photo.jpg");
    Progress cancelled;
    cancelled.Cancel();
    REQUIRE(!image->SaveAsJPEG("photo.jpg", *image->GetMetadata(), {.quality = 10}, &status, &cancelled));
    REQUIRE(std::filesystem::file_size("photo.jpg") == size);

    const SharedPtr saved(LoadFullImage("photo.jpg", ExifLoadingOptionsFull(), nullptr, nullptr));
    REQUIRE(saved && saved->GetExif()->GetValue(Exif::kMetaDataModelKey).AsString() == "NIKON D700");

    ShowUpright();
}

}  // namespace

int main() { return Run(Host); }
