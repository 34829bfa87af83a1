/*
 * Checks resizing against OpenCV, against itself when done in parts, and on inputs it must refuse.
 * A partial resize follows a fixed path: prepare once for the full sizes, ask which input
 * rectangle an output part needs, then resize that part with the same prepared data. The tests
 * give each part an image holding just the needed rectangle and demand exactly the pixels of the
 * whole resize. RescaleImage goes through the same path with its own prepared data, and
 * ResizeBayerImage is checked on small mosaics with known means.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>
#include <Vyk/PixelProcessing/Operations/PixelComparison.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>
#include <Vyk/PixelProcessing/Resize/ResizeImage.h>

#include "Support/LogCapture.h"

#include <random>

#include <gtest/gtest.h>
#include <opencv2/imgproc.hpp>

using namespace Vyk;
using Antialiasing = ImageTools::AntialiasingType;
using Implementation = ImageTools::ImplementationType;
using Interpolation = ImageTools::InterpolationType;

namespace
{

// The returned pointer owns the tools. Tests pass the raw pointer on with get(), so it has to stay
// in scope during those calls.
std::unique_ptr<const ImageTools> MakeTools(Implementation type)
{
    return std::unique_ptr<const ImageTools>(ImageTools::Create(type, false));
}

// With part, the image keeps its full size but offers only the pixels of that rectangle, which is
// how the tests build incomplete inputs.
VYKImage MakeImage(const Size& size, SampleType type, SampleLayout layout, const Rect* part = nullptr)
{
    VYKImage image;
    EXPECT_TRUE(VYKImage_Create(&image, size, type, layout, part, ""));
    return image;
}

/// Smooth enough to be interpolated, with noise; 8u values in every type.
VYKImage MakeNoise(const Size& size, SampleType type, SampleLayout layout = kSampleLayoutY)
{
    VYKImage noise = MakeImage(size, kSampleType8u, layout);
    // The seed depends on the width alone, so runs repeat and the same size gets the same noise in
    // each sample type.
    std::mt19937 random(size.GetWidth());
    const auto pixels = noise.GetPixelData();
    // Fills whole strides, so any padding behind a row receives noise as well.
    for (int plane = 0; plane < pixels->NumBuffers(); ++plane)
        for (int i = 0; i < pixels->RowStride() * size.GetHeight(); ++i)
            static_cast<std::uint8_t*>(pixels->Buffer(plane))[i] = random() % 256;
    VYKImage image = MakeImage(size, type, layout);
    EXPECT_TRUE(ConvertPixelData(*pixels, *image.GetPixelData()));
    return image;
}

// The matrix is a view on the memory of channel 0 and copies nothing. Writing to it changes the
// image, and the image must outlive it. The row size in bytes is passed as the step because rows
// may be padded.
cv::Mat Wrap(VYKImage& image, int cvType)
{
    return {image.GetHeight(), image.GetWidth(), cvType, image.GetChannelBufferAddress(0),
            static_cast<std::size_t>(image.GetRowByteSize())};
}

bool HaveEqualPixels(const VYKImage& a, const VYKImage& b)
{
    return ComparePixelDataBuffers(*a.GetPixelData(), *b.GetPixelData());
}

}  // namespace

TEST(ResizeImage, GivesWhatOpenCVGives)
{
    struct Case
    {
        Interpolation interpolation;
        Antialiasing antialiasing;
        int cvInterpolation;
        Size input, output;
    };
    // The cases include exact halving and doubling, an input one pixel wide where there is no
    // horizontal neighbour to blend with, and reductions by whole factors (96 to 16 and 60 to 20).
    // The last case asks for antialiasing while the width shrinks and the height grows from 61 to
    // 70; there the result is expected to match plain linear interpolation, not area averaging.
    const Case cases[] = {
        {Interpolation::Nearest, Antialiasing::None, cv::INTER_NEAREST, {97, 61}, {40, 130}},
        {Interpolation::Linear, Antialiasing::None, cv::INTER_LINEAR, {97, 61}, {40, 130}},
        {Interpolation::Linear, Antialiasing::None, cv::INTER_LINEAR, {97, 61}, {11, 7}},
        {Interpolation::Linear, Antialiasing::None, cv::INTER_LINEAR, {98, 62}, {49, 31}},
        {Interpolation::Linear, Antialiasing::None, cv::INTER_LINEAR, {49, 31}, {98, 62}},
        {Interpolation::Linear, Antialiasing::None, cv::INTER_LINEAR, {1, 3}, {9, 2}},
        {Interpolation::Cubic, Antialiasing::None, cv::INTER_CUBIC, {97, 61}, {75, 200}},
        {Interpolation::Linear, Antialiasing::Antialiasing, cv::INTER_AREA, {97, 61}, {41, 17}},
        {Interpolation::Linear, Antialiasing::Antialiasing, cv::INTER_AREA, {96, 60}, {16, 20}},
        {Interpolation::Linear, Antialiasing::Antialiasing, cv::INTER_LINEAR, {97, 61}, {41, 70}},
    };
    const auto tools = MakeTools(Implementation::Portable);
    // Tolerances are in units of the sample type. 16 of 32767 and 32 of 65535 are both about
    // 0.0005 of the largest value, while 8u may be off by one step.
    for (const Case& c : cases)
        for (const auto& [type, cvType, tolerance] : {std::tuple{kSampleType8u, CV_8U, 1.0},
                                                      {kSampleType16s, CV_16S, 16.0},
                                                      {kSampleType16u, CV_16U, 32.0},
                                                      {kSampleType32f, CV_32F, 0.0005}})
        {
            VYKImage input = MakeNoise(c.input, type), output = MakeImage(c.output, type, kSampleLayoutY);
            ASSERT_TRUE(ResizeImage(tools.get(), &input, &output, c.interpolation, c.antialiasing));
            cv::Mat expected;
            // The zeros make OpenCV derive the scale factors from the two sizes.
            cv::resize(Wrap(input, cvType), expected, {c.output.GetWidth(), c.output.GetHeight()}, 0, 0,
                       c.cvInterpolation);
            // NORM_INF is the largest single difference, so one bad pixel is enough to fail;
            // errors cannot average out.
            EXPECT_LE(cv::norm(Wrap(output, cvType), expected, cv::NORM_INF), tolerance)
                << type << " " << c.input << " to " << c.output << " by " << c.cvInterpolation;
        }
}

/// Each part comes from an image that has no other pixels than the resize asks for.
TEST(ResizeImage, GivesTheSamePixelsInParts)
{
    const Size input(83, 59);
    // The sizes cover a reduction on both axes, a mix of reduction and enlargement (83 to 61, 59
    // to 80), a fractional enlargement and an exact doubling to 166 x 118.
    for (const Implementation implementation : {Implementation::Portable, Implementation::IPP})
        for (const Size& output : {Size(20, 13), Size(61, 80), Size(150, 119), Size(166, 118)})
            for (const Interpolation interpolation :
                 {Interpolation::Nearest, Interpolation::Linear, Interpolation::Cubic})
                for (const Antialiasing antialiasing : {Antialiasing::None, Antialiasing::Antialiasing})
                {
                    const auto tools = MakeTools(implementation);
                    const VYKImage image = MakeNoise(input, kSampleType8u, kSampleLayoutRGB_Planar);
                    VYKImage whole = MakeImage(output, kSampleType8u, kSampleLayoutRGB_Planar);
                    VYKImage joined = MakeImage(output, kSampleType8u, kSampleLayoutRGB_Planar);
                    ASSERT_TRUE(ResizeImage(tools.get(), &image, &whole, interpolation, antialiasing));
                    std::shared_ptr<const ResizeImagePreparedData> prepared;
                    // Prepared once for the full images and then used for each part, so the
                    // factors and pixel positions come from the whole image and not from the part.
                    ASSERT_TRUE(PrepareResizeImageROI(tools.get(), image, whole, interpolation, antialiasing,
                                                      prepared));
                    for (int y = 0; y < output.GetHeight(); y += 17)
                        for (int x = 0; x < output.GetWidth(); x += 23)
                        {
                            // Parts at the right and lower edges are cut to the output. At a width
                            // of 61 the last part starts at 46 and is 15 wide.
                            const Rect part = Rect(x, y, 23, 17).GetIntersection(Rect::FromSize(output));
                            Rect needed;
                            // The answer includes the neighbours that the interpolation reads
                            // around the part, and it is in the coordinates of the full input.
                            ASSERT_TRUE(ComputeResizeImageInputROI(part, *prepared, needed));
                            VYKImage source =
                                MakeImage(input, kSampleType8u, kSampleLayoutRGB_Planar, &needed);
                            // Source and destination cover the same rectangle, so the pixels keep
                            // their place in the full image.
                            ip_ipp::CopyPixelData(*image.GetSubPixelData(needed), *source.GetPixelData());
                            ASSERT_TRUE(ResizeImageROI(&source, &joined, part, *prepared));
                        }
                    // No tolerance here: a pixel must not depend on where the parts were cut.
                    // Treating the edge of a part like the edge of the image would show as a seam.
                    EXPECT_TRUE(HaveEqualPixels(whole, joined)) << output;
                }
}

TEST(ResizeImage, ResizesEachChannelOfInterlacedPixels)
{
    const auto tools = MakeTools(Implementation::IPP);
    // Both inputs come from the same noise and differ only in layout. 40 x 30 to 17 x 50 shrinks
    // one axis and enlarges the other.
    const VYKImage planar = MakeNoise({40, 30}, kSampleType8u, kSampleLayoutRGB_Planar);
    VYKImage interlaced = MakeImage({40, 30}, kSampleType8u, kSampleLayoutRGB_Interlaced);
    ASSERT_TRUE(ConvertPixelData(*planar.GetPixelData(), *interlaced.GetPixelData()));
    VYKImage fromPlanar = MakeImage({17, 50}, kSampleType8u, kSampleLayoutRGB_Planar);
    VYKImage fromInterlaced = MakeImage({17, 50}, kSampleType8u, kSampleLayoutRGB_Interlaced);
    ASSERT_TRUE(ResizeImage(tools.get(), &planar, &fromPlanar, Interpolation::Linear, Antialiasing::None));
    ASSERT_TRUE(
        ResizeImage(tools.get(), &interlaced, &fromInterlaced, Interpolation::Linear, Antialiasing::None));
    // Split back into planes, because the comparison needs both results in the same layout.
    VYKImage separated = MakeImage({17, 50}, kSampleType8u, kSampleLayoutRGB_Planar);
    ASSERT_TRUE(ConvertPixelData(*fromInterlaced.GetPixelData(), *separated.GetPixelData()));
    EXPECT_TRUE(HaveEqualPixels(fromPlanar, separated));
}

/// A fine pattern becomes its mean, at the edges too, in every type.
TEST(ResizeImage, AveragesWhatItCannotShow)
{
    const auto tools = MakeTools(Implementation::IPP);
    for (const SampleType type : {kSampleType8u, kSampleType16s, kSampleType16u, kSampleType16x,
                                  kSampleType16f, kSampleType32s, kSampleType32f})
        for (const Interpolation interpolation : {Interpolation::Linear, Interpolation::Cubic})
        {
            VYKImage stripes = MakeImage({200, 160}, kSampleType8u, kSampleLayoutY);
            const auto pixels = stripes.GetPixelData();
            // Draws a checkerboard of 80 and 240, whose mean is 160. It is drawn once in 8u and
            // converted, so one loop serves the seven sample types.
            for (int y = 0; y < 160; ++y)
                for (int x = 0; x < 200; ++x)
                    static_cast<std::uint8_t*>(pixels->Buffer(0))[y * pixels->RowStride() + x] =
                        (x + y) % 2 ? 240 : 80;
            VYKImage image = MakeImage({200, 160}, type, kSampleLayoutY);
            VYKImage reduced = MakeImage({20, 16}, type, kSampleLayoutY);
            VYKImage bytes = MakeImage({20, 16}, kSampleType8u, kSampleLayoutY);
            ASSERT_TRUE(ConvertPixelData(*pixels, *image.GetPixelData()));
            ASSERT_TRUE(
                ResizeImage(tools.get(), &image, &reduced, interpolation, Antialiasing::Antialiasing));
            // Back to 8u, so that the same limits apply whatever the sample type was.
            ASSERT_TRUE(ConvertPixelData(*reduced.GetPixelData(), *bytes.GetPixelData()));
            double lowest = 0, highest = 0;
            // With both the lowest and the highest value within 4 of 160, each of the 20 x 16
            // pixels lies between 156 and 164, those at the edges included.
            cv::minMaxLoc(Wrap(bytes, CV_8U), &lowest, &highest);
            EXPECT_NEAR(lowest, 160, 4) << type;
            EXPECT_NEAR(highest, 160, 4) << type;
        }
}

TEST(ResizeImage, RefusesWhatItCannotResize)
{
    const VykTest::LogCapture log;
    const auto tools = MakeTools(Implementation::IPP);
    const VYKImage input = MakeNoise({20, 20}, kSampleType8u);
    VYKImage output = MakeImage({10, 10}, kSampleType8u, kSampleLayoutY);
    // Output and untouched get the same value, so that the last check can tell whether a refused
    // call wrote anything.
    FillPixelData(*output.GetPixelData(), 7);
    const VYKImage untouched = MakeImage({10, 10}, kSampleType8u, kSampleLayoutY);
    // The image is const, so the fill goes through a copy. This relies on the copy using the same
    // pixel memory.
    FillPixelData(*VYKImage(untouched).GetPixelData(), 7);

    const auto resize = [&](const VYKImage& from, VYKImage& to) {
        return ResizeImage(tools.get(), &from, &to, Interpolation::Linear, Antialiasing::None);
    };
    VYKImage wide = MakeImage({10, 10}, kSampleType16s, kSampleLayoutY);
    VYKImage colors = MakeImage({10, 10}, kSampleType8u, kSampleLayoutRGB_Interlaced);
    EXPECT_FALSE(resize(input, wide));
    EXPECT_FALSE(resize(input, colors));
    EXPECT_FALSE(ResizeImage(nullptr, &input, &output, Interpolation::Linear, Antialiasing::None));
    // A different sample type, a different layout and null tools are refused without a message.
    // This has to be checked before the calls below, which do log.
    EXPECT_TRUE(log.Lines().empty());

    std::shared_ptr<const ResizeImagePreparedData> prepared;
    // The output has a height of 0, which IPP itself rejects with status -6.
    EXPECT_FALSE(PrepareResizeImageROI(tools.get(), input, VYKImageInfo(10, 0, kSampleType8u, kSampleLayoutY),
                                       Interpolation::Linear, Antialiasing::None, prepared));
    EXPECT_TRUE(log.Contains("'::PrepareResizeWithROI:1406: ippiResizeGetSize failure (-6)"));
    // The prepared data is valid from here on, so the next two refusals can only come from the
    // rectangle or the input.
    ASSERT_TRUE(PrepareResizeImageROI(tools.get(), input, output, Interpolation::Linear, Antialiasing::None,
                                      prepared));
    // Columns 5 to 10 go one past the output width of 10.
    EXPECT_FALSE(ResizeImageROI(&input, &output, {5, 5, 6, 5}, *prepared));
    const Rect part(0, 0, 10, 20);
    const VYKImage half = MakeImage({20, 20}, kSampleType8u, kSampleLayoutY, &part);
    // Half offers only columns 0 to 9 of 20, but the full output needs the right half too.
    EXPECT_FALSE(ResizeImageROI(&half, &output, {0, 0, 10, 10}, *prepared));
    EXPECT_TRUE(log.Contains("Requested source ROI not included in provided input ROI"));
    EXPECT_TRUE(HaveEqualPixels(output, untouched));
}

/// A strong reduction averages whole blocks before it interpolates; a weak one only interpolates.
TEST(RescaleImage, EqualsItsStepsAndItsParts)
{
    const auto tools = MakeTools(Implementation::IPP);
    const VYKImage input = MakeNoise({100, 80}, kSampleType16s, kSampleLayoutRGB_Planar);
    // From 100 x 80 these are reductions by about 3.3, by about 1.7 and by exactly 4, then two
    // sizes where one axis shrinks and the other grows.
    for (const Size& size : {Size(30, 24), Size(60, 48), Size(25, 20), Size(130, 40), Size(30, 100)})
    {
        VYKImage output = MakeImage(size, kSampleType16s, kSampleLayoutRGB_Planar);
        VYKImage joined = MakeImage(size, kSampleType16s, kSampleLayoutRGB_Planar);
        ASSERT_TRUE(RescaleImage(*tools, input, output, Interpolation::Linear));
        std::shared_ptr<const RescaleImagePreparedData> prepared;
        ASSERT_TRUE(PrepareRescaleImageROI(*tools, input, output, Interpolation::Linear, prepared));
        for (int x = 0; x < size.GetWidth(); x += 7)
        {
            // Strips of full height; the last is narrower, such as 2 columns from x = 28 at a
            // width of 30.
            const Rect part(x, 0, std::min(7, size.GetWidth() - x), size.GetHeight());
            Rect needed;
            ASSERT_TRUE(ComputeRescaleImageInputROI(part, *prepared, needed));
            // Holds no more than the computed rectangle. If that were too small for the averaging
            // and the interpolation together, the strip would fail or differ from the whole
            // result.
            VYKImage source = MakeImage(input.GetSize(), kSampleType16s, kSampleLayoutRGB_Planar, &needed);
            ip_ipp::CopyPixelData(*input.GetSubPixelData(needed), *source.GetPixelData());
            ASSERT_TRUE(RescaleImageROI(source, joined, part, *prepared));
        }
        EXPECT_TRUE(HaveEqualPixels(output, joined)) << size;
    }
    const VykTest::LogCapture log;
    VYKImage other = MakeImage({30, 24}, kSampleType8u, kSampleLayoutRGB_Planar);
    EXPECT_FALSE(RescaleImage(*tools, input, other, Interpolation::Linear));
    // Lacks only the last of 100 columns, which is enough for a full rescale to be refused.
    const Rect withoutEdge(0, 0, 99, 80);
    const VYKImage part = MakeImage(input.GetSize(), kSampleType16s, kSampleLayoutRGB_Planar, &withoutEdge);
    VYKImage output = MakeImage({30, 24}, kSampleType16s, kSampleLayoutRGB_Planar);
    EXPECT_FALSE(RescaleImage(*tools, part, output, Interpolation::Linear));
    // Built from its description alone and not by VYKImage_Create, so size, type and layout fit
    // but there is no buffer to write to.
    VYKImage withoutMemory({50, 40}, kSampleType16s, kSampleLayoutRGB_Planar);
    EXPECT_FALSE(RescaleImage(*tools, input, withoutMemory, Interpolation::Linear));
}

TEST(ResizeBayerImage, AveragesPixelsOfOneColor)
{
    const auto tools = MakeTools(Implementation::Portable);
    struct Case
    {
        SampleType type;
        int first, others, mean;
    };
    // The four samples of the first case have a mean of 10.75, which becomes 11, while -10.75
    // becomes -10. Adding 2 to the sum and dividing by 4 with truncation gives just that: 45 / 4 =
    // 11 and -41 / 4 = -10. In the third case the sum is 240012, far beyond 16 bits, and the mean
    // is exactly 60003.
    for (const Case& c : {Case{kSampleType16s, 10, 11, 11},
                          {kSampleType16s, -10, -11, -10},
                          {kSampleType16u, 60000, 60004, 60003}})
    {
        VYKImage mosaic = MakeImage({5, 7}, c.type, kSampleLayoutY);
        VYKImage half = MakeImage({2, 2}, c.type, kSampleLayoutY);
        // The signed type is viewed as unsigned 16-bit too. Only the bits matter, as the casts
        // below turn -10 into 65526 on both sides.
        cv::Mat from = Wrap(mosaic, CV_16U), to = Wrap(half, CV_16U);
        from = 0;
        // Odd columns in even rows hold one color of the mosaic. These four samples all feed the
        // output pixel in column 1 of row 0.
        for (const auto& [x, y] : {std::pair{1, 0}, {3, 0}, {1, 2}, {3, 2}})
            from.at<std::uint16_t>(y, x) = static_cast<std::uint16_t>(x == 1 && y == 0 ? c.first : c.others);
        ASSERT_TRUE(ResizeBayerImage(tools.get(), &mosaic, &half));
        EXPECT_EQ(to.at<std::uint16_t>(0, 1), static_cast<std::uint16_t>(c.mean));
        // The other three colors were zero and must stay so; a second nonzero pixel would mean
        // that colors were mixed.
        EXPECT_EQ(cv::countNonZero(to), 1);
    }
    VYKImage mosaic = MakeImage({9, 7}, kSampleType16s, kSampleLayoutY);
    // Half of 7 rows, rounded down, is 3. An odd height cannot hold complete 2 x 2 color cells, so
    // this is refused, while the 2 x 2 output above works.
    VYKImage odd = MakeImage({4, 3}, kSampleType16s, kSampleLayoutY);
    EXPECT_FALSE(ResizeBayerImage(tools.get(), &mosaic, &odd));
}
