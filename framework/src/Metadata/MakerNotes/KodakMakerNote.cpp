/*
 * Lets a Kodak maker note be handled as a directory, provided that its bytes begin like one;
 * otherwise no header is returned. The name table and the list of nested directories share one
 * constant for the camera settings, so they must change together.
 */
#include "Metadata/MakerNotes/KodakMakerNote.h"

#include <Vyk/Metadata/Exif/TagNames.h>

#include "Metadata/MakerNotes/MakerNoteTags.h"

namespace
{

constexpr int kCameraSettings = 65280;

}  // namespace

const TagName* VYKMakerNoteCodec_Kodak::GetInterpretationTable(const void*, std::size_t) const
{
    static constexpr TagName kSettings[] = {{65030, "FocusingDistance"}, {}};
    static constexpr TagName kNames[] = {{kCameraSettings, "CameraSettings", kSettings}, {}};
    return kNames;
}

std::optional<MakerNoteHeader> VYKMakerNoteCodec_Kodak::FindHeader(std::span<const std::uint8_t> note) const
{
    return BeginsWithDirectory(note) ? std::optional(MakerNoteHeader()) : std::nullopt;
}

std::span<const int> VYKMakerNoteCodec_Kodak::GetDirectories() const
{
    static constexpr int kDirectories[] = {kCameraSettings};
    return kDirectories;
}
