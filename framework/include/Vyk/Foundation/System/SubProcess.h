#pragma once

#include <Vyk/Foundation/Export.h>

#include <iosfwd>

namespace Vyk
{

/// Runs a program and appends what it prints, errors included. True when it ends in time with exit code 0.
/// The argument text is split at blanks outside double quotes; no shell reads it. A limit below 1 means none.
/// A process that ignores SIGCHLD gets no exit codes, so there the answer is false.
VYK_API bool RunSubProcess(const char* path, const char* arguments, int limitMilliseconds,
                           std::ostringstream& output);

}  // namespace Vyk
