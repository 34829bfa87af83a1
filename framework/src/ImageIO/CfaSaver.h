#pragma once

#include <Vyk/ImageIO/ImageSaver.h>

enum class ConvertTo16s : std::int32_t;

/// Writes the mosaic of a sensor, whose layout the metadata must tell.
class VYKImageSaver_LibCFA : public VYKImageSaver
{
public:
    using VYKImageSaver::Save;
    bool Save(const VYKImage& image, VYKStream& stream, const unsigned int& flags) override;

    /// The last argument tells whether the samples were scaled to the 16s range when they were loaded.
    static bool SaveAsCFA(const VYKImage& image, VYKStream& stream, ConvertTo16s convertTo16s);
};
