/*
 * Creates colour profiles from an identifier, from bytes or from a file, and decides what they may
 * be used for. The Create functions serve LCMS and return null for another API; the work of
 * parsing goes to VYKColorManagementProfileLCMS. Built-in profiles point at bytes that live as
 * long as the process, while profiles from outside are copied into icc_, which the destructor
 * frees. SetToVYKExif depends on this difference when it chooses where to take the bytes from.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Metadata/Query/IccTags.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Color/Profiles/LcmsProfile.h"
#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"

#include <ostream>
#include <stdexcept>

#include <fmt/ostream.h>

namespace
{

using ID = VYKColorManagementProfileID;

// There is no default case, so a compiler can warn when an identifier is added without a name. A
// value outside the enumeration gets the same empty name as None.
const char* GetName(ID id)
{
    switch (id)
    {
        case ID::Invalid: return "Invalid";
        case ID::None: return "";
        case ID::sRGB: return "sRGB";
        case ID::AdobeRGB: return "AdobeRGB";
        case ID::Rec2020: return "Rec2020";
        case ID::ProPhotoRGB: return "ProPhotoRGB";
        case ID::KorvaneProPhotoGamma10RGB: return "KorvaneProPhotoGamma10RGB";
        case ID::KorvaneProPhotoGamma18RGB: return "KorvaneProPhotoGamma18RGB";
        case ID::DisplayP3: return "DisplayP3";
        case ID::VykWideGamut: return "VykWideGamut";
        case ID::File: return "File";
        case ID::Embedded: return "Embedded";
        case ID::Count: return "Count";
    }
    return "";
}

const char* GetName(VYKIccProfileClass profileClass)
{
    switch (profileClass)
    {
        case VYKIccProfileClass::Input: return "input";
        case VYKIccProfileClass::Display: return "display";
        case VYKIccProfileClass::Output: return "output";
        case VYKIccProfileClass::DeviceLink: return "device_link";
        case VYKIccProfileClass::ColorSpace: return "color_space";
        case VYKIccProfileClass::Abstract: return "abstract";
        case VYKIccProfileClass::NamedColor: return "named_color";
        case VYKIccProfileClass::Camp: return "camp";
        case VYKIccProfileClass::Gmmp: return "gmmp";
        case VYKIccProfileClass::Invalid: return "invalid";
    }
    return "unknown";
}

/// Built into the framework, so that the identifier alone tells which profile it is.
bool IsOwnProfile(ID id) { return id >= ID::sRGB && id <= ID::VykWideGamut; }

// The cast is needed only because VYKICCProfile holds a plain pointer. The bytes are shared by the
// whole process, so they must be neither written to nor freed.
VYKICCProfile GetBuiltInICCProfile(ID id)
{
    const auto [data, size] = Vyk::GetHardCodedICCProfile(id);
    return {size, const_cast<void*>(data)};
}

// Hashes the whole profile again at every call.
int GetBuiltInHash(ID id)
{
    const VYKICCProfile icc = GetBuiltInICCProfile(id);
    return VYKColorManagementProfile::ComputeHash(icc.data, icc.size);
}

}  // namespace

std::ostream& operator<<(std::ostream& stream, const VYKColorManagementProfileID& id)
{
    return stream << "VYKColorManagementProfileID: " << GetName(id);
}

// With ShouldCopy::No nothing of icc is kept, not even the pointer, so icc_ stays as it was
// initialised. Code that needs the bytes of such a profile has to get them elsewhere, as
// SetToVYKExif does by identifier.
VYKColorManagementProfile::VYKColorManagementProfile(const VYKICCProfile& icc, ID id,
                                                     VYKColorManagementAPI_ID api, int hash,
                                                     ShouldCopy shouldCopy, const std::string& fileName)
    : id_(id), api_(api), hash_(hash), fileName_(fileName)
{
    if (shouldCopy == ShouldCopy::Yes) VYKICCProfile_Copy(&icc, &icc_);
}

// Built-in bytes do not get into icc_ when ShouldCopy::No is passed, so this does not free the
// shared memory.
VYKColorManagementProfile::~VYKColorManagementProfile() { VYKICCProfile_Destroy(&icc_); }

const VYKICCProfile& VYKColorManagementProfile::GetVYKICCProfile() const { return icc_; }

// An empty array means that there is nothing to give; ColorSpace::GetICCProfileData passes it on
// unchanged.
Vyk::ByteArray VYKColorManagementProfile::ComputeICCProfileData() const { return {}; }

// An empty optional means that no matrix and curve are available, so callers have to test it
// before use.
std::optional<VYKColorManagementProfile::MatrixAndToneCurve>
VYKColorManagementProfile::GetMatrixAndToneCurveXYZ2RGB() const
{
    return {};
}

std::optional<VYKColorManagementProfile::MatrixAndToneCurve>
VYKColorManagementProfile::GetMatrixAndToneCurveRGB2XYZ() const
{
    return {};
}

void VYKColorManagementProfile::InitializeGlobals(VYKColorManagementAPI_ID api)
{
    if (api == VYKColorManagementAPI_ID::LCMS) VYKColorManagementProfileLCMS::InitializeLCMSErrorHandler();
}

// Returns null for an API other than LCMS, and for an identifier that is neither built in nor one
// of the four that throw. Callers therefore have to handle both a null pointer and an exception.
VYKColorManagementProfile::Pointer VYKColorManagementProfile::Create_FromID(ID id,
                                                                            VYKColorManagementAPI_ID api)
{
    if (api != VYKColorManagementAPI_ID::LCMS) return {};
    // Must come before the test of IsOwnProfile, whose range includes VykWideGamut. The table of
    // hard-coded profiles has no entry for it.
    if (id == ID::VykWideGamut) return Create_VykWideGamut(api);
    if (IsOwnProfile(id)) return Create_FromHardCoded(id, api);
    // File and Embedded need a path or bytes, which this function does not get.
    if (id == ID::Invalid || id == ID::File || id == ID::Embedded || id == ID::Count)
        throw std::runtime_error(fmt::format("{}: Cannot create ColorSpace with ID {} using this function",
                                             VYK_FUNCTION, fmt::streamed(id)));
    return {};
}

VYKColorManagementProfile::Pointer VYKColorManagementProfile::Create_FromHardCoded(
    ID id, VYKColorManagementAPI_ID api)
{
    if (api != VYKColorManagementAPI_ID::LCMS) return {};
    // No copy is needed, because the table of built-in profiles is not destroyed before the
    // process ends.
    return VYKColorManagementProfileLCMS::Create_FromICCProfile(GetBuiltInICCProfile(id), id, ShouldCopy::No,
                                                                "UnusedFilenameParamWeCreateFromID");
}

VYKColorManagementProfile::Pointer VYKColorManagementProfile::Create_VykWideGamut(
    VYKColorManagementAPI_ID api)
{
    if (api != VYKColorManagementAPI_ID::LCMS) return {};
    return VYKColorManagementProfileLCMS::Create_VykWideGamut();
}

VYKColorManagementProfile::Pointer VYKColorManagementProfile::Create_FromVYKICCProfile(
    const VYKICCProfile& icc, VYKColorManagementAPI_ID api)
{
    if (api != VYKColorManagementAPI_ID::LCMS) return {};
    // The bytes belong to the caller, who may release them after this call, hence the copy.
    return VYKColorManagementProfileLCMS::Create_FromICCProfile(
        icc, ID::Embedded, ShouldCopy::Yes, "UnusedFilenameParamWeCreateFromEmbeddedExifData");
}

VYKColorManagementProfile::Pointer VYKColorManagementProfile::Create_FromFile(const std::wstring& path,
                                                                              VYKColorManagementAPI_ID api)
{
    if (api != VYKColorManagementAPI_ID::LCMS) return {};
    // Opened before the file is touched, so that it covers loading and parsing alike.
    const Vyk::FileLogScope log(Vyk::ToFileSystem(path));
    VYKICCProfile icc;
    VYKStreamFile file(path, VYKStreamFile::kRead);
    if (!VYKICCProfile_Load(&icc, &file))
        return Vyk::FailFmt<nullptr>("{}::{} Error loading ICC profile from file {}", VYK_FUNCTION, __LINE__,
                                     Vyk::ToFileSystem(path));
    const Pointer profile = VYKColorManagementProfileLCMS::Create_FromICCProfile(
        icc, ID::File, ShouldCopy::Yes, Vyk::ToFileSystem(path));
    // Safe to release only now: the profile was told to make its own copy, and the creation above
    // still read from icc.
    VYKICCProfile_Destroy(&icc);
    return profile;
}

// For built-in profiles the same identifier is enough. File and Embedded say nothing about the
// content, so there the hash decides; it also lets an embedded profile equal a built-in one when
// their hashes agree.
bool VYKColorManagementProfile::IsSameAs(const VYKColorManagementProfile& other) const
{
    if (api_ != other.api_) return false;
    return (id_ == other.id_ && IsOwnProfile(id_)) || hash_ == other.hash_;
}

// Checks the colour space before the class. CMYK is refused here although
// IsSupportedForExportingData accepts it.
bool VYKColorManagementProfile::IsSupportedForReadingData() const
{
    if (!IsRGBColorSpaceProfile() && !IsGrayColorSpaceProfile())
    {
        Vyk::LogDebugFmt("{}: Expected RGB or gray color profile (but is actually 0x{:08x})", VYK_FUNCTION,
                         static_cast<std::uint32_t>(GetIccColorSpaceSignature()));
        return false;
    }
    // Photographs that were prepared for a printer carry its profile.
    const VYKIccProfileClass profileClass = GetIccProfileClass();
    if (profileClass == VYKIccProfileClass::Input || profileClass == VYKIccProfileClass::Display ||
        profileClass == VYKIccProfileClass::ColorSpace || profileClass == VYKIccProfileClass::Output)
        return true;
    Vyk::LogDebugFmt("{} Color profile is not input, display nor color space but: {}", VYK_FUNCTION,
                     GetName(profileClass));
    return false;
}

// Differs from reading in two ways: CMYK is accepted, and the Input class is refused, since such a
// profile describes a source and not a target.
bool VYKColorManagementProfile::IsSupportedForExportingData() const
{
    if (!IsRGBColorSpaceProfile() && !IsGrayColorSpaceProfile() && !IsCMYKColorSpaceProfile())
    {
        Vyk::LogDebugFmt("{}: Expected RGB, gray or CMYK color profile (but is actually 0x{:08x})",
                         VYK_FUNCTION, static_cast<std::uint32_t>(GetIccColorSpaceSignature()));
        return false;
    }
    const VYKIccProfileClass profileClass = GetIccProfileClass();
    if (profileClass == VYKIccProfileClass::Output || profileClass == VYKIccProfileClass::Display ||
        profileClass == VYKIccProfileClass::ColorSpace)
        return true;
    Vyk::LogDebugFmt("{}: Color profile is not output, display nor color space but: {}", VYK_FUNCTION,
                     GetName(profileClass));
    return false;
}

// Tries sRGB and Adobe RGB first, by identifier or by hash, because they have setters of their
// own. What remains is chosen by where its bytes are: in the built-in table or in icc_.
bool VYKColorManagementProfile::SetToVYKExif(VYKExif& exif) const
{
    // Also a profile from elsewhere may have the bytes of these two.
    if (id_ == ID::sRGB || hash_ == GetBuiltInHash(ID::sRGB)) return VYKExif_SetICCProfile_sRGB(&exif);
    if (id_ == ID::AdobeRGB || hash_ == GetBuiltInHash(ID::AdobeRGB))
        return VYKExif_SetICCProfile_adobeRGB(&exif);

    switch (id_)
    {
        case ID::Rec2020:
        case ID::ProPhotoRGB:
        case ID::KorvaneProPhotoGamma10RGB:
        case ID::KorvaneProPhotoGamma18RGB:
        case ID::DisplayP3: {
            // Taken from the table, since Create_FromHardCoded leaves icc_ without a copy.
            const VYKICCProfile icc = GetBuiltInICCProfile(id_);
            if (VYKExif_SetICCProfileOrSRGB(&exif, icc.data, static_cast<std::uint32_t>(icc.size)))
                return true;
            return Vyk::FailFmt("{}: failed to set embedded {} profile.", VYK_FUNCTION, id_);
        }
        case ID::VykWideGamut:
        case ID::File:
        case ID::Embedded:
            // These have no entry in the table, so the copy in icc_ is the only source; without
            // one the call fails and logs it.
            if (icc_.data && icc_.size != 0)
                return VYKExif_SetICCProfileOrSRGB(&exif, icc_.data, static_cast<std::uint32_t>(icc_.size));
            return Vyk::FailFmt("Cannot set ICC profile to EXIF: no data");
        case ID::Invalid:
        case ID::Count: return Vyk::FailFmt("{} cannot set profile id {} to exif", VYK_FUNCTION, id_);
        // None ends here and gives false without a log entry.
        default: return false;
    }
}
