#include "Metadata/MakerNotes/RavlenMakerNote.h"

#include <Vyk/Metadata/Exif/TagNames.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/Streams/Archives.h"

namespace
{

/// The offset of the first directory follows.
constexpr char kSignature[] = "RAVLEN ";
constexpr std::uint32_t kHeaderSize = sizeof(kSignature) + sizeof(std::uint32_t);

constexpr const char* kProcess = "VYKExifProcessor_Vyk::VykCommonTags_Other";

}  // namespace

const TagName* VYKMakerNoteCodec_Vyk::GetInterpretationTable(const void*, std::size_t) const
{
    static constexpr TagInterpretation kProcessing[] = {{0, "Faster"}, {1, "Better"}, {}};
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
    return stream.WriteExactly(kSignature, sizeof(kSignature)) &&
           WriteUInt32ArrayToStreamWithByteOrder(stream, &kHeaderSize, 1, true);
}

bool VYKMakerNoteCodec_Vyk::ReadAndCheckHeader()
{
    constexpr std::uint16_t kLittleEndianMark = 0x4949;
    constexpr std::uint32_t kCountSize = 2;
    if (bufferSize_ < kHeaderSize || !CompareCurrent(kSignature, sizeof(kSignature))) return false;
    const auto offset = ReadWithByteOrder<std::uint32_t>(current_ + sizeof(kSignature), true);
    if (offset > bufferSize_ - kCountSize) return false;
    SetMakerNoteBufferSource(bufferStart_, bufferSize_, kByteOrderSettled | kAdjustmentSettled,
                             kLittleEndianMark, kHeaderSize);
    return MoveCurrent(static_cast<int>(offset));
}

bool VYKMakerNoteCodec_Vyk::PreEncode()
{
    constexpr VYKPropertyID kDataOffset{15, 1, 18};
    return exif_.SetTagValue(kDataOffset, kHeaderSize);
}

bool VYKExifProcessor_Vyk::VykCommonTags_Other()
{
    constexpr int kNoReduction = 0;
    const auto sharpness = source_.GetTagValueIfPresent<short>(Vyk::kExifDirectory + 41994);
    return (!sharpness || SetTag(kSharpeningTag, int{*sharpness})) &&
           SetTag(kNoiseReductionTag, kNoReduction) && SetGains() && RestoreYResolution();
}

bool VYKExifProcessor_Vyk::SetGains()
{
    constexpr VYKPropertyID kIspGain{9, 61};
    constexpr VYKPropertyID kSensorIso{9, 62};
    constexpr float kBaseIso = 100;
    std::array<Vyk::Rational_T<unsigned int>, 2> gains;
    if (!source_.GetTagValueAs(Vyk::kMakerNoteDirectory + 3, gains))
        return Vyk::FailFmt(
            "{}: Makernote tag SensorAndISPGains (M:3) has invalid type or size, 2 unsigned "
            "rationals expected",
            kProcess);
    return SetTag(kSensorIso, static_cast<unsigned int>(kBaseIso * gains[0].ToFloat())) &&
           SetTag(kIspGain, gains[1]);
}

bool VYKExifProcessor_Vyk::RestoreYResolution()
{
    constexpr VYKPropertyID kXResolution{0, 282};
    constexpr VYKPropertyID kYResolution{0, 283};
    const Vyk::Value resolution = source_.GetTagValue(kXResolution);
    if (!resolution.IsValid() || source_.HasTag(kYResolution)) return true;
    Vyk::LogWarningFmt("{}: YResolution tag missing, restored from XResolution tag.", kProcess);
    return SetTag(kYResolution, resolution);
}
