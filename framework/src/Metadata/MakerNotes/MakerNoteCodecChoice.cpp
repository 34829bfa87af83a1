#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteCodec.h>

#include <algorithm>
#include <string_view>

namespace
{

struct MakeRow
{
    std::string_view make;
    EMakerNoteCodecsID codec;
};

struct ModelRow
{
    std::string_view make;
    std::string_view model;
    EMakerNoteCodecsID codec;
};

constexpr MakeRow kMakes[] = {
    {"Apple", EMakerNoteCodecsID::Apple},
    {"Canon", EMakerNoteCodecsID::Canon},
    {"DJI", EMakerNoteCodecsID::DJI},
    {"EASTMAN KODAK COMPANY", EMakerNoteCodecsID::Kodak},
    {"FUJIFILM", EMakerNoteCodecsID::Fuji},
    {"GoPro", EMakerNoteCodecsID::GoPro},
    {"Hasselblad", EMakerNoteCodecsID::Hasselblad},
    {"KONICA MINOLTA", EMakerNoteCodecsID::Minolta},
    {"Konica Minolta Camera, Inc.", EMakerNoteCodecsID::Minolta},
    {"LEICA", EMakerNoteCodecsID::Leica},
    {"LEICA CAMERA AG", EMakerNoteCodecsID::Leica},
    {"Leica Camera AG", EMakerNoteCodecsID::Leica},
    {"NIKON", EMakerNoteCodecsID::Nikon},
    {"NIKON CORPORATION", EMakerNoteCodecsID::Nikon},
    {"Nokia", EMakerNoteCodecsID::Nokia},
    {"OLYMPUS CORPORATION", EMakerNoteCodecsID::Olympus},
    {"OLYMPUS IMAGING CORP.", EMakerNoteCodecsID::Olympus},
    {"OM Digital Solutions", EMakerNoteCodecsID::Olympus},
    {"PENTAX", EMakerNoteCodecsID::Pentax},
    {"PENTAX Corporation", EMakerNoteCodecsID::Pentax},
    {"PENTAX RICOH IMAGING", EMakerNoteCodecsID::Pentax},
    {"Panasonic", EMakerNoteCodecsID::Panasonic},
    {"Parrot", EMakerNoteCodecsID::Parrot},
    {"RICOH IMAGING COMPANY, LTD.", EMakerNoteCodecsID::Pentax},
    {"SAMSUNG", EMakerNoteCodecsID::Samsung},
    {"SAMSUNG DIGITAL IMA", EMakerNoteCodecsID::Samsung},
    {"SAMSUNG TECHWIN", EMakerNoteCodecsID::Samsung},
    {"SAMSUNG TECHWIN Co.", EMakerNoteCodecsID::Samsung},
    {"SIGMA", EMakerNoteCodecsID::Sigma},
    {"SONY", EMakerNoteCodecsID::Sony},
    {"Vyk", EMakerNoteCodecsID::Vyk},
};

/// Models that write the maker note of another brand.
constexpr ModelRow kModels[] = {
    {"Hasselblad", "L1D-20c", EMakerNoteCodecsID::DJI},
    {"Hasselblad", "L2D-20c", EMakerNoteCodecsID::DJI},
    {"PENTAX RICOH IMAGING", "GR", EMakerNoteCodecsID::Ricoh},
    {"RICOH IMAGING COMPANY, LTD.", "GR", EMakerNoteCodecsID::Ricoh},
    {"RICOH IMAGING COMPANY, LTD.", "GR II", EMakerNoteCodecsID::Ricoh},
};

constexpr const char* kBlanks = " \t\r\n";

}  // namespace

EMakerNoteCodecsID VYKMakerNoteCodec::GetMakerNoteCodecID(const std::string& make, const std::string& model)
{
    const std::string trimmedMake = Vyk::Trim(make, kBlanks);
    const std::string trimmedModel = Vyk::Trim(model, kBlanks);
    for (const ModelRow& row : kModels)
        if (row.make == trimmedMake && row.model == trimmedModel) return row.codec;
    const auto* row = std::ranges::find(kMakes, trimmedMake, &MakeRow::make);
    return row == std::end(kMakes) ? EMakerNoteCodecsID::None : row->codec;
}
