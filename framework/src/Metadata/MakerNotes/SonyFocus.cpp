#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/MakerNotes/SonyMakerNote.h"

#include <cmath>

// The cameras record the position of the focus, which tells the distance in focal lengths.

using Vyk::kExifDirectory;
using Vyk::kMakerNoteDirectory;

namespace
{

/// The first cameras count up to 128, which is infinity.
std::optional<int> ReadLinearPosition(const VYKExif& exif)
{
    constexpr std::size_t kPosition = 2491;
    const std::size_t size = ViewTagBytes(exif, Tags::Sony::kFocusInfo).size();
    if (size != 19148 && size != 19154) return std::nullopt;
    return ReadNumberInTag<std::uint8_t>(exif, Tags::Sony::kFocusInfo, kPosition);
}

/// The record of the next cameras begins with the count of its blocks, its size, and the number and the
/// start of each block.
std::optional<int> ReadPositionInBlocks(const VYKExif& exif, BodyType body)
{
    constexpr std::size_t kRecordSize = 20480;
    constexpr int kSettingsBlock = 1;
    if (ViewTagBytes(exif, Tags::Sony::kFocusInfo).size() != kRecordSize) return std::nullopt;
    const auto word = [&](std::size_t index) -> std::size_t {
        return ReadNumberInTag<std::uint16_t>(exif, Tags::Sony::kFocusInfo, index * sizeof(std::uint16_t))
            .value_or(0);
    };
    const std::size_t position = body == SonyA450 || body == SonyA500 || body == SonyA550 ? 41
                                 : body == SonyNEX3 || body == SonyNEX5                   ? 43
                                                                                          : 47;
    for (std::size_t block = 1, count = word(0); block <= count; ++block)
        if (word(2 * block) == kSettingsBlock)
            return ReadNumberInTag<std::uint8_t>(exif, Tags::Sony::kFocusInfo,
                                                 word(2 * block + 1) + position);
    return std::nullopt;
}

/// Which record holds it depends on the mount. With a built-in lens the number means something else.
std::optional<int> ReadCipheredPosition(const VYKExif& exif)
{
    const auto read = [&](int tag, std::size_t position) -> std::optional<int> {
        const auto byte = ReadNumberInTag<std::uint8_t>(exif, kMakerNoteDirectory + tag, position);
        return byte ? std::optional(DecipherSonyByte(*byte)) : std::nullopt;
    };
    const std::string model = exif.GetTagValueIfPresent<std::string>(Tags::kModel).value_or("");
    if (model.starts_with("DSC-") || model.starts_with("ZV-1")) return std::nullopt;
    if (model.starts_with("SLT-") || model.starts_with("ILCA-"))
        return read(0x9404, 3) == 2 ? read(0x9404, 32) : std::nullopt;
    const std::optional<int> layout = read(0x9402, 0);
    return layout != 14 && layout != 255 ? read(0x9402, 45) : std::nullopt;
}

/// In millimetres; 0 for infinity, and when the lens does not tell.
float ReadDistance(const VYKExif& exif, BodyType body)
{
    constexpr int kLinearInfinity = 128;
    constexpr int kInfinity = 255;
    constexpr float kStepsPerDoubling = 16;
    constexpr float kDoublingsToLifeSize = 5;
    const auto focalLength = [&](int tag) {
        return exif.GetTagValueIfPresent<float>(kExifDirectory + tag).value_or(0);
    };
    if (const auto position = ReadLinearPosition(exif))
        return *position < kLinearInfinity ? static_cast<float>(*position) * focalLength(37386) : 0;
    std::optional<int> position = ReadPositionInBlocks(exif, body);
    if (!position) position = ReadCipheredPosition(exif);
    if (!position || *position == 0 || *position == kInfinity) return 0;
    const float reduction =
        std::exp2(static_cast<float>(*position) / kStepsPerDoubling - kDoublingsToLifeSize);
    return (reduction + 1) * focalLength(41989);  // as on full frame
}

}  // namespace

bool VYKExifProcessor_Sony::VykCommonTags_Focus()
{
    constexpr unsigned int kMillimetres = 1000;
    const float metres = ReadDistance(source_, body_) / kMillimetres;
    return !(metres > 0) ||
           SetFocusingDistanceTag(destination_, Vyk::Rational_T<unsigned int>(metres, kMillimetres));
}
