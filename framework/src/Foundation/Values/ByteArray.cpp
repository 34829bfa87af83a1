#include <Vyk/Foundation/Values/ByteArray.h>

#include "Foundation/Log/FrameworkLog.h"

#include <limits>
#include <ostream>

namespace Vyk
{

ByteArray::ByteArray(const void* data, int size)
{
    if (size < 0)
    {
        LogErrorFmt("Invalid size '{}' given to ByteArray, whereas size must be positive and lower than {}",
                    size, std::numeric_limits<int>::max());
        return;
    }
    if (!data || size == 0) return;
    const auto* first = static_cast<const unsigned char*>(data);
    bytes_ = CopyOnWrite(std::vector<unsigned char>(first, first + size));
}

std::string ByteArray::StringRepr() const
{
    std::string text = "{ ";
    for (const unsigned char byte : *this)
        text += std::to_string(byte) + ", ";
    return text + '}';
}

std::ostream& operator<<(std::ostream& stream, const ByteArray& array)
{
    return stream << array.StringRepr();
}

}  // namespace Vyk
