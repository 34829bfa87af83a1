/*
 * Names the uses of a colour matrix and declares the lookup by body, light and use.
 */
#pragma once

#include <Vyk/Foundation/Math/Matrix33.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Cameras/Bodies/PresetLights.h"

#include <optional>

enum class MatrixUse
{
    BeforeToneCurve,
    AfterToneCurve,
    Fidelity,
};

/// None for most bodies.
std::optional<Matrix33<float>> FindMeasuredMatrix(BodyType body, Light light, MatrixUse use);
