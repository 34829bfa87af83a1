#include "Metadata/MakerNotes/MultiExposureData.h"

#include "Foundation/Log/FrameworkLog.h"

MultiExposureData::MultiExposureData(EMakerNoteCodecsID codec, std::optional<Type> type, int shotCount)
    : codec_(codec)
{
    SetValue(kIsOn, type.has_value());
    if (type && type != kUnknown) SetValue(kType, *type);
    if (type && shotCount > 0) SetValue(kShotCount, shotCount);
}

MultiExposureData MultiExposureData::Deserialize(const std::vector<int>& numbers)
{
    if (numbers.size() % 2 == 0)
    {
        Vyk::LogErrorFmt("{}::{} : invalid data for deserialization.", "MultiExposureData::Deserialize", 210);
        return MultiExposureData(EMakerNoteCodecsID::None);
    }
    MultiExposureData data(static_cast<EMakerNoteCodecsID>(numbers[0]));
    for (std::size_t i = 1; i < numbers.size(); i += 2)
        data.SetValue(numbers[i], numbers[i + 1]);
    return data;
}

std::vector<int> MultiExposureData::Serialize() const
{
    std::vector<int> numbers{static_cast<int>(codec_)};
    for (const auto& [key, value] : values_)
        numbers.insert(numbers.end(), {key, value});
    return numbers;
}

bool MultiExposureData::GetValue(int key, int& value) const
{
    const auto found = values_.find(key);
    if (found == values_.end()) return false;
    value = found->second;
    return true;
}
