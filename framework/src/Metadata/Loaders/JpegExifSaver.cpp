/*
 * Turns the metadata of a source into what a JPEG file stores: an EXIF block in the output, and
 * buffers for the colour profile and the other segments. The common preparation fills the output,
 * which is then marked as upright if the pixels were turned. After that the profile and the
 * segment blocks are taken out, and the required tags and the thumbnail are added last. The order
 * matters because these steps work on the same output, and the first one that fails ends the work
 * with false.
 */
#include "Metadata/Loaders/JpegExifSaver.h"

#include <Vyk/Foundation/Geometry/Orientation.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Metadata/Exif/RequiredTags.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/UprightTags.h"

namespace
{

// Directory 1 follows the main one and is where EXIF keeps the thumbnail. The JPEG bytes
// themselves are stored under the offset tag, beside their size and the kind of compression.
bool EmbedThumbnail(VYKExif& exif, const std::vector<signed char>& thumbnail)
{
    constexpr int kJpeg = 6;
    const VYKPropertyID directory{1};
    const auto size = static_cast<unsigned int>(thumbnail.size());
    return exif.SetTagValue(directory + TagNumber::kCompression, kJpeg) &&
           exif.SetTagValue(directory + TagNumber::kJpegSize, size) &&
           exif.SetRawTagValue(directory + TagNumber::kJpegOffset, kPropertyTypeUndefined, thumbnail);
}

bool AddRequiredTags(VYKExif& exif)
{
    constexpr int kCentred = 1;
    return AddRequiredJpegExifTags(exif) && exif.SetTagValue(Tags::kYCbCrPositioning, kCentred);
}

/// Width and height of the pixels.
bool SwapDimensions(VYKExif& exif)
{
    // Both values are read before either is written, or the second write would copy a value that
    // the first had just replaced. If one is missing, nothing is swapped and that counts as
    // success.
    const Vyk::Value width = exif.GetTagValue(Tags::kPixelWidth);
    const Vyk::Value height = exif.GetTagValue(Tags::kPixelHeight);
    return !width.IsValid() || !height.IsValid() ||
           (exif.SetTagValue(Tags::kPixelWidth, height) && exif.SetTagValue(Tags::kPixelHeight, width));
}

/// The pixels have been turned, so that nobody may turn them again.
bool SetUpright(VYKExif& exif)
{
    // The old orientation has to be read before it is overwritten below. A quarter turn makes 6000
    // x 4000 pixels 4000 x 6000, while other orientations leave the two numbers as they are.
    const auto turn = GetOrientation(&exif);
    if (turn && Vyk::IsQuarterTurn(*turn) && !SwapDimensions(exif)) return false;
    constexpr int kUpright = 1;
    return exif.SetTagValue(Tags::kOrientation, kUpright) && Vyk::MarkAsUpright(exif);
}

}  // namespace

bool VYKExifSaver_LibJpeg::PrepareForOutput(const VYKExif& source, ExifSave exifSave,
                                            ColorProfileSave colorProfileSave, JpegAutoRotation rotation,
                                            const std::vector<signed char>& thumbnail, VYKExif& output,
                                            BinaryBuffers& buffers)
{
    // An invalid source is replaced by an empty local store, so that the file still gets what does
    // not depend on a source. The local store must be valid, or this call would not end.
    if (!source.IsValid())
        return PrepareForOutput(VYKExifLocal(), exifSave, colorProfileSave, rotation, thumbnail, output,
                                buffers);
    if (!PrepareCommonExif(source, exifSave, Vyk::FileFormat::Jpeg, output) ||
        (rotation == JpegAutoRotation::Yes && !SetUpright(output)) ||
        !PrepareColorProfileForSave(colorProfileSave, source, buffers.colorProfile, output))
        return false;
    // Assigns only the SegmentBlocks part of the buffers. Members that BinaryBuffers adds to it
    // keep their values.
    static_cast<SegmentBlocks&>(buffers) = TakeSegmentBlocks(output);
    // These segments are fetched from the source rather than from the prepared output, and only if
    // its metadata is to be saved.
    if (exifSave == ExifSave::Yes) buffers.others = GetOtherJpegSegments(source);
    // With ExifSave::No the required tags are left out, but a thumbnail is embedded all the same.
    return (exifSave == ExifSave::No || AddRequiredTags(output)) &&
           (thumbnail.empty() ||
            (EmbedThumbnail(output, thumbnail) && SetDefaultResolution(VYKPropertyID{1}, output)));
}

bool VYKExifSaver_LibJpeg::PrepareColorProfileForSave(ColorProfileSave colorProfileSave,
                                                      const VYKExif& source,
                                                      std::vector<signed char>& profile, VYKExif& output)
{
    if (!SetColorProfile(colorProfileSave, source, output)) return false;
    // A JPEG file carries the profile in segments outside the EXIF block, so the bytes go to the
    // caller and the tag leaves the output.
    profile = output.GetRawTagValue(Tags::kIccProfile);
    return output.RemoveTag(Tags::kIccProfile);
}
