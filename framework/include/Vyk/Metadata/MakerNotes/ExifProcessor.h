#pragma once

#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include <cstdint>
#include <optional>

enum BodyType : std::int32_t;
enum ColorRenderingType : std::int32_t;
enum class VYKColorManagementProfileID : std::int32_t;

namespace Vyk
{
class XmpMeta;
}

/// Turns what a decoded maker note says into the private tags that are the same for all brands.
class VYK_API VYKExifProcessor
{
public:
    virtual ~VYKExifProcessor() = default;

    // Empty when the maker note does not tell.
    virtual std::optional<VYKColorManagementProfileID> GetColorspace() const = 0;
    virtual std::optional<ColorRenderingType> GetNativeCameraRendering() const = 0;

    /// Writes the private tags. A step that fails does not keep the others from their work.
    virtual bool ProcessTags() = 0;

    /// Fills the private tags that any camera gets from standard EXIF and XMP, where its maker note left them
    /// unset.
    static bool CreateCommonPrivateTags(BodyType body, const Vyk::XmpMeta& xmp, VYKExif& exif);
    static bool SetDistanceTags(VYKExif& exif, unsigned int centimetres);

    // In metres.
    static bool SetFocusingDistanceTag(VYKExif& exif, const Vyk::Rational_T<unsigned int>& distance);
    static bool SetSubjectDistanceTag(VYKExif& exif, const Vyk::Rational_T<unsigned int>& distance);
};
