/*
 * Parses lens names into focal lengths and f-numbers and compares them as tenths. One parser
 * handles all rows in turn, so the rows also show that nothing carries over from one name to the
 * next.
 */
#include <Vyk/Metadata/MakerNotes/LensNameParser.h>

#include <gtest/gtest.h>

using Format = Vyk::LensNameFormat;

namespace
{

/// The four ranges in tenths.
std::string Text(const std::optional<LensInfo>& lens)
{
    if (!lens) return "none";
    std::string text;
    for (const auto& value : *lens)
    {
        // The texts show numerators only, which is meaningful as long as each value is in tenths.
        EXPECT_EQ(value.denominator, 10u);
        text += (text.empty() ? "" : " ") + std::to_string(value.numerator);
    }
    return text;
}

}  // namespace

TEST(LensNameParser, ReadsTheRangesOfALens)
{
    struct Case
    {
        Format format;
        std::string name;
        const char* lens;
        float multiplier = 0;  ///< 0 for none
    };
    // A converter named after the lens is already worked into the result: 70-200mm with 1.4 gives
    // 98-280mm, and 2.8 * 1.4 = 3.92 is given as 4.0. A leading "1.4x" does not count, and MC-11
    // has no factor. The same VARIO-ELMAR name fails or succeeds depending on the format, and the
    // endless digits must end in "none" rather than in an exception.
    const Case cases[] = {
        {Format::FocalThenAperture, "1/f2", "10 10 20 20"},
        {Format::FocalThenAperture, "1/f", "none"},
        {Format::FocalThenAperture, "Minolta AF 28-85mm F3.5-4.5", "280 850 35 45"},
        {Format::FocalThenAperture, "Canon EF-M 18-150mm 1:3.5-6.3 IS STM", "180 1500 35 63"},
        {Format::FocalThenAperture, "Sony FE 70-200mm F2.8 GM OSS + 1.4X Teleconverter", "980 2800 40 40",
         1.4f},
        {Format::FocalThenAperture, "Sigma 100-400mm F5-6.3 DG DN OS | C + TC-1411", "1400 5600 71 90", 1.4f},
        {Format::FocalThenAperture, "M.100-400mm F5.0-6.3 + MC-20", "2000 8000 100 130", 2},
        {Format::FocalThenAperture, "Sigma 18-35mm F1.8 DC HSM | A + MC-11", "180 350 18 18"},
        {Format::FocalThenAperture, "Sony FE 21mm F2.8 (SEL28F20 + SEL075UWC)", "158 158 20 20", 0.75f},
        {Format::FocalThenAperture, "1.4x 70-200mm F2.8", "700 2000 28 28"},
        {Format::FocalThenAperture, "VARIO-ELMAR 1:3.5-6.4/18-46 ASPH.", "none"},
        {Format::ApertureThenFocal, "VARIO-ELMAR 1:3.5-6.4/18-46 ASPH.", "180 460 35 64"},
        {Format::ApertureThenFocal, "1:2 1", "10 10 20 20"},
        {Format::ApertureThenFocal, "1:2 / / / / / / / / / / / / / / / / / / / / / / / / / / / / / / X",
         "none"},
        {Format{2}, "50mm f/1.8", "none"},
        {Format::FocalThenAperture, std::string(40, '9') + "mm f/1.8", "none"},
        {Format::FocalThenAperture, std::string(100000, '9'), "none"},
    };
    Vyk::LensNameParser parser;
    for (const Case& test : cases)
    {
        EXPECT_EQ(Text(parser.Parse(test.format, test.name)), test.lens) << test.name;
        // The multiplier belongs to the latest Parse call, so it must be read after it. The rows
        // without a converter that follow one with a factor check that it is reset.
        EXPECT_FLOAT_EQ(parser.GetTeleconverterMultiplier().value_or(0), test.multiplier) << test.name;
    }
}
