/*
 * Feeds cut and altered samples to both parsers and the updater, and fails when the tags read or
 * the output written outgrow a budget tied to the input size. The test walks the first 16 KiB of
 * each sample in steps of 64 bytes: it parses the file cut at that position, then the whole file
 * with one byte inverted. Whether parsing succeeds is not checked, since damaged data may end
 * either way.
 */
#include <Vyk/Metadata/Tiff/TiffParser.h>
#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include "Metadata/Tiff/TiffSamples.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"

#include <algorithm>

#include <gtest/gtest.h>

namespace
{

/// Reads the first bytes with both parsers, writes what can be written, and checks what all of it took.
void Parse(const std::string& data, std::size_t size)
{
    // The fixed 16 MiB leave room for very short cuts, where twice the size would be next to
    // nothing.
    const std::uint64_t budget = 2 * size + 16 * 1024 * 1024;
    const auto expectBounded = [&](const VYKExif& exif) {
        std::uint32_t taken = 0;
        EXPECT_TRUE(VYKExif_GetPropertyItemsSize(&exif, &taken));
        EXPECT_LE(taken, budget);
    };
    VYKStreamBuffer stream(data.data(), size);
    VYKExifLocal exif;
    TiffParser(stream, exif).ParseTiff();
    expectBounded(exif);

    constexpr std::size_t kLargestUpdate = 64 * 1024;
    VYKExifLocal placedExif;
    stream.Seek(0, VYKStream::kFromStart);
    TiffParserBase parser(stream, placedExif);
    const bool isParsed = parser.ParseTiff();
    expectBounded(placedExif);
    // The updater relies on the recorded placements, so it runs just after a parse that succeeded.
    if (!isParsed || size > kLargestUpdate) return;
    VYKMutableStreamBuffer output;
    UpdateTiffData(stream, output, 0xFFFFFFFF, placedExif, parser.GetByteOrder(), parser.GetIfdOffsetsInfo(),
                   SkipPaddingData::Yes);
    EXPECT_LE(output.GetSize(), size + budget);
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
            // The offset within the step grows by one each time: position 128 gives 128 + 2 = 130,
            // and position 4096 starts over with 4096 + 0.
            const std::size_t flipped = position + position / kStep % kStep;  // another place in each step
            if (flipped >= end) continue;
            sample.data[flipped] = static_cast<char>(~sample.data[flipped]);
            Parse(sample.data, sample.data.size());
            // Inverting the byte again restores it, so damage does not add up from step to step.
            sample.data[flipped] = static_cast<char>(~sample.data[flipped]);
        }
        log.Clear();
    }
}
