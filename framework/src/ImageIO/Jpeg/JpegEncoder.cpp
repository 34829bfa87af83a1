/*
 * Compresses an image to JPEG through libjpeg, one strip of rows at a time, so that only a small
 * part of the output is held converted. Construction takes the pixels and opens the compressor on
 * the stream, Start sets the parameters and begins the file, and WritePixels sends the rows and
 * ends it. Callers write metadata through the compressor between these two calls. The turn is
 * worked out strip by strip: the area of the finished image is traced back to the stored pixels.
 */
#include "ImageIO/Jpeg/JpegEncoder.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Geometry/ImageRotation.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>
#include <Vyk/PixelProcessing/Operations/Rotation.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <array>
#include <functional>

using namespace Vyk;
using ExifIO_LibJpeg::RunGuarded;

namespace
{

// Sixteen rows are one full row of JPEG blocks when colours are halved in both directions, 2 x 8.
constexpr int kStripHeight = 16;

/// The pixels that libjpeg takes for an image; unknown for images that JPEG files do not hold.
SampleLayout GetEncodedLayout(const PixelData& pixels)
{
    if (pixels.NumBitsPerSample() > 16) return kSampleLayoutUnknown;
    // Asking for the planar form lets one case cover the interlaced layout as well. Alpha has no
    // place in the result, so RGBA and BGRA both end as RGB.
    switch (GetPlanarSampleLayout(pixels.SampleLayout()))
    {
        case kSampleLayoutY:
        case kSampleLayoutYA_Planar: return kSampleLayoutY;
        case kSampleLayoutRGB_Planar:
        case kSampleLayoutRGBA_Planar:
        case kSampleLayoutBGRA_Planar: return kSampleLayoutRGB_Interlaced;
        case kSampleLayoutCMYK_Planar: return kSampleLayoutCMYK_Interlaced;
        default: return kSampleLayoutUnknown;
    }
}

J_COLOR_SPACE GetColorSpace(SampleLayout encodedLayout)
{
    if (encodedLayout == kSampleLayoutY) return JCS_GRAYSCALE;
    return encodedLayout == kSampleLayoutRGB_Interlaced ? JCS_RGB : JCS_CMYK;
}

/// Turns a part of an image into the strip that it becomes.
bool TurnInto(const PixelData& part, OrientationType turn, PixelData& strip)
{
    // The turn is done on planar bytes, and only the last conversion interlaces the channels for
    // libjpeg.
    const SampleLayout planar = GetPlanarSampleLayout(strip.SampleLayout());
    PixelData bytes(kSampleType8u, planar, part.Size(), "");
    PixelData turned(kSampleType8u, planar, strip.Size(), "");
    return ConvertPixelData(part, bytes) && Rotate(bytes, turned, turn) && ConvertPixelData(turned, strip);
}

}  // namespace

// Members are initialised in the order of their declaration: size_ needs pixels_, and Open needs a
// compressor_ that is already zeroed. A quarter turn of 4000 x 3000 pixels gives a size_ of 3000 x
// 4000.
JpegEncoder::JpegEncoder(const VYKImage& image, OrientationType turn, VYKStream& stream)
    : pixels_(image.GetPixelData()),
      turn_(turn),
      size_(IsQuarterTurn(turn) ? pixels_->Size().Rotated() : pixels_->Size()),
      isOpen_(ExifIO_LibJpeg::Open(compressor_, stream))
{
}

JpegEncoder::~JpegEncoder()
{
    if (isOpen_) ExifIO_LibJpeg::Close(compressor_);
}

bool JpegEncoder::Start(unsigned int quality, JpegColorResolution colorResolution)
{
    layout_ = GetEncodedLayout(*pixels_);
    if (layout_ == kSampleLayoutUnknown) return FailFmt("[JpegSave] Undefined pixel format");
    // The order matters: jpeg_set_defaults derives its choices from in_color_space and would
    // overwrite a quality or sampling set earlier, while jpeg_start_compress fixes the parameters.
    return isOpen_ && RunGuarded(compressor_, [&] {
               compressor_.image_width = static_cast<JDIMENSION>(size_.GetWidth());
               compressor_.image_height = static_cast<JDIMENSION>(size_.GetHeight());
               compressor_.input_components = GetNumChannelsOfSampleLayout(layout_);
               compressor_.in_color_space = GetColorSpace(layout_);
               jpeg_set_defaults(&compressor_);
               jpeg_set_quality(&compressor_, static_cast<int>(quality), TRUE);
               compressor_.write_JFIF_header = FALSE;  // the metadata has its own
               // The default for colour is 2 x 2 for the first component against 1 x 1 for the
               // others. Making it 1 x 1 too keeps the colours in full resolution.
               if (colorResolution == JpegColorResolution::Full)
                   compressor_.comp_info[0].h_samp_factor = compressor_.comp_info[0].v_samp_factor = 1;
               jpeg_start_compress(&compressor_, TRUE);
           });
}

bool JpegEncoder::FillStrip(int top, PixelData& strip) const
{
    Rect part(0, top, strip.Width(), strip.Height());
    if (turn_ == OrientationType::Turns0) return ConvertPixelData(*pixels_->GetSubBuffer(part), strip);
    // The rectangle lies in the turned image, so the inverse rotation finds its source. With a
    // quarter turn, a strip of 3000 x 16 comes from a part 16 wide and 3000 high.
    part = RotateRect(part, GetInvertedRotation(ExtractRotationTypeFromOrientationType(turn_)), size_);
    return TurnInto(*pixels_->GetSubBuffer(part), turn_, strip);
}

bool JpegEncoder::WritePixels()
{
    PixelData buffer(kSampleType8u, layout_, size_.GetWidth(), kStripHeight, "");
    for (int y = 0; y < size_.GetHeight(); y += kStripHeight)
    {
        // The last strip may be shorter: 1000 rows give 62 strips of 16 and one of 8.
        const int height = std::min(kStripHeight, size_.GetHeight() - y);
        const auto strip = buffer.GetSubBuffer(Rect(0, 0, size_.GetWidth(), height));
        if (!strip || !FillStrip(y, *strip)) return false;
        std::array<JSAMPROW, kStripHeight> rows;
        for (int i = 0; i < height; ++i)
        {
            const std::span<JSAMPLE> row = RowOf<JSAMPLE>(*strip, 0, i);
            // Adobe's programs store where there is no ink, and the other ones expect it.
            if (layout_ == kSampleLayoutCMYK_Interlaced)
                std::ranges::transform(row, row.begin(), std::bit_not<JSAMPLE>());
            rows[i] = row.data();
        }
        if (!RunGuarded(compressor_, [&] { jpeg_write_scanlines(&compressor_, rows.data(), height); }))
            return false;
    }
    // libjpeg accepts the end only after all image_height rows were written, which the loop
    // ensures by leaving early on a failure.
    return RunGuarded(compressor_, [this] { jpeg_finish_compress(&compressor_); });
}
