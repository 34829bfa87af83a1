#pragma once

#include <Vyk/Metadata/Query/BodyTypes.h>

// Some models are one camera as far as colours go. Both name the body whose figures serve for another one;
// for most bodies that is the body itself.

BodyType GetSourceOfGains(BodyType body);
BodyType GetSourceOfMatrices(BodyType body);
