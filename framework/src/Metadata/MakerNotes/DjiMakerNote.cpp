/*
 * Reads DJI maker notes and fills the private tags from a set of parameters for each drone, whose
 * flags switch the single steps on. The codec first decides whether the note is a tag directory or
 * a plain record; a record is stored whole and none of its tags are parsed. The processor takes
 * lens, focus, exposure, sharpening and crop from the parameters and the source tags. Both classes
 * can be built from a body, which looks the parameters up, or from parameters given by the caller,
 * in which case the body is unknown.
 */
#include "Metadata/MakerNotes/DjiMakerNote.h"

#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Metadata/DNG/DngGeometry.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/TagNames.h>
#include <Vyk/Metadata/Exif/TypedValues.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Metadata/Exif/CalibratedTags.h"
#include "Metadata/MakerNotes/DjiCameras.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <string_view>

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

/// The built-in parameters, which nobody owns. An unknown drone has none.
std::shared_ptr<const DJIParserParameters> GetBuiltInParameters(BodyType body)
{
    // Static, because the returned pointer refers to it after the call.
    static constexpr DJIParserParameters kUnknown;
    const DJIParserParameters* parameters = FindDjiParameters(body);
    // Shares ownership with an empty pointer, so nothing is counted or deleted, yet the result has
    // the same type as parameters that a caller owns.
    return {std::shared_ptr<const void>(), parameters ? parameters : &kUnknown};
}

}  // namespace

VYKMakerNoteCodec_DJI::VYKMakerNoteCodec_DJI(BodyType body, VYKExif& exif)
    : VYKMakerNoteCodec_Movable(body, exif), parameters_(GetBuiltInParameters(body))
{
}

VYKMakerNoteCodec_DJI::VYKMakerNoteCodec_DJI(std::shared_ptr<const DJIParserParameters> parameters,
                                             VYKExif& exif)
    : VYKMakerNoteCodec_Movable(UnknownOrUndefined, exif), parameters_(std::move(parameters))
{
}

const TagName* VYKMakerNoteCodec_DJI::GetInterpretationTable(const void*, std::size_t) const
{
    static constexpr TagName kNames[] = {
        {1, "Make"}, {1, "Version"}, {3, "SpeedX"},      {4, "SpeedY"},     {5, "SpeedZ"},      {6, "Pitch"},
        {7, "Yaw"},  {8, "Roll"},    {9, "CameraPitch"}, {10, "CameraYaw"}, {11, "CameraRoll"}, {},
    };
    // The empty entry at the end closes the table, since no length is returned with it.
    return kNames;
}

bool VYKMakerNoteCodec_DJI::MustBeReencoded() const
{
    const VYKPropertyItem* note = FindTagBytes(exif_, Vyk::kMakerNoteDirectory);
    // Only a note that reads as a directory qualifies; a missing note or a plain record does not.
    return note && FindHeader({note->value, note->size});
}

bool VYKMakerNoteCodec_DJI::PrepareForTIFFSave(VYKExif& exif) const
{
    // The private DNG data goes first, and if it cannot be removed the base class is not asked.
    return exif.RemoveTag(Vyk::kDNGPrivateDataID) && VYKMakerNoteCodec_Movable::PrepareForTIFFSave(exif);
}

std::optional<MakerNoteHeader> VYKMakerNoteCodec_DJI::FindHeader(std::span<const std::uint8_t> note) const
{
    constexpr std::string_view kRecord = "DJI";
    // Two things make a record: bytes that do not begin like a directory, and the letters DJI at
    // the start even if they do. The letters are compared only after the directory test has
    // passed.
    const bool isRecord =
        !BeginsWithDirectory(note) || std::ranges::equal(note.first(kRecord.size()), kRecord);
    return isRecord ? std::nullopt : std::optional(MakerNoteHeader());
}

bool VYKMakerNoteCodec_DJI::ReadAndCheckHeader()
{
    // A header that the base class rejects is still accepted as long as bytes remain to be read.
    return VYKMakerNoteCodec_Movable::ReadAndCheckHeader() || remaining_ > 0;
}

bool VYKMakerNoteCodec_DJI::Parse()
{
    // The flag decides before the bytes are looked at, so such drones have a record whatever the
    // note begins with.
    const bool isRecord =
        parameters_->Has(DJIParserParameters::HasDJIHeader) || !FindHeader({bufferStart_, bufferSize_});
    if (isRecord || parameters_->Has(DJIParserParameters::HasDJIByteOrder))
    {
        // Both members state the same order and have to change together; the flag marks it as
        // settled before the base class parses.
        byteOrder_ = kTiffLittleEndian;
        littleEndian_ = true;
        flags_ |= kByteOrderSettled;
    }
    if (isRecord)
    {
        // Set before the note is stored and before the base class runs, which is still called for
        // a record.
        flags_ |= kAdjustmentSettled | kParsesNothing;
        if (!StoreMakerNote()) return false;
    }
    return VYKMakerNoteCodec_Movable::Parse();
}

VYKExifProcessor_DJI::VYKExifProcessor_DJI(BodyType body, const VYKExif& source, VYKExif& destination)
    : VYKExifProcessor_Common(body, source, destination), parameters_(GetBuiltInParameters(body))
{
}

VYKExifProcessor_DJI::VYKExifProcessor_DJI(std::shared_ptr<const DJIParserParameters> parameters,
                                           const VYKExif& source, VYKExif& destination)
    : VYKExifProcessor_Common(UnknownOrUndefined, source, destination), parameters_(std::move(parameters))
{
}

bool VYKExifProcessor_DJI::VykCommonTags_LensInfos()
{
    // A first focal length of zero means that the lens is not known, and none of the lens tags are
    // written.
    if (parameters_->lens[0].IsZero()) return true;
    const bool hasLensId = parameters_->Has(DJIParserParameters::HasDJILensId);
    // The camera is told by pixel count, and only for drones with the flag; others get an empty
    // id.
    const char* const id = !hasLensId ? "" : IsDjiWideLens(source_) ? "Wide" : "Zoom";
    return SetLensTags({.id = id, .info = parameters_->lens}) &&
           (!parameters_->focalLength || SetTag(Tags::kVykFocalLength, *parameters_->focalLength)) &&
           (!parameters_->Has(DJIParserParameters::SetFNumberMax) ||
            SetTag(Tags::kFNumber, parameters_->lens[3])) &&
           (!parameters_->Has(DJIParserParameters::HasExtraDJILensInfo) || SetExtraLensTags());
}

bool VYKExifProcessor_DJI::SetExtraLensTags()
{
    const Rational& focalLength = parameters_->lens[1];
    const Rational aperture(Aperture2APEX(parameters_->lens[3].ToFloat()), 100);
    // The parameter is in centimetres: 150 becomes 150/100. Zero leaves both distance tags out.
    const Rational distance(parameters_->focusDistance, 100);
    return SetTag(Tags::kVykFocalLength, focalLength) && SetTag(Tags::kFocalLength, focalLength) &&
           SetTag(Tags::kFocalLengthIn35mmFilm, parameters_->focalLengthIn35mm) &&
           (distance.IsZero() || (SetTag(Tags::kVykFocusingDistance, distance) &&
                                  Vyk::SetCalibratedTag(destination_, Tags::kSubjectDistance, distance))) &&
           (!parameters_->Has(DJIParserParameters::SetAperture) || SetTag(Tags::kApertureValue, aperture));
}

bool VYKExifProcessor_DJI::VykCommonTags_Focus()
{
    if (!parameters_->Has(DJIParserParameters::HasCommonTagsFocus)) return true;
    const Vyk::Value zoom = source_.GetTagValue(Tags::kDigitalZoomRatio);
    // A ratio of zero or less says nothing about a zoom and is skipped without failing.
    return !zoom.IsValid() || zoom.AsDouble() <= 0 || SetTag(Tags::kVykDigitalZoom, zoom);
}

bool VYKExifProcessor_DJI::VykCommonTags_Other()
{
    return (!parameters_->Has(DJIParserParameters::ShouldFixExposure) || CorrectExposureProgram()) &&
           SetSharpening() && SetCropMargins();
}

bool VYKExifProcessor_DJI::CorrectExposureProgram()
{
    constexpr int kManual = 1;
    constexpr int kNormal = 2;
    const auto program = source_.GetTagValueIfPresent<int>(Tags::kExposureProgram);
    // Two odd values stand for the standard programs 1 and 2. Any other value is written as it was
    // read, and a missing tag stays missing.
    if (program == 8176) return SetTag(Tags::kExposureProgram, kManual);
    if (program == 58655) return SetTag(Tags::kExposureProgram, kNormal);
    return !program || SetTag(Tags::kExposureProgram, *program);
}

bool VYKExifProcessor_DJI::SetSharpening()
{
    // Indexed by the EXIF sharpness: 0 gives 2, 1 gives 1 and 2 gives 3. Values outside the table
    // are passed on unchanged.
    static constexpr std::array kLevels{2, 1, 3};  // of normal, soft and hard
    const auto sharpness = source_.GetTagValueIfPresent<short>(Tags::kSharpness);
    if (!sharpness) return true;
    const bool isKnown = *sharpness >= 0 && *sharpness < static_cast<int>(kLevels.size());
    return SetTag(Tags::kVykSharpening,
                  isKnown ? kLevels[static_cast<std::size_t>(*sharpness)] : int{*sharpness});
}

bool VYKExifProcessor_DJI::SetCropMargins()
{
    if (parameters_->Has(DJIParserParameters::HasNoCrop)) return true;
    // Without margins of its own, a drone gets those that the DNG tags state.
    if (!parameters_->dngCrop) return SetDNGCropMargins();
    Vyk::Rect crop;
    // The crop is read only to learn whether there is one; its values are not used, and the
    // margins written are those of the parameters.
    return GetRawFormatType(source_) == RawType{} || !Vyk::GetDNGCrop(Vyk::DngPropertyID(source_), crop) ||
           SetTag(Tags::kVykCropMargins, ToValueArray(*parameters_->dngCrop));
}
