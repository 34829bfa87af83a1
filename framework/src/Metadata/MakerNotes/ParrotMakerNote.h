/*
 * Pairs Nokia's codec, with its byte order estimate switched off, with a processor that sets lens
 * tags.
 */
#pragma once

#include "Metadata/MakerNotes/NokiaMakerNote.h"

/// The drones write no maker note.
class VYKMakerNoteCodec_Parrot : public VYKMakerNoteCodec_Nokia
{
public:
    using VYKMakerNoteCodec_Nokia::VYKMakerNoteCodec_Nokia;

protected:
    // Reports success without looking at any bytes.
    bool EstimateByteOrder() override { return true; }
};

class VYKExifProcessor_Parrot : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

protected:
    bool VykCommonTags_LensInfos() override;
};
