/*
 * Tells what kind of raw image a DNG holds and how its samples are stored. The kind checks build
 * on one another: the file must be a DNG with a raw directory, then the photometric interpretation
 * separates mosaic from linear data, and further tags narrow that down. The precision comes from
 * the white level where there is one, and the check for supported data combines it with the sample
 * format. The functions at the end count mosaic directories straight from the EXIF data.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/DivideUp.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"

#include <algorithm>
#include <array>
#include <bit>

namespace
{

bool HasPhotometric(const VYKExif& exif, const VYKPropertyID& directory, std::uint16_t expected)
{
    std::uint16_t value = 0;
    return exif.GetTagValueAs(directory + TagNumber::kPhotometricInterpretation, &value) && value == expected;
}

bool HasPhotometric(const Vyk::DngPropertyID& dng, std::uint16_t expected)
{
    // The raw directory is tested before it is dereferenced. Callers below rely on this and
    // dereference it freely once a check has succeeded.
    return IsDngImage(dng) && dng.GetRawIFD() && HasPhotometric(dng.GetExif(), *dng.GetRawIFD(), expected);
}

}  // namespace

namespace Vyk
{

bool IsDngImage(const DngPropertyID& dng) { return dng.HasTag(DngTag::DNGVersion); }

bool IsCFADngImage(const DngPropertyID& dng) { return HasPhotometric(dng, Photometric::kMosaic); }

bool IsCFADngXtransImage(const DngPropertyID& dng)
{
    if (!IsCFADngImage(dng)) return false;
    std::array<std::uint16_t, 2> size{};
    if (!dng.GetExif().GetTagValueAs(*dng.GetRawIFD() + TagNumber::kCfaRepeatPatternDim, size))
        LogErrorFmt("{}::{} : Failed to read RepeatPatternDim tag.", VYK_FUNCTION, __LINE__);
    // If the size cannot be read it stays 0 x 0, and the answer is no.
    return size[0] == 6 && size[1] == 6;
}

// Takes in each mosaic that is not 6 x 6, including one whose pattern size could not be read.
bool IsCFADngBayerImage(const DngPropertyID& dng) { return IsCFADngImage(dng) && !IsCFADngXtransImage(dng); }

bool IsCanonDualPixelDngImage(const DngPropertyID& dng)
{
    // A missing tag gives an empty optional, which never equals 2.
    return IsCFADngImage(dng) && IsBodyOfMaker(GetBodyType(&dng.GetExif()), MakerType::Canon) &&
           dng.GetExif().GetTagValueIfPresent<int>(*dng.GetRawIFD() + TagNumber::kSamplesPerPixel) == 2;
}

bool IsLinearDngImage(const DngPropertyID& dng) { return HasPhotometric(dng, Photometric::kLinearRaw); }

bool IsEnhancedDngImage(const DngPropertyID& dng) { return IsLinearDngImage(dng) && dng.IsUsedEnhancedIFD(); }

bool GetDNGWhiteLevel(const DngPropertyID& dng, int& whiteLevel)
{
    Value value = dng.GetTagValue(DngTag::WhiteLevel);
    // There may be one level per channel; the first stands for all of them.
    if (value.Type() == ValueType::ValueArray) value = value.AsValueArray()[0];
    bool isNumber = false;
    const int level = value.AsInt(&isNumber);
    if (isNumber)
        whiteLevel = level;
    else
        LogDebugFmt("{}: Cannot find tag {}", VYK_FUNCTION, ToTagID(DngTag::WhiteLevel));
    return isNumber;
}

bool GetDNGNativePrecision(const DngPropertyID& dng, BodyType body, unsigned int& bits)
{
    const auto fail = [](const char* text) { return FailFmt("{}: {}", "Vyk::GetDNGNativePrecision", text); };
    constexpr int kLargestLevel = 65535;
    constexpr unsigned int kRavlenPrecision = 14;
    constexpr BodyType kRavlen = Ravlen;
    if (!dng.GetRawIFD()) return fail("Raw IFD doesn't exist");
    const auto stored =
        ReadTagValues<std::uint16_t>(dng.GetExif(), *dng.GetRawIFD() + TagNumber::kBitsPerSample);
    if (stored.empty()) return fail("Failed retrieving bits per sample from EXIF");
    bits = stored.front();

    int whiteLevel = 0;
    // Without a white level the stored bits per sample remain the answer. Only a tag that exists
    // but cannot be read is a failure.
    if (!GetDNGWhiteLevel(dng, whiteLevel))
        return !dng.HasTag(DngTag::WhiteLevel) || fail("The white level cannot be read");
    // For this body a nonlinear file with level 65535 gets 14 bits, where the estimate would say
    // 16.
    const bool isScaled = body == kRavlen && whiteLevel == kLargestLevel && !VYKExif_IsLinear(dng.GetExif());
    bits = isScaled ? kRavlenPrecision
                    : EstimateRawPrecisionFromWhiteLevel(static_cast<unsigned int>(whiteLevel));
    return true;
}

bool GetDNGSampleFormat(const DngPropertyID& dng, DNGSampleFormat& format)
{
    const auto fail = [](const char* text) { return FailFmt("{}: {}", "Vyk::GetDNGSampleFormat", text); };
    if (!IsDngImage(dng)) return fail("only supports DNG format");
    if (!dng.GetRawIFD()) return fail("Raw IFD doesn't exist");
    const auto formats =
        ReadTagValues<std::uint16_t>(dng.GetExif(), *dng.GetRawIFD() + TagNumber::kSampleFormat);
    // Looks for the first pair of unequal neighbours, so a missing tag passes here as an empty
    // list.
    if (std::ranges::adjacent_find(formats, std::not_equal_to()) != formats.end())
        return fail("all channels must have the same sample format.");
    // In TIFF a missing tag means 1, unsigned integers; 2 is signed integers and 3 floating point.
    switch (formats.empty() ? 1 : formats.front())
    {
        case 1:
        case 2: format = DNGSampleFormat::Integer; break;
        case 3: format = DNGSampleFormat::Float; break;
        default: format = DNGSampleFormat::Unknown; break;
    }
    return true;
}

bool IsDNGDataFormatSupported(const DngPropertyID& dng, BodyType body)
{
    constexpr unsigned int kByte = 8;
    DNGSampleFormat format = DNGSampleFormat::Unknown;
    unsigned int bits = 0;
    if (!GetDNGSampleFormat(dng, format))
    {
        LogDebugFmt("{}: Failed to get SampleFormat from the DNG file.", VYK_FUNCTION);
        return false;
    }
    if (format != DNGSampleFormat::Integer) return false;
    // This precision follows the white level: samples stored in 16 bits with a white level of 255
    // count as 8 bits and are turned down.
    if (GetDNGNativePrecision(dng, body, bits)) return bits > kByte;
    return FailFmt("{} Failed to get native raw precision", VYK_FUNCTION);
}

}  // namespace Vyk

int EstimateRawPrecisionFromWhiteLevel(unsigned int whiteLevel)
{
    // Rounds the bit width up to an even number: 4095 and 4096 both give 12, while 4097 needs 13
    // and gives 14. Zero is handled apart because subtracting 1 would wrap around to 32 bits.
    return whiteLevel == 0 ? 0 : Vyk::DivideUp(std::bit_width(whiteLevel - 1), 2) * 2;
}

int CountRawFrames(const VYKExif& exif)
{
    int count = HasPhotometric(exif, Vyk::kMainDirectory, Photometric::kMosaic) ? 1 : 0;
    // A file may claim more directories than it has.
    for (std::uint32_t i = 0;
         i < exif.GetTagValuesCount(Tags::kSubIfds) && exif.HasTag(Tags::kSubIfds + static_cast<int>(i)); ++i)
        if (HasPhotometric(exif, Tags::kSubIfds + static_cast<int>(i), Photometric::kMosaic)) ++count;
    return count;
}

bool IsRavlenDngImage(const VYKExif& exif, BodyType body)
{
    const int count = CountRawFrames(exif);
    // The body alone does not decide: a file with two or three mosaic directories is refused.
    return (body == UnidentifiedRavlen || body == Ravlen) && (count == 1 || count == 4 || count == 5);
}
