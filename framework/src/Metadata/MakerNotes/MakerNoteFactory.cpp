#include "Metadata/MakerNotes/MakerNoteFactory.h"

#include <Vyk/Metadata/Query/BodyTypes.h>

#include <algorithm>
#include <iterator>

namespace Vyk
{

// No brand has a codec or a processor yet: its maker note is kept as it is.

std::unique_ptr<VYKMakerNoteCodec> MakerNoteParserFromCppFactory::CreateCodec(BodyType, EMakerNoteCodecsID,
                                                                              VYKExif&)
{
    return nullptr;
}

std::unique_ptr<VYKExifProcessor> MakerNoteParserFromCppFactory::CreateProcessor(
    BodyType, const VYKExif&, VYKExif&, const std::optional<PanasonicRawTags>&)
{
    return nullptr;
}

std::unique_ptr<VYKMakerNoteCodec> MakerNoteParserFromCppFactory::CreateCodec(BodyType body, VYKExif& exif)
{
    const MakerNoteIdentifier camera(exif);
    return CreateCodec(body, VYKMakerNoteCodec::GetMakerNoteCodecID(camera.make, camera.model), exif);
}

bool MakerNoteParserFromCppFactory::IsCustomDNGCropNeeded(const VYKExif& exif)
{
    static constexpr int kBodies[] = {5026,  5036,  5038,  5040,  5047,  7002,  7003,  7004,  7005,  7009,
                                      7013,  7017,  7018,  7020,  7021,  7022,  7023,  7024,  7025,  7026,
                                      7027,  8005,  8006,  8007,  8009,  8011,  8014,  8015,  8018,  8020,
                                      10015, 10016, 11001, 11003, 13009, 13012, 13013, 13014, 13015, 13016,
                                      13017, 18009, 18011, 18018, 18019, 22001, 22002};
    return std::ranges::find(kBodies, int{GetBodyType(&exif)}) != std::end(kBodies);
}

}  // namespace Vyk
