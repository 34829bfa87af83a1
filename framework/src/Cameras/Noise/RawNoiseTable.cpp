#include "Cameras/Noise/RawNoiseTable.h"

#include "Cameras/Noise/FillNoise.h"

#include <algorithm>

RawNoiseTable BuildRawNoiseTableForBody(BodyType body)
{
    RawNoiseTable table;
    for (const std::span<const BodyNoise> list : {GetMeasuredNoise(), GetEstimatedNoise()})
        for (const BodyNoise& noise : list)
        {
            if (std::ranges::count(noise.bodies, body) == 0) continue;
            if (auto lists = FillNoise(noise)) table[noise.mode] = std::move(*lists);
        }
    return table;
}
