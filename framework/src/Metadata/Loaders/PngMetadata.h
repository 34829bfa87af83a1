#pragma once

#include <Vyk/Foundation/Geometry/Size.h>

#include <array>
#include <cstdint>
#include <optional>
#include <string>

class VYKStream;

/// The metadata in the chunks of a PNG file. What is absent or damaged stays empty.
struct PngMetadata
{
    /// The stream stands at the signature. Empty when there is no PNG file.
    static std::optional<PngMetadata> Read(VYKStream& stream);

    Vyk::Size size;
    std::optional<std::array<std::uint32_t, 2>> pixelsPerMetre;
    std::string exif;  ///< a TIFF structure
    std::string xmp;
    std::string photoshopResources;
    std::string iptc;  ///< unless it lies among the resources
    std::string colorProfile;

    // Texts for people, in UTF-8.

    std::string title;
    std::string author;
    std::string description;
    std::string copyright;
    std::string comment;
};
