/*
 * Turns what Canon bodies record about noise reduction, sharpening, black levels, merged shots and
 * borders into the program's own tags. VykCommonTags_Other runs the steps in turn: they read from
 * source_, and the results go out through SetTag or straight to destination_. The value of body_
 * decides which Canon tag is read and how its codes are mapped. A body outside a step's list, or a
 * missing tag, leaves that result out and still counts as success; a step that returns false ends
 * the chain.
 */
#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"
#include "Metadata/MakerNotes/CanonExifProcessor.h"
#include "Metadata/MakerNotes/CanonTags.h"
#include "Metadata/MakerNotes/MultiExposureData.h"

// Noise reduction, sharpening, multiple exposures, crop and orientation.

namespace
{

using enum MultiExposureData::Key;

// Adds the HDR mode and effect, each only if in range. {12, 1, 3} sets mode 1 and type 3; {12, 0,
// 3} sets mode 0 alone, as the effect has no use without HDR; {12, 1, 9} sets mode 1 and logs the
// 9.
void AddHdr(const VYKExif& exif, MultiExposureData& data)
{
    constexpr std::uint32_t kSize = 12;
    constexpr std::uint32_t kLastMode = 2;
    constexpr std::uint32_t kLastEffect = 5;
    const auto info = Vyk::ReadTagValues<std::uint32_t>(exif, Tags::Canon::kHdrInfo);
    // The count must be tested before info[0] is read. That element is the length the block states
    // for itself, and 12 bytes are three 32-bit values.
    if (info.size() < 3 || info[0] < kSize) return;
    if (info[1] <= kLastMode) data.SetValue(kHdrMode, static_cast<int>(info[1]));
    if (info[1] <= kLastMode && info[1] != 0 && info[2] <= kLastEffect)
        data.SetValue(kHdrType, static_cast<int>(info[2]));
    if (info[1] > kLastMode || info[2] > kLastEffect)
        Vyk::LogInfoFmt("{}: HDR status {} or effect {} is out of range",
                        "VYKExifProcessor_Canon::VykCommonTags_Other_HDR", info[1], info[2]);
}

}  // namespace

bool VYKExifProcessor_Canon::VykCommonTags_Other()
{
    if (body_ == CanonG9 && !UpdateG9Orientation()) return false;
    const std::optional<int> noiseReduction = ReadNoiseReduction();
    const std::optional<int> sharpening = ReadSharpening();
    std::optional<BlackLevels> blackLevels;
    if (!HasStretchedSamples())
    {
        // The fixed levels for the body win; the Exif data is asked only when there are none.
        blackLevels = GetHardcodedBlackLevels();
        if (!blackLevels) blackLevels = GetBlackLevelsFromExif();
    }
    // An empty optional passes as success. The order matters on failure: the first write that
    // returns false keeps all later ones from running.
    return (!noiseReduction || SetTag(Tags::kVykNoiseReduction, *noiseReduction)) && SetMultiExposure() &&
           (!sharpening || SetTag(Tags::kVykSharpening, *sharpening)) &&
           (!blackLevels || blackLevels->SaveToPrivateTag(destination_)) && SetCropMargins();
}

// Maps the body's own code to a common level. With kLevels, code 0 becomes 2 and an unknown code
// such as 9 becomes 0; with kLevelsOfCompacts an unknown code gives no result, so no tag is
// written.
std::optional<int> VYKExifProcessor_Canon::ReadNoiseReduction() const
{
    static constexpr BodyRange kLightingBodies[] = {{Canon70D, Canon70D},       {CanonM2, CanonM2},
                                                    {Canon7DMkII, Canon7DMkII}, {Canon5DSR, CanonM3},
                                                    {CanonM10, Canon80D},       {Canon1DXMk2, CanonG5XMkII}};
    static constexpr CodeRow kLevels[] = {{0, 2}, {1, 1}, {2, 3}, {3, 0}};
    static constexpr CodeRow kLevelsOfCompacts[] = {{0, 0}, {1, 2}, {2, 1}, {3, 3}};
    if (IsOneOf(body_, kLightingBodies))
    {
        const auto code = ReadNumberInTag<std::int32_t>(source_, Tags::Canon::kLightingOptions, 20);
        return code ? std::optional(FindMeaning(kLevels, *code).value_or(0)) : std::nullopt;
    }
    switch (body_)
    {
        case Canon1200D:
        case Canon1300D: {
            const auto code = ReadNumberInTag<std::uint8_t>(source_, Tags::Canon::kCustomFunctions, 88);
            return code ? std::optional(FindMeaning(kLevels, *code).value_or(0)) : std::nullopt;
        }
        case CanonG1XMkII: {
            const auto code =
                ReadNumberInTag<std::int32_t>(source_, Tags::Canon::kCameraInfo, 88, littleEndian_);
            // No table is needed here, since the codes are just one lower than the levels: -1
            // gives 0.
            return code ? std::optional(*code + 1) : std::nullopt;
        }
        case CanonG3X:
        case CanonG5X:
        case CanonG9X: {
            const auto code = ReadCanonWord(source_, Tags::Canon::kNoiseReductionOfCompacts, 9);
            return code ? FindMeaning(kLevelsOfCompacts, *code) : std::nullopt;
        }
        default: return std::nullopt;
    }
}

std::optional<int> VYKExifProcessor_Canon::ReadSharpening() const
{
    static constexpr BodyRange kColorBodies[] = {{Canon70D, Canon70D},
                                                 {CanonM2, Canon1200D},
                                                 {Canon7DMkII, Canon7DMkII},
                                                 {Canon5DSR, CanonM3},
                                                 {CanonM10, kLaterCanons}};
    static constexpr BodyRange kCompacts[] = {
        {CanonG16, CanonS120}, {CanonG1XMkII, CanonG1XMkII}, {CanonG7X, CanonSX60HS}, {CanonG3X, CanonG9X}};
    constexpr int kMiddleOfCompacts = 2;
    const bool isCompact = IsOneOf(body_, kCompacts);
    if (!isCompact && !IsOneOf(body_, kColorBodies)) return std::nullopt;
    // The compact list is asked first, so a body that is in both lists is read as a compact.
    const auto code = isCompact ? ReadCanonWord(source_, Tags::Canon::kCameraSettings, 15)
                                : ReadCanonWord(source_, Tags::Canon::kColorInfo, 2);
    if (!code) return std::nullopt;
    // The word holds a signed number: 0xFFFF is -1, not 65535. Compacts are then shifted by 2, so
    // their -1 becomes 1.
    return static_cast<std::int16_t>(*code) + (isCompact ? kMiddleOfCompacts : 0);
}

bool VYKExifProcessor_Canon::SetMultiExposure()
{
    static constexpr BodyRange kBodies[] = {
        {Canon5DMkIII, Canon5DMkIII}, {Canon1DX, Canon1DX},   {Canon6D, Canon6D},
        {Canon70D, Canon70D},         {CanonM2, CanonM2},     {Canon7DMkII, Canon7DMkII},
        {Canon5DSR, Canon5DS},        {Canon80D, Canon80D},   {Canon1DXMk2, Canon1DXMk2},
        {Canon5DMkIV, Canon5DMkIV},   {Canon77D, Canon800D},  {Canon200D, Canon6DMkII},
        {Canon2000D, CanonR},         {CanonRP, Canon250D},   {Canon90D, CanonM6MkII},
        {Canon1DXMk3, CanonR5},       {CanonRa, kLaterCanons}};
    if (!IsOneOf(body_, kBodies)) return true;
    const auto info = Vyk::ReadTagValues<std::uint32_t>(source_, Tags::Canon::kMultiExposureInfo);
    if (info.size() < 4) return true;
    const bool isOn = info[1] != 0;
    MultiExposureData data(EMakerNoteCodecsID::Canon);
    data.SetValue(kIsOn, isOn);
    data.SetValue(kType, static_cast<int>(info[2]));
    data.SetValue(kShotCount, static_cast<int>(info[3]));
    // HDR is looked up only when multiple exposure is off, so the two are not reported together as
    // active. The data is saved in both cases, with kIsOn telling them apart.
    if (!isOn) AddHdr(source_, data);
    // The camera has already balanced the shots that it laid on each other.
    return SetVYKPrivateTag_MultiExposure(data) && (!isOn || SetWhiteBalanceScales(1, 1, 1));
}

bool VYKExifProcessor_Canon::SetCropMargins()
{
    static constexpr BodyRange kBodies[] = {
        {CanonG1XMkII, CanonG1XMkII}, {Canon5DSR, Canon760D}, {CanonG3X, kLaterCanons}};
    if (!IsOneOf(body_, kBodies) || source_.GetTagType(Tags::Canon::kSensorInfo) != kPropertyTypeShort)
        return true;
    const auto read = [&](std::size_t index) -> std::uint32_t {
        return ReadCanonWord(source_, Tags::Canon::kSensorInfo, index).value_or(0);
    };
    const std::uint32_t width = read(1), height = read(2);
    const std::uint32_t left = read(5), top = read(6), right = read(7), bottom = read(8);
    // Keeps the unsigned subtractions below from wrapping round. It also catches values that could
    // not be read: they come as 0, and a width or height of 0 always ends here.
    if (right >= width || bottom >= height) return true;
    // Right and bottom name the last pixel inside the picture, hence the -1. Width 100, height 80,
    // left 5, top 4, right 94 and bottom 75 give {4, 5, 4, 5}, in the order top, left, bottom,
    // right.
    return SetTag(Tags::kVykCropMargins,
                  ToValueArray(std::array{top, left, height - bottom - 1, width - right - 1}));
}

bool VYKExifProcessor_Canon::UpdateG9Orientation()
{
    // Exif orientation values: 6 is a quarter turn clockwise, 3 a half turn, 8 three quarters. Any
    // other rotation, 0 included, leaves the tag as it was.
    static constexpr CodeRow kOrientations[] = {{1, 6}, {2, 3}, {3, 8}};
    const auto rotation = ReadCanonWord(source_, Tags::Canon::kShotInfo, 27);
    const std::optional<int> orientation = rotation ? FindMeaning(kOrientations, *rotation) : std::nullopt;
    return !orientation || SetTag(Tags::kOrientation, *orientation);
}
