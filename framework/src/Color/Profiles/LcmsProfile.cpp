#include "Color/Profiles/LcmsProfile.h"

#include <Vyk/Foundation/FeatureToggles.h>

#include "Color/Profiles/BuiltInProfiles.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <mutex>

#include <lcms2.h>

namespace
{

void LCMSLogger(cmsContext, cmsUInt32Number code, const char* text)
{
    Vyk::LogDebugFmt("{} - LCMS error (code {}): {}", "`anonymous-namespace'::LCMSLogger", code, text);
}

}  // namespace

VYKColorManagementProfileLCMS::VYKColorManagementProfileLCMS(const VYKICCProfile& icc,
                                                             VYKColorManagementProfileID id,
                                                             ShouldCopy shouldCopy,
                                                             const std::string& fileName, void* handle)
    : VYKColorManagementProfile(icc, id, VYKColorManagementAPI_ID::LCMS, ComputeHash(icc.data, icc.size),
                                shouldCopy, fileName),
      handle_(handle)
{
}

VYKColorManagementProfileLCMS::~VYKColorManagementProfileLCMS() { cmsCloseProfile(handle_); }

std::shared_ptr<VYKColorManagementProfile> VYKColorManagementProfileLCMS::Create_FromICCProfile(
    const VYKICCProfile& icc, VYKColorManagementProfileID id, ShouldCopy shouldCopy,
    const std::string& fileName)
{
    if (!icc.data)
    {
        Vyk::LogErrorFmt("{} - invalid input ICC profile data", VYK_FUNCTION);
        return {};
    }
    if (icc.size == 0)
    {
        Vyk::LogErrorFmt("{} - invalid input ICC profile data length", VYK_FUNCTION);
        return {};
    }
    InitializeLCMSErrorHandler();
    void* handle = cmsOpenProfileFromMem(icc.data, static_cast<cmsUInt32Number>(icc.size));
    if (!handle)
    {
        Vyk::LogErrorFmt("{} - Failed loading profile from buffer", VYK_FUNCTION);
        return {};
    }
    return std::make_shared<VYKColorManagementProfileLCMS>(icc, id, shouldCopy, fileName, handle);
}

std::shared_ptr<const VYKColorManagementProfile> VYKColorManagementProfileLCMS::Create_VykWideGamut()
{
    return Create_VykWideGamut(Vyk::FeatureToggles::IsEnabled(Vyk::FeatureToggles::Key::WideGamutIsProPhoto));
}

std::shared_ptr<const VYKColorManagementProfile> VYKColorManagementProfileLCMS::Create_VykWideGamut(
    bool proPhotoPrimaries)
{
    std::string bytes = Vyk::MakeWideGamutProfile(proPhotoPrimaries);
    return Create_FromICCProfile({bytes.size(), bytes.data()}, VYKColorManagementProfileID::VykWideGamut,
                                 ShouldCopy::Yes, "UnusedFilenameParamWeVykHardcodeWideGamutProfile");
}

void VYKColorManagementProfileLCMS::InitializeLCMSErrorHandler()
{
    static std::once_flag once;
    std::call_once(once, [] { cmsSetLogErrorHandler(LCMSLogger); });
}

void* VYKColorManagementProfileLCMS::GetCMSProfile(VYKColorManagementAPI_ID api) const
{
    return api == GetAPI_ID() ? handle_ : nullptr;
}

std::string VYKColorManagementProfileLCMS::GetDescription() const
{
    const auto read = [this](char* buffer, cmsUInt32Number size) {
        return cmsGetProfileInfoASCII(handle_, cmsInfoDescription, cmsNoLanguage, cmsNoCountry, buffer, size);
    };
    std::string text(read(nullptr, 0), '\0');
    if (text.empty() || read(text.data(), static_cast<cmsUInt32Number>(text.size())) == 0)
    {
        Vyk::LogErrorFmt("{} - failed getting color profile description", VYK_FUNCTION);
        return {};
    }
    return text.c_str();
}

VYKIccColorSpaceSignature VYKColorManagementProfileLCMS::GetIccColorSpaceSignature() const
{
    return static_cast<VYKIccColorSpaceSignature>(cmsGetColorSpace(handle_));
}

VYKIccProfileClass VYKColorManagementProfileLCMS::GetIccProfileClass() const
{
    switch (cmsGetDeviceClass(handle_))
    {
        case cmsSigInputClass: return VYKIccProfileClass::Input;
        case cmsSigDisplayClass: return VYKIccProfileClass::Display;
        case cmsSigOutputClass: return VYKIccProfileClass::Output;
        case cmsSigLinkClass: return VYKIccProfileClass::DeviceLink;
        case cmsSigColorSpaceClass: return VYKIccProfileClass::ColorSpace;
        case cmsSigAbstractClass: return VYKIccProfileClass::Abstract;
        case cmsSigNamedColorClass: return VYKIccProfileClass::NamedColor;
        default: return VYKIccProfileClass::Invalid;
    }
}

Vyk::ByteArray VYKColorManagementProfileLCMS::ComputeICCProfileData() const
{
    cmsUInt32Number size = 0;
    if (!cmsSaveProfileToMem(handle_, nullptr, &size))
    {
        Vyk::LogErrorFmt("{} - cannot compute the required buffer length to compute the ICC profile data",
                         VYK_FUNCTION);
        return {};
    }
    std::vector<std::uint8_t> bytes(size);
    if (!cmsSaveProfileToMem(handle_, bytes.data(), &size))
    {
        Vyk::LogErrorFmt("{} - failed computing the ICC profile data", VYK_FUNCTION);
        return {};
    }
    return {bytes.data(), static_cast<int>(size)};
}
