#include "ImageIO/RawLoaders/TiffRawLoader.h"

#include <Vyk/Core/VYKImageInfo.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ImageIfd.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include "Foundation/FrameworkLog.h"
#include "Foundation/FunctionName.h"
#include "ImageIO/TiffLoader.h"

#include <algorithm>

namespace Vyk
{

bool TiffRawLoader::LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream)
{
    static const std::vector<VYKPropertyID> kTags{{0, 271}, {0, 272}, {254}, {330}, {256},
                                                  {257},    {258},    {259}, {277}, {33422}};
    VYKExifLocal exif;
    BodyType body = UnknownOrUndefined;
    bool hasMakerNote = false;
    if (!exifLoader.LoadBasicExif(exif, stream, LoadMakernote::No, body, &kTags, nullptr, hasMakerNote))
        return false;
    const auto mosaic = FindMosaic(exif);
    if (!mosaic) return false;
    const auto width = exif.GetTagValueIfPresent<int>(*mosaic + 256);
    const auto height = exif.GetTagValueIfPresent<int>(*mosaic + 257);
    if (!width || !height)
    {
        LogErrorFmt("{}: Failed to get image size.", VYK_FUNCTION);
        return false;
    }
    info = VYKImageInfo(Size(std::max(*width, 0), std::max(*height, 0)), kSampleType16s, kSampleLayoutY);
    return true;
}

bool TiffRawLoader::LoadScreennail(VYKExifLoader&, VYKImage& image, VYKStream& stream, const Testable* cancel)
{
    return VYKImageLoader_LibTiff::LoadNailImage(image, stream, screennail_, cancel);
}

bool TiffRawLoader::OnLoadThumbnail(VYKExifLoader&, VYKImage& image, VYKStream& stream, const VYKExif&,
                                    const Testable* cancel, AdditionalImages*)
{
    return VYKImageLoader_LibTiff::LoadNailImage(image, stream, thumbnail_, cancel);
}

std::optional<VYKPropertyID> TiffRawLoader::FindMosaic(const VYKExif& exif) const
{
    const auto mosaic = mosaic_ ? mosaic_ : FindImageIFD(exif, IFDImageType::Main);
    if (!mosaic) LogErrorFmt("{}: Failed to find raw IFD.", VYK_FUNCTION);
    return mosaic;
}

}  // namespace Vyk
