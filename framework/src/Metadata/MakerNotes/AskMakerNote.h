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

}  // namespace Vyk
