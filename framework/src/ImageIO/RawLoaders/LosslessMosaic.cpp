/*
 * Decodes lossless JPEG data row by row and lays its samples out as the sensor stores them. The
 * rows of the JPEG need not match those of the sensor, as only the order of the samples counts;
 * SampleWriter therefore keeps its place from one row to the next. Samples outside of the image
 * are decoded but dropped.
 */
#include "ImageIO/RawLoaders/LosslessMosaic.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "ImageIO/RawLoaders/RawRows.h"
#include "Platform/LosslessJpeg.h"

#include <algorithm>

namespace Vyk
{

namespace
{

/// Puts the samples of the sensor, in the order in which they are stored, into the image.
class SampleWriter
{
public:
    SampleWriter(const StoredSensor& sensor, VYKImage& image) : sensor_(sensor), image_(image) {}

    void Write(std::span<const std::uint16_t> samples)
    {
        // The last slice has the index sliceCount; samples behind it are dropped.
        while (!samples.empty() && slice_ <= sensor_.sliceCount)
        {
            const int width = slice_ < sensor_.sliceCount ? sensor_.sliceWidth : sensor_.lastSliceWidth;
            // A run ends with the slice's row. At a slice width of 1728, 4000 samples make runs of
            // 1728, 1728 and 544, and the next call goes on at column 544.
            const auto run = samples.first(std::min<std::size_t>(samples.size(), width - column_));
            WriteRun(run);
            samples = samples.subspan(run.size());
            column_ += static_cast<int>(run.size());
            if (column_ < width) return;
            column_ = 0;
            if (++row_ < sensor_.size.GetHeight()) continue;
            // At the bottom, the next slice begins at the top, to the right of this one.
            row_ = 0;
            left_ += width;
            ++slice_;
        }
    }

private:
    /// Leaves out what lies outside of the image.
    void WriteRun(std::span<const std::uint16_t> run)
    {
        const int y = row_ - sensor_.origin.y;
        const int x = left_ + column_ - sensor_.origin.x;
        // With origin.x 100, a run of 1728 samples from column 0 has x = -100: in a wide enough
        // image, begin is 0, end is 1628, and copying starts at run[100].
        const int begin = std::max(x, 0);
        const int end = std::min(x + static_cast<int>(run.size()), image_.GetWidth());
        if (y < 0 || y >= image_.GetHeight() || begin >= end) return;
        std::copy(run.begin() + (begin - x), run.begin() + (end - x), GetRawRow(image_, y).begin() + begin);
    }

    const StoredSensor& sensor_;
    VYKImage& image_;
    int slice_ = 0;
    int left_ = 0;  ///< of the slice
    int row_ = 0;
    int column_ = 0;  ///< in the slice
};

}  // namespace

bool DecodeLosslessMosaic(std::span<const std::uint8_t> data, StoredSensor sensor, VYKImage& image,
                          const Testable* cancel)
{
    LosslessJpegDecoder jpeg(data);
    // Components lie side by side: two of width 2700 make 5400 samples per row.
    const int storedWidth = jpeg.GetWidth() * jpeg.GetComponentCount();
    const std::int64_t sampleCount = std::int64_t{storedWidth} * jpeg.GetHeight();
    if (sampleCount < std::int64_t{sensor.size.GetWidth()} * sensor.size.GetHeight())
        return FailFmt("{}: The file holds only {} samples.", VYK_FUNCTION, sampleCount);
    // A row of the data may hold several of the sensor.
    if (sensor.sliceCount == 0)
        sensor.lastSliceWidth = storedWidth / std::max(storedWidth / sensor.size.GetWidth(), 1);
    // Without slices this is the width set above: 12000 stored samples for a sensor of 6000 give
    // 6000, while 6016 stay 6016 and include 16 columns behind the sensor.
    const std::int64_t width = std::int64_t{sensor.sliceCount} * sensor.sliceWidth + sensor.lastSliceWidth;
    const bool isComplete = width >= sensor.size.GetWidth() && sampleCount >= width * sensor.size.GetHeight();
    // Places that the data does not reach would otherwise keep their old content.
    if (!isComplete) ip_ipp::ClearPixelData(*image.GetPixelData());

    SampleWriter writer(sensor, image);
    for (int y = 0; y < jpeg.GetHeight(); ++y)
    {
        if (cancel && cancel->Test()) return false;
        const std::span<const std::uint16_t> row = jpeg.ReadRow();
        const std::uint16_t highest = std::ranges::max(row);
        // With a precision of 14, a sample of 16384 leaves 1 here. Rows written before stay in the
        // image.
        if (highest >> jpeg.GetPrecision())
            return FailFmt("{}: pixel data is damaged. Size of {} value is more than {} bits", VYK_FUNCTION,
                           highest, jpeg.GetPrecision());
        writer.Write(row);
    }
    return true;
}

}  // namespace Vyk
