#pragma once

#include <Vyk/Correction/VykException.h>

/// Keeps the exception's making out of the code that runs for each pixel.
[[noreturn, gnu::cold, gnu::noinline]] inline void Fail(FunctionException::Status status)
{
    throw FunctionException(status);
}
