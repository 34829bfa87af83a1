/*
 * Declares the codec and the processor for the framework's own maker notes; the codec handles the
 * header in both directions, while the processor derives common tags from the decoded ones.
 */
#pragma once

#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MakerNoteCodecCommon.h"

/// The framework writes such maker notes too, so they are made anew from their tags.
class VYKMakerNoteCodec_Vyk : public VYKMakerNoteCodec_Common
{
public:
    using VYKMakerNoteCodec_Common::VYKMakerNoteCodec_Common;

    bool CanEncode() const override { return true; }
    // Only a maker note that was decoded has tags from which it can be made anew.
    bool MustBeReencoded() const override { return IsDecoded(); }
    bool GetHeader(VYKStream& stream) const override;
    const TagName* GetInterpretationTable(const void*, std::size_t) const override;

protected:
    bool ReadAndCheckHeader() override;
    bool PreEncode() override;
};

class VYKExifProcessor_Vyk : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

protected:
    bool VykCommonTags_Other() override;

private:
    bool SetGains();
    bool RestoreYResolution();
};
