/*
 * Reads Panasonic's maker note and the tags of its raw files, and turns them into the common tags.
 * The codec recognises the header and, after decoding, unpacks the data dump into tags of their
 * own. The processor holds one set of raw tags, given by the caller or read from the source, and
 * its steps combine them with maker note tags, mostly treating a missing tag as nothing to do.
 * Lens ranges come from the tables first and from parsing the name second.
 */
#include "Metadata/MakerNotes/PanasonicMakerNote.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/BlackLevels.h>
#include <Vyk/Metadata/MakerNotes/LensNameParser.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Foundation/Log/FileLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/LensTables.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/MakerNotes/MultiExposureData.h"
#include "Metadata/MakerNotes/PanasonicLenses.h"

#include <algorithm>
#include <cstring>
#include <string_view>

using namespace std::string_view_literals;
using Vyk::kMakerNoteDirectory;

namespace
{

// These numbers are written to the white balance tag as they are, so changing one changes the
// stored metadata. They are not the camera's codes.
enum WhiteBalanceMode : unsigned int
{
    kAuto = 0,
    kDaylight = 1,
    kCloudy = 2,
    kTungsten = 3,
    kFlash = 5,
    kShade = 6,
    kManualTemperature = 7,
    kCustom = 8,
    kAutoCool = 21,
    kUnknown = 100,
};

// Several camera codes share a mode: 1 and 20 both give kAuto, 13 and 16 to 18 give
// kManualTemperature. An unlisted code such as 9 gives kUnknown, not an error.
WhiteBalanceMode GetWhiteBalanceMode(unsigned int code)
{
    switch (code)
    {
        case 1:
        case 20: return kAuto;
        case 2: return kDaylight;
        case 3: return kCloudy;
        case 4: return kTungsten;
        case 8: return kFlash;
        case 12: return kShade;
        case 13:
        case 16:
        case 17:
        case 18: return kManualTemperature;
        case 5:
        case 11:
        case 14:
        case 15: return kCustom;
        case 19: return kAutoCool;
        default: return kUnknown;
    }
}

// All or nothing: one missing tag empties the whole result, so callers never see a half-filled
// array. The numbers come in the order of the tags given, which need not be ascending and may
// repeat.
template <class Number, std::size_t N>
std::optional<std::array<Number, N>> ReadNumbers(const VYKExif& exif, const int (&tags)[N])
{
    std::array<Number, N> numbers{};
    for (std::size_t i = 0; i < N; ++i)
        if (!exif.GetTagValueAs(Vyk::kMainDirectory + tags[i], &numbers[i])) return std::nullopt;
    return numbers;
}

}  // namespace

std::optional<MakerNoteHeader> VYKMakerNoteCodec_Panasonic::FindHeader(
    std::span<const std::uint8_t> note) const
{
    // The sv suffix keeps the three NULs in the length, which makes 12 bytes. A plain literal
    // would end at the first NUL and give a header of 9.
    constexpr std::string_view kSignature = "Panasonic\0\0\0"sv;
    const std::string_view bytes(reinterpret_cast<const char*>(note.data()), note.size());
    if (!bytes.starts_with(kSignature)) return std::nullopt;
    return MakerNoteHeader{static_cast<std::uint32_t>(kSignature.size())};
}

std::optional<std::string> VYKMakerNoteCodec_Panasonic::GetSerialNumber() const
{
    const std::vector<signed char> bytes = exif_.GetRawTagValue(Tags::Panasonic::kSerialNumber);
    if (bytes.empty()) return std::nullopt;
    // Stops at the first NUL, or takes all bytes if there is none. A value that starts with a NUL
    // gives an empty string, not an empty optional.
    return std::string(bytes.begin(), std::ranges::find(bytes, '\0'));
}

bool VYKMakerNoteCodec_Panasonic::PostDecode(const Testable* cancel)
{
    // The dump is unpacked before the base does its own work, and a failure here keeps the base
    // step from running.
    if (!ParseDataDump())
        return Vyk::FailFmt("{}::{}: Failed to parse DataDump tag.",
                            "VYKMakerNoteCodec_Panasonic::PostDecode", __LINE__);
    return VYKMakerNoteCodec_Movable::PostDecode(cancel);
}

/// The dump holds sections with a name of two letters, and these hold pairs of a tag and a number.
bool VYKMakerNoteCodec_Panasonic::ParseDataDump()
{
    constexpr std::size_t kFirstSection = 14;
    constexpr std::size_t kSectionHeaderSize = 6;  ///< a mark, the name and the size of the section
    // The bytes are held in a local vector, so adding tags to exif_ in the loop below can't
    // disturb them.
    const std::vector<signed char> dump = exif_.GetRawTagValue(Tags::Panasonic::kDataDump);
    // Does no bounds check; each use below has to make sure that two bytes are left at the
    // position.
    const auto read = [&](std::size_t position) {
        return ReadWithByteOrder<std::uint16_t>(&dump[position], true);
    };
    // The size is tested first, as the view of two bytes and the read at 8 rely on it. A missing
    // or different dump counts as success.
    if (dump.size() < kFirstSection ||
        !std::string_view(reinterpret_cast<const char*>(dump.data()), 2).starts_with("DV"))
        return true;

    // Each section must start with this same word; the first one that doesn't ends the loop.
    const std::uint16_t mark = read(8);
    std::size_t position = kFirstSection;
    while (position + kSectionHeaderSize <= dump.size() && read(position) == mark)
    {
        const VYKPropertyID section = Tags::Panasonic::kDataDump + read(position + 2);
        // The size counts from the start of the section, header included. A section at 14 with
        // size 14 ends at 28 and holds two pairs, at 20 and 24.
        const std::size_t end = position + read(position + 4);
        // A size below 6 would leave the position at or before the header's end, and 0 would
        // repeat the same section for ever. An end beyond the dump would read outside it. Tags
        // added so far stay.
        if (end < position + kSectionHeaderSize || end > dump.size()) break;
        for (position += kSectionHeaderSize; position + 4 <= end; position += 4)
        {
            const VYKPropertyItem* item = nullptr;
            const std::uint16_t number = read(position + 2);
            // The tag's ID is the sum of the dump's ID, the section name read as a number, and the
            // tag in the pair.
            if (!VYKExif_AddNewPropertyItem(&exif_, section + read(position), kPropertyTypeShort, 1, &item))
                return false;
            // Copies bytes because the value is raw storage with no promise of alignment. One
            // short is exactly the two bytes asked for above.
            std::memcpy(item->value, &number, sizeof(number));
        }
        // Skips a remainder of fewer than 4 bytes that can't hold a pair.
        position = end;
    }
    return true;
}

std::optional<std::uint16_t> GetPanasonicRawFormat(const VYKExif& exif)
{
    return exif.GetTagValueIfPresent<std::uint16_t>(Tags::kRw2RawFormat);
}

bool IsPanasonicUncompressedRaw(const VYKExif& exif, BodyType body)
{
    const std::optional<std::uint16_t> format = GetPanasonicRawFormat(exif);
    // The comparison relies on the order of the BodyType values, and the maker test shuts out
    // other makers' bodies with higher values. A missing format equals neither number, so the
    // result is then false.
    return body >= PanasonicG9 && IsBodyOfMaker(body, MakerType::Panasonic) && (format == 5 || format == 7);
}

// Each group is read on its own, so a file without borders can still give black levels.
PanasonicRawTags ReadPanasonicRawTags(const VYKExif& exif)
{
    PanasonicRawTags tags;
    tags.sensorSize = ReadNumbers<std::uint32_t>(exif, {2, 3});
    // Tags 5 and 4 are x and y of the first corner, 7 and 6 those of the second. The swapped order
    // turns the file's top-left order into points.
    if (const auto borders = ReadNumbers<std::uint16_t>(exif, {5, 4, 7, 6}))
        tags.sensorBorders =
            Vyk::Rect::FromPoints({(*borders)[0], (*borders)[1]}, {(*borders)[2], (*borders)[3]});
    tags.iso = exif.GetTagValueIfPresent<std::uint16_t>(Tags::kRw2Iso);
    // Red, green, blue, green: tag 29 is read twice because one number serves both greens.
    tags.blackLevels = ReadNumbers<std::uint16_t>(exif, {28, 29, 30, 29});
    tags.whiteBalanceLevels = ReadNumbers<std::uint16_t>(exif, {36, 37, 38});
    tags.rawFormat = GetPanasonicRawFormat(exif);
    return tags;
}

// Tags from the caller replace those of the source as a whole; fields that the caller left empty
// are not filled in from the source.
VYKExifProcessor_Panasonic::VYKExifProcessor_Panasonic(BodyType body, const VYKExif& source,
                                                       VYKExif& destination,
                                                       const std::optional<PanasonicRawTags>& rawTags)
    : VYKExifProcessor_Common(body, source, destination),
      rawTags_(rawTags ? *rawTags : ReadPanasonicRawTags(source))
{
}

bool VYKExifProcessor_Panasonic::VykCommonTags_WhiteBalanceMode()
{
    const auto code = source_.GetTagValueIfPresent<std::uint16_t>(Tags::Panasonic::kWhiteBalance);
    if (code)
        return SetTag(Tags::kVykWhiteBalanceMode, static_cast<unsigned int>(GetWhiteBalanceMode(*code)));
    return Vyk::NoteFmt("{}::{} : Failed to find MakerNote white balance tag.",
                        "VYKExifProcessor_Panasonic::VykCommonTags_WhiteBalanceMode", __LINE__);
}

// Tries three places in turn: the three levels of the raw tags, then tags 17 and 18, which lack a
// green and get 256 for it, and last the maker note, where a missing level counts as 0.
bool VYKExifProcessor_Panasonic::VykCommonTags_WhiteBalanceScales()
{
    constexpr float kGreenOfFirstCameras = 256;
    if (const auto& levels = rawTags_.whiteBalanceLevels)
        return SetWhiteBalanceScales((*levels)[0], (*levels)[1], (*levels)[2]);
    if (const auto levels = ReadNumbers<std::uint16_t>(source_, {17, 18}))
        return SetWhiteBalanceScales((*levels)[0], kGreenOfFirstCameras, (*levels)[1]);
    const auto read = [&](int tag) {
        return source_.GetTagValueIfPresent<float>(kMakerNoteDirectory + tag).value_or(0);
    };
    return SetWhiteBalanceScales(read(32772), read(32773), read(32774));
}

bool VYKExifProcessor_Panasonic::VykCommonTags_LensInfos()
{
    const std::string name = GetSanitizedLensName(source_.GetRawTagValue(Tags::Panasonic::kLensName));
    return SetLensTags({ReadLensId(), name, FindLensInfoByName(name)});
}

// The first model word is split with its low byte first: 0x1234 passes on 0x34, then 0x12. The
// make has to fit in one byte, otherwise the ID stays empty.
std::string VYKExifProcessor_Panasonic::ReadLensId() const
{
    const auto make = ReadWords(Tags::Panasonic::kLensMake);
    const auto model = ReadWords(Tags::Panasonic::kLensModel);
    if (make.empty() || model.empty() || make[0] > UINT8_MAX) return {};
    return FormatFourThirdsLensId(static_cast<std::uint8_t>(make[0]), static_cast<std::uint8_t>(model[0]),
                                  static_cast<std::uint8_t>(model[0] >> 8));
}

std::optional<LensInfo> VYKExifProcessor_Panasonic::FindLensInfoByName(const std::string& name) const
{
    constexpr const char* kFunction = "VYKExifProcessor_Panasonic::FindLensInfoByName";
    // The tables come before the parser because their ranges must win over those in the name, as
    // with a lens on a converter. An empty name means that only the body can tell the lens.
    if (const auto lens = name.empty() ? FindPanasonicFixedLens(body_) : FindPanasonicLens(name)) return lens;
    if (name.empty() || name == "NO-LENS") return std::nullopt;
    // Some names put the aperture first, as in "1:5-6,3 / 100-400". The first format that parses
    // decides.
    for (const auto format : {Vyk::LensNameFormat::FocalThenAperture, Vyk::LensNameFormat::ApertureThenFocal})
        if (const auto lens = Vyk::LensNameParser().Parse(format, name))
        {
            Vyk::LogDebugFmt(
                "{}: the lens name was parsed. Lens name: {}, fmin: {}, fmax: {}, amin: {}, amax: {}",
                kFunction, name, (*lens)[0], (*lens)[1], (*lens)[2], (*lens)[3]);
            return lens;
        }
    Vyk::LogInfoFmt("{}: the lens name failed to be parsed: {}", kFunction, name);
    return std::nullopt;
}

/// Only Leica's cameras with autofocus record a distance. Panasonic's own count the steps of the motor, which
/// mean another one in each lens.
bool VYKExifProcessor_Panasonic::VykCommonTags_Focus()
{
    constexpr unsigned int kMillimetres = 1000;
    constexpr std::uint16_t kInfinity = 0xFFFF;
    const std::vector<std::uint16_t> focus = ReadWords(Tags::Panasonic::kFocusInfo);
    // 0 and 0xFFFF give no distance, and the step succeeds without a tag. Otherwise 1500 is stored
    // as 1500/1000, or 1.5 m.
    return focus.empty() || focus[0] == 0 || focus[0] == kInfinity ||
           SetFocusingDistanceTag(destination_, {unsigned{focus[0]}, kMillimetres});
}

bool VYKExifProcessor_Panasonic::VykCommonTags_Other()
{
    // The array runs every step, in this order, before the results are counted. Joining the calls
    // with && would let one failure suppress the tags of the later steps.
    const bool steps[] = {SetIsoUnlessInExif(ReadIso()),        VykCommonTags_Other_Sharpen(),
                          VykCommonTags_Other_NoiseReduction(), SetMultiExposure(),
                          VykCommonTags_Other_BlackLevels(),    VykCommonTags_Other_CropMargins()};
    return std::ranges::count(steps, false) == 0;
}

std::optional<unsigned int> VYKExifProcessor_Panasonic::ReadIso() const
{
    // Where it does not apply, the tag holds 0 or a small negative number.
    const auto iso = ReadNumberInTag<std::int32_t>(source_, Tags::Panasonic::kIso, 0).value_or(0);
    // The number is read as signed so that the negative ones fail this test instead of turning
    // into huge speeds. The raw tags' speed then steps in, and may be missing too.
    if (iso > 0) return static_cast<unsigned int>(iso);
    return rawTags_.iso;
}

bool VYKExifProcessor_Panasonic::VykCommonTags_Other_Sharpen()
{
    return SetSharpening(ReadNumberInTag<std::int16_t>(source_, Tags::Panasonic::kSharpness, 0));
}

bool VYKExifProcessor_Panasonic::VykCommonTags_Other_NoiseReduction()
{
    const auto code = ReadNumberInTag<std::int16_t>(source_, Tags::Panasonic::kNoiseReduction, 0);
    if (!code) return true;
    // The first cameras write 1 and 3 for the steps below the standard, the later ones negative numbers.
    const bool isLow = *code < 0 || *code == 1 || *code == 3;
    // 0 is Standard, -2 and 1 are Low, and 2 or 5 are High. The tag must be read as signed for
    // this to work.
    return SetNoiseReduction(*code == 0 ? NoiseReduction::Standard
                             : isLow    ? NoiseReduction::Low
                                        : NoiseReduction::High);
}

bool VYKExifProcessor_Panasonic::SetMultiExposure()
{
    constexpr int kOn = 2;
    const auto multiple = source_.GetTagValueIfPresent<int>(Tags::Panasonic::kMultiExposure);
    const auto hdr = source_.GetTagValueIfPresent<int>(Tags::Panasonic::kHdr);
    std::optional<MultiExposureData::Type> type;
    // Multiple exposure wins when both are on. With an empty optional the comparison is false, so
    // a missing tag counts as off here.
    if (multiple == kOn)
        type = MultiExposureData::kUnknown;
    else if (hdr.value_or(0) != 0)
        type = MultiExposureData::kHdr;
    // Nothing is written if both tags are missing. If either is there but off, the record is still
    // set, with an empty type.
    return (!multiple && !hdr) || SetVYKPrivateTag_MultiExposure({EMakerNoteCodecsID::Panasonic, type});
}

bool VYKExifProcessor_Panasonic::VykCommonTags_Other_BlackLevels()
{
    if (!rawTags_.blackLevels) return true;
    // Format 4 tells too little. In format 6 the samples are too high, which DNG converters mend.
    const bool isTooLow =
        rawTags_.rawFormat == 4 || (rawTags_.rawFormat == 6 && !Vyk::IsDngImage(Vyk::DngPropertyID(source_)));
    // A level of 128 in format 4 becomes 143. The sums are made in int, so they can't wrap at 16
    // bits. Without a known format nothing is added.
    const int missing = isTooLow ? 15 : 0;
    const auto& [red, green1, blue, green2] = *rawTags_.blackLevels;
    return BlackLevels(red + missing, green1 + missing, blue + missing, green2 + missing)
        .SaveToPrivateTag(destination_);
}

bool VYKExifProcessor_Panasonic::VykCommonTags_Other_CropMargins()
{
    if (!rawTags_.sensorSize || !rawTags_.sensorBorders) return true;
    // The rectangle was made from two corners, of which the second lies outside of the image.
    const Vyk::Rect& borders = *rawTags_.sensorBorders;
    const auto [width, height] = *rawTags_.sensorSize;
    // Widened first, as an unsigned width minus a larger edge would wrap: 4600 - 4616 has to give
    // -16 for the test below. A width of 4624 with the edge at 4616 leaves a margin of 8.
    const int right = static_cast<int>(std::int64_t{width} - borders.GetRight());
    const int bottom = static_cast<int>(std::int64_t{height} - borders.GetBottom());
    if (std::min({borders.GetX(), borders.GetY(), right, bottom}) < 0)
        return Vyk::FailFmt("{}: the image borders don't fit the sensor.",
                            "VYKExifProcessor_Panasonic::VykCommonTags_Other_CropMargins");
    Vyk::ValueArray margins;
    // The tag's order is top, left, bottom, right.
    for (const int margin : {borders.GetY(), borders.GetX(), bottom, right})
        margins.Append(margin);
    return SetTag(Tags::kVykCropMargins, margins);
}
