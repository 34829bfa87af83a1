#include "Metadata/MakerNotes/PhoneCameras.h"

#include <Vyk/Metadata/MakerNotes/MakerNoteCodec.h>

#include <algorithm>
#include <iterator>

namespace Vyk
{

namespace
{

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

}  // namespace Vyk

int VYKMakerNoteCodec::GetLensCount(BodyType body)
{
    const Vyk::PhoneCamera* phone = Vyk::FindPhoneCamera(body);
    return phone ? phone->lensCount : 0;
}
