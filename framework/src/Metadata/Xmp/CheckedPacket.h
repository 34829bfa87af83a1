#pragma once

#include <string>
#include <string_view>

inline namespace VykXmp
{

/// The text of a packet as it may be given to the toolkit. The toolkit recurses, takes quadratic time and
/// cannot be stopped, so the XML parser that it uses reads the same text first, and writes what the toolkit
/// understands. Needs no lock.
class CheckedPacket
{
public:
    /// What the toolkit itself has written is not limited.
    enum class Origin
    {
        Outside,
        Toolkit,
    };

    explicit CheckedPacket(std::string_view packet, Origin origin = Origin::Outside);

    /// Why the text must not be parsed, as the id of an XMP_Error; 0 when it may.
    int GetError() const { return error_; }
    const std::string& GetText() const { return text_; }

private:
    std::string text_;
    int error_ = 0;
};

}  // namespace VykXmp
