#include <Vyk/Cameras/IterableCameraBodyList.h>

#include "Cameras/Bodies/BuiltInBodies.h"
#include "Cameras/Bodies/CameraBodyUncalibratedDng.h"
#include "Cameras/Bodies/CoefficientRules.h"
#include "Cameras/Bodies/IsoFactors.h"
#include "Cameras/Bodies/OpticalBlack.h"
#include "Cameras/Color/CalibrationFromColors.h"

#include <algorithm>
#include <iterator>
#include <vector>

namespace
{

/// Adds what the tables say that go through all brands.
const ICameraBody* MakeBody(CameraBodySettings settings)
{
    if (const auto factors = GetIsoFactors(settings.type)) settings.coefficient = *factors;
    settings.coefficientRule = GetCoefficientRule(settings.type);
    settings.opticalBlack = GetOpticalBlack(settings.type);
    return new CameraBodyCalibrated(settings, MakeCalibration(settings));
}

/// In the order that hosts know. Callers may use the bodies to the end of the process.
const std::vector<const ICameraBody*>& GetBodies()
{
    static const auto& bodies = *new auto([] {
        std::vector<const ICameraBody*> made;
        for (const auto& brand : {GetAppleBodies(),
                                  GetCanonBodies(),
                                  GetDJIBodies(),
                                  GetTestBodies(),
                                  GetFujiBodies(),
                                  GetHasselbladBodies(),
                                  GetMinoltaBodies(),
                                  GetLeicaBodies(),
                                  GetNikonBodies(),
                                  GetNokiaBodies(),
                                  GetOlympusBodies(),
                                  GetPanasonicBodies(),
                                  GetParrotBodies(),
                                  GetPentaxBodies(),
                                  GetCustomBodies(),
                                  GetRicohBodies(),
                                  GetSonyBodies().first(1),
                                  GetSamsungBodies(),
                                  GetSonyBodies().subspan(1),
                                  GetSigmaBodies(),
                                  GetRavlenBodies()})
            std::ranges::transform(brand, std::back_inserter(made), &MakeBody);
        made.push_back(new CameraBodyUncalibratedDNG);
        return made;
    }());
    return bodies;
}

}  // namespace

const ICameraBody* const* IterableCameraBodyList::begin() const { return GetBodies().data(); }

const ICameraBody* const* IterableCameraBodyList::end() const { return begin() + GetBodies().size(); }
