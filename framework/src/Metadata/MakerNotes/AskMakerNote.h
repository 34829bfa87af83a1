#pragma once

#include <Vyk/Foundation/Framework.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include <optional>

namespace Vyk
{

/// Asks the maker note for one of its facts. Empty without a framework object, which knows the maker notes.
template <class Fact>
std::optional<Fact> AskMakerNote(const VYKExif& exif, std::optional<Fact> (VYKMakerNoteCodec::*fact)() const)
{
    ScopedFramework* const framework = ScopedFramework::GetInstance();
    if (!framework) return {};
    VYKExifLocal copy;  // decoding writes into it
    VYKExif_Copy(&exif, &copy, true);
    const auto codec =
        framework->GetMakerNoteParserProvider().GetCodec(MakerNoteIdentifier(exif), GetBodyType(&exif), copy);
    return codec ? ((*codec).*fact)() : std::nullopt;
}

/// The same for a maker note that is decoded already.
template <class Fact>
std::optional<Fact> AskMakerNote(const VYKExif& exif, std::optional<Fact> (VYKExifProcessor::*fact)() const)
{
    ScopedFramework* const framework = ScopedFramework::GetInstance();
    if (!framework) return {};
    VYKExifLocal privateTags;
    const auto processor = framework->GetMakerNoteParserProvider().GetProcessor(
        MakerNoteIdentifier(exif), GetBodyType(&exif), exif, privateTags, std::nullopt);
    return processor ? ((*processor).*fact)() : std::nullopt;
}

}  // namespace Vyk
