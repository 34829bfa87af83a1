/*
 * Derives the private tags in a fixed sequence of steps that work on one shared store, exif_,
 * several of which a format can override. Raw type and mosaic come first; then the maker note is
 * decoded into a store of its own and merged. Common tags, white balance and main image follow,
 * because they build on the merged result.
 */
#include "Metadata/Loaders/PrivateTagGenerator.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/TypedValues.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/MakerNotes/ExifProcessor.h>
#include <Vyk/Metadata/MakerNotes/MakerNote.h>
#include <Vyk/Metadata/MakerNotes/PanasonicRawTags.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/PrivateTags.h>
#include <Vyk/Metadata/Query/WhiteBalanceMode.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/CalibratedTags.h"

namespace
{

/// What was calculated from the maker note is for corrections only where the camera records the value itself.
void KeepRecordedValues(const VYKExif& recorded, VYKExif& calculated)
{
    // With f/4 recorded and 4.1 calculated, 4.1 moves to the calibrated tag and is taken out of
    // the merge, so the 4 survives. A recorded value that is missing or not positive does not hold
    // the calculated one back.
    for (const VYKPropertyID& tag : {Tags::kFNumber, Tags::kApertureValue, Tags::kMaxApertureValue,
                                     Tags::kFocalLength, Tags::kSubjectDistance, Tags::kIsoSpeedRatings})
        if (calculated.HasTag(tag) && Vyk::HasPositiveValue(recorded, tag))
        {
            VYKExif_CopyPropertyItem(calculated, tag, Vyk::GetCalibratedTag(tag));
            calculated.RemoveTag(tag);
        }
}

}  // namespace

bool VYKExifPrivateTagGenerator::GeneratePrivateTags()
{
    bool isComplete = true;
    // The step is evaluated before the call, so each one runs whatever the earlier ones returned,
    // and a single failure makes the result false.
    const auto check = [&](bool isDone, const char* text) {
        if (!isDone) Vyk::LogErrorFmt("{}: {}", "VYKExifPrivateTagGenerator::GeneratePrivateTags", text);
        isComplete = isComplete && isDone;
    };
    check(SetRawType(), "Setting the raw type failed.");
    check(SetMosaicTags(), "Describing the mosaic failed.");
    if (hasMakerNote_)
    {
        VYKExifLocal tags;
        tags.SetCameraProfile(exif_.GetCameraProfile());  // the merge would drop it
        check(SetMakerNoteTags(tags), "Private Exif tags generation failed..");
        KeepRecordedValues(exif_, tags);
        check(VYKExif_Copy(&tags, &exif_, true), "Exif merging failed..");
    }
    // Created after the merge, so that it sees the tags from the maker note.
    const auto xmp = Vyk::XmpMeta::CreateFromExifOrEmpty(exif_);
    check(VYKExifProcessor::CreateCommonPrivateTags(body_, *xmp, exif_), "Common tags are incomplete.");
    check(SetMissingWhiteBalanceMode(), "Setting the white balance mode failed.");
    check(SetRawTags(), "Describing the main image failed.");
    SetFileTypeTag(exif_);
    return isComplete;
}

bool VYKExifPrivateTagGenerator::SetMakerNoteTags(VYKExif& destination) const
{
    return VYKMakerNote_SetTags(exif_, body_, destination, std::nullopt);
}

bool VYKExifPrivateTagGenerator::SetRawType()
{
    // A raw type already in the store wins, and the format is then not asked.
    return exif_.HasTag(Tags::kVykRawType) || SetRawFormatType(exif_, GetFormatRawType());
}

/// A camera body gives no white balance without a mode, and editors often remove the maker note.
bool VYKExifPrivateTagGenerator::SetMissingWhiteBalanceMode()
{
    // An unknown body gets no mode, which counts as success; a mode that an earlier step stored is
    // kept.
    if (body_ == UnknownOrUndefined || exif_.HasTag(Tags::kVykWhiteBalanceMode)) return true;
    WBMode mode = GetWBModeFromExifWBOrLightSource(exif_).value_or(WBMode::Auto);
    // Many cameras record no light source, or a standard illuminant, but whether the photographer chose.
    constexpr unsigned int kManual = 1;
    if (mode == WBMode::Auto && exif_.GetTagValueIfPresent<unsigned int>(Tags::kWhiteBalance) == kManual)
        mode = WBMode::ManualTemp;
    return exif_.SetTagValue(Tags::kVykWhiteBalanceMode, static_cast<unsigned int>(mode));
}

std::optional<Vyk::Size> VYKExifPrivateTagGenerator::ReadSize(const VYKPropertyID& width,
                                                              const VYKPropertyID& height) const
{
    int columns = 0;
    int rows = 0;
    // Zero or negative sides count as missing, so that callers can turn to another source.
    if (!exif_.GetTagValueAs(width, &columns) || !exif_.GetTagValueAs(height, &rows) || columns < 1 ||
        rows < 1)
        return std::nullopt;
    return Vyk::Size(columns, rows);
}

bool VYKExifPrivateTagGenerator::SetImageSize(const VYKPropertyID& directory)
{
    // If either side is missing, nothing is recorded and the result is false.
    const auto size = ReadSize(directory + TagNumber::kImageWidth, directory + TagNumber::kImageLength);
    return size && VYKExif_SetImageDimensions(*size, exif_);
}
