/*
 * Checks the blending of a colour into an RGB image under an 8-bit mask, and the table of named
 * colours behind it. CheckMixing computes the expected samples in plain integers and compares them
 * exactly, for an output of its own and for drawing in place. The refusal test also makes sure
 * that a refused call leaves the output as it was.
 */
#include <Vyk/PixelProcessing/Drawing/MaskOverlay.h>

#include "Support/LogCapture.h"
#include "Support/PixelSamples.h"

#include <climits>

#include <gtest/gtest.h>

using namespace Vyk;
using VykTest::GetPixels;
using VykTest::MakePixels;

namespace
{

/// Every weight on samples from all over the range, against the rule in integers.
template <class T>
void CheckMixing(SampleType type)
{
    // Row y has weight y, so 256 rows cover all weights. A row has 259 samples in each plane, and
    // since 251 is odd, the steps in it reach all 256 values of 8u. The width is no multiple of 2,
    // which leaves a rest for loops that take several samples at once.
    constexpr int kWidth = 259, kHeight = 256, kCount = kWidth * kHeight;
    std::vector<T> samples(3 * kCount);
    std::vector<std::uint8_t> weights(kCount);
    for (int i = 0; i < 3 * kCount; ++i)
    {
        samples[i] = static_cast<T>(i * 251);
        weights[i % kCount] = static_cast<std::uint8_t>(i % kCount / kWidth);
    }
    const PixelData mask = MakePixels(kSampleType8u, kSampleLayoutY, kWidth, kHeight, weights);
    const OverlayParams params("Yellow");
    // With INT_MAX the change is divided down to 0, which leaves only the lower limit at work.
    for (const int divisor : {1, 2, 7, 1000, INT_MAX})
    {
        std::vector<T> expected = samples;
        for (int i = 0; i < 3 * kCount; ++i)
        {
            // Both divisions cut towards zero, one after the other. Sample 100, colour 255, weight
            // 128 and divisor 2 give 155 * 128 / 255 = 77, then 38, so 138. With colour 0 they
            // give -50, then -25, so 75. The lower limit of 0 also lifts negative 16s samples
            // whose weight is 0.
            const int change = (params.GetColor<T>()[i / kCount] - samples[i]) * weights[i % kCount] / 255;
            expected[i] = static_cast<T>(std::max(samples[i] + change / divisor, 0));
        }
        PixelData image = MakePixels(type, kSampleLayoutRGB_Planar, kWidth, kHeight, samples);
        PixelData output(type, kSampleLayoutRGB_Planar, kWidth, kHeight, "");
        ASSERT_TRUE(OverlayPixelData(image, mask, output, params, divisor));
        EXPECT_TRUE(GetPixels<T>(output) == expected) << divisor;
        // Now the input is the output too. This has to come last, as it overwrites the samples.
        ASSERT_TRUE(OverlayPixelData(image, mask, image, params, divisor));
        EXPECT_TRUE(GetPixels<T>(image) == expected) << divisor;
    }
}

PixelData MakeImage(SampleType type, SampleLayout layout, int width = 1)
{
    return {type, layout, width, 1, ""};
}

}  // namespace

TEST(MaskOverlay, KnowsColorsByExactName)
{
    EXPECT_EQ(OverlayParams::AllValues(), (std::set<std::string>{"Black", "Blue", "Cyan", "Green", "Magenta",
                                                                 "OFF", "Red", "White", "Yellow"}));
    // OFF is a known name, but it is the only one that does not enable the overlay.
    for (const std::string& name : OverlayParams::AllValues())
        EXPECT_EQ(OverlayParams(name).Enabled(), name != "OFF") << name;
    // Unknown names are not an error: they give a disabled overlay. Case and spaces count.
    for (const char* name : {"", "red", "Red "})
        EXPECT_FALSE(OverlayParams(name).Enabled()) << name;
    // Full intensity depends on the sample type: 255, 32767 or 1.
    EXPECT_EQ(OverlayParams("Magenta").GetColor<unsigned char>(),
              (std::array<unsigned char, 3>{255, 0, 255}));
    EXPECT_EQ(OverlayParams("Cyan").GetColor<short>(), (std::array<short, 3>{0, 32767, 32767}));
    EXPECT_EQ(OverlayParams("Red").GetColor<float>(), (std::array<float, 3>{1, 0, 0}));
    EXPECT_EQ(OverlayParams("OFF").GetColor<float>(), (std::array<float, 3>{}));
}

TEST(MaskOverlay, MixesExactly)
{
    CheckMixing<unsigned char>(kSampleType8u);
    CheckMixing<short>(kSampleType16s);
}

TEST(MaskOverlay, RefusesWrongOperands)
{
    const std::vector<std::uint8_t> samples{1, 2, 3};
    PixelData rgb = MakePixels(kSampleType8u, kSampleLayoutRGB_Planar, 1, 1, samples);
    const PixelData mask = MakePixels<std::uint8_t>(kSampleType8u, kSampleLayoutY, 1, 1, {255});
    VykTest::LogCapture log;
    // A null message means that the refusal must be silent. The shared output rgb has to keep its
    // samples in all cases.
    const auto refuses = [&](const PixelData& input, const PixelData& overlay, int divisor,
                             const char* message) {
        log.Clear();
        EXPECT_FALSE(OverlayPixelData(input, overlay, rgb, OverlayParams("Red"), divisor));
        EXPECT_TRUE(message ? log.Contains(message) : log.Lines().empty()) << message;
        EXPECT_EQ(GetPixels<std::uint8_t>(rgb), samples);
    };
    refuses(MakeImage(kSampleType16u, kSampleLayoutRGB_Planar), mask, 1, nullptr);
    refuses(MakeImage(kSampleType8u, kSampleLayoutRGB_Interlaced), mask, 1, "(74)");
    refuses(MakeImage(kSampleType16s, kSampleLayoutRGB_Planar), mask, 1, "(75)");
    // This mask is wrong in both size and type, yet it gets (76), while one of the right size gets
    // (77). So the size is checked before the type.
    refuses(rgb, MakeImage(kSampleType16u, kSampleLayoutY, 2), 1, "(76)");
    refuses(rgb, PixelData({}, nullptr, 1, kSampleType8u, kSampleLayoutY, 1, 1, 1), 1, "(76)");
    refuses(rgb, MakeImage(kSampleType16u, kSampleLayoutY), 1,
            "Vyk::OverlayPixelData_T(77): 'Vyk::CheckPixelDataTypesLayouts(overlay, { kSampleType8u }, "
            "{ kSampleLayoutY }) && \"Overlay must be in 8u in Y format.\"' precondition failed.");
    refuses(rgb, mask, 0, "divisor > 0");
    refuses(rgb, mask, -1, "divisor > 0");
}
