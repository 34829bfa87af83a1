// What the agent adds to the host's algorithms, over tiles of 256 pixels.

#include <Vyk/Correction/Agent/CorAgent.h>

#include "Support/ConstantStore.h"
#include "Support/Ratio.h"

#include <atomic>
#include <cstring>
#include <thread>

using Vyk::Rect;

namespace
{

// 16 x 12 tiles make an image of 4096 x 3072 pixels, cut into 192 tiles.
constexpr int kTile = 256;
constexpr int kColumns = 16;
constexpr int kRows = 12;

/// Brightens towards the corners. Writes into whole frames, the plain way.
class RadialGain : public CCorAlgoBase
{
public:
    // A null roi means the whole input. Rows and columns run up to and including GetBottom and
    // GetRight. Allocate alone decides where the result goes; the loop uses positions in the whole
    // image even if the output has memory for one tile.
    bool Correct(VYKImage* input, VYKImage*& output, const Rect* roi) override
    {
        const Rect region = roi ? *roi : Rect::FromSize(input->GetSize());
        if (!Allocate(*input, output, region)) return false;
        for (int y = region.GetTop(); y <= region.GetBottom(); ++y)
            for (unsigned int plane = 0; plane < 3; ++plane)
                CorrectRow(Row(*input, plane, y), Row(*output, plane, y), region.GetLeft(), region.GetRight(),
                           y);
        return true;
    }

private:
    virtual bool Allocate(const VYKImage& input, VYKImage*& output, const Rect&)
    {
        return AllocateOutputImage(&input, output);
    }

    // The stride is in bytes, and halving the offset gives 16-bit samples: with a stride of 8192,
    // row 2 starts 8192 samples after row 0.
    static std::uint16_t* Row(VYKImage& image, unsigned int plane, int y)
    {
        return static_cast<std::uint16_t*>(image.GetChannelBufferAddress(plane)) +
               std::ptrdiff_t{y} * image.GetRowByteSize() / 2;
    }

    static void CorrectRow(const std::uint16_t* from, std::uint16_t* to, int first, int last, int y)
    {
        // Places are measured from the middle of the whole image, so the gain does not depend on
        // the tiling. In the top left corner u = v = -0.5, r2 = 0.5 and the gain is 1 + 0.5 * 0.35
        // = 1.175, which turns 8224 into 9663.
        const float v = static_cast<float>(y) / (kRows * kTile) - 0.5f;
        for (int x = first; x <= last; ++x)
        {
            const float u = static_cast<float>(x) / (kColumns * kTile) - 0.5f;
            const float r2 = u * u + v * v;
            to[x] = static_cast<std::uint16_t>(from[x] * (1 + r2 * (0.3f + r2 * 0.1f)));
        }
    }
};

/// The same with memory for the tile only.
class TiledRadialGain : public RadialGain
{
public:
    ~TiledRadialGain() override { delete tile_; }
    bool IsVFRSupported() const override { return true; }

private:
    // The member is passed in again for each tile, and the object keeps ownership of it. The
    // caller's output is only a borrowed pointer. If tile_ is null afterwards, Correct returns
    // false.
    bool Allocate(const VYKImage& input, VYKImage*& output, const Rect& region) override
    {
        AllocateOutputImage(tile_, input, &region, &region);
        output = tile_;
        return tile_ != nullptr;
    }

    VYKImage* tile_ = nullptr;
};

// Ignores its argument, so an agent gets the same class whichever algorithm it asks for.
template <class Algo>
CorAlgo* Make(unsigned int)
{
    return new Algo;
}

// Counts along the rows: index 17 is column 1 of row 1, which starts at (256, 256).
Rect TileAt(int index) { return {index % kColumns * kTile, index / kColumns * kTile, kTile, kTile}; }

// The input and the store are shared by the agents of a benchmark, while each agent belongs to the
// one thread that made it. The scene must outlive its agents, for they get pointers to both
// members.
struct Scene
{
    Scene()
    {
        // Until a process has freed a large block, malloc gives each tile back to the system. The page faults
        // would hide what is measured here.
        Vyk::MemoryBuffer::AllocAligned_throws(16 << 20, 32);

        store.AddRecord(2, 1);
        store.AddRecord(4, 2);
        VYKImage& pixels = *image.GetVYKImagePointer();
        VYKImage_Create(&pixels, kColumns * kTile, kRows * kTile, Vyk::kSampleType16u,
                        Vyk::kSampleLayoutRGB_Planar, nullptr, "");
        // Each 16-bit sample becomes 0x2020 = 8224.
        for (unsigned int plane = 0; plane < 3; ++plane)
            std::memset(pixels.GetChannelBufferAddress(plane), 0x20, pixels.GetAllocatedBufferSize(plane));
    }

    /// Without a tile it corrects the whole image.
    void Run(CorAgent& agent, const Rect* tile)
    {
        // The agent must have gone through Prepare. A failed correction ends the process, so that
        // it cannot pass for a fast one, and the output is released within the measured time.
        CorUserPref corrected;
        VYKColorSpace space{};
        Rect needed;
        VYKImageBase* output = nullptr;
        agent.PrepareROI(&image, nullptr, tile, needed);
        if (agent.Execute(&image, &output, nullptr, &corrected, space) != kCorrectionDone) std::abort();
        output->Delete();
    }

    void Prepare(CorAgent& agent)
    {
        agent.SetProfile(&store);
        agent.Init(&image, nullptr);
        agent.Prepare(&image, nullptr, nullptr, nullptr);
    }

    /// One agent works on the tiles that the others leave.
    void RunAgent(std::atomic<int>& next, CorAlgoFactory factory)
    {
        CorAgent agent(factory, false);
        Prepare(agent);
        // The atomic increment gives each index to exactly one agent. Each agent stops at its
        // first index past the end, so eight of them leave the counter at 200.
        for (int index; (index = next++) < kColumns * kRows;)
        {
            const Rect tile = TileAt(index);
            Run(agent, &tile);
        }
    }

    void RunWhole()
    {
        CorAgent agent(&Make<RadialGain>, false);
        Prepare(agent);
        Run(agent, nullptr);
    }

    // The calling thread is one of the count: 8 means seven helpers. The helpers are declared
    // after the counter, so they are joined before it goes away.
    void RunAgents(int count, CorAlgoFactory factory = &Make<TiledRadialGain>)
    {
        std::atomic<int> next = 0;
        std::vector<std::jthread> helpers;
        for (int i = 1; i < count; ++i)
            helpers.emplace_back([&] { RunAgent(next, factory); });
        RunAgent(next, factory);
    }

    void RunDirectly()
    {
        // Two objects are needed, for the second reads the tile that the first owns. Passing
        // output twice works because input is a copy of the pointer, which Allocate does not
        // change.
        TiledRadialGain first, second;
        for (int index = 0; index < kColumns * kRows; ++index)
        {
            const Rect tile = TileAt(index);
            VYKImage* output = nullptr;
            first.Correct(image.GetVYKImagePointer(), output, &tile);
            second.Correct(output, output, &tile);
            benchmark::DoNotOptimize(output->GetChannelBufferAddress(0));
        }
    }

    VykTest::ConstantStore store;
    VYKImageBaseImpl image{VYKImage(), true};
};

void AgentAgainstDirectCalls(benchmark::State& state)
{
    Scene scene;
    CompareTimes(
        state, [&] { scene.RunAgents(1); }, [&] { scene.RunDirectly(); });
}

/// Six times the speed is a ratio of 0.167.
void EightAgentsAgainstOne(benchmark::State& state)
{
    Scene scene;
    CompareTimes(
        state, [&] { scene.RunAgents(8); }, [&] { scene.RunAgents(1); });
}

// As above, but the algorithm does not override IsVFRSupported and asks for its output without
// naming a region.
void EightAgentsOnPlainTiles(benchmark::State& state)
{
    Scene scene;
    CompareTimes(
        state, [&] { scene.RunAgents(8, &Make<RadialGain>); },
        [&] { scene.RunAgents(1, &Make<RadialGain>); });
}

void PlainTilesAgainstWholeImage(benchmark::State& state)
{
    Scene scene;
    CompareTimes(
        state, [&] { scene.RunAgents(1, &Make<RadialGain>); }, [&] { scene.RunWhole(); });
}

BENCHMARK(AgentAgainstDirectCalls)->UseManualTime()->Iterations(15)->Unit(benchmark::kMillisecond);
BENCHMARK(EightAgentsAgainstOne)->UseManualTime()->Iterations(15)->Unit(benchmark::kMillisecond);
BENCHMARK(EightAgentsOnPlainTiles)->UseManualTime()->Iterations(15)->Unit(benchmark::kMillisecond);
BENCHMARK(PlainTilesAgainstWholeImage)->UseManualTime()->Iterations(15)->Unit(benchmark::kMillisecond);

}  // namespace
