/*
 * Checks that images can be built from number text and from NumPy array files. Text parsing
 * signals failure with a null pointer, while the NumPy route throws. The NumPy cases write a small
 * array to a temporary folder and read it back, using a counting byte pattern so that the place of
 * a sample can be computed.
 */
#include <Vyk/Core/Pixels/PixelDataImport.h>
#include <Vyk/Foundation/Files/NpyArray.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Vyk;

TEST(PixelDataImport, ReadsNumbersWithDecimalCommas)
{
    // The comma belongs to the number and the space separates samples. The caller owns the
    // returned image, hence the unique_ptr.
    const std::unique_ptr<PixelData> image(ParseMatlabToPixelData(2, 1, "1,5 2.25"));
    ASSERT_TRUE(image);
    const float* samples = static_cast<const float*>(image->Buffer(0));
    EXPECT_EQ(samples[0], 1.5f);
    EXPECT_EQ(samples[1], 2.25f);

    const VykTest::LogCapture log;
    EXPECT_EQ(ParseMatlabToPixelData(2, 2, "1 2 x 4"), nullptr);
    EXPECT_EQ(ParseMatlabToPixelData(0, 2, "1 2"), nullptr);
}

namespace
{

/// Writes an array with the bytes 0, 1, 2, ... and reads it as an image.
template <class T>
PixelData WriteAndParse(const std::array<std::uint32_t, 4>& dims)
{
    // The dimensions are planes, rows, columns and interleaved channels, in that order. Bytes wrap
    // round after 255.
    const VykTest::TemporaryFolder folder;
    NPYArray array{dims, false, std::vector<std::byte>(dims[0] * dims[1] * dims[2] * dims[3] * sizeof(T))};
    for (std::size_t i = 0; i < array.data.size(); ++i)
        array.data[i] = static_cast<std::byte>(i);
    WriteNPYArray_throws(folder.File("a.npy"), array, typeid(T));
    return ParseNPYToPixelData_throws(folder.File("a.npy"));
}

}  // namespace

TEST(PixelDataImport, ReadsNumPyArrays)
{
    const PixelData interlaced = WriteAndParse<unsigned char>({1, 4, 3, 3});
    EXPECT_EQ(interlaced.SampleLayout(), kSampleLayoutRGB_Interlaced);
    EXPECT_EQ(interlaced.Size(), Size(3, 4));
    // The image has 4 * 3 * 3 = 36 bytes, so the last one holds 35.
    EXPECT_EQ(static_cast<const unsigned char*>(interlaced.Buffer(0))[35], 35);

    const PixelData planar = WriteAndParse<float>({3, 2, 5, 1});
    EXPECT_EQ(planar.SampleType(), kSampleType32f);
    EXPECT_EQ(planar.SampleLayout(), kSampleLayoutRGB_Planar);
    // A plane has 2 * 5 floats, or 40 bytes; plane 2 starts at byte 80, and its byte 3 holds 83.
    EXPECT_EQ(static_cast<const unsigned char*>(planar.Buffer(2))[3], 83);

    // Refused in turn: five channels, planes that are themselves interleaved, 16-bit integers, and
    // an image without rows.
    EXPECT_THROW(WriteAndParse<unsigned char>({1, 4, 3, 5}), std::runtime_error);
    EXPECT_THROW(WriteAndParse<unsigned char>({3, 4, 3, 2}), std::runtime_error);
    EXPECT_THROW(WriteAndParse<unsigned short>({1, 4, 3, 1}), std::runtime_error);
    const VykTest::LogCapture log;
    EXPECT_THROW(WriteAndParse<unsigned char>({1, 0, 3, 1}), std::runtime_error);
}
