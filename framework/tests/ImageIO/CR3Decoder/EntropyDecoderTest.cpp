#include "ImageIO/CR3Decoder/EntropyDecoder.h"
#include "ImageIO/CR3Decoder/LaseException.h"
#include "Support/BitWriter.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;

namespace
{

std::vector<std::uint8_t> MakeData(const char* bits)
{
    VykTest::BitWriter writer;
    for (; *bits; ++bits)
        writer.Write(*bits == '1', 1);
    return {writer.GetBytes().begin(), writer.GetBytes().end()};
}

TEST(BandDecoder, RoundsDifferences)
{
    // No run, then the symbols for -1 and 1.
    const auto data = MakeData("001001");
    xlase::BandDecoder decoder(data, 2, {.isPredictive = true, .rounding = 1});
    EXPECT_THAT(decoder.DecodeLine(), ElementsAre(-1, 1));
}

TEST(BandDecoder, RoundsRisingAndFallingGradientsDifferently)
{
    // A run of one coefficient and two symbols, then three that follow the fall above.
    const auto data = MakeData("10000110001101");
    xlase::BandDecoder decoder(data, 3, {.isPredictive = true, .rounding = 1});
    EXPECT_THAT(decoder.DecodeLine(), ElementsAre(0, -3, -3));
    EXPECT_THAT(decoder.DecodeLine(), ElementsAre(2, -1, -1));
}

TEST(BandDecoder, StopsAtTheEndOfTheData)
{
    // Eight lines of zeros.
    const std::vector<std::uint8_t> data{0xFF};
    xlase::BandDecoder decoder(data, 1, {.isPredictive = true});
    for (int i = 0; i < 8; ++i)
        EXPECT_THAT(decoder.DecodeLine(), ElementsAre(0));
    EXPECT_THROW(decoder.DecodeLine(), LaseException);
}

}  // namespace
