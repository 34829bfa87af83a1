/*
 * Checks that multi-exposure settings survive as a flat list of numbers, the codec first and then
 * pairs of key and value, and that such a list is turned into text.
 */
#include "Metadata/MakerNotes/MultiExposureData.h"
#include "Support/LogCapture.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

TEST(MultiExposureData, IsStoredAsNumbers)
{
    MultiExposureData data(EMakerNoteCodecsID::Nikon);
    data.SetValue(3, 1);
    data.SetValue(1, 4);
    // The pairs come out in the order of their keys, although 3 was set before 1.
    EXPECT_THAT(data.Serialize(), testing::ElementsAre(4, 1, 4, 3, 1));
    EXPECT_EQ(MultiExposureData::Deserialize(data.Serialize()), data);

    const VykTest::LogCapture log;
    // The key 1 has no value here, so the result is empty data without a codec.
    EXPECT_EQ(MultiExposureData::Deserialize({16, 1}), MultiExposureData(EMakerNoteCodecsID::None));
}

TEST(MultiExposureData, HasATextForPeople)
{
    // In the third case, 0:1, 1:6, 2:8 and 3:0 fill the four lines in turn.
    const std::pair<std::vector<int>, const char*> cases[] = {
        {{0}, "Mode status: Off\nMode type: N/A\nShots count: N/A\nAutoGain: N/A"},
        {{0, 0, 1}, "Mode status: On\nMode type: Multiple Exposure\nShots count: N/A\nAutoGain: N/A"},
        {{0, 0, 1, 1, 6, 2, 8, 3, 0},
         "Mode status: On\nMode type: Pixel Shift\nShots count: 8\nAutoGain: Off"},
        {{0, 1, 7}, "Mode status: Off\nMode type: \nShots count: N/A\nAutoGain: N/A"},
        {{0, 5, 2, 6, 1}, "Mode status: HDR On\nMode type: Art(standard)"},
        {{0, 5, 3, 6, 9}, "Mode status: HDR \nMode type: "},
    };
    for (const auto& [numbers, text] : cases)
        EXPECT_EQ(
            VYKMakerNoteCodec::GetCommonMultiExposureInterpretation(MultiExposureData::Deserialize(numbers)),
            text);
}
