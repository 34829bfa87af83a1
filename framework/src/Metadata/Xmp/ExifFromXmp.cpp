/*
 * Fills an Exif from an XMP packet, an ICC profile and the image size that the caller gives. The
 * packet is loaded first, then the profile is set, then the properties that the map knows are
 * copied one by one, and the keys that got a value are collected in a set. That set and the
 * caller's size decide at the end whether the size keys are written anew. A failure on the way
 * returns false and leaves in the Exif what was set before it.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Exif/ExifMap.h>
#include <Vyk/Metadata/Xmp/ExifFromXmp.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <climits>
#include <set>

namespace Vyk::XmpHelpers
{

namespace
{

using Keys = std::array<const char*, 3>;

// Helpers log under the name of the public function, which is the one a caller knows.
constexpr const char* kFunction = "Vyk::XmpHelpers::CreateFakeExifFromBuffer";

bool EmbedProfile(const void* data, unsigned int size, Exif& exif)
{
    // An image may come without a profile, so this is a warning and no failure.
    if (!data || size == 0)
    {
        LogWarningFmt("{}:: no ICC profile data available", kFunction);
        return true;
    }
    const SharedPtr<const ColorSpace> colorSpace(new ColorSpace(data, size));
    if (colorSpace->IsProfileCreated() && exif.SetICCProfile(*colorSpace)) return true;
    return FailFmt("{}:: error setting ICC profile from buffer of size {}", kFunction, size);
}

/// A value of the kind that the TIFF type asks for; invalid for types that no XMP property has.
Value MakeValue(std::uint16_t type)
{
    switch (type)
    {
        case kPropertyTypeByte:
        case kPropertyTypeShort:
        case kPropertyTypeLong:
        case kPropertyTypeSByte:
        case kPropertyTypeSShort:
        case kPropertyTypeSLong:
        case kPropertyTypeIfd: return 0;
        case kPropertyTypeAscii: return "";
        case kPropertyTypeRational:
        case kPropertyTypeSRational:
        case kPropertyTypeFloat:
        case kPropertyTypeDouble: return 0.0;
        // An invalid value makes Translate fail, and with it the whole import.
        default: return {};
    }
}

/// Copies one property of the packet. False when the whole packet is not to be trusted.
bool Translate(const XmpMeta& packet, const ExifMap::ExifAssociations& entry, Exif& exif,
               std::set<std::string>& written)
{
    // Entries must have a match, as it is used without a test.
    const XmpMatch& match = *entry.xmpMatch;
    // A missing property is no error, but its key stays out of the written set.
    if (!packet.DoesPropertyExist(match.namespaceUri, match.property)) return true;
    Value value = MakeValue(entry.type);
    if (!value.IsValid())
        return FailFmt("{}:: unknown type {} for exif key {}", kFunction, entry.type, entry.key);
    const bool isRational = entry.type == kPropertyTypeRational || entry.type == kPropertyTypeSRational;
    // Bad rational data ends the import, while other bad data below costs just the one property.
    if (isRational && !packet.GetRationalProperty(match.namespaceUri, match.property, value))
        return FailFmt("{}:: bad rational data for xmp key {}", kFunction, ToString(match));
    if (!isRational && !packet.GetProperty(match.namespaceUri, match.property, value))
    {
        LogWarningFmt("{}:: bad data for xmp key {} (type {}) exif {}", kFunction, ToString(match),
                      entry.type, entry.key);
        return true;
    }
    exif.SetValue(entry.key, value);
    written.insert(entry.key);
    return true;
}

/// The host knows the size of the image that it gives.
void OverwriteWithUser(Exif& exif, const char* name, const Keys& keys, const char* ownKey,
                       const std::set<std::string>& written, unsigned int userSize)
{
    // A size beyond int becomes 0: 3000000000 would not fit.
    const int size = userSize > INT_MAX ? 0 : static_cast<int>(userSize);
    const int packetSize = exif.GetValue(ownKey).AsInt();
    // The Exif may have held a size before the call, so an equal number counts only if the packet
    // wrote at least one of the keys. With 4000 from the packet and 4000 from the user nothing
    // changes; with 3000 from the user, all the keys become 3000.
    const bool isKnown = std::ranges::any_of(keys, [&](const char* key) { return written.contains(key); });
    if (isKnown && packetSize == size) return;
    LogWarningFmt("{}:: user image {} {} and xmp one {} do not match, using user one", VYK_FUNCTION, name,
                  size, packetSize);
    for (const char* key : keys)
        exif.SetValue(key, size);
}

}  // namespace

bool CreateFakeExifFromBuffer(const char* packet, unsigned int packetSize, const void* iccProfile,
                              unsigned int iccProfileSize, unsigned int width, unsigned int height,
                              Exif& exif)
{
    if (!packet) return FailFmt("{}:: null XMP buffer ptr given", kFunction);
    if (packetSize == 0)
    {
        LogWarningFmt("{}:: buffer size must be > 0", kFunction);
        return false;
    }
    XmpMeta xmp;
    const XmpMeta::LoadStatusCode status = xmp.LoadFromBuffer(packet, packetSize, nullptr).code;
    // A packet without data is accepted, so the profile and the user's size still get into the
    // Exif.
    if (status != XmpMeta::LoadStatusCode::Success && status != XmpMeta::LoadStatusCode::NoData)
        return FailFmt("{}:: error loading XMP data from buffer", kFunction);
    if (!EmbedProfile(iccProfile, iccProfileSize, exif)) return false;

    std::set<std::string> written;
    for (const ExifMap::ExifAssociations& entry : ExifMap::GetTheMap().GetAllSupportedXmpMatches())
        if (!Translate(xmp, entry, exif, written)) return false;
    // Must follow the loop, or values from the packet would replace the user's size.
    OverwriteWithUser(exif, "width", kImageWidthKeys, Exif::kMetaDataVykImageWidthKey, written, width);
    OverwriteWithUser(exif, "height", kImageHeightKeys, Exif::kMetaDataVykImageHeightKey, written, height);
    return true;
}

}  // namespace Vyk::XmpHelpers
