#pragma once

#include <Vyk/Foundation/Export.h>

#include <algorithm>
#include <array>
#include <compare>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <utility>
#include <vector>

/// Path of a property: a root of the property tree, then the tag numbers down to the tag.
/// Its text form has a letter for the well-known directories: "0:272", "E:33437", "M:1", "D:24", "P:1:7".
class VYK_API VYKPropertyID
{
public:
    constexpr VYKPropertyID() = default;

    /// The path as it stands: VYKPropertyID{9} is the root of the private tags.
    constexpr VYKPropertyID(std::initializer_list<int> path) { Append({path.begin(), path.size()}); }
    constexpr explicit VYKPropertyID(std::span<const int> path) { Append(path); }
    constexpr VYKPropertyID(const VYKPropertyID& parent, int tag) : VYKPropertyID(parent) { Add(tag); }

    /// With round brackets, the usual place of a tag number: VYKPropertyID(33437) is {0, 34665, 33437}.
    explicit VYKPropertyID(int tag);

    /// Of a text that is no path, what was read before the fault.
    explicit VYKPropertyID(const std::string& text) { FromString(text); }

    constexpr std::uint64_t GetDepth() const { return GetPath().size(); }
    constexpr int operator[](std::uint64_t index) const { return GetPath()[index]; }

    /// Valid until the identifier changes.
    constexpr std::span<const int> GetPath() const
    {
        return longPath_.empty() ? std::span(shortPath_.data(), shortDepth_)
                                 : std::span<const int>(longPath_);
    }
    constexpr void SetPath(std::span<const int> path) { *this = VYKPropertyID(path); }

    constexpr void Add(int tag) { Append({&tag, 1}); }
    constexpr void Add(const VYKPropertyID& path) { Append(path.GetPath()); }

    /// Empty for a root.
    constexpr VYKPropertyID GetParent() const
    {
        return VYKPropertyID(GetPath().first(std::max<std::uint64_t>(GetDepth(), 1) - 1));
    }

    /// The last number; 0 for the empty path.
    constexpr int GetTag() const { return GetDepth() == 0 ? 0 : GetPath().back(); }

    std::string ToString() const;
    bool FromString(const std::string& text);

    /// Whether this path lies below the parent, at any depth unless directOnly is set.
    constexpr bool isChildOf(const VYKPropertyID& parent, bool directOnly = false) const
    {
        const std::span<const int> path = GetPath();
        const std::span<const int> start = parent.GetPath();
        return path.size() > start.size() && (!directOnly || path.size() == start.size() + 1) &&
               std::ranges::equal(path.first(start.size()), start);
    }

    /// Whether this is a root, or the directory of the EXIF, maker-note, interoperability or GPS tags.
    bool isDirRoot() const;

    /// Whether the tag number fits a TIFF entry. Not for the empty path.
    constexpr bool isRegularTiffTag() const { return static_cast<std::uint32_t>(GetTag()) < 0x10000; }

    friend constexpr bool operator==(const VYKPropertyID& left, const VYKPropertyID& right)
    {
        return std::ranges::equal(left.GetPath(), right.GetPath());
    }
    friend constexpr std::strong_ordering operator<=>(const VYKPropertyID& left, const VYKPropertyID& right)
    {
        const std::span<const int> a = left.GetPath();
        const std::span<const int> b = right.GetPath();
        return std::lexicographical_compare_three_way(a.begin(), a.end(), b.begin(), b.end());
    }
    friend constexpr VYKPropertyID operator+(VYKPropertyID left, const VYKPropertyID& right)
    {
        left.Add(right);
        return left;
    }
    friend constexpr VYKPropertyID operator+(VYKPropertyID left, int tag)
    {
        left.Add(tag);
        return left;
    }

private:
    constexpr void Append(std::span<const int> path);

    // Nearly all paths fit the array; only a longer one is allocated, and it then stands in longPath_ alone.
    std::uint32_t shortDepth_ = 0;
    std::array<int, 7> shortPath_{};
    std::vector<int> longPath_;
};

constexpr void VYKPropertyID::Append(std::span<const int> path)
{
    if (longPath_.empty() && shortDepth_ + path.size() <= shortPath_.size())
    {
        std::ranges::copy(path, shortPath_.begin() + shortDepth_);
        shortDepth_ += static_cast<std::uint32_t>(path.size());
        return;
    }
    const std::vector<int> added(path.begin(), path.end());  // it may be a part of this path
    if (longPath_.empty()) longPath_.assign(shortPath_.begin(), shortPath_.begin() + shortDepth_);
    longPath_.insert(longPath_.end(), added.begin(), added.end());
    shortDepth_ = 0;
}

/// Decimals to which a float value of the tag is rounded; -1 when it is not.
VYK_API int GetNumberOfDigitsToRoundTagFloatValue(const VYKPropertyID& id);

namespace Vyk
{

// The directories that have a name.
inline constexpr VYKPropertyID kMainDirectory{0};
inline constexpr VYKPropertyID kThumbnailDirectory{1};
inline constexpr VYKPropertyID kExifDirectory{0, 34665};
inline constexpr VYKPropertyID kMakerNoteDirectory{0, 34665, 37500};
inline constexpr VYKPropertyID kInteroperabilityDirectory{0, 34665, 40965};
inline constexpr VYKPropertyID kGpsDirectory{0, 34853};
inline constexpr VYKPropertyID kPrivateDirectory{9};  ///< generated by the framework
inline constexpr VYKPropertyID kParsedDirectory{15};  ///< recorded while loading

/// Whether the framework made the tag, so that it is no entry of a file.
constexpr bool IsFrameworkTag(const VYKPropertyID& path)
{
    return path.isChildOf(kPrivateDirectory) || path.isChildOf(kParsedDirectory);
}

}  // namespace Vyk
