#pragma once

#include <cstdint>
#include <optional>
#include <vector>

namespace Vyk
{

class Value;

/// The bytes of a value in a TIFF type, in the machine's byte order. Empty when it does not convert, or when
/// it has not as many elements as expected; 0 stands for any number.
std::optional<std::vector<std::uint8_t>> SerializeTagValue(const Value& value, std::uint16_t type,
                                                           std::uint32_t expectedCount);

}  // namespace Vyk
