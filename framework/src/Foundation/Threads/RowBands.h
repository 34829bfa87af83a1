#pragma once

#include <functional>

namespace Vyk
{

/// Calls work(first row, end row) for so many bands, which together make all rows: on the execution threads,
/// or else on this one. True when each call returned true.
bool ProcessRowBands(int height, int bandCount, const std::function<bool(int, int)>& work);

/// How many bands of a call from this thread are worked on at once.
int CountBandThreads();

}  // namespace Vyk
