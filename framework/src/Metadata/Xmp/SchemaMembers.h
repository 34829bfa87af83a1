/*
 * Lets code walk the XMP schema structures without naming their members itself. VisitMembers picks
 * the branch for the structure at compile time and hands the visitor each member's name as text
 * together with its pointer to member; the visitor applies the pointer to an object of its own, as
 * no object and no state are held here. FullSchema yields its groups alone: nothing here descends
 * into them, so a visitor has to call VisitMembers again with the type of a group to reach the
 * properties in it.
 */
#pragma once

#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include <type_traits>

namespace XMP
{

/// Calls visit(name, pointer to member) for each member of a structure, in the order in which they are read
/// and written. This is the one list of them; the type of a member tells how its property is stored.
template <class S, class Visit>
void VisitMembers(Visit&& visit)
{
// One token makes both the text and the pointer, so the two cannot drift apart:
// VYK_MEMBER(dc_title) becomes visit("dc_title", &S::dc_title). ResolveXmpPropertyKey takes such
// names, so renaming a member of a structure also changes the property it stands for. The visitor
// is called many times and is therefore not forwarded.
#define VYK_MEMBER(name) visit(#name, &S::name)
    // The members depend on S, so branches not taken are not instantiated and may name members
    // that S lacks. There is no final else: a structure without a branch compiles and visits
    // nothing, and a member missing from its branch is passed over just as silently.
    if constexpr (std::is_same_v<S, FullSchema>)
    {
        // The order shows when WriteFullSchema throws: a value refused in exif leaves what was
        // written for basic, iptc, tiff and dc, while aux and the groups after it are not reached.
        // These names carry no prefix and are no property keys.
        VYK_MEMBER(basic);
        VYK_MEMBER(iptc);
        VYK_MEMBER(tiff);
        VYK_MEMBER(dc);
        VYK_MEMBER(exif);
        VYK_MEMBER(aux);
        VYK_MEMBER(cameraRaw);
        VYK_MEMBER(cameraRawDefault);
        VYK_MEMBER(undocumented);
    }
    else if constexpr (std::is_same_v<S, XMPBasicSchema>)
    {
        VYK_MEMBER(xmp_CreateDate);
        VYK_MEMBER(xmp_ModifyDate);
        VYK_MEMBER(xmp_MetadataDate);
        VYK_MEMBER(xmp_CreatorTool);
        VYK_MEMBER(xmp_Label);
    }
    else if constexpr (std::is_same_v<S, XMPIPTCSchema>)
    {
        VYK_MEMBER(photoshop_City);
        // Groups do not follow the prefixes: four dc_ members stand here, while dc_subject has
        // XMPDCSchema to itself. The namespace has to come from the prefix in the name, not from
        // the structure.
        VYK_MEMBER(dc_rights);
        VYK_MEMBER(photoshop_Country);
        VYK_MEMBER(Iptc4xmpCore_CountryCode);
        VYK_MEMBER(dc_creator);
        VYK_MEMBER(Iptc4xmpCore_CreatorContactInfo);
        VYK_MEMBER(photoshop_AuthorsPosition);
        VYK_MEMBER(photoshop_Credit);
        VYK_MEMBER(photoshop_DateCreated);
        VYK_MEMBER(dc_description);
        VYK_MEMBER(photoshop_CaptionWriter);
        VYK_MEMBER(photoshop_Headline);
        VYK_MEMBER(photoshop_Instructions);
        VYK_MEMBER(Iptc4xmpCore_IntellectualGenre);
        VYK_MEMBER(photoshop_TransmissionReference);
        VYK_MEMBER(photoshop_State);
        VYK_MEMBER(xmpRights_UsageTerms);
        VYK_MEMBER(Iptc4xmpCore_Scene);
        VYK_MEMBER(photoshop_Source);
        VYK_MEMBER(Iptc4xmpCore_SubjectCode);
        VYK_MEMBER(Iptc4xmpCore_Location);
        VYK_MEMBER(dc_title);
        VYK_MEMBER(photoshop_Category);
        VYK_MEMBER(photoshop_SupplementalCategories);
        VYK_MEMBER(Iptc4xmpExt_AddlModelInfo);
        VYK_MEMBER(Iptc4xmpExt_OrganisationInImageCode);
        VYK_MEMBER(Iptc4xmpExt_DigitalSourceType);
        VYK_MEMBER(Iptc4xmpExt_Event);
        VYK_MEMBER(plus_ImageCreator);
        VYK_MEMBER(xmp_Rating);
        VYK_MEMBER(Iptc4xmpExt_LocationCreated);
        VYK_MEMBER(Iptc4xmpExt_LocationShown);
        VYK_MEMBER(Iptc4xmpExt_MaxAvailHeight);
        VYK_MEMBER(Iptc4xmpExt_MaxAvailWidth);
        VYK_MEMBER(Iptc4xmpExt_ModelAge);
        VYK_MEMBER(Iptc4xmpExt_OrganisationInImageName);
        VYK_MEMBER(Iptc4xmpExt_PersonInImage);
        VYK_MEMBER(xmpRights_WebStatement);
    }
    else if constexpr (std::is_same_v<S, XMPTiffSchema>)
    {
        VYK_MEMBER(tiff_Make);
        VYK_MEMBER(tiff_Orientation);
        VYK_MEMBER(tiff_Model);
        VYK_MEMBER(tiff_ResolutionUnit);
        VYK_MEMBER(tiff_XResolution);
        VYK_MEMBER(tiff_YResolution);
    }
    else if constexpr (std::is_same_v<S, XMPDCSchema>)
    {
        VYK_MEMBER(dc_subject);
    }
    else if constexpr (std::is_same_v<S, XMPExifSchema>)
    {
        VYK_MEMBER(exif_ExposureBiasValue);
        VYK_MEMBER(exif_DateTimeOriginal);
        VYK_MEMBER(exif_FNumber);
        VYK_MEMBER(exif_ExposureTime);
        VYK_MEMBER(exif_FocalLength);
        VYK_MEMBER(exif_MeteringMode);
        VYK_MEMBER(exif_Flash);
        VYK_MEMBER(exif_GPSLatitudeRef);
        VYK_MEMBER(exif_GPSLatitude);
        VYK_MEMBER(exif_GPSLongitudeRef);
        VYK_MEMBER(exif_GPSLongitude);
        VYK_MEMBER(exif_GPSAltitudeRef);
        VYK_MEMBER(exif_GPSAltitude);
        VYK_MEMBER(exifEX_LensModel);
        VYK_MEMBER(exifEX_BodySerialNumber);
        // Visited apart from exifEX_PhotographicSensitivity; a visitor gets both and neither
        // replaces the other.
        VYK_MEMBER(exif_ISOSpeedRatings);
        VYK_MEMBER(exifEX_PhotographicSensitivity);
        VYK_MEMBER(exif_PixelXDimension);
        VYK_MEMBER(exif_PixelYDimension);
        VYK_MEMBER(exif_ExposureProgram);
        VYK_MEMBER(exif_LightSource);
        VYK_MEMBER(exif_WhiteBalance);
        VYK_MEMBER(exif_UserComment);
        VYK_MEMBER(exif_ColorSpace);
        VYK_MEMBER(exif_DigitalZoomRatio);
        VYK_MEMBER(exif_SceneCaptureType);
    }
    else if constexpr (std::is_same_v<S, XMPAuxSchema>)
    {
        VYK_MEMBER(aux_SerialNumber);
    }
    else if constexpr (std::is_same_v<S, XMPCameraRawSchema>)
    {
        // Differs from exif_WhiteBalance by the prefix alone, as crs_CameraProfile does from
        // crd_CameraProfile, so a visitor must not cut the prefix off.
        VYK_MEMBER(crs_WhiteBalance);
        VYK_MEMBER(crs_CameraProfile);
    }
    else if constexpr (std::is_same_v<S, XMPCameraRawDefault>)
    {
        VYK_MEMBER(crd_CameraProfile);
    }
    else if constexpr (std::is_same_v<S, XMPUndocumentedSchema>)
    {
        VYK_MEMBER(xmp_RatingPercent);
        VYK_MEMBER(Vyk_LUProject);
        VYK_MEMBER(lr_hierarchicalSubject);
        VYK_MEMBER(MicrosoftPhoto_Rating);
        VYK_MEMBER(MicrosoftPhotoLegacy_Rating);
        VYK_MEMBER(MicrosoftPhoto_LastKeywordXMP);
        VYK_MEMBER(MicrosoftPhotoLegacy_LastKeywordXMP);
    }
    else if constexpr (std::is_same_v<S, Flash>)
    {
        // In XMP these are fields of the structure exif:Flash and not properties of the top level,
        // yet they carry a prefix, because fields have a namespace too.
        VYK_MEMBER(exif_Fired);
        VYK_MEMBER(exif_Function);
        VYK_MEMBER(exif_Mode);
        VYK_MEMBER(exif_RedEyeMode);
        VYK_MEMBER(exif_Return);
    }
    else if constexpr (std::is_same_v<S, ContactInformationStructure>)
    {
        VYK_MEMBER(Iptc4xmpCore_CiAdrExtadr);
        VYK_MEMBER(Iptc4xmpCore_CiAdrCity);
        VYK_MEMBER(Iptc4xmpCore_CiAdrCtry);
        VYK_MEMBER(Iptc4xmpCore_CiEmailWork);
        VYK_MEMBER(Iptc4xmpCore_CiTelWork);
        VYK_MEMBER(Iptc4xmpCore_CiAdrPcode);
        VYK_MEMBER(Iptc4xmpCore_CiAdrRegion);
        VYK_MEMBER(Iptc4xmpCore_CiUrlWork);
    }
    else if constexpr (std::is_same_v<S, LocationStructure>)
    {
        // Separate from photoshop_City and Iptc4xmpCore_CiAdrCity, which are visited with other
        // structures.
        VYK_MEMBER(Iptc4xmpExt_City);
        VYK_MEMBER(Iptc4xmpExt_CountryCode);
        VYK_MEMBER(Iptc4xmpExt_CountryName);
        VYK_MEMBER(Iptc4xmpExt_LocationID);
        VYK_MEMBER(Iptc4xmpExt_LocationName);
        VYK_MEMBER(Iptc4xmpExt_ProvinceState);
        VYK_MEMBER(Iptc4xmpExt_Sublocation);
        VYK_MEMBER(Iptc4xmpExt_WorldRegion);
    }
    else if constexpr (std::is_same_v<S, ImageCreatorDetail>)
    {
        VYK_MEMBER(plus_ImageCreatorName);
        VYK_MEMBER(plus_ImageCreatorID);
    }
#undef VYK_MEMBER
}

}  // namespace XMP
