/*
 * Builds the metadata that goes into a saved image. PrepareCommonExif runs the steps in a fixed
 * order on one output store: copy from the source, unwrap a DNG maker note, drop the tags on the
 * old image structure, tidy the binary blocks, prepare the maker note, expose the lens name and
 * rewrite the XMP packet. Each step relies on what the earlier ones left in the output.
 * SetColorProfile is separate and decides on the colour tags from the source.
 */
#include "Metadata/Loaders/ExifSaver.h"

#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Iptc/IptcRecords.h>
#include <Vyk/Metadata/Iptc/IptcTags.h>
#include <Vyk/Metadata/Iptc/PhotoshopBlocks.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteCodec.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/IccTags.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Xmp/XmpHelpers.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/UprightTags.h"
#include "Metadata/Iptc/UnreadIptc.h"
#include "Metadata/Loaders/ImageStructure.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"
#include "Metadata/MakerNotes/PrivateDataHeader.h"

namespace
{

/// DNG files keep the maker note among their private data. Without its codec, nobody has taken it out.
bool TakeWrappedMakerNote(VYKExif& exif)
{
    const std::vector<signed char> data = exif.GetRawTagValue(Vyk::kDNGPrivateDataID);
    const bool isDng = exif.HasTag(Vyk::DngPropertyID::FromIFD0(Vyk::DngTag::DNGVersion));
    // Nothing to do unless this is a DNG file with private data and no maker note of its own; an
    // existing note is not overwritten.
    if (!isDng || data.empty() || exif.HasTag(Vyk::kMakerNoteDirectory)) return true;
    VYKStreamBuffer stream(data.data(), data.size());
    PrivateDataHeader header;
    // Private data of another kind stays where it is, and saving goes on.
    if (!header.Read(stream) || !header.CheckIdentifier("Adobe", "MakN")) return true;
    const auto note = data.begin() + header.GetHeaderSize();
    // The offset and byte order from the header are stored beside the note, because its bytes are
    // now separated from the header that told them.
    return exif.SetRawTagValue(Vyk::kMakerNoteDirectory, kPropertyTypeUndefined,
                               {note, note + header.GetMakerNoteSize(data.size())}) &&
           exif.SetTagValue(Tags::kParsedMakerNoteOffset, header.GetMakerNoteOffset()) &&
           exif.SetTagValue(Tags::kParsedMakerNoteByteOrder, int{header.GetByteOrder()});
}

/// Programs look for the IPTC data of a JPEG file among its Photoshop resources, and in a tag of its own in
/// other files.
bool PlaceIptcData(Vyk::FileFormat format, VYKExif& exif)
{
    const bool isJpeg = format == Vyk::FileFormat::Jpeg;
    // The first location is the tag of its own, the second the Photoshop resource; a JPEG moves
    // data from the first to the second, other formats the opposite way.
    const VYKPropertyID& from = IptcLocations[isJpeg ? 0 : 1];
    const VYKPropertyID& to = IptcLocations[isJpeg ? 1 : 0];
    const std::vector<signed char> data = exif.GetRawTagValue(from);
    if (data.empty()) return true;
    // Data already at the target wins and isn't replaced.
    if (exif.GetTagBytesCount(to) == 0 &&
        !(CreateBinaryIptcIfMissing(to, exif) && exif.SetRawTagValue(to, kPropertyTypeUndefined, data)))
        return false;
    // The source copy goes only if the target holds the same bytes, so differing data isn't lost.
    // Other formats keep both.
    if (isJpeg && exif.GetRawTagValue(to) == data) exif.RemoveTag(from);
    return DumpIPTCNAA(exif);
}

/// Many JPEG files have no EXIF, and tell their resolution in the first header.
bool CopyJfifDensity(const VYKExif& source, VYKExif& output)
{
    // Reads the source, since the output may have received only a few tags; a missing value counts
    // as 0 and ends the copy below.
    const auto read = [&](const VYKPropertyID& tag) {
        return source.GetTagValueIfPresent<unsigned int>(tag).value_or(0);
    };
    const unsigned int unit = read(Tags::kJfifUnit);
    const unsigned int x = read(Tags::kJfifXDensity);
    const unsigned int y = read(Tags::kJfifYDensity);
    const bool isKnown = output.HasTag(Tags::kXResolution) && output.HasTag(Tags::kYResolution);
    // The units are inches and centimetres, as in EXIF, but with other numbers; 0 is the shape of a pixel.
    if (isKnown || unit == 0 || x == 0 || y == 0) return true;
    // JFIF unit 1 (inch) becomes 2 and unit 2 (centimetre) becomes 3. A density of 300 x 300 with
    // unit 1 is thus stored as 300/1 with unit 2.
    return output.SetTagValue(Tags::kXResolution, Vyk::Rational_T<unsigned int>(x, 1)) &&
           output.SetTagValue(Tags::kYResolution, Vyk::Rational_T<unsigned int>(y, 1)) &&
           output.SetTagValue(Tags::kResolutionUnit, static_cast<int>(unit + 1));
}

}  // namespace

void VYKExifSaver::UpdateBinaryBlocks(Vyk::FileFormat format, VYKExif& exif)
{
    constexpr int kOldThumbnail = 1033;
    constexpr int kThumbnail = 1036;
    constexpr int kColorProfile = 1039;
    constexpr int kIptcDigest = 1061;  // DNG files pad the IPTC data, so that it would not fit
    // The digest is removed for DNG only, the other three for every format.
    for (const int resource : {kOldThumbnail, kThumbnail, kColorProfile, kIptcDigest})
        if (exif.HasTag(VYKExifTag_Photoshop + resource) &&
            (resource != kIptcDigest || format == Vyk::FileFormat::Dng))
            RemoveResource(resource, exif);
    // Damaged blocks stay as they were.
    if (!DumpIPTCNAA(exif) || !PlaceIptcData(format, exif))
        Vyk::LogWarningFmt("{}: The IPTC data is saved without changes.", "VYKExifSaver");
}

bool VYKExifSaver::PrepareMakerNote(Vyk::FileFormat format, VYKExif& exif)
{
    const auto codec = GetMakerNoteEncoder(Vyk::MakerNoteIdentifier(exif), GetBodyType(&exif), exif);
    // Null for codecs of other kinds, which then skip the removal of previews.
    auto* const movable = dynamic_cast<VYKMakerNoteCodec_Movable*>(codec.get());
    if (movable && format != Vyk::FileFormat::Dng) movable->RemovePreviews();  // the image may have changed
    // DNG takes the TIFF path as well.
    return format == Vyk::FileFormat::Jpeg ? codec->PrepareForJPEGSave(exif)
                                           : codec->PrepareForTIFFSave(exif);
}

bool VYKExifSaver::InitializeOutputExif(const VYKExif& source, ExifSave exifSave, VYKExif& output)
{
    if (!output.IsValid()) VYKExif_Create(&output);
    // Without ExifSave::Yes, only the orientation and resolution tags are carried over, and those
    // the source lacks are skipped.
    if (exifSave == ExifSave::Yes)
    {
        if (!VYKExif_Copy(&source, &output, true)) return false;
    }
    else
        for (const int tag : {TagNumber::kOrientation, TagNumber::kXResolution, TagNumber::kYResolution,
                              TagNumber::kResolutionUnit})
        {
            const VYKPropertyID path = Vyk::kMainDirectory + tag;
            if (source.HasTag(path) && !VYKExif_CopyPropertyItem(source, output, path)) return false;
        }
    // The JFIF density must come before the default, which would otherwise claim the resolution
    // tags first.
    return Vyk::SynchronizeOrientation(source, output) && CopyJfifDensity(source, output) &&
           SetDefaultResolution(Vyk::kMainDirectory, output);
}

bool VYKExifSaver::ExposeLensNameForThirdPartySoftware(Vyk::FileFormat format, VYKExif& exif)
{
    const std::string name = exif.GetTagValueIfPresent<std::string>(Tags::kVykLensName).value_or("");
    if (name.empty()) return true;
    // An existing lens model is kept. DNG files get the name in XMP instead.
    if (format != Vyk::FileFormat::Dng)
        return exif.HasTag(Tags::kLensModel) || exif.SetTagValue(Tags::kLensModel, name);

    Vyk::XmpMeta packet;
    // A packet that can't be parsed is left alone, as saving a new one would replace it. Other
    // load results go on, and a name already in the packet wins.
    if (packet.LoadFromExif(&exif, nullptr).code == Vyk::XmpMeta::LoadStatusCode::ParsingError) return true;
    return packet.DoesPropertyExist(Vyk::XmpNamespace::kAux, "Lens") ||
           (packet.SetProperty(Vyk::XmpNamespace::kAux, "Lens", name) && packet.SaveToExif(&exif));
}

bool VYKExifSaver::VYKExif_PrepareXMPDataForSave(VYKExif& exif, CameraRawSettingsProcessing processing,
                                                 Vyk::XmpMeta::NeedXmpPadding padding)
{
    // A packet that cannot be read is passed on as it is.
    Vyk::XmpMeta packet;
    // Anything but Success ends the work without an error, so this step doesn't create a packet.
    if (packet.LoadFromExif(&exif, nullptr).code != Vyk::XmpMeta::LoadStatusCode::Success) return true;
    RemoveImageStructure(packet);
    // In DNG files, the orientation in XMP comes before that in EXIF.
    const auto orientation = exif.GetTagValueIfPresent<int>(Tags::kOrientation);
    // Keeps XMP in step with the orientation that was synchronised earlier; a failure here stops
    // the save.
    if (orientation && !Vyk::ReplaceOrientation(*orientation, packet)) return false;
    if (processing == CameraRawSettingsProcessing::MarkAsApplied)
        Vyk::XmpHelpers::MarkRawCorrectionsAsApplied(packet);
    return packet.SaveToExifWithOptionalPadding(padding, exif);
}

bool VYKExifSaver::PrepareCommonExif(const VYKExif& source, ExifSave exifSave, Vyk::FileFormat format,
                                     VYKExif& output)
{
    // The note must be unwrapped before PrepareMakerNote, which picks the codec from the
    // identifier it finds in the output.
    if (!InitializeOutputExif(source, exifSave, output) || !TakeWrappedMakerNote(output)) return false;
    RemoveImageStructure(output);
    // Returns nothing: trouble with IPTC data is logged and doesn't stop the save.
    UpdateBinaryBlocks(format, output);
    // The lens name comes before the XMP step, so that a packet changed for DNG still gets its
    // structure, orientation and padding handled.
    return PrepareMakerNote(format, output) && ExposeLensNameForThirdPartySoftware(format, output) &&
           VYKExif_PrepareXMPDataForSave(output, CameraRawSettingsProcessing::MarkAsApplied,
                                         Vyk::XmpMeta::NeedXmpPadding::Yes);
}

bool VYKExifSaver::SetDefaultResolution(const VYKPropertyID& directory, VYKExif& exif)
{
    constexpr int kInch = 2;
    const Vyk::Rational_T<unsigned int> screen(72, 1);
    // Both values must be present. If one is missing, both are set to 72 per inch, which also
    // replaces the one that was there.
    return (exif.HasTag(directory + TagNumber::kXResolution) &&
            exif.HasTag(directory + TagNumber::kYResolution)) ||
           (exif.SetTagValue(directory + TagNumber::kXResolution, screen) &&
            exif.SetTagValue(directory + TagNumber::kYResolution, screen) &&
            exif.SetTagValue(directory + TagNumber::kResolutionUnit, kInch));
}

bool VYKExifSaver::SetColorProfile(ColorProfileSave colorProfileSave, const VYKExif& source, VYKExif& output)
{
    // Removes every tag here that would describe the colours, not just the profile, so that none
    // contradicts its absence.
    if (colorProfileSave == ColorProfileSave::No)
    {
        for (const VYKPropertyID& tag :
             {Tags::kIccProfile, Tags::kColorSpace, Tags::kInteroperabilityIndex, Tags::kGamma})
            output.RemoveTag(tag);
        return true;
    }
    // Decided from the source, whose colour tags may not have been copied to the output.
    switch (ReadDeducedICCProfileIDFromExif(source))
    {
        case VYKColorManagementProfileID::Embedded: {
            const std::vector<signed char> profile = source.GetRawTagValue(Tags::kIccProfile);
            const auto size = static_cast<std::uint32_t>(profile.size());
            // An empty profile counts as success whatever the call returns; with a profile
            // present, its failure is reported.
            return VYKExif_SetICCProfileOrSRGB(&output, profile.data(), size) || profile.empty();
        }
        case VYKColorManagementProfileID::AdobeRGB: return VYKExif_SetICCProfile_adobeRGB(&output);
        // Any other identifier is saved as sRGB.
        default: return VYKExif_SetICCProfile_sRGB(&output);
    }
}
