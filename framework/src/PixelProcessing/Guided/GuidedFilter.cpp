#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/PixelProcessing/Guided/GuidedFilter.h>
#include <Vyk/PixelProcessing/Guided/GuidedFilterSteps.h>
#include <Vyk/PixelProcessing/Guided/Normalization.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Guided/FilterMargin.h"
#include "PixelProcessing/Guided/GuidedRows.h"
#include "PixelProcessing/Operations/SourceIndex.h"
#include "PixelProcessing/Overlap.h"

namespace Vyk
{

namespace
{

bool IsGray(const VYKImage& image) { return image.GetNbColors() == 1; }

bool HasFilteredType(const VYKImage& image) { return GetToolsType(image) != kSampleTypeUnknown; }

/// The other image is one that gets a result; a wrong type there has a message of its own.
bool GuidedFilterCheckParametersCommon(const VYKImage& input, const VYKImage& guide, const Rect& roi,
                                       int radius, float epsilon, const VYKImage& other)
{
    constexpr const char* name = "Vyk::GuidedFilterCheckParametersCommon";
    // In flat areas the filter divides by the square.
    if (radius < 1 || epsilon <= 0 || !(epsilon * epsilon > 0))
        return FailFmt("{} : Incorrect parameter values", name);
    if (input.GetSize() != other.GetSize() || input.GetSize() != guide.GetSize())
        return FailFmt("{} : Incompatible image sizes", name);
    if (!IsGray(input) || !IsGray(other) || !IsGray(guide))
        return FailFmt("{} : Only 1 channel images are allowed", name);
    if (!HasFilteredType(input) || !HasFilteredType(guide))
        return FailFmt("{} : Only 8, 16 and 32 bits images are allowed", name);
    const Rect inputRect = input.GetValidRect(), guideRect = guide.GetValidRect();
    if (!guideRect.Includes(roi))
        return FailFmt("{} : output ROI must be inside valid region of guide", name);
    if (!inputRect.Includes(roi))
        return FailFmt("{} : output ROI must be inside valid region of input", name);
    return inputRect.Includes(guideRect) || guideRect.Includes(inputRect) ||
           FailFmt("{} : valid region of input and valid region of guide: one must be inside the other",
                   name);
}

bool GuidedFilterCheckParametersOutput(const VYKImage& input, const VYKImage& output)
{
    constexpr const char* name = "Vyk::GuidedFilterCheckParametersOutput";
    if (input.GetChannelBitCount() != output.GetChannelBitCount())
        return FailFmt(
            "{} : Input and output image must have the same ChannelBitCount - got in={} and out={}", name,
            input.GetChannelBitCount(), output.GetChannelBitCount());
    return HasFilteredType(output) || FailFmt("{} : Only 8, 16 and 32 bits images are allowed", name);
}

bool GuidedFilterCheckParametersMeans(const VYKImage& input, const VYKImage& guide, const Rect& roi,
                                      int radius, float epsilon, const VYKImage& meanA, const VYKImage& meanB)
{
    if (!GuidedFilterCheckParametersCommon(input, guide, roi, radius, epsilon, meanA) ||
        !GuidedFilterCheckParametersCommon(input, guide, roi, radius, epsilon, meanB))
        return false;
    return (meanA.GetSampleType() == kSampleType32f && meanB.GetSampleType() == kSampleType32f) ||
           FailFmt("{} : mean images must have 32 bits float - got in={} and out={}",
                   "Vyk::GuidedFilterCheckParametersMeans", meanA.GetChannelBitCount(),
                   meanB.GetChannelBitCount());
}

bool HasPixelsIn(const VYKImage& image, const Rect& roi)
{
    return HasPixels(&image) && image.GetValidRect().Includes(roi);
}

/// A rectangle of an image as rows of floats, mirrored where the image has no pixels. A row that was read may
/// be overwritten, so those that the lower margin mirrors are read at once.
class MirroredRows
{
public:
    MirroredRows(const VYKImage& image, const Rect& rect)
        : image_(image), rect_(rect), inside_(rect.GetIntersection(image.GetValidRect()))
    {
        const int firstBelow = inside_.GetBottom() + 1 - rect.GetTop();
        below_.resize(std::size_t{1} * rect.GetWidth() * (rect.GetHeight() - firstBelow));
        for (int y = firstBelow; y < rect.GetHeight(); ++y)
            Read(y, GetBelow(y));
    }

    const float* operator()(int y, float* buffer)
    {
        if (rect_.GetTop() + y > inside_.GetBottom()) return GetBelow(y);
        Read(y, buffer);
        return buffer;
    }

private:
    float* GetBelow(int y)
    {
        const int row = rect_.GetTop() + y - inside_.GetBottom() - 1;
        return below_.data() + std::size_t{1} * rect_.GetWidth() * row;
    }

    void Read(int y, float* buffer) const
    {
        constexpr auto mode = BordersManagementMode::mirrorBorder;
        const int source = SourceIndex(rect_.GetTop() + y, {inside_.GetTop(), inside_.GetBottom()}, mode);
        const Inside columns{inside_.GetLeft() - rect_.GetLeft(), inside_.GetRight() - rect_.GetLeft()};
        NormalizeGrayscaleImage(image_, buffer + columns.first,
                                {inside_.GetLeft(), source, inside_.GetWidth(), 1}, 0, nullptr);
        for (int x = 0; x < columns.first; ++x)
            buffer[x] = buffer[SourceIndex(x, columns, mode)];
        for (int x = columns.last + 1; x < rect_.GetWidth(); ++x)
            buffer[x] = buffer[SourceIndex(x, columns, mode)];
    }

    const VYKImage& image_;
    Rect rect_;
    Rect inside_;
    std::vector<float> below_;
};

bool HasIntegerPixels(const VYKImage& image)
{
    return HasPixels(&image) && !IsInterlaced(image) && image.GetChannelBitCount() < 32;
}

/// The filter without buffers as large as the image. False when it has to be done with them, and for what
/// they are to refuse.
bool FilterByRows(const VYKImage& input, const VYKImage& guide, const Rect& roi, int radius, float epsilon,
                  VYKImage& output)
{
    constexpr float kLargestSample = 32768.0f / 32767;
    const std::int64_t longest = std::max(input.GetWidth(), input.GetHeight());
    if (roi.IsEmpty() || GetFilterMargin(radius) > longest || 3 * longest > std::numeric_limits<int>::max() ||
        GuidedRows::GetLimit(epsilon) < kLargestSample || !HasIntegerPixels(input) ||
        !HasIntegerPixels(guide) || !HasIntegerPixels(output) || !output.GetValidRect().Includes(roi) ||
        LiesOverOtherPixels(*output.GetPixelData(), *input.GetPixelData()) ||
        LiesOverOtherPixels(*output.GetPixelData(), *guide.GetPixelData()))
        return false;

    const int margin = 2 * radius, width = roi.GetWidth() + 2 * margin;
    const Rect read = roi.GetInflatedRect(margin);
    MirroredRows inputRows(input, read), guideRows(guide, read);
    const GuidedRows rows{
        width,
        read.GetHeight(),
        radius,
        epsilon,
        std::ref(inputRows),
        ShareSameBuffers(input, guide) ? GuidedRows::Read() : GuidedRows::Read(std::ref(guideRows))};
    std::vector<float> row(width);
    rows.AverageCoefficients(margin + roi.GetHeight(), [&](int y, const float* means) {
        if (y < margin) return;
        GuidedRows::Apply(means, guideRows(y, row.data()), width, row.data());
        NormalizeInverseGrayscaleImage(row.data() + margin, output,
                                       {roi.GetX(), roi.GetY() + y - margin, roi.GetWidth(), 1}, 0, nullptr);
    });
    return true;
}

/// Nothing may be made up here: mirrored means would pass for real ones.
bool ReadWithoutMargin(const VYKImage& image, const Rect& roi, std::vector<float>& buffer)
{
    std::vector<float> noGuide;
    Rect rect;
    return HasPixelsIn(image, roi) && GuidedFilterPrepareInput(image, image, roi, 0, buffer, noGuide, rect);
}

}  // namespace

bool GuidedFilterCheckParameters(const VYKImage& input, const VYKImage& guide, const Rect& roi, int radius,
                                 float epsilon, VYKImage& output)
{
    return GuidedFilterCheckParametersCommon(input, guide, roi, radius, epsilon, output) &&
           GuidedFilterCheckParametersOutput(input, output);
}

bool GuidedFilterCheckParameters(const VYKImage& input, const VYKImage& guide, const Rect& roi, int radius,
                                 float epsilon, VYKImage& meanA, VYKImage& meanB)
{
    return GuidedFilterCheckParametersMeans(input, guide, roi, radius, epsilon, meanA, meanB);
}

bool GuidedFilter(const VYKImage& input, const VYKImage& guide, VYKImage& output, const Rect& roi, int radius,
                  float epsilon, const ImageTools* tools)
{
    return GuidedFilterExecuteFull(input, guide, roi, radius, epsilon, output, tools);
}

bool GuidedFilterExecuteFull(const VYKImage& input, const VYKImage& guide, const Rect& roi, int radius,
                             float epsilon, VYKImage& output, const ImageTools* tools)
{
    constexpr const char* name = "Vyk::GuidedFilterExecuteFull";
    const ProfilingScope scope({name});
    if (!GuidedFilterCheckParameters(input, guide, roi, radius, epsilon, output))
        return FailFmt("{}: Parameters error.", name);
    if (!tools && FilterByRows(input, guide, roi, radius, epsilon, output)) return true;
    std::vector<float> inputBuffer, guideBuffer, ownResult;
    Rect rect;
    if (!GuidedFilterPrepareInput(input, guide, roi, radius, inputBuffer, guideBuffer, rect))
        return FailFmt("{}: Could not prepare input for guided filter.", name);
    // The shared tools can write over their input, which spares the memory of a result.
    std::vector<float>& result = tools ? ownResult : inputBuffer;
    return (GuidedFilterComputeOutput(rect, radius, epsilon, inputBuffer, guideBuffer, result, tools) &&
            GuidedFilterRetrieveOutput(roi, radius, result, rect, output)) ||
           FailFmt("{}: Could not retrieve output from guided filter.", name);
}

bool GuidedFilterExecuteOnlyMeans(const VYKImage& input, const VYKImage& guide, const Rect& roi, int radius,
                                  float epsilon, VYKImage& meanA, VYKImage& meanB, const ImageTools* tools)
{
    constexpr const char* name = "Vyk::GuidedFilterExecuteOnlyMeans";
    const ProfilingScope scope({name});
    if (!GuidedFilterCheckParameters(input, guide, roi, radius, epsilon, meanA, meanB))
        return FailFmt("{}: Parameters error for mean Images.", name);
    std::vector<float> inputBuffer, guideBuffer, a, b;
    Rect rect;
    if (!GuidedFilterPrepareInput(input, guide, roi, radius, inputBuffer, guideBuffer, rect) ||
        !GuidedFilterComputeMeans(rect, radius, epsilon, inputBuffer, guideBuffer, a, b, tools))
        return FailFmt("{}: Could not prepare input for guided filter.", name);

    // Both are written, or neither.
    const bool onlyAHasRoom = HasPixelsIn(meanA, roi) && !HasPixelsIn(meanB, roi);
    if (!onlyAHasRoom && !GuidedFilterRetrieveOutput(roi, radius, a, rect, meanA))
        return FailFmt("{}: Could not retrieve meanA from guided filter.", name);
    return GuidedFilterRetrieveOutput(roi, radius, b, rect, meanB) ||
           FailFmt("{}: Could not retrieve meanB from guided filter.", name);
}

bool GuidedFilterApplyMeansAndGuide(const VYKImage& meanA, const VYKImage& meanB, const VYKImage& guide,
                                    const Rect& roi, VYKImage& output, const ImageTools* tools)
{
    constexpr const char* name = "Vyk::GuidedFilterApplyMeansAndGuide";
    const ProfilingScope scope({name});
    if (!GuidedFilterCheckParametersMeans(guide, output, roi, 1, 1, meanA, meanB))
        return FailFmt("{}: Parameters error for mean and output Images.", name);
    std::vector<float> guideBuffer, a, b, result;
    if (!ReadWithoutMargin(guide, roi, guideBuffer) || !ReadWithoutMargin(meanA, roi, a))
        return FailFmt("{}: Could not prepare input from meanA and guide for guided filter.", name);
    if (!ReadWithoutMargin(meanB, roi, b))
        return FailFmt("{}: Could not prepare input from meanB for guided filter.", name);
    GuidedFilterApplyMeans(roi, 0, guideBuffer, a, b, result, tools);
    return GuidedFilterRetrieveOutput(roi, result, output) ||
           FailFmt("{}: Could not retrieve output from guided filter.", name);
}

}  // namespace Vyk
