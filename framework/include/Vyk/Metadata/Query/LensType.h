#pragma once

#include <cstdint>

namespace Vyk
{

/// The cameras of a phone.
enum class LensType : std::int32_t
{
    Back = 0,
    Front = 1,
    Telephoto = 2,
    UltraWide = 3,
};

}  // namespace Vyk
