#pragma once

#include <Vyk/Foundation/Math/Matrix33.h>

#include "Color/Profiles/IccElement.h"

#include <vector>

namespace Vyk
{

/// Illuminant of the space that connects profiles.
inline constexpr Vector3<double> kIccD50{0xF6D6 / 65536.0, 1.0, 0xD32D / 65536.0};

/// Puts the tags of an RGB display profile together.
class IccWriter
{
public:
    /// The first byte is the major version.
    explicit IccWriter(std::uint32_t version) : version_(version) {}

    void AddTag(std::string_view signature, const IccElement& element);

    /// A tag with the element that was added last.
    void RepeatTag(std::string_view signature);
    void AddDescription(std::string_view signature, const std::string& text);

    /// Adds the copyright notice, with blanks that bring the profile to the size, and ends the profile.
    std::string Finish(std::string notice, std::uint32_t size);

private:
    struct Tag
    {
        std::string_view signature;
        std::uint32_t offset;
        std::uint32_t size;
    };

    bool IsVersion2() const { return version_ < 0x04000000; }
    std::uint32_t SizeWith(std::size_t tagCount) const;
    IccElement Header(std::uint32_t size) const;

    std::uint32_t version_;
    std::vector<Tag> tags_;
    IccElement elements_;
};

}  // namespace Vyk
