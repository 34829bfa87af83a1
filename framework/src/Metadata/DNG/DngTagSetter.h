#pragma once

#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace Vyk
{

/// Fills a directory of a file that is going to be written, with exactly the types that are asked for. Empty
/// values make no tag.
class DngTagSetter
{
public:
    DngTagSetter(VYKExif& exif, const VYKPropertyID& directory) : exif_(exif), directory_(directory) {}

    template <class T>
    void Set(int tag, std::uint16_t type, const std::vector<T>& values) const
    {
        SetBytes(tag, type, std::as_bytes(std::span(values)));
    }
    void SetText(int tag, const std::string& text) const;
    void SetShorts(int tag, const std::vector<std::uint16_t>& numbers) const;
    void SetLongs(int tag, const std::vector<std::uint32_t>& numbers) const;
    void SetRationals(int tag, const std::vector<Rational_T<unsigned int>>& numbers) const;

    /// As rationals of the type, which may be signed, rounded to this denominator.
    void SetReals(int tag, std::uint16_t type, const std::vector<double>& numbers,
                  std::int32_t denominator = 1000000) const;

private:
    void SetBytes(int tag, std::uint16_t type, std::span<const std::byte> bytes) const;

    VYKExif& exif_;
    VYKPropertyID directory_;
};

}  // namespace Vyk
