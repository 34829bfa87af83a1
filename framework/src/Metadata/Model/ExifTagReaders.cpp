/*
 * Reads the EXIF tags whose value may lie in several places or needs decoding, and writes the user
 * comment. Each reader tries its sources in a fixed order and takes the first usable one. For the
 * exposure program the maker note comes first, for the serial number it comes last, and a lens
 * without a usable name is described from its focal lengths and apertures. An empty result means
 * that no source had a usable value.
 */
#include "Metadata/Model/ExifTagReaders.h"

#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Metadata/Exif/PhotoValues.h>
#include <Vyk/Metadata/Model/KeyTexts.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/LensTexts.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/UserComment.h"
#include "Metadata/MakerNotes/AskMakerNote.h"

namespace Vyk::Metadata
{

namespace
{

constexpr int kNightScene = 3;

// A program that the table entry does not allow is treated as absent, not replaced by another.
std::optional<ExposureProgram> AllowedOrNone(std::optional<ExposureProgram> program,
                                             const InternalTagInfo& info)
{
    return program && info.IsValueValid(*program, LoadingType::Checked) ? program : std::nullopt;
}

std::optional<std::string> TrimmedOrNone(const std::string& text)
{
    // The length is given because the string would otherwise end before the null character, and
    // padding with nulls would not be trimmed.
    std::string trimmed = Trim(text, std::string(" \t\r\n\0", 5));
    if (trimmed.empty()) return {};
    return trimmed;
}

}  // namespace

std::optional<ExposureProgram> ReadExposureProgramTagFromExif(const VYKExif& exif,
                                                              const InternalTagInfo& info)
{
    // An answer from the maker note is final: if it is not allowed, the result is empty and the
    // EXIF tags are not asked.
    if (const auto program = AskMakerNote(exif, &VYKMakerNoteCodec::GetExposureProgram))
        return AllowedOrNone(program, info);
    // A missing tag compares unequal to the number, so it needs no check of its own.
    if (exif.GetTagValueIfPresent<int>(Tags::kSceneCaptureType) == kNightScene)
        return ExposureProgram::NightScene;
    const std::optional<int> code = exif.GetTagValueIfPresent<int>(Tags::kExposureProgram);
    return code ? AllowedOrNone(ConvertExifExposureProgramValue(*code), info) : std::nullopt;
}

std::optional<std::string> ReadSerialNumberTagFromExif(const VYKExif& exif)
{
    // Some versions of Lightroom and Photoshop write the tag into the main directory.
    for (const VYKPropertyID& directory : {kExifDirectory, kMainDirectory})
    {
        // Declared inside the loop so that it starts empty for each directory and a failed read
        // cannot leave the text of the one before.
        std::string text;
        exif.GetTagValueAs(directory + Tags::kBodySerialNumber.GetTag(), &text);
        // A number of blanks or nulls counts as missing, so the search goes on to the next
        // directory and then to the maker note.
        if (auto number = TrimmedOrNone(text)) return number;
    }
    return TrimmedOrNone(AskMakerNote(exif, &VYKMakerNoteCodec::GetSerialNumber).value_or(""));
}

std::optional<std::string> LoadLensModelFromExif(const VYKExif& exif)
{
    std::string model;
    // A name that stands for an unknown lens is passed over in favour of a description made from
    // the lens data.
    if (exif.GetTagValueAs(Tags::kVykLensName, &model) && !IsUnknownLens(model))
        return ConvertToUTF8IfNeeded(model);
    return GenerateLensModelFromLensInfo(exif);
}

std::optional<std::string> GenerateLensModelFromLensInfo(const VYKExif& exif)
{
    LensInfo info;
    if (!exif.GetTagValueAs(Tags::kVykLensInfo, info)) return {};
    const std::string text = DescribeLens(info);
    // A description that comes out empty is turned into no value, so that callers do not show a
    // blank name.
    return text.empty() ? std::nullopt : std::optional(text);
}

std::optional<std::string> ReadUserCommentTagFromExif(const VYKExif& exif)
{
    // Needs the raw bytes, because the decoder has to find out how the text is encoded.
    return DecodeUserCommentTagValue(exif.GetRawTagValue(Tags::kUserComment));
}

bool WriteUserCommentTagToExif(const std::string& text, VYKExif& exif)
{
    // The text is brought to UTF-8 before it is encoded, and stored as raw bytes of undefined type
    // rather than as an ordinary text property.
    if (exif.SetRawTagValue(Tags::kUserComment, kPropertyTypeUndefined,
                            EncodeUserCommentTagValue(ConvertToUTF8IfNeeded(text))))
        return true;
    return FailFmt("{}: Failed to set tag {}.", VYK_FUNCTION, Tags::kUserComment.ToString());
}

}  // namespace Vyk::Metadata
