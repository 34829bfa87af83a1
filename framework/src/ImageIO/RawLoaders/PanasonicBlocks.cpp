/*
 * Loads 12-bit and 14-bit samples that are stored in groups of 16 bytes within blocks of 16384
 * bytes. LoadPanasonicSamples computes how many bytes the image needs, reads them at once and puts
 * the blocks in order in place; only then can the groups be found where the row number says. After
 * that, compressed samples go through a GroupDecoder, and others are cut out of the groups by
 * UnpackRow. Both ways fill bands of rows in parallel where the place of a row can be computed.
 */
#include "ImageIO/RawLoaders/PanasonicBlocks.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Threads/Cancellation.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/DivideUp.h"
#include "Foundation/Threads/RowBands.h"
#include "ImageIO/RawLoaders/RawBitReader.h"
#include "ImageIO/RawLoaders/RawData.h"
#include "ImageIO/RawLoaders/RawRows.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace Vyk
{

namespace
{

constexpr std::size_t kBlockSize = 16384;
constexpr std::size_t kGroupSize = 16;
constexpr std::int64_t kPixelsPerBand = 1 << 19;

int GetSamplesPerGroup(const PanasonicForm& form)
{
    // A group has 128 bits. Uncompressed, 10 samples of 12 bits use 120 of them and 9 of 14 bits
    // use 126; the rest is unused.
    if (form.isCompressed) return form.bits == 14 ? 11 : 14;
    return form.bits == 14 ? 9 : 10;
}

/// The samples of a row, with those that are stored after it only to complete a unit.
std::uint64_t GetStoredWidth(const PanasonicForm& form, int width)
{
    if (form.isCompressed) return width;
    // Rows of 14 bits fill whole groups: a width of 100 is stored as 108. Rows of 12 bits are only
    // made even, so they can start in the middle of a group.
    const int unit = form.bits == 14 ? GetSamplesPerGroup(form) : 2;
    return DivideUp(std::uint64_t(width), unit) * unit;
}

int GetBandCount(const VYKImage& image)
{
    return static_cast<int>(std::int64_t{image.GetWidth()} * image.GetHeight() / kPixelsPerBand);
}

/// Puts the parts of a block, and for compressed samples the bytes of each group, into the order in which
/// they are read. The last block may be cut short.
void ArrangeBlock(std::span<std::uint8_t> block, const PanasonicForm& form)
{
    if (form.splitSize > 0)
    {
        // A block that is cut short is rotated as if it were whole, with zeros for the absent
        // bytes, so that the present ones land in their right places.
        std::array<std::uint8_t, kBlockSize> arranged{};
        std::ranges::copy(block, arranged.begin());
        // The last splitSize bytes come to the front. The size must not exceed that of a block.
        std::ranges::rotate(arranged, arranged.end() - form.splitSize);
        std::copy_n(arranged.begin(), block.size(), block.begin());
    }
    // RawBitReader takes the first byte first, but compressed groups are read from their last byte
    // on. UnpackRow takes a group as one little-endian number and needs no reversal.
    if (!form.isCompressed) return;
    for (; block.size() >= kGroupSize; block = block.subspan(kGroupSize))
        std::ranges::reverse(block.first(kGroupSize));
}

void ArrangeBlocks(std::span<std::uint8_t> data, const PanasonicForm& form)
{
    constexpr std::size_t kBlocksPerBand = 64;
    const std::size_t count = DivideUp(data.size(), kBlockSize);
    // No block depends on another, so bands can arrange them in place at the same time.
    ProcessRowBands(static_cast<int>(count), static_cast<int>(count / kBlocksPerBand),
                    [&](int first, int end) {
                        for (std::size_t i = first; i < static_cast<std::size_t>(end); ++i)
                        {
                            const auto rest = data.subspan(i * kBlockSize);
                            ArrangeBlock(rest.first(std::min(rest.size(), kBlockSize)), form);
                        }
                        return true;
                    });
}

/// How many bytes hold the samples of the image.
std::uint64_t GetDataSize(const PanasonicForm& form, const VYKImage& image)
{
    const std::uint64_t sampleCount = GetStoredWidth(form, image.GetWidth()) * image.GetHeight();
    const int groupLength = GetSamplesPerGroup(form);
    const std::uint64_t size = DivideUp(sampleCount, groupLength) * kGroupSize;
    const std::uint64_t lastSize = size % kBlockSize;
    if (form.splitSize == 0 || lastSize == 0) return size;
    // The front of an arranged block is stored from kBlockSize - splitSize on, so the file must
    // reach beyond that. With a split of 8000 and 1000 bytes in the last block, 16384 - 8000 +
    // 1000 = 9384 bytes of it are needed.
    return size - lastSize + std::min(kBlockSize - form.splitSize + lastSize, kBlockSize);
}

/// Each sample refers to the last one of its colour in the group.
class GroupDecoder
{
public:
    GroupDecoder(std::span<const std::uint8_t> data, const PanasonicForm& form)
        : bits_(data), sampleBits_(form.bits), groupLength_(GetSamplesPerGroup(form))
    {
    }

    void DecodeRow(std::span<std::uint16_t> row)
    {
        for (; !row.empty(); row = row.subspan(std::min<std::size_t>(groupLength_, row.size())))
            DecodeGroup(row.first(std::min<std::size_t>(groupLength_, row.size())));
    }

private:
    void DecodeGroup(std::span<std::uint16_t> group)
    {
        constexpr int kLowBits = 4;
        constexpr int kPaddingAfter14Bits = 4;
        const int codeBits = sampleBits_ - kLowBits;
        // The local copy has to be written back at the end, or the next group would read the same
        // bits again.
        RawBitReader bits = bits_;
        // Starting from zero in each group makes groups independent of each other, so a band can
        // begin with any of them.
        int last[2] = {0, 0};
        int shift = 0;
        for (int i = 0; i < static_cast<int>(group.size()); ++i)
        {
            bits.Refill();
            // Every third sample brings a new shift: the two bits 0, 1, 2 and 3 give 0, 1, 2 and
            // 4.
            if (i % 3 == 2) shift = 4 >> (3 - bits.Take(2));
            int& sample = last[i % 2];
            const auto code = static_cast<int>(bits.Take(codeBits));
            if (sample == 0)
            {
                sample = code;
                // The low bits follow the first code of a colour that is not zero, or else its
                // last code in the group. So each colour spends them exactly once, and a full
                // group has a fixed length.
                if (code != 0 || i >= groupLength_ - 2)
                    sample = code << kLowBits | static_cast<int>(bits.Take(kLowBits));
            }
            else if (code != 0)
            {
                // The code is a difference with an offset of half its range. For 12 bits, a last
                // sample of 1000, shift 1 and code 130 give 1000 - 256 + 260 = 1004. Code 0
                // repeats the last sample.
                int rest = sample - (1 << (codeBits - 1) << shift);
                // Here the code replaces the upper bits, and only the low ones of the last sample
                // stay: 1000 with shift 4 and code 70 gives 70 * 16 + 8 = 1128.
                if (rest < 0 || shift == 4) rest &= (1 << shift) - 1;
                sample = (code << shift) + rest;
            }
            group[i] = static_cast<std::uint16_t>(sample);
        }
        // 11 samples of 14 bits use 2 * 14 + 9 * 10 + 3 * 2 = 124 bits, so 4 are left before the
        // next group. The 14 samples of 12 bits use all 128.
        if (sampleBits_ == 14 && static_cast<int>(group.size()) == groupLength_)
            bits.Take(kPaddingAfter14Bits);
        bits_ = bits;
    }

    RawBitReader bits_;
    int sampleBits_;
    int groupLength_;
};

bool DecodeSamples(std::span<const std::uint8_t> data, const PanasonicForm& form, VYKImage& image,
                   const Testable* cancel)
{
    const int groupLength = GetSamplesPerGroup(form);
    // Otherwise a row goes on at the bit where the one before it ended, which only decoding from
    // the top can find. Then a single band does all the work.
    const bool startRowsWithGroups = image.GetWidth() % groupLength == 0;
    const std::size_t rowSize = image.GetWidth() / groupLength * kGroupSize;
    return ProcessRowBands(image.GetHeight(), startRowsWithGroups ? GetBandCount(image) : 1,
                           [&](int first, int end) {
                               GroupDecoder decoder(data.subspan(first * rowSize), form);
                               for (int y = first; y < end; ++y)
                               {
                                   if (cancel && cancel->Test()) return false;
                                   decoder.DecodeRow(GetRawRow(image, y));
                               }
                               return true;
                           });
}

/// The first sample of a group is in its lowest bits.
void UnpackRow(std::span<const std::uint8_t> data, std::uint64_t index, const PanasonicForm& form,
               std::span<std::uint16_t> row)
{
    __extension__ using Group = unsigned __int128;
    const int groupLength = GetSamplesPerGroup(form);
    const int bits = form.bits;
    // For 12 bits, sample 4002 is number 2 of group 400, so the first group is shifted down by 24
    // bits. Later groups of the row are used from their start.
    auto first = static_cast<int>(index % groupLength);
    const std::uint8_t* next = data.data() + index / groupLength * kGroupSize;
    for (; !row.empty(); next += kGroupSize, first = 0)
    {
        Group group;
        std::memcpy(&group, next, sizeof(group));
        group >>= first * bits;
        const auto samples = row.first(std::min<std::size_t>(groupLength - first, row.size()));
        for (std::uint16_t& sample : samples)
        {
            sample = static_cast<std::uint16_t>(group & ((1U << bits) - 1));
            group >>= bits;
        }
        row = row.subspan(samples.size());
    }
}

bool UnpackSamples(std::span<const std::uint8_t> data, const PanasonicForm& form, VYKImage& image,
                   const Testable* cancel)
{
    const std::uint64_t storedWidth = GetStoredWidth(form, image.GetWidth());
    return ProcessRowBands(image.GetHeight(), GetBandCount(image), [&](int first, int end) {
        for (int y = first; y < end; ++y)
        {
            if (cancel && cancel->Test()) return false;
            UnpackRow(data, y * storedWidth, form, GetRawRow(image, y));
        }
        return true;
    });
}

}  // namespace

bool LoadPanasonicSamples(VYKStream& stream, std::uint64_t position, const PanasonicForm& form,
                          VYKImage& image, const Testable* cancel)
{
    // The rest of the code treats every number other than 14 as 12, so others must stop here.
    if (form.bits != 12 && form.bits != 14)
        return FailFmt("{}: Samples of {} bits are not supported.", VYK_FUNCTION, form.bits);
    const std::uint64_t size = GetDataSize(form, image);
    const auto data = ReadRawData(stream, position, size);
    if (!data)
        return FailFmt("{}: The image needs {} bytes from {} on, which the file does not hold.", VYK_FUNCTION,
                       size, position);
    // This must come before decoding, which expects whole groups in their final order.
    ArrangeBlocks(data->GetBytes(), form);
    return form.isCompressed ? DecodeSamples(data->GetBytes(), form, image, cancel)
                             : UnpackSamples(data->GetBytes(), form, image, cancel);
}

}  // namespace Vyk
