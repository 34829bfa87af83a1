/*
 * Runs the loading sequence that the format loaders share and adapt through their own steps.
 * LoadExif calls LoadBasicExif, which reads the format header, parses the TIFF structure,
 * identifies the camera body, adds binary, XMP and Photoshop tags and ends with the maker note;
 * then a generator, if there is one, adds private tags. The body must be known before the maker
 * note, since its parser depends on it. Failures in the header, the TIFF part or the binary tags
 * end the load, while those in XMP, maker note or private tags do not.
 */
#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/MakerNotes/MakerNote.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Foundation/Log/FileLog.h"
#include "Metadata/Loaders/PrivateTagGenerator.h"

namespace
{

bool Fail(const char* function, const char* text)
{
    return Vyk::FailFmt("VYKExifLoader::{}: {}", function, text);
}

/// Also without a framework object, from the built-in bodies.
BodyType LookUpBody(const VYKExif& exif)
{
    if (Vyk::ScopedFramework::GetInstance()) return DeduceBodyType(exif);
    return std::get<BodyType>(Vyk::CameraBodyFromCppFactory().GetCameraBody(exif));
}

// The body is written even when the result is false. An unidentified body fails only if the caller
// doesn't accept it.
bool FindAcceptedBody(const VYKExif& exif, VYKExifLoader::AcceptUnknownBody acceptUnknownBody, BodyType& body)
{
    body = LookUpBody(exif);
    return body != UnknownOrUndefined || acceptUnknownBody == VYKExifLoader::AcceptUnknownBody::Yes ||
           Fail("ParseTiffAndDeduceBody", "the camera body is unidentified.");
}

bool ParseTiffAndFindBody(VYKStream& stream, VYKExifLoader::AcceptUnknownBody acceptUnknownBody,
                          const std::vector<VYKPropertyID>* filters, VYKExif& exif, BodyType& body)
{
    // The parser writes straight into exif, so a failed parse can leave some tags behind.
    TiffParser parser(stream, exif);
    if (filters) parser.SetFilters(*filters);
    if (!parser.ParseTiff()) return Fail("ParseTiffAndDeduceBody", "failed to parse the Exif.");
    Vyk::FileLogScope::Recover();
    return FindAcceptedBody(exif, acceptUnknownBody, body);
}

}  // namespace

bool VYKExifLoader::ParseTiffAndDeduceBody(VYKStream& stream, AcceptUnknownBody acceptUnknownBody,
                                           const std::vector<VYKPropertyID>* filters, VYKExif& exif,
                                           BodyType& body)
{
    if (!ParseTiffAndFindBody(stream, acceptUnknownBody, filters, exif, body)) return false;
    // Parsed at once here, and its result is ignored. The overload without an explicit acceptance
    // leaves the maker note to LoadBasicExif, which reads it after the other tags.
    if (body != UnknownOrUndefined && exif.HasTag(Vyk::kMakerNoteDirectory))
        VYKMakerNote_ParseBuffer(exif, body, nullptr, filters, nullptr);
    return true;
}

bool VYKExifLoader::ParseTiffAndDeduceBody(VYKStream& stream, VYKExif& exif, BodyType& body,
                                           const std::vector<VYKPropertyID>* filters)
{
    return ParseTiffAndFindBody(stream, GetAcceptUnknownBody(), filters, exif, body);
}

bool VYKExifLoader::FindBody(const VYKExif& exif, BodyType& body) const
{
    return FindAcceptedBody(exif, GetAcceptUnknownBody(), body);
}

void VYKExifLoader::ParseEmbeddedTiff(std::string_view tiff, VYKExif& exif, BodyType& body,
                                      const std::vector<VYKPropertyID>* filters) const
{
    // Reset first, so that empty data returns quietly with an unidentified body.
    body = UnknownOrUndefined;
    if (tiff.empty()) return;
    VYKStreamBuffer stream(tiff.data(), tiff.size());
    // Failure only costs the metadata: the caller gets no result and can tell little more than
    // what body and exif hold.
    if (!ParseTiffAndFindBody(stream, GetAcceptUnknownBody(), filters, exif, body))
        Vyk::LogWarningFmt("VYKExifLoader::{}: The image is loaded without Exif.", __func__);
}

bool VYKExifLoader::LoadBasicExif(VYKExif& exif, VYKStream& stream, LoadMakernote loadMakernote,
                                  BodyType& body, const std::vector<VYKPropertyID>* filters,
                                  const Testable* cancel, bool& hasMakerNote)
{
    // Both outputs are reset before any step can fail, so an early return leaves no stale values.
    body = UnknownOrUndefined;
    hasMakerNote = false;
    // A store that is already valid is used as it is, and the tags are added to it.
    if (!exif.IsValid()) VYKExif_Create(&exif);
    if (!InitializeSpecificFormat(stream, loadMakernote) || !ReadSpecificFormatHeader(stream))
        return Fail(__func__, "Reading the header failed.");
    // The TIFF parser starts at this offset, so it must be set after the header is read and before
    // parsing.
    if (!SetStreamOffsetForExif(stream)) return Fail(__func__, "There is no Exif.");
    if (!ParseTiffAndDeduceBody(stream, exif, body, filters)) return false;
    // Cancelling returns false without a message, and exif keeps the tags read so far.
    if (cancel && cancel->Test()) return false;

    if (!ParseSpecificFormatBinaryTags(stream, exif, filters, body))
        return Fail(__func__, "Reading specific binary tag failed.");
    // Only logged: the result of Fail is dropped on purpose and loading goes on.
    if (!ParseXMPData(exif)) Fail(__func__, "Reading the XMP data failed.");
    ParsePhotoshopTags(exif);
    if (cancel && cancel->Test()) return false;

    // An image is worth loading without its maker note.
    if (loadMakernote == LoadMakernote::Yes && body != UnknownOrUndefined)
        hasMakerNote = VYKMakerNote_ParseBuffer(exif, body, nullptr, filters, cancel);
    return true;
}

bool VYKExifLoader::LoadExif(VYKExif& exif, VYKStream& stream, LoadMakernote loadMakernote,
                             const std::vector<VYKPropertyID>* filters, const Testable* cancel)
{
    BodyType body = UnknownOrUndefined;
    bool hasMakerNote = false;
    if (!LoadBasicExif(exif, stream, loadMakernote, body, filters, cancel, hasMakerNote)) return false;
    // Needs the final body and whether the maker note was parsed, hence its place after the basic
    // load.
    const auto generator = CreateVYKExifPrivateTagGenerator(exif, body, hasMakerNote);
    // A missing tag doesn't undo the load; the message is the only trace of it.
    if (generator && !generator->GeneratePrivateTags()) Fail(__func__, "Some private tags are missing.");
    Vyk::FileLogScope::Recover();
    return true;
}

std::unique_ptr<VYKExifPrivateTagGenerator> VYKExifLoader::CreateVYKExifPrivateTagGenerator(VYKExif&,
                                                                                            BodyType,
                                                                                            bool) const
{
    // Formats without private tags keep this default, and LoadExif skips the step on null.
    return nullptr;
}

void VYKExifLoader::ParsePhotoshopTags(VYKExif& exif) { ParseIRBAndIPTCTags(exif); }
