#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/ImageIfd.h>
#include <Vyk/Metadata/Tiff/TiffStructureReader.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <vector>

namespace
{

enum class SubfileType
{
    Main = 0,
    Preview = 1,
    Enhanced = 16,
};

struct ImageIfd
{
    VYKPropertyID path;
    SubfileType type;
    std::uint64_t area;
    bool hasCfaPattern;
    std::uint16_t compression;

    bool IsPreview() const
    {
        constexpr int kUncompressed = 1;
        constexpr int kOldJpeg = 6;
        constexpr int kJpeg = 7;
        return type == SubfileType::Preview &&
               (compression == kUncompressed || compression == kOldJpeg || compression == kJpeg);
    }
};

std::uint64_t ReadExtent(const VYKExif& exif, const VYKPropertyID& path)
{
    int extent = 0;
    return exif.GetTagValueAs(path, &extent) && extent > 0 ? extent : 0;
}

void AddIfd(const VYKExif& exif, const VYKPropertyID& path, std::vector<ImageIfd>& ifds)
{
    std::uint16_t type = 0;
    if (!exif.GetTagValueAs(path + TagNumber::kNewSubfileType, &type)) return;
    if (type != 0 && type != 1 && type != 16)
    {
        Vyk::LogDebugFmt("subfiletype is not supported {}", type);
        return;
    }
    std::uint16_t compression = 0;
    exif.GetTagValueAs(path + TagNumber::kCompression, &compression);
    ifds.push_back(
        {path, static_cast<SubfileType>(type),
         ReadExtent(exif, path + TagNumber::kImageWidth) * ReadExtent(exif, path + TagNumber::kImageLength),
         exif.HasTag(path + TagNumber::kCfaPattern), compression});
}

std::vector<ImageIfd> CollectIfds(const VYKExif& exif)
{
    std::vector<ImageIfd> ifds;
    AddIfd(exif, Vyk::kMainDirectory, ifds);
    // A file may claim millions, but no more than that are ever read.
    const std::uint32_t count = std::min(exif.GetTagValuesCount(Tags::kSubIfds), TiffBudget().directories);
    for (std::uint32_t i = 0; i < count; ++i)
        AddIfd(exif, Tags::kSubIfds + static_cast<int>(i), ifds);
    return ifds;
}

/// The largest image, but a mosaic before any other one.
const ImageIfd* FindMainImage(const std::vector<ImageIfd>& ifds)
{
    const bool wantsEnhanced = Vyk::FeatureToggles::IsEnabled(Vyk::FeatureToggles::Key::SupportEnhancedDNG);
    const ImageIfd* best = nullptr;
    for (const ImageIfd& ifd : ifds)
    {
        if (ifd.type == SubfileType::Enhanced && wantsEnhanced) return &ifd;
        if (ifd.type != SubfileType::Main || ifd.area == 0) continue;
        const bool isBetter =
            !best || (ifd.hasCfaPattern == best->hasCfaPattern ? ifd.area > best->area : ifd.hasCfaPattern);
        if (isBetter) best = &ifd;
    }
    return best;
}

const ImageIfd* FindScreennail(const std::vector<ImageIfd>& ifds)
{
    constexpr std::uint64_t kSmallestLonePreview = 500000;
    int count = 0;
    const ImageIfd* best = nullptr;
    for (const ImageIfd& ifd : ifds)
    {
        if (!ifd.IsPreview()) continue;
        ++count;
        if (ifd.area > (best ? best->area : 0)) best = &ifd;
    }
    return count < 2 && best && best->area < kSmallestLonePreview ? nullptr : best;
}

const ImageIfd* FindThumbnail(const std::vector<ImageIfd>& ifds)
{
    const ImageIfd* best = nullptr;
    for (const ImageIfd& ifd : ifds)
        if (ifd.IsPreview() && (!best || ifd.area < best->area)) best = &ifd;
    return best;
}

}  // namespace

std::optional<VYKPropertyID> FindImageIFD(const VYKExif& exif, IFDImageType type)
{
    const std::vector<ImageIfd> ifds = CollectIfds(exif);
    const ImageIfd* found = nullptr;
    switch (type)
    {
        case IFDImageType::Main: found = FindMainImage(ifds); break;
        case IFDImageType::Screennail: found = FindScreennail(ifds); break;
        case IFDImageType::Thumbnail: found = FindThumbnail(ifds); break;
    }
    if (!found) return std::nullopt;
    return found->path;
}

bool GetMainImageIFD(const VYKExif& exif, VYKPropertyID& path)
{
    const std::optional<VYKPropertyID> found = FindImageIFD(exif, IFDImageType::Main);
    if (found) path = *found;
    return found.has_value();
}
