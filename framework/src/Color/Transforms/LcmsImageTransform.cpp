/*
 * Runs a finished transform over whole images. Transform checks that the formats are those of the
 * transform, DoTransform checks a pair of images, and both end in TransformPixelData. That one
 * copies the input if the overlap with the output requires it, decides what happens to alpha and
 * divides the rows into bands. ImageTransform::Run handles a band with row buffers of its own,
 * while the bands share the transform and the gray table, which they only read.
 */
#include <Vyk/Core/CStyle/VYKImage.h>

#include "Color/Transforms/LcmsFormat.h"
#include "Color/Transforms/LcmsRow.h"
#include "Color/Transforms/LcmsTransform.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Threads/RowBands.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Overlap.h"

#include <algorithm>

#include <lcms2.h>

namespace
{

constexpr const char* kDoTransform = "VYKColorManagementTransformLCMS::DoTransform";

/// Pixels that are worth a job of their own.
constexpr std::int64_t kPixelsPerJob = 1 << 17;

bool Refuse(const char* function, const char* reason) { return Vyk::FailFmt("{} - {}", function, reason); }

bool HaveSameSize(const Vyk::Size& input, const Vyk::Size& output)
{
    if (input.GetWidth() != output.GetWidth()) return Refuse(kDoTransform, "invalid input image width");
    return input.GetHeight() == output.GetHeight() || Refuse(kDoTransform, "invalid input image height");
}

/// Whether Little CMS would stay within the pixels.
bool HasPixelsOf(const Vyk::PixelData& image, Vyk::SampleType type, Vyk::SampleLayout layout)
{
    // The sample type counts only by its bits, so an image of 16 signed bits passes for one of 16
    // unsigned bits. LcmsRow converts by the type of the image itself.
    return image.NumBitsPerSample() == Vyk::GetNumBitsOfSampleType(type) &&
           image.NumBuffers() == Vyk::GetNumPlanesOfSampleLayout(layout) &&
           image.NumChannels() == Vyk::GetNumChannelsOfSampleLayout(layout);
}

/// Alpha is the last sample of a pixel.
template <class Sample>
void CopyAlpha(const std::byte* from, int fromChannels, std::byte* to, int toChannels, int count)
{
    // The offset of alpha within a pixel is 3 for RGBA and 1 for gray with alpha.
    const auto* source = reinterpret_cast<const Sample*>(from) + fromChannels - 1;
    auto* target = reinterpret_cast<Sample*>(to) + toChannels - 1;
    for (; count > 0; --count, source += fromChannels, target += toChannels)
        *target = *source;
}

// What all bands have in common. It holds references, so the images and the table must live until
// the last band is done.
struct ImageTransform
{
    cmsHTRANSFORM transform;
    const std::optional<GrayTable>& grayTable;
    const Vyk::PixelData& input;
    Vyk::PixelData& output;
    bool hasOutputAlpha;
    bool copiesAlpha;

    void Run(int firstRow, int endRow) const
    {
        // The bits of the input decide for both sides, because TransformPixelData lets alpha be
        // copied only between images of equal bits.
        const auto copyAlpha =
            input.NumBitsPerSample() == 8 ? &CopyAlpha<std::uint8_t> : &CopyAlpha<std::uint16_t>;

        // Both images may be the same memory: a pixel that grows would overwrite the next one.
        const bool grows = output.PixelStride() > input.PixelStride();
        LcmsRow inputRow(input, LcmsRow::NeedsCopy(input));
        // In place from gray to RGB of 8 bits, pixel 0 would write bytes 0 to 2 and replace the
        // levels of pixels 1 and 2 before they are read. Output with alpha needs the copy for its
        // opaque filling: neither Little CMS nor the table writes alpha, so it stays 0xFF unless
        // copyAlpha sets it.
        LcmsRow outputRow(output, LcmsRow::NeedsCopy(output) || hasOutputAlpha || grows);
        for (int y = firstRow; y < endRow; ++y)
        {
            const std::byte* from = inputRow.Read(input, y);
            std::byte* to = outputRow.Begin(output, y);
            if (grayTable)
                grayTable->LookUp(from, to, input.Width());
            else
                cmsDoTransform(transform, from, to, static_cast<cmsUInt32Number>(input.Width()));
            // The source still has its alpha here, even in place, because output with alpha is
            // written to the row copy first.
            if (copiesAlpha) copyAlpha(from, input.NumChannels(), to, output.NumChannels(), input.Width());
            outputRow.Write(output, y);
        }
    }
};

}  // namespace

bool VYKColorManagementTransformLCMS::HasFormats(Vyk::SampleType inputType, Vyk::SampleLayout inputLayout,
                                                 Vyk::SampleType outputType,
                                                 Vyk::SampleLayout outputLayout) const
{
    constexpr const char* name = "VYKColorManagementTransformLCMS::Transform";
    // Comparing the formats notices BGR in place of RGB, which HasPixelsOf cannot, as it only
    // counts bits, planes and channels.
    if (GetCMSImageType(inputType, inputLayout) != inputFormat_)
        return Refuse(name, "cannot transform input image with different pixel format");
    if (GetCMSImageType(outputType, outputLayout) != outputFormat_)
        return Refuse(name, "cannot transform output image with different pixel format");
    return true;
}

bool VYKColorManagementTransformLCMS::Transform(const Vyk::PixelData& input, Vyk::PixelData& output) const
{
    return IsReady() &&
           HasFormats(input.SampleType(), input.SampleLayout(), output.SampleType(), output.SampleLayout()) &&
           TransformPixelData(input, output);
}

bool VYKColorManagementTransformLCMS::Transform(const VYKImage& input, VYKImage& output) const
{
    return IsReady() &&
           HasFormats(input.GetSampleType(), input.GetSampleLayout(), output.GetSampleType(),
                      output.GetSampleLayout()) &&
           DoTransform(&input, &output);
}

bool VYKColorManagementTransformLCMS::DoTransform(const VYKImage* input, VYKImage* output) const
{
    if (!Vyk::HasPixels(input)) return Refuse(kDoTransform, "invalid input image");
    if (!Vyk::HasPixels(output)) return Refuse(kDoTransform, "invalid output image");
    if (!transform_) return Refuse(kDoTransform, "invalid internal transform");
    if (!HaveSameSize(input->GetSize(), output->GetSize())) return false;
    if (!Vyk::CoversInAnyLayout(output, input)) return Refuse(kDoTransform, "invalid output image");
    // The one area is made from the input and applied to both images, which relies on their having
    // the same size.
    const Vyk::WorkArea area(*input);
    return TransformPixelData(*area.GetPixels(*input), *area.GetPixels(*output));
}

bool VYKColorManagementTransformLCMS::TransformPixelData(const Vyk::PixelData& input,
                                                         Vyk::PixelData& output) const
{
    if (!HaveSameSize(input.Size(), output.Size())) return false;
    if (!HasPixelsOf(input, inputSampleType_, inputSampleLayout_))
        return Refuse(kDoTransform, "cannot transform input image with different pixel format");
    if (!HasPixelsOf(output, outputSampleType_, outputSampleLayout_))
        return Refuse(kDoTransform, "cannot transform output image with different pixel format");

    // With the same stride and the same memory for the planes they share, the images are
    // transformed in place. That needs no copy of the whole input, as Run takes care of each row.
    const int planeCount = std::min(input.NumBuffers(), output.NumBuffers());
    const bool hasSameRows = input.RowStride() == output.RowStride() &&
                             std::equal(input.Buffers(), input.Buffers() + planeCount, output.Buffers());
    // This relies on the order of the enumerators: each placement after Exchanged calls for a
    // copy. The method then calls itself with that copy, which no longer overlaps the output.
    if (!hasSameRows && Vyk::GetPlacement(output, input) > Vyk::Placement::Exchanged)
        return Vyk::WithCopy(input,
                             [&](const Vyk::PixelData& copy) { return TransformPixelData(copy, output); });

    // After soft proofing this is the format of the display, since Create has replaced that of the
    // output.
    const bool hasOutputAlpha = T_EXTRA(outputFormat_) != 0;
    const ImageTransform work{transform_, grayTable_,     input,
                              output,     hasOutputAlpha, hasOutputAlpha && T_EXTRA(inputFormat_) != 0};
    // Alpha is copied only between pixels of equal stride and bits, so interlaced gray with alpha
    // to RGBA is refused. An input without alpha never gets here with copiesAlpha set, and its
    // output becomes opaque.
    if (work.copiesAlpha && (input.PixelStride() != output.PixelStride() ||
                             input.NumBitsPerSample() != output.NumBitsPerSample()))
        return Vyk::FailFmt(
            "{}:: input and output do not have same sample size, got {}(in) and {}(out) - cannot copy alpha "
            "channel",
            kDoTransform, input.PixelStride(), output.PixelStride());

    // 4000 x 3000 pixels make 12000000 / 131072 = 91 jobs, and 300 x 300 pixels make 0. The height
    // is the upper limit, as a row is never divided: 1000000 x 4 pixels would make 30 jobs but get
    // 4. The product is taken in 64 bits so that large images do not overflow.
    const std::int64_t pixels = std::int64_t{input.Width()} * input.Height();
    const int jobCount = static_cast<int>(std::min<std::int64_t>(pixels / kPixelsPerJob, input.Height()));
    return Vyk::ProcessRowBands(input.Height(), jobCount, [&](int firstRow, int endRow) {
        work.Run(firstRow, endRow);
        return true;
    });
}
