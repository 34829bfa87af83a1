#pragma once

#include <cstdint>
#include <functional>
#include <iosfwd>
#include <span>
#include <sstream>
#include <string>
#include <string_view>

namespace Vyk
{

/// Reads what stands behind the "%" of a dump template.
class DirectiveReader
{
public:
    explicit DirectiveReader(std::string_view text) : rest_(text) {}

    bool IsAtEnd() const { return rest_.empty(); }
    bool IsAtNumber() const { return !IsAtEnd() && rest_.front() >= '0' && rest_.front() <= '9'; }

    /// The next character; 0 at the end.
    char Take();

    /// The next character when it is one of these, else 0.
    char TakeOneOf(std::string_view characters);

    /// Everything before the character.
    std::string_view TakeUntil(char end);

    /// Everything up to the first character that is none of these.
    std::string_view TakeAllOf(std::string_view characters);

    /// What this reader took since it was copied.
    std::string_view TakenSince(const DirectiveReader& copy) const
    {
        return copy.rest_.substr(0, copy.rest_.size() - rest_.size());
    }

    /// The digits that follow, as a number; 0 when there are none.
    std::uint32_t TakeNumber();

private:
    std::string_view TakeFirst(std::size_t count);

    std::string_view rest_;
};

/// A text in which "%" introduces a directive.
class DumpTemplate
{
public:
    /// Writes what a directive stands for and takes it from the reader, which is not at its end.
    using DirectiveWriter = std::function<void(DirectiveReader&)>;

    /// A backslash with "n" or "t" behind it stands for a line end or a tab.
    explicit DumpTemplate(const std::string& text);

    void Expand(std::ostream& stream, const DirectiveWriter& writeDirective) const;

private:
    std::string text_;
};

/// Numbers in dumps look the same wherever the host lives.
class DumpStream : public std::ostringstream
{
public:
    DumpStream();
};

enum class LineEnds
{
    Kept,    ///< of CR and LF, the CR becomes a line end
    AsDots,  ///< like everything else that cannot be printed
};

void WriteBytesAsText(std::span<const std::uint8_t> bytes, std::ostream& stream, LineEnds lineEnds);

// These leave the stream with hexadecimal numbers that are filled up with zeros.

/// Lines of 16 bytes, each with its offset in front and its text behind.
void WriteHexDump(std::span<const std::uint8_t> bytes, std::ostream& stream, LineEnds lineEnds);
void WriteRawHex(std::span<const std::uint8_t> bytes, std::ostream& stream);

}  // namespace Vyk
