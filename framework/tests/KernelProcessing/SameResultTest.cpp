/*
 * Sends the same image correction through CPU and OpenCL processors and demands the very bits that
 * a plain loop gives. A tile is filled from a seed, handed to the manager as a correction, changed
 * in place by four chained kernels and compared with PlainLoop() on a freshly made twin. Any
 * change to the arithmetic must therefore be made in the loop, the CPU kernels and the OpenCL
 * source alike. The tiles also record which device worked on them, to show how the manager spread
 * the group.
 */
#include <Vyk/Foundation/KernelProcessing/KernelProcessingManager.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/Library.h>

#include "KernelProcessing/TestHost.h"
#include "Support/LogCapture.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <random>
#include <set>

#include <gmock/gmock.h>

namespace VykTest
{
namespace
{

constexpr float kFactor = 1.137f;
constexpr float kBias = -0.043f;
constexpr int kPadding = 7;  // of the host's rows

const std::vector<float>& Curve()
{
    static const auto curve = [] {
        std::vector<float> values(4096);
        for (std::size_t i = 0; i < values.size(); ++i)
            values[i] = std::sqrt(i / 4095.0f);
        return values;
    }();
    return curve;
}

struct Tile
{
    Tile(int width, int height) : width(width), height(height), pixels((width + kPadding) * height)
    {
        // Seeded by the width, so two tiles of one size start out identical. The padding is filled
        // as well, which lets the comparison notice a write outside the image.
        std::minstd_rand random(width);
        std::ranges::generate(pixels, [&] { return std::uniform_real_distribution<float>()(random); });
    }

    int width;
    int height;
    std::vector<float> pixels;
    // Set by TileCorrection::Process(); -1 means that no processor has taken the tile.
    int deviceId = -1;
};

/// A gain comes last as well, because the curve would hide what the first one rounded differently.
Tile PlainLoop(Tile tile)
{
    // Holds a whole row after gain and curve, so that the blur reads neighbours not yet
    // overwritten by its own results.
    std::vector<float> curved(tile.width);
    for (int y = 0; y < tile.height; ++y)
    {
        float* row = &tile.pixels[y * (tile.width + kPadding)];
        for (int x = 0; x < tile.width; ++x)
            curved[x] = Curve()[std::clamp(static_cast<int>((row[x] * kFactor + kBias) * 4096), 0, 4095)];
        for (int x = 0; x < tile.width; ++x)
        {
            // At the borders the edge pixel stands in for its missing neighbour.
            const float left = curved[std::max(x - 1, 0)], right = curved[std::min(x + 1, tile.width - 1)];
            row[x] = (left * 0.25f + curved[x] * 0.5f + right * 0.25f) * kFactor + kBias;
        }
    }
    return tile;
}

class TileCorrection : public KernelCorrection
{
public:
    explicit TileCorrection(Tile& tile) : tile_(tile) {}
    double GetSize() const override { return tile_.width * tile_.height; }

    bool Process(KernelProcessor* processor) override
    {
        tile_.deviceId = processor->GetDeviceID();
        const auto a = processor->AcquireImageBuffer(), b = processor->AcquireImageBuffer();
        const auto lut = processor->AcquireLUTBuffer();
        // The image starts at column 3 of row 2 and leaves 2 floats after each row, so a kernel
        // that ignores the offset or the row length gives a wrong result.
        const BufferRect region({3, 2, tile_.width, tile_.height}, tile_.width + 5);
        // The tasks go back and forth: a to b, b to a, a to b, b to a. The result is thus read
        // from a, where the input was written.
        const auto gain = MakeTask(*processor, kGain, {a.Get(), b.Get(), region, kFactor, kBias});
        const auto lookUp = MakeTask(*processor, kLookUp, {b.Get(), a.Get(), region, lut.Get(), 4096});
        const auto blur = MakeTask(*processor, kBlur, {a.Get(), b.Get(), region});
        const auto gainAgain = MakeTask(*processor, kGain, {b.Get(), a.Get(), region, kFactor, kBias});

        // The host's rows and the buffer's differ in length. For a width of 8 the pitches are 60
        // and 52 bytes, the offset is 2 * 52 + 12 = 116 and the length 32.
        const std::uint64_t hostPitch = 4 * (tile_.width + kPadding), pitch = 4 * region.row;
        const std::uint64_t offset = 2 * pitch + 3 * 4, length = 4 * tile_.width;
        // The size in bytes comes from the buffer, so the curve's 16384 bytes must cover it. The
        // chain stops at the first failure; the null entry in blur's list checks that gaps are
        // allowed. Finish() comes last, so the pixels are there and the acquired buffers idle
        // before Process() returns true.
        return processor->WriteBytes(Curve().data(), lut, 0, lut->GetSize()) &&
               processor->WriteBytes(tile_.pixels.data(), hostPitch, a, offset, pitch, length,
                                     tile_.height) &&
               processor->Enqueue(gain.Get(), {}) && processor->Enqueue(lookUp.Get(), gain) &&
               processor->Enqueue(blur.Get(), {gain.Get(), nullptr, lookUp.Get()}) &&
               processor->EnqueueBarrier() && processor->Enqueue(gainAgain.Get(), blur) &&
               processor->ReadBytes(tile_.pixels.data(), hostPitch, a, offset, pitch, length, tile_.height) &&
               processor->Finish();
    }

private:
    Tile& tile_;
};

/// Every processor gets a tile of every size.
template <class... Hosts>
void ExpectPlainLoop(const Hosts&... hosts)
{
    // Captures from warnings up, so a fallback that still gives the right pixels but logs a
    // warning fails the test.
    const LogCapture log(Vyk::LogLevel::Warning);
    KernelProcessingManager manager;
    ASSERT_TRUE((manager.InsertThread(Make(hosts).release(), {}) && ...));

    std::vector<Tile> tiles;
    // One tile per processor and size. The vector must be complete before the first correction is
    // queued, because corrections keep references to its elements.
    for (const auto& [width, height] : {std::pair{8, 1}, {1000, 600}, {1023, 767}, {2500, 130}})
        tiles.insert(tiles.end(), sizeof...(hosts), Tile(width, height));
    const int group = manager.BeginGroup();
    for (Tile& tile : tiles)
        ASSERT_TRUE(manager.Enqueue(group, new TileCorrection(tile)));
    // The results are read right after this, so the group must be finished when EndGroup()
    // returns.
    ASSERT_TRUE(manager.EndGroup(group));

    std::set<std::pair<int, int>> pairings;
    for (const Tile& tile : tiles)
    {
        const Tile expected = PlainLoop(Tile(tile.width, tile.height));
        // Compares bits, without a tolerance and with the padding included.
        EXPECT_EQ(std::memcmp(tile.pixels.data(), expected.pixels.data(), 4 * tile.pixels.size()), 0)
            << tile.width << " x " << tile.height << " on " << tile.deviceId;
        pairings.emplace(tile.width, tile.deviceId);
    }
    // The widths differ between sizes, so the pairs are as many as the tiles only if tiles of one
    // size went to different devices. Three processors make 12 pairs.
    EXPECT_EQ(pairings.size(), tiles.size());
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
    EXPECT_FALSE(VykCL::Library::OpenclHasError());
}

TEST(SameResult, OnTheCpu) { ExpectPlainLoop(CpuHost()); }
TEST(SameResult, OnOpenCl) { ExpectPlainLoop(OpenClHost()); }
TEST(SameResult, OnTheCpuAndBothDevicesAtOnce)
{
    ExpectPlainLoop(CpuHost(), HostOn(Device(0)), HostOn(Device(1)));
}

TEST(SameResult, FromACachedBinary)
{
    OpenClHost cached;
    // Without a source the processor can come only from the binary, which a processor built from
    // source supplies on the next line.
    cached.source.reset();
    ASSERT_TRUE(Make(OpenClHost())->GetBinary(cached.binary.emplace()));
    ExpectPlainLoop(cached);
}

}  // namespace
}  // namespace VykTest
