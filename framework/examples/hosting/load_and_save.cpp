#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/ImageStatus.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/PixelProcessing/Operations/PixelComparison.h>

#include "Example.h"

namespace
{

void Host()
{
    using namespace Vyk;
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

    const SharedPtr saved(LoadFullImage("photo.jpg", {}, nullptr, nullptr));
    REQUIRE(saved && saved->GetExif()->GetValue(Exif::kMetaDataModelKey).AsString() == "NIKON D700");
}

}  // namespace

int main() { return Run(Host); }
