#pragma once

#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/LensType.h>

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

class VYKExif;

namespace Vyk
{

/// What the images of a phone don't tell themselves.
struct PhoneCamera
{
    static constexpr float kSubjectDistance = 3;  ///< metres
    static constexpr int kSharpening = 0;

    BodyType body;
    std::int32_t lowestIso;
    std::int32_t highestIso;
    std::int32_t lensCount;

    // By lens type; 0 for a camera that the phone lacks.
    std::array<float, 4> fNumbers;
    std::array<float, 4> focalLengths;  ///< millimetres
};

/// Null for a body that is no phone.
const PhoneCamera* FindPhoneCamera(BodyType body);

/// The name that DNG files give to one camera of a phone; empty when it has none of its own.
std::string GetPhoneCameraName(BodyType body, LensType lens);

/// The camera of an iPhone that took the image, as a LensType; -1 when that is unknown.
int GetPhoneCameraModule(const VYKExif& exif, BodyType body);

/// How the maker notes of iPhones begin.
inline constexpr std::string_view kAppleMakerNoteSignature = "Apple iOS";

}  // namespace Vyk
