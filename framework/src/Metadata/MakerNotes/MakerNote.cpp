/*
 * Connects Exif data with the maker note parsers: it picks a codec or processor for the camera and
 * body, runs it, and records in a tag whether the maker note was loaded. Decoding and the later
 * filling of tags are separate entry points, and both run the choice of parser behind a barrier
 * that logs exceptions. The parsers come from the active framework if there is one, otherwise from
 * a built-in provider.
 */
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/MakerNotes/MakerNote.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/CurrentMakerNoteParsers.h"
#include "Metadata/MakerNotes/MakerNoteFactory.h"

namespace
{

bool Decode(VYKExif& exif, BodyType body, unsigned int* result, const std::vector<VYKPropertyID>* filters,
            const Testable* cancel)
{
    const auto codec = GetCurrentMakerNoteParsers().GetCodec(Vyk::MakerNoteIdentifier(exif), body, exif);
    if (!codec)
    {
        // For these two body values a missing codec is not worth a message.
        if (body != UnknownOrUndefined && body != UncalibratedDNG)
            Vyk::LogDebugFmt("{}: No makernote codec found for body {}",
                             "`anonymous-namespace'::VYKMakerNote_ParseBuffer_Internal", int{body});
        return false;
    }
    // Filters have to be in place before decoding starts; a null pointer leaves the codec as it
    // was created.
    if (filters) codec->SetFilters(*filters);
    return codec->Decode(result, cancel);
}

}  // namespace

Vyk::MakerNoteParserProvider& GetCurrentMakerNoteParsers()
{
    if (Vyk::ScopedFramework* framework = Vyk::ScopedFramework::GetInstance())
        return framework->GetMakerNoteParserProvider();
    // Created on first use and never destroyed, so references to it stay valid until the program
    // ends.
    static auto& builtIn = *new Vyk::MakerNoteParserProvider("");
    return builtIn;
}

bool VYKMakerNote_ParseBuffer(VYKExif& exif, BodyType body, unsigned int* result,
                              const std::vector<VYKPropertyID>* filters, const Testable* cancel)
{
    // Cleared before anything can fail, so callers find 0 when no codec is found.
    if (result) *result = 0;
    const auto isDecoded =
        Vyk::CallAndLogExceptions(__func__, [&] { return Decode(exif, body, result, filters, cancel); });
    // An exception counts the same as a failed decode. Only failure is written to the tag here;
    // VYKMakerNote_SetTags writes the outcome of processing.
    if (isDecoded.value_or(false)) return true;
    exif.SetTagValue(Tags::kParsedIsMakerNoteLoaded, Vyk::Value(false));
    return false;
}

bool VYKMakerNote_SetTags(const VYKExif& source, BodyType body, VYKExif& destination,
                          const std::optional<PanasonicRawTags>& panasonicRawTags)
{
    // A file that describes maker notes may be faulty.
    const auto processor = Vyk::CallAndLogExceptions(__func__, [&] {
        return GetCurrentMakerNoteParsers().GetProcessor(Vyk::MakerNoteIdentifier(source), body, source,
                                                         destination, panasonicRawTags);
    });
    // Two cases end here: the outer value is missing after an exception, and the inner one is null
    // when there is no processor. The tag is left alone in both.
    if (!processor || !*processor) return false;
    const bool isProcessed = (*processor)->ProcessTags();
    // The return value tells whether the tag could be stored, not whether processing worked; a
    // caller who needs the latter has to read the tag.
    if (destination.SetTagValue(Tags::kParsedIsMakerNoteLoaded, Vyk::Value(isProcessed))) return true;
    return Vyk::FailFmt("{}: failed to set tag {}.", __func__, Tags::kParsedIsMakerNoteLoaded.ToString());
}

const TagName* VYKMakerNoteCodec::FindMakerNoteInterpretationTable(BodyType body, const VYKExif& exif)
{
    const Vyk::MakerNoteIdentifier camera(exif);
    // The codec needs an exif that it may change, and the one passed in is const.
    VYKExifLocal scratch;
    const auto codec =
        GetCurrentMakerNoteParsers().GetCodec(camera, body, Vyk::ChooseMakerNoteCodec(camera), scratch);
    if (!codec) return nullptr;
    const std::vector<signed char> bytes = exif.GetRawTagValue(Vyk::kMakerNoteDirectory);
    if (bytes.empty())
        Vyk::LogDebugFmt("{}: Makernote data is empty, interpreation table may be missing.",
                         "VYKMakerNoteCodec::FindMakerNoteInterpretationTable");
    // Also asked when the note is empty, with a size of 0. The codec is destroyed on return, so
    // its table must not belong to the object; the Leica tables are static for instance.
    return codec->GetInterpretationTable(bytes.data(), bytes.size());
}

bool IsSrwImage(BodyType body, const VYKExif& exif)
{
    constexpr VYKPropertyID kRawDirectory = Tags::kSubIfds + 1;
    unsigned int subfileType = 0;
    unsigned short compression = 0;
    // The values are compared only after both tags were read, so a file that lacks either is not
    // taken for an SRW image. A subfile type of 0 is the full-size image in TIFF.
    return IsBodyOfMaker(body, MakerType::Samsung) &&
           exif.GetTagValueAs(kRawDirectory + TagNumber::kNewSubfileType, &subfileType) &&
           exif.GetTagValueAs(kRawDirectory + TagNumber::kCompression, &compression) && subfileType == 0 &&
           (compression == 32770 || compression == 32773);
}
