/*
 * Saves images as CFA files and loads them again, either split into four planes or as one whole
 * mosaic. MakeSplitImage builds the source with its layout number and precision in the metadata,
 * Save turns it into bytes, and Load reads these with the chosen options. Both forms must stand
 * for the same file. Damage is made by replacing single bytes of the header or by cutting off the
 * end.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/CfaSaver.h"
#include "Support/ImageSamples.h"
#include "Support/LogCapture.h"
#include "Support/RawPixels.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

bool Load(const std::string& file, SeparateChannels separateChannels, ConvertTo16s convertTo16s,
          VYKImage& image)
{
    VYKStreamBuffer stream(file.data(), file.size());
    return VYKImage_Load_FullOptions(&image, &stream, VYK_FORMAT_CFA, ConvertYToRGB::No, separateChannels,
                                     convertTo16s, nullptr, nullptr);
}

/// The samples have 14 bits.
std::string Save(const VYKImage& image)
{
    VYKMutableStreamBuffer stream;
    EXPECT_TRUE(VYKImageSaver_LibCFA::SaveAsCFA(image, stream, ConvertTo16s::No));
    return {static_cast<const char*>(stream.GetBuffer()), stream.GetSize()};
}

VYKImageLocal MakeSplitImage(unsigned int layout)
{
    VYKImageLocal image(3, 2, kSampleType16s, kSampleLayoutRGBG_Planar);
    EXPECT_TRUE(VYKImage_Create(&image, ""));
    std::vector<std::uint8_t> samples(VykTest::GetSamples(image).size());
    // The bytes form 16-bit samples: even ones count up and odd ones are 1, which gives 0x100,
    // 0x102, 0x104 and so on in little-endian order. The samples differ, use both bytes and stay
    // below the 14-bit limit.
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] = static_cast<std::uint8_t>(i % 2 ? 1 : i);
    VykTest::SetSamples(image, samples);
    // Tag 12 holds the layout number and tag 13 the precision of 14 bits. The saver needs them to
    // fill the header.
    EXPECT_TRUE(image.GetExif().SetTagValue({9, 12}, layout) && image.GetExif().SetTagValue({9, 13}, 14u));
    return image;
}

TEST(CfaLoader, ReadsWhatTheSaverWrites)
{
    const VykTest::LogCapture log;
    for (unsigned int layout = 0; layout < 4; ++layout)
    {
        SCOPED_TRACE(layout);
        const VYKImageLocal image = MakeSplitImage(layout);
        const std::string file = Save(image);
        VYKImageLocal split;
        ASSERT_TRUE(Load(file, SeparateChannels::Yes, ConvertTo16s::No, split));
        EXPECT_EQ(split.GetSampleLayout(), kSampleLayoutRGBG_Planar);
        EXPECT_EQ(VykTest::GetSamples(split), VykTest::GetSamples(image));
        EXPECT_EQ(split.GetExif().GetTagValue({9, 13}), Value(14u));

        VYKImageLocal whole;
        ASSERT_TRUE(Load(file, SeparateChannels::No, ConvertTo16s::No, whole));
        // The planes of 3 by 2 interleave to a mosaic of 6 by 4.
        EXPECT_EQ(whole.GetSize(), Size(6, 4));
        // Saving the mosaic must give the same bytes as saving the planes, so the layout number
        // has to survive loading as well.
        EXPECT_EQ(Save(whole), file);
    }
}

TEST(CfaLoader, ScalesFromTheRecordedPrecision)
{
    const VykTest::LogCapture log;
    VYKImageLocal image;
    ASSERT_TRUE(Load(Save(MakeSplitImage(2)), SeparateChannels::No, ConvertTo16s::Yes, image));
    // The first sample is 0x100 with 14 bits. The signed 16-bit range has 15 bits for the value,
    // so it moves up by one bit, from 256 to 512.
    EXPECT_EQ(*static_cast<const std::int16_t*>(image.GetChannelBufferAddress(0)), 0x100 << 1);
}

TEST(CfaLoader, RefusesDamagedFiles)
{
    const VykTest::LogCapture log;
    const std::string file = Save(MakeSplitImage(2));
    // Changes one byte in a copy, so the damages do not add up.
    const auto replace = [&](std::size_t position, char byte) {
        std::string damaged = file;
        damaged[position] = byte;
        return damaged;
    };
    VYKImageLocal image;
    EXPECT_FALSE(Load(replace(4, 2), SeparateChannels::No, ConvertTo16s::No, image));  // version
    EXPECT_FALSE(Load(file.substr(0, file.size() - 1), SeparateChannels::No, ConvertTo16s::No, image));
    // Byte 11 is the highest one of the little-endian width that starts at byte 8. The width of 3
    // becomes 0x7F000003, over two billion, which must be refused rather than allocated.
    EXPECT_FALSE(Load(replace(11, 0x7F), SeparateChannels::No, ConvertTo16s::No, image));  // width
    // The layouts run from 0 to 3, so 4 is the first number without a meaning. It is tried with
    // separate channels, where the layout decides which plane a sample belongs to.
    EXPECT_FALSE(Load(replace(16, 4), SeparateChannels::Yes, ConvertTo16s::No, image));    // layout
    // No 16-bit sample can have 17 bits. The conversion is requested because it derives its scale
    // from this number.
    EXPECT_FALSE(Load(replace(17, 17), SeparateChannels::No, ConvertTo16s::Yes, image));   // precision
}

TEST(CfaLoader, SurvivesDamagedFiles)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    VykTest::LoadDamagedCopies(Save(MakeSplitImage(2)), VYK_FORMAT_CFA);
}

}  // namespace
