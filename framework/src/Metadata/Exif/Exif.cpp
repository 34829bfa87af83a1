/*
 * Wraps a VYKExif in a class whose properties are reached by text keys or by paths. Text keys are
 * first parsed into a VYKPropertyID, and the work is then done on the wrapped EXIF. Reading
 * something absent gives an empty result, a failed write is logged and returns false, and a failed
 * copy or a malformed key for removal throws. The ICC profile is handled apart, as a ColorSpace.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Foundation/Errors/Exceptions.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Exif/ExifMap.h>
#include <Vyk/Metadata/Exif/TagInterpretation.h>
#include <Vyk/Metadata/Exif/TypedValues.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <fmt/format.h>

namespace Vyk
{

Exif::Exif() { VYKExif_Create(&exif_); }

Exif::Exif(const VYKExif& exif) : exif_(exif) {}

Exif::Exif(const Exif& other)
{
    if (!VYKExif_Copy(&other.exif_, &exif_, true))
        throw RuntimeFailureException(fmt::format("{}::{} : Couldn't copy Exif", VYK_FUNCTION, __LINE__));
}

Exif& Exif::operator=(const Exif& other)
{
    // Tested before anything is cleared, so that a failed assignment leaves the target with its
    // own tags.
    if (!other.exif_.IsValid())
        throw RuntimeFailureException(fmt::format("{}::{} : Couldn't copy Exif", VYK_FUNCTION, __LINE__));
    // This also covers assignment to itself, where clearing the target would empty the source.
    if (exif_.HasSameProperties(other.exif_)) return *this;
    // A copy adds to what is there, and tags of another image must not stay.
    if (exif_.IsValid()) VYKExif_Clear(&exif_);
    VYKExif_Copy(&other.exif_, &exif_, true);
    return *this;
}

Exif::~Exif() = default;

// A text that is no path stands for no property, rather than for what could be read of it.

Value Exif::GetValue(const std::string& key) const
{
    VYKPropertyID path;
    return path.FromString(key) ? GetValue(path) : Value();
}

Value Exif::GetValue(const VYKPropertyID& path) const
{
    const VYKPropertyItem* item = nullptr;
    // The size is looked at only once the item was found. An item without data is treated like a
    // missing one.
    const bool hasData = VYKExif_GetPropertyItemReference(&exif_, path, &item) && item->size > 0;
    return hasData ? PropertyItemToValue(item, false) : Value();
}

bool Exif::SetValue(const std::string& key, const Value& value)
{
    VYKPropertyID path;
    if (path.FromString(key) && exif_.SetTagValue(path, value)) return true;
    return FailFmt("{}: failed to set tag {}", VYK_FUNCTION, key);
}

// The caller receives a reference of its own. The standard color spaces are shared objects and
// therefore retained first, while an embedded profile gets a new object. Any other profile ID is
// logged and gives null.
const ColorSpace* Exif::GetICCProfileCopy() const
{
    using ID = VYKColorManagementProfileID;
    const auto share = [](const ColorSpace& colorSpace) {
        colorSpace.Retain();
        return &colorSpace;
    };
    switch (ReadDeducedICCProfileIDFromExif(exif_))
    {
        case ID::sRGB: return share(ColorSpace::sRGBColorSpace());
        case ID::AdobeRGB: return share(ColorSpace::AdobeRGBColorSpace());
        case ID::Embedded:
            return new ColorSpace(
                VYKColorManagementProfile::Create_FromExif(exif_, VYKColorManagementAPI_ID::LCMS));
        default:
            return FailFmt<nullptr>("{}::{} : Error in color space creation from exif.", VYK_FUNCTION,
                                    __LINE__);
    }
}

bool Exif::SetICCProfile(const ColorSpace& colorSpace)
{
    // A color space may have no profile to offer; then the EXIF isn't touched.
    const auto profile = colorSpace.GetVYKColorManagementProfile();
    return profile && profile->SetToVYKExif(exif_);
}

bool Exif::HasKey(const std::string& key) const
{
    VYKPropertyID path;
    return path.FromString(key) && exif_.HasTag(path);
}

void Exif::RemoveValue(const std::string& key)
{
    VYKPropertyID path;
    // Here a malformed key throws, unlike in the other methods. Whether the property was there to
    // remove isn't reported.
    if (!path.FromString(key)) RuntimeFailureException::Raise("cannot remove EXIF property %s", key.c_str());
    exif_.RemoveTag(path);
}

// Adds to the keys already in the set, while GetAllSupportedKeys replaces them.
void Exif::GetAllKeys(std::set<std::string>& keys) const
{
    exif_.EnumerateTags(VYKExif::kAllTags, [&](const VYKPropertyID& path, const VYKExif&) {
        keys.insert(path.ToString());
        return true;
    });
}

void Exif::GetAllSupportedKeys(std::set<std::string>& keys) const
{
    keys = ExifMap::GetTheMap().GetAllSupportedKeys();
}

std::string Exif::GetDescriptionForKey(const std::string& key) const
{
    VYKPropertyID path;
    const VYKPropertyItem* item = nullptr;
    // The item is set only if the lookup succeeds, so the result is tested before the item is
    // interpreted.
    const bool found = path.FromString(key) && VYKExif_GetPropertyItemReference(&exif_, path, &item);
    return found ? FindTIFFTagInterpretation(item) : std::string();
}

std::uint32_t Exif::GetCount() const { return exif_.GetPropertyItemsCount(); }

}  // namespace Vyk
