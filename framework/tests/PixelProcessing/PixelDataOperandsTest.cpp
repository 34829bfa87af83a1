/*
 * Runs a long table of pixel operations on mismatched, empty, shared and overlapping images, to
 * check that they either refuse or stay in their memory and give consistent pixels. A table entry
 * wraps a call as a lambda with two inputs and an output, and one runner turns exceptions into
 * false, so that all entries answer alike. Operand supplies images with patterned gaps between the
 * rows, which can be copied and compared byte for byte. The last three tests also run the
 * operation on separate images and take that result as the reference, so they do not judge the
 * numbers themselves.
 */
#include <Vyk/Color/Luts/Lut.h>
#include <Vyk/Color/Luts/LutApplication.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Diagnostics/Comparison/BlackImage.h>
#include <Vyk/Diagnostics/Comparison/DifferenceImage.h>
#include <Vyk/Diagnostics/Comparison/DifferenceStatistics.h>
#include <Vyk/Diagnostics/Comparison/ImageIdentity.h>
#include <Vyk/Diagnostics/PixelAccess.h>
#include <Vyk/Foundation/Geometry/Orientation.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>
#include <Vyk/PixelProcessing/Conversion/RgbConversion.h>
#include <Vyk/PixelProcessing/Drawing/LineDrawing.h>
#include <Vyk/PixelProcessing/Drawing/MaskOverlay.h>
#include <Vyk/PixelProcessing/Drawing/RectangleDrawing.h>
#include <Vyk/PixelProcessing/Filters/BilateralFilter.h>
#include <Vyk/PixelProcessing/Filters/Convolution.h>
#include <Vyk/PixelProcessing/Filters/DistanceTransform.h>
#include <Vyk/PixelProcessing/Filters/FourierTransform.h>
#include <Vyk/PixelProcessing/Filters/GaussianFilter.h>
#include <Vyk/PixelProcessing/Filters/HaarWavelets.h>
#include <Vyk/PixelProcessing/Filters/IntegralImage.h>
#include <Vyk/PixelProcessing/Filters/Laplacians.h>
#include <Vyk/PixelProcessing/Filters/Morphology.h>
#include <Vyk/PixelProcessing/Filters/ShockFilter.h>
#include <Vyk/PixelProcessing/Filters/SpatialGradient.h>
#include <Vyk/PixelProcessing/Guided/Normalization.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>
#include <Vyk/PixelProcessing/Operations/PixelArithmetic.h>
#include <Vyk/PixelProcessing/Operations/PixelBlending.h>
#include <Vyk/PixelProcessing/Operations/PixelBorders.h>
#include <Vyk/PixelProcessing/Operations/PixelComparison.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>
#include <Vyk/PixelProcessing/Operations/PixelSearch.h>
#include <Vyk/PixelProcessing/Operations/Rotation.h>
#include <Vyk/PixelProcessing/Resize/ResizeImage.h>
#include <Vyk/PixelProcessing/Resize/TwoByTwoSampling.h>

#include "Support/LogCapture.h"

#include <climits>
#include <cmath>
#include <cstring>
#include <functional>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

struct Format
{
    SampleType type;
    SampleLayout layout;
};

/// An image whose rows have gaps before them, which nobody may write into. Its memory ends with the last row.
class Operand
{
public:
    Operand(const Format& format, const Size& size) : format_(format), size_(size)
    {
        // A plane holds one channel, an interlaced row all channels side by side. Twelve RGBA
        // pixels of 8 bits take 12 * 4 * 8 / 8 = 48 bytes and, with the gap, 64.
        const int channels =
            IsPlanarSampleLayout(format.layout) ? 1 : GetNumChannelsOfSampleLayout(format.layout);
        rowSize_ =
            static_cast<std::size_t>(size.GetWidth()) * channels * GetNumBitsOfSampleType(format.type) / 8;
        planes_.resize(GetNumPlanesOfSampleLayout(format.layout));
        for (std::size_t plane = 0; plane < planes_.size(); ++plane)
        {
            // No gap follows the last row, so an access beyond it leaves the vector instead of
            // landing in spare bytes.
            planes_[plane].resize((rowSize_ + kGap) * size.GetHeight());
            // Adding the plane number shifts the pattern, so planes differ and a mix-up can be
            // noticed. Bytes stay at 62 or below, which keeps the sign bit clear in signed and
            // float samples.
            for (std::size_t i = 0; i < planes_[plane].size(); ++i)
                planes_[plane][i] = MakeByte(i + plane);
        }
        Wrap();
    }
    // The view in pixels_ points into planes_, so a copy needs a new view of its own bytes.
    // Sharing the old one would make a write to one Operand change the other.
    Operand(const Operand& other)
        : format_(other.format_), size_(other.size_), rowSize_(other.rowSize_), planes_(other.planes_)
    {
        Wrap();
    }

    // Gives write access even through a const Operand, because constness covers the pointer and
    // not the image. The tests declare operands const and still pass them as outputs.
    PixelData& operator*() const { return *pixels_; }
    // Compares gaps along with pixels, so a stray write between rows counts as a difference.
    // Format and size are not compared, which suits operands copied from one another.
    bool operator==(const Operand& other) const { return planes_ == other.planes_; }

    bool HasCleanMargins() const
    {
        // The first kGap bytes of each stride are the gap. Their expected values are computed
        // again and not stored, so this must use the same i + plane as the constructor.
        for (std::size_t plane = 0; plane < planes_.size(); ++plane)
            for (std::size_t i = 0; i < planes_[plane].size(); ++i)
                if (i % (rowSize_ + kGap) < kGap && planes_[plane][i] != MakeByte(i + plane)) return false;
        return true;
    }

private:
    static constexpr std::size_t kGap = 16;

    /// Four of them make a float between 0 and 1.
    static std::uint8_t MakeByte(std::size_t i) { return static_cast<std::uint8_t>(i * i / 3 % 0x3F); }

    // Must run once planes_ has its final size, as a later resize could move the bytes and leave
    // the view dangling. The pointers skip the first gap, and the stride spans one row plus one
    // gap.
    void Wrap()
    {
        std::vector<void*> first;
        for (auto& plane : planes_)
            first.push_back(plane.data() + kGap);
        pixels_ = PixelData::CreateNoOwnership(first.data(), static_cast<int>(first.size()), format_.type,
                                               format_.layout, size_, static_cast<int>(rowSize_ + kGap));
    }

    Format format_;
    Size size_;
    std::size_t rowSize_;
    std::vector<std::vector<std::uint8_t>> planes_;
    // Refers to the bytes in planes_ without owning them. Declared last, it is destroyed before
    // them.
    std::unique_ptr<PixelData> pixels_;
};

using Images = std::function<bool(const PixelData& first, const PixelData& second, PixelData& output)>;

struct Operation
{
    const char* name;
    Images run;
};

Lut GetLut(SampleType type)
{
    // An 8-bit sample can index 256 entries; the other types, 32-bit ones included, share the
    // larger size.
    return Lut(type, type == kSampleType8u ? 256 : kLutSize16s, Lut::kLutInitIdentity);
}

// Makes an Operation from one expression, which becomes both its name and the body of its lambda.
// Commas inside the call's own parentheses do not split the macro argument, so lists such as {1,
// 2, 3} can stand there. The lambda captures nothing, so an expression can use only its three
// parameters and globals.
#define VALUE(call)                                                                            \
    {                                                                                          \
#call, []([[maybe_unused]] const PixelData& in, [[maybe_unused]] const PixelData& in2, \
                  [[maybe_unused]] PixelData& out) -> bool { return call; }                    \
    }
// The comma operator drops the call's result and yields true, so false arises only from an
// exception. The extra parentheses keep that comma from splitting the argument of VALUE.
#define THROWS(call) VALUE((call, true))

const std::array<float, 3> kFactors{2, 3, 4};
const float kKernel[9] = {1, 2, 3, 4, 5, 6, 7, 8, 9};
// Targets for results that do not go into an image, global because the lambdas capture nothing. No
// test reads them afterwards. The spectrum matters within one entry, where the forward transform
// fills it for the backward one.
bool flag;
std::vector<std::complex<float>> spectrum;
std::vector<int> numbers;
DifferenceStatistics statistics;
const Size kMask(3, 3);
constexpr auto kSquare = StructuringElementShape::Square3x3;
using enum BordersManagementMode;

const std::vector<Operation>& GetOperations()
{
    // Built on the first call and shared by the tests. Adding a size to INT_MAX overflows an int,
    // so entries with such arguments depend on range checks that avoid the sum. Some entries
    // answer a question, as ComparePixelDataBuffers does, so false can mean "no" as well as
    // "refused". A few cast away const to pass an input where a writable image is wanted, so
    // inputs may change during a run.
    static const std::vector<Operation> operations{
        VALUE(ip_ipp::CopyPixelData(in, out)),
        VALUE(ip_cpp::CopyPixelData(in, out)),
        VALUE(PastePixelData(out, in, 1, -1)),
        VALUE(PastePixelData(out, in, INT_MAX, INT_MIN)),
        VALUE(ip_ipp::ClearPixelData(out)),
        VALUE(ip_cpp::ClearPixelData(out)),
        VALUE(ConvertPixelData(in, out)),
        VALUE(CastPixelData(in, out)),
        VALUE(PixelDataViewAs(in, out.SampleType()) != nullptr),
        VALUE(FillPixelData(out, 5)),
        VALUE(FillPixelDataAlpha(out, 5)),
        VALUE(ClearPixelDataBorders(out, 1, INT_MAX, INT_MIN, 2, 5)),
        VALUE(FillPixelDataFromBayer(out, in, BayerLayout{})),
        VALUE(ExtendPixelData(in, out, 1, 2, 3, 1, mirrorBorder)),
        VALUE(ExtendPixelData(in, out, INT_MAX, INT_MAX, 3, 1, mirrorBorder)),
        VALUE(CopyPixelDataBorders(in, out, 1, 2, 3, 1)),
        VALUE(AddBorders(in, 1, 0, 1, 0, out, replicateEdgesBorder)),
        VALUE(AddBorders(in, INT_MAX, INT_MAX, 1, 0, out, replicateEdgesBorder)),
        VALUE(RemoveBorders(in, 0, 1, 0, 1, out)),
        VALUE(ip_ipp::AddPixelData(in, in2, out)),
        VALUE(ip_cpp::AddPixelData(in, in2, out)),
        VALUE(ip_ipp::AddPixelData(in, out)),
        VALUE(ip_cpp::AddPixelData(in, out)),
        VALUE(ip_ipp::SubtractPixelData(in, in2, out)),
        VALUE(ip_cpp::SubtractPixelData(in, in2, out)),
        VALUE(ip_ipp::MaxPixelData(in, out)),
        VALUE(ip_cpp::MaxPixelData(in, out)),
        VALUE(ip_ipp::MinPixelData(in, out)),
        VALUE(ip_cpp::MinPixelData(in, out)),
        VALUE(ip_ipp::ClampPixelData(out, 5, 9)),
        VALUE(ip_cpp::ClampPixelData(out, 5, 9)),
        THROWS(ApplyLinearTransformOnPixelData_throws(out, 1, 2)),
        THROWS(ApplyNakaRushton_throws(in, out, kFactors, 1000)),
        THROWS(ApplyNakaRushton_throws(in, out, 2, 1000)),
        THROWS(ApplyNakaRushton_throws(in, out, 2, NAN)),
        THROWS(UnapplyNakaRushton_throws(in, out, kFactors, 1000)),
        VALUE(BlendPixelData(in, in2, in2, out)),
        VALUE(BlendConstantFactorPixelData(in, in2, {1, 2, 3}, {3, 2, 1}, 2, out)),
        VALUE(BlendConstantFactorPixelData(in, in2, {1}, {3}, 2, out)),
        VALUE(ComparePixelDataBuffers(in, out)),
        VALUE(ComparePixelDataBuffersWithDifferentLayoutAndSize(const_cast<PixelData&>(in), out)),
        VALUE(SpecsComparison(in, out).sameSpecs),
        VALUE(AverageGrayLevel(in).has_value()),
        VALUE(GetClosestGrayLevel(in, 0.1f, {1e30f, -5}, 1).has_value()),
        THROWS(AverageHueMap_throws(in)),
        VALUE(GetClosestHueValue(in, 20, {1, 1}, 5).has_value()),
        VALUE(Rotate(in, out, OrientationType::Turns0)),
        VALUE(Rotate(in, out, OrientationType::Turns1)),
        VALUE(Rotate(in, out, OrientationType::Turns2)),
        VALUE(ApplyBilateralFilter(in, out, 5, 2, 2, mirrorBorder)),
        VALUE(ip_ipp::ApplyConvolution(in, kKernel, 3, 3, out, mirrorBorder)),
        VALUE(ip_cpp::ApplyConvolution(in, kKernel, 3, 3, out, mirrorBorder)),
        VALUE(ip_ipp::MeanFilter(in, 4, 3, out, mirrorBorder)),
        VALUE(ip_ipp::MeanFilter(in, INT_MAX, INT_MAX, out, mirrorBorder)),
        VALUE(ip_ipp::MeanFilter(in, 1, INT_MAX, out, replicateEdgesBorder)),
        VALUE(ip_cpp::MeanFilter(in, 3, 3, out, mirrorBorder)),
        VALUE(ip_cpp::MeanFilter(in, INT_MAX, INT_MAX, out, mirrorBorder)),
        VALUE(GaussianFilter(in, 1, out, mirrorBorder)),
        VALUE(GaussianFilter(in, 1, INT_MAX, out, mirrorBorder)),
        VALUE(ip_ipp::DistanceTransform(in, out, 1)),
        VALUE(ip_cpp::DistanceTransform(in, out, 1)),
        VALUE(ip_ipp::ForwardFourierTransform(in, spectrum) &&
              ip_ipp::BackwardFourierTransform(spectrum, out, true)),
        VALUE(ip_cpp::ForwardFourierTransform(in, spectrum) &&
              ip_cpp::BackwardFourierTransform(spectrum, out, true)),
        VALUE(ForwardHaarWaveletTransform(in, out, const_cast<PixelData&>(in2))),
        VALUE(BackwardHaarWaveletTransform(in, out)),
        VALUE(ip_ipp::ComputeIntegralImage(in, out)),
        VALUE(ip_cpp::ComputeIntegralImage(in, out)),
        VALUE(ComputeLaplacians(in, out, const_cast<PixelData&>(in2))),
        VALUE(ip_ipp::ErodeImage(in, out, replicateEdgesBorder, kMask, 0, kSquare)),
        VALUE(ip_ipp::DilateImage(in, out, replicateEdgesBorder, kMask, 0, kSquare)),
        VALUE(ip_ipp::OpenImageMorpho(in, out, replicateEdgesBorder, kMask, 0, kSquare)),
        VALUE(ip_ipp::CloseImageMorpho(in, out, replicateEdgesBorder, kMask, 0, kSquare)),
        VALUE(ip_ipp::ComputeMorphoGradient(in, out, replicateEdgesBorder, kMask, 0, kSquare)),
        VALUE(ip_ipp::ReconstructImageByDilation(in, out, kSquare)),
        VALUE(ip_cpp::ErodeImage(in, out, mirrorBorder, kMask, 0, kSquare)),
        VALUE(ip_cpp::DilateImage(in, out, mirrorBorder, kMask, 0, kSquare)),
        VALUE(ip_cpp::OpenImageMorpho(in, out, mirrorBorder, kMask, 0, kSquare)),
        VALUE(ip_cpp::CloseImageMorpho(in, out, mirrorBorder, kMask, 0, kSquare)),
        VALUE(ip_cpp::ComputeMorphoGradient(in, out, mirrorBorder, kMask, 0, kSquare)),
        VALUE(ip_cpp::ReconstructImageByDilation(in, out, kSquare)),
        VALUE(ErodeImageMultipleTimes(in, out, replicateEdgesBorder, kMask, 0, kSquare, 2)),
        VALUE(DilateImageMultipleTimes(in, out, replicateEdgesBorder, kMask, 0, kSquare, 2)),
        VALUE(ApplyShockFilter(in, out, 3, 0.1f, 0)),
        VALUE(ComputeLaplacianSign(in, out)),
        VALUE(ComputeNormXY(in, out)),
        VALUE(ComputeGradient(SpatialDirection{}, loopImage, in, out)),
        VALUE(ComputeGradient(SpatialDirection{1}, replicateEdgesBorder, in, out)),
        VALUE(Normalize(out)),
        VALUE(RescaleImage(*GetImageToolsInstance(), in, out, ImageTools::InterpolationType::Linear)),
        VALUE(DownSample2x2ByMean(in, out)),
        VALUE(UpSample2x2(in, out)),
        VALUE(ip_ipp::RGB2HLS(in, out)),
        VALUE(ip_ipp::RGB2HSV(in, out)),
        VALUE(ip_ipp::RGB2YCbCr(in, out)),
        VALUE(ip_ipp::RGB2YUV(in, out)),
        VALUE(ip_cpp::RGB2HLS(in, out)),
        VALUE(ip_cpp::RGB2HSV(in, out)),
        VALUE(ip_cpp::RGB2YCbCr(in, out)),
        VALUE(ip_cpp::RGB2YUV(in, out)),
        VALUE(RGB2IQbQr(in, out)),
        VALUE(OverlayPixelData(in, in2, out, OverlayParams("Red"), 1)),
        VALUE(DrawLine(out, {-5, INT_MIN}, {INT_MAX, 7}, {1, 2, 3, 4})),
        VALUE(DrawSegment(out, {-5, INT_MIN}, {INT_MAX, 7}, 3, {1, 2, 3, 4})),
        VALUE(DrawFilledRect(out, {2, 2, INT_MAX, INT_MAX}, {1, 2, 3, 4})),
        VALUE(DrawOutlinedRect(out, {2, 2, INT_MAX, INT_MAX}, {1, 2, 3, 4}, 1)),
        VALUE(DrawOutlinedRect(out, {2, 2, 4, 4}, {1, 2, 3, 4}, INT_MAX)),
        VALUE(ApplyLUTSlow(in, out, GetLut(in.SampleType()))),
        VALUE(ApplyAmplificationLUT(in, &in2, out, GetLut(kSampleType32s), 0.5)),
        VALUE(ApplyGainLUT(in, GetLut(kSampleType32f), out)),
        VALUE(ApplyInterpolationLUT(in, out, GetLut(kSampleType32f), 0, 1)),
        VALUE(IsImageBlack(in, flag)),
        VALUE(GetImagePixel(in, INT_MAX, INT_MIN, numbers) || SetImagePixel(out, INT_MIN, 3, 5, 0)),
        VALUE(ComputeDifferenceStatistics(in, out, {3, 3, INT_MAX, INT_MAX}, statistics, -1)),
        VALUE(MakeDifferenceImage(in, in2, out)),
        VALUE(AreImagesIdentical(in, out, flag, 1)),
        VALUE(AreFloatImagesIdentical(in, out, flag, 1)),
    };
    return operations;
}

bool RunOperation(const Operation& operation, const PixelData& first, const PixelData& second,
                  PixelData& output)
{
    // Makes a thrown refusal and a returned false look the same to the tests. Exceptions not
    // derived from std::exception still pass through.
    try
    {
        return operation.run(first, second, output);
    }
    catch (const std::exception&)
    {
        return false;
    }
}

// Several pairs share the type but not the layout, or the reverse, so an operation that compares
// just one of the two meets a mismatch it would miss.
constexpr Format kFormats[] = {
    {kSampleType8u, kSampleLayoutY},
    {kSampleType8u, kSampleLayoutRGB_Planar},
    {kSampleType8u, kSampleLayoutRGBA_Interlaced},
    {kSampleType16s, kSampleLayoutY},
    {kSampleType16s, kSampleLayoutRGB_Planar},
    {kSampleType16u, kSampleLayoutYA_Planar},
    {kSampleType16x, kSampleLayoutRGBG_Planar},
    {kSampleType16f, kSampleLayoutRGB_Interlaced},
    {kSampleType32s, kSampleLayoutY},
    {kSampleType32f, kSampleLayoutY},
    {kSampleType32f, kSampleLayoutRGB_Planar},
};

}  // namespace

TEST(PixelDataOperands, AnswerFalseOrStayInTheirMemory)
{
    const VykTest::LogCapture log;
    // Seen from a 12x10 input these are the same size, one more each way, half, double, an
    // unrelated size and a single pixel. The 8x8 input used for 16s has its double in 16x16.
    const Size sizes[] = {{12, 10}, {13, 11}, {6, 5}, {24, 20}, {16, 16}, {1, 1}};
    PixelData none(kSampleType8u, kSampleLayoutY, 0, 0, "");
    for (const Operation& operation : GetOperations())
        for (const Format& format : kFormats)
        {
            SCOPED_TRACE(operation.name);
            const Operand input(format, format.type == kSampleType16s ? Size(8, 8) : sizes[0]);
            RunOperation(operation, none, none, none);
            RunOperation(operation, *input, *input, none);
            for (const Format& otherFormat : kFormats)
                for (const Size& size : sizes)
                {
                    const Operand other(otherFormat, size), output(otherFormat, size);
                    // Answers are ignored, as refusal and success are both allowed; what counts is
                    // the gaps checked afterwards. The differing image takes each input role in
                    // turn, first beside a matching partner and then beside the empty one.
                    RunOperation(operation, *input, *other, *output);
                    RunOperation(operation, *other, *input, *output);
                    RunOperation(operation, none, *other, *output);
                    RunOperation(operation, *other, none, *output);
                    // Ends the test at the first damage, because input serves the remaining rounds
                    // and would fail their checks too.
                    ASSERT_TRUE(input.HasCleanMargins() && other.HasCleanMargins() &&
                                output.HasCleanMargins())
                        << format.type << ' ' << format.layout << ' ' << otherFormat.type << ' '
                        << otherFormat.layout << ' ' << size;
                }
        }
}

TEST(PixelDataOperands, MayBeTheSameImageOrAreRefused)
{
    const VykTest::LogCapture log;
    for (const Operation& operation : GetOperations())
        for (const Format& format : kFormats)
        {
            // All three begin with equal bytes, so pixels that an operation leaves alone compare
            // equal as well.
            const Operand input(format, {12, 10}), apart = input, both = input;
            // Refusing to work in place is a valid answer. Once accepted, reading a pixel that was
            // already overwritten would give other bytes than the run into apart.
            if (!RunOperation(operation, *both, *both, *both)) continue;
            EXPECT_TRUE(RunOperation(operation, *input, *input, *apart)) << operation.name;
            EXPECT_TRUE(both == apart) << operation.name << ' ' << format.type << ' ' << format.layout;
        }
}

TEST(PixelDataOperands, MayShareOnePlane)
{
    const VykTest::LogCapture log;
    const Size size(12, 10);
    for (const Operation& operation : GetOperations())
        for (const Format& format : kFormats)
        {
            const Operand input(format, size), both = input, other = input, apart = input, result = input;
            FillPixelData(*other, 7);
            std::vector<void*> planes{(*both).Buffer(0)};
            // The output takes plane 0 from both and the rest from other. With a single plane the
            // loop adds nothing, and the output is the input seen through a second PixelData
            // object.
            for (int plane = 1; plane < (*other).NumBuffers(); ++plane)
                planes.push_back((*other).Buffer(plane));
            const auto output =
                PixelData::CreateNoOwnership(planes.data(), static_cast<int>(planes.size()), format.type,
                                             format.layout, size, (*both).RowStride());
            // Has to come before the run, which changes output. The reference must start from the
            // same pixels, since operations such as FillPixelDataAlpha alter only part of them.
            ip_ipp::CopyPixelData(*output, *apart);
            if (!RunOperation(operation, *both, *both, *output)) continue;
            EXPECT_TRUE(RunOperation(operation, *input, *input, *apart)) << operation.name;
            // Both result and apart carry the gaps of input, so the pixels decide the comparison.
            ip_ipp::CopyPixelData(*output, *result);
            EXPECT_TRUE(result == apart) << operation.name << ' ' << format.type << ' ' << format.layout;
        }
}

TEST(PixelDataOperands, MayBeViewsOfOneImage)
{
    const VykTest::LogCapture log;
    const Size size(12, 10);
    // The input view covers columns 3 to 14 and rows 0 to 9 of a 24x20 image. An output at (12, 1)
    // shares three columns with it, those at (5, 2), (2, 0) and (1, 1) overlap it more widely, and
    // the one at (3, 10) lies just below it.
    for (const Operation& operation : GetOperations())
        for (const Format& format : kFormats)
            for (const Point2D_T<int>& place : {Point2D_T<int>{12, 1}, {3, 10}, {5, 2}, {2, 0}, {1, 1}})
            {
                const Operand image(format, size * 2), input(format, size), output(format, size);
                const auto inputView = (*image).GetSubBuffer({{3, 0}, size});
                const auto outputView = (*image).GetSubBuffer({place, size});
                // Saves the pixels of both views before anything runs, so that the separate run
                // starts from the same state.
                ip_ipp::CopyPixelData(*inputView, *input);
                ip_ipp::CopyPixelData(*outputView, *output);
                const bool worksApart = RunOperation(operation, *input, *input, *output);
                const bool works = RunOperation(operation, *inputView, *inputView, *outputView);
                const Operand result = output;
                ip_ipp::CopyPixelData(*outputView, *result);
                // Row 10 is the first one below the input view, and only one of the places starts
                // there.
                const bool isApart = place.y == 10;
                // Success on the views demands that the separate run succeeded with the same
                // pixels. Refusal is accepted if the views overlap or the separate run was refused
                // too, so an operation that declines views merely for lying in one image fails
                // here.
                EXPECT_TRUE(works ? worksApart && result == output : !isApart || !worksApart)
                    << operation.name << ' ' << format.type << ' ' << format.layout << ' ' << place;
            }
}
