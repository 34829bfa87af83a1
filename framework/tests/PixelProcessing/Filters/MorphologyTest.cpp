/*
 * Compares the morphology operations of ip_ipp and ip_cpp with a plain search for the smallest or
 * largest pixel under the mask. FindExtremes is that reference, and opening, closing, gradient and
 * reconstruction are predicted by combining its results. It takes its masks from CreateMaskMorpho,
 * which is therefore checked separately against known cells. The remaining tests cover oversized
 * masks, repeated passes and refusals, the last through the captured log.
 */
#include <Vyk/PixelProcessing/Filters/Morphology.h>

#include "Support/LogCapture.h"
#include "Support/PixelRegion.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cmath>

#include <gmock/gmock.h>

using namespace Vyk;
using VykTest::LogCapture;
using VykTest::PixelRegion;
using enum BordersManagementMode;
using enum StructuringElementShape;

namespace
{

using Operation = bool (*)(const PixelData&, PixelData&, BordersManagementMode, const Size&, int,
                           const StructuringElementShape&);

// FindExtremes uses these to tell inside from outside, so its input must have this size.
constexpr int kWidth = 19, kHeight = 11;

// One set of arguments, shared by the operation under test and by the reference, so that both see
// the same image type, border and mask.
struct Case
{
    SampleType type;
    SampleLayout layout;
    BordersManagementMode mode;
    Size mask;
    // The reference reads this for constantBorder alone. The zeroPadding case sets 200 to show
    // that the value is ignored there.
    int borderValue;
    StructuringElementShape shape;
};

std::vector<std::uint8_t> MakeMask(const Case& c)
{
    std::vector<std::uint8_t> mask;
    // A function that returns a value cannot use ASSERT_TRUE, so a failure is recorded and the
    // mask is returned as it is.
    EXPECT_TRUE(CreateMaskMorpho(c.mask, mask, c.shape));
    return mask;
}

/// The smallest or largest pixel in the element around each pixel.
PixelRegion FindExtremes(const PixelRegion& input, const Case& c, bool findsLargest)
{
    const std::vector<std::uint8_t> mask = MakeMask(c);
    // The height follows from the number of cells: 15 cells at width 3 make 5 rows. The width in
    // the case must match the mask really made, so the 3x3 shapes, which ignore the requested
    // size, need {3, 3}.
    const int width = c.mask.GetWidth(), cells = static_cast<int>(mask.size()), height = cells / width;
    const auto read = [&](int x, int y, int plane) {
        const bool isInside = x >= 0 && x < kWidth && y >= 0 && y < kHeight;
        // A constant border is resolved here; for the other modes the coordinates go to Get
        // unchanged, with the mode.
        return c.mode == constantBorder && !isInside ? c.borderValue : input.Get(x, y, plane, c.mode);
    };
    return PixelRegion(c.type, c.layout, kWidth, kHeight, [&](int x, int y, int plane) {
        // The starting value lies far outside the range of bytes and words, so the first set cell
        // replaces it.
        double extreme = findsLargest ? -1e9 : 1e9;
        for (int cell = 0; cell < cells; ++cell)
        {
            if (!mask[cell]) continue;
            // Turns the cell index into an offset from the mask's anchor. In a mask 5 wide and 3
            // high, cell 7 is column 2, row 1, so both offsets are 0 and the pixel itself is read.
            // An even width of 4 would reach from -1 to 2.
            const double value =
                read(x + cell % width - (width - 1) / 2, y + cell / width - (height - 1) / 2, plane);
            extreme = findsLargest ? std::max(extreme, value) : std::min(extreme, value);
        }
        return extreme;
    });
}

void ExpectSame(const PixelRegion& actual, const PixelRegion& expected)
{
    actual.Expect([&](int x, int y, int plane) { return expected.Get(x, y, plane); });
}

}  // namespace

TEST(Morphology, MakesMasks)
{
    // Starts with leftover values, so a function that appended instead of replacing would fail.
    std::vector<std::uint8_t> mask{7, 7};
    // The requested 7x7 is ignored, since the shape fixes the size.
    ASSERT_TRUE(CreateMaskMorpho(Size(7, 7), mask, Cross3x3));
    EXPECT_EQ(mask, (std::vector<std::uint8_t>{0, 1, 0, 1, 1, 1, 0, 1, 0}));
    ASSERT_TRUE(CreateMaskMorpho(Size(4, 2), mask, Rectangle));
    EXPECT_EQ(mask, std::vector<std::uint8_t>(8, 1));
    // Pairs of side length and number of set cells. Side 5 has 21 of 25 cells, one missing at each
    // corner; side 2 is a full square.
    for (const auto& [size, cells] : {std::pair{2, 4}, {4, 12}, {5, 21}, {6, 32}, {7, 37}, {9, 69}})
    {
        ASSERT_TRUE(CreateMaskMorpho(Size(size, size), mask, Disc));
        EXPECT_EQ(std::ranges::count(mask, 1), cells) << size;
    }
    const LogCapture log;
    EXPECT_FALSE(CreateMaskMorpho(Size(5, 3), mask, Disc));
    EXPECT_FALSE(CreateMaskMorpho(Size(5, 5), mask, StructuringElementShape(4)));
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{"ERROR width/height don't match for disc-shaped structuring element",
                                        "ERROR unsupported structuring element"}));
}

TEST(Morphology, EqualsItsDefinition)
{
    using Operations = std::array<Operation, 5>;
    // The order of the operations here and in the portable table must match the order of the
    // expected images below.
    constexpr Operations ipp{ip_ipp::ErodeImage, ip_ipp::DilateImage, ip_ipp::OpenImageMorpho,
                             ip_ipp::CloseImageMorpho, ip_ipp::ComputeMorphoGradient};
    constexpr Operations portable{ip_cpp::ErodeImage, ip_cpp::DilateImage, ip_cpp::OpenImageMorpho,
                                  ip_cpp::CloseImageMorpho, ip_cpp::ComputeMorphoGradient};
    const std::pair<Operations, Case> cases[] = {
        {ipp, {kSampleType8u, kSampleLayoutYA_Planar, replicateEdgesBorder, {3, 5}, 0, Rectangle}},
        {ipp, {kSampleType16s, kSampleLayoutRGB_Planar, constantBorder, {5, 5}, -300, Disc}},
        {portable, {kSampleType8u, kSampleLayoutRGB_Planar, constantBorder, {3, 3}, 200, Cross3x3}},
        {portable, {kSampleType16s, kSampleLayoutY, loopImage, {7, 3}, 0, Rectangle}},
        {portable, {kSampleType16s, kSampleLayoutY, mirrorBorder, {5, 3}, 0, Rectangle}},
        {portable, {kSampleType8u, kSampleLayoutY, zeroPadding, {3, 3}, 200, Square3x3}},
    };
    for (const auto& [operations, c] : cases)
    {
        const PixelRegion input(c.type, c.layout, kWidth, kHeight);
        const PixelRegion erosion = FindExtremes(input, c, false), dilation = FindExtremes(input, c, true);
        // Opening is the dilation of the erosion, and closing the erosion of the dilation. Both
        // steps use the same case, so the border rule applies afresh to the intermediate image.
        const PixelRegion expected[]{
            FindExtremes(input, c, false), FindExtremes(input, c, true), FindExtremes(erosion, c, true),
            FindExtremes(dilation, c, false),
            PixelRegion(c.type, c.layout, kWidth, kHeight, [&](int x, int y, int plane) {
                return dilation.Get(x, y, plane) - erosion.Get(x, y, plane);
            })};
        for (std::size_t i = 0; i < operations.size(); ++i)
        {
            // The gradient comes last in both tables and is skipped for bytes, which the ip_ipp
            // version refuses.
            if (operations[i] == operations.back() && c.type == kSampleType8u) continue;
            // The in-place image is built with the same arguments as the input and must start with
            // the same pixels, or the shared expectation would not hold.
            PixelRegion output(c.type, c.layout, kWidth, kHeight, 2),
                inPlace(c.type, c.layout, kWidth, kHeight);
            ASSERT_TRUE(operations[i](*input, *output, c.mode, c.mask, c.borderValue, c.shape));
            ExpectSame(output, expected[i]);
            // Writing over the source must not let changed pixels feed into their neighbours'
            // results.
            ASSERT_TRUE(operations[i](*inPlace, *inPlace, c.mode, c.mask, c.borderValue, c.shape));
            ExpectSame(inPlace, expected[i]);
        }
    }
}

TEST(Morphology, MasksMayBeLargerThanTheImage)
{
    const PixelRegion input(kSampleType16s, kSampleLayoutY, kWidth, kHeight);
    for (const Operation operation : {ip_ipp::ErodeImage, ip_cpp::DilateImage, ip_cpp::CloseImageMorpho})
        for (const StructuringElementShape shape : {Rectangle, Disc})
        {
            PixelRegion output(kSampleType16s, kSampleLayoutY, kWidth, kHeight, 2),
                expected(kSampleType16s, kSampleLayoutY, kWidth, kHeight, 3);
            // From the centre of a 51x51 mask, 25 pixels reach past the farthest pixel of a 19x11
            // image, even for a disc, as its corners are less than 21 apart. A larger mask can
            // therefore change nothing, which makes this the expected result.
            ASSERT_TRUE(operation(*input, *expected, constantBorder, {51, 51}, 9, shape));
            // A byte for each cell of this mask could never be allocated, so the size has to be
            // cut down first. INT_MAX is odd, which matters because closing is tested too and even
            // sizes are not accepted.
            ASSERT_TRUE(operation(*input, *output, constantBorder, {INT_MAX, INT_MAX}, 9, shape));
            ExpectSame(output, expected);
        }
}

TEST(Morphology, RepeatsOperations)
{
    // A square of 255 around (9, 5), the centre of the 19x11 image.
    const auto isNear = [](int x, int y, int distance) {
        return std::abs(x - 9) <= distance && std::abs(y - 5) <= distance ? 255 : 0;
    };
    PixelRegion image(kSampleType8u, kSampleLayoutY, kWidth, kHeight,
                      [&](int x, int y, int) { return isNear(x, y, 0); });
    // Each 3x3 pass grows the square by one pixel per side, so three passes turn one pixel into
    // 7x7. It spans x 6 to 12 and y 2 to 8, clear of the border.
    ASSERT_TRUE(DilateImageMultipleTimes(*image, *image, replicateEdgesBorder, {3, 3}, 0, Square3x3, 3));
    image.Expect([&](int x, int y, int) { return isNear(x, y, 3); });
    // Continues from the dilated image: two passes shrink 7x7 to 3x3, which is distance 1.
    ASSERT_TRUE(ErodeImageMultipleTimes(*image, *image, replicateEdgesBorder, {3, 3}, 0, Square3x3, 2));
    image.Expect([&](int x, int y, int) { return isNear(x, y, 1); });
}

/// Repeats the definition until nothing changes.
TEST(Morphology, ReconstructsWhatTheMarkerTouches)
{
    for (const StructuringElementShape shape : {Cross3x3, Square3x3})
    {
        // A border of 0 adds nothing to a maximum of bytes, so nothing flows in from outside.
        const Case step{kSampleType8u, kSampleLayoutYA_Planar, constantBorder, {3, 3}, 0, shape};
        // Walls of 0 make paths that no single pass follows.
        const PixelRegion noise(step.type, step.layout, kWidth, kHeight);
        const PixelRegion mask(step.type, step.layout, kWidth, kHeight, [&](int x, int y, int plane) {
            return noise.Get(x, y, plane) < 100 ? 0 : noise.Get(x, y, plane);
        });
        // Scatters seeds such as (0, 0), (17, 0) and (14, 1). They copy the mask's value, so the
        // marker starts nowhere above the mask.
        const auto mark = [&](int x, int y, int plane) {
            return (x + 3 * y) % 17 == 0 ? mask.Get(x, y, plane) : 0;
        };
        auto expected = std::make_unique<PixelRegion>(step.type, step.layout, kWidth, kHeight, mark);
        // A value moves one pixel per pass, and the longest path without repeats visits 209
        // pixels, so this many passes are enough.
        for (int pass = 0; pass < kWidth * kHeight; ++pass)
        {
            // The dilation needs an image of its own, because Fill overwrites the pixels it was
            // computed from.
            const PixelRegion dilation = FindExtremes(*expected, step, true);
            expected->Fill([&](int x, int y, int plane) {
                // The mask caps what spreads: a dilation of 180 over a mask of 120 leaves 120, and
                // over a wall it leaves 0.
                return std::min(dilation.Get(x, y, plane), mask.Get(x, y, plane));
            });
        }
        PixelRegion marker(step.type, step.layout, kWidth, kHeight, mark);
        // The marker is both the seed and the result.
        ASSERT_TRUE(ip_ipp::ReconstructImageByDilation(*mask, *marker, shape));
        ExpectSame(marker, *expected);
    }
}

TEST(Morphology, SaysWhatItRefuses)
{
    const PixelRegion bytes(kSampleType8u, kSampleLayoutY, 5, 5), words(kSampleType16s, kSampleLayoutY, 5, 5);
    const PixelRegion floats(kSampleType32f, kSampleLayoutY, 5, 5);
    const PixelRegion interlaced(kSampleType8u, kSampleLayoutRGB_Interlaced, 5, 5);
    const Size three(3, 3);
    struct Refusal
    {
        // Kept as a callable so that it runs later, while a log capture of its own is open.
        std::function<bool()> call;
        // The whole log expected from the call, with the line of the inner function before that of
        // its caller.
        std::vector<std::string> lines;
    };
    const std::string worker = "ERROR Vyk::`anonymous-namespace'::";
    // The first entry shows that the border value is checked even when edges are replicated and it
    // would have no use.
    const Refusal refusals[] = {
        {[&] { return ip_ipp::ErodeImage(*bytes, *bytes, replicateEdgesBorder, three, 256, Rectangle); },
         {"ERROR Vyk::ip_ipp::ErodeImage : error: border value is not in 8u range"}},
        {[&] { return ip_ipp::DilateImage(*words, *words, constantBorder, three, 40000, Rectangle); },
         {"ERROR Vyk::ip_ipp::DilateImage::<lambda_1>::operator () :  error: border value is not in 16s "
          "range"}},
        {[&] { return ip_ipp::ErodeImage(*bytes, *bytes, zeroPadding, three, 0, Rectangle); },
         {"ERROR unhandled bordertype for mmorphology", worker + "ErodeImage8u : unhandled border type"}},
        {[&] {
             // The zero width is not caught beforehand; it reaches the IPP size query, whose
             // status code ends up in the message.
             return ip_ipp::ErodeImage(*words, *words, constantBorder, {0, 3}, 0, Rectangle);
         },
         {worker + "ErodeImage16s : error in ippiMorphologyBorderGetSize_16s_C1R with code -6"}},
        {[&] { return ip_ipp::ErodeImage(*interlaced, *interlaced, constantBorder, three, 0, Rectangle); },
         {worker + "ErodeImage8u : error in ippiErodeBorder_8u_C1R with code -8"}},
        {[&] {
             // One even side is enough for a refusal.
             return ip_ipp::OpenImageMorpho(*bytes, *bytes, constantBorder, {4, 3}, 0, Rectangle);
         },
         {"ERROR Vyk::ip_ipp::OpenImageMorpho cannot handle even sized masks"}},
        {[&] { return ip_ipp::CloseImageMorpho(*floats, *floats, constantBorder, three, 0, Rectangle); },
         {"ERROR SwitchOnExplicitType: Unsupported pixel type (SampleType32f)"}},
        {[&] { return ip_ipp::ReconstructImageByDilation(*bytes, *bytes, Disc); },
         {"ERROR cannot map chosen structuring element to ipp norm",
          worker + "ReconstructImageByDilation8u : could not convert structuring element to ipp norm type"}},
        {[&] { return ErodeImageMultipleTimes(*bytes, *bytes, constantBorder, three, 300, Rectangle, 2); },
         {"ERROR Vyk::ip_ipp::ErodeImage : error: border value is not in 8u range",
          "ERROR Vyk::ErodeImageMultipleTimes: error while eroding image"}},
        {[&] {
             // Both sides are odd here, so what fails is the disc, which must be square.
             return ip_cpp::ErodeImage(*bytes, *bytes, constantBorder, {5, 3}, 0, Disc);
         },
         {"ERROR kernel of disc-shaped structuring element must be a square",
          "ERROR `anonymous-namespace'::ApplyOpenCVMorphOperation : Failed to create structuring element"}},
        {[&] { return ip_cpp::ReconstructImageByDilation(*words, *words, Disc); },
         {"ERROR Vyk::ip_cpp::ReconstructImageByDilation : unhandled sample type"}},
    };
    for (const Refusal& refusal : refusals)
    {
        // A fresh capture for each entry keeps earlier messages out of the exact comparison.
        const LogCapture log;
        EXPECT_FALSE(refusal.call());
        EXPECT_EQ(log.Lines(), refusal.lines);
    }

    const LogCapture log;
    EXPECT_FALSE(ip_ipp::ComputeMorphoGradient(*bytes, *bytes, constantBorder, three, 0, Rectangle));
    EXPECT_FALSE(ip_cpp::ErodeImage(*bytes, *bytes, constantBorder, three, -1, Rectangle));
    EXPECT_FALSE(ip_cpp::CloseImageMorpho(*bytes, *bytes, constantBorder, {3, 4}, 0, Rectangle));
    // These refusals come from precondition checks, so just the telling part of each message is
    // looked up instead of whole lines.
    EXPECT_TRUE(
        log.Contains("'CheckPixelDataTypesLayouts(input, { kSampleType16s }, { kSampleLayoutRGB_Planar, "
                     "kSampleLayoutY })' precondition failed."));
    EXPECT_TRUE(log.Contains("\"border value is out of sample type range\"' precondition failed."));
    EXPECT_TRUE(log.Contains("\"cannot handle even sized masks\"' precondition failed."));
    // Unlike the refusals above, an unsupported border mode throws here instead of returning
    // false, so callers of the ip_cpp version must expect both.
    EXPECT_THROW(ip_cpp::ErodeImage(*bytes, *bytes, fullPadding, three, 0, Rectangle), std::runtime_error);
}
