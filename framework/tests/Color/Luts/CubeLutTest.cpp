/*
 * Feeds cube file texts to ParseCubeLUT3D_throws and checks either the table it returns or the
 * condition it names when it throws. Most texts are put together from a valid size line and eight
 * valid rows, with one detail altered by Replaced or by joining on more text. Refusal turns the
 * outcome into a string, so that accepted and refused texts can be compared in the same way. The
 * last test reads sample files instead.
 */
#include <Vyk/Color/Luts/CubeLut.h>

#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <cmath>
#include <limits>

#include <gmock/gmock.h>

using namespace Vyk;
using testing::ElementsAre;

namespace
{

// Red runs fastest, and each row holds its own grid position: the fourth row is entry (1, 1, 0)
// and has the value 1 1 0.
const std::string kRows = "0 0 0\n1 0 0\n0 1 0\n1 1 0\n0 0 1\n1 0 1\n0 1 1\n1 1 1\n";
const std::string kSize = "LUT_3D_SIZE 2\n";

// These constants repeat the conditions in the parser's messages character for character, so
// rewording a condition there means changing it here.
const char* const kNoMatch = "qi::phrase_parse(it, content.end(), parser, blank)";
const char* const kNotToTheEnd = "it == content.end() && \"Failed to parse Cube file up to the end\"";
const char* const kRepeated = "!valueToUpdate.has_value()";
const char* const kNotThreeDimensional = "rawLUT.lutType == InternalLUT::LutType::k3D";
const char* const kWrongSize =
    "rawLUT.values.size() == rawLUT.size * rawLUT.size * rawLUT.size && \"LUT has wrong size error\"";
const char* const kNotThreeChannels =
    "all_of(values, [](auto rgb) { return rgb.size() == 3; }) && \"LUT must have 3 channels !\"";
const char* const kEmptyDomain = "all_of(views::zip(minInput, maxInput), componentMinBelowMax)";

// The search goes on behind the inserted text. Otherwise replacing "\n" by "\r\n" would find the
// new "\n" again and never end. The text to look for must not be empty.
std::string Replaced(std::string text, const std::string& what, const std::string& with)
{
    for (std::size_t at = text.find(what); at != std::string::npos; at = text.find(what, at + with.size()))
        text.replace(at, what.size(), with);
    return text;
}

/// What the parser says of a text, without the ending that all refusals share.
std::string Refusal(const std::string& text)
{
    // Only std::runtime_error counts as a refusal; an exception of another type leaves this
    // function and fails the test.
    try
    {
        ParseCubeLUT3D_throws(text);
        return "accepted";
    }
    catch (const std::runtime_error& error)
    {
        return Replaced(error.what(), " ; condition failed.", "");
    }
}

}  // namespace

TEST(CubeLut, ReadsTheTable)
{
    const auto lut = ParseCubeLUT3D_throws(kSize + kRows);
    EXPECT_THAT(lut.GetShape(), ElementsAre(2, 2, 2));
    EXPECT_THAT(lut.GetValue(1, 1, 0), ElementsAre(1, 1, 0));
    EXPECT_THAT(lut.GetInputDomainMin(), ElementsAre(0, 0, 0));
    EXPECT_THAT(lut.GetInputDomainMax(), ElementsAre(1, 1, 1));

    // Variants that must give the same table. Among them are a quoted title across two lines, a
    // title whose quote stays open until the line ends, line ends of both other kinds, and a last
    // row without a line end. Of two size lines the later one counts, so the 1D size does no harm
    // here.
    for (const std::string& text : {
             "\n # comment\n\t\nTITLE\nDOMAIN_MAX 1 1 1 \n" + kSize + "#\n" + kRows,
             "TITLE \"two\nlines\" \n" + kSize + kRows + "\n \n# end",
             "TITLE \"open\n" + kSize + kRows + " # behind the last row",
             Replaced(kSize + kRows, "\n", "\r\n"),
             Replaced(kSize + kRows, "\n", "\r"),
             "LUT_1D_SIZE 7\nLUT_3D_SIZE+2\n" + Replaced(kRows, "\n", "\n\n # comment\n"),
             kSize + kRows.substr(0, kRows.size() - 1),
         })
    {
        SCOPED_TRACE(text);
        // Asserted first, so that a refused text is reported with its reason before the next line
        // would throw.
        ASSERT_EQ(Refusal(text), "accepted");
        EXPECT_EQ(ParseCubeLUT3D_throws(text), lut);
    }
}

TEST(CubeLut, ReadsNumbers)
{
    const float infinity = std::numeric_limits<float>::infinity();
    struct Case
    {
        const char* text;
        std::vector<float> values;
    };
    // Numbers need no blank between them where the next sign or second point ends the one before:
    // 0.5-0.25.75 is three values. What a double can hold but a float cannot becomes infinity or
    // zero, as with 1e300 and 1e-614. The sign of -0.0f is not checked, since it compares equal to
    // 0.
    for (const Case& c : {Case{"1. .5 +2", {1, 0.5f, 2}}, Case{"-1e-3\t2E+1 0.1", {-0.001f, 20, 0.1f}},
                          Case{"0.5-0.25.75", {0.5f, -0.25f, 0.75f}},
                          Case{"INF -Infinity +inf", {infinity, -infinity, infinity}},
                          Case{"1e300 -1e-300 1e-614", {infinity, -0.0f, 0}},
                          Case{"99e308 0.00e306 0.001e-400", {infinity, 0, 0}}})
        EXPECT_EQ(ParseCubeLUT3D_throws("LUT_3D_SIZE 1\n" + std::string(c.text)).GetData(), c.values)
            << c.text;
    // The text in parentheses belongs to the NaN, even with a blank inside. NaN differs from
    // itself, hence the loop with isnan.
    const auto nan = ParseCubeLUT3D_throws("LUT_3D_SIZE 1\nNaN nan(a b) -nan");
    for (const float value : nan.GetData())
        EXPECT_TRUE(std::isnan(value));

    // The exponent decides, not the value: 0e400 is refused although it is zero, while 99e308
    // above passes as infinity. With its digit behind the point, 0.1e-614 counts as 1e-615 and
    // falls below what is taken.
    for (const char* text :
         {".", "e5", "1e309", "0e400", "1e99999999999", "0.1e-614", "nan(", "+-1", "1e309nan"})
        EXPECT_EQ(Refusal("LUT_3D_SIZE 1\n" + std::string(text) + " 0 0"), kNoMatch) << text;
}

TEST(CubeLut, SaysWhatIsWrong)
{
    struct Case
    {
        std::string text;
        const char* refusal;
    };
    // Grouped by refusal. A comment may stand on a line of its own or behind the last row, but not
    // behind an earlier row. The second DOMAIN_MIN is refused as repeated, although its values are
    // invalid too. 1e-50 becomes 0 as a float, so that maximum is not above the minimum of 0, and
    // a comparison with NaN is false.
    for (const Case& c : {
             Case{"", kNoMatch},
             Case{kSize, kNoMatch},
             Case{"lut_3d_size 2\n" + kRows, kNoMatch},
             Case{"\xEF\xBB\xBF" + kSize + kRows, kNoMatch},
             Case{"LUT_3D_SIZE 2.0\n" + kRows, kNoMatch},
             Case{"LUT_3D_SIZE 99999999999\n" + kRows, kNoMatch},
             Case{"TITLE \"a\" b\n" + kSize + kRows, kNoMatch},
             Case{"DOMAIN_MIN 0 0 0 # comment\n" + kSize + kRows, kNoMatch},
             Case{"LUT_3D_INPUT_RANGE 0 1\n" + kSize + kRows, kNoMatch},
             Case{kSize + kRows + "LUT_3D_INPUT_RANGE 0 1\n", kNotToTheEnd},
             Case{kSize + Replaced(kRows, "0 1 0\n", "0 1 0 # comment\n"), kNotToTheEnd},
             Case{kSize + Replaced(kRows, " ", ","), kNotToTheEnd},
             Case{"TITLE a\nTITLE a\n" + kSize + kRows, kRepeated},
             Case{"DOMAIN_MIN 0 0 0\nDOMAIN_MIN 0 x", kRepeated},
             Case{kRows, kNotThreeDimensional},
             Case{kSize + "LUT_1D_SIZE 2\n" + kRows, kNotThreeDimensional},
             Case{kSize + kRows + "0 0 0", kWrongSize},
             Case{"LUT_3D_SIZE -2\n" + kRows, kWrongSize},
             Case{"LUT_3D_SIZE 2097152\n" + kRows, kWrongSize},  // its third power is 2^63
             Case{kSize + Replaced(kRows, "1 1 1", "1 1 1 1"), kNotThreeChannels},
             Case{"DOMAIN_MIN 2 2 2\n" + kSize + kRows, kEmptyDomain},
             Case{"DOMAIN_MAX 1e-50 1 1\n" + kSize + kRows, kEmptyDomain},
             Case{"DOMAIN_MIN 0 0 nan\n" + kSize + kRows, kEmptyDomain},
         })
        EXPECT_EQ(Refusal(c.text), c.refusal) << c.text;
}

TEST(CubeLut, ReadsFilesOfOtherPrograms)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const auto read = [](const char* name) { return VykTest::ReadFile(VykTest::Sample(name)); };
    const auto curve = ParseCubeLUT3D_throws(read("cube/3d-srgb-eotf.cube"));
    EXPECT_THAT(curve.GetShape(), ElementsAre(8, 8, 8));
    // Three different minima show that each channel keeps its own.
    EXPECT_THAT(curve.GetInputDomainMin(), ElementsAre(-0.1f, -0.15f, -0.2f));
    EXPECT_THAT(curve.GetValue(1, 0, 0), ElementsAre(0.0150427f, -0.0116099f, -0.0154799f));
    // 64 entries of three channels, as a grid of 4 x 4 x 4 has.
    EXPECT_EQ(ParseCubeLUT3D_throws(read("cube/3d-colour-correct.cube")).GetData().size(), 64u * 3);
    EXPECT_EQ(Refusal(read("cube/1d-aces-proxy.cube")), kNotThreeDimensional);
    EXPECT_EQ(Refusal(read("cube/demo-domain.cube")), kNotThreeDimensional);
}
