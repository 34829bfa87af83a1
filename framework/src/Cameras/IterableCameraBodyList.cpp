/*
 * Builds one object for each built-in body and hands them out as a range of pointers. The first
 * call of begin or end makes the list, brand by brand, with the body for uncalibrated DNG files
 * last. Later calls read the same vector, so both ends belong to one array.
 */
#include <Vyk/Cameras/IterableCameraBodyList.h>

#include "Cameras/Bodies/BuiltInBodies.h"
#include "Cameras/Bodies/CameraBodyUncalibratedDng.h"
#include "Cameras/Color/CalibrationFromColors.h"

#include <algorithm>
#include <iterator>
#include <vector>

namespace
{

const ICameraBody* MakeBody(const CameraBodySettings& settings)
{
    return new CameraBodyCalibrated(settings, MakeCalibration(settings));
}

/// Callers may use the bodies to the end of the process.
const std::vector<const ICameraBody*>& GetBodies()
{
    // The vector is never destroyed or changed once it is built, so the pointers that begin and
    // end return stay valid.
    static const auto& bodies = *new auto([] {
        std::vector<const ICameraBody*> made;
#define VYK_BODY_BRAND(brand) Get##brand##Bodies(),
        for (const auto& brand : {VYK_BODY_BRANDS(VYK_BODY_BRAND)})
#undef VYK_BODY_BRAND
            std::ranges::transform(brand, std::back_inserter(made), &MakeBody);
        made.push_back(new CameraBodyUncalibratedDNG);
        return made;
    }());
    return bodies;
}

}  // namespace

const ICameraBody* const* IterableCameraBodyList::begin() const { return GetBodies().data(); }

const ICameraBody* const* IterableCameraBodyList::end() const { return begin() + GetBodies().size(); }
