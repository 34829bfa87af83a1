/*
 * Recognises a Leica maker note by its signature, works out what its offsets count from, and
 * supplies the directories and tag names for reading it. The Panasonic base class does the general
 * work, and the overrides here step in before, after or instead of it, mostly depending on body_.
 * For a LeicaM without a readable note, the preparation step takes the lens and f-number from the
 * public Exif tags, and the decoding step then accepts the missing buffer as success.
 */
#include "Metadata/MakerNotes/LeicaMakerNote.h"

#include <Vyk/Metadata/Exif/TagNames.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/CalibratedTags.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <cmath>
#include <string_view>

using Vyk::kExifDirectory;

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

/// Three more bytes follow, of which nobody knows the meaning.
constexpr std::string_view kSignatures[] = {"LEICA CAMERA AG", "LEICA"};
// Counts towards the header, so the table starts at byte 18 after "LEICA CAMERA AG" and at byte 8
// after "LEICA".
constexpr std::uint32_t kUnknownSize = 3;

// In hexadecimal these are 3000, 3100, 3400 and 3900, as in the names of the Subdir entries in
// GetInterpretationTable. A directory added here needs an entry there to have its tags named.
constexpr int kDirectories[] = {12288, 12544, 13312, 14592};

/// What the offsets of the directory count from, as its first value shows: it follows the table, or lies far
/// behind when they count from the start of the file.
std::optional<std::uint32_t> FindOrigin(std::span<const std::uint8_t> note, std::uint32_t headerSize)
{
    // Values may start this many bytes behind the table and still count as lying in the note.
    constexpr std::uint64_t kLargestGap = 128;
    const bool littleEndian = IsTiffTableLittleEndian(note, headerSize, true);
    const auto tableEnd = FindTiffTableEnd(note, headerSize, littleEndian);
    if (!tableEnd) return std::nullopt;

    // Stays at the maximum when no entry stores its value outside the table; the check against the
    // gap then fails and no origin is reported.
    std::uint64_t begin = UINT64_MAX;
    // Short values sit in the entry itself, where the same field holds data instead of an offset,
    // so they must not take part in the minimum.
    for (const TiffField& entry : ReadTiffTable(note, headerSize, littleEndian))
        if (GetValueSize(entry) > kInlineSize) begin = std::min<std::uint64_t>(begin, entry.valueOrOffset);
    if (begin > *tableEnd + kLargestGap) return std::nullopt;
    // An offset that would point into the table cannot count from the start of the note, so it
    // counts from behind the header. With a header of 8 and a table that ends at 134, a first
    // offset of 126 gives 8, one of 134 gives 0, and one of 300 is beyond the limit of 262 and
    // gives none.
    return begin < *tableEnd ? headerSize : 0;
}

}  // namespace

// An APEX value of 3 is about f/2.83 and becomes 2.8; a value of 7 is about f/11.3 and becomes 11.
Rational ApexToRoundedFNumber(const Rational& apex)
{
    constexpr unsigned int kDenominator = 65535;
    const float fNumber = APEX2Aperture(apex.ToFloat());
    // One decimal is kept below 10 and none from there on. A value such as 9.96 still rounds
    // cleanly to 10.
    const float unit = fNumber < 10 ? 10 : 1;  // there is no f-number of 100
    return {std::floor(fNumber * unit + 0.5F) / unit, kDenominator};
}

// The note passed in does not matter here. The tables are static, so the pointer stays valid after
// the codec is gone, and since no length is returned, an empty entry has to end each of them.
const TagName* VYKMakerNoteCodec_Leica::GetInterpretationTable(const void*, std::size_t) const
{
    static constexpr TagInterpretation kSharpening[] = {{0, "Off"},         {1, "Low"},  {2, "Normal"},
                                                        {3, "Medium High"}, {4, "High"}, {}};
    static constexpr TagInterpretation kWhiteBalance[] = {{0, "Auto"},
                                                          {1, "Tungsten"},
                                                          {2, "Fluorescent"},
                                                          {3, "Daylight Fluorescent"},
                                                          {4, "Daylight"},
                                                          {5, "Flash"},
                                                          {6, "Cloudy"},
                                                          {7, "Shade"},
                                                          {8, "Manual"},
                                                          {9, "Kelvin"},
                                                          {}};
    static constexpr TagName kInnerNames[] = {
        {12298, "Contrast"},
        {12299, "Sharpening", kSharpening},
        {12301, "Saturation"},
        {12339, "WhiteBalance", kWhiteBalance},
        {12340, "JPEGQuality"},
        {12342, "WB_RGBLevels"},
        {12344, "UserProfile"},
        {12346, "JPEGSize"},
        {12547, "SerialNumber"},
        {12553, "FirmwareVersion"},
        {12586, "BaseISO"},
        {12587, "SensorWidth"},
        {12588, "SensorHeight"},
        {12589, "SensorBitDepth"},
        {13314, "CameraTemperature"},
        {13317, "LensType"},
        {13318, "ApproximateFNumber"},
        {13319, "MeasuredLV"},
        {13320, "ExternalSensorBrightnessValue"},
        {14593, "Data1"},
        {14594, "Data2"},
        {},
    };
    // The four directories share one list of inner names, so a tag number has the same name in
    // whichever of them it turns up.
    static constexpr TagName kNames[] = {
        {772, "FocusingDistance"},          {12288, "Subdir3000", kInnerNames},
        {12544, "Subdir3100", kInnerNames}, {13312, "Subdir3400", kInnerNames},
        {14592, "Subdir3900", kInnerNames}, {},
    };
    return kNames;
}

std::optional<MakerNoteHeader> VYKMakerNoteCodec_Leica::FindHeader(std::span<const std::uint8_t> note) const
{
    const std::string_view bytes(reinterpret_cast<const char*>(note.data()), note.size());
    // The longer signature has to be tried first: "LEICA" is also the start of "LEICA CAMERA AG"
    // and would give a header of 8 bytes instead of 18.
    for (const std::string_view signature : kSignatures)
        if (const auto size = static_cast<std::uint32_t>(signature.size()) + kUnknownSize;
            bytes.starts_with(signature) && bytes.size() >= size)
            return MakerNoteHeader{size, 0, FindOrigin(note, size)};
    return std::nullopt;
}

std::span<const int> VYKMakerNoteCodec_Leica::GetDirectories() const { return kDirectories; }

bool VYKMakerNoteCodec_Leica::PrepareForJPEGSave(VYKExif& exif) const
{
    if (body_ == LeicaCTyp112 || body_ == LeicaD || body_ == LeicaDLux7) exif.RemoveTag(Tags::kRw2Jpeg);
    return VYKMakerNoteCodec_Panasonic::PrepareForJPEGSave(exif);
}

bool VYKMakerNoteCodec_Leica::PrepareMakernoteBinaryBlockBuffer(const Testable* cancel)
{
    if (VYKMakerNoteCodec_Panasonic::PrepareMakernoteBinaryBlockBuffer(cancel)) return true;
    // Reached when the base class has no buffer to offer. Success then means that the Exif tags
    // yielded an f-number.
    return body_ == LeicaM && DescribeLensFromExif();  // this camera may write no maker note
}

bool VYKMakerNoteCodec_Leica::DecodeInternal(unsigned int* result, const Testable* cancel)
{
    // Without a buffer there is nothing to decode, and DescribeLensFromExif has already done the
    // work. In that case the result is not written.
    return (body_ == LeicaM && !bufferStart_) || VYKMakerNoteCodec_Panasonic::DecodeInternal(result, cancel);
}

/// False without an aperture.
bool VYKMakerNoteCodec_Leica::DescribeLensFromExif()
{
    const auto read = [&](int tag) { return exif_.GetTagValueIfPresent<Rational>(kExifDirectory + tag); };
    const auto focalLength = read(37386);
    const auto largestAperture = read(37381);
    if (focalLength && largestAperture)
    {
        // The tags describe the lens at one focal length, so it is entered as a prime: 50 mm with
        // an APEX value of 2 becomes 50, 50, 2, 2. A failure to store this does not affect the
        // return value.
        const Rational fNumber = ApexToRoundedFNumber(*largestAperture);
        exif_.SetTagValue(Tags::kVykLensInfo,
                          ToValueArray(LensInfo{*focalLength, *focalLength, fNumber, fNumber}));
    }
    const auto aperture = read(37378);
    // A positive f-number that is already there is kept; otherwise one is derived from the APEX
    // aperture, and failing to store it counts as failure.
    return aperture && (Vyk::HasPositiveValue(exif_, Tags::kFNumber) ||
                        exif_.SetTagValue(Tags::kFNumber, ApexToRoundedFNumber(*aperture)));
}

bool VYKMakerNoteCodec_Leica::PostDecode(const Testable* cancel)
{
    // The qualified call for other bodies deliberately passes over the Panasonic step.
    return body_ == LeicaD || body_ == LeicaDLux7 ? VYKMakerNoteCodec_Panasonic::PostDecode(cancel)
                                                  : VYKMakerNoteCodec_Common::PostDecode(cancel);
}
