#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Foundation/Framework.h>

#include "Support/Ratio.h"

#include <cstring>
#include <optional>

using namespace Vyk;

namespace
{

constexpr Rect kBounds(0, 0, 6000, 4000);
constexpr std::size_t kPlaneSize = std::size_t{6000} * 4000 * 2;

/// An image in memory and a tiled one, both with all their pixels, and as many bytes for memcpy. Blocks as
/// large as those are written past the cache, rows of a tile are not: that alone takes some 1.3 times as
/// long.
struct Images
{
    explicit Images(int tileSize) : memory(kBounds.GetSize(), kSampleType16u, kSampleLayoutRGB_Planar)
    {
        VYKImage_Create(&memory, "");
        for (int plane = 0; plane < 3; ++plane)
            std::memset(memory.GetChannelBufferAddress(plane), 1,
                        std::size_t(memory.GetRowByteSize()) * 4000);
        tiles.reset(VYKSimpleTileImage::CreateTileImage(nullptr, memory, tileSize));
        for (auto& plane : from)
            plane.assign(kPlaneSize, 1);
        for (auto& plane : to)
            plane.assign(kPlaneSize, 1);
    }

    void CopyBytes()
    {
        for (int plane = 0; plane < 3; ++plane)
            std::memcpy(to[plane].data(), from[plane].data(), kPlaneSize);
    }

    VYKImageLocal memory;
    std::unique_ptr<VYKTileImage> tiles;
    std::array<std::vector<char>, 3> from, to;
};

/// Arguments: the size of a tile, and the threads of the framework object, 0 for none.
template <class Copy>
void Compare(benchmark::State& state, Copy&& copy)
{
    Images images(static_cast<int>(state.range(0)));
    std::optional<ScopedFramework> framework;
    if (state.range(1) > 0) framework.emplace(static_cast<unsigned>(state.range(1)));
    CompareTimes(
        state, [&] { copy(images); }, [&] { images.CopyBytes(); });
}

void CopyOut(benchmark::State& state)
{
    Compare(state, [](Images& images) { images.tiles->CopySubImage(nullptr, kBounds, images.memory); });
}

void CopyIn(benchmark::State& state)
{
    Compare(state, [](Images& images) { images.tiles->PasteSubImage(nullptr, kBounds, images.memory); });
}

}  // namespace

#define VYK_COMPARE(name)                          \
    BENCHMARK(name)                                \
        ->ArgNames({"tile", "threads"})            \
        ->ArgsProduct({{128, 1024}, {0, 2, 4, 8}}) \
        ->UseManualTime()                          \
        ->Unit(benchmark::kMillisecond)

VYK_COMPARE(CopyOut);
VYK_COMPARE(CopyIn);
