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
    static constexpr BodyType kBodies[] = {
        PanasonicFZ1000,     PanasonicTZ100, PanasonicFZ2000,  PanasonicLX15,     PanasonicTZ200,
        OlympusE3,           OlympusE30,     OlympusE410,      OlympusE510,       OlympusE620,
        OlympusE5,           OlympusEP2,     OlympusEP1,       OlympusEM5,        OlympusEPL5,
        OlympusEPM2,         OlympusXZ2,     OlympusEP5,       OlympusEM1,        OlympusStylus1,
        OlympusEM10,         SamsungNX200,   SamsungNX20,      SamsungNX11,       SamsungNX300,
        SamsungNX210,        SamsungNX1000,  SamsungNX1100,    SamsungNX30,       SamsungNX1,
        PentaxK50,           PentaxK500,     LeicaM9,          LeicaXVarioTyp107, AppleIPhoneSE,
        AppleIPhoneX,        AppleIPhone8,   AppleIPhone8Plus, AppleIPhone11,     AppleIPhone11Pro,
        AppleIPhone11ProMax, DJIMini2,       DJIMini3Pro,      DJIMini2SE,        DJIMini4Pro,
        ParrotAnafi,         ParrotAnafiAi};
    return std::ranges::find(kBodies, GetBodyType(&exif)) != std::end(kBodies);
}

}  // namespace Vyk
