#pragma once

#include <Vyk/Metadata/MakerNotes/MakerNoteCodec.h>

#include <map>
#include <optional>
#include <vector>

/// The settings of a multiple exposure, as numbers with keys that mean the same for all brands.
class MultiExposureData
{
public:
    enum Key
    {
        kIsOn = 0,
        kType = 1,
        kShotCount = 2,
        kAutoGain = 3,
        kHdrMode = 5,
        kHdrType = 6,
    };

    /// How the shots became one image.
    enum Type
    {
        kUnknown = -1,
        kAdditive = 0,
        kAverage = 1,
        kBright = 2,
        kDark = 3,
        kImageOverlay = 4,
        kHdr = 5,
        kPixelShift = 6,
    };

    explicit MultiExposureData(EMakerNoteCodecsID codec) : codec_(codec) {}

    /// Without a type, the record of a single exposure. A count of 0 is not known.
    MultiExposureData(EMakerNoteCodecsID codec, std::optional<Type> type, int shotCount = 0);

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
