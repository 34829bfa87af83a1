/*
 * Checks the steps that RawLoader takes around the two methods of a format: asking for the image's
 * size and layout, creating the image, having it filled and, on request, splitting the mosaic into
 * colour channels. FlatRawLoader is a minimal format whose file is a single byte, so a test can
 * make either method fail through the size or the content. Load runs it on a file in memory.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/RawLoaders/RawLoaders.h"
#include "Metadata/Loaders/CfaExifLoader.h"
#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

/// A raw format whose samples all have one value.
class FlatRawLoader : public RawLoader
{
public:
    explicit FlatRawLoader(const Size& size) : size_(size) {}

    // Leaves the stream at its end on purpose. The caller has to return to the start before it
    // asks for the samples, or the read of the one byte fails. An empty size makes this step fail.
    bool LoadImageInfos(VYKExifLoader&, VYKImageInfo& info, VYKStream& stream) override
    {
        stream.Seek(0, VYKStream::kFromEnd);
        info = VYKImageInfo(size_, kSampleType16s, kSampleLayoutY);
        return size_.Min() > 0;
    }
    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif&, ConvertTo16s convertTo16s,
                              const Testable*) override
    {
        // Writes just the first sample, the one the tests look at. With conversion it is shifted
        // by 7, so 9 becomes 1152. An empty file fails at the read.
        std::uint8_t sample = 0;
        if (!stream.ReadExactly(&sample, 1)) return false;
        *static_cast<std::int16_t*>(image.GetChannelBufferAddress(0)) =
            static_cast<std::int16_t>(convertTo16s == ConvertTo16s::Yes ? sample << 7 : sample);
        return true;
    }

private:
    Size size_;
};

// The default exif is a temporary that lives until the call has ended, which is long enough
// because it is used only during the load.
bool Load(const Size& size, const std::string& file, SeparateChannels separateChannels,
          ConvertTo16s convertTo16s, VYKImage& image, const VYKExif& exif = VYKExifLocal())
{
    VYKStreamBuffer stream(file.data(), file.size());
    VYKExifLoader_LibCFA exifLoader;
    return FlatRawLoader(size).LoadFromStreamPosition(exifLoader, image, stream, exif, separateChannels,
                                                      convertTo16s, nullptr, nullptr);
}

TEST(RawLoaderFrame, GivesTheLoaderAnImageToFill)
{
    const VykTest::LogCapture log;
    VYKImageLocal image;
    // Both sides are odd, and without splitting the size has to stay as it is.
    ASSERT_TRUE(Load(Size(61, 41), "\x09", SeparateChannels::No, ConvertTo16s::No, image));
    EXPECT_EQ(static_cast<const VYKImageInfo&>(image),
              VYKImageInfo(Size(61, 41), kSampleType16s, kSampleLayoutY));
    EXPECT_EQ(*static_cast<const std::int16_t*>(image.GetChannelBufferAddress(0)), 9);
}

TEST(RawLoaderFrame, SplitsMosaicsThatTheLoaderGivesWhole)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    VYKImageLocal image;
    // Without a colour pattern in the Exif data the mosaic cannot be split, so the load has to
    // fail.
    EXPECT_FALSE(Load(Size(61, 41), "\x09", SeparateChannels::Yes, ConvertTo16s::Yes, image, exif));
    ASSERT_TRUE(exif.SetTagValue({9, 11}, 0xE1E1E1E1U));  // green lies first
    ASSERT_TRUE(Load(Size(61, 41), "\x09", SeparateChannels::Yes, ConvertTo16s::Yes, image, exif));
    // Each channel takes one sample from a 2 x 2 cell, so 61 x 41 gives 30 x 20 and the odd last
    // column and row are dropped.
    EXPECT_EQ(static_cast<const VYKImageInfo&>(image),
              VYKImageInfo(Size(30, 20), kSampleType16s, kSampleLayoutRGBG_Planar));
    // Green lies first in the mosaic and is channel 1 of RGBG, so the one sample that was written
    // turns up there.
    EXPECT_EQ(*static_cast<const std::int16_t*>(image.GetChannelBufferAddress(1)), 9 << 7);
}

TEST(RawLoaderFrame, TellsWhichStepFailed)
{
    const VykTest::LogCapture log;
    VYKImageLocal image;
    EXPECT_FALSE(Load(Size(), "\x09", SeparateChannels::No, ConvertTo16s::No, image));
    EXPECT_TRUE(log.Contains("Cannot create image for format loading."));
    // Shows that the samples were not asked for after the first step failed. It has to stand
    // before the next load, which writes this very message.
    EXPECT_FALSE(log.Contains("Failed to load image."));
    EXPECT_FALSE(Load(Size(4, 4), "", SeparateChannels::No, ConvertTo16s::No, image));
    EXPECT_TRUE(log.Contains("Failed to load image."));
}

}  // namespace
