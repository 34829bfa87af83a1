/*
 * Runs the guided filter on images row by row, and returns false when the images or the arguments
 * do not suit that. The public functions first check the images and how they lie in memory.
 * WithRows then checks the sizes and the range of the samples, and builds a MirroredRows for the
 * input and one for the guide. These hand a widened rectangle to GuidedRows as floats, with
 * mirrored pixels around the image, and a callback writes the finished rows to the output. Row
 * numbers count from the top of the widened rectangle, so the callbacks subtract the margin.
 */
#include "PixelProcessing/Guided/GuidedImageRows.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Guided/FilterMargin.h"
#include "PixelProcessing/Guided/GuidedRows.h"
#include "PixelProcessing/Operations/SourceIndex.h"
#include "PixelProcessing/Overlap.h"

#include <limits>

namespace Vyk
{

namespace
{

/// Calls function.template operator()<T>() for the samples as which the image tools see them.
template <class Function>
void SwitchOnToolsType(SampleType type, const Function& function)
{
    // Whatever is neither 8u nor 16s is read as float, so an image of a type that the tools do not
    // know has to be refused earlier, as HasGrayPixels does.
    switch (type)
    {
        case kSampleType8u: return function.template operator()<std::uint8_t>();
        case kSampleType16s: return function.template operator()<std::int16_t>();
        default: return function.template operator()<float>();
    }
}

GetImageRow GetRowsOf(const VYKImage& image)
{
    // In bytes, because the rows are handed out untyped, and widened before the multiplication so
    // that a large offset cannot overflow an int.
    const std::ptrdiff_t left =
        std::ptrdiff_t{image.GetValidRect().GetX()} * image.GetChannelSampleByteSize();
    return [plane = GetPlane(image), left](int y) { return plane.GetPixel<std::byte>(left, y); };
}

/// A rectangle of an image as rows of floats, mirrored where the image has no pixels. A row that was read may
/// be overwritten, so those that the lower margin mirrors are read at once.
class MirroredRows
{
public:
    // Keeps references to the tools and to the row function, so both have to outlive the object.
    // The rectangle has to meet the image, because all mirrored pixels are taken from their
    // intersection.
    MirroredRows(const VYKBuffer& image, const GetImageRow& getRow, const Rect& rect, const ImageTools& tools)
        : tools_(tools),
          getRow_(getRow),
          type_(GetToolsType(image)),
          rect_(rect),
          inside_(rect.GetIntersection(image.GetValidRect())),
          firstSample_(inside_.GetX() - image.GetValidRect().GetX())
    {
        // The image's columns, counted from the left edge of the rectangle. The loop jumps over
        // them and notes a source for each column outside: for a rectangle from -4 to 15 over an
        // image from 0 to 9 these are columns 4 to 13, and places 0 to 3 and 14 to 19 are noted.
        const Inside columns{inside_.GetLeft() - rect.GetLeft(), inside_.GetRight() - rect.GetLeft()};
        for (int x = 0; x < rect.GetWidth(); ++x)
            if (columns.Contains(x))
                x = columns.last;
            else
                mirroredColumns_.push_back({x, SourceIndex(x, columns, kMode)});
        // With rows -4 to 15 over an image with rows 0 to 9 this is 14, so six rows are kept. A
        // rectangle that ends inside the image gives its own height here, and nothing is kept.
        const int firstBelow = inside_.GetBottom() + 1 - rect.GetTop();
        below_.resize(std::size_t{1} * rect.GetWidth() * (rect.GetHeight() - firstBelow));
        for (int y = firstBelow; y < rect.GetHeight(); ++y)
            Read(y, GetBelow(y));
    }

    // Takes y from the top of the rectangle. Rows below the image come from the stored ones and
    // leave the buffer untouched, so the caller has to use the returned address and not its
    // buffer.
    const float* operator()(int y, float* buffer)
    {
        if (rect_.GetTop() + y > inside_.GetBottom()) return GetBelow(y);
        Read(y, buffer);
        return buffer;
    }

private:
    static constexpr auto kMode = BordersManagementMode::mirrorBorder;

    // Both numbers count from the left edge of the rectangle, and the source lies in the part that
    // the image covers.
    struct MirroredColumn
    {
        int place;
        int source;
    };

    float* GetBelow(int y)
    {
        // The first row under the image gets index 0: with the top at -4 and the last image row 9,
        // y 14 gives -4 + 14 - 9 - 1.
        const int row = rect_.GetTop() + y - inside_.GetBottom() - 1;
        return below_.data() + std::size_t{1} * rect_.GetWidth() * row;
    }

    void Read(int y, float* buffer) const
    {
        // Mirroring the row number first turns a row above or below the image into one that the
        // image has.
        const void* const row =
            getRow_(SourceIndex(rect_.GetTop() + y, {inside_.GetTop(), inside_.GetBottom()}, kMode));
        float* const first = buffer + (inside_.GetLeft() - rect_.GetLeft());
        SwitchOnToolsType(type_, [&]<class T>() {
            // The row starts at the image's first pixel, so the samples left of the rectangle are
            // skipped here.
            const T* const from = static_cast<const T*>(row) + firstSample_;
            if constexpr (std::is_same_v<T, float>)
                std::copy_n(from, inside_.GetWidth(), first);
            else
                tools_.Normalize(from, first, inside_.GetWidth(), 1, 0, 0);
        });
        // Has to come last, because it copies pixels that the conversion above has just put into
        // the buffer.
        for (const auto [place, source] : mirroredColumns_)
            buffer[place] = buffer[source];
    }

    const ImageTools& tools_;
    const GetImageRow& getRow_;
    SampleType type_;
    Rect rect_;
    Rect inside_;
    int firstSample_;
    std::vector<MirroredColumn> mirroredColumns_;
    // Rows of the rectangle's full width, already converted and mirrored at the sides.
    std::vector<float> below_;
};

// The reading code steps one sample per pixel, which interlaced channels would not fit, and it has
// no conversion for an unknown type.
bool HasGrayPixels(const VYKImage& image)
{
    return HasPixels(&image) && !IsInterlaced(image) && GetToolsType(image) != kSampleTypeUnknown;
}

/// Whether the filter can sum up all that it reads of the image.
bool AreWithinLimit(const VYKImage& image, const Rect& roi, int radius, float epsilon)
{
    // A 16-bit sample of -32768 divided by 32767 goes just past -1, so the limit has to reach this
    // value and not merely 1. As the limit is 256 * epsilon for a small epsilon, integer images
    // need an epsilon slightly above 1 / 256.
    constexpr float kLargestInteger = 32768.0f / 32767;
    if (GetToolsType(image) != kSampleType32f) return GuidedRows::GetLimit(epsilon) >= kLargestInteger;
    // Float samples have no fixed range, so the rows around the rectangle are scanned as far as
    // the image has them.
    const Rect read = AddFilterMargin(roi, radius, image.GetValidRect());
    const SourcePlane plane = GetPlane(image);
    for (int y = read.GetTop(); y <= read.GetBottom(); ++y)
        if (!GuidedRows::AreWithinLimit(plane.GetPixel<float>(read.GetX(), y), read.GetWidth(), epsilon))
            return false;
    return true;
}

/// Whether the rectangle can be written while the other image is still read.
bool TakesRows(const VYKImage& output, const Rect& roi, const VYKImage& read)
{
    // Relies on the order of the Placement values: those up to Exchanged count as fit for writing
    // while reading.
    return HasGrayPixels(output) && output.GetValidRect().Includes(roi) &&
           GetPlacement(output, read) <= Placement::Exchanged;
}

/// Calls use(rows, rows of the guide, margin around the rectangle), unless sums of whole rows would not do.
template <class Use>
bool WithRows(const VYKBuffer& input, const GetImageRow& getInputRow, const VYKImage& guide,
              bool isSelfGuided, const Rect& roi, int radius, float epsilon, const Use& use)
{
    // In 64 bits, so that three times the length can be compared without overflow; 715827882 is
    // the longest side that passes. The scan of the guide stands last, after the cheap checks.
    const std::int64_t longest = std::max(input.GetWidth(), input.GetHeight());
    if (roi.IsEmpty() || GetFilterMargin(radius) > longest || 3 * longest > std::numeric_limits<int>::max() ||
        !AreWithinLimit(guide, roi, radius, epsilon))
        return false;
    // A mean of coefficients reaches one radius away, and each coefficient needs samples one
    // radius further. With radius 3, row 6 averages the coefficients of rows 3 to 9, which need
    // the samples of rows 0 to 12.
    const int margin = 2 * radius;
    const Rect read = roi.GetInflatedRect(margin);
    const ImageTools& tools = *GetImageToolsInstance();
    // Has to stay a named variable, because guideRows keeps a reference to it.
    const GetImageRow getGuideRow = GetRowsOf(guide);
    MirroredRows inputRows(input, getInputRow, read, tools), guideRows(guide, getGuideRow, read, tools);
    // std::ref makes the readers use the two objects above instead of copies with their stored
    // rows. The callback must therefore not keep the rows after this function returns. An empty
    // guide reader tells GuidedRows that the input guides itself.
    const GuidedRows rows{read.GetWidth(),
                          read.GetHeight(),
                          radius,
                          epsilon,
                          std::ref(inputRows),
                          isSelfGuided ? GuidedRows::Read() : GuidedRows::Read(std::ref(guideRows))};
    use(rows, guideRows, margin);
    return true;
}

/// The same for an input with memory.
template <class Use>
bool WithRows(const VYKImage& input, const VYKImage& guide, const Rect& roi, int radius, float epsilon,
              const Use& use)
{
    const bool isSelfGuided = ShareSameBuffers(input, guide);
    // A guide that shares the input's buffers is checked by the other overload, so the same
    // samples are not scanned twice.
    return (isSelfGuided || AreWithinLimit(input, roi, radius, epsilon)) &&
           WithRows(input, GetRowsOf(input), guide, isSelfGuided, roi, radius, epsilon, use);
}

/// Filters rows into the rectangle of the output.
auto FilterInto(VYKImage& output, const Rect& roi)
{
    // The output is held by reference and has to outlive the callback. The type is that of the
    // output, so it may differ from the input's.
    return [&output, roi](const GuidedRows& rows, MirroredRows& guideRows, int margin) {
        const ImageTools& tools = *GetImageToolsInstance();
        const TargetPlane target = GetPlane(output);
        const SampleType type = GetToolsType(output);
        rows.Filter(margin, margin + roi.GetHeight(), std::ref(guideRows), [&](int y, const float* row) {
            SwitchOnToolsType(type, [&]<class T>() {
                // With radius 3 and a rectangle that starts at row 10, y 6 goes to row 10, and the
                // six floats of the left margin are skipped.
                T* const to = target.GetPixel<T>(roi.GetX(), roi.GetY() + y - margin);
                if constexpr (std::is_same_v<T, float>)
                    std::copy_n(row + margin, roi.GetWidth(), to);
                else
                    tools.NormalizeInverse(row + margin, to, roi.GetWidth(), 1, 0, 0);
            });
        });
    };
}

}  // namespace

bool GuidedFilterByRows(const VYKImage& input, const VYKImage& guide, const Rect& roi, int radius,
                        float epsilon, VYKImage& output)
{
    // When this returns false nothing has been written, because the callback runs only after all
    // checks have passed.
    return HasGrayPixels(input) && HasGrayPixels(guide) && TakesRows(output, roi, input) &&
           TakesRows(output, roi, guide) &&
           WithRows(input, guide, roi, radius, epsilon, FilterInto(output, roi));
}

bool AverageCoefficientsByRows(const VYKImage& input, const VYKImage& guide, const Rect& roi, int radius,
                               float epsilon, VYKImage& meanA, VYKImage& meanB)
{
    // Both outputs are checked against both sources, because their rows are written while later
    // rows of the sources are still to be read.
    if (!HasGrayPixels(input) || !HasGrayPixels(guide) || !TakesRows(meanA, roi, input) ||
        !TakesRows(meanA, roi, guide) || !TakesRows(meanB, roi, input) || !TakesRows(meanB, roi, guide) ||
        !TakesRows(meanB, roi, meanA))
        return false;
    return WithRows(
        input, guide, roi, radius, epsilon, [&](const GuidedRows& rows, MirroredRows&, int margin) {
            const TargetPlane targetA = GetPlane(meanA), targetB = GetPlane(meanB);
            rows.AverageCoefficients(
                margin, margin + roi.GetHeight(), [&](int y, const float* a, const float* b) {
                    const int target = roi.GetY() + y - margin;
                    std::copy_n(a + margin, roi.GetWidth(), targetA.GetPixel<float>(roi.GetX(), target));
                    std::copy_n(b + margin, roi.GetWidth(), targetB.GetPixel<float>(roi.GetX(), target));
                });
        });
}

bool GuidedFilterByRows(const VYKBuffer& input, const GetImageRow& getInputRow, const VYKImage& guide,
                        const Rect& roi, int radius, float epsilon, VYKImage& output)
{
    // This input has no memory that could be compared with the guide's, so it is never treated as
    // guiding itself.
    return HasGrayPixels(guide) && TakesRows(output, roi, guide) &&
           WithRows(input, getInputRow, guide, false, roi, radius, epsilon, FilterInto(output, roi));
}

}  // namespace Vyk
