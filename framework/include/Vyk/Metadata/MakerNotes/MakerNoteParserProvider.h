#pragma once

#include <Vyk/Metadata/MakerNotes/ExifProcessor.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteCodec.h>
#include <Vyk/Metadata/MakerNotes/PanasonicRawTags.h>

#include <compare>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

/// Makes what reads the maker notes of a camera. Null stands for a maker note that nothing reads.
class VYK_API IMakerNoteParserFactory
{
public:
    virtual ~IMakerNoteParserFactory() = default;

    virtual std::unique_ptr<VYKMakerNoteCodec> CreateCodec(BodyType body, EMakerNoteCodecsID id,
                                                           VYKExif& exif) = 0;

    /// For the camera that the store names.
    virtual std::unique_ptr<VYKMakerNoteCodec> CreateCodec(BodyType body, VYKExif& exif) = 0;

    /// The source holds the decoded maker note, the destination gets the private tags.
    virtual std::unique_ptr<VYKExifProcessor> CreateProcessor(
        BodyType body, const VYKExif& source, VYKExif& destination,
        const std::optional<PanasonicRawTags>& rawTags) = 0;

    /// Whether DNG files of the camera need a crop other than the usual one.
    virtual bool IsCustomDNGCropNeeded(const VYKExif& exif) = 0;
};

namespace Vyk
{

/// A camera as its files name it.
struct VYK_API MakerNoteIdentifier
{
    explicit MakerNoteIdentifier(const VYKExif& exif);
    MakerNoteIdentifier(std::string make, std::string model) : make(std::move(make)), model(std::move(model))
    {
    }

    // Moving copies too: the source stays equal.
    MakerNoteIdentifier(const MakerNoteIdentifier&) = default;
    MakerNoteIdentifier& operator=(const MakerNoteIdentifier&) = default;

    std::string make;
    std::string model;

    auto operator<=>(const MakerNoteIdentifier&) const = default;
};

class VYK_API IMakerNoteParserFactoryProvider
{
public:
    /// Null for an unknown camera.
    virtual std::shared_ptr<IMakerNoteParserFactory> GetFactory(const MakerNoteIdentifier& id) = 0;
    virtual ~IMakerNoteParserFactoryProvider() = default;
};

/// Finds what reads the maker notes of a camera. Any thread may ask it. Its functions throw a std::exception
/// for a damaged file in the data folder.
class VYK_API MakerNoteParserProvider
{
public:
    /// The folder holds files that describe maker notes; without one only the built-in parsers are used.
    explicit MakerNoteParserProvider(const std::string& dataFolder);
    ~MakerNoteParserProvider();
    MakerNoteParserProvider(const MakerNoteParserProvider&) = delete;
    MakerNoteParserProvider& operator=(const MakerNoteParserProvider&) = delete;

    std::unique_ptr<VYKMakerNoteCodec> GetCodec(const MakerNoteIdentifier& id, BodyType body, VYKExif& exif);
    std::unique_ptr<VYKMakerNoteCodec> GetCodec(const MakerNoteIdentifier& id, BodyType body,
                                                EMakerNoteCodecsID codec, VYKExif& exif);
    std::unique_ptr<VYKExifProcessor> GetProcessor(const MakerNoteIdentifier& id, BodyType body,
                                                   const VYKExif& source, VYKExif& destination,
                                                   const std::optional<PanasonicRawTags>& rawTags);
    bool IsCustomDNGCropNeeded(const VYKExif& exif);

private:
    std::shared_ptr<IMakerNoteParserFactory> GetProvider(const MakerNoteIdentifier& id);

    std::vector<std::unique_ptr<IMakerNoteParserFactoryProvider>> factoryProviders_;
    std::map<MakerNoteIdentifier, std::shared_ptr<IMakerNoteParserFactory>> cache_;
    std::mutex mutex_;
};

}  // namespace Vyk
