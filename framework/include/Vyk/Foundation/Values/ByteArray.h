#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Memory/CopyOnWrite.h>

#include <iosfwd>
#include <string>
#include <vector>

namespace Vyk
{

/// A block of bytes that never changes, so copies share it.
class VYK_API ByteArray
{
public:
    ByteArray() = default;
    /// Copies the bytes.
    ByteArray(const void* data, int size);

    int Count() const { return static_cast<int>(bytes_.Read().size()); }

    /// Null when there are none, like begin and end.
    const void* Bytes() const { return begin(); }
    const unsigned char* begin() const { return bytes_.Read().data(); }
    const unsigned char* end() const { return begin() + bytes_.Read().size(); }

    bool operator==(const ByteArray& other) const { return bytes_.Read() == other.bytes_.Read(); }
    bool operator!=(const ByteArray& other) const { return !(*this == other); }

    std::string StringRepr() const;

private:
    CopyOnWrite<std::vector<unsigned char>> bytes_;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const ByteArray& array);

}  // namespace Vyk
