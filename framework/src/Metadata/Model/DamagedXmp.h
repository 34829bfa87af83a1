#pragma once

class VYKExif;

// A packet that cannot be parsed is read as an empty one, which must not take its place unasked: other
// programs still find the keywords in it.

namespace Vyk::Metadata
{

class Metadata;

bool HasDamagedXmp(const VYKExif& exif);

/// False when it was given other XMP instead.
bool HasDamagedXmp(const Metadata& metadata);

}  // namespace Vyk::Metadata
