/*
 * Supplies the size, the previews and the mosaic directory for raw formats built like TIFF.
 * Describing a file and finding its mosaic share one rule for choosing the directory, so the
 * announced size and the pixels a derived loader reads refer to the same place. The previews come
 * from the directories fixed at construction.
 */
#include "ImageIO/RawLoaders/TiffRawLoader.h"

#include <Vyk/Core/CStyle/VYKImageInfo.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ImageIfd.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "ImageIO/Tiff/TiffLoader.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>

namespace Vyk
{

namespace
{

// A given directory is returned without checking that the file contains it; only the search for
// the main image can come back empty. In the first case a wrong path shows up later, as missing
// tags.
std::optional<VYKPropertyID> FindDirectory(const VYKExif& exif, const std::optional<VYKPropertyID>& mosaic)
{
    const auto directory = mosaic ? mosaic : FindImageIFD(exif, IFDImageType::Main);
    if (!directory) LogErrorFmt("{}: Failed to find raw IFD.", VYK_FUNCTION);
    return directory;
}

}  // namespace

bool LoadTiffMosaicInfo(VYKExifLoader& exifLoader, VYKStream& stream,
                        const std::optional<VYKPropertyID>& mosaic, VYKImageInfo& info)
{
    // Handed to LoadBasicExif below. A tag that this function or the search for the directory
    // comes to need belongs in this list too.
    const std::vector<VYKPropertyID> tags({Tags::kMake, Tags::kModel, Tags::kNewSubfileType, Tags::kSubIfds,
                                           Tags::kImageWidth, Tags::kImageLength, Tags::kBitsPerSample,
                                           Tags::kCompression, Tags::kSamplesPerPixel,
                                           Vyk::kMainDirectory + TagNumber::kCfaPattern});
    VYKExifLocal exif;
    BodyType body = UnknownOrUndefined;
    bool hasMakerNote = false;
    if (!exifLoader.LoadBasicExif(exif, stream, LoadMakernote::No, body, &tags, nullptr, hasMakerNote))
        return false;
    const auto directory = FindDirectory(exif, mosaic);
    if (!directory) return false;
    const auto width = exif.GetTagValueIfPresent<int>(*directory + TagNumber::kImageWidth);
    const auto height = exif.GetTagValueIfPresent<int>(*directory + TagNumber::kImageLength);
    // This tests whether the tags are present, not their values.
    if (!width || !height) return FailFmt("{}: Failed to get image size.", VYK_FUNCTION);
    // Negative values are raised to 0 before they reach Size, so a width of -5 becomes 0. The
    // image is described as one 16s channel, whatever the bit depth in the file.
    info = VYKImageInfo(Size(std::max(*width, 0), std::max(*height, 0)), kSampleType16s, kSampleLayoutY);
    return true;
}

bool TiffRawLoader::LoadScreennail(VYKExifLoader&, VYKImage& image, VYKStream& stream, const Testable* cancel)
{
    // Uses the stored directory without consulting metadata, so the loader for the file's metadata
    // is not needed.
    return VYKImageLoader_LibTiff::LoadNailImage(image, stream, screennail_, cancel);
}

bool TiffRawLoader::OnLoadThumbnail(VYKExifLoader&, VYKImage& image, VYKStream& stream, const VYKExif&,
                                    const Testable* cancel, AdditionalImages*)
{
    return VYKImageLoader_LibTiff::LoadNailImage(image, stream, thumbnail_, cancel);
}

// Derived loaders call this before reading tags relative to the mosaic, and have to stop when it
// is empty.
std::optional<VYKPropertyID> TiffRawLoader::FindMosaic(const VYKExif& exif) const
{
    return FindDirectory(exif, mosaic_);
}

}  // namespace Vyk
