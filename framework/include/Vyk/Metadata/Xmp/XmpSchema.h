/*
 * Holds a snapshot of an XMP packet in plain structs that can be changed and compared without
 * touching the packet. XmpMeta::GetXMPSchema hands out a FullSchema and SetXMPSchema writes back
 * what differs, so an edit starts from the schema that was read, not from a fresh one. Optionals
 * tell an absent property from one that is zero, false or empty. Equality goes member by member,
 * down to single array items.
 */
#pragma once

#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Metadata/Model/DateTime.h>

#include <optional>
#include <string>
#include <vector>

/// The XMP properties that the framework understands, as plain values. Each member is named after its
/// property: namespace prefix, "_", name. An empty array stands for an absent property.
namespace XMP
{

/// An array whose order does not matter.
template <class T>
struct Bag : std::vector<T>
{
    using std::vector<T>::vector;
};

/// An ordered array.
template <class T>
struct Seq : std::vector<T>
{
    using std::vector<T>::vector;
};

/// The same text in several languages; the languages themselves stay in the packet.
template <class T>
struct Alt : std::vector<T>
{
    using std::vector<T>::vector;
};

using OptionalInt = std::optional<int>;
using OptionalBool = std::optional<bool>;
using OptionalText = std::optional<std::string>;
using OptionalDate = std::optional<Vyk::Metadata::DateTime>;
using OptionalRational = std::optional<Vyk::Rational_T<int>>;

// The members are fields of one structure property, so their paths pass through it, as in
// Flash/exif:Fired. The EXIF tag Flash packs the same facts into one number: 25 is fired (1) plus
// mode 3 shifted by three bits (24).
struct Flash
{
    // An if on the optional asks only whether the property is there: a flash that did not fire
    // passes it too. Read the value as well.
    OptionalBool exif_Fired;
    OptionalBool exif_Function;
    OptionalInt exif_Mode;
    OptionalBool exif_RedEyeMode;
    OptionalInt exif_Return;

    bool operator==(const Flash&) const = default;
};

struct ContactInformationStructure
{
    OptionalText Iptc4xmpCore_CiAdrExtadr;
    OptionalText Iptc4xmpCore_CiAdrCity;
    OptionalText Iptc4xmpCore_CiAdrCtry;
    OptionalText Iptc4xmpCore_CiEmailWork;
    OptionalText Iptc4xmpCore_CiTelWork;
    OptionalText Iptc4xmpCore_CiAdrPcode;
    OptionalText Iptc4xmpCore_CiAdrRegion;
    OptionalText Iptc4xmpCore_CiUrlWork;

    bool operator==(const ContactInformationStructure&) const = default;
};

struct LocationStructure
{
    OptionalText Iptc4xmpExt_City;
    OptionalText Iptc4xmpExt_CountryCode;
    OptionalText Iptc4xmpExt_CountryName;
    Bag<std::string> Iptc4xmpExt_LocationID;
    OptionalText Iptc4xmpExt_LocationName;
    OptionalText Iptc4xmpExt_ProvinceState;
    OptionalText Iptc4xmpExt_Sublocation;
    OptionalText Iptc4xmpExt_WorldRegion;

    bool operator==(const LocationStructure&) const = default;
};

struct ImageCreatorDetail
{
    OptionalText plus_ImageCreatorName;
    OptionalText plus_ImageCreatorID;

    bool operator==(const ImageCreatorDetail&) const = default;
};

struct XMPBasicSchema
{
    OptionalDate xmp_CreateDate;
    OptionalDate xmp_ModifyDate;
    OptionalDate xmp_MetadataDate;
    OptionalText xmp_CreatorTool;
    OptionalText xmp_Label;

    bool operator==(const XMPBasicSchema&) const = default;
};

struct XMPIPTCSchema
{
    OptionalText photoshop_City;
    // Only the texts are held, so packets that differ in a language alone compare equal in this
    // member.
    Alt<std::string> dc_rights;
    OptionalText photoshop_Country;
    OptionalText Iptc4xmpCore_CountryCode;
    Seq<std::string> dc_creator;
    std::optional<ContactInformationStructure> Iptc4xmpCore_CreatorContactInfo;
    OptionalText photoshop_AuthorsPosition;
    OptionalText photoshop_Credit;
    OptionalDate photoshop_DateCreated;
    Alt<std::string> dc_description;
    OptionalText photoshop_CaptionWriter;
    OptionalText photoshop_Headline;
    OptionalText photoshop_Instructions;
    OptionalText Iptc4xmpCore_IntellectualGenre;
    OptionalText photoshop_TransmissionReference;
    OptionalText photoshop_State;
    Alt<std::string> xmpRights_UsageTerms;
    // Bags compare in order, like the vectors they derive from: {a, b} and {b, a} are unequal
    // although their order carries no meaning.
    Bag<std::string> Iptc4xmpCore_Scene;
    OptionalText photoshop_Source;
    Bag<std::string> Iptc4xmpCore_SubjectCode;
    OptionalText Iptc4xmpCore_Location;
    Alt<std::string> dc_title;
    OptionalText photoshop_Category;
    Bag<std::string> photoshop_SupplementalCategories;
    OptionalText Iptc4xmpExt_AddlModelInfo;
    Bag<std::string> Iptc4xmpExt_OrganisationInImageCode;
    OptionalText Iptc4xmpExt_DigitalSourceType;
    Bag<std::string> Iptc4xmpExt_Event;
    Seq<ImageCreatorDetail> plus_ImageCreator;
    // Grouped here despite its xmp prefix. Rejected is -1, so a value may be negative, and unset
    // differs from 0.
    OptionalInt xmp_Rating;
    Bag<LocationStructure> Iptc4xmpExt_LocationCreated;
    Bag<LocationStructure> Iptc4xmpExt_LocationShown;
    OptionalInt Iptc4xmpExt_MaxAvailHeight;
    OptionalInt Iptc4xmpExt_MaxAvailWidth;
    Bag<int> Iptc4xmpExt_ModelAge;
    Bag<std::string> Iptc4xmpExt_OrganisationInImageName;
    Bag<std::string> Iptc4xmpExt_PersonInImage;
    OptionalText xmpRights_WebStatement;

    bool operator==(const XMPIPTCSchema&) const = default;
};

struct XMPTiffSchema
{
    OptionalText tiff_Make;
    OptionalInt tiff_Orientation;
    OptionalText tiff_Model;
    OptionalInt tiff_ResolutionUnit;
    // Needs tiff_ResolutionUnit to be understood: 300/1 is 300 pixels per inch with unit 2, but
    // per centimetre with unit 3.
    OptionalRational tiff_XResolution;
    OptionalRational tiff_YResolution;

    bool operator==(const XMPTiffSchema&) const = default;
};

struct XMPDCSchema
{
    // The optional adds a state that a plain array lacks: no value and an empty bag are both
    // possible and compare unequal.
    std::optional<Bag<std::string>> dc_subject;

    bool operator==(const XMPDCSchema&) const = default;
};

struct XMPExifSchema
{
    OptionalRational exif_ExposureBiasValue;
    OptionalDate exif_DateTimeOriginal;
    OptionalRational exif_FNumber;
    OptionalRational exif_ExposureTime;
    OptionalRational exif_FocalLength;
    OptionalInt exif_MeteringMode;
    std::optional<Flash> exif_Flash;
    OptionalText exif_GPSLatitudeRef;
    // A text, since XMP joins degrees, minutes and hemisphere in one string, such as 48,51.5N.
    OptionalText exif_GPSLatitude;
    OptionalText exif_GPSLongitudeRef;
    OptionalText exif_GPSLongitude;
    OptionalInt exif_GPSAltitudeRef;
    // Carries no sign of its own: 12/1 with exif_GPSAltitudeRef 1 lies 12 metres below sea level.
    OptionalRational exif_GPSAltitude;
    OptionalText exifEX_LensModel;
    OptionalText exifEX_BodySerialNumber;
    Seq<int> exif_ISOSpeedRatings;
    // The sensitivity may stand here, in exif_ISOSpeedRatings or in both. Nothing in the struct
    // keeps them equal, so a change to one leaves the other.
    OptionalInt exifEX_PhotographicSensitivity;
    OptionalInt exif_PixelXDimension;
    OptionalInt exif_PixelYDimension;
    OptionalInt exif_ExposureProgram;
    OptionalInt exif_LightSource;
    OptionalInt exif_WhiteBalance;
    Alt<std::string> exif_UserComment;
    OptionalInt exif_ColorSpace;
    OptionalRational exif_DigitalZoomRatio;
    OptionalInt exif_SceneCaptureType;

    bool operator==(const XMPExifSchema&) const = default;
};

struct XMPAuxSchema
{
    OptionalText aux_SerialNumber;

    bool operator==(const XMPAuxSchema&) const = default;
};

struct XMPCameraRawSchema
{
    OptionalText crs_WhiteBalance;
    OptionalText crs_CameraProfile;

    bool operator==(const XMPCameraRawSchema&) const = default;
};

struct XMPCameraRawDefault
{
    // Has the same property name as crs_CameraProfile but another namespace, so both can be set
    // and differ.
    OptionalText crd_CameraProfile;

    bool operator==(const XMPCameraRawDefault&) const = default;
};

/// Properties that no published schema describes.
struct XMPUndocumentedSchema
{
    OptionalInt xmp_RatingPercent;
    OptionalText Vyk_LUProject;
    std::optional<Bag<std::string>> lr_hierarchicalSubject;
    OptionalInt MicrosoftPhoto_Rating;
    // Kept apart from MicrosoftPhoto_Rating because the namespaces differ in their final slash,
    // which makes them different names in XMP. Values under both spellings can stand side by side.
    OptionalInt MicrosoftPhotoLegacy_Rating;
    Bag<std::string> MicrosoftPhoto_LastKeywordXMP;
    Bag<std::string> MicrosoftPhotoLegacy_LastKeywordXMP;

    bool operator==(const XMPUndocumentedSchema&) const = default;
};

// A default-constructed value has nothing set; handed to SetXMPSchema, it asks for the removal of
// the properties it covers.
struct FullSchema
{
    XMPBasicSchema basic;
    XMPIPTCSchema iptc;
    XMPTiffSchema tiff;
    XMPDCSchema dc;
    XMPExifSchema exif;
    XMPAuxSchema aux;
    XMPCameraRawSchema cameraRaw;
    XMPCameraRawDefault cameraRawDefault;
    XMPUndocumentedSchema undocumented;

    bool operator==(const FullSchema&) const = default;
};

}  // namespace XMP
