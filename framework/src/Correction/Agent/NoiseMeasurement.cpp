/*
 * Estimates how much noise an 8-bit image has at each brightness. Init allocates the planes and
 * arrays for one image size, Execute fills them and writes the results, and Done frees them;
 * MesureBruitImage8u runs all three for a single image. Execute derives luminance, local mean and
 * local gradient, sorts the gradients into brightness bands, and takes the half-maximum width of
 * each pair of bands as its noise. The windows become a curve of 256 values, which is then
 * limited. All steps share one MesureBruitData8u, and Execute can run repeatedly on images of the
 * same size.
 */
#include <Vyk/Correction/Agent/NoiseMeasurement.h>
#include <Vyk/Correction/Properties/ApiImage.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/PixelProcessing/Buffers/LuminanceConversion.h>
#include <Vyk/PixelProcessing/Buffers/PixelStatistics.h>
#include <Vyk/PixelProcessing/Buffers/WindowFilters.h>

#include "Correction/Agent/NoiseLevels.h"
#include "Correction/ToInteger.h"
#include "Foundation/Errors/ExceptionBarrier.h"
#include "Metadata/Exif/TagPaths.h"
#include "PixelProcessing/Buffers/Operands.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <numeric>

namespace
{

// The curve in the results is left as it came in; the image means and the gradient plane are still
// computed.
constexpr int kKeepCurve = 0;
// Measures the curve too, but SetUp forces the number of levels to 1.
constexpr int kOneLevel = 1;
constexpr int kAllLevels = 2;

/// Writes how many seconds it lived.
class ScopedTime
{
public:
    explicit ScopedTime(float& seconds) : seconds_(seconds) {}
    ScopedTime(const ScopedTime&) = delete;
    ScopedTime& operator=(const ScopedTime&) = delete;
    // Writing in the destructor covers each return path, failures included. The referenced float
    // must outlive this object.
    ~ScopedTime() { seconds_ = std::chrono::duration<float>(Clock::now() - start_).count(); }

private:
    using Clock = std::chrono::steady_clock;

    float& seconds_;
    Clock::time_point start_ = Clock::now();
};

bool MeasuresCurve(const MesureBruitParameters& parameters)
{
    return parameters.Mode == kOneLevel || parameters.Mode == kAllLevels;
}

bool CreateGray(VYKImage& image, const Vyk::Size& size)
{
    return VYKImage_Create(&image, size, Vyk::kSampleType8u, Vyk::kSampleLayoutY, nullptr, "");
}

void Release(MesureBruitData8u& data)
{
    // Init calls this before its set-up and again after a failed one, so it has to cope with data
    // that is empty or only partly allocated.
    for (VYKImage* image : {&data.ImageY, &data.ImageGradient, &data.ImageMean})
        image->Destroy();
    data.BoundCount = data.BandCount = data.WindowCount = 0;
    data.Bounds.reset();
    data.BandHistograms.reset();
    data.WindowLevels.reset();
    data.WindowNoise.reset();
}

bool AllocateArrays(MesureBruitData8u& data)
{
    const unsigned int levels = data.Parameters.Levels;
    // The array sizes below are computed in unsigned int, so the largest one is checked in 64 bits
    // first. This also keeps the smaller counts from wrapping.
    if ((2 * std::uint64_t{levels} + 2) * kLevelCount > UINT32_MAX) return false;
    const auto allocate = [&] {
        // For 4 levels there are 11 bounds, hence 10 bands. Leaving out the two tail bands, the
        // other 8 form 7 overlapping windows of two neighbours.
        data.BoundCount = 2 * levels + 3;
        data.BandCount = 2 * levels + 2;
        data.WindowCount = 2 * levels - 1;
        data.Bounds = std::make_unique<unsigned int[]>(data.BoundCount);
        data.BandHistograms = std::make_unique<unsigned int[]>(data.BandCount * kLevelCount);
        data.WindowLevels = std::make_unique<unsigned int[]>(data.WindowCount);
        data.WindowNoise = std::make_unique<float[]>(data.WindowCount);
    };
    // Running out of memory is logged and becomes false; the caller then releases what was already
    // allocated.
    return Vyk::CallAndLogExceptions("MesureBruitInit8u", allocate).has_value();
}

bool SetUp(MesureBruitData8u& data, const Vyk::Size& size)
{
    MesureBruitParameters& parameters = data.Parameters;
    if (!parameters.Tools) parameters.Tools = GetImageToolsInstance();
    if (parameters.FilterSize < 1 || parameters.Levels == 0 || size.GetWidth() < 1 || size.GetHeight() < 1 ||
        !CreateGray(data.ImageY, size) || !CreateGray(data.ImageGradient, size) ||
        !CreateGray(data.ImageMean, size))
        return false;
    // The check above has already refused zero levels, even for this mode, which replaces the
    // number.
    if (parameters.Mode == kOneLevel) parameters.Levels = 1;
    return !MeasuresCurve(parameters) || AllocateArrays(data);
}

bool IsSetUpFor(const MesureBruitData8u& data, const VYKImage& image)
{
    // The bounds exist only if Init ran in a measuring mode, so switching to such a mode later
    // needs a new Init. Size and valid rectangle must match because the planes are not reallocated
    // here.
    return data.ImageY.HasMemoryBuffers() && (data.Bounds || !MeasuresCurve(data.Parameters)) &&
           image.GetSize() == data.ImageY.GetSize() && image.GetValidRect() == data.ImageY.GetValidRect();
}

bool ConvertToLuminance(const MesureBruitParameters& parameters, const VYKImage& image, VYKImage& luminance)
{
    const MesureBruitParameters usual;
    // Custom weights are passed as integers scaled by 256, so 0.5 becomes 128. The default weights
    // take the conversion below instead.
    if (parameters.WeightR != usual.WeightR || parameters.WeightG != usual.WeightG ||
        parameters.WeightB != usual.WeightB)
        return RGB2YConversionImageEx8u(
            parameters.Tools, &image, &luminance, ToInteger(parameters.WeightR * 256),
            ToInteger(parameters.WeightG * 256), ToInteger(parameters.WeightB * 256), 8);

    // Each kind of tools rounds in its own way, and the curve must not depend on which one is in use.
    const std::unique_ptr<const ImageTools> tools(
        ImageTools::Create(ImageTools::ImplementationType::Portable, true));
    return RGB2YConversionImage8u(tools.get(), &image, &luminance);
}

bool ComputePlanes(MesureBruitData8u& data, const VYKImage& image)
{
    const ImageTools* const tools = data.Parameters.Tools;
    const int window = data.Parameters.FilterSize;
    // The conversion has to come first, as the mean, the histogram and both filters read the
    // luminance plane. The first failure stops the chain.
    return ConvertToLuminance(data.Parameters, image, data.ImageY) &&
           MeanPixelsBuffer8u(tools, &data.ImageY, &data.Results.MeanY) &&
           HistogrammeBuffer8u(tools, &data.ImageY, data.Histogram) &&
           GradientFilterBuffer(tools, &data.ImageY, &data.ImageGradient, window) &&
           MeanFilterBuffer(tools, &data.ImageY, &data.ImageMean, window);
}

bool FindBounds(MesureBruitData8u& data)
{
    const std::int64_t pixels = std::int64_t{data.ImageY.GetWidth()} * data.ImageY.GetHeight();
    const std::span bounds(data.Bounds.get(), data.BoundCount);
    // If the tails take too much or leave too little, a second try cuts no percentage and only
    // moves 5 levels inwards, which puts the dark bound at 5 and the bright bound at 250.
    return ComputeLevelBounds(data.Histogram, pixels, data.Parameters.TailPercent, data.Parameters.TailMargin,
                              bounds) ||
           ComputeLevelBounds(data.Histogram, pixels, 0, 5, bounds);
}

/// A pixel belongs to the band of the mean around it, which the noise hardly moves.
void CountGradients(MesureBruitData8u& data)
{
    // Maps each level straight to the counts of its band, so the pixel loop needs no search. The
    // bounds start at 0 and end at 256, so no entry stays null.
    std::array<unsigned int*, kLevelCount> countsOfLevel{};
    for (unsigned int band = 0; band < data.BandCount; ++band)
        for (unsigned int level = data.Bounds[band]; level < data.Bounds[band + 1]; ++level)
            countsOfLevel[level] = &data.BandHistograms[band * kLevelCount];

    // Execute may run again on the same data, and old counts would otherwise add up.
    std::fill_n(data.BandHistograms.get(), data.BandCount * kLevelCount, 0);
    const Vyk::WorkArea area(data.ImageMean);
    Vyk::ForEachSample(
        area.width, area.height,
        [&](std::uint8_t mean, std::uint8_t gradient) { ++countsOfLevel[mean][gradient]; },
        area.Read<std::uint8_t>(data.ImageMean), area.Read<std::uint8_t>(data.ImageGradient));
}

void MeasureWindows(MesureBruitData8u& data)
{
    for (unsigned int window = 0; window < data.WindowCount; ++window)
    {
        // Skips the dark tail. Window 0 joins bands 1 and 2, window 1 joins bands 2 and 3, and the
        // last window ends at the bright bound, so the bright tail is left out too.
        const unsigned int band = window + 1;
        const unsigned int* const first = &data.BandHistograms[band * kLevelCount];
        const unsigned int* const second = first + kLevelCount;
        std::array<unsigned int, kLevelCount> gradients;
        // The rows lie one behind the other, so second is both the end of the first row and the
        // start of the other.
        std::transform(first, second, second, gradients.begin(), std::plus());
        data.WindowLevels[window] = MeanLevel(data.Histogram, data.Bounds[band], data.Bounds[band + 2]);
        data.WindowNoise[window] = HalfMaximumWidth(gradients);
    }
}

void LimitCurve(const MesureBruitParameters& parameters, MesureBruitResults& results)
{
    results.MinNoise = 255.0f;
    results.MaxNoise = 0.0f;
    for (float& noise : results.Noise)
    {
        // The lower limit is applied last and wins if the two limits contradict each other.
        noise = std::max(std::min(noise, parameters.NoiseMax), parameters.NoiseMin);
        results.MinNoise = std::min(results.MinNoise, noise);
        results.MaxNoise = std::max(results.MaxNoise, noise);
    }
    // Needs a second pass, because the minimum is known only after all values were seen. With a
    // minimum of 2 and a spread of 10, a value of 30 becomes 12.
    for (float& noise : results.Noise)
        if (noise - results.MinNoise > parameters.MaxSpread) noise = results.MinNoise + parameters.MaxSpread;
}

/// The luminance image serves as working storage.
bool OpenGradients(MesureBruitData8u& data)
{
    const ImageTools* const tools = data.Parameters.Tools;
    const int window = data.Parameters.OpeningSize;
    // A minimum followed by a maximum removes bright spots smaller than the window and restores
    // larger areas. It overwrites the luminance, so it must run after everything that reads that
    // plane. A window of 1 or less changes nothing and counts as success.
    return window <= 1 || (MinFilterBuffer(tools, &data.ImageGradient, &data.ImageY, window) &&
                           MaxFilterBuffer(tools, &data.ImageY, &data.ImageGradient, window));
}

bool MeanLuminance(const VYKImage& image, float& mean)
{
    const ImageTools* const tools = GetImageToolsInstance();
    // A gray image is measured directly and one with three channels is converted first; other
    // channel counts fail.
    if (image.GetNbChannels() == 1) return MeanPixelsBuffer8u(tools, &image, &mean);
    VYKImage luminance;
    return image.GetNbChannels() == 3 && CreateGray(luminance, image.GetSize()) &&
           RGB2YConversionImage8u(tools, &image, &luminance) && MeanPixelsBuffer8u(tools, &luminance, &mean);
}

bool MeasureMeanAndMaximum(const VYKImage* image, float& meanY, float& maxNoise)
{
    const MesureBruitParameters parameters{
        .NoiseMin = 1.0f, .NoiseMax = 50.0f, .TailMargin = 10, .TailPercent = 2, .OpeningSize = 0};
    MesureBruitResults results;
    float mean = 0;
    // The measurement comes first because it rejects a null image, which the second call would
    // dereference. The outputs are written only after both succeed.
    if (!MesureBruitImage8u(image, &parameters, &results) || !MeanLuminance(*image, mean)) return false;
    meanY = mean;
    maxNoise = results.MaxNoise;
    return true;
}

}  // namespace

bool MesureBruitInit8u(MesureBruitData8u* data, int width, int height)
{
    if (!data) return false;
    MesureBruitResults& results = data->Results;
    const ScopedTime time(results.InitTime);
    Release(*data);
    std::ranges::fill(data->Histogram, 0);
    // In the mode that keeps the curve, its minimum belongs to the caller's results and stays too.
    if (data->Parameters.Mode != kKeepCurve) results.MinNoise = 0;
    results.ExecuteTime = results.DoneTime = 0;
    if (SetUp(*data, Vyk::Size(width, height))) return true;
    // A failed set-up leaves no partial allocation behind, so a later Execute is refused.
    Release(*data);
    return false;
}

bool MesureBruitExecute8u(MesureBruitData8u* data, const VYKImage* image)
{
    if (!data) return false;
    const MesureBruitParameters& parameters = data->Parameters;
    MesureBruitResults& results = data->Results;
    const ScopedTime time(results.ExecuteTime);
    if (!image || !IsSetUpFor(*data, *image) || !ComputePlanes(*data, *image)) return false;

    if (MeasuresCurve(parameters))
    {
        // If neither try finds usable bounds, for example because nearly all pixels share one
        // level, the highest allowed noise is assumed everywhere. This counts as success and skips
        // the opening of the gradients.
        if (!FindBounds(*data))
        {
            std::ranges::fill(results.Noise, parameters.NoiseMax);
            results.MinNoise = results.MaxNoise = results.MeanNoise = parameters.NoiseMax;
            return true;
        }
        CountGradients(*data);
        MeasureWindows(*data);
        InterpolateNoiseCurve({data->WindowLevels.get(), data->WindowCount},
                              {data->WindowNoise.get(), data->WindowCount}, results.Noise);
        LimitCurve(parameters, results);
    }
    // Averages the curve after it was limited, so the mean reflects the values the caller
    // receives.
    if (parameters.Mode != kKeepCurve)
        results.MeanNoise =
            std::accumulate(std::begin(results.Noise), std::end(results.Noise), 0.0f) / kLevelCount;
    return OpenGradients(*data);
}

bool MesureBruitDone8u(MesureBruitData8u* data)
{
    if (!data) return false;
    const ScopedTime time(data->Results.DoneTime);
    Release(*data);
    return true;
}

bool MesureBruitImage8u(const VYKImage* image, const MesureBruitParameters* parameters,
                        MesureBruitResults* results)
{
    if (!image || !results) return false;
    MesureBruitData8u data;
    if (parameters) data.Parameters = *parameters;
    // The results are input here: the curve to keep comes from the caller.
    if (data.Parameters.Mode == kKeepCurve) data.Results = *results;
    // A failed Init leaves the caller's results untouched, whereas a failed Execute still copies
    // what was computed so far.
    if (!MesureBruitInit8u(&data, image->GetWidth(), image->GetHeight())) return false;
    const bool isMeasured = MesureBruitExecute8u(&data, image);
    // Runs before the copy so that the results contain the time it took.
    MesureBruitDone8u(&data);
    *results = data.Results;
    return isMeasured;
}

void MesureBruitSetSavePrefix(const std::string&) {}

bool ComputeYMeanAndMaxNoise(const char* path, float& meanY, float& maxNoise)
{
    VYKImage image;
    return path && VYKImage_Load(&image, path, nullptr, nullptr) &&
           MeasureMeanAndMaximum(&image, meanY, maxNoise);
}

bool ComputeYMeanAndMaxNoise(const VYKImageBase* image, float& meanY, float& maxNoise)
{
    // Images of another type are refused before their pixels are looked at as 8-bit data.
    return image && image->GetVYKImageType() == kImageType8Bits &&
           MeasureMeanAndMaximum(image->GetVYKImagePointer(), meanY, maxNoise);
}

void SetYMeanAndMaxNoise(VYKImageBase* image, float meanY, float maxNoise)
{
    if (!image) return;
    image->SetProperty({Tags::kVykYMean, kPropertyTypeFloat, sizeof(meanY), &meanY, true});
    image->SetProperty({Tags::kVykMaxNoise, kPropertyTypeFloat, sizeof(maxNoise), &maxNoise, true});
}
