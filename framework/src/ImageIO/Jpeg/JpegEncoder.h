#pragma once

#include <Vyk/Foundation/Geometry/Orientation.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include "Metadata/Jpeg/LibJpeg.h"

#include <memory>

class VYKImage;

namespace Vyk
{
class PixelData;
}

enum class JpegColorResolution
{
    Full,
    Half,
};

/// Writes an image as one JPEG. Image and stream must outlive it.
class JpegEncoder
{
public:
    /// The turn is applied to the pixels as they are written.
    JpegEncoder(const VYKImage& image, Vyk::OrientationType turn, VYKStream& stream);
    JpegEncoder(const JpegEncoder&) = delete;
    JpegEncoder& operator=(const JpegEncoder&) = delete;
    ~JpegEncoder();

    /// Logs a format that JPEG files do not have. Afterwards the compressor takes segments with metadata.
    bool Start(unsigned int quality, JpegColorResolution colorResolution);
    jpeg_compress_struct& GetCompressor() { return compressor_; }

    bool WritePixels();

private:
    bool FillStrip(int top, Vyk::PixelData& strip) const;

    std::unique_ptr<const Vyk::PixelData> pixels_;
    Vyk::OrientationType turn_;
    Vyk::Size size_;
    Vyk::SampleLayout layout_ = Vyk::kSampleLayoutUnknown;  ///< of the pixels that libjpeg gets
    jpeg_compress_struct compressor_{};
    bool isOpen_;
};
