#pragma once

#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MakerNoteCodecCommon.h"

/// Nobody knows how to read this maker note. An image may also have none.
class VYKMakerNoteCodec_Nokia : public VYKMakerNoteCodec_Common
{
public:
    using VYKMakerNoteCodec_Common::VYKMakerNoteCodec_Common;

protected:
    bool PrepareMakernoteBinaryBlockBuffer(const Testable*) override { return true; }
    bool EstimateByteOrder() override;
    bool Parse() override;
};

/// Knows what the phones don't tell.
class VYKExifProcessor_Nokia : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

protected:
    bool VykCommonTags_Other() override;
    bool VykCommonTags_LensInfos() override;
    bool VykCommonTags_WhiteBalanceMode() override;

private:
    bool IsKnownPhone() const;
};
