/*
 * Builds lookup tables for tests and reads them back as vectors. T has to match the table's sample
 * type in both templates. MakeLut leaves the table uninitialised at first because its loop writes
 * each entry.
 */
#pragma once

#include <Vyk/Color/Luts/Lut.h>

#include <vector>

namespace VykTest
{

/// A table whose entry i is function(i).
template <class T, class Function>
Vyk::Lut MakeLut(Vyk::SampleType type, unsigned size, Function&& function)
{
    Vyk::Lut lut(type, size, Vyk::Lut::kLutInitNone);
    for (unsigned i = 0; i < size; ++i)
        lut.BufferAs<T>()[i] = static_cast<T>(function(static_cast<int>(i)));
    return lut;
}

inline Vyk::Lut Identity(Vyk::SampleType type, unsigned size)
{
    return {type, size, Vyk::Lut::kLutInitIdentity};
}

template <class T>
std::vector<T> Entries(const Vyk::Lut& lut)
{
    return {lut.BufferAs<T>(), lut.BufferAs<T>() + lut.Size()};
}

}  // namespace VykTest
