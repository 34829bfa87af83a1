/*
 * Locates, decodes and completes the maker note, and cleans it before an image is saved.
 * PrepareMakernoteBinaryBlockBuffer chooses where the data comes from, and
 * EstimateAdjustmentOffset finds out how far the offsets of its values are shifted. PostDecode
 * turns elements of arrays into tags of their own, and UpdateExifTags fills gaps in standard EXIF
 * from the same arrays. All of them work on the shared exif_, while the save methods change the
 * copy that they are given.
 */
#include "Metadata/MakerNotes/CanonMakerNote.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/PhotoValues.h>
#include <Vyk/Metadata/Exif/TagSetters.h>
#include <Vyk/Metadata/Exif/TypedValues.h>
#include <Vyk/Metadata/Model/TagValue.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>
#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"
#include "Metadata/Loaders/CiffHeap.h"
#include "Metadata/MakerNotes/CanonTagNames.h"
#include "Metadata/MakerNotes/CanonTags.h"
#include "Metadata/MakerNotes/PrivateDataHeader.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include <fmt/format.h>

using Vyk::kExifDirectory;
using Vyk::kMakerNoteDirectory;

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

constexpr unsigned int kFineDenominator = 65536;
// Exposure values are stored in steps of 1/32, so 128 stands for 4, which is f/4 as an aperture.
constexpr float kApexUnit = 32;

/// Arrays of which only some elements mean something by themselves.
struct ElementRow
{
    int tag;
    int element;
};

constexpr ElementRow kElements[] = {
    {18, 2},     {18, 3},     {18, 4},     {18, 5},     {18, 22},    {16385, 25}, {16385, 26},
    {16385, 27}, {16385, 28}, {16385, 29}, {16385, 34}, {16385, 35}, {16385, 36}, {16385, 37},
    {16385, 38}, {16385, 63}, {16385, 64}, {16385, 65}, {16385, 66}, {16385, 67},
};
// Arrays of which each element becomes a tag, up to the limit in ListElements.
constexpr int kArrays[] = {1, 2, 4, 147, 160, 164, 169, 224};

/// The elements of an array that become tags of their own.
std::vector<std::uint32_t> ListElements(int tag, std::uint32_t count)
{
    // Keeps a damaged count from producing a flood of tags.
    constexpr std::uint32_t kLongestArray = 4096;
    std::vector<std::uint32_t> elements;
    if (std::ranges::find(kArrays, tag) != std::end(kArrays))
        for (std::uint32_t i = 0; i < std::min(count, kLongestArray); ++i)
            elements.push_back(i);
    // No tag is in both tables, so no element is listed twice.
    for (const ElementRow& row : kElements)
        if (row.tag == tag && static_cast<std::uint32_t>(row.element) < count)
            elements.push_back(static_cast<std::uint32_t>(row.element));
    return elements;
}

Vyk::Rational_T<int> ToSignedRational(float value)
{
    constexpr int kDenominator = 65536;
    return {static_cast<int>(value * kDenominator), kDenominator};
}

/// Short times as people write them. 0 for one that is too short for a number.
Rational ToExposureTime(float apex)
{
    // Keeps the divisor within the range of an unsigned int, as converting a larger float would be
    // undefined.
    constexpr float kLargestDivisor = 1 << 30;
    const float seconds = APEX2Time(apex);
    // Times above a second keep their fraction. Shorter ones become one over a whole number: an
    // apex value of 7 gives 1/128.
    if (seconds > 1) return {seconds, kFineDenominator};
    return seconds < 1 / kLargestDivisor ? Rational()
                                         : Rational(1U, static_cast<unsigned int>(1 / seconds + 0.5F));
}

void RemoveTags(VYKExif& exif, std::initializer_list<int> tags)
{
    for (const int tag : tags)
        exif.RemoveTag(kMakerNoteDirectory + tag);
}

/// Whether most values lie outside of the maker note when they count from its place, and more of them inside
/// when the first one follows the table.
bool HasMoved(std::vector<TiffField> values, std::int64_t place, std::int64_t noteSize)
{
    // Taken before entries are erased, since the size of the table depends on all of them.
    const std::int64_t tableEnd = CalculateTiffTableSize(static_cast<std::uint16_t>(values.size()));
    // Unused entries have no offset.
    std::erase_if(values, [](const TiffField& value) {
        return GetValueSize(value) <= kInlineSize || value.valueOrOffset == 0;
    });
    if (values.empty()) return false;
    // Counts the values that would lie wholly between the end of the table and the end of the
    // maker note if offsets counted from the given origin.
    const auto countInside = [&](std::int64_t origin) {
        return std::ranges::count_if(values, [&](const TiffField& value) {
            const std::int64_t position = value.valueOrOffset - origin;
            return position >= tableEnd &&
                   position + static_cast<std::int64_t>(GetValueSize(value)) <= noteSize;
        });
    };
    // Assumes that the value with the smallest offset directly follows the table. If that offset
    // is 1000 and the table ends at 200, the origin is 800.
    const std::int64_t first = std::ranges::min(values, {}, &TiffField::valueOrOffset).valueOrOffset;
    const auto found = countInside(place);
    // Of ten values, four inside mean that the note may have moved, five that it has not. The
    // other origin must also explain more values than the recorded place does.
    return 2 * found < std::ssize(values) && countInside(first - tableEnd) > found;
}

}  // namespace

bool VYKMakerNoteCodec_Canon::MustBeReencoded() const
{
    const RawType type = GetRawFormatType(exif_);
    return type == kRawCanonCR3 || type == kRawCanonCRAW;
}

const TagName* VYKMakerNoteCodec_Canon::GetInterpretationTable(const void*, std::size_t) const
{
    return kCanonTagNames;
}

bool VYKMakerNoteCodec_Canon::PrepareMakernoteBinaryBlockBuffer(const Testable* cancel)
{
    constexpr std::uint32_t kHasTagsAlready = kByteOrderSettled | kAdjustmentSettled | kParsesNothing;
    // The oldest raw files have the tags, but no maker note.
    if (IsDecoded() && !FindTagBytes(exif_, kMakerNoteDirectory))
    {
        SetMakerNoteBufferSource(nullptr, 0, kHasTagsAlready, kTiffLittleEndian, 0);
        return true;
    }
    const VYKPropertyItem* data = FindTagBytes(exif_, Vyk::kDNGPrivateDataID);
    if (!data) return VYKMakerNoteCodec_Common::PrepareMakernoteBinaryBlockBuffer(cancel);
    VYKStreamBuffer stream(data->value, data->size);
    PrivateDataHeader header;
    if (!header.Read(stream))
        return Vyk::FailFmt("{}: Failed to read private data header.", "VYKMakerNoteCodec_Canon");
    // Private data of another kind leaves the search to the base class.
    if (!header.CheckIdentifier("Adobe", "CRW "))
        return VYKMakerNoteCodec_Common::PrepareMakernoteBinaryBlockBuffer(cancel);
    // The flags keep these bytes from being parsed as a TIFF table. ReadCiffHeap writes the tags
    // into exif_ itself, from what lies behind the header.
    SetMakerNoteBufferSource(data->value, data->size, kHasTagsAlready, header.GetByteOrder(), 0);
    return ReadCiffHeap(stream, header.GetHeaderSize(), data->size - header.GetHeaderSize(), littleEndian_,
                        kMakerNoteDirectory, exif_);
}

bool VYKMakerNoteCodec_Canon::EstimateAdjustmentOffset()
{
    // Once settled, the offset is not estimated again. If FindAdjustment has no answer, the base
    // class decides.
    if (flags_ & kAdjustmentSettled) return true;
    const std::optional<std::int64_t> adjustment = FindAdjustment();
    if (!adjustment) return VYKMakerNoteCodec_Common::EstimateAdjustmentOffset();
    adjustmentOffset_ = static_cast<std::int32_t>(*adjustment);
    flags_ |= kAdjustmentSettled;
    return true;
}

/// The array of the camera settings begins with its size. So it shows whether the maker note lies where its
/// offsets want it, and otherwise where its values begin.
std::optional<std::int64_t> VYKMakerNoteCodec_Canon::FindAdjustment() const
{
    constexpr std::int64_t kLargestGap = 100;
    const std::vector<TiffField> entries = ReadTiffTable(GetRest(), 0, littleEndian_);
    const auto settings = std::ranges::find(entries, Tags::Canon::kCameraSettings.GetTag(), &TiffField::tag);
    const auto place = exif_.GetTagValueIfPresent<std::uint32_t>(Tags::kParsedMakerNoteOffset);
    // Without the settings there is no array to check against, so the recorded place holds unless
    // the values speak clearly against it.
    if (settings == entries.end())  // as with video cameras
        return place && HasMoved(entries, *place, remaining_) ? std::nullopt : place;
    if (settings->type != kPropertyTypeShort) return std::nullopt;
    const auto size = static_cast<std::int64_t>(GetValueSize(*settings));
    // A value this small lies in the table entry itself and has no offset to check.
    if (size <= kInlineSize) return std::nullopt;

    const std::int64_t tableEnd = kTiffCountSize + entries.size() * kTiffEntrySize;
    // An array of 46 words takes 92 bytes, so its first word must be 92. The bounds are tested
    // first, because the read needs these bytes.
    const auto beginsAt = [&](std::int64_t position) {
        return position >= tableEnd && position + size <= remaining_ &&
               ReadWithByteOrder<std::uint16_t>(current_ + position, littleEndian_) == size;
    };
    // The recorded place is tried before the search, so a chance match behind the table cannot
    // override it.
    if (place && beginsAt(std::int64_t{settings->valueOrOffset} - *place)) return *place;
    // The values may start a little behind the table. If the offset says 1500 and the array is
    // found at 300, the adjustment is 1200.
    for (std::int64_t position = tableEnd; position < tableEnd + kLargestGap; ++position)
        if (beginsAt(position)) return settings->valueOrOffset - position;
    return std::nullopt;
}

bool VYKMakerNoteCodec_Canon::PostDecode(const Testable* cancel)
{
    // The first array that fails ends the work, and the base class is then not called.
    return std::ranges::all_of(GetAllMakerNoteItems(),
                               [&](const VYKPropertyItem* item) { return AddArrayElements(*item); }) &&
           VYKMakerNoteCodec_Common::PostDecode(cancel);
}

bool VYKMakerNoteCodec_Canon::AddArrayElements(const VYKPropertyItem& array)
{
    const std::uint32_t count = VYKPropertyItem_GetCount(&array);
    // Other types, single values and empty items have nothing to split, which is no failure.
    if (array.type != kPropertyTypeShort || count == 1 || !array.value) return true;
    return std::ranges::all_of(ListElements(array.path.GetTag(), count), [&](std::uint32_t element) {
        // The element number is appended to the path of the array, which itself stays as it is.
        return SetExifTag(exif_, array.path + static_cast<int>(element), sizeof(std::uint16_t),
                          array.value + std::size_t{element} * sizeof(std::uint16_t), kPropertyTypeShort,
                          kPrivateTag);
    });
}

bool VYKMakerNoteCodec_Canon::SetTag(const VYKPropertyID& tag, const Vyk::Value& value)
{
    if (exif_.SetTagValue(tag, value)) return true;
    return Vyk::FailFmt("{}: failed to set tag {}.", "VYKMakerNoteCodec_Canon::UpdateExifTags",
                        tag.ToString());
}

bool VYKMakerNoteCodec_Canon::UpdateExifTags()
{
    // Comes first because it does not need the shot info, without which the remaining steps are
    // skipped.
    if (!UpdateFocalLength()) return false;
    if (!FindTagBytes(exif_, Tags::Canon::kShotInfo)) return true;
    if (!UpdateIso() || !UpdateExposure()) return false;

    const auto mode = ReadCanonWord(exif_, Tags::Canon::kCameraSettings, 20);
    const bool recordsWrongMode =
        exif_.GetTagValueIfPresent<std::string>(Tags::kModel) == "Canon PowerShot SX50 HS";
    // For this model the exposure mode is overwritten even though EXIF has one. For others it is
    // left alone.
    return !recordsWrongMode || !mode || SetTag(Tags::kExposureMode, int{*mode});
}

bool VYKMakerNoteCodec_Canon::UpdateFocalLength()
{
    constexpr int kLensTo70mm = 504;  // whose focal length may be recorded too long
    const Rational k70mm(70, 1);
    if (const auto focalLength = exif_.GetTagValueIfPresent<Rational>(Tags::kFocalLength))
    {
        const bool isTooLong =
            ReadCanonWord(exif_, Tags::Canon::kCameraSettings, 22) == kLensTo70mm && k70mm < *focalLength;
        // A recorded 80 mm becomes 70 mm with this lens, while shorter focal lengths stay.
        return !isTooLong || SetTag(Tags::kFocalLength, k70mm);
    }
    if (const auto focalLength = ReadCanonWord(exif_, Tags::Canon::kFocalLength, 1))
    {
        // 1600 at 32 units per millimetre makes 50 mm. A missing or zero unit counts as 1, which
        // keeps the denominator valid, and a focal length of 0 sets nothing.
        const unsigned int unitsPerMillimetre =
            ReadCanonWord(exif_, Tags::Canon::kCameraSettings, 25).value_or(1);
        return *focalLength == 0 ||
               SetTag(Tags::kFocalLength, Rational(*focalLength, std::max(unitsPerMillimetre, 1U)));
    }
    return true;
}

bool VYKMakerNoteCodec_Canon::UpdateIso()
{
    constexpr unsigned int kTooFast = 65535;  // for the EXIF tag
    const auto speeds = Vyk::ReadTagValues<std::uint16_t>(exif_, Tags::kIsoSpeedRatings);
    // The largest number that the EXIF tag can hold may stand for a higher speed, so only then, or
    // without a tag, is the maker note consulted.
    if (!speeds.empty() && speeds[0] != kTooFast) return SetTag(Tags::kVykIso, unsigned{speeds[0]});

    const int base = ReadCanonWord(exif_, Tags::Canon::kShotInfo, 2).value_or(0);
    // Without a base speed, the limit is all that is known if EXIF has it. If EXIF has nothing
    // either, nothing is set.
    if (base == 0) return speeds.empty() || SetTag(Tags::kVykIso, kTooFast);
    // What automatic ISO adds.
    const auto gain = static_cast<std::int16_t>(ReadCanonWord(exif_, Tags::Canon::kShotInfo, 1).value_or(0));
    // Hostile codes stand for speeds that no number holds.
    const float speed = std::round(APEX2ISO((base + std::max(int{gain}, -base)) / kApexUnit));
    const unsigned int iso =
        speed < static_cast<float>(INT32_MAX) ? static_cast<unsigned int>(speed) : kTooFast;
    // A speed above 65535 does not fit the EXIF tag and goes only into the tag of the framework.
    return (iso > kTooFast || SetTag(Tags::kIsoSpeedRatings, static_cast<int>(iso))) &&
           SetTag(Tags::kVykIso, iso);
}

bool VYKMakerNoteCodec_Canon::UpdateExposure()
{
    // What EXIF already says takes precedence, and a tag that is present counts as success.
    const auto setIfAbsent = [&](int tag, const Vyk::Value& value) {
        return exif_.HasTag(kExifDirectory + tag) || SetTag(kExifDirectory + tag, value);
    };
    if (const int aperture = ReadCanonWord(exif_, Tags::Canon::kShotInfo, 4).value_or(0); aperture != 0)
    {
        const float apex = aperture / kApexUnit;
        const float fNumber = APEX2Aperture(apex);
        if (!setIfAbsent(37378, Rational(apex, kFineDenominator)) ||
            !setIfAbsent(33437, Rational(fNumber, fNumber < 10 ? 10 : 1)))
            return false;
    }
    if (const auto shutterSpeed = ReadCanonWord(exif_, Tags::Canon::kShotInfo, 5).value_or(0);
        shutterSpeed != 0)
    {
        // Long exposures have negative values, hence the signed type: 0xFFC0 is -64, which makes
        // -2 and so 4 seconds.
        const auto apex = static_cast<std::int16_t>(shutterSpeed) / kApexUnit;
        if (!setIfAbsent(37377, ToSignedRational(apex)) || !setIfAbsent(33434, ToExposureTime(apex)))
            return false;
    }
    const auto whiteBalance = ReadCanonWord(exif_, Tags::Canon::kShotInfo, 7);
    // The maker note knows many settings, the EXIF tag just 0 and 1, so each setting but 0 becomes
    // 1.
    return !whiteBalance || setIfAbsent(41987, std::min(int{*whiteBalance}, 1));
}

bool VYKMakerNoteCodec_Canon::PrepareForSave(VYKExif& exif) const
{
    // What the camera did to its own JPEG file, and to the colours, is not true of the new image, which lacks
    // its preview too.
    struct Setting
    {
        std::size_t element;
        std::uint16_t value;
    };
    static constexpr Setting kSettings[] = {{3, 3}, {10, 0}};  // the quality is fine, the size is large
    // The tags changed below exist only after decoding, so a temporary codec decodes the given
    // data first if this one has not done so.
    if (!IsDecoded()) VYKMakerNoteCodec_Canon(body_, exif).Decode(nullptr, nullptr);
    std::vector<signed char> settings = exif.GetRawTagValue(Tags::Canon::kCameraSettings);
    for (const auto& [element, value] : kSettings)
        if (settings.size() >= (element + 1) * sizeof(value))
            std::memcpy(&settings[element * sizeof(value)], &value, sizeof(value));
    if (!settings.empty()) exif.SetRawTagValue(Tags::Canon::kCameraSettings, kPropertyTypeShort, settings);
    RemoveTags(exif, {160, 180, 182});
    // The data by which Canon proves that the old file is genuine stay behind in it.
    if (exif.HasTag(Tags::Canon::kDecisionDataOffset))
        exif.SetRawTagValue(Tags::Canon::kDecisionDataOffset, kPropertyTypeLong, {0, 0, 0, 0});
    if (body_ == Canon40D) RemoveTags(exif, {0});
    return PrepareForSaveBase(exif);
}

bool VYKMakerNoteCodec_Canon::PrepareForJPEGSave(VYKExif& exif) const
{
    const bool isPrepared = PrepareForSave(exif);
    // Removed even if the preparation failed, whose result is still what the caller gets.
    RemoveTags(exif, {16386, 16389});  // JPEG files have little room
    return isPrepared;
}

bool VYKMakerNoteCodec_Canon::PrepareForTIFFSave(VYKExif& exif) const
{
    const bool isPrepared = PrepareForSave(exif);
    RemoveTags(exif, {129});
    return isPrepared;
}

std::optional<std::string> VYKMakerNoteCodec_Canon::GetSerialNumber() const
{
    const auto number = exif_.GetTagValueIfPresent<unsigned int>(Tags::Canon::kSerialNumber);
    // Pads with zeros to ten digits, so 12345 becomes 0000012345.
    return number ? std::optional(fmt::format("{:010}", *number)) : std::nullopt;
}

std::optional<Vyk::Metadata::DateTime::TimeZoneOffset> VYKMakerNoteCodec_Canon::GetTimezone() const
{
    constexpr int kNoCity = 32766;
    constexpr unsigned int kMinutesPerHour = 60;
    const auto difference = ReadNumberInTag<std::int32_t>(exif_, Tags::Canon::kTimeInfo, 4);
    const auto city = ReadNumberInTag<std::int32_t>(exif_, Tags::Canon::kTimeInfo, 8);
    // The city lies behind the difference in the same tag, so finding it means that the difference
    // can be dereferenced too.
    if (!IsBodyOfMaker(body_, MakerType::Canon) || !city || *city == kNoCity) return std::nullopt;
    // Widened before abs, because the smallest 32-bit number has no positive counterpart. A
    // difference of -210 minutes becomes a negative offset of 3 hours and 30 minutes.
    const auto minutes = static_cast<unsigned int>(std::abs(std::int64_t{*difference}));
    const Vyk::Metadata::DateTime::TimeZoneOffset offset{*difference < 0, minutes / kMinutesPerHour,
                                                         minutes % kMinutesPerHour};
    return Vyk::Metadata::IsTimeZoneValid(offset) ? std::optional(offset) : std::nullopt;
}

std::optional<Vyk::Metadata::ExposureProgram> VYKMakerNoteCodec_Canon::GetExposureProgram() const
{
    constexpr std::uint16_t kFlexiblePriority = 8;
    // Speaks up for this one mode only. Any other, or a missing element, gives no answer.
    return ReadCanonWord(exif_, Tags::Canon::kCameraSettings, 20) == kFlexiblePriority
               ? std::optional(Vyk::Metadata::ExposureProgram::FlexiblePriorityAE)
               : std::nullopt;
}
