/*
 * Times the look-up of 24 million bytes in a table of 256 entries, Vyk against OpenCV on one
 * thread. Both sides share the source, the table and the target.
 */
#include <Vyk/Color/Luts/Lut.h>
#include <Vyk/Color/Luts/LutApplication.h>
#include <Vyk/Core/Pixels/PixelData.h>

#include "Support/Ratio.h"

#include <cstdint>
#include <random>

#include <opencv2/core.hpp>

using namespace Vyk;

namespace
{

constexpr int kWidth = 6000, kHeight = 4000;

void LookUpBytes(benchmark::State& state)
{
    cv::setNumThreads(1);
    PixelData source(kSampleType8u, kSampleLayoutY, kWidth, kHeight, "");
    PixelData target(kSampleType8u, kSampleLayoutY, kWidth, kHeight, "");
    // Noise, so that the look-up reads all over the table.
    std::mt19937 random(1);
    auto* samples = static_cast<std::uint8_t*>(source.Buffer(0));
    // The fixed seed gives the same noise in each run. The cast keeps the lowest 8 bits of each
    // random number.
    std::generate(samples, samples + source.NumPixels(), [&] { return static_cast<std::uint8_t>(random()); });
    Lut lut(kSampleType8u, 256, Lut::kLutInitIdentity);
    ip_ipp::LutApplier applier;
    // Done once before the timing, which covers only Apply.
    applier.Prepare(lut);
    const cv::Mat cvSource(kHeight, kWidth, CV_8U, source.Buffer(0), source.RowStride());
    // Uses the memory of lut, which must outlive it.
    const cv::Mat table(1, 256, CV_8U, lut.Buffer());
    cv::Mat cvTarget(kHeight, kWidth, CV_8U, target.Buffer(0), target.RowStride());
    CompareTimes(
        state, [&] { applier.Apply(source, target); }, [&] { cv::LUT(cvSource, table, cvTarget); });
}

}  // namespace

BENCHMARK(LookUpBytes)->UseManualTime()->Unit(benchmark::kMillisecond);
