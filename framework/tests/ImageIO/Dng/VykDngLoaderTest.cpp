/*
 * Loads DNG files built in memory and compares one number per frame, so that a lost, swapped or
 * wrongly scaled frame shows at once. MakeFile encodes frames whose samples count up from 1, Load
 * passes the bytes through the exif reader and then the loader, and the tests compare the
 * resulting list. An empty list stands for a failed or cancelled load, so those tests also search
 * the captured log.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/Dng/DngLoader.h"
#include "Support/DngFile.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/StopAfter.h"

#include <gtest/gtest.h>

using VykTest::DngImage;

namespace
{

using Samples = std::vector<int>;

/// The first frame holds the sample 1, the next 2, and so on. A preview stands between. The last frame is of
/// another kind on demand.
std::string MakeFile(std::uint16_t frameCount, std::uint16_t lastChannels = 1)
{
    constexpr std::uint16_t kLinearizationTable = 50712;
    std::vector<DngImage> images;
    for (std::uint16_t i = 1; i <= frameCount; ++i)
    {
        const std::uint16_t channels = i == frameCount ? lastChannels : 1;
        images.push_back({.width = 1,
                          .height = 1,
                          .channels = channels,
                          .bits = 14,
                          .samples = std::vector<std::uint16_t>(channels, i),
                          .tags = {{262, 3, {32803}}}});
        // The preview holds 9, which is in none of the expected lists, so a loader that took it
        // for a frame would be noticed.
        if (i == 1)
            images.push_back(
                {.width = 1, .height = 1, .bits = 8, .samples = {9}, .tags = {{254, 4, {1}}, {262, 3, {1}}}});
    }
    // Maps 0 to 0 and 1 to 100, so the first frame reads 100 instead of 1. Needs at least one
    // frame, since front() of an empty vector is undefined.
    images.front().tags.emplace_back(kLinearizationTable, 3, std::vector<double>{0, 100});
    return VykTest::EncodeDng(images);
}

struct Options
{
    std::vector<VykTest::RawTag> makerNote{};
    ConvertTo16s convertTo16s = ConvertTo16s::No;
    bool wantsOtherFrames = true;
    const Testable* cancel = nullptr;
};

/// The sample of each frame; none after a failure.
Samples Load(const std::string& file, const Options& options = {})
{
    VYKStreamBuffer stream(file.data(), file.size());
    VYKExifLocal exif;
    EXPECT_TRUE(VYKExif_PartialLoad(&exif, &stream, VYK_EXIF_FORMAT_VYKDNG, LoadMakernote::No, nullptr));
    VykTest::SetTags(exif, options.makerNote);
    VYKImageLocal image;
    // The list starts with one empty image. Loading several frames replaces it, while a file of
    // one frame leaves it there, and getSample reports it as 0.
    VYKImageLoader::AdditionalImages others{std::make_shared<VYKImageLocal>()};
    if (!VYKImageLoader_VykDNG().OnLoadWithAdditionalImages(image, stream, exif, options.convertTo16s,
                                                            options.cancel,
                                                            options.wantsOtherFrames ? &others : nullptr))
        return {};
    const auto getSample = [](const VYKImage& frame) {
        return frame.GetSize().Min() < 1
                   ? 0
                   : *static_cast<const std::int16_t*>(frame.GetChannelBufferAddress(0));
    };
    Samples samples{getSample(image)};
    for (const auto& other : others)
        samples.push_back(getSample(*other));
    return samples;
}

TEST(VykDngLoader, LoadsAllFrames)
{
    const VykTest::LogCapture log;
    EXPECT_EQ(Load(MakeFile(5)), (Samples{100, 2, 3, 4, 5}));
    // Conversion doubles the value that the table gave: 1 becomes 100 and then 200, while 2 simply
    // becomes 4.
    EXPECT_EQ(Load(MakeFile(4), {.convertTo16s = ConvertTo16s::Yes}), (Samples{200, 4, 6, 8}));
    EXPECT_EQ(Load(MakeFile(1)), (Samples{100, 0}));  // the list keeps what it held

    // This table serves the later frames: 2 gives 20 and 3 gives 30, while 4 and 5 lie past its
    // end and take the last entry. The first frame keeps the 100 from its own table. With the
    // second tag, the fifth frame stays at 5.
    const VykTest::RawTag table("E:37500:13", {0, 10, 20, 30});
    EXPECT_EQ(Load(MakeFile(5), {.makerNote = {table}}), (Samples{100, 20, 30, 30, 30}));
    EXPECT_EQ(Load(MakeFile(5), {.makerNote = {table, {"E:37500:19", {6}}}}), (Samples{100, 20, 30, 30, 5}));
}

TEST(VykDngLoader, TellsWhatIsWrongWithAFile)
{
    const VykTest::LogCapture log;
    const struct
    {
        std::string file;
        Options options;
        const char* error;
    } cases[] = {
        {MakeFile(3), {}, "The number of found rawIFDs is less than it was expected."},
        {MakeFile(6), {}, "Unexpected raw frames were found."},
        {MakeFile(5), {.wantsOtherFrames = false}, "o_additionalVYKImages is nullptr."},
        {MakeFile(5, 2), {}, "Each raw frame must have only one channel."},
        {MakeFile(5),
         {.makerNote = {{"E:37500:13", kPropertyTypeLong, std::string(8, '\0')}}},
         "VYKPropertyItem_GetType(item) == VYKPropertyType_UnsignedShort ; condition failed."},
    };
    for (const auto& [file, options, error] : cases)
    {
        EXPECT_TRUE(Load(file, options).empty());
        EXPECT_TRUE(log.Contains(error)) << error;
    }
}

TEST(VykDngLoader, StopsQuietlyWhenCancelled)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    const std::string file = MakeFile(5);
    // Moves the point of cancellation through the load. The empty result alone could also mean a
    // failure, hence the look into the log afterwards.
    for (int questions = 0; questions < 6; ++questions)
    {
        const VykTest::StopAfter cancel(questions);
        EXPECT_TRUE(Load(file, {.convertTo16s = ConvertTo16s::Yes, .cancel = &cancel}).empty());
    }
    EXPECT_FALSE(log.Contains("Execute : dng error"));
}

}  // namespace
