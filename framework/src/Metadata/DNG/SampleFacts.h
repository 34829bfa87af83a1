#pragma once

#include <cstdint>
#include <optional>

class VYKExif;

namespace Vyk
{

/// The sample of a linear image that becomes white in a DNG file. None where only another program knows it.
std::optional<std::int16_t> FindWhiteForDng(const VYKExif& exif);

/// Takes over what it takes to develop the image, where the target lacks it. Nothing of it tells of people,
/// places or times.
bool KeepSampleFacts(const VYKExif& source, VYKExif& target);

}  // namespace Vyk
