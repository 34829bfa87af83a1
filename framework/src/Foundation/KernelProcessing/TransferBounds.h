/*
 * Describes a copy as rows spaced by separate pitches in the buffer and in host memory. FitInto
 * tests the buffer side alone, and ForEachRun adds and multiplies unchecked, so it relies on rows
 * that have passed that test.
 */
#pragma once

#include <Vyk/Foundation/KernelProcessing/BufferRows.h>

namespace Vyk::Foundation::KernelProcessing
{

inline bool IsEmpty(const BufferRows& rows) { return rows.length == 0 || rows.count == 0; }

inline bool FitInto(const BufferRows& rows, std::uint64_t bufferSize)
{
    std::uint64_t end = 0;
    // Testing for emptiness first keeps count - 1 from wrapping. Three rows of 10 bytes with pitch
    // 16 and offset 4 end at 2 * 16 + 4 + 10 = 46.
    return IsEmpty(rows) || (!__builtin_mul_overflow(rows.count - 1, rows.bufferPitch, &end) &&
                             !__builtin_add_overflow(end, rows.offset, &end) &&
                             !__builtin_add_overflow(end, rows.length, &end) && end <= bufferSize);
}

inline bool AreContiguous(const BufferRows& rows)
{
    return rows.count == 1 || (rows.bufferPitch == rows.length && rows.hostPitch == rows.length);
}

/// Calls copy(offset in the buffer, offset in the host's memory, size) for each run of bytes, until it fails.
template <class Copy>
bool ForEachRun(const BufferRows& rows, Copy copy)
{
    if (IsEmpty(rows)) return true;
    if (AreContiguous(rows)) return copy(rows.offset, 0, rows.length * rows.count);
    for (std::uint64_t row = 0; row < rows.count; ++row)
        if (!copy(rows.offset + row * rows.bufferPitch, row * rows.hostPitch, rows.length)) return false;
    return true;
}

}  // namespace Vyk::Foundation::KernelProcessing
