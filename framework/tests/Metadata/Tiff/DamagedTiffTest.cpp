#include <Vyk/Metadata/Tiff/TiffParser.h>
#include <Vyk/Metadata/Tiff/TiffPlacementParser.h>

#include "Metadata/Tiff/TiffSamples.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"

#include <algorithm>

#include <gtest/gtest.h>

namespace
{

/// Reads the first bytes with both parsers and checks what they took.
void Parse(const std::string& data, std::size_t size)
{
    const auto expectBounded = [&](const VYKExif& exif) {
        std::uint32_t taken = 0;
        EXPECT_TRUE(VYKExif_GetPropertyItemsSize(&exif, &taken));
        EXPECT_LE(taken, 2 * size + 16 * 1024 * 1024);
    };
    VYKStreamBuffer stream(data.data(), size);
    VYKExifLocal exif;
    TiffParser(stream, exif).ParseTiff();
    expectBounded(exif);

    VYKExifLocal placedExif;
    stream.Seek(0, VYKStream::kFromStart);
    TiffParserBase(stream, placedExif).ParseTiff();
    expectBounded(placedExif);
}

}  // namespace

TEST(DamagedTiff, IsReadAsFarAsItGoes)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    // Directories lie at the start of nearly all files, so what comes later says little more.
    constexpr std::size_t kChecked = 16 * 1024;
    constexpr std::size_t kStep = 64;
    VykTest::LogCapture log(Vyk::LogLevel::Error);
    for (VykTest::TiffSample& sample : VykTest::TiffSamples("", true))
    {
        SCOPED_TRACE(sample.file);
        const std::size_t end = std::min(sample.data.size(), kChecked);
        for (std::size_t position = 0; position < end; position += kStep)
        {
            Parse(sample.data, position);
            const std::size_t flipped = position + position / kStep % kStep;  // another place in each step
            if (flipped >= end) continue;
            sample.data[flipped] = static_cast<char>(~sample.data[flipped]);
            Parse(sample.data, sample.data.size());
            sample.data[flipped] = static_cast<char>(~sample.data[flipped]);
        }
        log.Clear();
    }
}
