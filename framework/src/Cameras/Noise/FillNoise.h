#pragma once

#include "Cameras/Noise/BodyNoise.h"
#include "Cameras/Noise/RawNoiseTable.h"

#include <optional>

/// A row for every speed: what was measured, and estimates that meet the rules. None when the rules
/// contradict each other or the measurements.
std::optional<RawNoiseTable::mapped_type> FillNoise(const BodyNoise& noise);
