#pragma once

#include <Vyk/Metadata/MakerNotes/MakerNoteCodec.h>

#include <map>
#include <vector>

/// The settings of a multiple exposure, as numbers with keys that mean the same for all brands.
class MultiExposureData
{
public:
    explicit MultiExposureData(EMakerNoteCodecsID codec) : codec_(codec) {}

    /// Of numbers that are no record, an empty one without a codec.
    static MultiExposureData Deserialize(const std::vector<int>& numbers);

    /// The codec, then each key with its value.
    std::vector<int> Serialize() const;

    bool GetValue(int key, int& value) const;
    void SetValue(int key, int value) { values_[key] = value; }

    /// Of the maker note that the record comes from.
    EMakerNoteCodecsID GetCodecId() const { return codec_; }

    bool operator==(const MultiExposureData&) const = default;

private:
    std::map<int, int> values_;
    EMakerNoteCodecsID codec_;
};
