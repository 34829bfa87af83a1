/*
 * Holds the fixed optics and ISO ranges of a set of phones and works out which camera took an
 * image. FindPhoneCamera looks a body up in a constant table, and GetLensCount rests on that
 * lookup. GetPhoneCameraModule tries the lens model text first and the focal length second, with
 * limits that lie between the focal lengths of the table. A change to those focal lengths
 * therefore has to be matched in the limits.
 */
#include "Metadata/MakerNotes/PhoneCameras.h"

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteCodec.h>

#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <iterator>
#include <optional>

namespace Vyk
{

namespace
{

// The arrays run back, front, telephoto, ultra-wide. The lens count is no bound for them: the
// iPhone 11 has 3 cameras, yet its third slot is 0 and its fourth is in use.
constexpr PhoneCamera kPhones[] = {
    {AppleIPhone4, 80, 6400, 2, {2.8F, 2.4F}, {3.85F, 3.85F}},
    {AppleIPhone4S, 80, 6400, 2, {2.4F, 2.4F}, {4.3F, 1.85F}},
    {AppleIPhone5, 80, 6400, 2, {2.4F, 2.4F}, {4.13F, 2.18F}},
    {AppleIPhone5S, 80, 6400, 2, {2.2F, 2.2F}, {4.12F, 2.15F}},
    {AppleIPhone6, 80, 6400, 2, {2.2F, 2.2F}, {4.15F, 2.65F}},
    {AppleIPhone6Plus, 80, 6400, 2, {2.2F, 2.2F}, {4.15F, 2.65F}},
    {AppleIPhone6S, 80, 6400, 2, {2.2F, 2.2F}, {4.15F, 2.65F}},
    {AppleIPhone6SPlus, 80, 6400, 2, {2.2F, 2.2F}, {4.15F, 2.65F}},
    {AppleIPhone7, 32, 6400, 2, {1.8F, 2.2F}, {3.99F, 2.87F}},
    {AppleIPhone7Plus, 25, 6400, 3, {1.8F, 2.2F, 2.8F}, {3.99F, 2.87F, 6.6F}},
    {AppleIPhoneSE, 32, 6400, 2, {2.2F, 2.4F}, {4.15F, 2.15F}},
    {AppleIPhone8, 25, 6400, 2, {1.8F, 2.2F}, {3.99F, 2.87F}},
    {AppleIPhone8Plus, 25, 6400, 3, {1.8F, 2.2F, 2.8F}, {3.99F, 2.87F, 6.6F}},
    {AppleIPhoneX, 25, 6400, 3, {1.8F, 2.2F, 2.4F}, {4, 2.87F, 6}},
    {AppleIPhone11, 25, 6400, 3, {1.8F, 2.2F, 0, 2.4F}, {4.25F, 2.71F, 0, 1.54F}},
    {AppleIPhone11Pro, 25, 12800, 4, {1.8F, 2.2F, 2, 2.4F}, {4.25F, 2.71F, 6, 1.54F}},
    {AppleIPhone11ProMax, 25, 12800, 4, {1.8F, 2.2F, 2, 2.4F}, {4.25F, 2.71F, 6, 1.54F}},
    {SamsungGalaxySIII, 80, 6400, 2, {2.6F, 2.8F}, {3.7F, 2.5F}},
    {SamsungGalaxyS4, 80, 6400, 2, {2.2F, 2.5F}, {4.2F, 1.85F}},
    {SamsungGalaxyS5, 80, 6400, 2, {2.2F, 2.4F}, {4.8F, 1.2F}},
};

const char* GetIdentifier(BodyType body)
{
    switch (body)
    {
        case AppleIPhone7Plus: return "iPhone9,4";
        case AppleIPhone8Plus: return "iPhone10,5";
        case AppleIPhoneX: return "iPhone10,6";
        case AppleIPhone11: return "iPhone12,1";
        case AppleIPhone11Pro: return "iPhone12,3";
        case AppleIPhone11ProMax: return "iPhone12,5";
        default: return nullptr;
    }
}

// The ultra-wide camera has no suffix, so GetPhoneCameraName returns an empty name for it even
// when the phone has an identifier.
const char* GetSuffix(LensType lens)
{
    switch (lens)
    {
        case LensType::Back: return " back camera";
        case LensType::Front: return " front camera";
        case LensType::Telephoto: return " back telephoto camera";
        default: return nullptr;
    }
}

/// Empty for phones whose cameras have no focal lengths of their own.
std::optional<LensType> FindLensByFocalLength(BodyType body, float focalLength)
{
    switch (body)
    {
        // Both cameras of this phone have 3.85 mm in the table, so the focal length cannot tell
        // them apart.
        case AppleIPhone4: return LensType::Back;
        case AppleIPhone4S: return focalLength < 3.0F ? LensType::Front : LensType::Back;
        case AppleIPhone5: return focalLength < 3.2F ? LensType::Front : LensType::Back;
        case AppleIPhone7Plus:
        case AppleIPhone8Plus:
        case AppleIPhoneX:
            // The limits lie about midway between neighbours: 2.87 and 3.99 mm give 3.4, and 3.99
            // and 6.6 mm give 5.3.
            if (focalLength < 3.4F) return LensType::Front;
            return focalLength > 5.3F ? LensType::Telephoto : LensType::Back;
        case AppleIPhone11:
        case AppleIPhone11Pro:
        case AppleIPhone11ProMax:
            // The shortest lens must be tested first, because its 1.54 mm would also pass the test
            // for the front camera with its 2.71 mm.
            if (focalLength < 1.8F) return LensType::UltraWide;
            if (focalLength < 3.0F) return LensType::Front;
            return focalLength >= 4.5F ? LensType::Telephoto : LensType::Back;
        default: return std::nullopt;
    }
}

}  // namespace

const PhoneCamera* FindPhoneCamera(BodyType body)
{
    const auto found = std::ranges::find(kPhones, body, &PhoneCamera::body);
    return found == std::end(kPhones) ? nullptr : found;
}

std::string GetPhoneCameraName(BodyType body, LensType lens)
{
    const char* identifier = GetIdentifier(body);
    const char* suffix = GetSuffix(lens);
    return identifier && suffix ? std::string(identifier) + suffix : std::string();
}

int GetPhoneCameraModule(const VYKExif& exif, BodyType body)
{
    constexpr int kUnknown = -1;
    if (const auto name = exif.GetTagValueIfPresent<std::string>(Tags::kLensModel))
    {
        if (name->find("front") != name->npos) return static_cast<int>(LensType::Front);
        // Of two cameras only the back one is left once "front" is ruled out. With three or more,
        // the telephoto and ultra-wide cameras are still possible, so the focal length decides.
        if (VYKMakerNoteCodec::GetLensCount(body) == 2) return static_cast<int>(LensType::Back);
    }
    const auto focalLength = exif.GetTagValueIfPresent<float>(Tags::kFocalLength);
    const auto lens = focalLength ? FindLensByFocalLength(body, *focalLength) : std::nullopt;
    // A phone without limits, such as the iPhone 6, ends here with -1 when its lens model is
    // missing, even if the focal length is known.
    return lens ? static_cast<int>(*lens) : kUnknown;
}

}  // namespace Vyk

int VYKMakerNoteCodec::GetLensCount(BodyType body)
{
    const Vyk::PhoneCamera* phone = Vyk::FindPhoneCamera(body);
    return phone ? phone->lensCount : 0;
}
