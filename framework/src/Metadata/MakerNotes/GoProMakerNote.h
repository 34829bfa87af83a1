#pragma once

#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MakerNoteCodecCommon.h"

/// The maker note is a record without a directory, so it stays as it is.
class VYKMakerNoteCodec_GoPro : public VYKMakerNoteCodec_Common
{
public:
    using VYKMakerNoteCodec_Common::VYKMakerNoteCodec_Common;

protected:
    bool ReadAndCheckHeader() override;
};

/// Corrects the focal lengths: some cameras record the same one for every field of view.
class VYKExifProcessor_GoPro : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

protected:
    bool VykCommonTags_Focus() override;
    bool VykCommonTags_Other() override;

private:
    /// Of 35 mm film, for the field of view that the maker note tells.
    std::optional<int> GetEquivalentFocalLength() const;
};
