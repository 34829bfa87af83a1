#include <Vyk/Metadata/MakerNotes/MakerNoteCodec.h>

#include "Metadata/MakerNotes/MultiExposureData.h"

#include <optional>
#include <span>

namespace
{

using enum MultiExposureData::Key;

std::optional<int> Find(const MultiExposureData& data, MultiExposureData::Key key)
{
    int value = 0;
    return data.GetValue(key, value) ? std::optional(value) : std::nullopt;
}

/// Empty for a value without a name.
std::string NameOf(std::optional<int> value, std::span<const char* const> names)
{
    const bool isNamed = value && *value >= 0 && static_cast<std::size_t>(*value) < names.size();
    return isNamed ? names[static_cast<std::size_t>(*value)] : "";
}

std::string DescribeHdr(const MultiExposureData& data, int mode)
{
    static constexpr const char* kModes[] = {"", "Auto", "On"};
    static constexpr const char* kTypes[] = {"Natural",   "Art(standard)", "Art(vivid)",
                                             "Art(bold)", "Art(embossed)", "Auto(final)"};
    return "Mode status: HDR " + NameOf(mode, kModes) +
           "\nMode type: " + NameOf(Find(data, kHdrType), kTypes);
}

std::string DescribeType(std::optional<int> type, bool isOn)
{
    static constexpr const char* kTypes[] = {"Additive",      "Average", "Bright",     "Dark",
                                             "Image Overlay", "HDR",     "Pixel Shift"};
    if (!type && isOn) return "Multiple Exposure";
    return !type || *type == -1 ? VYKExif::kNotAvailable : NameOf(type, kTypes);
}

}  // namespace

std::string VYKMakerNoteCodec::GetCommonMultiExposureInterpretation(const MultiExposureData& data)
{
    const bool isOn = Find(data, kIsOn) == 1;
    const int hdrMode = Find(data, kHdrMode).value_or(0);
    if (hdrMode != 0 && !isOn) return DescribeHdr(data, hdrMode);

    const std::optional<int> shots = Find(data, kShotCount);
    const std::optional<int> gain = Find(data, kAutoGain);
    return std::string("Mode status: ") + (isOn ? "On" : "Off") +
           "\nMode type: " + DescribeType(Find(data, kType), isOn) +
           "\nShots count: " + (shots ? std::to_string(*shots) : VYKExif::kNotAvailable) + "\nAutoGain: " +
           (!gain        ? VYKExif::kNotAvailable
            : *gain != 0 ? "On"
                         : "Off");
}

std::string VYKMakerNoteCodec::GetMultiExposureInterpretation(const MultiExposureData& data) const
{
    return GetCommonMultiExposureInterpretation(data);
}
