#pragma once

#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>

namespace Vyk
{

/// A known camera gets the codec of its body, whose names have more spellings than the table of makes.
EMakerNoteCodecsID ChooseMakerNoteCodec(const MakerNoteIdentifier& camera);

/// Makes the built-in codecs and processors.
class MakerNoteParserFromCppFactory : public IMakerNoteParserFactory
{
public:
    std::unique_ptr<VYKMakerNoteCodec> CreateCodec(BodyType body, EMakerNoteCodecsID id,
                                                   VYKExif& exif) override;
    std::unique_ptr<VYKMakerNoteCodec> CreateCodec(BodyType body, VYKExif& exif) override;
    std::unique_ptr<VYKExifProcessor> CreateProcessor(
        BodyType body, const VYKExif& source, VYKExif& destination,
        const std::optional<PanasonicRawTags>& rawTags) override;
    bool IsCustomDNGCropNeeded(const VYKExif& exif) override;
};

/// Has one factory for all cameras.
class MakerNoteParserFromCppFactoryProvider : public IMakerNoteParserFactoryProvider
{
public:
    std::shared_ptr<IMakerNoteParserFactory> GetFactory(const MakerNoteIdentifier&) override
    {
        return factory_;
    }

private:
    std::shared_ptr<IMakerNoteParserFactory> factory_ = std::make_shared<MakerNoteParserFromCppFactory>();
};

}  // namespace Vyk
