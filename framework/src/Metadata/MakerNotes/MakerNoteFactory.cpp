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
    MakerType maker;
    decltype(&MakeCodec<VYKMakerNoteCodec_Canon>) makeCodec;
    decltype(&MakeProcessor<VYKExifProcessor_Canon>) makeProcessor;
};

constexpr Brand kBrands[] = {
    {EMakerNoteCodecsID::Apple, MakerType::Apple, MakeCodec<VYKMakerNoteCodec_Apple>,
     MakeProcessor<VYKExifProcessor_Apple>},
    {EMakerNoteCodecsID::Canon, MakerType::Canon, MakeCodec<VYKMakerNoteCodec_Canon>,
     MakeProcessor<VYKExifProcessor_Canon>},
    {EMakerNoteCodecsID::DJI, MakerType::DJI, MakeCodec<VYKMakerNoteCodec_DJI>,
     MakeProcessor<VYKExifProcessor_DJI>},
    {EMakerNoteCodecsID::Fuji, MakerType::Fuji, MakeCodec<VYKMakerNoteCodec_Fuji>,
     MakeProcessor<VYKExifProcessor_Fuji>},
    {EMakerNoteCodecsID::GoPro, MakerType::GoPro, MakeCodec<VYKMakerNoteCodec_GoPro>,
     MakeProcessor<VYKExifProcessor_GoPro>},
    {EMakerNoteCodecsID::Hasselblad, MakerType::Hasselblad, MakeCodec<VYKMakerNoteCodec_Hasselblad>,
     MakeProcessor<VYKExifProcessor_Hasselblad>},
    {EMakerNoteCodecsID::Kodak, MakerType::Kodak, MakeCodec<VYKMakerNoteCodec_Kodak>,
     MakeProcessor<VYKExifProcessor_Kodak>},
    {EMakerNoteCodecsID::Leica, MakerType::Leica, MakeCodec<VYKMakerNoteCodec_Leica>,
     MakeProcessor<VYKExifProcessor_Leica>},
    {EMakerNoteCodecsID::Minolta, MakerType::Minolta, MakeCodec<VYKMakerNoteCodec_Minolta>,
     MakeProcessor<VYKExifProcessor_Minolta>},
    {EMakerNoteCodecsID::Nikon, MakerType::Nikon, MakeCodec<VYKMakerNoteCodec_Nikon>,
     MakeProcessor<VYKExifProcessor_Nikon>},
    {EMakerNoteCodecsID::Nokia, MakerType::Nokia, MakeCodec<VYKMakerNoteCodec_Nokia>,
     MakeProcessor<VYKExifProcessor_Nokia>},
    {EMakerNoteCodecsID::Olympus, MakerType::Olympus, MakeCodec<VYKMakerNoteCodec_Olympus>,
     MakeProcessor<VYKExifProcessor_Olympus>},
    {EMakerNoteCodecsID::Panasonic, MakerType::Panasonic, MakeCodec<VYKMakerNoteCodec_Panasonic>,
     MakeProcessor<VYKExifProcessor_Panasonic>},
    {EMakerNoteCodecsID::Parrot, MakerType::Parrot, MakeCodec<VYKMakerNoteCodec_Parrot>,
     MakeProcessor<VYKExifProcessor_Parrot>},
    {EMakerNoteCodecsID::Pentax, MakerType::Pentax, MakeCodec<VYKMakerNoteCodec_Pentax>,
     MakeProcessor<VYKExifProcessor_Pentax>},
    {EMakerNoteCodecsID::Ricoh, MakerType::Pentax, MakeCodec<VYKMakerNoteCodec_Ricoh>,
     MakeProcessor<VYKExifProcessor_Ricoh>},
    {EMakerNoteCodecsID::Samsung, MakerType::Samsung, MakeCodec<VYKMakerNoteCodec_Samsung>,
     MakeProcessor<VYKExifProcessor_Samsung>},
    {EMakerNoteCodecsID::Sigma, MakerType::Sigma, MakeCodec<VYKMakerNoteCodec_Sigma>,
     MakeProcessor<VYKExifProcessor_Sigma>},
    {EMakerNoteCodecsID::Sony, MakerType::Sony, MakeCodec<VYKMakerNoteCodec_Sony>,
     MakeProcessor<VYKExifProcessor_Sony>},
    {EMakerNoteCodecsID::Vyk, MakerType::Ravlen, MakeCodec<VYKMakerNoteCodec_Vyk>,
     MakeProcessor<VYKExifProcessor_Vyk>},
};

const Brand* FindBrand(EMakerNoteCodecsID id)
{
    const auto* const brand = std::ranges::find(kBrands, id, &Brand::id);
    return brand == std::end(kBrands) ? nullptr : brand;
}

}  // namespace

EMakerNoteCodecsID ChooseMakerNoteCodec(const MakerNoteIdentifier& camera)
{
    const BodyType body = FindBodyTypeByMakeAndModel(camera.make, camera.model);
    if (body == RicohGR || body == RicohGRII) return EMakerNoteCodecsID::Ricoh;
    if (IsBodyDeclared(body))
        for (const Brand& brand : kBrands)
            if (IsBodyOfMaker(body, brand.maker)) return brand.id;
    return VYKMakerNoteCodec::GetMakerNoteCodecID(camera.make, camera.model);
}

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
    const Brand* brand = FindBrand(body == Samsung815 || body == SamsungGX20
                                       ? EMakerNoteCodecsID::Pentax
                                       : ChooseMakerNoteCodec(MakerNoteIdentifier(source)));
    return brand ? brand->makeProcessor(body, source, destination, rawTags) : nullptr;
}

std::unique_ptr<VYKMakerNoteCodec> MakerNoteParserFromCppFactory::CreateCodec(BodyType body, VYKExif& exif)
{
    return CreateCodec(body, ChooseMakerNoteCodec(MakerNoteIdentifier(exif)), exif);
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
