/*
 * Encodes samples with the test's own EncodeLosslessJpeg and reads them back row by row with
 * LosslessJpegDecoder, over a range of predictors, precisions, component counts and intervals. The
 * second test cuts and alters such data, and accepts std::runtime_error as the only way to fail.
 */
#include "Platform/LosslessJpeg.h"
#include "Support/LosslessJpegFile.h"

#include <random>
#include <stdexcept>

#include <gtest/gtest.h>

using namespace Vyk;
using VykTest::LosslessJpegFile;

namespace
{

// Only a view: the string must outlive the decoder that reads from it.
std::span<const std::uint8_t> Bytes(const std::string& data)
{
    return {reinterpret_cast<const std::uint8_t*>(data.data()), data.size()};
}

/// Smooth parts and jumps over the whole range.
LosslessJpegFile AddSamples(LosslessJpegFile file)
{
    // The default seed gives the same samples in each run.
    std::minstd_rand random;
    const unsigned int range = 1U << file.precision;
    unsigned int sample = range / 3;
    for (std::size_t i = 0; i < file.RowSize() * static_cast<std::size_t>(file.height); ++i)
    {
        // Every fifth sample jumps anywhere, the others rise by 0 to 8. The sum may overflow, as
        // range is a power of two and the remainder stays right: a precision of 12 bits keeps
        // values below 4096.
        sample += i % 5 == 0 ? static_cast<unsigned int>(random()) : static_cast<unsigned int>(random() % 9);
        file.samples.push_back(static_cast<std::uint16_t>(sample % range));
    }
    return file;
}

std::vector<std::uint16_t> Decode(LosslessJpegDecoder& decoder)
{
    std::vector<std::uint16_t> samples;
    for (int y = 0; y < decoder.GetHeight(); ++y)
    {
        const auto row = decoder.ReadRow();
        samples.insert(samples.end(), row.begin(), row.end());
    }
    return samples;
}

TEST(LosslessJpeg, GivesBackTheSamples)
{
    for (LosslessJpegFile file : {
             LosslessJpegFile{.width = 37, .height = 9},
             LosslessJpegFile{.width = 37, .height = 9, .components = 2, .precision = 12, .predictor = 2},
             LosslessJpegFile{.width = 1, .height = 8, .components = 3, .precision = 14, .predictor = 3},
             LosslessJpegFile{.width = 20, .height = 6, .components = 4, .precision = 8, .predictor = 4},
             LosslessJpegFile{.width = 21, .height = 8, .predictor = 5, .rowsPerInterval = 3},
             LosslessJpegFile{
                 .width = 21, .height = 19, .components = 2, .predictor = 6, .rowsPerInterval = 1},
             LosslessJpegFile{.width = 64, .height = 5, .precision = 16, .predictor = 7},
             LosslessJpegFile{.width = 64, .height = 64, .largestDifferenceHasBits = true},
         })
    {
        SCOPED_TRACE(file.predictor);
        file = AddSamples(file);
        // Flipping the top bit, as from 0x1234 to 0x9234, makes a difference of exactly 32768.
        // With one component the two samples are neighbours, so the difference is coded as such.
        // Its coding is what the two LargestDifference modes disagree on, so the decoder must be
        // told the one the file was written with.
        if (file.precision == 16) file.samples[1] = file.samples[0] ^ 0x8000;
        const std::string data = EncodeLosslessJpeg(file);
        LosslessJpegDecoder decoder(Bytes(data), file.largestDifferenceHasBits
                                                     ? LosslessJpegDecoder::LargestDifference::HasBits
                                                     : LosslessJpegDecoder::LargestDifference::HasNoBits);
        EXPECT_EQ(decoder.GetWidth(), file.width);
        EXPECT_EQ(decoder.GetComponentCount(), file.components);
        EXPECT_EQ(decoder.GetPrecision(), file.precision);
        EXPECT_EQ(Decode(decoder), file.samples);
        // Decode has taken all rows, so one more read must throw.
        EXPECT_THROW(decoder.ReadRow(), std::runtime_error);
    }
}

TEST(LosslessJpeg, RefusesDamagedData)
{
    // Nine rows in intervals of four make two full intervals and one of a single row, so the
    // damage also strikes the borders between them.
    const std::string data = EncodeLosslessJpeg(
        AddSamples({.width = 12, .height = 9, .components = 2, .predictor = 6, .rowsPerInterval = 4}));
    const auto decode = [](const std::string& damaged) {
        const std::vector<std::uint8_t> copy(damaged.begin(), damaged.end());  // with guarded ends
        LosslessJpegDecoder decoder(copy);
        return Decode(decoder);
    };
    // Losing the last one to three bytes is not required to throw. Adding 3 on the left keeps the
    // unsigned sizes from wrapping below zero.
    for (std::size_t size = 0; size + 3 < data.size(); ++size)
        EXPECT_THROW(decode(data.substr(0, size)), std::runtime_error) << size;
    for (std::size_t i = 0; i < data.size(); ++i)
        for (const char value : {'\x00', '\x7F', '\xFF'})
        {
            std::string damaged = data;
            damaged[i] = value;
            // Altered data can still decode to other samples, so the absence of an exception is no
            // failure.
            try
            {
                decode(damaged);
            }
            catch (const std::runtime_error&)
            {
            }
        }
}

}  // namespace
