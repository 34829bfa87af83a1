/*
 * Supplies pairs of getter and setter for tags that don't map to a single XMP field by plain
 * copying: they span several fields, need a conversion or have a fallback. A getter reads the
 * schema and returns no value where the packet has nothing usable. A setter receives the new
 * value, or none to clear the fields, and returns false if the value doesn't fit. Tags that are
 * read but not written this way share ReadOnlyXmpSetter. GPS values go through two helpers that
 * write related fields together.
 */
#include "Metadata/Model/XmpHandlers.h"

#include <Vyk/Metadata/Xmp/XmpFlash.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/LensTexts.h"
#include "Metadata/Model/GpsFraction.h"
#include "Metadata/Model/SchemaAccessors.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Vyk
{

using Metadata::TagId;
using Metadata::TagValue;
using Metadata::XMPComplexPropertyAccessor;
using OptionalValue = std::optional<TagValue>;

namespace
{

constexpr int kNightScene = 3;

Rational_T<int> ToAltitudeFraction(double metres)
{
    using Limits = std::numeric_limits<int>;
    const double numerator = std::round(metres * Metadata::kGpsDenominator);
    // Clamped while still a double, because converting one that is out of range to int is
    // undefined. Rounding comes first, as the conversion alone would cut off the fraction: 1234.6
    // becomes 1235, not 1234.
    return {static_cast<int>(std::clamp<double>(numerator, Limits::min(), Limits::max())),
            Metadata::kGpsDenominator};
}

}  // namespace

namespace Metadata
{

// Altitude and reference are set or cleared together: the number means little without the
// reference that says how to read it. A null item stands for removal.
static bool UpdateXmpGPSAltitude(XMP::XMPExifSchema& exif, const OptionalValue& value)
{
    const bool stored = StoreContent<GPSAltitudeItem>(value, [&exif](const GPSAltitudeItem* item) {
        exif.exif_GPSAltitude = item ? std::optional(ToAltitudeFraction(item->altitude)) : std::nullopt;
        exif.exif_GPSAltitudeRef = item ? std::optional(item->reference) : std::nullopt;
    });
    if (!stored) LogErrorFmt("{}: data conversion failed.", VYK_FUNCTION);
    return stored;
}

// Stores each coordinate as one text. The separate references are cleared even when a position is
// set, since an old "S" could otherwise contradict a new text that ends with "N".
static bool UpdateXmpGPSDegrees(XMP::XMPExifSchema& exif, const OptionalValue& value)
{
    const bool stored =
        StoreContent<GPSLatitudeAndLongitude>(value, [&exif](const GPSLatitudeAndLongitude* position) {
            exif.exif_GPSLatitude = position ? std::optional(position->latitude.ToString()) : std::nullopt;
            exif.exif_GPSLongitude = position ? std::optional(position->longitude.ToString()) : std::nullopt;
            // The texts end with their letters.
            exif.exif_GPSLatitudeRef.reset();
            exif.exif_GPSLongitudeRef.reset();
        });
    if (!stored) LogErrorFmt("{}: data conversion failed.", VYK_FUNCTION);
    return stored;
}

}  // namespace Metadata

XMPComplexPropertyAccessor FlashHandler()
{
    return {[](const XMP::FullSchema& schema) -> OptionalValue {
                // Takes the whole schema and not one field; without a flash value there is nothing
                // to convert.
                const auto flash = Metadata::GetExifFlashValueFromXmp(schema);
                return flash ? ConvertFlashToString(*flash) : std::nullopt;
            },
            ReadOnlyXmpSetter};
}

XMPComplexPropertyAccessor GPSAltitudeHandler()
{
    return {[](const XMP::FullSchema& schema) -> OptionalValue {
                return Metadata::LoadGPSAltitudeFromXmp(schema.exif);
            },
            [](XMP::FullSchema& schema, const OptionalValue& value) {
                return Metadata::UpdateXmpGPSAltitude(schema.exif, value);
            }};
}

XMPComplexPropertyAccessor GPSDegreesXMPHandler()
{
    return {[](const XMP::FullSchema& schema) -> OptionalValue {
                return Metadata::LoadGPSDegreesFromXmp(schema.exif);
            },
            [](XMP::FullSchema& schema, const OptionalValue& value) {
                return Metadata::UpdateXmpGPSDegrees(schema.exif, value);
            }};
}

XMPComplexPropertyAccessor ImageCreatorHandler()
{
    using Names = std::vector<std::string>;
    return {[](const XMP::FullSchema& schema) -> OptionalValue {
                // Tells apart two cases: no creators at all give no value, while creators without
                // names give an empty list.
                if (schema.iptc.plus_ImageCreator.empty()) return {};
                Names names;
                for (const XMP::ImageCreatorDetail& creator : schema.iptc.plus_ImageCreator)
                    if (creator.plus_ImageCreatorName) names.push_back(*creator.plus_ImageCreatorName);
                return names;
            },
            [](XMP::FullSchema& schema, const OptionalValue& value) {
                return StoreContent<Names>(value,
                                           [&creators = schema.iptc.plus_ImageCreator](const Names* names) {
                                               // The new names replace the whole list, and a null
                                               // pointer leaves it empty. Other details of earlier
                                               // creators go with them, as the new entries hold
                                               // nothing but a name.
                                               creators.clear();
                                               if (!names) return;
                                               for (const std::string& name : *names)
                                                   creators.push_back({name, std::nullopt});
                                           });
            }};
}

XMPComplexPropertyAccessor ISOAccessor()
{
    return {[](const XMP::FullSchema& schema) -> OptionalValue {
                // The newer property wins where a packet has both.
                if (schema.exif.exifEX_PhotographicSensitivity)
                    return *schema.exif.exifEX_PhotographicSensitivity;
                // Needed before front(), which is undefined for an empty list. Of several ratings
                // the first one counts.
                if (schema.exif.exif_ISOSpeedRatings.empty()) return {};
                return schema.exif.exif_ISOSpeedRatings.front();
            },
            ReadOnlyXmpSetter};
}

XMPComplexPropertyAccessor KeywordsHandler()
{
    return {[](const XMP::FullSchema& schema) -> OptionalValue {
                HierarchicalKeywords keywords = Metadata::GetKeywords(schema);
                // An empty list is reported as no value, so that an image without keywords looks
                // like one without the tag.
                if (keywords.empty()) return {};
                return keywords;
            },
            [](XMP::FullSchema& schema, const OptionalValue& value) {
                // Removal is settled first; after it, a null pointer from get_if can only mean a
                // value of the wrong type, which is refused.
                if (!value) return Metadata::SetKeywords(schema, std::nullopt);
                const auto* keywords = std::get_if<HierarchicalKeywords>(&*value);
                return keywords && Metadata::SetKeywords(schema, *keywords);
            }};
}

// Texts that merely say that the lens is unknown are read as no value. The setter is the plain one
// for this field and doesn't apply that test.
XMPComplexPropertyAccessor LensModelAccessor()
{
    return {[](const XMP::FullSchema& schema) -> OptionalValue {
                const XMP::OptionalText& name = schema.exif.exifEX_LensModel;
                if (!name || IsUnknownLens(*name)) return {};
                return *name;
            },
            IPTCAccessor<&XMP::XMPExifSchema::exifEX_LensModel>().set};
}

// Reads the modification date and falls back to the metadata date, but writes both, so that the
// fallback doesn't keep an older moment. If the first write fails, the second isn't tried.
XMPComplexPropertyAccessor ModifyTimeAccessor()
{
    return {[](const XMP::FullSchema& schema) -> OptionalValue {
                return schema.basic.xmp_ModifyDate ? schema.basic.xmp_ModifyDate
                                                   : schema.basic.xmp_MetadataDate;
            },
            [](XMP::FullSchema& schema, const OptionalValue& value) {
                return WriteMember(schema.basic.xmp_ModifyDate, value) &&
                       WriteMember(schema.basic.xmp_MetadataDate, value);
            }};
}

XMPComplexPropertyAccessor OrientationHandler()
{
    return {ConvertingAccessor<&XMP::XMPTiffSchema::tiff_Orientation, TagId::Orientation>().get,
            [](XMP::FullSchema& schema, const OptionalValue& value) {
                const auto* name = value ? std::get_if<std::string>(&*value) : nullptr;
                const std::optional<int> code = name ? ConvertOrientationFromString(*name) : std::nullopt;
                // No value passes with an empty code and clears the field. A name that can't be
                // converted, or a value that isn't text, is refused before the field changes.
                if (value && !code) return false;
                schema.tiff.tiff_Orientation = code;
                return true;
            }};
}

XMPComplexPropertyAccessor ProgramExposureHandler()
{
    return {[](const XMP::FullSchema& schema) -> OptionalValue {
                // Comes before the exposure program, so a night scene is reported even if that
                // field names another program. A missing scene type doesn't equal the constant and
                // falls through.
                if (schema.exif.exif_SceneCaptureType == kNightScene)
                    return std::optional(Metadata::ExposureProgram::NightScene);
                const std::optional<int> code = schema.exif.exif_ExposureProgram;
                return code ? Metadata::ConvertExifExposureProgramValue(*code) : std::nullopt;
            },
            ReadOnlyXmpSetter};
}

XMPComplexPropertyAccessor RatingAccessor()
{
    return {[](const XMP::FullSchema& schema) -> OptionalValue { return schema.iptc.xmp_Rating; },
            [](XMP::FullSchema& schema, const OptionalValue& value) {
                const int* rating = value ? std::get_if<int>(&*value) : nullptr;
                // Checked before anything is written, so a rating out of range leaves the schema
                // as it was. For a removal the pointer is null and the check is skipped.
                if (rating && !Metadata::IsRatingValueValid(*rating)) return false;
                if (!WriteMember(schema.iptc.xmp_Rating, value)) return false;
                // Dropped once the new rating is stored, since these older copies would contradict
                // it; a failed write keeps them.
                schema.undocumented.MicrosoftPhoto_Rating.reset();
                schema.undocumented.MicrosoftPhotoLegacy_Rating.reset();
                return true;
            }};
}

XMPComplexPropertyAccessor SerialNumberAccessor()
{
    return {[](const XMP::FullSchema& schema) -> OptionalValue {
                // The EXIF field comes first. An empty text is passed over, so that it doesn't
                // hide a number in the other field.
                for (const XMP::OptionalText* number :
                     {&schema.exif.exifEX_BodySerialNumber, &schema.aux.aux_SerialNumber})
                    if (*number && !(*number)->empty()) return **number;
                return {};
            },
            ReadOnlyXmpSetter};
}

}  // namespace Vyk
