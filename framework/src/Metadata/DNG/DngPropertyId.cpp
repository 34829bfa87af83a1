#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/ImageIfd.h>

#include <algorithm>
#include <span>

namespace Vyk
{

namespace
{

enum class Owner
{
    File,
    RawImage,
    Preview,
};

Owner GetOwner(DngTag tag)
{
    switch (tag)
    {
        case DngTag::ImageWidth:
        case DngTag::ImageLength:
        case DngTag::BlackLevel:
        case DngTag::BlackLevelDeltaH:
        case DngTag::BlackLevelDeltaV:
        case DngTag::WhiteLevel:
        case DngTag::DefaultScale:
        case DngTag::DefaultCropOrigin:
        case DngTag::DefaultCropSize:
        case DngTag::ActiveArea:
        case DngTag::OpcodeList1:
        case DngTag::OpcodeList2:
        case DngTag::OpcodeList3:
        case DngTag::NoiseProfile: return Owner::RawImage;
        case DngTag::PreviewApplicationName:
        case DngTag::RawToPreviewGain: return Owner::Preview;
        default: return Owner::File;
    }
}

// Where else to look, in this order.

constexpr VYKPropertyID kFileIfds[] = {{0, 330, 0}, {0, ToTagID(DngTag::ExtraCameraProfiles)}};
constexpr VYKPropertyID kRawIfds[] = {{0}, {0, 330, 0}};
constexpr VYKPropertyID kPreviewIfds[] = {{0}, {0, 330, 0}, {0, 330, 1}, {0, 330, 2}};

struct Range
{
    int first;
    int last;
};

constexpr Range kDngTags[] = {{50706, 50741}, {50778, 50781}, {50827, 50834}, {50879, 50879},
                              {50931, 50942}, {50964, 50975}, {50981, 50982}, {51008, 51009},
                              {51022, 51022}, {51041, 51041}, {51089, 51091}, {51107, 51112},
                              {51125, 51125}, {51177, 51182}, {52525, 52538}, {52543, 52543}};

}  // namespace

bool IsDngTag(const VYKPropertyID& path)
{
    return std::ranges::any_of(kDngTags, [tag = path.GetTag()](const Range& range) {
        return range.first <= tag && tag <= range.last;
    });
}

DngPropertyID::DngPropertyID(const VYKExif& exif)
    : exif_(&exif),
      rawIfd_(FindImageIFD(exif, IFDImageType::Main)),
      previewIfd_(FindImageIFD(exif, IFDImageType::Thumbnail))
{
}

VYKPropertyID DngPropertyID::Get(DngTag tag) const
{
    std::optional<VYKPropertyID> ifd = kMainDirectory;
    std::span<const VYKPropertyID> others = kFileIfds;
    switch (GetOwner(tag))
    {
        case Owner::File: break;
        case Owner::RawImage:
            ifd = rawIfd_;
            // The other directories describe the image before it was enhanced.
            others = IsUsedEnhancedIFD() ? std::span<const VYKPropertyID>() : kRawIfds;
            break;
        case Owner::Preview:
            ifd = previewIfd_;
            others = kPreviewIfds;
            break;
    }
    if (!ifd) return {};
    const VYKPropertyID proper = *ifd + ToTagID(tag);
    if (exif_->HasTag(proper)) return proper;
    for (const VYKPropertyID& other : others)
        if (const VYKPropertyID path = other + ToTagID(tag); exif_->HasTag(path)) return path;
    return proper;
}

bool DngPropertyID::HasTag(DngTag tag) const
{
    const VYKPropertyID path = Get(tag);
    return path.GetDepth() > 0 && exif_->HasTag(path);
}

Value DngPropertyID::GetTagValue(DngTag tag) const { return exif_->GetTagValue(Get(tag)); }

std::vector<signed char> DngPropertyID::GetRawTagValue(DngTag tag) const
{
    return exif_->GetRawTagValue(Get(tag));
}

std::uint32_t DngPropertyID::GetTagValuesCount(DngTag tag) const
{
    return exif_->GetTagValuesCount(Get(tag));
}

bool DngPropertyID::IsUsedEnhancedIFD() const
{
    constexpr unsigned int kEnhanced = 16;
    return rawIfd_ && exif_->GetTagValueIfPresent<unsigned int>(*rawIfd_ + 254) == kEnhanced;
}

}  // namespace Vyk
