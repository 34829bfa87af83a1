/*
 * Expands dump templates and formats bytes as text or hexadecimal. DumpTemplate::Expand copies
 * plain text to the stream and, at each "%", hands its DirectiveReader to a callback that takes
 * the directive from it; copying then goes on wherever the callback stopped. The reader is a
 * shrinking view, so it is valid only as long as the text behind it.
 */
#include "Metadata/Exif/DumpTemplate.h"

#include <Vyk/Foundation/Text/TextTools.h>

#include <algorithm>
#include <charconv>
#include <iomanip>
#include <locale>

#include <fmt/format.h>

namespace Vyk
{

namespace
{

constexpr std::size_t kBytesPerLine = 16;

// With line ends kept, CR LF yields a single line end because the LF is dropped: "A", CR, LF, "B"
// takes two lines. As dots, the same bytes give "A..B".
void AppendText(std::string& text, std::span<const std::uint8_t> bytes, LineEnds lineEnds)
{
    for (const std::uint8_t byte : bytes)
    {
        if (lineEnds == LineEnds::Kept && byte == '\n') continue;
        if (lineEnds == LineEnds::Kept && byte == '\r')
            text += '\n';
        else
            text += byte >= 0x20 && byte <= 0x7E ? static_cast<char>(byte) : '.';
    }
}

void AppendHex(std::string& text, std::uint8_t byte)
{
    static constexpr char kDigits[] = "0123456789abcdef";
    text += kDigits[byte >> 4];
    text += kDigits[byte & 15];
}

// The text goes out unformatted, so a width or fill set on the stream doesn't touch it. The flags
// set afterwards stay in force for later numbers.
void WriteHexText(const std::string& text, std::ostream& stream)
{
    stream.write(text.data(), static_cast<std::streamsize>(text.size()));
    stream << std::hex << std::setfill('0');
}

}  // namespace

// A count beyond the end takes all that is left. This includes npos, which the searches of
// TakeUntil and TakeAllOf return when they find nothing.
std::string_view DirectiveReader::TakeFirst(std::size_t count)
{
    const std::string_view taken = rest_.substr(0, count);
    rest_.remove_prefix(taken.size());
    return taken;
}

char DirectiveReader::Take()
{
    const std::string_view next = TakeFirst(1);
    return next.empty() ? '\0' : next.front();
}

char DirectiveReader::TakeOneOf(std::string_view characters)
{
    return !rest_.empty() && characters.find(rest_.front()) != std::string_view::npos ? Take() : '\0';
}

std::string_view DirectiveReader::TakeUntil(char end) { return TakeFirst(rest_.find(end)); }

std::string_view DirectiveReader::TakeAllOf(std::string_view characters)
{
    return TakeFirst(rest_.find_first_not_of(characters));
}

// Digits too large for 32 bits are taken as well, but the number stays 0.
std::uint32_t DirectiveReader::TakeNumber()
{
    const std::string_view digits = TakeAllOf("0123456789");
    std::uint32_t number = 0;
    std::from_chars(digits.begin(), digits.end(), number);
    return number;
}

DumpTemplate::DumpTemplate(const std::string& text) : text_(Replace(Replace(text, "\\n", "\n"), "\\t", "\t"))
{
}

void DumpTemplate::Expand(std::ostream& stream, const DirectiveWriter& writeDirective) const
{
    DirectiveReader reader(text_);
    while (!reader.IsAtEnd())
    {
        const std::string_view text = reader.TakeUntil('%');
        stream.write(text.data(), static_cast<std::streamsize>(text.size()));
        const char percent = reader.Take();
        // A "%" that ends the template introduces nothing and is written as it is.
        if (percent && reader.IsAtEnd()) stream.put(percent);
        if (!reader.IsAtEnd()) writeDirective(reader);
    }
}

// The classic locale keeps digit grouping and foreign decimal signs out of the numbers.
DumpStream::DumpStream() { imbue(std::locale::classic()); }

void WriteBytesAsText(std::span<const std::uint8_t> bytes, std::ostream& stream, LineEnds lineEnds)
{
    std::string text;
    AppendText(text, bytes, lineEnds);
    stream.write(text.data(), static_cast<std::streamsize>(text.size()));
}

void WriteHexDump(std::span<const std::uint8_t> bytes, std::ostream& stream, LineEnds lineEnds)
{
    std::string text;
    for (std::size_t offset = 0; offset < bytes.size(); offset += kBytesPerLine)
    {
        const auto line = bytes.subspan(offset, std::min(kBytesPerLine, bytes.size() - offset));
        text += fmt::format(":{:04x}: ", offset);
        for (const std::uint8_t byte : line)
        {
            AppendHex(text, byte);
            text += ' ';
        }
        // Each missing byte is replaced by three blanks, two for its digits and one for the gap,
        // so the text column stays aligned. A last line of 10 bytes gets 18 blanks.
        text.append(3 * (kBytesPerLine - line.size()), ' ');
        text += " |  ";
        AppendText(text, line, lineEnds);
        text += '\n';
    }
    // No bytes leave the stream as it was, flags included, whereas WriteRawHex sets them in any
    // case.
    if (!text.empty()) WriteHexText(text, stream);
}

void WriteRawHex(std::span<const std::uint8_t> bytes, std::ostream& stream)
{
    std::string text;
    text.reserve(2 * bytes.size());
    for (const std::uint8_t byte : bytes)
        AppendHex(text, byte);
    WriteHexText(text, stream);
}

}  // namespace Vyk
