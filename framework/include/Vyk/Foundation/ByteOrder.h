#pragma once

#include <Vyk/Foundation/Export.h>

enum class ByteOrder : int
{
    BigEndian = 0,
    LittleEndian = 1,
};

VYK_API bool IsMachineByteOrder(ByteOrder order);
VYK_API ByteOrder ToByteOrder(bool littleEndian);
