/*
 * Settles the byte order without looking at the maker note, and supplies fixed lens data and
 * neutral settings for two phones. For other bodies the processor's methods succeed without
 * writing anything.
 */
#include "Metadata/MakerNotes/NokiaMakerNote.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Metadata/Exif/CalibratedTags.h"
#include "Metadata/Tiff/TiffValues.h"

// Keeps an order that was settled before; otherwise it takes little endian.
bool VYKMakerNoteCodec_Nokia::EstimateByteOrder()
{
    if (!(flags_ & kByteOrderSettled)) byteOrder_ = kTiffLittleEndian;
    flags_ |= kByteOrderSettled;
    return true;
}

bool VYKMakerNoteCodec_Nokia::Parse()
{
    // Set before the common Parse runs, so that it can see the flag.
    flags_ |= kParsesNothing;
    return VYKMakerNoteCodec_Common::Parse();
}

bool VYKExifProcessor_Nokia::IsKnownPhone() const
{
    return body_ == NokiaLumia1020 || body_ == NokiaLumia1520;
}

bool VYKExifProcessor_Nokia::VykCommonTags_LensInfos()
{
    using Rational = Vyk::Rational_T<unsigned int>;
    if (!IsKnownPhone()) return true;
    const Rational focalLength(260, 10);
    const Rational fNumber(body_ == NokiaLumia1020 ? 22 : 24, 10);
    // The recorded focal length has priority; 26 mm is written only if the source has none.
    return SetLensTags({.info = LensInfo{focalLength, focalLength, fNumber, fNumber}}) &&
           (source_.HasTag(Tags::kFocalLength) ||
            Vyk::SetCalibratedTag(destination_, Tags::kFocalLength, focalLength));
}

bool VYKExifProcessor_Nokia::VykCommonTags_Other()
{
    return !IsKnownPhone() || (SetTag(Tags::kVykSharpening, 0) && SetTag(Tags::kVykNoiseReduction, 0));
}

bool VYKExifProcessor_Nokia::VykCommonTags_WhiteBalanceMode()
{
    constexpr unsigned int kAuto = 0;
    return !IsKnownPhone() || SetTag(Tags::kVykWhiteBalanceMode, kAuto);
}
