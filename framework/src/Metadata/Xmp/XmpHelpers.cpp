/*
 * Reads and writes the few properties of a packet that have a meaning of their own here: colour
 * label, rating, orientation and the Camera Raw settings. The getters fall back to a neutral value
 * when a property is missing or cannot be read. The setters check their argument before they touch
 * the packet and mostly report failure through their result.
 */
#include <Vyk/Foundation/Geometry/ImageOrientation.h>
#include <Vyk/Metadata/Model/Orientation.h>
#include <Vyk/Metadata/Xmp/XmpHelpers.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Xmp/VisitProperties.h"

#include <algorithm>
#include <iterator>
#include <ostream>
#include <stdexcept>
#include <string>
#include <vector>

namespace Vyk::XmpHelpers
{

namespace
{

using namespace XmpNamespace;

constexpr const char* kLabelName = "Label";
constexpr const char* kRatingName = "Rating";
constexpr const char* kOrientationName = "Orientation";

constexpr int kRejected = -1;
constexpr int kMostStars = 5;

/// By their number. The first stands for the absence of a label.
constexpr const char* kLabelTexts[] = {"None", "Red", "Yellow", "Green", "Blue", "Purple"};

// An absent property counts as success; the result of DeleteProperty matters only when there was
// something to delete.
bool DeleteIfPresent(XmpMeta& packet, const URI& ns, const char* name)
{
    return !packet.DoesPropertyExist(ns, name) || packet.DeleteProperty(ns, name);
}

}  // namespace

std::ostream& operator<<(std::ostream& stream, const ColorLabel& label)
{
    // A negative label turns into a huge number here and so also fails the bounds test below.
    const auto number = static_cast<std::size_t>(label);
    return stream << (number < std::size(kLabelTexts) ? kLabelTexts[number] : "IMPOSSIBLE");
}

ColorLabel GetColorLabel(const XmpMeta& packet)
{
    Value text;
    if (!packet.GetProperty(kXmp, kLabelName, ValueType::String, text)) return ColorLabel::None;
    // The comparison is exact, including case. Any other text reads as None, although the packet
    // still holds it.
    const auto found = std::find(std::begin(kLabelTexts), std::end(kLabelTexts), text.AsString());
    return found == std::end(kLabelTexts) ? ColorLabel::None : static_cast<ColorLabel>(found - kLabelTexts);
}

bool SetColorLabel(XmpMeta& packet, ColorLabel label)
{
    // None is expressed by the absence of the property; the text "None" is not written.
    if (label == ColorLabel::None)
    {
        if (DeleteIfPresent(packet, kXmp, kLabelName)) return true;
        return FailFmt("{} - failed removing xmp:Label tag", VYK_FUNCTION);
    }
    const auto number = static_cast<std::size_t>(label);
    // Unlike the other failures here, a label outside the table raises an exception instead of
    // returning false.
    if (number >= std::size(kLabelTexts)) throw std::out_of_range("bimap<>: invalid key");
    return packet.SetProperty(kXmp, kLabelName, kLabelTexts[number]);
}

int GetRating(const XmpMeta& packet)
{
    Value rating;
    // The stored number is returned as it is, without the range test that SetRating makes.
    if (packet.GetProperty(kXmp, kRatingName, ValueType::Integer, rating)) return rating.AsInt();
    LogDebugFmt("{} - unable to read a Rating value", VYK_FUNCTION);
    return 0;
}

bool SetRating(XmpMeta& packet, int rating)
{
    if (rating < kRejected || rating > kMostStars)
        return FailFmt("{} - invalid rating given ({}), must be in range [{}, {}]", VYK_FUNCTION, rating,
                       kRejected, kMostStars);
    // The new rating goes in before the other ones are removed, so a failure here leaves those in
    // place.
    if (!packet.SetProperty(kXmp, kRatingName, rating))
        return FailFmt("{} - failed setting xmp:Rating tag", VYK_FUNCTION);
    // They would tell the old rating.
    for (const URI& ns : {kMicrosoftPhoto, kMicrosoftPhotoLegacy})
    {
        if (DeleteIfPresent(packet, ns, kRatingName)) continue;
        return FailFmt("{} - failed removing MicrosoftPhoto:Rating tag", VYK_FUNCTION);
    }
    return true;
}

// A missing orientation and an invalid one both give the default ImageOrientation; only the log
// tells them apart.
ImageOrientation GetOrientation(const XmpMeta& packet)
{
    Value code;
    if (!packet.GetProperty(kTiff, kOrientationName, ValueType::Integer, code))
    {
        LogDebugFmt("{} - no readable orientation in XMP", VYK_FUNCTION);
        return {};
    }
    ImageOrientation orientation;
    if (ToImageOrientation(code.AsInt(), orientation)) return orientation;
    LogDebugFmt("{} - invalid orientation value found in XMP: {}", VYK_FUNCTION, code.AsInt());
    return {};
}

bool SetOrientation(XmpMeta& packet, ImageOrientation orientation)
{
    int code = 0;
    if (FromImageOrientation(orientation, code)) return packet.SetProperty(kTiff, kOrientationName, code);
    return FailFmt("{} - unknown orientation", VYK_FUNCTION);
}

// Deletes property by property during the visit. After the first failure the visit goes on but
// deletes nothing more, so one failure is logged.
bool RemoveCameraRawSettings(XmpMeta& packet)
{
    bool isRemoved = true;
    // The name is captured from outside the lambda, so that the message names this function and
    // not the lambda.
    VisitProperties(packet, [&, function = VYK_FUNCTION](const URI& ns, const std::string& path, bool) {
        if (isRemoved && ns == kCrs && !packet.DeleteProperty(ns, path))
            isRemoved = FailFmt("{}: Failed to remove crs item {}.", function, path);
    });
    return isRemoved;
}

// A packet without Camera Raw settings is left alone and gives false, so that this mark does not
// become its first crs property.
bool MarkRawCorrectionsAsApplied(XmpMeta& packet)
{
    return packet.UsesNameSpace(kCrs) && packet.SetProperty(kCrs, "AlreadyApplied", true);
}

}  // namespace Vyk::XmpHelpers
