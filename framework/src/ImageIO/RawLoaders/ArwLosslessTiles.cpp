/*
 * Decodes ARW mosaics that are stored as lossless JPEG. DecodeLosslessJpeg lets the DNG library
 * find and decode the main image into a temporary one, whose samples are not yet in their final
 * places. CheckImageParamsBeforeConversion then makes sure that both images have the shape which
 * RearrangePixels relies on, and that function moves the samples to their rows and columns.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/RawLoaders/ArwLosslessTiles.h>

#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/Dng/DngHost.h"
#include "ImageIO/RawLoaders/RawRows.h"
#include "Metadata/DNG/DngFile.h"

#include <algorithm>

namespace
{

constexpr int kBandWidth = 512;

}  // namespace

bool CheckImageParamsBeforeConversion(const VYKImage& stored, const VYKImage& image)
{
    if (stored.GetSize() != image.GetSize())
        return Vyk::FailFmt(
            "{}: the dimensions of the input ({}x{}) and the output ({}x{}) images are different.", __func__,
            stored.GetWidth(), stored.GetHeight(), image.GetWidth(), image.GetHeight());
    // RearrangePixels moves half bands of 256 columns and finds the right half through the left
    // one. Columns beyond the last whole half band would stay unwritten.
    if (image.GetWidth() % kBandWidth != 0)
        return Vyk::FailFmt("{}: the image width must be a multiple of 512.", __func__);
    // Rows are read in pairs, so an odd last row would need a source row below the end of the
    // image.
    if (image.GetHeight() % 2 != 0) return Vyk::FailFmt("{}: an even image height is expected.", __func__);
    if (image.GetChannelBitCount() != 16) return Vyk::FailFmt("{}: pixel sizes must be 2 bytes", __func__);
    return (stored.GetNbColors() == 1 && image.GetNbColors() == 1) ||
           Vyk::FailFmt("{}: 1 plane is expected in both images.", __func__);
}

bool DecodeLosslessJpeg(VYKImage& image, VYKStream& stream)
{
    // The DNG library reports errors by throwing. Both handlers end in the return of false, so no
    // exception leaves this function.
    try
    {
        dng_vyk_stream dngStream(stream);
        const dng_info info(dngStream);
        const auto ifd = std::ranges::find_if(info.fIFD, [](const dng_ifd& other) {
            return other.fUsesNewSubFileType && other.fNewSubFileType == sfMainImage &&
                   other.fCompression == ccJPEG;
        });
        if (ifd == info.fIFD.end())
            return Vyk::FailFmt("{}: failed to find the IFD with the pixel data.", __func__);
        dng_vyk_host host;
        VYKImageLocal stored;
        if (!ReadStage1ImageFromSpecifiedIfd(host, dngStream, *ifd, stored))
            return Vyk::FailFmt("{}: failed to obtain the decoded image.", __func__);
        if (!CheckImageParamsBeforeConversion(stored, image))
            return Vyk::FailFmt("{}: image parameter validation failed", __func__);
        // The row size is in bytes, while the step is counted in samples of two bytes.
        return RearrangePixels(static_cast<const std::int16_t*>(stored.GetChannelBufferAddress(0)),
                               static_cast<std::uint32_t>(stored.GetRowByteSize()) / 2, image) ||
               Vyk::FailFmt("{}: rearranging pixels failed.", __func__);
    }
    catch (const dng_exception& error)
    {
        Vyk::LogErrorFmt("{}: exception caught (error {:#08x})", __func__, int{error.ErrorCode()});
    }
    catch (...)
    {
        Vyk::FailFmt("{}: Exception caught", __func__);
    }
    return false;
}

bool RearrangePixels(const std::int16_t* source, std::uint32_t sourceRowStep, VYKImage& image)
{
    if (!source || !Vyk::IsRawImage(image)) return false;

    // In each band of columns, one row of a pair holds the left halves of both, the other the right halves:
    // two samples for the upper row, two for the lower one, and so on.
    constexpr std::size_t kHalfBand = kBandWidth / 2;
    for (int y = 0; y < image.GetHeight(); ++y)
    {
        const auto row = Vyk::GetRawRow(image, y);
        // Both rows of a pair read from the same two source rows, the lower one starting two
        // samples later: y = 5 begins in source row 4 at column 2.
        const std::int16_t* const pair = source + std::size_t{sourceRowStep} * (y - y % 2) + y % 2 * 2;
        for (std::size_t x = 0; x + kHalfBand <= row.size(); x += kHalfBand)
        {
            const bool isRightHalf = x % kBandWidth != 0;
            // A right half starts at the column of its band's left half, one source row down. For
            // x = 768 that is column 512 of the second row.
            const std::int16_t* samples = pair + (isRightHalf ? sourceRowStep + x - kHalfBand : x);
            // Takes two samples and skips the two of the other row, so 256 samples come from 512
            // columns. Row 0 gets source columns 0, 1, 4, 5 and row 1 gets 2, 3, 6, 7.
            for (std::size_t i = 0; i < kHalfBand; i += 2, samples += 4)
                std::copy_n(samples, 2, &row[x + i]);
        }
    }
    return true;
}
