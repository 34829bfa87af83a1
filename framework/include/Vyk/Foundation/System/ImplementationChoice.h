#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <iosfwd>

namespace Vyk
{

/// The implementations of pixel operations that a processor may run.
enum class ImplementationOption : std::int32_t
{
    Legacy = 0,
    PixSSE4 = 1,
    PixAVX2 = 2,
    PixNEON = 3,
    Copy = 4,
};

VYK_API std::ostream& operator<<(std::ostream& stream, ImplementationOption option);

/// The best for this processor when the toggle "PixelPrimitives" is on, else Legacy.
VYK_API ImplementationOption PreferredImplementation();
VYK_API ImplementationOption PreferredImplementation(bool usePixelPrimitives);

/// The best for this processor; throws when it has no vector instructions that we know.
VYK_API ImplementationOption PreferredImplementation_throws();

}  // namespace Vyk
