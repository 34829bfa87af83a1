/*
 * Reads and writes the framework's own maker notes and turns their tags into common ones. The
 * codec uses a 12-byte header, a signature and the offset of the first directory, which
 * ReadAndCheckHeader parses and GetHeader writes; PreEncode records the same 12 as the data
 * offset, so the three must agree. The processor derives sharpness, noise reduction and gains, and
 * fills in a missing YResolution.
 */
#include "Metadata/MakerNotes/RavlenMakerNote.h"

#include <Vyk/Metadata/Exif/TagNames.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/Streams/Archives.h"
#include "Metadata/Tiff/TiffValues.h"

namespace
{

/// The offset of the first directory follows.
constexpr char kSignature[] = "RAVLEN ";
// The signature counts with its terminating zero: 8 + 4 = 12 bytes.
constexpr std::uint32_t kHeaderSize = sizeof(kSignature) + sizeof(std::uint32_t);

constexpr const char* kProcess = "VYKExifProcessor_Vyk::VykCommonTags_Other";

}  // namespace

const TagName* VYKMakerNoteCodec_Vyk::GetInterpretationTable(const void*, std::size_t) const
{
    static constexpr TagInterpretation kProcessing[] = {{0, "Faster"}, {1, "Better"}, {}};
    // The table is returned as a bare pointer, so the empty last entry has to stay: it marks the
    // end. Being static, the table outlives the call.
    static constexpr TagName kNames[] = {
        {1, "Sharpness"},
        {2, "NumberOfImages"},
        {3, "SensorAndISPGains"},
        {4, "CameraUsingMode"},
        {5, "SensorTemperature"},
        {6, "HighDynamicRange"},
        {7, "HighDynamicRangeSet"},
        {8, "GravityVector"},
        {9, "DetectedFacesNumber"},
        {10, "DetectedFaces"},
        {11, "FocusMode"},
        {12, "CameraControlsState"},
        {13, "RawLinearizationLUT"},
        {14, "AdvancedGyroInformation"},
        {15, "ImageTimeStamps"},
        {16, "SceneMode"},
        {19, "TNRImageIFDIndex"},
        {28, "ConnectProcessing", kProcessing},
        {},
    };
    return kNames;
}

bool VYKMakerNoteCodec_Vyk::GetHeader(VYKStream& stream) const
{
    // The directory follows the header directly, so its offset equals the header size.
    return stream.WriteExactly(kSignature, sizeof(kSignature)) && WriteNumbers(stream, true, kHeaderSize);
}

bool VYKMakerNoteCodec_Vyk::ReadAndCheckHeader()
{
    if (bufferSize_ < kHeaderSize || !CompareCurrent(kSignature, sizeof(kSignature))) return false;
    const auto offset = ReadWithByteOrder<std::uint32_t>(current_ + sizeof(kSignature), true);
    // The directory's entry count must still fit behind the offset. The size check above comes
    // first, so that the subtraction starts from at least 12.
    if (offset > bufferSize_ - kTiffCountSize) return false;
    SetMakerNoteBufferSource(bufferStart_, bufferSize_, kByteOrderSettled | kAdjustmentSettled,
                             kTiffLittleEndian, kHeaderSize);
    return MoveCurrent(static_cast<int>(offset));
}

bool VYKMakerNoteCodec_Vyk::PreEncode()
{
    return exif_.SetTagValue(Tags::kParsedMakerNoteDataOffset, kHeaderSize);
}

bool VYKExifProcessor_Vyk::VykCommonTags_Other()
{
    constexpr int kNoReduction = 0;
    const auto sharpness = source_.GetTagValueIfPresent<short>(Tags::kSharpness);
    // The steps stop at the first failure, so unreadable gains also keep YResolution from being
    // restored.
    return (!sharpness || SetTag(Tags::kVykSharpening, int{*sharpness})) &&
           SetTag(Tags::kVykNoiseReduction, kNoReduction) && SetGains() && RestoreYResolution();
}

bool VYKExifProcessor_Vyk::SetGains()
{
    constexpr float kBaseIso = 100;
    std::array<Vyk::Rational_T<unsigned int>, 2> gains;
    if (!source_.GetTagValueAs(Tags::Ravlen::kGains, gains))
        return Vyk::FailFmt(
            "{}: Makernote tag SensorAndISPGains (M:3) has invalid type or size, 2 unsigned "
            "rationals expected",
            kProcess);
    // The first gain is relative to ISO 100, and the fraction is cut off: 2.5 gives 250. The
    // second is stored unchanged.
    return SetTag(Tags::kVykSensorIso, static_cast<unsigned int>(kBaseIso * gains[0].ToFloat())) &&
           SetTag(Tags::kVykIspGain, gains[1]);
}

bool VYKExifProcessor_Vyk::RestoreYResolution()
{
    const Vyk::Value resolution = source_.GetTagValue(Tags::kXResolution);
    // An existing YResolution is kept, and without an XResolution there is nothing to copy;
    // neither case is a failure.
    if (!resolution.IsValid() || source_.HasTag(Tags::kYResolution)) return true;
    Vyk::LogWarningFmt("{}: YResolution tag missing, restored from XResolution tag.", kProcess);
    return SetTag(Tags::kYResolution, resolution);
}
