/*
 * Opens ICC profiles with Little CMS and reads their name, colour space, class and bytes through
 * it. The handles opened here belong to one shared context, made on first use, which sets the
 * memory limit, the logging and the factory for exact transforms. The factory method checks the
 * bytes, opens them and hands the handle to the new object, which closes it in its destructor. The
 * queries work on that handle, while the bytes to export come from a second, short-lived one.
 */
#include "Color/Profiles/LcmsProfile.h"

#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Text/TextEncoding.h>

#include "Color/Profiles/BuiltInProfiles.h"
#include "Color/Profiles/IccTagTypes.h"
#include "Color/Transforms/ExactPipeline.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <cstdlib>
#include <cwchar>
#include <mutex>
#include <new>

#include <lcms2_plugin.h>

namespace
{

void LCMSLogger(cmsContext, cmsUInt32Number code, const char* text)
{
    Vyk::LogDebugFmt("{} - LCMS error (code {}): {}", "`anonymous-namespace'::LCMSLogger", code, text);
}

// Little CMS asks for as much cleared memory as a profile claims to need, before it reads the bytes. No sound
// profile needs more than this in one block, and calloc touches large blocks only where they are used. All
// memory is cleared, since the names of profiles may lack their end.
constexpr cmsUInt32Number kLargestBlock = 64 << 20;

// Serves for both plain and cleared allocation, so callers of either get zeros. A block of exactly
// 67108864 bytes still passes; one byte more gives null, which Little CMS treats as lack of
// memory.
void* Allocate(cmsContext, cmsUInt32Number size)
{
    return size <= kLargestBlock ? std::calloc(size, 1) : nullptr;
}

// On null the old block stays valid and still belongs to the caller, as with realloc itself.
void* Reallocate(cmsContext, void* block, cmsUInt32Number size)
{
    return size <= kLargestBlock ? std::realloc(block, size) : nullptr;
}

void Free(cmsContext, void* block) { std::free(block); }

/// Of all our profiles, and so of their transforms.
cmsContext GetContext()
{
    // Built once, even when several threads come first together. If the creation throws, the
    // static stays unset and the next call tries again.
    static const cmsContext context = [] {
        cmsPluginTransform exact{{cmsPluginMagicNumber, LCMS_VERSION, cmsPluginTransformSig, nullptr}, {}};
        exact.factories.xform = UseExactPipeline;
        // The memory handler heads the list and links to the transform plug-in through its base,
        // so one pointer registers both. The two nulls at the end are optional entries, for which
        // Little CMS uses its own functions on top of these.
        cmsPluginMemHandler memory{{cmsPluginMagicNumber, LCMS_VERSION, cmsPluginMemHandlerSig, &exact.base},
                                   Allocate,
                                   Free,
                                   Reallocate,
                                   Allocate,
                                   nullptr,
                                   nullptr};
        const cmsContext created = cmsCreateContext(&memory, nullptr);
        if (!created) throw std::bad_alloc();
        cmsSetLogErrorHandlerTHR(created, LCMSLogger);
        return created;
    }();
    return context;
}

// Little CMS copies the bytes into a block of its own, so the caller's buffer may go once this
// returns. That block comes from Allocate, hence a profile above kLargestBlock fails to open.
cmsHPROFILE Open(const void* data, std::uint64_t size)
{
    return cmsOpenProfileFromMemTHR(GetContext(), data, static_cast<cmsUInt32Number>(size));
}

/// The name that an old profile has beside the one in bytes.
std::u16string ReadUnicodeName(const VYKICCProfile& icc)
{
    Vyk::_tag_ICC_Profile profile;
    Vyk::IccReader(Vyk::IccBytes(static_cast<const std::byte*>(icc.data), icc.size))(profile);
    // The first "desc" tag with an element of the old description type decides. The cast skips a
    // tag with that signature but another type of content. The text ends before its first zero, or
    // runs to its end if it has none.
    for (const Vyk::_tag_ICC_Tag& tag : profile.tagTable.tags)
        if (std::string_view(tag.signature.value.data(), tag.signature.value.size()) == "desc")
            if (const auto* name = dynamic_cast<const Vyk::_tag_ICC_descType*>(tag.element.get()))
            {
                const std::vector<char16_t> text = Vyk::ReadEntries(name->unicode);
                return {text.begin(), std::ranges::find(text, u'\0')};
            }
    return {};
}

}  // namespace

// The handle must be one that nobody else closes. The hash is taken from the caller's bytes, so
// these must be readable here whatever shouldCopy says.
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
    if (!icc.data) return Vyk::FailFmt<nullptr>("{} - invalid input ICC profile data", VYK_FUNCTION);
    if (icc.size == 0)
        return Vyk::FailFmt<nullptr>("{} - invalid input ICC profile data length", VYK_FUNCTION);
    void* handle = Open(icc.data, icc.size);
    if (!handle) return Vyk::FailFmt<nullptr>("{} - Failed loading profile from buffer", VYK_FUNCTION);
    return std::make_shared<VYKColorManagementProfileLCMS>(icc, id, shouldCopy, fileName, handle);
}

std::shared_ptr<const VYKColorManagementProfile> VYKColorManagementProfileLCMS::Create_VykWideGamut()
{
    // The toggle is read at each call, so a profile made earlier keeps its primaries when the
    // toggle changes.
    return Create_VykWideGamut(Vyk::FeatureToggles::IsEnabled(Vyk::FeatureToggles::Key::WideGamutIsProPhoto));
}

std::shared_ptr<const VYKColorManagementProfile> VYKColorManagementProfileLCMS::Create_VykWideGamut(
    bool proPhotoPrimaries)
{
    std::string bytes = Vyk::MakeWideGamutProfile(proPhotoPrimaries);
    // The bytes lie in a local string that ends with this call, so the new profile must have its
    // own copy.
    return Create_FromICCProfile({bytes.size(), bytes.data()}, VYKColorManagementProfileID::VykWideGamut,
                                 ShouldCopy::Yes, "UnusedFilenameParamWeVykHardcodeWideGamutProfile");
}

// This covers the default context of Little CMS, for calls that name none. The context from
// GetContext has its handler from the start and doesn't depend on this.
void VYKColorManagementProfileLCMS::InitializeLCMSErrorHandler()
{
    static std::once_flag once;
    std::call_once(once, [] { cmsSetLogErrorHandler(LCMSLogger); });
}

void* VYKColorManagementProfileLCMS::GetCMSProfile(VYKColorManagementAPI_ID api) const
{
    // The handle is only lent: it stays valid as long as this object and must not be closed by the
    // caller.
    return api == GetAPI_ID() ? handle_ : nullptr;
}

std::string VYKColorManagementProfileLCMS::GetDescription() const
{
    const auto read = [this](wchar_t* buffer, cmsUInt32Number size) {
        return cmsGetProfileInfo(handle_, cmsInfoDescription, cmsNoLanguage, cmsNoCountry, buffer, size);
    };
    // Without a buffer, Little CMS returns the size it needs, in bytes and with the final zero.
    // Where wchar_t has 4 bytes, "sRGB" gives 20, so the string gets 5 characters. Zero means that
    // there is no description, and the empty text then counts as a failure.
    const cmsUInt32Number size = read(nullptr, 0);
    std::wstring text(size / sizeof(wchar_t), L'\0');
    if (text.empty() || read(text.data(), size) == 0)
    {
        Vyk::LogErrorFmt("{} - failed getting color profile description", VYK_FUNCTION);
        return {};
    }
    // Drops the final zero, and whatever follows an earlier one.
    text.resize(std::wcslen(text.c_str()));
    // Old profiles have bytes, which Little CMS widens with their sign.
    const auto isSigned = [](wchar_t character) { return static_cast<char32_t>(character) > 0x10FFFF; };
    if (!text.empty() && std::ranges::none_of(text, isSigned)) return Vyk::ToUTF8(text);
    // Reached for an empty name too, since the Unicode one may still be filled.
    const std::u16string unicode = ReadUnicodeName(GetVYKICCProfile());
    // Narrowing each character to char brings back the byte of the profile: 0xFFFFFFE9 becomes
    // 0xE9 again. Only then can the encoding of the bytes be dealt with.
    return unicode.empty() ? Vyk::ConvertToUTF8IfNeeded(std::string(text.begin(), text.end()))
                           : Vyk::ToUTF8(Vyk::FromUTF16(unicode));
}

VYKIccColorSpaceSignature VYKColorManagementProfileLCMS::GetIccColorSpaceSignature() const
{
    // A plain cast, so the values of the enum must remain the signatures that Little CMS uses.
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
    // What Little CMS writes depends on the tags that were read before, and others read them meanwhile.
    const VYKICCProfile& icc = GetVYKICCProfile();
    // A profile without bytes of its own is looked up among the hard-coded ones by its ID.
    const auto [data, length] = icc.data ? std::pair<const void*, std::size_t>(icc.data, icc.size)
                                         : Vyk::GetHardCodedICCProfile(GetID());
    const std::unique_ptr<void, decltype(&cmsCloseProfile)> profile(Open(data, length), cmsCloseProfile);
    cmsUInt32Number size = 0;
    // The first pass, without a buffer, only computes the size. The second one takes that size as
    // the capacity of the buffer, so nothing may change the profile in between.
    if (!profile || !cmsSaveProfileToMem(profile.get(), nullptr, &size))
    {
        Vyk::LogErrorFmt("{} - cannot compute the required buffer length to compute the ICC profile data",
                         VYK_FUNCTION);
        return {};
    }
    std::vector<std::uint8_t> bytes(size);
    if (!cmsSaveProfileToMem(profile.get(), bytes.data(), &size))
    {
        Vyk::LogErrorFmt("{} - failed computing the ICC profile data", VYK_FUNCTION);
        return {};
    }
    return {bytes.data(), static_cast<int>(size)};
}
