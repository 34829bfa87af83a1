/*
 * Checks copying, clearing and pasting of images down to the bytes between rows. PaddedImage
 * supplies views on buffers with a chosen row padding, and Put works out the expected bytes with a
 * plain loop over pixels. Each such test computes the expectation first, runs the operation and
 * then compares whole buffers, so a write outside the wanted pixels is noticed. The last test
 * checks which message each unsuitable destination produces.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Support/LogCapture.h"

#include <cstring>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

using Planes = std::vector<std::vector<unsigned char>>;

/// An image with bytes between its rows that belong to no pixel.
struct PaddedImage
{
    PaddedImage(SampleType type, SampleLayout layout, int width, int height, int padding, int firstByte)
    {
        // This image is created only to learn the number of planes and the unpadded row stride for
        // the format.
        const PixelData packed(type, layout, width, height, "");
        const int stride = packed.RowStride() + padding;
        planes.resize(packed.NumBuffers(), std::vector<unsigned char>(stride * height));
        std::vector<void*> addresses;
        for (auto& plane : planes)
        {
            // Counting modulo 251 keeps the pattern out of step with strides that are powers of
            // two, and the count runs on across planes, so swapped rows or planes show. Different
            // start values tell source and destination apart.
            for (unsigned char& byte : plane)
                byte = static_cast<unsigned char>(firstByte++ % 251);
            addresses.push_back(plane.data());
        }
        // The view borrows the addresses of the vectors in planes, so these must not be resized
        // afterwards.
        view = PixelData::CreateNoOwnership(addresses.data(), packed.NumBuffers(), type, layout, width,
                                            height, stride);
    }

    // The result is a byte offset within one plane, as both strides are in bytes. For interlaced
    // formats the pixel stride spans all channels.
    int Index(int x, int y) const { return y * view->RowStride() + x * view->PixelStride(); }

    // Declared before the view, so the bytes are destroyed after the view that points to them.
    Planes planes;
    std::unique_ptr<PixelData> view;
};

/// What the destination must hold after the source was put at a position, pixel by pixel.
Planes Put(const PaddedImage& source, const PaddedImage& destination, int x, int y)
{
    // Starting from a copy of the destination means that padding and uncovered pixels are expected
    // to keep their bytes. Put must therefore run before the operation under test changes the
    // destination.
    Planes result = destination.planes;
    for (int sy = 0; sy < source.view->Height(); ++sy)
        for (int sx = 0; sx < source.view->Width(); ++sx)
            if (Rect::FromSize(destination.view->Size()).Contains(Point2D_T<int>{sx + x, sy + y}))
                for (std::size_t plane = 0; plane < result.size(); ++plane)
                    std::memcpy(&result[plane][destination.Index(sx + x, sy + y)],
                                &source.planes[plane][source.Index(sx, sy)], source.view->PixelStride());
    return result;
}

// The formats mix samples of one, two and four bytes with planar and interlaced storage, so pixel
// sizes and plane counts both vary.
constexpr std::pair<SampleType, SampleLayout> kFormats[] = {
    {kSampleType8u, kSampleLayoutRGB_Interlaced}, {kSampleType8u, kSampleLayoutY},
    {kSampleType16f, kSampleLayoutYA_Planar},     {kSampleType16x, kSampleLayoutRGBA_Interlaced},
    {kSampleType32s, kSampleLayoutBGRA_Planar},   {kSampleType32f, kSampleLayoutCMYK_Interlaced},
};

}  // namespace

TEST(PixelCopy, CopiesPixelsAndNothingBetweenRows)
{
    // Without padding on either side the rows form one block; the other pairs put gaps in the
    // destination, in the source or in both.
    for (const auto& [type, layout] : kFormats)
        for (const auto& [sourcePadding, destinationPadding] : {std::pair(0, 0), {0, 8}, {4, 0}, {4, 4}})
        {
            const PaddedImage source(type, layout, 5, 3, sourcePadding, 0);
            PaddedImage destination(type, layout, 5, 3, destinationPadding, 100);
            const Planes expected = Put(source, destination, 0, 0);
            EXPECT_TRUE(ip_ipp::CopyPixelData(*source.view, *destination.view));
            EXPECT_EQ(destination.planes, expected);
        }
}

TEST(PixelCopy, ClearsPixelsAndNothingBetweenRows)
{
    for (const auto& [type, layout] : kFormats)
        for (const int padding : {0, 4})
            for (const auto clear : {ip_ipp::ClearPixelData, ip_cpp::ClearPixelData})
            {
                // A zero-filled image put over the target describes clearing: pixel bytes become 0
                // in all formats, alpha included, and the padding stays.
                PaddedImage black(type, layout, 5, 3, 0, 0);
                for (auto& plane : black.planes)
                    std::ranges::fill(plane, 0);
                PaddedImage image(type, layout, 5, 3, padding, 100);
                const Planes expected = Put(black, image, 0, 0);
                EXPECT_TRUE(clear(*image.view));
                EXPECT_EQ(image.planes, expected);
            }
}

TEST(PixelCopy, PastesWhatFallsInside)
{
    constexpr int largest = std::numeric_limits<int>::max();
    // With a source of 4 by 3 in a target of 7 by 5, x = -4 and x = 7 lie just outside, while -3
    // and 6 leave one column. For y, -3 and 5 are outside and -2 and 4 leave one row.
    for (const auto& [type, layout] : kFormats)
        for (const int x : {-largest, -4, -3, -1, 0, 2, 6, 7, largest})
            for (const int y : {-3, -2, 0, 4, 5})
            {
                const PaddedImage source(type, layout, 4, 3, 0, 0);
                PaddedImage destination(type, layout, 7, 5, 4, 100);
                const Planes expected = Put(source, destination, x, y);
                // Pasting wholly outside still succeeds and changes nothing.
                EXPECT_TRUE(PastePixelData(*destination.view, *source.view, x, y));
                EXPECT_EQ(destination.planes, expected) << x << ' ' << y;
            }
}

TEST(PixelCopy, PortableCopyConvertsSmallerSources)
{
    const PaddedImage source(kSampleType8u, kSampleLayoutRGB_Planar, 4, 3, 0, 0);
    PaddedImage converted(kSampleType16u, kSampleLayoutRGB_Planar, 4, 3, 0, 0);
    // The expectation comes from a separate conversion at the source's own size, which Put then
    // places at the top left. Columns 4 to 6 of the wider destination keep their bytes.
    ASSERT_TRUE(ConvertPixelData(*source.view, *converted.view));
    PaddedImage destination(kSampleType16u, kSampleLayoutRGB_Planar, 7, 3, 4, 100);
    const Planes expected = Put(converted, destination, 0, 0);
    EXPECT_TRUE(ip_cpp::CopyPixelData(*source.view, *destination.view));
    EXPECT_EQ(destination.planes, expected);

    const VykTest::LogCapture log;
    // Conversion is tied to a smaller source: with equal sizes a different type is refused, as is
    // a source wider than its destination. Both return false without logging.
    EXPECT_FALSE(ip_cpp::CopyPixelData(*source.view, *converted.view));
    EXPECT_FALSE(ip_cpp::CopyPixelData(*destination.view, *converted.view));
    // Copying an image onto itself counts as success.
    EXPECT_TRUE(ip_cpp::CopyPixelData(*converted.view, *converted.view));
    EXPECT_TRUE(log.Lines().empty());
}

TEST(PixelCopy, RefusesOtherFormatsAndSizes)
{
    // The wrappers give copy and paste one signature, and without captures they convert to the
    // function pointer stored in each case.
    const auto copy = [](const PixelData& source, PixelData& destination) {
        return ip_ipp::CopyPixelData(source, destination);
    };
    const auto paste = [](const PixelData& source, PixelData& destination) {
        // The position lies far outside all destinations below, so the format must be checked even
        // when no pixel would be written.
        return PastePixelData(destination, source, 100, 100);
    };
    VykTest::LogCapture log;
    const PixelData source(kSampleType8u, kSampleLayoutRGB_Planar, 4, 3, "");
    // Complete message lists are compared, so an additional line fails as well. The interlaced
    // 16-bit destination differs in layout and type, and only the layout is reported. An unknown
    // type is reported before either.
    struct
    {
        bool (*operation)(const PixelData&, PixelData&);
        PixelData destination;
        std::vector<std::string> messages;
    } cases[] = {
        {copy,
         PixelData(kSampleType8u, kSampleLayoutRGB_Planar, 5, 3, ""),
         {"ERROR Vyk::CheckPixelDataValidAndSameSizes: input width 4 differs from output Width 5",
          "ERROR `anonymous-namespace'::CopyPixelDataFunctor::Call incompatible pixel data"}},
        {copy,
         PixelData(kSampleTypeUnknown, kSampleLayoutY, 4, 3, ""),
         {"ERROR SwitchOnType: unmatched Type"}},
        {paste,
         PixelData(kSampleTypeUnknown, kSampleLayoutY, 4, 3, ""),
         {"ERROR SwitchOnType: unmatched Type"}},
        {paste,
         PixelData(kSampleType16u, kSampleLayoutRGB_Interlaced, 4, 3, ""),
         {"ERROR `anonymous-namespace'::PastePixelDataT::Call: Sample layout mismatch"}},
        {paste,
         PixelData(kSampleType16u, kSampleLayoutRGB_Planar, 4, 3, ""),
         {"ERROR `anonymous-namespace'::PastePixelDataT::Call: Sample type mismatch"}},
    };
    for (auto& c : cases)
    {
        // The capture is shared by all cases, so lines of the previous one have to be dropped
        // first.
        log.Clear();
        EXPECT_FALSE(c.operation(source, c.destination));
        EXPECT_EQ(log.Lines(), c.messages);
    }
}
