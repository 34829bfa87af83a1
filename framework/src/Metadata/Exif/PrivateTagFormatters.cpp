/*
 * Turns the stored bytes of the framework's own tags into readable text. Rows of
 * GeneratedPrivateTagNames and ParsedGeneralTagNames point to these functions. Most read a fixed
 * layout with ReadPropertyValue, which yields nothing for a null item or a value that is too
 * short, and then return an empty string. The matrix and opcode formatters walk through a longer
 * value and have HasValue log a missing item before they read.
 */
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Foundation/Text/TextFormat.h>
#include <Vyk/Metadata/DNG/DngOpcodes.h>
#include <Vyk/Metadata/Exif/PhotoValues.h>
#include <Vyk/Metadata/Exif/TagNames.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/LensTexts.h"
#include "Metadata/Exif/PropertyValue.h"
#include "Metadata/Exif/TagFormatters.h"
#include "Metadata/MakerNotes/MultiExposureData.h"

#include <array>
#include <cstdint>
#include <cstring>
#include <memory>
#include <sstream>
#include <vector>

using Vyk::Format;
using Vyk::ReadPropertyValue;

namespace
{

using Unsigned = Vyk::Rational_T<unsigned int>;

// The numbers do not rise with the strength: 3 is strong, 4 only medium. A number without a row is
// shown as "?". The empty row ends the table, so new rows go before it.
constexpr TagInterpretation kNoiseReductions[] = {
    {0, "Off"}, {1, "Weakest"}, {2, "Weak"}, {3, "Strong"}, {4, "Medium"}, {255, "Auto"}, {},
};

// The numbers are the tags that introduce the lists inside the value; trVyk_DNGOpcodeList gives up
// on any other number.
constexpr TagInterpretation kOpcodeLists[] = {
    {51008, "OpcodeList1. List of opcodes to be applied to the raw image, as read directly from the file"},
    {51009,
     "OpcodeList2. List of opcodes to be applied to the raw image, just after it has been mapped to linear "
     "reference values"},
    {51022, "OpcodeList3. List of opcodes to be applied to the raw image, just after it has been demosaiced"},
    {},
};

/// Logs an item without a value.
bool HasValue(const VYKPropertyItem* item, const std::string& function, int line)
{
    // The caller passes its own name and line so that the log points to the place of the call and
    // not to this helper. Only the second case can log a path, as it has an item.
    if (!item)
        Vyk::LogErrorFmt("{}::{} : Incorrect tag", function, line);
    else if (!item->value)
        Vyk::LogErrorFmt("{}::{} : Incorrect tag value in {}", function, line, item->path.ToString());
    return item && item->value;
}

/// Writes the 6x6 values of an X-Trans image, right-aligned. Of any other value nothing.
template <class T>
std::string FormatXTransValues(const VYKPropertyItem* item, std::uint16_t type, int width)
{
    // The exact count of 36 is what lets the loop dereference each read untested. For this T must
    // be as large as an element of the type: one byte for undefined, four for LONG.
    if (!HasValue(item, VYK_FUNCTION, __LINE__) || item->type != type || VYKPropertyItem_GetCount(item) != 36)
        return {};
    std::string text;
    for (std::size_t i = 0; i < 36; ++i)
    {
        // Before elements 6, 12, 18 and so on the separator breaks the line, so each row but the
        // last ends in a comma.
        if (i > 0) text += i % 6 == 0 ? ",\n" : ", ";
        text += Format("%*u", width, static_cast<unsigned int>(*ReadPropertyValue<T>(item, i)));
    }
    return text;
}

}  // namespace

std::string trVyk_RawBayerGrid(const VYKPropertyItem* item)
{
    const auto grid = ReadPropertyValue<std::uint32_t>(item);
    if (!grid) return {};
    // Each position takes two bits, the lowest first, and the codes 1 and 3 both mean green. For
    // 0x94 the codes are 0, 1, 1, 2, which gives RG over GB.
    const auto colour = [&](int position) { return "RGBG"[*grid >> 2 * position & 3]; };
    return {colour(0), colour(1), '\n', colour(2), colour(3)};
}

std::string trVyk_WhiteBalanceScales(const VYKPropertyItem* item)
{
    const auto scales = ReadPropertyValue<std::array<Unsigned, 3>>(item);
    if (!scales) return {};
    const auto& [red, green, blue] = *scales;
    return Format("R : %0.3f\nG : %0.3f\nB : %0.3f", red.ToFloat(), green.ToFloat(), blue.ToFloat());
}

std::string trVyk_WhiteBalanceTemperature(const VYKPropertyItem* item)
{
    const auto kelvin = ReadPropertyValue<std::uint16_t>(item);
    if (!kelvin) return {};
    float x = 0;
    float y = 0;
    Temperature_To_CIEXY(*kelvin, &x, &y);
    return Format("%u K\nCIE XY : %0.3f, %0.3f", *kelvin, x, y);
}

std::string trVyk_LensInformations(const VYKPropertyItem* item)
{
    const auto info = ReadPropertyValue<LensInfo>(item);
    return info ? DescribeLens(*info) : std::string();
}

std::string trVyk_XTransLayout(const VYKPropertyItem* item)
{
    return FormatXTransValues<std::uint8_t>(item, kPropertyTypeUndefined, 1);
}

std::string trVyk_XTransBlackLevels(const VYKPropertyItem* item)
{
    return FormatXTransValues<std::uint32_t>(item, kPropertyTypeLong, 4);
}

std::string trVyk_DNGOpcodeList(const VYKPropertyItem* item)
{
    // For each list its tag, the number of its opcodes, then these.
    if (!HasValue(item, VYK_FUNCTION, __LINE__)) return {};
    // Captured outside the body, the name is that of this formatter and not of the lambda. On
    // failure the text of earlier lists is dropped, too.
    const auto fail = [function = VYK_FUNCTION](int line, const char* message) {
        Vyk::LogErrorFmt("{}:{} : {}", function, line, message);
        return std::string();
    };
    const std::size_t count = item->size / sizeof(std::uint32_t);
    std::size_t next = 0;
    // Dereferences without a test, so each call needs next < count; the loop condition and the
    // checks below see to that.
    const auto take = [&] { return *ReadPropertyValue<std::uint32_t>(item, next++); };
    if (count < 3) return fail(__LINE__, "Too small DNGOpcodeList tag value");

    constexpr const char* kLine = "**************";
    std::ostringstream text;
    while (next < count)
    {
        const TagInterpretation* list = FindInterpretation(take(), kOpcodeLists);
        if (!list) return fail(__LINE__, "Wrong TagID in DNGOpcodeList value");
        if (text.tellp() > 0) text << '\n';
        text << kLine << '\n' << list->text;
        if (next == count) return fail(__LINE__, "Missing number of opcodes in DNGOpcodeList value");
        const std::uint32_t opcodes = take();
        // Subtracting avoids a sum that a huge number could overflow. With the values 51009, 2, 9,
        // 5 two are left after the number of opcodes, so 2 passes and 3 would fail.
        if (opcodes > count - next) return fail(__LINE__, "Wrong number of opcodes in DNGOpcodeList value");
        for (std::uint32_t i = 0; i < opcodes; ++i)
            text << "\n----\n" << static_cast<Vyk::DngOpcodes::Id>(take());
        text << '\n' << kLine << '\n';
    }
    return text.str();
}

std::string trVyk_BlackLevels(const VYKPropertyItem* item)
{
    const auto levels = ReadPropertyValue<std::array<std::int16_t, 4>>(item);
    // A null item has already yielded no levels, so the test ends before item is dereferenced.
    // Longer values are refused as well: the size must be exactly 8 bytes.
    if (!levels || item->type != kPropertyTypeSShort || item->size != sizeof(*levels)) return {};
    const auto& [red, green1, blue, green2] = *levels;
    return Format("R  : %d\nG1 : %d\nB  : %d\nG2 : %d", red, green1, blue, green2);
}

std::string trVyk_MultiExposure(const VYKPropertyItem* item)
{
    if (!item || !item->value || item->size == 0) return {};
    // Only whole ints are taken. Copying them makes no demand on the alignment of the value.
    std::vector<int> numbers(item->size / sizeof(int));
    std::memcpy(numbers.data(), item->value, numbers.size() * sizeof(int));
    const MultiExposureData data = MultiExposureData::Deserialize(numbers);

    // The codec of the camera's brand may know more.
    VYKExifLocal exif;
    // There may be no framework instance; then, as when no codec is found, the common
    // interpretation is used.
    Vyk::ScopedFramework* framework = Vyk::ScopedFramework::GetInstance();
    const std::unique_ptr<VYKMakerNoteCodec> codec =
        framework ? framework->GetMakerNoteParserProvider().GetCodec(
                        Vyk::MakerNoteIdentifier(exif), UnknownOrUndefined, data.GetCodecId(), exif)
                  : nullptr;
    return codec ? codec->GetMultiExposureInterpretation(data)
                 : VYKMakerNoteCodec::GetCommonMultiExposureInterpretation(data);
}

std::string trVyk_HighISONoiseReduction(const VYKPropertyItem* item)
{
    const auto strength = ReadPropertyValue<std::uint32_t>(item);
    if (!strength) return {};
    const TagInterpretation* row = FindInterpretation(*strength, kNoiseReductions);
    return row ? row->text : "?";
}

std::string trVyk_DefaultCropMargins(const VYKPropertyItem* item)
{
    const auto margins = ReadPropertyValue<std::array<std::uint32_t, 4>>(item);
    if (!margins) return {};
    const auto& [top, left, bottom, right] = *margins;
    return Format("Top : %u\nLeft : %u\nBottom : %u\nRight : %u", top, left, bottom, right);
}

std::string trVyk_FocalLength(const VYKPropertyItem* item)
{
    const auto length = ReadPropertyValue<Unsigned>(item);
    // 500/10 becomes "50.00 mm"; a zero denominator has no quotient and gives empty text.
    return length && length->denominator != 0 ? Format("%.2f mm", length->ToFloat()) : std::string();
}

std::string trVyk_ExifFilterUsed(const VYKPropertyItem* item)
{
    std::vector<VYKPropertyID> filters;
    // A value that cannot be parsed gives empty text, which keeps it apart from a filter that was
    // read but holds no tags.
    if (!item || !TiffParser::GetExifFilterFromTag(*item, filters)) return {};
    if (filters.empty()) return "The filter is empty";
    std::string text = "The filter contains the following " + std::to_string(filters.size()) + " tag(s):\n\n";
    for (const VYKPropertyID& filter : filters)
        text += filter.ToString() + '\n';
    return text;
}
