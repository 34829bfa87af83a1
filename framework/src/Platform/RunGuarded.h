#pragma once

#include <csetjmp>

namespace Vyk
{

/// Runs calls of a C library that reports errors by a jump to the recovery point: false after an error. The
/// jump runs no destructors, so the body must not hold objects that need one.
template <class Body>
bool RunGuarded(std::jmp_buf& recovery, Body&& body)
{
    if (setjmp(recovery) != 0) return false;
    body();
    return true;
}

}  // namespace Vyk
