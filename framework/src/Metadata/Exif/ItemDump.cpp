/*
 * Writes single facts about a property item, as the directives of a dump template ask for them.
 * WriteItemDirective reads one directive and picks the writer; values go through WriteValue, which
 * sends bytes and text to WriteBytes and numbers to ElementWriter. These expand further templates
 * from VYKExif_DumpFormats, with letters of their own. A directive is consumed from the shared
 * DirectiveReader strictly from left to right, so the order of the Take calls is the syntax of the
 * directive.
 */
#include "Metadata/Exif/ItemDump.h"

#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Metadata/Exif/TagInterpretation.h>
#include <Vyk/Metadata/Exif/TagNames.h>

#include "Metadata/Exif/DumpTemplate.h"
#include "Metadata/Exif/PropertyValue.h"
#include "Metadata/Exif/XmlText.h"

#include <algorithm>
#include <iomanip>
#include <ostream>
#include <span>
#include <vector>

namespace Vyk
{

namespace
{

constexpr std::string_view kFillCharacters = " 0";

std::span<const std::uint8_t> BytesOf(const VYKPropertyItem& item) { return {item.value, item.size}; }

/// Fill character and width of a directive, for the field that is written next.
struct FieldFormat
{
    explicit FieldFormat(DirectiveReader& reader)
        : fill(reader.TakeOneOf(kFillCharacters)), width(reader.TakeNumber())
    {
    }

    std::ostream& Apply(std::ostream& stream) const
    {
        // The width holds for the next field only, while a fill character stays set on the stream
        // until another one replaces it.
        if (fill) stream.fill(fill);
        return stream << std::setw(static_cast<int>(width));
    }

    // Must stay declared ahead of width: members are initialized in this order, and "05" has to be
    // read as fill '0' and width 5.
    char fill;
    std::uint32_t width;
};

template <class T>
void WriteRational(const Rational_T<T>& value, const DumpTemplate& format, std::ostream& stream)
{
    // With the format "%N/%D", the value 1 over 125 becomes "1/125". A letter without a meaning is
    // written as it is.
    format.Expand(stream, [&](DirectiveReader& reader) {
        switch (const char letter = reader.Take())
        {
            case 'N': stream << value.numerator; break;
            case 'D': stream << value.denominator; break;
            case 'F': stream << value.ToFloat(); break;
            default: stream.put(letter);
        }
    });
}

/// The elements of a value that is neither text nor bytes.
class ElementWriter
{
public:
    // Both templates are prepared once and then used for all elements. The item is kept by
    // reference and must outlive the writer.
    ElementWriter(const VYKPropertyItem& item, const VYKExif_DumpFormats& formats)
        : item_(item), elementFormat_(formats.arrayElementFormat), rationalFormat_(formats.rationalFormat)
    {
    }

    void Write(std::uint32_t index, std::ostream& stream) const
    {
        elementFormat_.Expand(stream,
                              [&](DirectiveReader& reader) { WriteDirective(index, reader, stream); });
    }

private:
    void WriteDirective(std::uint32_t index, DirectiveReader& reader, std::ostream& stream) const
    {
        const FieldFormat field(reader);
        // A group is written as in "%3*8V, *": width 3, groups of 8, the letter V, then the
        // separator ", " up to the closing star.
        const std::uint32_t groupSize = reader.TakeOneOf("*") ? reader.TakeNumber() : 0;
        switch (const char letter = reader.Take())
        {
            case 'I': field.Apply(stream) << index; break;
            case 'R': WriteRawHex(BytesOf(item_), stream); break;
            case 'V': WriteElement(item_.type, index, field.Apply(stream)); break;
            case 'X': WriteHexElement(index, stream); break;
            case '\0': break;
            default: stream.put(letter);
        }
        // Without a group there is no separator to read, and what follows in the template is
        // ordinary text.
        if (groupSize == 0) return;
        const std::string_view separator = reader.TakeUntil('*');
        reader.Take();
        // In groups of 8, the elements 0 to 6 are followed by the separator and element 7 by a
        // line break.
        if ((index + 1) % groupSize == 0)
            stream.put('\n');
        else
            stream.write(separator.data(), static_cast<std::streamsize>(separator.size()));
    }

    void WriteElement(std::uint16_t type, std::uint32_t index, std::ostream& stream) const
    {
        switch (type)
        {
            // Converted because a stream would write an 8-bit integer as a character, not as a
            // number.
            case kPropertyTypeByte: stream << unsigned{Read<std::uint8_t>(index)}; break;
            case kPropertyTypeShort: stream << Read<std::uint16_t>(index); break;
            case kPropertyTypeLong:
            case kPropertyTypeIfd: stream << Read<std::uint32_t>(index); break;
            case kPropertyTypeSByte: stream << int{Read<std::int8_t>(index)}; break;
            case kPropertyTypeSShort: stream << Read<std::int16_t>(index); break;
            case kPropertyTypeSLong: stream << Read<std::int32_t>(index); break;
            case kPropertyTypeRational:
                WriteRational(Read<Rational_T<unsigned int>>(index), rationalFormat_, stream);
                break;
            case kPropertyTypeSRational:
                WriteRational(Read<Rational_T<int>>(index), rationalFormat_, stream);
                break;
            case kPropertyTypeFloat: stream << Read<float>(index); break;
            case kPropertyTypeDouble: stream << Read<double>(index); break;
            default: stream << "???";
        }
    }

    /// Negative integers are written as their bits.
    void WriteHexElement(std::uint32_t index, std::ostream& stream) const
    {
        std::uint16_t type = item_.type;
        // Reading as the unsigned type of the same size keeps the digits to that size: a signed
        // byte of -1 becomes 0xff, where a widened int would give 0xffffffff.
        if (type == kPropertyTypeSByte) type = kPropertyTypeByte;
        if (type == kPropertyTypeSShort) type = kPropertyTypeShort;
        if (type == kPropertyTypeSLong) type = kPropertyTypeLong;
        // Two digits for each byte, so an unsigned short of 10 is written as 0x000a.
        const int digits = 2 * static_cast<int>(VYKPropertyType_GetSize(type));
        stream << "0x" << std::hex << std::setfill('0') << std::setw(digits);
        WriteElement(type, index, stream);
        // The stream is shared, and later numbers are expected in decimal.
        stream << std::dec;
    }

    // The index must be below the item count, which the loop in WriteElements sees to, because the
    // result is dereferenced directly.
    template <class T>
    T Read(std::uint32_t index) const
    {
        return *ReadPropertyValue<T>(&item_, index);
    }

    const VYKPropertyItem& item_;
    DumpTemplate elementFormat_;
    DumpTemplate rationalFormat_;
};

void WriteBytes(const VYKPropertyItem& item, const std::string& format, std::ostream& stream)
{
    // Checked here as well as in WriteValue, since WriteItemDirective calls this function
    // directly. ParseXmlTag compares with the same text to recognize a property without data.
    if (!item.value)
    {
        stream << kNoDataText;
        return;
    }
    const std::span<const std::uint8_t> bytes = BytesOf(item);
    DumpTemplate(format).Expand(stream, [&](DirectiveReader& reader) {
        switch (const char letter = reader.Take())
        {
            case 'A': WriteBytesAsText(bytes, stream, LineEnds::Kept); break;
            case 'M': WriteHexDump(bytes, stream, LineEnds::Kept); break;
            case 'U': WriteHexDump(bytes, stream, LineEnds::AsDots); break;
            case 'R': WriteRawHex(bytes, stream); break;
            // Text ends at its first zero byte, or at the end of the value if there is none: the
            // bytes of "abc" with two zeros behind them give "abc".
            case 'S':
                stream.write(reinterpret_cast<const char*>(bytes.data()),
                             std::ranges::find(bytes, 0) - bytes.begin());
                break;
            default: stream.put(letter);
        }
    });
}

/// Cuts a longer text to the maximum length, unless that is 0.
void WriteElements(const VYKPropertyItem& item, const VYKExif_DumpFormats& formats,
                   std::uint32_t maximumLength, std::ostream& stream)
{
    DumpStream elements;
    const ElementWriter writer(item, formats);
    // Tested before each element, so a long array is not written out in full just to be cut. The
    // last element may pass the limit.
    const auto isTooLong = [&] { return maximumLength > 0 && elements.tellp() > maximumLength; };
    for (std::uint32_t i = 0; i < VYKPropertyItem_GetCount(&item) && !isTooLong(); ++i)
        writer.Write(i, elements);
    std::string text = elements.str();
    // The dots count towards the limit: with a maximum of 10, the values 1000, 2000 and 3000 in
    // the format "%V" give "1000200...". Raising the maximum to at least 3 keeps the unsigned
    // subtraction from wrapping, so a limit of 1 or 2 gives just the dots.
    if (isTooLong()) text = text.substr(0, std::max(maximumLength, 3u) - 3) + "...";
    stream << text;
}

// The maximum length applies to numbers only; bytes and text are written by their formats without
// a cut.
void WriteValue(const VYKPropertyItem& item, const VYKExif_DumpFormats& formats, std::uint32_t maximumLength,
                std::ostream& stream)
{
    if (!item.value)
        stream << kNoDataText;
    else if (item.type == kPropertyTypeUndefined)
        WriteBytes(item, formats.undefinedValueFormat, stream);
    else if (item.type == kPropertyTypeAscii)
        WriteBytes(item, formats.asciiValueFormat, stream);
    else
        WriteElements(item, formats, maximumLength, stream);
}

/// "usr" for instance reads the value as unsigned short numbers with their bytes reversed.
void WriteAsOtherIntegers(const VYKPropertyItem& item, const VYKExif_DumpFormats& formats,
                          DirectiveReader& reader, std::ostream& stream)
{
    const char sign = reader.Take();
    // An unknown sign or size letter ends the directive without any output.
    if (sign != 's' && sign != 'u') return;
    VYKPropertyItem other = item;
    switch (reader.Take())
    {
        case 'c': other.type = sign == 's' ? kPropertyTypeSByte : kPropertyTypeByte; break;
        case 's': other.type = sign == 's' ? kPropertyTypeSShort : kPropertyTypeShort; break;
        case 'l': other.type = sign == 's' ? kPropertyTypeSLong : kPropertyTypeLong; break;
        default: return;
    }
    // Declared out here because the other item points into it until WriteValue is done. The bytes
    // of the original item are not touched.
    std::vector<std::uint8_t> reversed;
    if (!reader.TakeAllOf("r").empty() && item.value && item.size > 0)
    {
        reversed.assign(item.value, item.value + item.size);
        const std::uint32_t size = VYKPropertyType_GetSize(other.type);
        // Each element is reversed on its own: as shorts, the bytes 01 02 03 04 become 02 01 04
        // 03.
        for (std::uint32_t i = 0; i < VYKPropertyItem_GetCount(&other); ++i)
            std::reverse(reversed.begin() + std::size_t{i} * size,
                         reversed.begin() + std::size_t{i + 1} * size);
        other.value = reversed.data();
    }
    // One more letter stands between the type letters and the maximum length, and it is skipped
    // whatever it is.
    reader.Take();
    WriteValue(other, formats, reader.TakeNumber(), stream);
}

void WriteXmlElement(const VYKPropertyItem& item, const TagName* table, std::uint32_t indentation,
                     std::ostream& stream)
{
    VYKExif_DumpFormats formats;
    // Undefined data gets an empty value attribute; its bytes are still written in the Raw
    // element.
    formats.undefinedValueFormat.clear();
    formats.asciiValueFormat = "%S";
    formats.rationalFormat = "%F";
    formats.arrayElementFormat = "%V";
    // Every part is a dump of the same item with a small item format of its own, under the value
    // formats set above.
    const auto dump = [&](const std::string& format) {
        formats.itemFormat = format;
        return VYKPropertyItem_Dump(&item, &formats, table);
    };
    const std::string tabs(indentation, '\t');
    // The attributes are for people to read: ParseXmlTag does not look at them, so cutting numbers
    // to 10 characters loses nothing on loading.
    stream << tabs << "<Tag name='" << EscapeXmlAttribute(dump("%n")) << "' value='"
           << EscapeXmlAttribute(dump("%v10")) << "'>\n";
    // ParseXmlTag reads exactly these four elements. NbItems has to agree with the number of bytes
    // in Raw, or the tag is refused on loading.
    for (const char* element :
         {"<Id>%i</Id>\n", "<Type>%y</Type>\n", "<NbItems>%c</NbItems>\n", "<Raw>%r</Raw>\n"})
        stream << tabs << '\t' << dump(element);
    stream << tabs << "</Tag>\n";
}

void WriteMeaning(const VYKPropertyItem& item, const std::string& meaning, const VYKExif_DumpFormats& formats,
                  DirectiveReader& reader, std::ostream& stream)
{
    // An item without an interpretation shows its plain value, and the number behind the directive
    // is then the maximum length.
    if (meaning.empty())
        WriteValue(item, formats, reader.TakeNumber(), stream);
    else
        stream << meaning;
}

}  // namespace

void WriteItemDirective(const VYKPropertyItem& item, const ItemDumpContext& context, DirectiveReader& reader,
                        std::ostream& stream)
{
    const VYKExif_DumpFormats& formats = context.formats;
    // Taken ahead of fill and width because "v" has neither. Its number comes behind the letter
    // and limits the length, as in "v10".
    if (reader.TakeOneOf("v")) return WriteValue(item, formats, reader.TakeNumber(), stream);

    // A copy of the reader marks where the directive began, so that an unknown one can be written
    // back as text, along with its fill and width.
    const DirectiveReader start = reader;
    const FieldFormat field(reader);
    switch (reader.Take())
    {
        // Like 'h' and 'r', this uses a fixed format, so the formats of the caller have no
        // influence on it.
        case 'a': WriteBytes(item, "%A", stream); break;
        case 'b': field.Apply(stream) << item.size; break;
        case 'c': field.Apply(stream) << VYKPropertyItem_GetCount(&item); break;
        case 'd': field.Apply(stream) << VYKPropertyType_GetDescription(item.type); break;
        case 'h': WriteBytes(item, "%U", stream); break;
        case 'i': field.Apply(stream) << item.path.ToString(); break;
        // The number behind the letter is the count of tabs to indent by.
        case 'm': WriteXmlElement(item, context.table, reader.TakeNumber(), stream); break;
        case 'n':
            field.Apply(stream) << FindTagName(item.path,
                                               item.interpretations ? item.interpretations : context.table);
            break;
        case 'p': WriteMeaning(item, FindTagInterpretation(&item, nullptr), formats, reader, stream); break;
        case 'q': WriteMeaning(item, FindTagInterpretation2(&item, nullptr), formats, reader, stream); break;
        case 'r': WriteBytes(item, "%R", stream); break;
        case 's': field.Apply(stream) << VYKPropertyType_GetSize(item.type); break;
        case 't': WriteAsOtherIntegers(item, formats, reader, stream); break;
        case 'x':
            // Written without a prefix, so tag 271 appears as 10f. The stream goes back to decimal
            // for the fields that follow.
            field.Apply(stream) << std::hex << static_cast<std::uint32_t>(item.path.GetTag()) << std::dec;
            break;
        case 'y': field.Apply(stream) << item.type; break;
        default: stream << reader.TakenSince(start);
    }
}

}  // namespace Vyk
