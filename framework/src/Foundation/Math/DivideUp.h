#pragma once

namespace Vyk
{

/// The quotient by a positive divisor, rounded up.
constexpr auto DivideUp(auto number, auto divisor)
{
    return number / divisor + (number % divisor > 0 ? 1 : 0);
}

}  // namespace Vyk
