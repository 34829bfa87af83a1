/*
 * Recognises the maker note by its signature and header, names some of its tags, and derives lens
 * ranges and white balance from standard EXIF tags. The codec only locates and labels the data;
 * the processor sets the common tags.
 */
#include "Metadata/MakerNotes/AppleMakerNote.h"

#include <Vyk/Metadata/Exif/TagNames.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/WhiteBalanceMode.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/MakerNotes/PhoneCameras.h"

#include <algorithm>

const TagName* VYKMakerNoteCodec_Apple::GetInterpretationTable(const void*, std::size_t) const
{
    static constexpr TagName kNames[] = {
        {3, "RunTime"},
        {8, "AccelerationVector"},
        {10, "HDRImageType"},
        {11, "BurstUUID"},
        {17, "ContentIdentifier"},
        {21, "ImageUniqueID"},
        {},
    };
    return kNames;
}

std::optional<MakerNoteHeader> VYKMakerNoteCodec_Apple::FindHeader(std::span<const std::uint8_t> note) const
{
    constexpr std::size_t kByteOrderPosition = 12;  // behind the version
    constexpr std::uint32_t kHeaderSize = 14;
    // The length is tested first, because the comparison and the read of the byte order need these
    // bytes.
    if (note.size() < kHeaderSize ||
        !std::ranges::equal(Vyk::kAppleMakerNoteSignature, note.first(Vyk::kAppleMakerNoteSignature.size())))
        return std::nullopt;
    // Both TIFF marks, II and MM, repeat one byte, so the order in which they are read does not
    // matter.
    return MakerNoteHeader{kHeaderSize, ReadWithByteOrder<std::uint16_t>(&note[kByteOrderPosition], true), 0};
}

bool VYKExifProcessor_Apple::ProcessTags()
{
    // Relies on the order of the body types: those before this one succeed without setting a tag.
    return body_ < AppleIPhoneSE || VYKExifProcessor_Common::ProcessTags();
}

bool VYKExifProcessor_Apple::VykCommonTags_LensInfos()
{
    const std::optional<LensInfo> lens = ReadLensSpecification();
    return lens && SetLensTags({.info = lens});
}

bool VYKExifProcessor_Apple::VykCommonTags_WhiteBalanceMode()
{
    constexpr int kAuto = 0;
    const auto whiteBalance = source_.GetTagValueIfPresent<int>(Tags::kWhiteBalance);
    if (!whiteBalance || source_.GetTagType(Tags::kWhiteBalance) != kPropertyTypeShort) return false;
    const WBMode mode = *whiteBalance == kAuto ? WBMode::Auto : WBMode::Custom;
    return SetTag(Tags::kVykWhiteBalanceMode, static_cast<unsigned int>(mode));
}
