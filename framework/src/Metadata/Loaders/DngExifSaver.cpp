/*
 * Prepares the metadata for a DNG that is written and puts it into the file's tags.
 * PrepareForOutput builds an output VYKExif from the source: it copies or reduces the tags,
 * readies the maker note and brings the XMP in line. CopyTagsFromExifToDNGStruct then writes body,
 * geometry, private data, Exif and the IPTC, XMP and Photoshop blocks into the file. With
 * ExifSave::No, only what developing needs is copied and no maker note is written. Otherwise the
 * maker note travels inside the DNG private data, wrapped in Adobe's block.
 */
#include "Metadata/Loaders/DngExifSaver.h"

#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/TagSetters.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Tiff/TiffDumper.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Math/DivideUp.h"
#include "Foundation/Memory/BigEndian.h"
#include "Metadata/DNG/DngBodyTags.h"
#include "Metadata/DNG/DngExifTags.h"
#include "Metadata/DNG/DngSynchronization.h"
#include "Metadata/DNG/DngTagSetter.h"
#include "Metadata/DNG/DngXmpSettings.h"
#include "Metadata/DNG/SampleFacts.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/CurrentMakerNoteParsers.h"
#include "Metadata/MakerNotes/MakerNoteCodecCommon.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <string_view>

using namespace std::string_view_literals;
using Vyk::DngPropertyID;
using Vyk::DngTag;
using Vyk::DngTagSetter;

namespace
{

using Bytes = std::vector<signed char>;

enum Tag
{
    kPhotoshop = 34377,
    kBestQualityScale = 50780,
    kOriginalRawFileName = 50827,
};

// The suffix keeps the zero in the middle. Built from a plain pointer, the text would end after
// "Adobe".
constexpr std::string_view kSignature = "Adobe\0MakN"sv;

/// What even a file without metadata needs in order to be developed.
bool CopyCameraFacts(const VYKExif& source, VYKExif& output)
{
    // Answers true for a tag that is passed over, since false stands for a copy that failed.
    const auto copy = [&](const VYKPropertyID& path, const VYKExif&) {
        const bool isFact = path.isChildOf(Vyk::kPrivateDirectory) ||
                            path == DngPropertyID::FromIFD0(DngTag::BaselineExposure);
        // These are private tags as well, but are left out, so that a file saved without metadata
        // does not carry the path or the lens.
        const bool isShown =
            path == Tags::kVykOriginalPath || path == Tags::kVykLensInfo || path == Tags::kVykLensName;
        return !isFact || isShown || VYKExif_CopyPropertyItem(source, output, path);
    };
    // The profile is held apart from the tags, so the enumeration would miss it.
    output.SetCameraProfile(source.GetCameraProfile());
    return source.EnumerateTags(VYKExif::kWithoutMakerNoteTags, copy) &&
           output.SetTagValue(Tags::kVykBody, static_cast<unsigned int>(GetBodyType(&source))) &&
           Vyk::KeepSampleFacts(source, output);
}

/// Without the maker note, only these tags tell the speed, and a file without one is developed like those of
/// the base speed.
bool TellIsoSpeed(VYKExif& output)
{
    constexpr VYKPropertyID kSensitivityType = Vyk::kExifDirectory + 34864;
    constexpr std::uint16_t kStandardOutput = 1;
    const auto iso = output.GetTagValueIfPresent<std::uint32_t>(Tags::kVykIso);
    // Nothing to do if the speed is unknown or the standard tag already tells it.
    if (!iso || output.HasTag(Tags::kIsoSpeedRatings)) return true;
    // The size comes from the type of the number, so that type has to fit the tag type: 16 bits
    // for a short, 32 for a long.
    const auto set = [&output](const VYKPropertyID& path, auto number, VYKPropertyType type) {
        return SetExifTag(output, path, sizeof(number), &number, type, kTiffTag);
    };
    // The rating has only 16 bits. ISO 102400 is stored as 65535, and the true number then goes
    // into the standard output sensitivity, with the type that says so.
    const auto rating = static_cast<std::uint16_t>(std::min<std::uint32_t>(*iso, UINT16_MAX));
    return set(Tags::kIsoSpeedRatings, rating, kPropertyTypeShort) &&
           (rating < UINT16_MAX || (set(kSensitivityType, kStandardOutput, kPropertyTypeShort) &&
                                    set(Tags::kStandardOutputSensitivity, *iso, kPropertyTypeLong)));
}

/// Some codecs drop the private data, which in our own files is the only place of the maker note.
bool KeepWrappedMakerNote(const VYKExif& source, VYKExif& output)
{
    const Bytes data = source.GetRawTagValue(Vyk::kDNGPrivateDataID);
    // The length is tested first, or the comparison could read past the end of short data. A bare
    // signature with nothing behind it does not count.
    const bool isWrapped =
        data.size() > kSignature.size() && std::equal(kSignature.begin(), kSignature.end(), data.begin());
    return !isWrapped || VYKExif_CopyPropertyItem(source, output, Vyk::kDNGPrivateDataID);
}

/// Where the offsets of a maker note take it to begin. That need not be where it lay: a program may have
/// moved it without mending them, and some count from the note itself. Nothing if its header tells what they
/// count from.
std::optional<std::uint32_t> GetAssumedPlace(const VYKMakerNoteCodec& codec, const VYKExif& exif)
{
    const int headerSize = codec.ComputeHeaderSize();
    const auto directory = exif.GetTagValueIfPresent<int>(Tags::kParsedMakerNoteDataOffset);
    // An empty optional compares as less than any number, so a missing offset ends here too, as
    // does a directory that lies too near the start to have the header before it.
    if (directory < headerSize || (headerSize > 0 && !codec.NeedsOffsetCorrection())) return std::nullopt;
    // With the directory at 1000 and a header of 10 bytes, the note is taken to begin at 990.
    return *directory - headerSize;
}

/// Readers find its values through the offset that it had in the camera's file.
Bytes WrapMakerNote(const Bytes& note, std::uint16_t byteOrder, std::uint32_t offset)
{
    Bytes block(kSignature.begin(), kSignature.end());
    // The length counts the byte order, the offset and the note, but not the padding. A note of
    // 101 bytes gives 2 + 4 + 101 = 107, and the whole block 10 + 4 + 107 = 121, padded to 122.
    Vyk::AppendBigEndian(sizeof(byteOrder) + sizeof(offset) + note.size(), 4, block);
    Vyk::AppendBigEndian(byteOrder, sizeof(byteOrder), block);
    Vyk::AppendBigEndian(offset, sizeof(offset), block);
    block.insert(block.end(), note.begin(), note.end());
    // Comes after the length is written, so that readers still learn the true size of the note.
    block.resize(block.size() + block.size() % 2);
    return block;
}

void SetGeometry(const Vyk::Size& size, const DngTagSetter& tags)
{
    const auto setWholes = [&](int tag, const std::vector<double>& numbers) {
        tags.SetReals(tag, kPropertyTypeRational, numbers, 1);
    };
    // Origin zero and the full size mean that nothing is cropped from the saved image.
    setWholes(ToTagID(DngTag::DefaultCropOrigin), {0, 0});
    setWholes(ToTagID(DngTag::DefaultCropSize), {1.0 * size.GetWidth(), 1.0 * size.GetHeight()});
    setWholes(ToTagID(DngTag::DefaultScale), {1, 1});
    setWholes(kBestQualityScale, {1});
}

void CopyBlocks(const VYKExif& exif, const DngTagSetter& tags)
{
    Bytes iptc = exif.GetRawTagValue(Tags::kIptc);
    // The tag is written in units of four bytes, so the data is filled up with zeros: 10 bytes
    // become 12. Empty data stays empty.
    iptc.resize(Vyk::DivideUp(iptc.size(), 4) * 4);
    tags.Set(Tags::kIptc.GetTag(), kPropertyTypeLong, iptc);
    for (const int tag : {Tags::kXmpPacket.GetTag(), int{kPhotoshop}})
        tags.Set(tag, kPropertyTypeByte, exif.GetRawTagValue(Vyk::kMainDirectory + tag));
}

}  // namespace

// Order matters here. The wrapped maker note is kept only after the maker note has been prepared,
// as that step may drop it, and the XMP packet is built last, so that it has the lens name, the
// settings and the synchronized values. The first step that fails ends the work with false, and
// output is then only partly filled.
bool VYKExifSaver_DNG::PrepareForOutput(const VYKExif& source, ExifSave exifSave, std::int16_t whiteLevel,
                                        VYKExif& output)
{
    // The line is a parameter because __LINE__ inside the lambda would give the same number for
    // each failure.
    const auto fail = [](int line, const char* text) {
        return Vyk::FailFmt("{}::{} : {}", "VYKExifSaver_DNG::PrepareForOutput", line, text);
    };
    if (!InitializeOutputExif(source, exifSave, output) ||
        (exifSave == ExifSave::No && !CopyCameraFacts(source, output)) || !TellIsoSpeed(output))
        return fail(__LINE__, "Failed to initialize output Exif.");
    UpdateBinaryBlocks(Vyk::FileFormat::Dng, output);
    if (!PrepareMakerNote(Vyk::FileFormat::Dng, output) ||
        (exifSave == ExifSave::Yes && !KeepWrappedMakerNote(source, output)))
        return fail(__LINE__, "Failed to prepare Makernote codec for saving TIFF");
    if (!ExposeLensNameForThirdPartySoftware(Vyk::FileFormat::Dng, output))
        return fail(__LINE__, "Failed to set lens name in the XMP.");
    // The white is looked up in the source, while the tags are set in the output.
    if (!Vyk::SetXMPTags(output, whiteLevel, Vyk::FindWhiteForDng(source)) ||
        !Vyk::SynchronizeMetadata(output))
        return fail(__LINE__, "Failed to set tags in XMP data.");
    return VYKExif_PrepareXMPDataForSave(output, CameraRawSettingsProcessing::Keep,
                                         Vyk::XmpMeta::NeedXmpPadding::Yes) ||
           fail(__LINE__, "Failed to prepare XMPData for save.");
}

// Reads from exif and writes to file. Only a failure to set the tags of the body makes it return
// false; a maker note that cannot be had is simply left out.
bool VYKExifSaver_DNG::CopyTagsFromExifToDNGStruct(const Vyk::Size& size, ExifSave exifSave,
                                                   const VYKExif& exif, VYKExif& file)
{
    if (!Vyk::SetDNGTagsBodies(exif, GetBodyType(&exif), file)) return false;
    const DngTagSetter tags(file, Vyk::kMainDirectory);
    const int orientation = exif.GetTagValueIfPresent<int>(Tags::kOrientation).value_or(1);
    // Only 1 to 8 are valid orientations. A missing tag or a value such as 0 or 9 is written as 1,
    // which means upright.
    tags.SetShorts(TagNumber::kOrientation,
                   {static_cast<std::uint16_t>(orientation >= 1 && orientation <= 8 ? orientation : 1)});
    // The geometry belongs to the directory of the saved image, whereas the other tags set here go
    // to the main one.
    SetGeometry(size, DngTagSetter(file, Vyk::kSavedDngImageDirectory));
    const auto path = exif.GetTagValueIfPresent<std::string>(Tags::kVykOriginalPath);
    tags.SetText(kOriginalRawFileName,
                 path ? Vyk::ConvertToUTF8IfNeeded(path->substr(Vyk::GetFileDirectory(*path).size()))
                      : Vyk::ReadUtf8Tag(exif, Vyk::kMainDirectory + kOriginalRawFileName));
    // The data and the flag for its safety are written together or not at all.
    if (const auto item = GetMakernoteItem(exif, exifSave))
    {
        tags.Set(ToTagID(DngTag::DNGPrivateData), kPropertyTypeByte, item->data);
        tags.SetShorts(TagNumber::kMakerNoteSafety, {item->makerNoteSafe});
    }
    Vyk::SetDNGExifs(exif, file);
    CopyBlocks(exif, tags);
    return true;
}

// Looks for the maker note in three steps. Private data of a source that is itself a DNG is passed
// on unchanged and not marked as safe. Otherwise the raw bytes are taken, or encoded anew where
// the codec demands it or there are none. These are wrapped together with the byte order and the
// offset, and marked as safe. Without bytes or an offset the result is empty.
std::optional<VYKExifSaver_DNG::MakerNoteItem> VYKExifSaver_DNG::GetMakernoteItem(const VYKExif& exif,
                                                                                  ExifSave exifSave)
{
    constexpr const char* kFunction = "VYKExifSaver_DNG::GetMakernoteItem";
    if (exifSave == ExifSave::No) return std::nullopt;
    // In other files the tag may be an offset.
    if (exif.HasTag(DngPropertyID::FromIFD0(DngTag::DNGVersion)))
        if (Bytes data = exif.GetRawTagValue(Vyk::kDNGPrivateDataID); !data.empty())
            return MakerNoteItem{std::move(data), false};

    VYKExifLocal copy;  // encoding writes into it
    VYKExif_Copy(&exif, &copy, true);
    // The codec works on the copy, so encoding leaves the caller's exif alone.
    const auto codec =
        GetCurrentMakerNoteParsers().GetCodec(Vyk::MakerNoteIdentifier(copy), GetBodyType(&copy), copy);
    // A note that keeps its bytes stays as it was: the block tells what its offsets count from.
    if (codec && !codec->IsStrictTiff()) copy.RemoveTag(Tags::kParsedMakerNoteDataOffset);
    // Stays in use if encoding gives nothing.
    Bytes note = exif.GetRawTagValue(Vyk::kMakerNoteDirectory);
    // The oldest raw files have its tags, but not in one piece.
    if (codec && (codec->MustBeReencoded() || note.empty()))
        if (Bytes encoded = VYKMakerNoteCodec_Common::Reencode(*codec); !encoded.empty())
            note = std::move(encoded);
    // One that no codec has read is written in the byte order of its file.
    const std::uint16_t byteOrder = GetByteOrderMark(TiffDumper::IsNaturallyLittleEndian(exif));
    // Asks exif and not the copy, from which the offset of the directory may have been removed
    // above. The place that the codec implies comes first, and the offset noted while parsing is
    // used only if there is none.
    auto offset = codec ? GetAssumedPlace(*codec, exif) : std::nullopt;
    if (!offset) offset = exif.GetTagValueIfPresent<std::uint32_t>(Tags::kParsedMakerNoteOffset);
    // A photograph without a maker note is an ordinary case, but a note without an offset is
    // logged as an error, since readers could not find its values.
    if (note.empty())
        Vyk::MissFmt("{}::{} : Couldn't get makernote buffer", kFunction, __LINE__);
    else if (!offset)
        Vyk::LogErrorFmt("{}::{} : Couldn't get tag value {}", kFunction, __LINE__,
                         Tags::kParsedMakerNoteOffset.ToString());
    else
        return MakerNoteItem{WrapMakerNote(note, byteOrder, *offset), true};
    return std::nullopt;
}
