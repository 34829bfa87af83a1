/*
 * Finds its way among the directories of a TIFF file with finished images, using only tags already
 * in the store. One search picks the main image, whose directory gives the generator its size, and
 * another picks a preview. Both judge a directory of the chain largely by its subfile type. A
 * separate, stricter check tells whether the file has the two-directory layout of a
 * non-destructive edit.
 */
#include "Metadata/Loaders/TiffExifLoader.h"

#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/ImageIfd.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/PrivateTagGenerator.h"
#include "Metadata/Tiff/PixelTags.h"

namespace
{

/// No file has more directories in its chain that are read.
constexpr int kChainLength = 9;

class TagGenerator : public VYKExifPrivateTagGenerator
{
    using VYKExifPrivateTagGenerator::VYKExifPrivateTagGenerator;

    RawType GetFormatRawType() const override { return kRGB; }
    bool SetRawTags() override { return SetImageSize(VYKExifLoader_LibTiff::FindMainImageDir(exif_)); }
};

bool IsReduced(const VYKExif& exif, const VYKPropertyID& directory)
{
    constexpr unsigned int kReducedImage = 1;
    unsigned int type = 0;
    // The subfile type is a set of flags, of which only bit 0 counts: 1 and 3 are reduced, 2 is
    // not. A missing tag counts as not reduced.
    return exif.GetTagValueAs(directory + TagNumber::kNewSubfileType, &type) && (type & kReducedImage) != 0;
}

/// Also when that is not sure: another image in its place would be a wrong one.
bool IsFullImage(const VYKExif& exif, const VYKPropertyID& directory)
{
    const VYKPropertyID width = directory + TagNumber::kImageWidth;
    return (exif.HasTag(width) || IsTagDamaged(exif, width)) && !IsReduced(exif, directory);
}

bool IsAbsentOrZero(const VYKExif& exif, const VYKPropertyID& tag)
{
    return exif.GetTagValueIfPresent<unsigned int>(tag).value_or(0) == 0;
}

}  // namespace

std::unique_ptr<VYKExifPrivateTagGenerator> VYKExifLoader_LibTiff::CreateVYKExifPrivateTagGenerator(
    VYKExif& exif, BodyType body, bool hasMakerNote) const
{
    return std::make_unique<TagGenerator>(exif, body, hasMakerNote);
}

VYKPropertyID VYKExifLoader_LibTiff::FindMainImageDir(const VYKExif& exif)
{
    // The main directory comes first, then the answer of the query, then directories 1 to 8 of the
    // chain. When none fits, the main directory is returned all the same, so the result doesn't
    // prove that there is an image.
    if (IsFullImage(exif, Vyk::kMainDirectory)) return Vyk::kMainDirectory;
    if (const auto directory = FindImageIFD(exif, IFDImageType::Main)) return *directory;
    for (int i = 1; i < kChainLength; ++i)
        if (IsFullImage(exif, {i})) return {i};
    return Vyk::kMainDirectory;
}

std::optional<VYKPropertyID> VYKExifLoader_LibTiff::FindThumbnailDir(const VYKExif& exif)
{
    // A JPEG offset is enough, so a JPEG thumbnail without a subfile type is found too. Directory
    // 0 is not looked at, even if it is marked as reduced.
    for (int i = 1; i < kChainLength; ++i)
        if (IsReduced(exif, {i}) || exif.HasTag({i, TagNumber::kJpegOffset})) return VYKPropertyID{i};
    if (const auto directory = FindImageIFD(exif, IFDImageType::Thumbnail)) return directory;
    return exif.HasTag(Tags::kPhotoshopThumbnail) ? std::optional(Tags::kPhotoshopThumbnail) : std::nullopt;
}

bool VYKExifLoader_LibTiff::ConformsToNonDestructiveWorkflow(const VYKExif& exif, const std::string& software)
{
    std::string settings;
    // The chain must have directories 0 and 1 but no 2, so a third image rules the file out. The
    // settings must be present and not empty.
    if (!exif.HasTag({0}) || !exif.HasTag({1}) || exif.HasTag({2}) ||
        !exif.GetTagValueAs(Tags::kSettingsOfOriginal, &settings) || settings.empty())
        return false;
    std::string actual;
    // Only the beginning is compared, so a version number may follow: given "Editor", the tag
    // "Editor 2" conforms.
    if (!exif.GetTagValueAs(Tags::kSoftware, &actual) || !actual.starts_with(software))
    {
        Vyk::LogWarningFmt("{}:: expecting tag {} but got {} - rejecting image", VYK_FUNCTION, software,
                           actual);
        return false;
    }
    // Neither image may carry a subfile type other than 0; a missing tag passes as 0.
    // VYKExifSaver_LibTiff sets 1 for the thumbnail of an ordinary image, which fails here.
    return IsAbsentOrZero(exif, Tags::kNewSubfileType) && IsAbsentOrZero(exif, Tags::kThumbnailSubfileType);
}
