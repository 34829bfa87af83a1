#include "Metadata/MakerNotes/NokiaMakerNote.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

bool VYKMakerNoteCodec_Nokia::EstimateByteOrder()
{
    constexpr std::uint16_t kLittleEndianMark = 0x4949;
    if (!(flags_ & kByteOrderSettled)) byteOrder_ = kLittleEndianMark;
    flags_ |= kByteOrderSettled;
    return true;
}

bool VYKMakerNoteCodec_Nokia::Parse()
{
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
    constexpr VYKPropertyID kFocalLength{0, 34665, 37386};
    if (!IsKnownPhone()) return true;
    const Rational focalLength(260, 10);
    const Rational fNumber(body_ == NokiaLumia1020 ? 22 : 24, 10);
    return SetLensTags({.info = LensInfo{focalLength, focalLength, fNumber, fNumber}}) &&
           (source_.HasTag(kFocalLength) || SetTag(kFocalLength, focalLength));
}

bool VYKExifProcessor_Nokia::VykCommonTags_Other()
{
    constexpr VYKPropertyID kNoiseReduction{9, 45};
    constexpr VYKPropertyID kSharpening{9, 46};
    return !IsKnownPhone() || (SetTag(kSharpening, 0) && SetTag(kNoiseReduction, 0));
}

bool VYKExifProcessor_Nokia::VykCommonTags_WhiteBalanceMode()
{
    constexpr VYKPropertyID kWhiteBalanceMode{9, 19};
    constexpr unsigned int kAuto = 0;
    return !IsKnownPhone() || SetTag(kWhiteBalanceMode, kAuto);
}
