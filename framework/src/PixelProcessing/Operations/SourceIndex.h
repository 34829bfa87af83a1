#pragma once

#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

namespace Vyk
{

/// The pixels between two borders, by their first and last index.
struct Inside
{
    int first;
    int last;

    bool Contains(int index) const { return index >= first && index <= last; }
};

/// Where a row or column takes its pixels from. A mode that does not move pixels counts as
/// replicateEdgesBorder.
int SourceIndex(int index, const Inside& inside, BordersManagementMode mode);

}  // namespace Vyk
