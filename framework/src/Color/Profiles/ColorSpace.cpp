/*
 * Wraps a colour management profile as a ColorSpace that can be compared, checked and written to a
 * file. The constructors log a failure instead of throwing and leave profile_ null, so the methods
 * test it before use. The built-in spaces are made at first use, shared by all callers and kept to
 * the end of the process. All profiles created here by identifier, path or bytes use LCMS.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Color/Profiles/LcmsProfile.h"
#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <new>
#include <stdexcept>

#include <fmt/core.h>

namespace Vyk
{

namespace
{

constexpr auto kLCMS = VYKColorManagementAPI_ID::LCMS;

/// Makes the folders above the file that are missing.
bool MakeFoldersOf(const std::wstring& path, const std::string& function)
{
    // The last component is the name of the file and is dropped. For a/b/c.icc the loop makes a
    // and then a/b.
    std::list<std::wstring> components;
    SplitPathComponents(path, L"\\/", components);
    if (!components.empty()) components.pop_back();
    // An empty first component stands for the root, which would otherwise be lost when the parts
    // are joined again.
    if (!components.empty() && components.front().empty()) components.front() = L"/";

    std::wstring folder;
    for (const std::wstring& component : components)
    {
        folder = folder.empty() ? component : MakePath(folder, component);
        // A folder that exists is not an error, so a path may be partly there already.
        if (IsExistingDirectory(folder) || MakeDirectory(folder)) continue;
        // Read before anything else runs, as the conversion and formatting below could change
        // errno.
        const std::string error = GetErrnoMessage();
        return FailFmt("{}: failed to create {}, error: {}", function, ToFileSystem(folder), error);
    }
    return true;
}

/// Kept to the end of the process.
const SharedPtr<const ColorSpace>& MakeBuiltInColorSpace(
    std::shared_ptr<const VYKColorManagementProfile> profile)
{
    // Only memory can be missing, and the next call may find it.
    if (!profile) throw std::bad_alloc();
    return *new SharedPtr<const ColorSpace>(new ColorSpace(std::move(profile)));
}

// Every identifier gets its own instance of the template and so its own static. If the creation
// throws, the static stays uninitialised and the next call tries again.
template <VYKColorManagementProfileID id>
const ColorSpace& BuiltInColorSpace()
{
    static const auto& space = MakeBuiltInColorSpace(VYKColorManagementProfile::Create_FromID(id, kLCMS));
    return *space;
}

}  // namespace

// A new sRGB profile object, not the one shared through sRGBColorSpace.
ColorSpace::ColorSpace()
    : profile_(VYKColorManagementProfile::Create_FromID(VYKColorManagementProfileID::sRGB, kLCMS))
{
}

ColorSpace::ColorSpace(const std::string& path)
    : profile_(VYKColorManagementProfile::Create_FromFile(FromFileSystem(path), kLCMS))
{
    if (!profile_)
        LogErrorFmt(
            "{}::{} Could not create ICC profile from given path. File does not exist or not valid. {}",
            VYK_FUNCTION, __LINE__, path);
}

// The bytes are copied on the way, so the caller may release them afterwards. The cast only fits
// the type of the struct; it grants no right to write.
ColorSpace::ColorSpace(const void* data, std::uint64_t size)
    : profile_(VYKColorManagementProfile::Create_FromVYKICCProfile({size, const_cast<void*>(data)}, kLCMS))
{
    if (!profile_)
        LogErrorFmt("{}::{} Could not create ICC profile from given raw binary data", VYK_FUNCTION, __LINE__);
}

ColorSpace::ColorSpace(std::shared_ptr<const VYKColorManagementProfile> profile)
    : profile_(std::move(profile))
{
    if (!profile_)
        LogErrorFmt("{}::{} Could not create ICC profile from given profile", VYK_FUNCTION, __LINE__);
}

ColorSpace::~ColorSpace() = default;

const ColorSpace& ColorSpace::sRGBColorSpace()
{
    return BuiltInColorSpace<VYKColorManagementProfileID::sRGB>();
}

const ColorSpace& ColorSpace::AdobeRGBColorSpace()
{
    return BuiltInColorSpace<VYKColorManagementProfileID::AdobeRGB>();
}

const ColorSpace& ColorSpace::VykWideGamutColorSpace()
{
    // Always the same one, whatever the feature toggle says when it is first asked for.
    static const auto& space =
        MakeBuiltInColorSpace(VYKColorManagementProfileLCMS::Create_VykWideGamut(false));
    return *space;
}

const ColorSpace& ColorSpace::KorvaneProPhotoGamma10RGBColorSpace()
{
    return BuiltInColorSpace<VYKColorManagementProfileID::KorvaneProPhotoGamma10RGB>();
}

const ColorSpace& ColorSpace::KorvaneProPhotoGamma18RGBColorSpace()
{
    return BuiltInColorSpace<VYKColorManagementProfileID::KorvaneProPhotoGamma18RGB>();
}

std::string ColorSpace::GetDescription() const { return profile_ ? profile_->GetDescription() : ""; }

// Prefers the copy kept in the profile. Built-in profiles made from the table have none, so their
// bytes must come from ComputeICCProfileData. Without a profile the array is empty.
ByteArray ColorSpace::GetICCProfileData() const
{
    if (!profile_) return {};
    const VYKICCProfile& icc = profile_->GetVYKICCProfile();
    if (icc.data && icc.size != 0) return {icc.data, static_cast<int>(icc.size)};
    return profile_->ComputeICCProfileData();
}

std::string ColorSpace::GetICCProfilePath() const { return profile_ ? profile_->GetFileName() : ""; }

// Knows only RGB and CMYK. A gray profile throws, even though it can pass IsValidForReadingData,
// and so does a missing one.
ColorSpace::ProfileType ColorSpace::GetProfileType() const
{
    if (!profile_) throw std::runtime_error("the color space has no profile");
    if (profile_->IsRGBColorSpaceProfile()) return kProfileTypeRGB;
    if (profile_->IsCMYKColorSpaceProfile()) return kProfileTypeCMYK;
    throw std::runtime_error(fmt::format("unsupported profile type {:#x}",
                                         static_cast<std::uint32_t>(profile_->GetIccColorSpaceSignature())));
}

// A space without a profile is not the same as another, nor even as itself.
bool ColorSpace::IsSame(const ColorSpace& other) const
{
    return profile_ && other.profile_ && profile_->IsSameAs(*other.profile_);
}

bool ColorSpace::IsValidForReadingData() const
{
    // An exception inside the check is logged and leaves no value, which then counts as not valid.
    return profile_ && CallAndLogExceptions("IsValidForReadingData", [this] {
                           return VYKColorManagementProfile::IsValidForReadingData(profile_);
                       }).value_or(false);
}

bool ColorSpace::IsValidForExportingData() const
{
    return profile_ && CallAndLogExceptions("IsValidForExportingData", [this] {
                           return VYKColorManagementProfile::IsValidForExportingData(profile_);
                       }).value_or(false);
}

// Creates missing folders first, then writes the whole profile. The folders stay even if a later
// step fails.
bool ColorSpace::Dump(const std::string& path) const
{
    const std::string function = VYK_FUNCTION;
    const std::wstring widePath = FromFileSystem(path);
    if (!MakeFoldersOf(widePath, function)) return false;

    VYKStreamFile file(widePath, VYKStreamFile::kWrite);
    if (!file.IsReady())
    {
        // Saved first, for the same reason as in MakeFoldersOf.
        const std::string error = GetErrnoMessage();
        return FailFmt("{}: failed to open {}, error: {}", function, path, error);
    }
    const ByteArray bytes = GetICCProfileData();
    const auto size = static_cast<std::uint64_t>(bytes.Count());
    std::uint64_t written = 0;
    // The order matters: a short write fails before Close is tried, and the result of Close counts
    // because buffered bytes may fail to reach the disk only then.
    if (file.Write(bytes.Bytes(), size, written) && written == size && file.Close()) return true;
    const std::string error = GetErrnoMessage();
    return FailFmt("{}: unsuccessful write, written {} bytes out of {}, error: {}", function, written, size,
                   error);
}

}  // namespace Vyk
