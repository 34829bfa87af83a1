/*
 * Corrects focal lengths and the scene type of certain GoPro cameras from single bytes of the
 * maker note. The codec accepts any note and hands over the buffer unparsed, so the processor
 * reads the raw bytes by position. A note that can't be understood is logged and leaves the
 * recorded focal length in force.
 */
#include "Metadata/MakerNotes/GoProMakerNote.h"

#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/Tiff/TiffValues.h"

using Vyk::kMakerNoteDirectory;

bool VYKMakerNoteCodec_GoPro::ReadAndCheckHeader()
{
    SetMakerNoteBufferSource(bufferStart_, bufferSize_,
                             kByteOrderSettled | kAdjustmentSettled | kParsesNothing, kTiffLittleEndian, 0);
    return true;
}

std::optional<int> VYKExifProcessor_GoPro::GetEquivalentFocalLength() const
{
    // The furthest byte read below is at position 6, so seven bytes are enough for every mode.
    constexpr std::uint32_t kSmallestSize = 7;
    constexpr const char* kFunction = "VYKExifProcessor_GoPro::GetFovType";
    const std::vector<signed char> note = source_.GetRawTagValue(kMakerNoteDirectory);
    if (note.size() < kSmallestSize)
    {
        Vyk::LogInfoFmt("{}: MakerNote is too small ({} bytes).", kFunction, note.size());
        return std::nullopt;
    }
    std::size_t flagPosition = 0;
    switch (note[0])
    {
        case 8:
        case 9:
        case 12:
        case 13: flagPosition = 3; break;
        case 10: flagPosition = 6; break;
        default: Vyk::LogInfoFmt("{}: Unknown mode in the image MakerNote.", kFunction); return std::nullopt;
    }
    // Only bits 1 and 2 count: a byte of 5 leaves 4, which means 33 mm.
    switch (note[flagPosition] & 6)
    {
        case 0: return 15;
        case 2: return 20;
        case 4: return 33;
        default: Vyk::LogInfoFmt("{}: Unexpected flag combination.", kFunction); return std::nullopt;
    }
}

bool VYKExifProcessor_GoPro::VykCommonTags_Focus()
{
    constexpr float kFocalLengthPer35mm = 5.7F / 36.0F;
    if (body_ != GoProHero4Black && body_ != GoProHero4Silver) return true;
    auto equivalent = source_.GetTagValueIfPresent<int>(Tags::kFocalLengthIn35mmFilm);
    if (!equivalent) return true;
    if (const std::optional<int> corrected = GetEquivalentFocalLength())
    {
        equivalent = corrected;
        if (!SetTag(Tags::kFocalLengthIn35mmFilm, *equivalent)) return false;
    }
    // The actual focal length follows from the equivalent one, cut to hundredths: 20 mm gives
    // 316/100. This also happens when the note gave no correction.
    const auto hundredths = static_cast<unsigned int>(*equivalent * kFocalLengthPer35mm * 100);
    return SetTag(Tags::kFocalLength, Vyk::Rational_T<unsigned int>(hundredths, 100));
}

bool VYKExifProcessor_GoPro::VykCommonTags_Other()
{
    if (body_ != GoProHero4Black) return true;
    const auto scene = ReadNumberInTag<std::uint8_t>(source_, kMakerNoteDirectory, 3);
    return !scene || SetTag(Tags::kSceneCaptureType, int{*scene});
}
