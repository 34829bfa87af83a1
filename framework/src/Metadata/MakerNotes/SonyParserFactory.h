#pragma once

#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>

#include <nlohmann/json_fwd.hpp>

/// For a camera that writes maker notes like those of Sony, whatever it is called.
class MakerNoteParserFactory_Sony : public IMakerNoteParserFactory
{
public:
    /// Throws for a document that lacks something or holds the wrong type.
    explicit MakerNoteParserFactory_Sony(const nlohmann::json& document);

    std::unique_ptr<VYKMakerNoteCodec> CreateCodec(BodyType body, EMakerNoteCodecsID id,
                                                   VYKExif& exif) override;
    std::unique_ptr<VYKMakerNoteCodec> CreateCodec(BodyType body, VYKExif& exif) override;
    std::unique_ptr<VYKExifProcessor> CreateProcessor(
        BodyType body, const VYKExif& source, VYKExif& destination,
        const std::optional<PanasonicRawTags>& rawTags) override;
    bool IsCustomDNGCropNeeded(const VYKExif&) override { return false; }

private:
    bool hasFocusPosition_;
};
