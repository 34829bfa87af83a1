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

OrientationType GetShownOrientation(const VYKExif& exif)
{
    Value number;
    if (XmpMeta::CreateFromExifOrEmpty(exif)->GetProperty(XmpNamespace::kTiff, "Orientation",
                                                          ValueType::Integer, number))
        if (const auto orientation = ExifOrientationValueToOrientationType(number.AsInt()))
            return *orientation;
    return GetOrientation(&exif).value_or(OrientationType::Turns0);
}

bool MarkAsUpright(VYKExif& exif)
{
    constexpr int kUpright = 1;
    XmpMeta packet;
    if (packet.LoadFromExif(&exif, nullptr).code == XmpMeta::LoadStatusCode::Success &&
        packet.DoesPropertyExist(XmpNamespace::kTiff, "Orientation") &&
        !(packet.SetProperty(XmpNamespace::kTiff, "Orientation", kUpright) && packet.SaveToExif(&exif)))
        return false;
    return !exif.GetTagValue(Tags::kOrientation).IsValid() || exif.SetTagValue(Tags::kOrientation, kUpright);
}

bool MarkAsTurned(VYKExif& exif, OrientationType turn)
{
    const auto number = static_cast<std::uint32_t>(turn);
    return MarkAsUpright(exif) &&
           SetExifTag(exif, Tags::kVykUprightTurn, sizeof(number), &number, kPropertyTypeLong, kPrivateTag);
}

std::optional<OrientationType> GetTurnBack(const VYKExif& image, const VYKExif& file)
{
    const auto turn = image.GetTagValueIfPresent<unsigned int>(Tags::kVykUprightTurn);
    if (!turn || GetShownOrientation(file) == OrientationType::Turns0) return std::nullopt;
    const auto orientation = static_cast<OrientationType>(*turn);
    // The others undo themselves.
    if (orientation == OrientationType::Turns1) return OrientationType::Turns3;
    return orientation == OrientationType::Turns3 ? OrientationType::Turns1 : orientation;
}

}  // namespace Vyk
