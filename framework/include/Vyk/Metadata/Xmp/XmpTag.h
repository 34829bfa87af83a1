#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstddef>
#include <functional>
#include <iosfwd>
#include <string>
#include <string_view>

namespace Vyk
{

/// The namespace of an XMP property. Only refers to its text, which outlives it.
class URI
{
public:
    template <std::size_t N>
    consteval URI(const char (&literal)[N]) : text_(literal, N - 1)
    {
    }

    /// For a namespace that is learned at run time.
    static URI FromUnownedString(const std::string& text) { return URI(std::string_view(text)); }
    /// Without it a C string would become a temporary, which is gone before the URI is used.
    static URI FromUnownedString(const char* text) { return URI(std::string_view(text)); }

    /// Ends with a zero byte after its last character.
    constexpr std::string_view Text() const { return text_; }
    const char* AsCString() const { return text_.data(); }
    std::string AsString() const { return std::string(text_); }

    bool operator==(const URI&) const = default;

private:
    explicit URI(std::string_view text) : text_(text) {}

    std::string_view text_;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const URI& uri);

/// The key of an XMP property: its namespace, and its name or path there.
struct XmpTag
{
    URI ns;
    std::string name;

    bool operator==(const XmpTag&) const = default;
};

/// Whether the name stands for a property at the top level of its namespace, and not for a path.
VYK_API bool IsValidXmpTagName(std::string_view name);

}  // namespace Vyk

template <>
struct VYK_API std::hash<Vyk::XmpTag>
{
    std::size_t operator()(const Vyk::XmpTag& tag) const noexcept;
};
