/*
 * Runs a table of image operations on operands that are partial, missing, shared, overlapping, too
 * small for their description or laid out differently, and compares the outcome with a run on
 * plain operands. An Operation pairs an input and an output format with a function over Operands;
 * MakeOperands fills these with repeatable noise, run writes out, and HaveSamePixels compares the
 * rows. Reference copies are cloned before the tested run, since that run may write into memory
 * that the inputs use too. A refusal is generally accepted, but a success has to yield the
 * reference pixels. Two tests stand outside the table, for planes of one image and for extreme
 * rectangles.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Buffers/BoxcarGaussian.h>
#include <Vyk/PixelProcessing/Buffers/BufferArithmetic.h>
#include <Vyk/PixelProcessing/Buffers/BufferBlending.h>
#include <Vyk/PixelProcessing/Buffers/BufferComparison.h>
#include <Vyk/PixelProcessing/Buffers/Clipping.h>
#include <Vyk/PixelProcessing/Buffers/ColorMatrix.h>
#include <Vyk/PixelProcessing/Buffers/ConvolutionFilters.h>
#include <Vyk/PixelProcessing/Buffers/Fields.h>
#include <Vyk/PixelProcessing/Buffers/Flips.h>
#include <Vyk/PixelProcessing/Buffers/LuminanceConversion.h>
#include <Vyk/PixelProcessing/Buffers/MapTransform.h>
#include <Vyk/PixelProcessing/Buffers/PixelStatistics.h>
#include <Vyk/PixelProcessing/Buffers/PlaneExtremes.h>
#include <Vyk/PixelProcessing/Buffers/ResultsSmoothing.h>
#include <Vyk/PixelProcessing/Buffers/Thresholds.h>
#include <Vyk/PixelProcessing/Buffers/WindowFilters.h>
#include <Vyk/PixelProcessing/Buffers/YCbCrConversion.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>
#include <Vyk/PixelProcessing/Conversion/ImageFormatConversion.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>
#include <Vyk/PixelProcessing/Conversion/SinglePlaneConversion.h>
#include <Vyk/PixelProcessing/Guided/GuidedFilter.h>
#include <Vyk/PixelProcessing/Guided/ImageEdgeHandler.h>
#include <Vyk/PixelProcessing/Guided/MGFFilter.h>
#include <Vyk/PixelProcessing/Guided/Normalization.h>
#include <Vyk/PixelProcessing/Resize/Binning.h>
#include <Vyk/PixelProcessing/Resize/ResizeImage.h>
#include <Vyk/PixelProcessing/Resize/SizeReduction.h>
#include <Vyk/PixelProcessing/Resize/SubSampling.h>

#include "PixelProcessing/PixelRows.h"
#include "Support/HostBitmap.h"
#include "Support/LogCapture.h"

#include <cstring>
#include <random>

#include <gtest/gtest.h>

using namespace Vyk;

// Each function of the C-style interface meets the images that a host can give it. It answers false, or makes
// the pixels that it makes of whole images. The sanitizers see what it touches besides.

namespace
{

// Rectangles that start at 5 and are this long end at 2147483652, which no int holds. A bounds
// check that adds first and compares afterwards could see a negative edge and let them pass.
constexpr int kEnd = std::numeric_limits<int>::max();
// A partial image describes 20'000 x 16'000 pixels but gets memory for 64 x 48 only, as many as
// kWhole has. MakeImage therefore draws the same noise for both, and their results can be compared
// directly.
constexpr Size kWhole(64, 48), kHuge(20'000, 16'000);
// The corner lies at (9968, 7976). Corner and sides divide by 2 and by 4, so Reduce is exact for
// the reductions in the table: 4 gives (2492, 1994) and 16 x 12. With a corner that leaves a
// remainder, the output rectangle would no longer match the input rectangle.
constexpr Rect kPart((20'000 - 64) / 2, (16'000 - 48) / 2, 64, 48);
constexpr auto kLinear = ImageTools::InterpolationType::Linear;
constexpr auto kPlain = ImageTools::AntialiasingType::None;

struct Format
{
    SampleType type;
    SampleLayout layout;
};

// The kRgb formats keep a plane for each channel, while kPixels and kBgra8 interlace the channels.
// kGray16 and kGray16u differ in sign only, and MakeImage stays below 32768, so its numbers read
// the same in both.
constexpr Format kGray8{kSampleType8u, kSampleLayoutY}, kGray16{kSampleType16s, kSampleLayoutY},
    kGray16u{kSampleType16u, kSampleLayoutY}, kGray32{kSampleType32f, kSampleLayoutY},
    kRgb8{kSampleType8u, kSampleLayoutRGB_Planar}, kRgb16{kSampleType16s, kSampleLayoutRGB_Planar},
    kPixels8{kSampleType8u, kSampleLayoutRGB_Interlaced},
    kPixels16{kSampleType16s, kSampleLayoutRGB_Interlaced},
    kBgra8{kSampleType8u, kSampleLayoutBGRA_Interlaced};

/// What a function gets. Those with one input leave b alone.
struct Operands
{
    // MakeOperands gives a and b the input format and out the output format. The tests choose an
    // operand through a pointer to member, so a new member here would also have to join the lists
    // in their loops.
    VYKImage a, b, out;
};

/// What the function makes of an image with pixels in a rectangle only.
enum class Part
{
    // Works demands success with the pixels of a whole image, Refused demands false. Both are
    // checked strictly: a Refused function that learns to handle rectangles fails
    // MayHavePixelsInARectangleOnly until its entry is changed.
    Works,
    Refused,
};

// MakeOperands raises this to 1 before dividing, so the output is then as large as the input. It
// differs from a reduction of 1 where a test asks for exactly 1: such operations skip the
// reordered planes and may succeed with a smaller output.
constexpr int kAnySize = 0;

// One entry of the table. run is a plain function pointer, so its lambdas cannot capture; what
// they need besides the operands is a constant of this namespace or is made inside them.
struct Operation
{
    const char* name;
    Format in, out;
    int reduction;  ///< kAnySize for an output of any size
    Part part;
    bool (*run)(Operands& o);
};

// GoogleTest finds this by argument-dependent lookup and shows the name in its messages; otherwise
// it would print the bytes of the struct. It has to stay in the namespace of Operation.
void PrintTo(const Operation& operation, std::ostream* stream) { *stream << operation.name; }

const ImageTools* Tools() { return GetImageToolsInstance(); }

// The same format, rectangle size and seed give the same pixels, whether the image is whole (part
// is null) or partial. A failed creation is reported with EXPECT because the ASSERT macros need a
// function that returns void.
VYKImage MakeImage(const Format& format, const Size& size, const Rect* part, unsigned int seed)
{
    VYKImage image;
    EXPECT_TRUE(VYKImage_Create(&image, size, format.type, format.layout, part, ""));
    std::minstd_rand random(seed);
    const auto pixels = image.GetPixelData();
    for (int plane = 0; plane < pixels->NumBuffers(); ++plane)
        for (int y = 0; y < pixels->Height(); ++y)
        {
            // Interlaced channels count as samples of one row, so 64 pixels of kBgra8 make 256.
            // The stride is in bytes and may exceed the row; the padding is not filled.
            const int count = pixels->Width() * image.GetNbInterlacingChannels();
            auto* const row = static_cast<std::byte*>(pixels->Buffer(plane)) + y * pixels->RowStride();
            for (int x = 0; x < count; ++x)
            {
                // One draw serves the three sample widths: 16384 becomes the byte 128, the word
                // 16384 or the float 0.5. Staying below 32768 keeps signed words from turning
                // negative and floats below 1.
                const auto number = static_cast<std::uint16_t>(random() % 32768);
                const float fraction = static_cast<float>(number) / 32768;
                switch (image.GetChannelBitCount())
                {
                    case 8: row[x] = static_cast<std::byte>(number >> 7); break;
                    case 16: std::memcpy(row + 2 * x, &number, sizeof(number)); break;
                    default: std::memcpy(row + 4 * x, &fraction, sizeof(fraction)); break;
                }
            }
        }
    return image;
}

Rect Reduce(const Rect& rect, int divisor)
{
    return {rect.GetX() / divisor, rect.GetY() / divisor, rect.GetWidth() / divisor,
            rect.GetHeight() / divisor};
}

// The inputs differ by seed, and out starts with noise of its own that is the same in each call.
// Pixels that a function leaves alone thus compare equal between two runs. With reduction 4 a
// whole output has 16 x 12 pixels; a partial one describes 5000 x 4000 and holds the reduced
// rectangle.
Operands MakeOperands(const Operation& operation, bool isPart)
{
    const Size size = isPart ? kHuge : kWhole;
    const int divisor = std::max(operation.reduction, 1);
    const Rect reduced = Reduce(kPart, divisor);
    return {MakeImage(operation.in, size, isPart ? &kPart : nullptr, 1),
            MakeImage(operation.in, size, isPart ? &kPart : nullptr, 2),
            MakeImage(operation.out, size / divisor, isPart ? &reduced : nullptr, 3)};
}

// Looks at the pixel data alone: neither the sample type nor the position of the rectangle counts,
// which is why a partial result can equal a whole one. The bytes compared are width times pixel
// stride, so row padding is left out, and floats have to agree bit for bit.
bool HaveSamePixels(const VYKImage& a, const VYKImage& b)
{
    const auto first = a.GetPixelData(), second = b.GetPixelData();
    if (first->Size() != second->Size() || first->NumBuffers() != second->NumBuffers()) return false;
    const std::size_t rowSize = static_cast<std::size_t>(first->Width()) * first->PixelStride();
    const auto isSameRow = [&](int, int, auto x, auto y) {
        return std::memcmp(x.data(), y.data(), rowSize) == 0;
    };
    return ForEachRow<std::byte>(isSameRow, *first, *second);
}

/// The same for a bitmap of the host's, whose rows have another order or no size.
bool ShowsPixels(const VYKImage& bitmap, const VYKImage& image)
{
    // The conversion writes into an empty image and takes type and layout from the reference, so
    // that HaveSamePixels can compare the rows afterwards. A failed conversion counts as different
    // pixels.
    VYKImage copy;
    return InterlacingImageToImage(&bitmap, &copy, image.GetSampleType(), image.GetSampleLayout()) &&
           HaveSamePixels(copy, image);
}

/// Writes results that are numbers into the output.
template <class... Numbers>
bool Note(VYKImage& out, Numbers... numbers)
{
    // The numbers lie one behind the other, for instance a float mean at byte 0 and a variance at
    // byte 4. What follows them keeps the noise from MakeOperands, so comparing the outputs
    // amounts to comparing the numbers. An output without memory gives false and passes for a
    // refusal.
    auto* to = static_cast<std::byte*>(out.GetPixelData()->Buffer(0));
    if (!to) return false;
    ((std::memcpy(to, &numbers, sizeof(numbers)), to += sizeof(numbers)), ...);
    return true;
}

template <class Filter>
bool ApplyFilter(const Operands& o, VYKImage& out)
{
    // The filter is built for the size of the whole image and then derives both lists of
    // rectangles from the valid rectangle of the output. Input and output rectangles have to come
    // from the same filter and the same rectangle to fit together.
    const Filter filter({0.1f, 2, 2}, o.a.GetSize());
    const Rect rect = out.GetValidRect();
    return filter.Apply(o.a, o.b, filter.ComputeInputROIs(rect), filter.ComputeOutROIs(rect), out);
}

const std::int32_t kMatrix[3][3] = {{2, 1, 1}, {1, 2, 1}, {1, 1, 2}};
std::int32_t kernelValues[9] = {1, 1, 1, 1, 1, 1, 1, 1, 1};
float kernelWeights[9] = {};
const VYKConvolutionKernel kKernel{3, 3, 1, 1, 9, kernelValues, kernelWeights};
// ClippingBuffer takes its limits by address in one of the entries, so these have to be objects
// and not literals.
const float kLow = 0.1f, kHigh = 0.9f;

/// For each pixel one on the diagonal.
std::vector<float> MakePlaces(const VYKImage& image)
{
    // MapTransformImage gets the same list for x and y. The places run 0, 0.5 and so on to 19.5
    // and start over at pixel 40, which keeps them within 64 x 48; the halves fall between pixels,
    // so interpolation takes part.
    std::vector<float> places(image.GetValidRect().GetSurface());
    for (std::size_t i = 0; i < places.size(); ++i)
        places[i] = static_cast<float>(i % 40) / 2;
    return places;
}

using enum Part;

// clang-format off
const Operation kOperations[] = {
    {"AbsoluteDifferenceImage", kRgb16, kRgb16, 1, Works, [](Operands& o) { return AbsoluteDifferenceImage(Tools(), &o.a, &o.b, &o.out); }},
    {"AddImage", kPixels8, kPixels8, 1, Works, [](Operands& o) { return AddImage(Tools(), &o.a, &o.b, &o.out); }},
    {"SubstractImage_To16s", kRgb8, kRgb16, 1, Works, [](Operands& o) { return SubstractImage_To16s(Tools(), &o.a, &o.b, &o.out); }},
    {"OffsetImage", kRgb8, kRgb8, 1, Works, [](Operands& o) { return OffsetImage(Tools(), &o.a, &o.out, 7, 1); }},
    {"ScaleBuffer", kGray16, kGray16, 1, Works, [](Operands& o) { return ScaleBuffer(Tools(), &o.a, &o.out, 3, 1); }},
    {"BlendConstantFactorBuffer", kRgb8, kRgb8, 1, Works, [](Operands& o) { return BlendConstantFactorBuffer(Tools(), &o.a, &o.b, &o.out, 1, 3, 2, 0, 255); }},
    {"BlendFilterBuffer8u", kGray8, kGray8, 1, Works, [](Operands& o) { return BlendFilterBuffer8u(Tools(), &o.a, &o.b, &o.a, &o.out); }},
    {"CompareImage", kRgb8, kRgb8, 1, Works, [](Operands& o) { CompareResults results; return CompareImage(Tools(), &o.a, &o.b, &o.out, nullptr, &results); }},
    {"ClippingBuffer", kRgb8, kRgb8, 1, Works, [](Operands& o) { return ClippingBuffer(&o.a, &o.out, &kLow, &kHigh); }},
    {"ClippingBuffer, threshold", kPixels16, kPixels16, 1, Works, [](Operands& o) { return ClippingBuffer(&o.a, &o.out, true, 0.5f); }},
    {"ClippingBuffer_AlphaPack", kRgb16, kBgra8, 1, Works, [](Operands& o) { return ClippingBuffer_AlphaPack(&o.a, &o.out, kLow, kHigh); }},
    {"ApplyMatrixImage", kRgb16, kRgb16, 1, Works, [](Operands& o) { return ApplyMatrixImage(Tools(), &o.a, &o.out, kMatrix, 2); }},
    {"ConvolutionFilterImage", kRgb8, kRgb8, 1, Works, [](Operands& o) { return ConvolutionFilterImage(Tools(), &o.a, &o.out, &kKernel, 5); }},
    {"ConvolutionIterBuffer", kGray8, kGray8, 1, Works, [](Operands& o) { return ConvolutionIterBuffer(Tools(), &o.a, &o.b, &o.out, &kKernel, 2); }},
    {"InterlaceImage8u", kRgb8, kRgb8, 1, Refused, [](Operands& o) { return InterlaceImage8u(Tools(), &o.a, &o.b, &o.out, true); }},
    {"FlipImage", kPixels16, kPixels16, 1, Works, [](Operands& o) { return FlipImage(Tools(), &o.a, &o.out, ImageTools::FlipType::FlipBoth); }},
    {"RGB2YConversionImage", kRgb8, kGray8, 1, Works, [](Operands& o) { return RGB2YConversionImage(Tools(), &o.a, &o.out); }},
    {"MeanPixelsBuffer", kGray16, kGray32, kAnySize, Works, [](Operands& o) { float mean = 0; return MeanPixelsBuffer(Tools(), &o.a, &mean) && Note(o.out, mean); }},
    {"MeanVariancePixelsBuffer", kGray32, kGray32, kAnySize, Works, [](Operands& o) { float mean = 0, variance = 0; return MeanVariancePixelsBuffer(Tools(), &o.a, &mean, &variance) && Note(o.out, mean, variance); }},
    {"MapTransformImage", kRgb8, kRgb8, 1, Refused, [](Operands& o) { const std::vector<float> places = MakePlaces(o.a); return MapTransformImage(Tools(), &o.a, places.data(), places.data(), &o.out, kLinear); }},
    {"MaxAllBuffersImage", kRgb16, kGray16, 1, Works, [](Operands& o) { return MaxAllBuffersImage(Tools(), &o.a, &o.out); }},
    {"ResultsSmoothing", kRgb8, kRgb8, 1, Works, [](Operands& o) { return ResultsSmoothing(Tools(), &o.a, &o.b, &o.out, 3); }},
    {"SaturateImage", kPixels8, kPixels8, 1, Works, [](Operands& o) { return SaturateImage(Tools(), &o.a, &o.out, 30, 200); }},
    {"ThresholdImage", kRgb16, kRgb16, 1, Works, [](Operands& o) { return ThresholdImage(Tools(), &o.a, &o.out, 99, 9999, 1, 2); }},
    {"MedianFilterImage", kRgb16, kRgb16, 1, Works, [](Operands& o) { return MedianFilterImage(Tools(), &o.a, &o.out, 3); }},
    {"RGB2YCbCr", kRgb16, kRgb16, 1, Works, [](Operands& o) { return RGB2YCbCr(o.a, o.out); }},
    {"GaussianFilterBoxcarApprox", kRgb8, kRgb8, 1, Works, [](Operands& o) { return GaussianFilterBoxcarApprox(o.a, 2.0f, o.out); }},
    {"GaussianFilterBoxcarApprox, step", kGray8, kGray8, kAnySize, Refused, [](Operands& o) { return GaussianFilterBoxcarApprox(Tools(), o.a, 9.0f, 4.0f, BoxcarRadiusMapping::Direct, o.out); }},

    {"ConvertImage", kRgb8, kRgb16, 1, Works, [](Operands& o) { return ConvertImage(Tools(), &o.a, &o.out); }},
    {"ConvertImage, pixels", kPixels16, kPixels8, 1, Works, [](Operands& o) { return ConvertImage(Tools(), &o.a, &o.out); }},
    {"ConvertBuffer8uTo16s", kGray8, kGray16u, 1, Works, [](Operands& o) { return ConvertBuffer8uTo16s(Tools(), &o.a, &o.out); }},
    {"ConvertBufferFromAnyTo16s", kRgb16, kRgb16, 1, Works, [](Operands& o) { return VYKImage_ClonePixels(&o.a, &o.out) && ConvertBufferFromAnyTo16s(o.out, 12); }},
    {"ConvertBufferFrom16sToAny", kPixels16, kPixels16, 1, Works, [](Operands& o) { return VYKImage_ClonePixels(&o.a, &o.out) && ConvertBufferFrom16sToAny(o.out, 12); }},
    {"ConvertImageFormat", kRgb8, kPixels16, 1, Works, [](Operands& o) { return ConvertImageFormat(&o.a, &o.out); }},
    {"CopyInterlacingBufferToBuffer", kBgra8, kPixels8, 1, Works, [](Operands& o) { return CopyInterlacingBufferToBuffer(&o.a, &o.out); }},
    {"InterlacingImageToImage", kRgb8, kPixels16, 1, Works, [](Operands& o) { return InterlacingImageToImage(&o.a, &o.out, kSampleType16s, kSampleLayoutRGB_Interlaced); }},
    {"VYKImageViewAs", kRgb8, kRgb16, 1, Works, [](Operands& o) { const auto view = VYKImageViewAs(o.a, kSampleType16s); return view && VYKImage_ClonePixels(view.get(), &o.out); }},
    {"ConvertToSinglePlane", kRgb8, kGray8, 1, Works, [](Operands& o) { return ConvertToSinglePlane(o.a, o.out, Tools(), SinglePlaneConversionMode::Average); }},

    {"GuidedFilter", kGray16, kGray16, 1, Works, [](Operands& o) { return GuidedFilter(o.a, o.a, o.out, o.a.GetValidRect(), 2, 0.1f, nullptr); }},
    {"GuidedFilterRef", kGray8, kGray8, 1, Works, [](Operands& o) { return GuidedFilterRef(o.a, o.b, o.out, o.a.GetValidRect(), 2, 0.1f); }},
    {"GuidedFilterApplyMeansAndGuide", kGray32, kGray32, 1, Works, [](Operands& o) { return GuidedFilterApplyMeansAndGuide(o.a, o.b, o.a, o.a.GetValidRect(), o.out, nullptr); }},
    {"NormalizeGrayscaleImage", kGray8, kGray32, kAnySize, Works, [](Operands& o) { std::vector<float> numbers(o.a.GetValidRect().GetSurface()); return NormalizeGrayscaleImage(o.a, numbers.data(), o.a.GetValidRect(), 0, nullptr) && Note(o.out, numbers.front(), numbers.back()); }},
    {"AddMissingBorders", kRgb8, kRgb8, 1, Works, [](Operands& o) { return ImageEdgeHandler().AddMissingBorders(o.a.GetValidRect(), o.a, 3, BordersManagementMode::mirrorBorder, o.out); }},
    {"MGFFilter", kGray16, kGray16, 1, Refused, [](Operands& o) { return ApplyFilter<MGFFilter>(o, o.out); }},
    {"PartialMGFFilter", kGray8, kGray8, 1, Refused, [](Operands& o) { return ApplyFilter<PartialMGFFilter>(o, o.out); }},

    {"DownSampleByBinning", kGray32, kGray32, 2, Works, [](Operands& o) { return ip_ipp::DownSampleByBinning(o.a, o.out, o.out.GetValidRect()); }},
    {"DownSampleByBinning, portable", kGray32, kGray32, 2, Works, [](Operands& o) { return ip_cpp::DownSampleByBinning(o.a, o.out, o.out.GetValidRect()); }},
    {"ResizeImage", kPixels8, kPixels8, 2, Works, [](Operands& o) { return ResizeImage(Tools(), &o.a, &o.out, kLinear, kPlain); }},
    {"RescaleImage", kRgb16, kRgb16, 4, Works, [](Operands& o) { return RescaleImage(*Tools(), o.a, o.out, kLinear); }},
    {"ResizeBayerImage", kGray16, kGray16, 2, Works, [](Operands& o) { return ResizeBayerImage(Tools(), &o.a, &o.out); }},
    {"HalfSubSampling_Mean", kRgb8, kRgb16, 4, Works, [](Operands& o) { return HalfSubSampling_Mean(&o.a, &o.out); }},
    {"HalfSubSampling_Mean_Interlace", kPixels8, kPixels8, 2, Works, [](Operands& o) { return HalfSubSampling_Mean_Interlace(&o.a, &o.out); }},
    {"SubSampling_Mean", kPixels16, kPixels8, 4, Works, [](Operands& o) { return SubSampling_Mean(&o.a, &o.out, true); }},
    {"SubSampling_Mean_Interlace", kGray16, kGray16, 4, Refused, [](Operands& o) { return SubSampling_Mean_Interlace(&o.a, &o.out, false); }},
    {"ReduceImageSizeIteratively", kRgb8, kRgb8, 1, Refused, [](Operands& o) { return ReduceImageSizeIteratively(o.a, o.out, 20); }},
};
// clang-format on

/// Its pixels are its own.
VYKImage Clone(const VYKImage& image)
{
    VYKImage clone;
    EXPECT_TRUE(VYKImage_ClonePixels(&image, &clone));
    return clone;
}

class ImageOperands : public testing::TestWithParam<Operation>
{
protected:
    // GoogleTest builds a new fixture for each test and parameter, so the capture spans exactly
    // one test of one operation.
    VykTest::LogCapture log_;
};

}  // namespace

TEST_P(ImageOperands, MayHavePixelsInARectangleOnly)
{
    // The whole operands run first and have to succeed. A false from the partial ones can then
    // only be due to the rectangle and not to the formats or arguments of the entry.
    Operands whole = MakeOperands(GetParam(), false), part = MakeOperands(GetParam(), true);
    ASSERT_TRUE(GetParam().run(whole));
    ASSERT_EQ(GetParam().run(part), GetParam().part == Works);
    // After a refusal there is no result to compare, so the first condition skips the comparison.
    EXPECT_TRUE(GetParam().part == Refused || HaveSamePixels(part.out, whole.out));
}

TEST_P(ImageOperands, MayLackPixels)
{
    Operands whole = MakeOperands(GetParam(), false);
    ASSERT_TRUE(GetParam().run(whole));
    // Success stays allowed because some entries never read b and work without it. What counts is
    // that a success still gives the pixels of the run with full operands.
    for (VYKImage Operands::*missing : {&Operands::a, &Operands::b, &Operands::out})
    {
        // New operands for each round, as the previous run may have written its output and one of
        // its images has lost its pixels.
        Operands operands = MakeOperands(GetParam(), false);
        (operands.*missing).ReleasePixelBuffer();
        EXPECT_TRUE(!GetParam().run(operands) || HaveSamePixels(operands.out, whole.out));
    }
}

TEST_P(ImageOperands, MayBeTheSame)
{
    // The output takes the format of the input here, also for entries that convert or reduce. Such
    // a call may fail even with separate memory; works records that, and sharing the memory must
    // not turn the failure into a success.
    const VYKImage image = MakeOperands(GetParam(), false).a;
    // Cloned before the run on the same image, which may overwrite the input. Afterwards apart.out
    // is the reference for both comparisons below.
    Operands apart{Clone(image), Clone(image), Clone(image)};
    const bool works = GetParam().run(apart);
    Operands same{image, image, image};
    EXPECT_TRUE(!GetParam().run(same) || (works && HaveSamePixels(same.out, apart.out)));
    // Starts from a newly made input, since the image above may hold a result by now. Its noise is
    // the same, so apart.out still applies.
    const VykTest::HostBitmap host(MakeOperands(GetParam(), false).a, VykTest::RowOrder::Packed);
    Operands packed{host.image, host.image, host.image};
    EXPECT_TRUE(!GetParam().run(packed) || (works && ShowsPixels(packed.out, apart.out)));
}

TEST_P(ImageOperands, MayBeViewsOfOneImage)
{
    const Operation& operation = GetParam();
    // Two views of one image share its type and layout, so only entries with equal input and
    // output formats fit.
    if (operation.in.type != operation.out.type || operation.in.layout != operation.out.layout) return;
    const Size size = MakeOperands(operation, false).out.GetSize();
    // The first three places make the views overlap by all but a pixel or two, sideways, downwards
    // or both. The last one starts the second view in row 48, right below the first, so the two
    // share no pixel.
    const Point2D_T<int> places[] = {{1, 1}, {2, 0}, {0, 2}, {0, kWhole.GetHeight()}};
    for (int i = 0; i < 8; ++i)
    {
        const Point2D_T<int> place = places[i / 2], origin{0, 0};
        // Each place is used twice: an even i moves the output, an odd one the input. A loop that
        // happens to survive overwriting in its own direction is thus caught in the other. For i =
        // 3 the input starts at (2, 0) and the output at (0, 0).
        const Point2D_T<int>& from = i % 2 == 0 ? origin : place;
        const Point2D_T<int>& to = i % 2 == 0 ? place : origin;
        // Twice the sides, 128 x 96, leaves room for a view of 48 rows that starts in row 48. It
        // is made anew in each round because the run writes into it.
        const VYKImage image = MakeImage(operation.in, kWhole * 2, nullptr, 1);
        Operands views, apart;
        ASSERT_TRUE(image.GetSubImage(views.a, from.x, from.y, kWhole.GetWidth(), kWhole.GetHeight()));
        ASSERT_TRUE(image.GetSubImage(views.out, to.x, to.y, size.GetWidth(), size.GetHeight()));
        views.b = views.a;
        // Both clones have to be taken before the views run. The output is cloned too, so that
        // samples which the function does not write are equal on both sides.
        apart.a = apart.b = Clone(views.a);
        apart.out = Clone(views.out);
        const bool worksApart = operation.run(apart), works = operation.run(views);
        EXPECT_TRUE(!works || (worksApart && HaveSamePixels(views.out, apart.out))) << from << to;
        // Overlapping views may be refused where separate images work. Views without a common
        // pixel may not: for the place in row 48 both runs have to agree.
        EXPECT_TRUE(works == worksApart || place.y < kWhole.GetHeight());
    }
}

TEST_P(ImageOperands, MayHaveTheirPlanesInAnotherOrder)
{
    const int planes = MakeOperands(GetParam(), false).a.GetNbChannels();
    if (GetParam().reduction != 1 || planes < 3) return;
    for (int shift = 1; shift < planes; ++shift)
    {
        Operands moved = MakeOperands(GetParam(), false);
        // Rotating the planes needs as many in the output as in the input, which rules out entries
        // such as RGB to gray.
        if (moved.out.GetNbChannels() != planes) return;
        // The wider of the two sample types provides the memory. For 8 bits to 16 bits that is the
        // output, as the rows of the input would be too short for its samples.
        const bool grows = moved.out.GetChannelBitCount() > moved.a.GetChannelBitCount();
        // A separate image object keeps the original addresses. Reading them from the image being
        // changed would go wrong: with three planes and a shift of 1, plane 2 needs the old
        // address of plane 0, which is replaced first.
        VYKImage memory = grows ? moved.out : moved.a;
        const auto share = [&](VYKImage& image, int first) {
            image.SetRowByteSize(memory.GetRowByteSize());
            for (int plane = 0; plane < planes; ++plane)
                image.SetChannelBufferAddress(memory.GetChannelBufferAddress((plane + first) % planes),
                                              plane);
        };
        // The input keeps the order of the planes and the output is rotated. With a shift of 1,
        // output plane 0 lies on input plane 1, so a function that finishes one plane after the
        // other destroys input that it has yet to read.
        share(moved.a, 0);
        share(moved.out, shift);
        // Cloned after the sharing, so the reference starts from the same bytes. Where the output
        // provides the memory, the input shows that noise and not its own.
        Operands apart{Clone(moved.a), Clone(moved.b), Clone(moved.out)};
        const bool worksApart = GetParam().run(apart);
        EXPECT_TRUE(!GetParam().run(moved) || (worksApart && HaveSamePixels(moved.out, apart.out))) << shift;
    }
}

// The outputs have one plane while the input has three, so its planes 1 and 2 can hold the
// temporary and the output. Unlike in the tests above, a refusal is a failure here.
TEST(PlanesOfOneImage, MayServeWhereTheInputDoesNotNeedThem)
{
    using Operate = bool (*)(const VYKImage& in, VYKImage& temp, VYKImage& out);
    const Operate operations[] = {
        [](const VYKImage& in, VYKImage&, VYKImage& out) {
            return BlendConstantFactorBuffer(Tools(), &in, &in, &out, 1, 2, 2, 0, 255);
        },
        [](const VYKImage& in, VYKImage&, VYKImage& out) { return GaussianFilterBoxcarApprox(in, 2, out); },
        [](const VYKImage& in, VYKImage&, VYKImage& out) {
            return ConvolutionFilterBuffer(Tools(), &in, &out, &kKernel);
        },
        [](const VYKImage& in, VYKImage& temp, VYKImage& out) {
            const VYKConvolutionKernel kernels[] = {kKernel, kKernel};
            return ConvolutionFilterExBuffer(Tools(), &in, &out, &temp, kernels, 2);
        },
        [](const VYKImage& in, VYKImage& temp, VYKImage& out) {
            return ConvolutionIterBuffer(Tools(), &in, &temp, &out, &kKernel, 2);
        },
    };
    for (const Operate& operate : operations)
    {
        const VYKImage image = MakeImage(kRgb8, kWhole, nullptr, 1);
        VYKImage planes[2];
        for (int i = 0; i < 2; ++i)
        {
            // Each plane is described as a gray image over the memory of the RGB image. The row
            // size has to be that of the RGB image, or the rows would drift apart where it has
            // padding.
            planes[i] = VYKImage(kWhole, kSampleType8u, kSampleLayoutY, 0, image.GetRowByteSize());
            planes[i].SetChannelBufferAddress(const_cast<void*>(image.GetChannelBufferAddress(i + 1)), 0);
        }
        // Both runs start from equal planes, but the first writes only into clones. The second
        // overwrites planes 1 and 2 of the image, which is why each operation gets a new one.
        VYKImage apart[] = {Clone(planes[0]), Clone(planes[1])};
        EXPECT_TRUE(operate(image, apart[0], apart[1]));
        EXPECT_TRUE(operate(image, planes[0], planes[1]));
        EXPECT_TRUE(HaveSamePixels(planes[1], apart[1]));
    }
}

TEST_P(ImageOperands, MayBeLargerThanTheirMemory)
{
    enum Growth
    {
        // The memory is made for a single pixel, for 8-bit samples, or for rows half as long as
        // described afterwards.
        Rectangle,
        Samples,
        RowStep,
    };
    for (const bool isPart : {false, true})
        for (const Growth growth : {Rectangle, Samples, RowStep})
            for (VYKImage Operands::*larger : {&Operands::a, &Operands::out})
            {
                Operands operands = MakeOperands(GetParam(), isPart);
                VYKImage& image = operands.*larger;
                // Keeps the description without the memory. The image is then created anew with a
                // smaller need, and assigning the old description to its base part makes it
                // promise more than it holds.
                const VYKImageInfo info = image;
                Rect rect = info.GetValidRect();
                if (growth == Rectangle) rect = Rect(rect.GetX(), rect.GetY(), 1, 1);
                const SampleType type = growth == Samples ? kSampleType8u : info.GetSampleType();
                ASSERT_TRUE(VYKImage_Create(&image, info.GetSize(), type, info.GetSampleLayout(), &rect, ""));
                static_cast<VYKImageInfo&>(image) = info;
                if (growth == RowStep) image.SetRowByteSize(2 * image.GetRowByteSize());
                // Samples changes nothing for images that have 8 bits anyway, so success is fine
                // where the memory suffices. The image is asked after the run, as the function
                // left it.
                EXPECT_TRUE(!GetParam().run(operands) || image.HoldsDescribedPixels()) << growth;
            }
}

TEST_P(ImageOperands, MayBeBitmapsOfTheHost)
{
    using VykTest::RowOrder;
    for (const bool isPart : {false, true})
        for (const RowOrder order : {RowOrder::Packed, RowOrder::BottomUp})
            for (VYKImage Operands::*bitmap : {&Operands::a, &Operands::b, &Operands::out})
            {
                Operands plain = MakeOperands(GetParam(), isPart),
                         operands = MakeOperands(GetParam(), isPart);
                // One operand at a time becomes a bitmap while the others stay plain. The host
                // object stays in scope until the result has been compared.
                const VykTest::HostBitmap host(operands.*bitmap, order);
                operands.*bitmap = host.image;
                const bool works = GetParam().run(plain);
                EXPECT_TRUE(!GetParam().run(operands) || (works && ShowsPixels(operands.out, plain.out)))
                    << isPart << static_cast<int>(order);
            }
}

TEST_P(ImageOperands, MayHaveOtherSizesAndFormats)
{
    for (const Format& format : {kGray8, kGray16, kGray32, kRgb8, kPixels8, kPixels16, kBgra8})
        for (const Size& size : {Size(1, 1), Size(63, 48), Size(65, 50)})
            for (VYKImage Operands::*other : {&Operands::a, &Operands::b, &Operands::out})
            {
                Operands operands = MakeOperands(GetParam(), false);
                // Many of these mixtures are legal, so there is no reference to compare with;
                // running them is the main point.
                operands.*other = MakeImage(format, size, nullptr, 4);
                const bool works = GetParam().run(operands);
                // An output of 63 x 48 lacks one column of the 64 that an operation without
                // reduction makes, so success would mean lost pixels. The size is read after the
                // run: a function that has given the output a fitting size is not blamed.
                const bool isTooSmall = other == &Operands::out && operands.out.GetSize() == Size(63, 48);
                EXPECT_FALSE(works && isTooSmall && GetParam().reduction == 1) << size << format.layout;
            }
}

TEST(ImageRectangles, AreRefusedBeyondThePixels)
{
    const VykTest::LogCapture log;
    const VYKImage image = MakeImage(kGray32, kWhole, nullptr, 1);
    VYKImage half = MakeImage(kGray32, kWhole / 2, nullptr, 2), out = Clone(image);
    std::vector<float> numbers(kWhole.GetSurface());
    std::shared_ptr<const ResizeImagePreparedData> resize;
    // Prepared for valid sizes, so that the refusal of ResizeImageROI below can only come from the
    // rectangle.
    ASSERT_TRUE(PrepareResizeImageROI(Tools(), image, half, kLinear, kPlain, resize));
    for (const Rect& rect : {Rect(5, 5, kEnd, kEnd), Rect(5, 5, kEnd, 5), Rect(5, 5, 5, kEnd),
                             Rect(kEnd - 3, 5, 5, 5), Rect(kEnd, kEnd, kEnd, kEnd), Rect(-5, -5, kEnd, kEnd)})
    {
        EXPECT_FALSE(image.GetSubPixelData(rect)) << rect;
        EXPECT_FALSE(image.GetVirtualFullResView(rect)) << rect;
        EXPECT_FALSE(GuidedFilter(image, image, out, rect, 2, 0.1f, nullptr)) << rect;
        EXPECT_FALSE(GuidedFilterRef(image, image, out, rect, 2, 0.1f)) << rect;
        EXPECT_FALSE(NormalizeGrayscaleImage(image, numbers.data(), rect, 0, nullptr)) << rect;
        EXPECT_FALSE(NormalizeInverseGrayscaleImage(numbers.data(), out, rect, 0, nullptr)) << rect;
        EXPECT_FALSE(SubSampling_Mean(&image, &half, rect, false)) << rect;
        EXPECT_FALSE(ip_ipp::DownSampleByBinning(image, half, rect)) << rect;
        EXPECT_FALSE(ResizeImageROI(&image, &half, rect, *resize)) << rect;
        Rect needed;
        // This one is expected to succeed and to limit its answer: the needed rectangle is empty
        // or lies within 64 x 48, however far the requested one reaches.
        EXPECT_TRUE(ComputeSubSamplingMeanInputROI(kWhole, half.GetSize(), rect, needed));
        EXPECT_TRUE(needed.IsEmpty() || Rect::FromSize(kWhole).Includes(needed)) << rect;
    }
}

// Runs each parameterised test once for each entry of the table. With an empty prefix the names
// consist of suite, test and index of the entry, so inserting an entry renumbers those behind it.
INSTANTIATE_TEST_SUITE_P(, ImageOperands, testing::ValuesIn(kOperations));
