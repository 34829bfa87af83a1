/*
 * Finds the orientation an image is shown with and keeps its two records, the EXIF tag and the XMP
 * property, in step. FindShownCode is the common source: it asks both places in an order that
 * depends on isRaw. MarkAsUpright resets the records, MarkAsTurned also stores the turn in a
 * private tag, and GetTurnBack reads that tag to give the turn that undoes it.
 */
#include "Metadata/Exif/UprightTags.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Exif/TagSetters.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpNamespaces.h>

#include "Metadata/Exif/TagPaths.h"

namespace Vyk
{

namespace
{

int ReadExifCode(const VYKExif& exif)
{
    // 0 stands for a missing or unreadable tag. It lies outside 1 to 8, so FindShownCode moves on
    // to the other place.
    return exif.GetTagValueIfPresent<int>(Tags::kOrientation).value_or(0);
}

int ReadXmpCode(const VYKExif& exif)
{
    Value code;
    XmpMeta::CreateFromExifOrEmpty(exif)->GetProperty(XmpNamespace::kTiff, "Orientation", ValueType::Integer,
                                                      code);
    return code.AsInt();
}

/// From 1 to 8; nothing where no place names an orientation.
std::optional<int> FindShownCode(const VYKExif& exif, bool isRaw)
{
    // With 6 in EXIF and 8 in XMP, a raw image gives 8 and any other gives 6. A code out of range,
    // such as 9, is skipped like a missing one.
    for (const auto read : {isRaw ? ReadXmpCode : ReadExifCode, isRaw ? ReadExifCode : ReadXmpCode})
        if (const int code = read(exif); code >= 1 && code <= 8) return code;
    return std::nullopt;
}

}  // namespace

OrientationType GetShownOrientation(const VYKExif& exif, bool isRaw)
{
    const auto code = FindShownCode(exif, isRaw);
    // The dereference rests on FindShownCode returning only codes from 1 to 8.
    return code ? *ExifOrientationValueToOrientationType(*code) : OrientationType::Turns0;
}

OrientationType GetShownOrientation(const VYKExif& exif)
{
    return GetShownOrientation(exif, VYKExif_IsLinear(exif));
}

bool SynchronizeOrientation(const VYKExif& source, VYKExif& output)
{
    const auto code = FindShownCode(source, VYKExif_IsLinear(source));
    // With no code found, output is left alone and the call succeeds. The tag is written only if
    // it differs.
    return !code || ReadExifCode(output) == *code || output.SetTagValue(Tags::kOrientation, *code);
}

bool ReplaceOrientation(int code, XmpMeta& packet)
{
    // A list could not become a number.
    return !packet.DoesPropertyExist(XmpNamespace::kTiff, "Orientation") ||
           (packet.DeleteProperty(XmpNamespace::kTiff, "Orientation") &&
            packet.SetProperty(XmpNamespace::kTiff, "Orientation", code));
}

bool MarkAsUpright(VYKExif& exif)
{
    constexpr int kUpright = 1;
    XmpMeta packet;
    // XMP goes first, and a failure there returns before the EXIF tag is touched. Neither place
    // gains an orientation it did not have.
    if (packet.LoadFromExif(&exif, nullptr).code == XmpMeta::LoadStatusCode::Success &&
        packet.DoesPropertyExist(XmpNamespace::kTiff, "Orientation") &&
        !(ReplaceOrientation(kUpright, packet) && packet.SaveToExif(&exif)))
        return false;
    return !exif.GetTagValue(Tags::kOrientation).IsValid() || exif.SetTagValue(Tags::kOrientation, kUpright);
}

bool MarkAsTurned(VYKExif& exif, OrientationType turn)
{
    const auto number = static_cast<std::uint32_t>(turn);
    // The turn is recorded only once the image is marked upright.
    return MarkAsUpright(exif) &&
           SetExifTag(exif, Tags::kVykUprightTurn, sizeof(number), &number, kPropertyTypeLong, kPrivateTag);
}

std::optional<OrientationType> GetTurnBack(const VYKExif& image, const VYKExif& file)
{
    const auto turn = image.GetTagValueIfPresent<unsigned int>(Tags::kVykUprightTurn);
    // Nothing needs turning back if the file itself is shown unturned.
    if (!turn || GetShownOrientation(file) == OrientationType::Turns0) return std::nullopt;
    const auto orientation = static_cast<OrientationType>(*turn);
    // The others undo themselves.
    if (orientation == OrientationType::Turns1) return OrientationType::Turns3;
    return orientation == OrientationType::Turns3 ? OrientationType::Turns1 : orientation;
}

}  // namespace Vyk
