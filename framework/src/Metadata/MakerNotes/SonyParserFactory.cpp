/*
 * Creates the codec and the processor for cameras with Sony maker notes, as a JSON document
 * describes them. Only the validity of the focus position is kept from the document, and it
 * decides which processor is made.
 */
#include "Metadata/MakerNotes/SonyParserFactory.h"

#include "Metadata/MakerNotes/SonyMakerNote.h"

#include <nlohmann/json.hpp>

namespace
{

class ProcessorWithoutFocus : public VYKExifProcessor_Sony
{
    using VYKExifProcessor_Sony::VYKExifProcessor_Sony;

    // Returning true lets the processing go on without a focusing distance.
    bool VykCommonTags_Focus() override { return true; }
};

}  // namespace

MakerNoteParserFactory_Sony::MakerNoteParserFactory_Sony(const nlohmann::json& document)
{
    // The codec finds out for itself what these say, but a file without them is damaged.
    const nlohmann::json& parameters = document.at("MakerNoteParameters");
    // The values are dropped; reading them is the check, since at() throws for a missing name and
    // get() for a wrong type.
    for (const char* name : {"HasDataOutsideOfMNBuffer", "HasLensSpecTag", "MustCheckLensIdRead"})
        static_cast<void>(parameters.at(name).get<bool>());
    hasFocusPosition_ = parameters.at("HasValidFocusPosition").get<bool>();
}

std::unique_ptr<VYKMakerNoteCodec> MakerNoteParserFactory_Sony::CreateCodec(BodyType body, EMakerNoteCodecsID,
                                                                            VYKExif& exif)
{
    // The codec number makes no difference, so both overloads give the same codec.
    return CreateCodec(body, exif);
}

std::unique_ptr<VYKMakerNoteCodec> MakerNoteParserFactory_Sony::CreateCodec(BodyType body, VYKExif& exif)
{
    return std::make_unique<VYKMakerNoteCodec_Sony>(body, exif);
}

std::unique_ptr<VYKExifProcessor> MakerNoteParserFactory_Sony::CreateProcessor(
    BodyType body, const VYKExif& source, VYKExif& destination, const std::optional<PanasonicRawTags>&)
{
    if (!hasFocusPosition_) return std::make_unique<ProcessorWithoutFocus>(body, source, destination);
    return std::make_unique<VYKExifProcessor_Sony>(body, source, destination);
}
