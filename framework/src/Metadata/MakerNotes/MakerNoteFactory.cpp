#include "Metadata/MakerNotes/MakerNoteFactory.h"

#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Metadata/MakerNotes/MinoltaMakerNote.h"
#include "Metadata/MakerNotes/NikonMakerNote.h"
#include "Metadata/MakerNotes/NokiaMakerNote.h"
#include "Metadata/MakerNotes/OlympusMakerNote.h"
#include "Metadata/MakerNotes/PanasonicMakerNote.h"
#include "Metadata/MakerNotes/ParrotMakerNote.h"
#include "Metadata/MakerNotes/PentaxMakerNote.h"
#include "Metadata/MakerNotes/RicohMakerNote.h"
#include "Metadata/MakerNotes/SamsungMakerNote.h"
#include "Metadata/MakerNotes/SigmaMakerNote.h"
#include "Metadata/MakerNotes/SonyMakerNote.h"

#include <algorithm>
#include <iterator>

namespace Vyk
{

// The maker notes of the other brands are kept as they are.

std::unique_ptr<VYKMakerNoteCodec> MakerNoteParserFromCppFactory::CreateCodec(BodyType body,
                                                                              EMakerNoteCodecsID id,
                                                                              VYKExif& exif)
{
    using Id = EMakerNoteCodecsID;
    switch (id)
    {
        case Id::Minolta: return std::make_unique<VYKMakerNoteCodec_Minolta>(body, exif);
        case Id::Nikon: return std::make_unique<VYKMakerNoteCodec_Nikon>(body, exif);
        case Id::Olympus: return std::make_unique<VYKMakerNoteCodec_Olympus>(body, exif);
        case Id::Panasonic: return std::make_unique<VYKMakerNoteCodec_Panasonic>(body, exif);
        case Id::Pentax: return std::make_unique<VYKMakerNoteCodec_Pentax>(body, exif);
        case Id::Ricoh: return std::make_unique<VYKMakerNoteCodec_Ricoh>(body, exif);
        case Id::Sony: return std::make_unique<VYKMakerNoteCodec_Sony>(body, exif);
        case Id::Samsung: return std::make_unique<VYKMakerNoteCodec_Samsung>(body, exif);
        case Id::Nokia: return std::make_unique<VYKMakerNoteCodec_Nokia>(body, exif);
        case Id::Sigma: return std::make_unique<VYKMakerNoteCodec_Sigma>(body, exif);
        case Id::Parrot: return std::make_unique<VYKMakerNoteCodec_Parrot>(body, exif);
        default: return nullptr;
    }
}

std::unique_ptr<VYKExifProcessor> MakerNoteParserFromCppFactory::CreateProcessor(
    BodyType body, const VYKExif& source, VYKExif& destination,
    const std::optional<PanasonicRawTags>& rawTags)
{
    using Id = EMakerNoteCodecsID;
    // Samsung sold cameras that Pentax built.
    if (body == Samsung815 || body == SamsungGX20)
        return std::make_unique<VYKExifProcessor_Pentax>(body, source, destination);
    const MakerNoteIdentifier camera(source);
    switch (VYKMakerNoteCodec::GetMakerNoteCodecID(camera.make, camera.model))
    {
        case Id::Minolta: return std::make_unique<VYKExifProcessor_Minolta>(body, source, destination);
        case Id::Nikon: return std::make_unique<VYKExifProcessor_Nikon>(body, source, destination);
        case Id::Olympus: return std::make_unique<VYKExifProcessor_Olympus>(body, source, destination);
        case Id::Panasonic:
            return std::make_unique<VYKExifProcessor_Panasonic>(body, source, destination, rawTags);
        case Id::Pentax: return std::make_unique<VYKExifProcessor_Pentax>(body, source, destination);
        case Id::Ricoh: return std::make_unique<VYKExifProcessor_Ricoh>(body, source, destination);
        case Id::Sony: return std::make_unique<VYKExifProcessor_Sony>(body, source, destination);
        case Id::Samsung: return std::make_unique<VYKExifProcessor_Samsung>(body, source, destination);
        case Id::Nokia: return std::make_unique<VYKExifProcessor_Nokia>(body, source, destination);
        case Id::Sigma: return std::make_unique<VYKExifProcessor_Sigma>(body, source, destination);
        case Id::Parrot: return std::make_unique<VYKExifProcessor_Parrot>(body, source, destination);
        default: return nullptr;
    }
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
