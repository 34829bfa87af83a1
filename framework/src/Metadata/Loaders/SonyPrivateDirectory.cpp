/*
 * Copies a few tags of an enciphered TIFF directory into the store. Position, size and key come
 * from tags that must be in the store before the call. The block is read into memory, deciphered
 * in place and parsed into a local store, from which only the listed tags go on to the caller's. A
 * missing tag or an unreadable block ends the work before anything is added.
 */
#include "Metadata/Loaders/SonyPrivateDirectory.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"

#include <array>
#include <span>
#include <vector>

namespace
{

/// The key seeds a shift register, whose words are laid over those of the data.
void Decipher(std::span<std::uint8_t> data, std::uint32_t key)
{
    constexpr std::uint32_t kMultiplier = 48828125;
    constexpr std::size_t kSeedCount = 4;
    constexpr std::size_t kLength = 127;
    constexpr std::size_t kTap = 63;
    // The first 127 words are the filled register, then one word follows for each four whole bytes
    // of data. A block of 10 bytes gets 129 words, and its last 2 bytes stay as they are.
    std::vector<std::uint32_t> words(kLength + data.size() / sizeof(std::uint32_t));
    for (std::size_t i = 0; i < kSeedCount; ++i)
        words[i] = key = key * kMultiplier + 1;
    // The loop below reaches four words back, which word 3 doesn't have, so it is made from words
    // 0 and 2 and its own seed.
    words[3] = words[3] << 1 | (words[0] ^ words[2]) >> 31;
    for (std::size_t i = kSeedCount; i < kLength; ++i)
        words[i] = (words[i - 4] ^ words[i - 2]) << 1 | (words[i - 3] ^ words[i - 1]) >> 31;

    auto byte = data.begin();
    for (std::size_t i = kLength; i < words.size(); ++i)
    {
        words[i] = words[i - kLength] ^ words[i - kTap];
        // Taking the highest byte first by shifts gives the same result whatever the byte order of
        // the machine.
        for (const int shift : {24, 16, 8, 0})
            *byte++ ^= static_cast<std::uint8_t>(words[i] >> shift);
    }
}

/// Empty when the file ends before, or the size is more than any camera writes.
std::vector<std::uint8_t> ReadBlock(VYKStream& stream, std::uint32_t position, std::uint32_t size)
{
    constexpr std::uint32_t kLargestSize = 1 << 20;
    std::uint64_t fileSize = 0;
    // The sum is formed in 64 bits, since position plus size can pass the 32-bit range and would
    // wrap to a small number that seems to fit.
    if (size > kLargestSize || !stream.Size(fileSize) || std::uint64_t{position} + size > fileSize) return {};
    std::vector<std::uint8_t> block(size);
    if (!stream.Seek(position, VYKStream::kFromStart) || !stream.ReadExactly(block.data(), size)) return {};
    return block;
}

}  // namespace

void AddSonyCipheredTags(VYKStream& stream, VYKExif& exif)
{
    // The directory has hundreds of tables that nobody needs.
    static const auto& kTags =
        *new std::vector<VYKPropertyID>{{0, 0x7300}, {0, 0x7303}, {0, 0x7310}, {0, 0x7313}, {0, 0x74C3}};
    const auto position = ReadNumberInTag<std::uint32_t>(exif, Tags::kSonyCipheredDirectory, 0);
    const auto size = ReadNumberInTag<std::uint32_t>(exif, Vyk::kDNGPrivateDataID + 0x7201, 0);
    const auto key = ReadNumberInTag<std::uint32_t>(exif, Vyk::kDNGPrivateDataID + 0x7221, 0);
    if (!position || !size || !key) return;
    std::vector<std::uint8_t> block = ReadBlock(stream, *position, *size);
    if (block.empty()) return Vyk::LogWarningFmt("{}: the enciphered directory is missing.", __func__);
    Decipher(block, *key);

    VYKStreamBuffer plain(block.data(), block.size());
    VYKExifLocal tags;
    TiffParser parser(plain, tags);
    parser.SetFilters(kTags);
    // The unsigned subtraction wraps on purpose: with position 5000, adding an offset of 5040
    // gives 40, its place within the block.
    parser.SetInitialStreamPos(0 - std::uint64_t{*position});  // offsets count from the start of the file
    parser.ParseSpecialTagAsDirectory(Vyk::kMainDirectory, true, 0);
    for (const VYKPropertyID& tag : kTags)
        if (tags.HasTag(tag))
            exif.SetRawTagValue(Tags::kSonyCipheredDirectory + tag.GetTag(), tags.GetTagType(tag),
                                tags.GetRawTagValue(tag));
}
