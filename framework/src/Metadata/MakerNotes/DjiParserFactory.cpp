/*
 * Turns a JSON description of a drone into one parameter set, and builds codecs and processors
 * that share it. The constructor does all the reading, so a bad document throws there and no
 * half-filled factory exists. The Create methods then only pass on the shared pointer, together
 * with the EXIF objects they are given.
 */
#include "Metadata/MakerNotes/DjiParserFactory.h"

#include "Metadata/MakerNotes/DjiMakerNote.h"

#include <limits>
#include <stdexcept>

#include <nlohmann/json.hpp>

namespace
{

using nlohmann::json;
using Rational = Vyk::Rational_T<unsigned int>;

struct SwitchName
{
    const char* name;
    DJIParserParameters::Switch bit;
};

// ReadParameters looks up each of these names, so a document has to contain them all, also those
// that are false.
constexpr SwitchName kSwitches[] = {
    {"HasDJIByteOrder", DJIParserParameters::HasDJIByteOrder},
    {"HasDJIHeader", DJIParserParameters::HasDJIHeader},
    {"HasExtraDJILensInfo", DJIParserParameters::HasExtraDJILensInfo},
    {"HasDJILensId", DJIParserParameters::HasDJILensId},
    {"ShouldFixExposure", DJIParserParameters::ShouldFixExposure},
    {"HasCommonTagsFocus", DJIParserParameters::HasCommonTagsFocus},
    {"SetFNumberMax", DJIParserParameters::SetFNumberMax},
    {"SetAperture", DJIParserParameters::SetAperture},
};

template <class Integer>
Integer ReadInteger(const json& node)
{
    // The library does not convert a boolean to a double, so true and false are turned into 1 and
    // 0 here.
    if (node.is_boolean()) return node.get<bool>();
    const auto number = node.get<double>();
    // A double holds every 32-bit integer exactly, so the limits compare without rounding. A
    // fraction within them is cut off: 2.9 becomes 2.
    if (number >= std::numeric_limits<Integer>::min() && number <= std::numeric_limits<Integer>::max())
        return static_cast<Integer>(number);
    throw std::runtime_error("The number " + node.dump() + " is out of range");
}

// Expects an array of numerator and denominator: [280, 100] stands for 2.8. A missing key or
// element throws.
Rational ReadRational(const json& document, const char* key)
{
    const json& parts = document.at(key);
    return {ReadInteger<unsigned int>(parts.at(0)), ReadInteger<unsigned int>(parts.at(1))};
}

std::optional<std::array<int, 4>> ReadCrop(const json& document)
{
    constexpr std::size_t kSideCount = 4;
    const auto crop = document.find("DNGFixedCrop");
    // No key, a null and an empty array all mean that there is no fixed crop. A single number
    // counts as size 1 and is refused below.
    if (crop == document.end() || crop->empty()) return std::nullopt;
    if (crop->size() != kSideCount)
        throw std::runtime_error("Invalid fixed crop array size " + std::to_string(crop->size()) +
                                 ", expected " + std::to_string(kSideCount));
    std::array<int, kSideCount> sides;
    for (std::size_t i = 0; i < kSideCount; ++i)
        sides[i] = ReadInteger<int>(crop->at(i));
    return sides;
}

DJIParserParameters ReadParameters(const json& document)
{
    DJIParserParameters parameters;
    // The order is that of LensInfo: shortest and longest focal length, then the f-number at each.
    parameters.lens = {
        ReadRational(document, "FocalLengthMinValue"), ReadRational(document, "FocalLengthMaxValue"),
        ReadRational(document, "ApertureFNumberMin"), ReadRational(document, "ApertureFNumberMax")};
    parameters.focalLengthIn35mm = ReadInteger<std::uint32_t>(document.at("FocalLength35mmValue"));
    parameters.focusDistance = ReadInteger<std::uint32_t>(document.at("FocusDistance"));
    const json& switches = document.at("MakerNoteParameters");
    for (const auto& [name, bit] : kSwitches)
        if (switches.at(name).get<bool>()) parameters.switches |= bit;
    // Optional, unlike the keys above: without it focalLength stays empty.
    if (document.contains("AdditionnalLengthValue"))
        parameters.focalLength = ReadRational(document, "AdditionnalLengthValue");
    parameters.dngCrop = ReadCrop(document);
    return parameters;
}

}  // namespace

MakerNoteParserFactory_DJI::MakerNoteParserFactory_DJI(const json& document)
    : parameters_(std::make_shared<DJIParserParameters>(ReadParameters(document)))
{
}

std::unique_ptr<VYKMakerNoteCodec> MakerNoteParserFactory_DJI::CreateCodec(BodyType body, EMakerNoteCodecsID,
                                                                           VYKExif& exif)
{
    return CreateCodec(body, exif);
}

// The codec gets its own share of the parameters, so it may outlive the factory.
std::unique_ptr<VYKMakerNoteCodec> MakerNoteParserFactory_DJI::CreateCodec(BodyType, VYKExif& exif)
{
    return std::make_unique<VYKMakerNoteCodec_DJI>(parameters_, exif);
}

std::unique_ptr<VYKExifProcessor> MakerNoteParserFactory_DJI::CreateProcessor(
    BodyType, const VYKExif& source, VYKExif& destination, const std::optional<PanasonicRawTags>&)
{
    return std::make_unique<VYKExifProcessor_DJI>(parameters_, source, destination);
}
