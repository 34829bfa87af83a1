/*
 * Blurs a picture that has a hard vertical edge, with the drawing and the three channel blurs as
 * tasks of a ThreadGraph. The blurs depend on the drawing but not on each other, and all tasks
 * count their successes in one atomic, which Host checks after Run.
 */
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Threads/ThreadGraph.h>
#include <Vyk/PixelProcessing/Filters/GaussianFilter.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Example.h"

#include <atomic>

namespace
{

using namespace Vyk;

void Host()
{
    PixelData input(kSampleType8u, kSampleLayoutRGB_Planar, kWidth, kHeight, "input");
    PixelData output(kSampleType8u, kSampleLayoutRGB_Planar, kWidth, kHeight, "output");
    REQUIRE(!input.IsInvalid() && !output.IsInvalid());

    // The graph does not know whether a task has done its work: tasks keep their results themselves.
    std::atomic<int> succeeded = 0;
    ThreadGraph graph;
    graph.AddTaskIfNotExist("draw", [&](Progress&) {
        const auto rightHalf = input.GetSubBuffer(Rect(kWidth / 2, 0, kWidth / 2, kHeight));
        // Black has to come first, as rightHalf is a view into input.
        succeeded += FillPixelData(input, 0) && FillPixelData(*rightHalf, {240, 120, 60});
    });
    for (int channel = 0; channel < 3; ++channel)
    {
        const std::string name = "blur " + std::to_string(channel);
        // Run calls this after the loop has ended, so channel is captured by value.
        graph.AddTaskIfNotExist(name, [&, channel](Progress&) {
            succeeded += GaussianFilter(*input.GetChannelView(channel), 2, *output.GetChannelView(channel),
                                        BordersManagementMode::mirrorBorder);
        });
        REQUIRE(graph.SetDependency("draw", name));
    }
    Progress progress;
    // One success for the drawing and one for each of the three blurs.
    REQUIRE(graph.Run(progress, "") && succeeded == 4);

    // The edge has become a slope: 0.4 of the way on its left, 0.6 on its right.
    for (int channel = 0; channel < 3; ++channel)
    {
        const int full = 240 >> channel;
        const std::uint8_t* const row = Row(output, kHeight / 2, channel);
        REQUIRE(row[0] == 0 && row[kWidth - 1] == full);
        // For channel 0 this is 240 * 4 / 10 = 96, and 144 just right of the edge, with 1 allowed
        // for rounding.
        REQUIRE(std::abs(row[kWidth / 2 - 1] - full * 4 / 10) <= 1);
        REQUIRE(std::abs(row[kWidth / 2] - full * 6 / 10) <= 1);
    }
}

}  // namespace

int main() { return Run(Host); }
