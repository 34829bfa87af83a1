/*
 * Covers the life of an image buffer: allocation for planar and interleaved layouts, refusal of
 * bad arguments, exhausted memory, moves, views onto the same memory, and printing. Construction
 * does not throw on bad input; it leaves an object with an error status and no buffers, and writes
 * the reason to the log. Views and borrowed buffers share memory with their source instead of
 * copying it, so the tests compare addresses.
 */
#include <Vyk/Core/Pixels/PixelData.h>

#include "Support/LogCapture.h"

#include <algorithm>
#include <limits>
#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;

TEST(PixelData, AllocatesPackedRowsForEachLayout)
{
    const PixelData interlaced(kSampleType8u, kSampleLayoutRGB_Interlaced, 10, 2, "");
    EXPECT_EQ(interlaced.NumBuffers(), 1);
    // Rows are packed: 10 pixels * 3 samples * 1 byte. In the planar case below, a row covers one
    // channel, so it has 10 * 2 = 20 bytes and a pixel step of one sample.
    EXPECT_EQ(interlaced.RowStride(), 30);
    EXPECT_EQ(interlaced.PixelStride(), 3);

    const PixelData planar(kSampleType16u, kSampleLayoutRGB_Planar, Size(10, 2), "");
    EXPECT_EQ(planar.NumBuffers(), 3);
    EXPECT_EQ(planar.RowStride(), 20);
    EXPECT_EQ(planar.PixelStride(), 2);
    EXPECT_NE(planar.Buffer(2), nullptr);
    EXPECT_EQ(planar.Buffer(3), nullptr);
    // An index outside the planes yields null instead of reading past the table.
    EXPECT_EQ(planar.Buffer(-1), nullptr);
}

TEST(PixelData, RefusesIncoherentArguments)
{
    char memory[64];
    // The gap at index 1 is noticed only when three planes are announced; cases that pass a count
    // of 1 use just the first entry.
    void* planes[] = {memory, nullptr, memory};
    const auto own = [](int width, int height, SampleLayout layout = kSampleLayoutY,
                        SampleType type = kSampleType8u) {
        return PixelData(type, layout, width, height, "");
    };
    const auto borrow = [](void** table, int count, SampleLayout layout, int stride) {
        return PixelData(PixelData::NoOwnerShipTag(), table, count, kSampleType8u, layout, 10, 2, stride);
    };

    // The capture has to exist before the table below, because the messages are logged while its
    // entries are constructed.
    const VykTest::LogCapture log;
    const std::pair<PixelData, const char*> cases[] = {
        {own(0, 1), "ERROR PixelData's width cannot be set to zero."},
        {own(1, 0), "ERROR PixelData's height cannot be set to zero."},
        {own(-1, 1), "ERROR PixelData's width and height cannot be negative."},
        {own(1, 1, kSampleLayoutUnknown), "ERROR PixelData does not support this SampleLayout."},
        {own(1, 1, kSampleLayoutY, kSampleTypeUnknown), "ERROR PixelData does not support this SampleType."},
        {own(std::numeric_limits<int>::max(), 1, kSampleLayoutRGB_Interlaced),
         "ERROR PixelData's rows cannot have 6442450941 bytes."},
        {borrow(planes, 1, kSampleLayoutRGB_Planar, 10),
         "ERROR PixelData's constructor got incoherent information between pixel types and the number of "
         "buffers."},
        {borrow(nullptr, 1, kSampleLayoutY, 10),
         "ERROR PixelData's constructor got a null pointer instead of an array of buffers."},
        {borrow(planes, 3, kSampleLayoutRGB_Planar, 10),
         "ERROR PixelData's input array of buffers has a NULL pointer at index 1."},
        {borrow(planes, 1, kSampleLayoutRGB_Interlaced, 29),
         "ERROR Stride can't be smaller than a buffer line of sample (29<30)"},
    };
    const std::vector<std::string> lines = log.Lines();
    for (const auto& [pixelData, message] : cases)
    {
        EXPECT_EQ(pixelData.GetStatus(), PixelData::ERROR_INVALID_PARAMETERS) << message;
        EXPECT_EQ(pixelData.Buffer(0), nullptr) << message;
        EXPECT_EQ(pixelData.Width(), 0) << message;
        // Each reason appears exactly once, so no case trips over the check meant for another.
        EXPECT_EQ(std::ranges::count(lines, message), 1) << message;
    }
    // A refusal logs its specific reason first and this general line second. Index 1 therefore
    // belongs to the first case.
    EXPECT_EQ(lines.at(1), "ERROR Vyk::PixelData::PixelData : Error while checking args");
    // A stride above the 30 bytes needed is accepted and kept, which allows padded rows.
    EXPECT_EQ(borrow(planes, 1, kSampleLayoutRGB_Interlaced, 32).RowStride(), 32);
}

TEST(PixelData, ReportsExhaustedMemory)
{
    const VykTest::LogCapture log;
    constexpr int largest = std::numeric_limits<int>::max();
    // One byte per sample keeps the row size just within int, so the arguments pass and the
    // failure comes from allocation. A plane would need about 4.6 * 10^18 bytes.
    const PixelData huge(kSampleType8u, kSampleLayoutRGB_Planar, largest, largest, "");
    EXPECT_EQ(huge.GetStatus(), PixelData::ERROR_MEMORY_ALLOCATION_FAILED);
    EXPECT_EQ(huge.NumBuffers(), 0);
    EXPECT_EQ(log.Lines().at(0), "ERROR PixelData couldn't allocate the buffer for channel #0.");
}

TEST(PixelData, MovedFromObjectStaysAView)
{
    PixelData first(kSampleType8u, kSampleLayoutY, 4, 4, "");
    PixelData second(kSampleType32f, kSampleLayoutRGB_Planar, 8, 8, "");
    const void* plane = first.Buffer(0);
    second = std::move(first);
    // After the move both objects refer to the same plane, and the address is unchanged, so no
    // pixels were copied. The target has given up its three former planes and reports one.
    EXPECT_TRUE(ShareSameBuffers(first, second));
    EXPECT_EQ(second.Buffer(0), plane);
    EXPECT_EQ(second.NumBuffers(), 1);
}

TEST(PixelData, ViewsShowTheSamePixels)
{
    PixelData image(kSampleType16u, kSampleLayoutRGBA_Interlaced, 10, 8, "");
    EXPECT_TRUE(ShareSameBuffers(image, *image.View()));

    // The rectangle is cut to the image: from x = 7 only 3 of the 20 columns remain. A pixel has 4
    // * 2 = 8 bytes and a row 80, which gives the offset of 3 rows and 7 pixels.
    const auto part = image.GetSubBuffer(Rect(7, 3, 20, 2));
    EXPECT_EQ(part->Size(), Size(3, 2));
    EXPECT_EQ(part->Buffer(0), static_cast<char*>(image.Buffer(0)) + 3 * 80 + 7 * 8);
    // The memory overlaps, but views with different starting points do not count as sharing the
    // same buffers.
    EXPECT_FALSE(ShareSameBuffers(image, *part));

    PixelData planar(kSampleType8u, kSampleLayoutRGB_Planar, 10, 8, "");
    const auto green = planar.GetChannelView(1);
    EXPECT_EQ(green->SampleLayout(), kSampleLayoutY);
    EXPECT_EQ(green->Buffer(0), planar.Buffer(1));

    const VykTest::LogCapture log;
    // The rectangle starts just past the last column, so nothing is left after cutting and no view
    // is returned.
    EXPECT_EQ(image.GetSubBuffer(Rect(10, 0, 5, 5)), nullptr);
    EXPECT_EQ(image.GetChannelView(0), nullptr);
    EXPECT_EQ(planar.GetChannelView(3), nullptr);
    EXPECT_EQ(
        log.Lines(),
        (std::vector<std::string>{
            "ERROR Vyk::PixelData::GetSubBuffer : invalid roi.",
            "ERROR Vyk::PixelData::GetChannelView : Only support plannar.",
            "ERROR Vyk::PixelData::GetChannelView : Index is bigger than the numbers of buffers [3]."}));
}

namespace
{

/// The text of an image of one row, whose planes follow each other.
template <class T>
std::string Print(SampleType type, SampleLayout layout, int width, std::vector<T> samples)
{
    // The second entry matters only for two planes; the plane count passed on keeps it from being
    // used otherwise.
    void* planes[] = {samples.data(), samples.data() + width};
    const int planeCount = GetNumPlanesOfSampleLayout(layout);
    // For two planes of two 16-bit samples this is 8 / 2 = 4 bytes per row. The samples are
    // borrowed and must outlive the call to ToString, which they do as a parameter of this
    // function.
    const int rowStride = static_cast<int>(samples.size() * sizeof(T)) / planeCount;
    return ToString(*PixelData::CreateNoOwnership(planes, planeCount, type, layout, width, 1, rowStride));
}

}  // namespace

TEST(PixelData, PrintsItsSamples)
{
    EXPECT_EQ(Print<std::uint8_t>(kSampleType8u, kSampleLayoutY, 2, {7, 200}), "\n[   7 ], [ 200 ], \n");
    // Output goes pixel by pixel: the first plane holds 1 and -2, the second 3 and 12345, and the
    // brackets pair 1 with 3.
    EXPECT_EQ(Print<std::int16_t>(kSampleType16s, kSampleLayoutYA_Planar, 2, {1, -2, 3, 12345}),
              "\n[     1     3 ], [    -2 12345 ], \n");
    EXPECT_EQ(Print<std::uint16_t>(kSampleType16x, kSampleLayoutYA_Interlaced, 1, {32768, 1}),
              "\n[ 32768     1 ], \n");
    // The bits 0x3C00 are 1.0 as a half float, so the samples must be converted and not printed as
    // integers.
    EXPECT_EQ(Print<std::uint16_t>(kSampleType16f, kSampleLayoutY, 1, {0x3C00}), "\n[ 1.000000 ], \n");
    EXPECT_EQ(Print<float>(kSampleType32f, kSampleLayoutY, 1, {-0.5f}), "\n[ -0.500000 ], \n");

    std::ostringstream text;
    text << PixelData::ERROR_MEMORY_ALLOCATION_FAILED;
    EXPECT_EQ(text.str(), "ERROR_MEMORY_ALLOCATION_FAILED");
    // A value that is no enumerator throws instead of printing something misleading.
    EXPECT_THROW(text << static_cast<PixelData::Status>(7), std::runtime_error);
}
