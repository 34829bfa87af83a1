#pragma once

/// The noise of a colour at one ISO speed. A raw value g has the variance prnu g^2 + slope g + darkNoise.
struct NoiseData
{
    float prnu = 0;
    float slope = 0;
    float darkNoise = 0;
};
