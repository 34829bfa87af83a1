/*
 * Converts a little-endian flag, and takes all but BigEndian as the machine's order.
 */
#include <Vyk/Foundation/Memory/ByteOrder.h>

bool IsMachineByteOrder(ByteOrder order) { return order != ByteOrder::BigEndian; }

ByteOrder ToByteOrder(bool littleEndian)
{
    return littleEndian ? ByteOrder::LittleEndian : ByteOrder::BigEndian;
}
