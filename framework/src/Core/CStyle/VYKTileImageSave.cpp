#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/CStyle/VYKTileImage.h>
#include <Vyk/ImageIO/SaveFunctions.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Samples/LayoutInfo.h"

namespace
{

/// The format that other programs show.
VYKImageInfo DescribeSavedImage(const VYKTileImage& tiles)
{
    const Vyk::LayoutInfo* layout = Vyk::FindLayout(tiles.GetSampleLayout());
    if (tiles.GetSampleLayout() == Vyk::kSampleLayoutY)
        return {tiles.Size(), tiles.GetSampleType(), Vyk::kSampleLayoutY};
    const bool isCmyk = layout && layout->family == Vyk::LayoutFamily::CMYK;
    return {tiles.Size(), Vyk::kSampleType8u,
            isCmyk ? Vyk::kSampleLayoutCMYK_Planar : Vyk::kSampleLayoutRGB_Planar};
}

}  // namespace

bool VYKTileImage::SaveImage(const std::string& path) const
{
    constexpr unsigned int kWithMetadata = 257;
    const auto fail = [](int line, const char* text) {
        return Vyk::FailFmt("{}:{} {}", "VYKTileImage::SaveImage", line, text);
    };
    const VYKImageInfo info = DescribeSavedImage(*this);
    VYKImageLocal image;
    if (!VYKImage_Create(&image, &info, nullptr, "")) return fail(__LINE__, "Create failed !");
    if (!CopySubImage(nullptr, Bounds(), image)) return fail(__LINE__, "Copy Sub Image !");
    return VYKImage_Save(image, path, kWithMetadata) || fail(__LINE__, "Save failed !");
}
