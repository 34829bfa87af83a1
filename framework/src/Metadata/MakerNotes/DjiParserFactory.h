#pragma once

#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>

#include "Metadata/MakerNotes/DjiParameters.h"

#include <nlohmann/json_fwd.hpp>

/// For a drone that a parameter file describes. The body is of no account.
class MakerNoteParserFactory_DJI : public IMakerNoteParserFactory
{
public:
    /// Throws for a document that lacks something or holds the wrong type.
    explicit MakerNoteParserFactory_DJI(const nlohmann::json& document);

    std::unique_ptr<VYKMakerNoteCodec> CreateCodec(BodyType body, EMakerNoteCodecsID id,
                                                   VYKExif& exif) override;
    std::unique_ptr<VYKMakerNoteCodec> CreateCodec(BodyType body, VYKExif& exif) override;
    std::unique_ptr<VYKExifProcessor> CreateProcessor(
        BodyType body, const VYKExif& source, VYKExif& destination,
        const std::optional<PanasonicRawTags>& rawTags) override;
    bool IsCustomDNGCropNeeded(const VYKExif&) override { return parameters_->dngCrop.has_value(); }

private:
    std::shared_ptr<const DJIParserParameters> parameters_;
};
