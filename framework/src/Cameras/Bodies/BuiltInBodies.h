#pragma once

#include "Cameras/Bodies/CameraBodySettings.h"

/// The brands in the order in which hosts see their bodies. Each has a file, which defines its function.
// clang-format off
#define VYK_BODY_BRANDS(BRAND) \
    BRAND(Apple) BRAND(Canon) BRAND(DJI) BRAND(Test) BRAND(Fuji) BRAND(Hasselblad) BRAND(Minolta) \
    BRAND(Leica) BRAND(Nikon) BRAND(Nokia) BRAND(Olympus) BRAND(Panasonic) BRAND(Parrot) BRAND(Pentax) \
    BRAND(Custom) BRAND(Ricoh) BRAND(SonyRX100II) BRAND(Samsung) BRAND(Sony) BRAND(Sigma) BRAND(Ravlen)
// clang-format on

#define VYK_BODY_BRAND(brand) std::span<const CameraBodySettings> Get##brand##Bodies();
VYK_BODY_BRANDS(VYK_BODY_BRAND)
#undef VYK_BODY_BRAND
