#include "Metadata/MakerNotes/MakerNoteFactory.h"

#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Metadata/MakerNotes/AppleMakerNote.h"
#include "Metadata/MakerNotes/CanonExifProcessor.h"
#include "Metadata/MakerNotes/CanonMakerNote.h"
#include "Metadata/MakerNotes/DjiMakerNote.h"
#include "Metadata/MakerNotes/FujiMakerNote.h"
#include "Metadata/MakerNotes/GoProMakerNote.h"
#include "Metadata/MakerNotes/HasselbladMakerNote.h"
#include "Metadata/MakerNotes/KodakMakerNote.h"
#include "Metadata/MakerNotes/LeicaMakerNote.h"
#include "Metadata/MakerNotes/MinoltaMakerNote.h"
#include "Metadata/MakerNotes/NikonMakerNote.h"
#include "Metadata/MakerNotes/NokiaMakerNote.h"
#include "Metadata/MakerNotes/OlympusMakerNote.h"
#include "Metadata/MakerNotes/PanasonicMakerNote.h"
#include "Metadata/MakerNotes/ParrotMakerNote.h"
#include "Metadata/MakerNotes/PentaxMakerNote.h"
#include "Metadata/MakerNotes/RavlenMakerNote.h"
#include "Metadata/MakerNotes/RicohMakerNote.h"
#include "Metadata/MakerNotes/SamsungMakerNote.h"
#include "Metadata/MakerNotes/SigmaMakerNote.h"
#include "Metadata/MakerNotes/SonyMakerNote.h"

#include <algorithm>
#include <iterator>
#include <type_traits>

namespace Vyk
{

namespace
{

using RawTags = std::optional<PanasonicRawTags>;

template <class Codec>
std::unique_ptr<VYKMakerNoteCodec> MakeCodec(BodyType body, VYKExif& exif)
{
    return std::make_unique<Codec>(body, exif);
}

template <class Processor>
std::unique_ptr<VYKExifProcessor> MakeProcessor(BodyType body, const VYKExif& source, VYKExif& destination,
                                                const RawTags& rawTags)
{
    if constexpr (std::is_constructible_v<Processor, BodyType, const VYKExif&, VYKExif&, const RawTags&>)
        return std::make_unique<Processor>(body, source, destination, rawTags);
    else
        return std::make_unique<Processor>(body, source, destination);
}

struct Brand
{
    EMakerNoteCodecsID id;
    decltype(&MakeCodec<VYKMakerNoteCodec_Canon>) makeCodec;
    decltype(&MakeProcessor<VYKExifProcessor_Canon>) makeProcessor;
};

constexpr Brand kBrands[] = {
    {EMakerNoteCodecsID::Apple, MakeCodec<VYKMakerNoteCodec_Apple>, MakeProcessor<VYKExifProcessor_Apple>},
    {EMakerNoteCodecsID::Canon, MakeCodec<VYKMakerNoteCodec_Canon>, MakeProcessor<VYKExifProcessor_Canon>},
    {EMakerNoteCodecsID::DJI, MakeCodec<VYKMakerNoteCodec_DJI>, MakeProcessor<VYKExifProcessor_DJI>},
    {EMakerNoteCodecsID::Fuji, MakeCodec<VYKMakerNoteCodec_Fuji>, MakeProcessor<VYKExifProcessor_Fuji>},
    {EMakerNoteCodecsID::GoPro, MakeCodec<VYKMakerNoteCodec_GoPro>, MakeProcessor<VYKExifProcessor_GoPro>},
    {EMakerNoteCodecsID::Hasselblad, MakeCodec<VYKMakerNoteCodec_Hasselblad>,
     MakeProcessor<VYKExifProcessor_Hasselblad>},
    {EMakerNoteCodecsID::Kodak, MakeCodec<VYKMakerNoteCodec_Kodak>, MakeProcessor<VYKExifProcessor_Kodak>},
    {EMakerNoteCodecsID::Leica, MakeCodec<VYKMakerNoteCodec_Leica>, MakeProcessor<VYKExifProcessor_Leica>},
    {EMakerNoteCodecsID::Minolta, MakeCodec<VYKMakerNoteCodec_Minolta>,
     MakeProcessor<VYKExifProcessor_Minolta>},
    {EMakerNoteCodecsID::Nikon, MakeCodec<VYKMakerNoteCodec_Nikon>, MakeProcessor<VYKExifProcessor_Nikon>},
    {EMakerNoteCodecsID::Nokia, MakeCodec<VYKMakerNoteCodec_Nokia>, MakeProcessor<VYKExifProcessor_Nokia>},
    {EMakerNoteCodecsID::Olympus, MakeCodec<VYKMakerNoteCodec_Olympus>,
     MakeProcessor<VYKExifProcessor_Olympus>},
    {EMakerNoteCodecsID::Panasonic, MakeCodec<VYKMakerNoteCodec_Panasonic>,
     MakeProcessor<VYKExifProcessor_Panasonic>},
    {EMakerNoteCodecsID::Parrot, MakeCodec<VYKMakerNoteCodec_Parrot>, MakeProcessor<VYKExifProcessor_Parrot>},
    {EMakerNoteCodecsID::Pentax, MakeCodec<VYKMakerNoteCodec_Pentax>, MakeProcessor<VYKExifProcessor_Pentax>},
    {EMakerNoteCodecsID::Ricoh, MakeCodec<VYKMakerNoteCodec_Ricoh>, MakeProcessor<VYKExifProcessor_Ricoh>},
    {EMakerNoteCodecsID::Samsung, MakeCodec<VYKMakerNoteCodec_Samsung>,
     MakeProcessor<VYKExifProcessor_Samsung>},
    {EMakerNoteCodecsID::Sigma, MakeCodec<VYKMakerNoteCodec_Sigma>, MakeProcessor<VYKExifProcessor_Sigma>},
    {EMakerNoteCodecsID::Sony, MakeCodec<VYKMakerNoteCodec_Sony>, MakeProcessor<VYKExifProcessor_Sony>},
    {EMakerNoteCodecsID::Vyk, MakeCodec<VYKMakerNoteCodec_Vyk>, MakeProcessor<VYKExifProcessor_Vyk>},
};

const Brand* FindBrand(EMakerNoteCodecsID id)
{
    const auto* const brand = std::ranges::find(kBrands, id, &Brand::id);
    return brand == std::end(kBrands) ? nullptr : brand;
}

}  // namespace

std::unique_ptr<VYKMakerNoteCodec> MakerNoteParserFromCppFactory::CreateCodec(BodyType body,
                                                                              EMakerNoteCodecsID id,
                                                                              VYKExif& exif)
{
    const Brand* brand = FindBrand(id);
    return brand ? brand->makeCodec(body, exif) : nullptr;
}

std::unique_ptr<VYKExifProcessor> MakerNoteParserFromCppFactory::CreateProcessor(
    BodyType body, const VYKExif& source, VYKExif& destination,
    const std::optional<PanasonicRawTags>& rawTags)
{
    // Samsung sold cameras that Pentax built.
    const MakerNoteIdentifier camera(source);
    const Brand* brand = FindBrand(body == Samsung815 || body == SamsungGX20
                                       ? EMakerNoteCodecsID::Pentax
                                       : VYKMakerNoteCodec::GetMakerNoteCodecID(camera.make, camera.model));
    return brand ? brand->makeProcessor(body, source, destination, rawTags) : nullptr;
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
