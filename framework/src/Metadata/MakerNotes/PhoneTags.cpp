/*
 * Works out which camera of a phone or drone took an image and fills in tags from the fixed data
 * of that camera. SetLensTypeTag stores the camera as a lens type tag, and UpdateQuilletExif reads
 * that tag back as an index into the arrays of the phone table. So the lens type has to be set
 * first; without it the values of camera 0 are used.
 */
#include "Metadata/MakerNotes/PhoneTags.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/MakerNotes/ExifProcessor.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/CalibratedTags.h"
#include "Metadata/MakerNotes/DjiCameras.h"
#include "Metadata/MakerNotes/PhoneCameras.h"

#include <algorithm>

using Vyk::LensType;

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

bool LogFailure(const char* text) { return Vyk::FailFmt("VYKExifProcessor::{}", text); }

bool Set(VYKExif& exif, const VYKPropertyID& tag, const Vyk::Value& value)
{
    return exif.SetTagValue(tag, value) || LogFailure(("failed to set tag " + tag.ToString() + ".").c_str());
}

std::optional<LensType> FindSamsungLens(BodyType body, const VYKExif& exif)
{
    float fNumber = 0;
    if (!GetFNumber(&exif, fNumber)) return std::nullopt;
    // The limit lies between the apertures of both cameras: 2.6 and 2.8 for the Galaxy S III, 2.2
    // and 2.4 or 2.5 for the other two.
    const float smallestOfFront = body == SamsungGalaxySIII ? 2.7F : 2.3F;
    return fNumber > smallestOfFront ? LensType::Front : LensType::Back;
}

}  // namespace

bool SetLensTypeTag(BodyType body, const Vyk::XmpMeta& xmp, VYKExif& exif)
{
    std::optional<LensType> lens;
    if (body == SamsungGalaxySIII || body == SamsungGalaxyS4 || body == SamsungGalaxyS5)
        lens = FindSamsungLens(body, exif);
    else if (body >= AppleIPhone5 && IsBodyOfMaker(body, MakerType::Apple))
    {
        const int camera = Vyk::GetPhoneCameraModule(exif, body);
        if (camera >= 0) lens = static_cast<LensType>(camera);
    }
    else if (body == DJIMavic3 || body == DJIMavic3E)
    {
        const std::optional<DJILensType> camera = GetDjiLensType(exif, xmp);
        if (!camera)
            Vyk::LogInfoFmt("{}: failed to detect the lens.", "VYKExifProcessor::SetLensTypeTag");
        else
        {
            const bool isWide = *camera == DJILensType::Wide;
            if (!Set(exif, Tags::kVykLensId, isWide ? "Wide" : "Zoom")) return false;
            lens = isWide ? LensType::Back : LensType::Telephoto;
        }
    }
    // An unknown lens is no failure; the tag is then left as it was.
    return !lens || Set(exif, Tags::kVykLensType, static_cast<int>(*lens));
}

bool UpdateQuilletExif(BodyType body, VYKExif& exif)
{
    const Vyk::PhoneCamera* phone = Vyk::FindPhoneCamera(body);
    if (!phone) return true;
    const auto knownLens = exif.GetTagValueIfPresent<unsigned int>(Tags::kVykLensType);
    const unsigned int lens = knownLens.value_or(0);
    // The tag may hold any number, so it is checked before it serves as an index.
    if (lens >= phone->fNumbers.size()) return LogFailure("UpdateQuilletExif: Unexpected lens type value.");
    const Rational fNumber(phone->fNumbers[lens], 100);
    const Rational focalLength(phone->focalLengths[lens], 100);
    // A slot of 0 stands for a camera that the phone lacks, such as lens type 2 of an iPhone 11.
    if (fNumber.IsZero() || focalLength.IsZero())
        return LogFailure("UpdateQuilletExif: Failed to set Quillet exif tags.");

    unsigned int iso = 0;
    // For an iPhone 7 an ISO of 20 becomes 32. An ISO that can't be read stays 0 instead of being
    // raised to the lowest one.
    if (exif.GetTagValueAs(Tags::kVykIso, &iso))
        iso = std::clamp<unsigned int>(iso, phone->lowestIso, phone->highestIso);
    const auto setForLens = [&](const VYKPropertyID& tag, const Rational& value) {
        // The value is forced in only when the lens is known and the tag still has no positive
        // value. Without a known lens, camera 0 is merely assumed.
        return Vyk::SetCalibratedTag(exif, tag, value) &&
               (!knownLens || Vyk::HasPositiveValue(exif, tag) || Set(exif, tag, value));
    };
    return Set(exif, Tags::kVykSharpening, Vyk::PhoneCamera::kSharpening) &&
           Vyk::SetCalibratedTag(exif, Tags::kVykIso, iso) &&
           Vyk::SetCalibratedTag(exif, Tags::kSubjectDistance,
                                 Rational(Vyk::PhoneCamera::kSubjectDistance, 100)) &&
           setForLens(Tags::kFNumber, fNumber) && setForLens(Tags::kFocalLength, focalLength);
}
