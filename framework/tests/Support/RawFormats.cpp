/*
 * Assembles raw files in the layouts of four camera makers: each builder lists the tags, adds a
 * maker note where the format has one, and lets MakeTiff append the data as strips. The builders
 * read only the size of the mosaic, so the caller must make the data from the same mosaic
 * beforehand, for instance with EncodeCr2. Positions inside maker notes depend on the lengths of
 * what precedes them, so a further entry moves them.
 */
#include "Support/RawFormats.h"

#include "Metadata/Tiff/TiffBytes.h"
#include "Support/LosslessJpegFile.h"

#include <cstring>

using namespace std::string_literals;

namespace VykTest
{

namespace
{

std::string Numbers(const std::vector<std::uint16_t>& numbers)
{
    return {reinterpret_cast<const char*>(numbers.data()), numbers.size() * sizeof(std::uint16_t)};
}

/// A plain directory with the size of the sensor, whose offset counts from the start of the file.
std::string MakeCanonMakerNote(const Mosaic& mosaic)
{
    const auto width = static_cast<std::uint16_t>(mosaic.width);
    const auto height = static_cast<std::uint16_t>(mosaic.height);
    // One entry with tag 224, type 3 and 17 numbers. The zeros at byte 10 are their position,
    // which MakeCr2 fills in later; the numbers start at byte 18 with their own length, 34 bytes.
    const std::uint16_t words[] = {1, 224, 3, 17, 0, 0, 0, 0, 0, 34, width, height};
    std::string note(reinterpret_cast<const char*>(words), sizeof(words));
    note.resize(18 + 34);
    return note;
}

std::string MakePentaxMakerNote(const std::string& table)
{
    // Counts from the start of the note: 10 bytes of text and 2 + 12 + 4 of directory. The 8 bytes
    // of TIFF header that come before the directory are cut off below.
    constexpr std::uint32_t kTablePosition = 28;
    const std::string directory = TiffBytes().Table(
        {{544, kPropertyTypeUndefined, static_cast<std::uint32_t>(table.size()), kTablePosition}});
    return "PENTAX \0II"s + directory.substr(8) + table;
}

}  // namespace

std::string MakeOrf(const Mosaic& mosaic, std::uint16_t bits, const std::string& data)
{
    return MakeTiff({{"0:271", "OLYMPUS CORPORATION"},
                     {"0:272", "E-M1"},
                     {"0:256", {static_cast<std::uint16_t>(mosaic.width)}},
                     {"0:257", {static_cast<std::uint16_t>(mosaic.height)}},
                     {"0:258", {bits}},
                     {"0:259", {1}},
                     {"0:262", {1}},
                     {"0:277", {1}}},
                    "0", {data});
}

std::string MakeNef(const Mosaic& mosaic, const Nef& nef, const std::string& data)
{
    // Here the TIFF header stays and the position counts from it, not from the ten bytes in front:
    // 8 + 2 + 2 * 12 + 4 = 38.
    constexpr std::uint32_t kTablePosition = 38;
    const std::string makerNote =
        "Nikon\0\2\x10\0\0"s +
        std::string(
            TiffBytes().Table({{147, kPropertyTypeShort, 1, nef.nefCompression},
                               {150, kPropertyTypeUndefined,
                                static_cast<std::uint32_t>(nef.linearization.size()), kTablePosition}})) +
        nef.linearization;
    return MakeTiff({{"0:271", "NIKON CORPORATION"},
                     {"0:272", nef.model},
                     {"0:254", {1}},
                     {"0:34665:37500", kPropertyTypeUndefined, makerNote},
                     {"0:330:0:254", {0}},
                     {"0:330:0:256", {static_cast<std::uint16_t>(mosaic.width)}},
                     {"0:330:0:257", {static_cast<std::uint16_t>(mosaic.height)}},
                     {"0:330:0:258", {nef.bits}},
                     {"0:330:0:259", {nef.compression}},
                     {"0:330:0:262", {32803}},
                     {"0:330:0:277", {1}},
                     {"0:330:0:33421", {2, 2}},
                     {"0:330:0:33422", kPropertyTypeByte, "\0\1\1\2"s}},
                    "0:330:0", {data});
}

std::string MakeNefLinearization(const std::string& version, std::uint16_t splitRow)
{
    std::vector<std::uint16_t> numbers{2000, 2010, 2020, 2030, 257};
    // The curve has 257 points, as the number before it says, and climbs to 65536 / 17 = 3855,
    // which fits into 12 bits.
    for (int i = 0; i < 257; ++i)
        numbers.push_back(static_cast<std::uint16_t>(i * i / 17));
    std::string table = version + Numbers(numbers);
    if (splitRow > 0) table[562] = static_cast<char>(splitRow);
    return table;
}

std::string EncodeCr2(const Mosaic& mosaic, const Cr2& cr2)
{
    // The number of samples stays the same: 120 x 80 with 4 components and 2 rows in one becomes
    // 60 x 40 x 4. The divisions must leave no remainder.
    LosslessJpegFile jpeg{.width = mosaic.width * cr2.rowsInRow / cr2.components,
                          .height = mosaic.height / cr2.rowsInRow,
                          .components = cr2.components,
                          .precision = cr2.precision};
    int left = 0;
    // Slices are upright stripes stored one after the other, each from top to bottom. Their widths
    // must add up to that of the mosaic; without slices, the whole width is one.
    for (const int width : cr2.slices.empty() ? std::vector{mosaic.width} : cr2.slices)
    {
        for (int y = 0; y < mosaic.height; ++y)
        {
            const auto row = mosaic.samples.begin() + y * mosaic.width + left;
            jpeg.samples.insert(jpeg.samples.end(), row, row + width);
        }
        left += width;
    }
    return EncodeLosslessJpeg(jpeg);
}

std::string MakeCr2(const Mosaic& mosaic, const Cr2& cr2, const std::string& data)
{
    const std::string makerNote = MakeCanonMakerNote(mosaic);
    // Without a tag in directories 1 and 2, MakeTiff would stop there and leave out directory 3,
    // which tells where the data lies.
    std::vector<RawTag> tags{
        {"0:271", "Canon"}, {"0:272", cr2.model}, {"0:34665:37500", kPropertyTypeUndefined, makerNote},
        {"1:256", {1}},     {"2:256", {1}},       {"3:259", {6}},
        {"3:50656", {1}}};
    // The number of slices before the last, their width, and the last width: 40, 40 and 50 give 2,
    // 40, 50.
    if (!cr2.slices.empty())
        tags.emplace_back("3:50752", std::initializer_list{static_cast<std::uint16_t>(cr2.slices.size() - 1),
                                                           static_cast<std::uint16_t>(cr2.slices.front()),
                                                           static_cast<std::uint16_t>(cr2.slices.back())});
    tags.insert(tags.end(), cr2.tags.begin(), cr2.tags.end());
    std::vector<std::string> strips;
    // Rounded up, so that the strips cover all data: 10 bytes in 3 strips give 4, 4 and 2.
    const std::size_t stripSize = (data.size() + cr2.strips - 1) / cr2.strips;
    for (std::size_t start = 0; start < data.size(); start += stripSize)
        strips.push_back(data.substr(start, stripSize));
    std::string file = MakeTiff(tags, "3", strips);
    // This position counts from the start of the file, so it is known only now. The search needs
    // the note with its zeros still in place; they lie 8 bytes before the numbers.
    const auto offset = static_cast<std::uint32_t>(file.find(makerNote) + 18);
    std::memcpy(&file[offset - 8], &offset, sizeof(offset));
    return file;
}

std::vector<Vyk::DifferenceCode> GetPefCodes()
{
    // The entry at index n is for differences of n bits. 300 has 9 bits, so it takes the code 01
    // and nine bits more.
    return {
        {0xFE, 8, 0},   {0x7E, 7, 1},    {0x3E, 6, 2},    {0x1E, 5, 3},    {0xE, 4, 4},
        {0x5, 3, 5},    {0x6, 3, 6},     {0x4, 3, 7},     {0x0, 2, 8},     {0x1, 2, 9},
        {0x1FE, 9, 10}, {0x3FE, 10, 11}, {0x7FE, 11, 12}, {0xFFE, 12, 13}, {0xFFF, 12, 14},
    };
}

std::string GetPefTable()
{
    // Has to describe the codes of GetPefCodes, so the two must change together.
    return "\3\0\0\0\x0C\0\0\0\0\0\0\0\0\0\xE0\x0F\xC0\x0F\x80\x0F\0\x0F\0\x0E\0\x0A\0\x0C\0\x08\0\0\0\4\xF0"
           "\x0F\xF8"
           "\x0F"
           "\xFC\x0F\xFE\x0F\xFF\x0F\x08\x07\x06\x05\x04\x03\x03\x03\x02\x02\x09\x0A\x0B\x0C\x0C"s;
}

std::string MakePef(const Mosaic& mosaic, std::uint16_t bits, std::uint16_t compression,
                    const std::vector<std::string>& strips, const std::string& table)
{
    std::vector<RawTag> tags{{"0:271", "PENTAX"},
                             {"0:272", "PENTAX K-3 II"},
                             {"0:256", {static_cast<std::uint16_t>(mosaic.width)}},
                             {"0:257", {static_cast<std::uint16_t>(mosaic.height)}},
                             {"0:258", {bits}},
                             {"0:259", {compression}},
                             {"0:262", {32803}},
                             {"0:277", {1}}};
    if (!table.empty())
        tags.emplace_back("0:34665:37500", kPropertyTypeUndefined, MakePentaxMakerNote(table));
    return MakeTiff(tags, "0", strips);
}

}  // namespace VykTest
