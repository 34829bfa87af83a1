#pragma once

#include <cstdint>
#include <span>

class VYKExif;
enum BodyType : std::int32_t;

/// Turns encrypted parts of a maker note into plain ones, and back.
void DecryptNikonData(std::span<std::uint8_t> data, std::uint32_t serialNumber, std::uint32_t shutterCount);

/// The same with the two numbers that the decoded maker note holds.
void DecryptNikonData(std::span<std::uint8_t> data, BodyType body, const VYKExif& exif);
