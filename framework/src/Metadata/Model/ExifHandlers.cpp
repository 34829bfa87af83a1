/*
 * Builds the pairs of functions, one to read and one to write, through which the tag table reaches
 * EXIF values that need more than one plain property. Small templates fit ordinary readers and
 * writers to the common signature, while lambdas serve the tags that also need the tag's id or its
 * table entry. Readers give an empty value when there is nothing to show. Writers give false for a
 * value of the wrong type, and tags that are read but not written share a writer that refuses
 * everything.
 */
#include "Metadata/Model/ExifHandlers.h"

#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/KeyTexts.h>
#include <Vyk/Metadata/Model/TagAccess.h>

#include "Core/JpegImageSize.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Iptc/IptcDates.h"
#include "Metadata/Model/ExifTagReaders.h"

namespace Vyk
{

using Metadata::ExifComplexPropertyAccessor;
using Metadata::InternalTagInfo;
using Metadata::TagId;
using Metadata::TagValue;
using OptionalValue = std::optional<TagValue>;

namespace
{

// Drops the table entry and the tag id, which Read has no use for. An empty result stays empty
// when it is converted to a TagValue.
template <auto Read>
OptionalValue GetWith(const VYKExif& exif, const InternalTagInfo&, TagId)
{
    return Read(exif);
}

/// Refuses a value that holds anything else.
template <class Content, auto Write>
bool SetWith(TagId, const TagValue& value, const InternalTagInfo&, VYKExif& exif)
{
    // Gives null when the value holds another type, so Write is not called and the EXIF data stay
    // untouched.
    const auto* content = std::get_if<Content>(&value);
    return content && Write(*content, exif);
}

// Brings the arguments into the order that the shared setter expects and leaves out the tag id.
bool DefaultSetter(TagId, const TagValue& value, const InternalTagInfo& info, VYKExif& exif)
{
    return Metadata::DefaultExifSetter(value, info, exif);
}

/// For tags that have no property of their own to write to.
bool RefuseExifWrite(TagId, const TagValue&, const InternalTagInfo&, VYKExif&) { return false; }

std::optional<int> ReadRating(const VYKExif& exif) { return exif.GetTagValueIfPresent<int>(Tags::kRating); }

bool WriteRating(int rating, VYKExif& exif)
{
    const std::string function = "Vyk::RatingExifHandler::<lambda_2>::operator ()";
    // Comes first, so an invalid rating neither changes nor removes the one that is stored.
    if (!Metadata::IsRatingValueValid(rating))
        return FailFmt("{}: failed to set Rating as the value is invalid.", function);
    if (rating >= 0) return exif.SetTagValue(Tags::kRating, rating);
    LogWarningFmt("{}: value {} is not set to tag {} due to the tag type. The tag is removed.", function,
                  rating, Tags::kRating.ToString());
    // Without this the former rating would stay and contradict the new one. The removal counts as
    // success, and a later read finds no rating.
    exif.RemoveTag(Tags::kRating);
    return true;
}

// Writes to the property that the lens model reader tries first, so the new name comes before one
// made from the lens data.
bool WriteLensModel(const std::string& name, VYKExif& exif)
{
    return exif.SetTagValue(Tags::kVykLensName, Trim(name, " "));
}

std::optional<std::string> ReadColorspace(const VYKExif& exif)
{
    // No default profile is wanted here: an image without one should show no color space rather
    // than an assumed one.
    const auto profile = VYKColorManagementProfile::Create_FromExif_NoDefault(exif);
    if (!profile) return {};
    return profile->GetDescription();
}

std::optional<std::string> ReadEnginePresetSettings(const VYKExif& exif)
{
    return exif.GetTagValueIfPresent<std::string>(Tags::kSettings);
}

// Takes the orientation by name and stores its number. A name that cannot be converted fails
// before anything is written.
bool SetOrientation(TagId, const TagValue& value, const InternalTagInfo& info, VYKExif& exif)
{
    const auto* name = std::get_if<std::string>(&value);
    const std::optional<int> code = name ? ConvertOrientationFromString(*name) : std::nullopt;
    const std::optional<VYKPropertyID> path = info.GetExifAddress();
    if (!code || !path || !exif.SetTagValue(*path, *code)) return false;
    // The thumbnail has the same tag number in a directory of its own.
    const VYKPropertyID ofThumbnail = kThumbnailDirectory + path->GetTag();
    // An existing thumbnail orientation has to follow, or the thumbnail would be shown turned
    // differently from the image. A missing one is not added and does not count as a failure.
    return !exif.HasTag(ofThumbnail) || exif.SetTagValue(ofThumbnail, *code);
}

}  // namespace

ExifComplexPropertyAccessor ColorspaceExifHandler() { return {GetWith<ReadColorspace>, RefuseExifWrite}; }

ExifComplexPropertyAccessor ContactCreatorExifSettingsHandler()
{
    // The address comes from the table entry; an entry without one reads as empty.
    return {[](const VYKExif& exif, const InternalTagInfo& info, TagId) -> OptionalValue {
                const std::optional<VYKPropertyID> path = info.GetExifAddress();
                return path ? Metadata::ReadContactCreatorFromExif(exif, *path) : std::nullopt;
            },
            [](TagId, const TagValue& value, const InternalTagInfo& info, VYKExif& exif) {
                const auto* names = std::get_if<std::vector<std::string>>(&value);
                return names && Metadata::WriteContactCreatorToExif(*names, info.GetExifAddress(), exif);
            }};
}

ExifComplexPropertyAccessor DateTimeExifHandler()
{
    // The tag id is passed on because it selects which of the dates is meant. An id without a date
    // there makes the loader throw.
    return {[](const VYKExif& exif, const InternalTagInfo&, TagId tag) -> OptionalValue {
                return Metadata::LoadDateTimeTagFromExif(exif, tag);
            },
            [](TagId tag, const TagValue& value, const InternalTagInfo&, VYKExif& exif) {
                const auto* date = std::get_if<Metadata::DateTime>(&value);
                return date && Metadata::WriteDateTimeTagToExif(*date, exif, tag);
            }};
}

ExifComplexPropertyAccessor EnginePresetExifSettingsHandler()
{
    return {GetWith<ReadEnginePresetSettings>, DefaultSetter};
}

ExifComplexPropertyAccessor ExposureProgramExifHandler()
{
    // Needs the table entry to check whether the program found is an allowed value, so the plain
    // template does not fit.
    return {[](const VYKExif& exif, const InternalTagInfo& info, TagId) -> OptionalValue {
                return Metadata::ReadExposureProgramTagFromExif(exif, info);
            },
            RefuseExifWrite};
}

ExifComplexPropertyAccessor GPSAltitudeExifHandler()
{
    return {GetWith<Metadata::LoadGPSAltitudeFromExif>,
            SetWith<Metadata::GPSAltitudeItem, Metadata::WriteGPSAltitudeToExif>};
}

ExifComplexPropertyAccessor GPSDegreesExifHandler()
{
    return {GetWith<Metadata::LoadGPSDegreesFromExif>,
            SetWith<Metadata::GPSLatitudeAndLongitude, Metadata::WriteGPSDegreesToExif>};
}

ExifComplexPropertyAccessor ImageSizeExifHandler()
{
    // One reader serves width and height. It passes the recorded size to the JPEG search and gives
    // nothing if either number is missing or no JPEG size is found.
    return {
        [](const VYKExif& exif, const InternalTagInfo&, TagId tag) -> OptionalValue {
            const auto width = exif.GetTagValueIfPresent<std::uint32_t>(Tags::kVykImageWidth);
            const auto height = exif.GetTagValueIfPresent<std::uint32_t>(Tags::kVykImageHeight);
            if (!width || !height) return {};
            const auto size = FindJpegImageSize(exif, {static_cast<int>(*width), static_cast<int>(*height)});
            if (!size) return {};
            // Each tag other than ImageWidth gets the height, so the handler suits just these two
            // tags.
            return tag == TagId::ImageWidth ? size->GetWidth() : size->GetHeight();
        },
        DefaultSetter};
}

ExifComplexPropertyAccessor LensModelExifHandler()
{
    return {GetWith<Metadata::LoadLensModelFromExif>, SetWith<std::string, WriteLensModel>};
}

// Reading needs no special care, since the thumbnail matters just for writing.
ExifComplexPropertyAccessor OrientationExifHandler() { return {Metadata::DefaultExifGetter, SetOrientation}; }

ExifComplexPropertyAccessor RatingExifHandler() { return {GetWith<ReadRating>, SetWith<int, WriteRating>}; }

ExifComplexPropertyAccessor SerialNumberExifHandler()
{
    return {GetWith<Metadata::ReadSerialNumberTagFromExif>, RefuseExifWrite};
}

ExifComplexPropertyAccessor UserCommentExifHandler()
{
    return {GetWith<Metadata::ReadUserCommentTagFromExif>,
            SetWith<std::string, Metadata::WriteUserCommentTagToExif>};
}

}  // namespace Vyk
