/*
 * Holds what colour transforms share whatever library does the work. It creates the implementation
 * for an API, samples a transform into a 3D table by sending each grid point through DoTransform,
 * and runs long interleaved arrays through TransformInterlacedArray in chunks. The chunks run in
 * the calling thread or as jobs for a thread pool; they cover separate pixels, so they need no
 * lock.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Color/Transforms/ColorTransform.h>
#include <Vyk/Foundation/Threads/ThreadPool.h>

#include "Color/Transforms/LcmsTransform.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Threads/PooledTask.h"

#include <algorithm>
#include <array>

namespace
{

// The size of one job in the pool, and the most pixels that one call of TransformInterlacedArray
// gets.
constexpr int kPixelsPerChunk = 10000;

/// The samples of a table, in order of its layout.
struct LutPixel
{
    int channels;
    std::array<int, 3> positions;  ///< of red, green and blue
};

/// Calls the transform for each point of the grid. Type and layout have been checked.
template <class Sample, class Value>
bool FillGrid(const VYKColorManagementTransform& transform, unsigned int gridSize, const LutPixel& pixel,
              std::size_t rowStride, std::size_t sliceStride, std::byte* buffer, Value valueAt)
{
    // Red runs fastest, then green by rows, then blue by slices. Both strides count bytes, so rows
    // and slices may have padding, which is left as it was.
    for (unsigned int blue = 0; blue < gridSize; ++blue)
        for (unsigned int green = 0; green < gridSize; ++green)
        {
            auto* samples = reinterpret_cast<Sample*>(buffer + blue * sliceStride + green * rowStride);
            for (unsigned int red = 0; red < gridSize; ++red, samples += pixel.channels)
            {
                // DoTransform replaces the three values in place, so they are built anew for each
                // point. A failure ends the fill and leaves the points before it in the buffer.
                Sample color[]{valueAt(red), valueAt(green), valueAt(blue)};
                if (!transform.DoTransform(color[0], color[1], color[2]))
                    return Vyk::FailFmt("Bad ICC transform");
                for (int i = 0; i < 3; ++i)
                    samples[pixel.positions[i]] = color[i];
            }
        }
    return true;
}

}  // namespace

VYKColorManagementTransform::~VYKColorManagementTransform() = default;

std::unique_ptr<VYKColorManagementTransform> VYKColorManagementTransform::GetNewInstance(
    VYKColorManagementAPI_ID api)
{
    if (api != VYKColorManagementAPI_ID::LCMS) return nullptr;
    return std::make_unique<VYKColorManagementTransformLCMS>();
}

bool VYKColorManagementTransform::Fill3DLut(unsigned int gridSize, Vyk::SampleType sampleType,
                                            Vyk::SampleLayout sampleLayout, unsigned int rowStride,
                                            unsigned int sliceStride, void* buffer) const
{
    const Vyk::SampleLayout planarLayout = Vyk::GetPlanarSampleLayout(sampleLayout);
    const bool isRGB = planarLayout == Vyk::kSampleLayoutRGB_Planar;
    if (!isRGB && planarLayout != Vyk::kSampleLayoutBGRA_Planar)
        return Vyk::FailFmt("{} unsupported pixel format {}", VYK_FUNCTION, Vyk::ToString(sampleLayout));
    // In BGRA red goes to position 2 and blue to 0. The fourth sample is skipped over and never
    // written, so the caller has to fill in alpha.
    const LutPixel pixel = isRGB ? LutPixel{3, {0, 1, 2}} : LutPixel{4, {2, 1, 0}};
    // Spreads the grid evenly over 0 to 65535. With 33 points, point 16 gives 32767 and point 32
    // gives 65535. A grid of one point would divide by zero, so it divides by 1 and yields 0. The
    // product fits into 32 bits up to i = 65537.
    const auto valueAt = [last = gridSize > 1 ? gridSize - 1 : 1](unsigned int i) {
        return i * 65535u / last;
    };
    auto* bytes = static_cast<std::byte*>(buffer);
    switch (sampleType)
    {
        // The high byte is kept: 32767 becomes 127 and 65535 becomes 255.
        case Vyk::kSampleType8u:
            return FillGrid<unsigned char>(*this, gridSize, pixel, rowStride, sliceStride, bytes,
                                           [&](unsigned int i) -> unsigned char { return valueAt(i) >> 8; });
        // Halved to fit the positive range of short: 65535 becomes 32767.
        case Vyk::kSampleType16s:
            return FillGrid<short>(*this, gridSize, pixel, rowStride, sliceStride, bytes,
                                   [&](unsigned int i) -> short { return valueAt(i) >> 1; });
        case Vyk::kSampleType16u:
            return FillGrid<unsigned short>(*this, gridSize, pixel, rowStride, sliceStride, bytes,
                                            [&](unsigned int i) -> unsigned short { return valueAt(i); });
        default: return Vyk::FailFmt("unsupported pixel size");
    }
}

bool VYKColorManagementTransform::TransformArrayLowMem(const std::vector<short>& input,
                                                       int inputExtraChannels, std::vector<short>& output,
                                                       int outputExtraChannels, int pixelCount,
                                                       InParallel inParallel) const
{
    // No pixels count as success and a negative number as failure. The divisions below rely on a
    // count above zero.
    if (pixelCount <= 0) return pixelCount == 0;
    const std::string function = VYK_FUNCTION;
    // The channels follow from the size of the vector: 4000 samples for 1000 pixels make 4, which
    // fits only one extra channel, since the transform itself reads three.
    const int inputChannels = static_cast<int>(input.size() / pixelCount);
    if (inputChannels != inputExtraChannels + 3)
        return Vyk::FailFmt("{}: Inconsistency between the number of input channels of the transform",
                            function);
    const int outputChannels = static_cast<int>(output.size() / pixelCount);
    if (outputChannels != Vyk::GetNumChannelsOfSampleLayout(GetOutputSampleLayout()) + outputExtraChannels)
        return Vyk::FailFmt("{}: Inconsistency between the number of output channels of the transform",
                            function);

    // Start and count are in pixels. The offset into the samples is computed as size_t, because
    // pixels times channels can exceed an int.
    const auto transformChunk = [&](int start) {
        const int count = std::min(pixelCount - start, kPixelsPerChunk);
        const auto first = static_cast<std::size_t>(start);
        if (TransformInterlacedArray(input.data() + first * inputChannels, inputExtraChannels,
                                     output.data() + first * outputChannels, outputExtraChannels, count))
            return true;
        return Vyk::FailFmt("{}: error while tranforming array for pixels {}-{} out of {}", function, start,
                            start + count, pixelCount);
    };
    // A null pool means that the chunks run one after the other in this thread.
    Vyk::ThreadPool* pool = inParallel == InParallel::Yes ? Vyk::ThreadPool::ExecutionThreadPool() : nullptr;
    std::vector<std::function<bool()>> jobs;
    for (int start = 0; start < pixelCount; start += kPixelsPerChunk)
    {
        // The job holds a reference to transformChunk and, through it, to the locals of this call.
        // ProcessWithCaller must therefore not return while a job may still run.
        if (pool)
            jobs.emplace_back([&transformChunk, start] { return transformChunk(start); });
        else if (!transformChunk(start))
            return false;
        // With 25000 pixels the chunks start at 0, 10000 and 20000, and the last has 5000. Leaving
        // here avoids one more addition to start, which could overflow when pixelCount is close to
        // the largest int.
        if (pixelCount - start <= kPixelsPerChunk) break;
    }
    return !pool || Vyk::ProcessWithCaller(*pool, std::move(jobs));
}
