#include "Metadata/Model/TagTableRows.h"

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Model/ExifHandlers.h"
#include "Metadata/Model/SchemaAccessors.h"
#include "Metadata/Model/XmpHandlers.h"

#include <sstream>
#include <utility>

namespace Vyk::Metadata
{

namespace
{

using enum AccessType;
using enum LocationOrder;
using Basic = XMP::XMPBasicSchema;
using ContactInfo = XMP::ContactInformationStructure;
using ExifMirror = XMP::XMPExifSchema;
using IptcCore = XMP::XMPIPTCSchema;
using Shown = XMP::LocationStructure;
using TiffMirror = XMP::XMPTiffSchema;
using Undocumented = XMP::XMPUndocumentedSchema;

struct TableBuilder
{
    template <class... Places>
    void Add(TagId tag, AccessType access, TagType type, LocationOrder order, const Places&... places)
    {
        const std::string name = (std::ostringstream() << tag).str();
        rows.try_emplace(tag, name, access, type, order, std::vector<LocationInfo>{places...});
    }

    void Allow(TagId tag, std::vector<TagValue> values) { rows.at(tag).allowedValues = std::move(values); }

    std::map<TagId, InternalTagInfo> rows;
};

// The places of a tag, in short form

LocationInfo Exif(const VYKPropertyID& path) { return LocationInfo(path); }

/// Most accessors know their paths; the one given here then only marks the place.
LocationInfo Exif(const ExifComplexPropertyAccessor& accessor, const VYKPropertyID& path = VYKPropertyID(0))
{
    return {accessor, path};
}

LocationInfo Iptc(IPTCTag tag) { return LocationInfo(tag); }

template <auto Member>
LocationInfo Xmp()
{
    return {Location::XMP, IPTCAccessor<Member>()};
}

template <auto Member>
LocationInfo XmpIptc()
{
    return {Location::XMPIPTC, IPTCAccessor<Member>()};
}

template <auto Member>
LocationInfo XmpExif()
{
    return {Location::XMPExif, IPTCAccessor<Member>()};
}

template <auto Member, TagId Tag>
LocationInfo XmpExifName()
{
    return {Location::XMPExif, ConvertingAccessor<Member, Tag>()};
}

template <auto Field>
LocationInfo Contact()
{
    return {Location::XMPIPTC, ContactCreatorInfoAccessor<Field>()};
}

template <auto Field>
LocationInfo LocationShown()
{
    return {Location::XMPIPTCExt, LocationShownAccessor<Field>()};
}

// The values that a tag may have

/// The names of all codes that have one.
std::vector<TagValue> Names(std::optional<std::string> (*toName)(int), int lastCode)
{
    std::vector<TagValue> names;
    for (int code = 0; code <= lastCode; ++code)
        if (std::optional<std::string> name = toName(code)) names.emplace_back(*std::move(name));
    return names;
}

std::vector<TagValue> ExposurePrograms()
{
    std::vector<TagValue> programs;
    for (int program = 0; program <= static_cast<int>(ExposureProgram::NightScene); ++program)
        programs.emplace_back(static_cast<ExposureProgram>(program));
    return programs;
}

/// For hosts; images tell shorter names.
std::vector<TagValue> WhiteBalanceModes()
{
    static constexpr const char* kNames[] = {
        "Auto",
        "Daylight",
        "Cloudy",
        "Tungsten",
        "Fluorescent",
        "Flash",
        "Shade",
        "ManualTemp",
        "Custom",
        "Special",
        "DaylightFluorescent",
        "DayWhiteFluorescent",
        "WhiteFluorescent",
        "CoolWhiteFluorescent",
        "MercuryLampFluorescent",
        "SodiumLampFluorescent",
        "WarmWhiteFluorescent",
        "Underwater",
        "ISOStudioTungsten",
        "FineWeather",
        "ColorTemperatureEnhancement",
        "AutoCool",
        "Auto_WhitePriority",
        "Auto_AmbiancePriority",
        "Unknown",
    };
    std::vector<TagValue> names;
    for (const char* name : kNames)
        names.emplace_back(std::string(name));
    return names;
}

}  // namespace

std::map<TagId, InternalTagInfo> MakeTagTable()
{
    TableBuilder table;

    // Image, exposure and camera
    table.Add(TagId::ImageWidth, ReadOnly, TagType::Int, ExifFirst,
              Exif(ImageSizeExifHandler(), Tags::kVykImageWidth),
              XmpExif<&ExifMirror::exif_PixelXDimension>());
    table.Add(TagId::ImageHeight, ReadOnly, TagType::Int, ExifFirst,
              Exif(ImageSizeExifHandler(), Tags::kVykImageHeight),
              XmpExif<&ExifMirror::exif_PixelYDimension>());
    table.Add(TagId::ISO, ReadOnly, TagType::Int, ExifFirst, Exif(Tags::kVykIso),
              LocationInfo(Location::XMPExif, ISOAccessor()));
    table.Add(TagId::FNumber, ReadOnly, TagType::Double, ExifFirst, Exif(Tags::kFNumber),
              XmpExif<&ExifMirror::exif_FNumber>());
    table.Add(TagId::ExposureTime, ReadOnly, TagType::Double, ExifFirst, Exif(Tags::kExposureTime),
              XmpExif<&ExifMirror::exif_ExposureTime>());
    table.Add(TagId::FocalLength, ReadOnly, TagType::Double, ExifFirst, Exif(Tags::kFocalLength),
              XmpExif<&ExifMirror::exif_FocalLength>());
    table.Add(TagId::Rating, Writable, TagType::Int, XmpFirst, Exif(RatingExifHandler()),
              LocationInfo(Location::XMP, RatingAccessor()));
    table.Add(TagId::RatingPercent, Writable, TagType::Int, XmpFirst, Exif(Tags::kRatingPercent),
              Xmp<&Undocumented::xmp_RatingPercent>());
    table.Add(TagId::ShotDateTime, Writable, TagType::DateTime, XmpFirst, Exif(DateTimeExifHandler()),
              Iptc(IPTCTag::DateCreated), XmpExif<&ExifMirror::exif_DateTimeOriginal>());
    table.Add(TagId::CreateDateTime, Writable, TagType::DateTime, XmpExifFirst, Exif(DateTimeExifHandler()),
              Iptc(IPTCTag::DigitalCreationDate), Xmp<&Basic::xmp_CreateDate>(),
              XmpIptc<&IptcCore::photoshop_DateCreated>());
    table.Add(TagId::ModifyDateTime, AutoUpdated, TagType::DateTime, XmpFirst, Exif(DateTimeExifHandler()),
              LocationInfo(Location::XMP, ModifyTimeAccessor()));
    table.Add(TagId::Maker, ReadOnly, TagType::String, ExifFirst, Exif(Tags::kMake),
              XmpExif<&TiffMirror::tiff_Make>());
    table.Add(TagId::Model, ReadOnly, TagType::String, ExifFirst, Exif(Tags::kModel),
              XmpExif<&TiffMirror::tiff_Model>());
    table.Add(TagId::SerialNumber, ReadOnly, TagType::String, ExifFirst, Exif(SerialNumberExifHandler()),
              LocationInfo(Location::XMPExif, SerialNumberAccessor()));
    table.Add(TagId::Software, Writable, TagType::String, XmpFirst, Exif(Tags::kSoftware),
              Xmp<&Basic::xmp_CreatorTool>());
    table.Add(TagId::ExposureProgramLegacy, ReadOnly, TagType::Key, ExifFirst, Exif(Tags::kExposureProgram),
              XmpExifName<&ExifMirror::exif_ExposureProgram, TagId::ExposureProgramLegacy>());
    table.Add(TagId::ExposureProgram, ReadOnly, TagType::ExposureProgram, ExifFirst,
              Exif(ExposureProgramExifHandler()), LocationInfo(Location::XMPExif, ProgramExposureHandler()));
    table.Add(TagId::LensModel, ReadOnly, TagType::String, ExifFirst, Exif(LensModelExifHandler()),
              LocationInfo(Location::XMPExif, LensModelAccessor()));
    table.Add(TagId::MeteringMode, ReadOnly, TagType::Key, ExifFirst, Exif(Tags::kVykMeteringMode),
              XmpExifName<&ExifMirror::exif_MeteringMode, TagId::MeteringMode>());
    table.Add(TagId::WhiteBalanceMode, ReadOnly, TagType::Key, ExifFirst, Exif(Tags::kVykWhiteBalanceMode));
    table.Add(TagId::Flash, ReadOnly, TagType::Key, ExifFirst, Exif(Tags::kFlash),
              LocationInfo(Location::XMPExif, FlashHandler()));
    table.Add(TagId::GPSDegrees, Writable, TagType::GPSLatitudeAndLongitude, XmpFirst,
              Exif(GPSDegreesExifHandler()), LocationInfo(Location::XMPExif, GPSDegreesXMPHandler()));
    table.Add(TagId::GPSAltitude, Writable, TagType::GPSAltitudeItem, XmpFirst,
              Exif(GPSAltitudeExifHandler()), LocationInfo(Location::XMPExif, GPSAltitudeHandler()));

    // Creator
    table.Add(TagId::ContactCreator, Writable, TagType::ArrayOfStrings, XmpIptcFirst,
              Exif(ContactCreatorExifSettingsHandler(), Tags::kArtist), Iptc(IPTCTag::Byline),
              XmpIptc<&IptcCore::dc_creator>(), LocationInfo(Location::XMPIPTCExt, ImageCreatorHandler()));
    table.Add(TagId::ContactCreatorsJobTitle, Writable, TagType::String, XmpFirst, Iptc(IPTCTag::BylineTitle),
              XmpIptc<&IptcCore::photoshop_AuthorsPosition>());
    table.Add(TagId::ContactAddress, Writable, TagType::String, XmpFirst,
              Contact<&ContactInfo::Iptc4xmpCore_CiAdrExtadr>());
    table.Add(TagId::ContactCity, Writable, TagType::String, XmpFirst,
              Contact<&ContactInfo::Iptc4xmpCore_CiAdrCity>());
    table.Add(TagId::ContactState, Writable, TagType::String, XmpFirst,
              Contact<&ContactInfo::Iptc4xmpCore_CiAdrRegion>());
    table.Add(TagId::ContactPostalCode, Writable, TagType::String, XmpFirst,
              Contact<&ContactInfo::Iptc4xmpCore_CiAdrPcode>());
    table.Add(TagId::ContactCountry, Writable, TagType::String, XmpFirst,
              Contact<&ContactInfo::Iptc4xmpCore_CiAdrCtry>());
    table.Add(TagId::ContactPhone, Writable, TagType::String, XmpFirst,
              Contact<&ContactInfo::Iptc4xmpCore_CiTelWork>());
    table.Add(TagId::ContactEmail, Writable, TagType::String, XmpFirst,
              Contact<&ContactInfo::Iptc4xmpCore_CiEmailWork>());
    table.Add(TagId::ContactWebsite, Writable, TagType::String, XmpFirst,
              Contact<&ContactInfo::Iptc4xmpCore_CiUrlWork>());

    // Content
    table.Add(TagId::ContentHeadline, Writable, TagType::String, XmpFirst, Iptc(IPTCTag::Headline),
              XmpIptc<&IptcCore::photoshop_Headline>());
    table.Add(TagId::ContentDescription, Writable, TagType::String, XmpFirst, Exif(Tags::kImageDescription),
              Iptc(IPTCTag::CaptionAbstract), XmpIptc<&IptcCore::dc_description>());
    table.Add(TagId::ContentCategory, Writable, TagType::String, XmpFirst, Iptc(IPTCTag::Category),
              XmpIptc<&IptcCore::photoshop_Category>());
    table.Add(TagId::ContentOtherCategories, Writable, TagType::ArrayOfStrings, XmpFirst,
              Iptc(IPTCTag::SupplementalCategory), XmpIptc<&IptcCore::photoshop_SupplementalCategories>());
    table.Add(TagId::ContentSubjectCode, Writable, TagType::ArrayOfStrings, XmpFirst,
              Iptc(IPTCTag::SubjectCode), XmpIptc<&IptcCore::Iptc4xmpCore_SubjectCode>());
    table.Add(TagId::ContentDescriptionWriter, Writable, TagType::String, XmpFirst,
              Iptc(IPTCTag::WriterEditor), XmpIptc<&IptcCore::photoshop_CaptionWriter>());

    // What the image shows
    table.Add(TagId::ImageIntellectualGenre, Writable, TagType::String, XmpIptcFirst,
              Iptc(IPTCTag::ObjectAttributeReference), XmpIptc<&IptcCore::Iptc4xmpCore_IntellectualGenre>());
    table.Add(TagId::ImageSceneCode, Writable, TagType::ArrayOfStrings, XmpIptcFirst,
              XmpIptc<&IptcCore::Iptc4xmpCore_Scene>());
    table.Add(TagId::ImageLocation, Writable, TagType::String, XmpIptcFirst, Iptc(IPTCTag::SubLocation),
              XmpIptc<&IptcCore::Iptc4xmpCore_Location>(), LocationShown<&Shown::Iptc4xmpExt_LocationName>());
    table.Add(TagId::ImageCity, Writable, TagType::String, XmpIptcFirst, Iptc(IPTCTag::City),
              XmpIptc<&IptcCore::photoshop_City>(), LocationShown<&Shown::Iptc4xmpExt_City>());
    table.Add(TagId::ImageState, Writable, TagType::String, XmpIptcFirst, Iptc(IPTCTag::ProvinceState),
              XmpIptc<&IptcCore::photoshop_State>(), LocationShown<&Shown::Iptc4xmpExt_ProvinceState>());
    table.Add(TagId::ImageCountry, Writable, TagType::String, XmpIptcFirst,
              Iptc(IPTCTag::CountryPrimaryLocationName), XmpIptc<&IptcCore::photoshop_Country>(),
              LocationShown<&Shown::Iptc4xmpExt_CountryName>());
    table.Add(TagId::ImageCountryCode, Writable, TagType::String, XmpIptcFirst,
              Iptc(IPTCTag::CountryPrimaryLocationCode), XmpIptc<&IptcCore::Iptc4xmpCore_CountryCode>());

    // Status and rights
    table.Add(TagId::StatusTitle, Writable, TagType::String, XmpFirst, Iptc(IPTCTag::ObjectName),
              XmpIptc<&IptcCore::dc_title>());
    table.Add(TagId::StatusJobIdentifier, Writable, TagType::String, XmpFirst,
              Iptc(IPTCTag::OriginalTransmissionReference),
              XmpIptc<&IptcCore::photoshop_TransmissionReference>());
    table.Add(TagId::StatusInstructions, Writable, TagType::String, XmpFirst,
              Iptc(IPTCTag::SpecialInstructions), XmpIptc<&IptcCore::photoshop_Instructions>());
    table.Add(TagId::StatusSource, Writable, TagType::String, XmpFirst, Iptc(IPTCTag::Source),
              XmpIptc<&IptcCore::photoshop_Source>());
    table.Add(TagId::StatusCopyrightNotice, Writable, TagType::String, XmpFirst, Exif(Tags::kCopyright),
              Iptc(IPTCTag::CopyrightNotice), XmpIptc<&IptcCore::dc_rights>());
    table.Add(TagId::StatusCreditLine, Writable, TagType::String, XmpIptcFirst, Iptc(IPTCTag::Credit),
              XmpIptc<&IptcCore::photoshop_Credit>());
    table.Add(TagId::RightsUsageTerms, Writable, TagType::String, XmpFirst,
              XmpIptc<&IptcCore::xmpRights_UsageTerms>());
    table.Add(TagId::RightsWebStatement, Writable, TagType::String, XmpIptcFirst,
              XmpIptc<&IptcCore::xmpRights_WebStatement>());

    // The rest
    table.Add(TagId::Keywords, Writable, TagType::HierarchicalKeywords, XmpFirst,
              LocationInfo(Location::XMPIPTC, KeywordsHandler()), Iptc(IPTCTag::Keywords));
    table.Add(TagId::Project, Writable, TagType::String, XmpFirst, Xmp<&Undocumented::Vyk_LUProject>());
    table.Add(TagId::ColorLabel, Writable, TagType::String, XmpFirst, Xmp<&Basic::xmp_Label>());
    table.Add(TagId::Orientation, Writable, TagType::Key, XmpFirst,
              Exif(OrientationExifHandler(), Tags::kOrientation),
              LocationInfo(Location::XMPExif, OrientationHandler()));
    table.Add(TagId::ExposureBias, ReadOnly, TagType::Double, ExifFirst, Exif(Tags::kExposureBiasValue),
              XmpExif<&ExifMirror::exif_ExposureBiasValue>());
    table.Add(TagId::EnginePresetSettings, Writable, TagType::String, XmpFirst,
              Exif(EnginePresetExifSettingsHandler(), Tags::kSettings));
    table.Add(TagId::Colorspace, ReadOnly, TagType::String, ExifFirst, Exif(ColorspaceExifHandler()),
              XmpExifName<&ExifMirror::exif_ColorSpace, TagId::Colorspace>());
    table.Add(TagId::UserComment, Writable, TagType::String, XmpFirst, Exif(UserCommentExifHandler()),
              XmpExif<&ExifMirror::exif_UserComment>());
    table.Add(TagId::DigitalZoom, ReadOnly, TagType::Double, ExifFirst, Exif(Tags::kDigitalZoomRatio),
              XmpExif<&ExifMirror::exif_DigitalZoomRatio>());
    table.Add(TagId::XResolution, ReadOnly, TagType::Double, ExifFirst, Exif(Tags::kXResolution),
              XmpExif<&TiffMirror::tiff_XResolution>());
    table.Add(TagId::YResolution, ReadOnly, TagType::Double, ExifFirst, Exif(Tags::kYResolution),
              XmpExif<&TiffMirror::tiff_YResolution>());
    table.Add(TagId::ResolutionUnit, ReadOnly, TagType::Key, ExifFirst, Exif(Tags::kResolutionUnit),
              XmpExifName<&TiffMirror::tiff_ResolutionUnit, TagId::ResolutionUnit>());
    table.Add(TagId::CameraProfile, Writable, TagType::String, ExifFirst, Exif(Tags::kDngProfileName),
              Xmp<&XMP::XMPCameraRawSchema::crs_CameraProfile>(),
              Xmp<&XMP::XMPCameraRawDefault::crd_CameraProfile>());

    // The values that hosts see
    table.Allow(TagId::ExposureProgramLegacy,
                Names(ConvertExposureProgramToString, static_cast<int>(ExposureProgram::Bulb)));
    table.Allow(TagId::ExposureProgram, ExposurePrograms());
    table.Allow(TagId::MeteringMode, Names(ConvertMeteringModeToString, 1003));
    table.Allow(TagId::WhiteBalanceMode, WhiteBalanceModes());
    table.Allow(TagId::Flash, Names(ConvertFlashToString, 95));
    table.Allow(TagId::Orientation, Names(ConvertOrientationToString, 8));
    table.Allow(TagId::ResolutionUnit, Names(ConvertResolutionUnitToString, 3));
    return std::move(table.rows);
}

}  // namespace Vyk::Metadata
