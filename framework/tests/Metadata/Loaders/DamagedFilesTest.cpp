/*
 * Loads damaged files and checks that they yield what is readable or are refused, without taking
 * memory out of proportion. One test uses files with known damage and known results, the other
 * cuts and overwrites intact samples and looks at memory alone. Both are skipped when the samples
 * are not there.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>
#include <random>

#include <gtest/gtest.h>

namespace
{

std::vector<std::filesystem::path> ListSamples()
{
    return VykTest::SamplesIn("", {".jpg", ".tif", ".tiff", ".png", ".3fr", ".arw", ".cr2", ".cr3", ".crw",
                                   ".dng", ".mrw", ".nef", ".orf", ".pef", ".raf", ".rw2"});
}

bool Load(const std::string& content, const std::filesystem::path& path, Vyk::Exif& exif)
{
    VYKStreamBuffer stream(content.data(), content.size());
    // The format comes from the extension and not from the content, so a file with a broken
    // signature still reaches the loader meant for it. The path needs a known extension: substr
    // drops the dot, and the result is dereferenced unchecked.
    const auto format = VYKImageFormatsToVYKExifFormats(
        VYKImage_GetFileFormatFromExtensionOnly(path.extension().wstring().substr(1)));
    return VYKExif_PartialLoad(exif.GetInternalExif(), &stream, *format, LoadMakernote::Yes, nullptr);
}

TEST(DamagedFiles, GiveWhatCanBeRead)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    struct
    {
        const char* file;
        const char* key;  ///< null for a file that is refused
        Vyk::Value value;
    } const cases[] = {
        {"damaged/ifd-endless-loop.jpg", "0:272", "Canon EOS 1000D"},
        {"damaged/invalid-array-length.jpg", "D:9", 9u},
        {"damaged/truncated-exif.jpg", "D:9", 9u},
        {"damaged/truncated.jpg", "D:63", 100u},
        {"damaged/crash-strip.tif", "D:63", 480u},
        {"damaged/huge-allocation.tif", "D:64", 8u},
        {"damaged/truncated.png", "D:64", 480u},
        {"damaged/bad-crc.png", nullptr, {}},
        {"damaged/truncated.dng", "D:63", 32u},
        {"damaged/poc.crw", nullptr, {}},
        {"damaged/signature-only.raf", nullptr, {}},
    };
    for (const auto& [file, key, value] : cases)
    {
        Vyk::Exif exif;
        const std::filesystem::path path = VykTest::Sample(file);
        // Loading has to succeed exactly for the files that have a key.
        EXPECT_EQ(Load(VykTest::ReadFile(path), path, exif), key != nullptr) << file;
        // A refused file has a null key, which must not get to GetValue.
        EXPECT_TRUE(!key || exif.GetValue(key) == value) << file << ": " << exif.GetValue(key ? key : "");
    }
}

/// Loads the content and checks that it took no more memory than such a file is worth.
void ExpectBounded(const std::string& content, const std::filesystem::path& path)
{
    // 64 MiB. The limit below is twice the content plus 128 MiB, so a file of 1 MiB may take 130
    // MiB.
    constexpr std::uint64_t kLargestInflatedChunk = 64 << 20;
    Vyk::Exif exif;
    // The result is ignored, since a refusal is as good as a success here.
    Load(content, path, exif);
    std::uint32_t taken = 0;
    EXPECT_TRUE(VYKExif_GetPropertyItemsSize(exif.GetInternalExif(), &taken));
    EXPECT_LE(taken, 2 * content.size() + 2 * kLargestInflatedChunk) << path;
}

/// Worth a run with the sanitizers.
TEST(DamagedFiles, DoNoHarm)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    // The default seed gives the same numbers in each run, so a failure can be repeated with the
    // same samples.
    std::minstd_rand random;
    for (const std::filesystem::path& path : ListSamples())
    {
        const std::string content = VykTest::ReadFile(path);
        // Cuts at sixteenths of the size: 1600 bytes give 0, 100 and so on up to 1500. The empty
        // file is included, the whole one is not.
        for (std::size_t part = 0; part < 16; ++part)
            ExpectBounded(content.substr(0, content.size() * part / 16), path);
        for (int i = 0; i < 32; ++i)
        {
            std::string damaged = content;
            // At most 16 KiB, or the whole of a smaller file. A sample must not be empty, as the
            // remainder below is taken by this number.
            const std::size_t reach = std::min<std::size_t>(content.size(), 16 << 10);
            // Most formats have their metadata at the start, some at the end.
            const std::size_t start = i % 4 == 0 ? content.size() - reach : 0;
            // Up to eight bytes change, fewer if a position comes up twice. Each round starts from
            // a fresh copy, so damage does not add up.
            for (int count = 0; count < 8; ++count)
                damaged[start + random() % reach] = static_cast<char>(random());
            ExpectBounded(damaged, path);
        }
    }
}

}  // namespace
