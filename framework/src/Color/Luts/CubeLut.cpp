#include <Vyk/Color/Luts/CubeLut.h>

#include "Foundation/Errors/Checks.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstring>
#include <limits>
#include <optional>
#include <string_view>

namespace Vyk
{

namespace
{

template <class T>
void CheckEmptyAndSet(std::optional<T>& valueToUpdate, const T& value)
{
    Require(!valueToUpdate.has_value(), "!valueToUpdate.has_value()");
    valueToUpdate = value;
}

using DomainBound = std::array<std::optional<float>, 3>;

struct CubeTable
{
    bool isThreeDimensional = false;
    int size = 0;
    std::optional<std::string_view> title;
    DomainBound domainMin, domainMax;
    std::vector<float> values;
    std::uint64_t rows = 0;
    bool hasThreeChannels = true;
};

/// Reads the text of a file. Blanks may stand before everything, line breaks count.
class CubeReader
{
public:
    explicit CubeReader(std::string_view text) : at_(text.data()), end_(text.data() + text.size()) {}

    CubeTable Read()
    {
        const bool matches = ReadHeader() && ReadRows();
        Require(matches, "qi::phrase_parse(it, content.end(), parser, blank)");
        SkipEmptyLines();
        ReadComment();
        SkipBlanks();
        Require(at_ == end_, "it == content.end() && \"Failed to parse Cube file up to the end\"");
        return std::move(table_);
    }

private:
    bool IsAt(char c) const { return at_ != end_ && *at_ == c; }

    void SkipBlanks()
    {
        while (IsAt(' ') || IsAt('\t'))
            ++at_;
    }

    bool ReadLineBreak()
    {
        SkipBlanks();
        if (!IsAt('\r') && !IsAt('\n')) return false;
        at_ += IsAt('\r') && end_ - at_ > 1 && at_[1] == '\n' ? 2 : 1;
        return true;
    }

    std::string_view ReadRestOfLine()
    {
        const char* const begin = at_;
        while (at_ != end_ && !IsAt('\r') && !IsAt('\n'))
            ++at_;
        return {begin, at_};
    }

    bool ReadComment()
    {
        SkipBlanks();
        if (!IsAt('#')) return false;
        ReadRestOfLine();
        return true;
    }

    /// Also skips lines that hold only a comment, but not a comment at the end of the text.
    void SkipEmptyLines()
    {
        const char* lineStart = at_;
        while (ReadComment(), ReadLineBreak())
            lineStart = at_;
        at_ = lineStart;
    }

    bool ReadKeyword(std::string_view keyword)
    {
        SkipBlanks();
        if (!std::string_view(at_, end_).starts_with(keyword)) return false;
        at_ += keyword.size();
        return true;
    }

    /// False at a malformed line. What follows the header decides whether it ended where it should.
    bool ReadHeader()
    {
        for (;;)
        {
            SkipEmptyLines();
            bool isComplete = false;
            if (ReadKeyword("TITLE"))
                isComplete = ReadTitle();
            else if (ReadKeyword("DOMAIN_MIN"))
                isComplete = ReadDomainBound(table_.domainMin);
            else if (ReadKeyword("DOMAIN_MAX"))
                isComplete = ReadDomainBound(table_.domainMax);
            else if (ReadKeyword("LUT_3D_SIZE"))
                isComplete = ReadSize(true);
            else if (ReadKeyword("LUT_1D_SIZE"))
                isComplete = ReadSize(false);
            else
                return true;
            if (!isComplete || !ReadLineBreak()) return false;
        }
    }

    /// A title in quotes may hold line breaks.
    bool ReadTitle()
    {
        SkipBlanks();
        const auto* const closing =
            IsAt('"') ? static_cast<const char*>(std::memchr(at_ + 1, '"', end_ - at_ - 1)) : nullptr;
        if (!closing)
            CheckEmptyAndSet(table_.title, ReadRestOfLine());
        else
        {
            CheckEmptyAndSet(table_.title, std::string_view(at_ + 1, closing));
            at_ = closing + 1;
        }
        return true;
    }

    bool ReadDomainBound(DomainBound& bound)
    {
        return std::all_of(bound.begin(), bound.end(), [this](std::optional<float>& component) {
            const std::optional<float> value = ReadNumber();
            if (value) CheckEmptyAndSet(component, *value);
            return value.has_value();
        });
    }

    bool ReadSize(bool isThreeDimensional)
    {
        table_.isThreeDimensional = isThreeDimensional;
        SkipBlanks();
        if (IsAt('+') && end_ - at_ > 1 && at_[1] != '-') ++at_;
        const auto [next, error] = std::from_chars(at_, end_, table_.size);
        at_ = next;
        return error == std::errc();
    }

    bool ReadRows()
    {
        if (!ReadRow()) return false;
        for (;;)
        {
            const char* const rowEnd = at_;
            if (ReadLineBreak())
            {
                SkipEmptyLines();
                if (ReadRow()) continue;
            }
            at_ = rowEnd;
            return true;
        }
    }

    bool ReadRow()
    {
        int channels = 0;
        while (const std::optional<float> value = ReadNumber())
        {
            table_.values.push_back(*value);
            ++channels;
        }
        if (channels == 0) return false;
        ++table_.rows;
        table_.hasThreeChannels &= channels == 3;
        return true;
    }

    /// Digits with a point and an exponent, infinity, or what is no number; each with or without a sign.
    std::optional<float> ReadNumber()
    {
        SkipBlanks();
        const char* const start = at_;
        const bool isNegative = IsAt('-');
        if (isNegative || IsAt('+')) ++at_;
        const bool isWord = at_ != end_ && std::isalpha(static_cast<unsigned char>(*at_));
        const std::optional<double> value = isWord ? ReadNumberWord() : ReadDigits();
        if (!value)
        {
            at_ = start;
            return {};
        }
        return static_cast<float>(isNegative ? -*value : *value);
    }

    std::ptrdiff_t SkipDigits()
    {
        const char* const begin = at_;
        while (at_ != end_ && *at_ >= '0' && *at_ <= '9')
            ++at_;
        return at_ - begin;
    }

    std::optional<double> ReadDigits()
    {
        const char* const begin = at_;
        const std::ptrdiff_t wholeDigits = SkipDigits();
        const char* const point = at_;
        std::ptrdiff_t fractionDigits = 0;
        if (IsAt('.'))
        {
            ++at_;
            fractionDigits = SkipDigits();
        }
        if (wholeDigits + fractionDigits == 0) return {};
        const int exponent = ReadExponent();
        constexpr int lowest = -614, highest = 308;
        if (exponent - fractionDigits < lowest || exponent - fractionDigits > highest) return {};
        double value = 0.0;
        if (std::from_chars(begin, at_, value).ec == std::errc()) return value;
        const char* const firstDigit = std::find_if(begin, at_, [](char c) { return c != '0' && c != '.'; });
        return point - firstDigit + exponent > 0 ? std::numeric_limits<double>::infinity() : 0.0;
    }

    /// 0 when there is none. One that no number can have is cut.
    int ReadExponent()
    {
        const char* const begin = at_;
        if (!IsAt('e') && !IsAt('E')) return 0;
        ++at_;
        const bool isNegative = IsAt('-');
        if (isNegative || IsAt('+')) ++at_;
        const char* const digits = at_;
        if (SkipDigits() == 0)
        {
            at_ = begin;
            return 0;
        }
        int exponent = 0;
        for (const char* digit = digits; digit != at_; ++digit)
            exponent = std::min(exponent * 10 + (*digit - '0'), 100000000);
        return isNegative ? -exponent : exponent;
    }

    bool ReadWord(std::string_view word)
    {
        const auto length = static_cast<std::ptrdiff_t>(word.size());
        if (end_ - at_ < length ||
            !std::equal(word.begin(), word.end(), at_, [](char a, char b) { return a == (b | 0x20); }))
            return false;
        at_ += length;
        return true;
    }

    std::optional<double> ReadNumberWord()
    {
        if (ReadWord("infinity") || ReadWord("inf")) return std::numeric_limits<double>::infinity();
        if (!ReadWord("nan")) return {};
        if (IsAt('('))
        {
            at_ = std::find(at_, end_, ')');
            if (at_ == end_) return {};
            ++at_;
        }
        return std::numeric_limits<double>::quiet_NaN();
    }

    const char* at_;
    const char* end_;
    CubeTable table_;
};

Lut3D::StorageWithInputDomain::Domain ToDomain(const DomainBound& bound, float missing)
{
    return {bound[0].value_or(missing), bound[1].value_or(missing), bound[2].value_or(missing)};
}

}  // namespace

Lut3D::StorageWithInputDomain ParseCubeLUT3D_throws(const std::string& content)
{
    CubeTable table = CubeReader(content).Read();
    Require(table.isThreeDimensional, "rawLUT.lutType == InternalLUT::LutType::k3D");
    constexpr int highestSize = 1 << 20;  // its third power still fits into 64 bits
    const auto size = static_cast<std::uint64_t>(std::clamp(table.size, 0, highestSize));
    Require(
        table.rows == size * size * size,
        "rawLUT.values.size() == rawLUT.size * rawLUT.size * rawLUT.size && \"LUT has wrong size error\"");
    Require(table.hasThreeChannels,
            "all_of(values, [](auto rgb) { return rgb.size() == 3; }) && \"LUT must have 3 channels !\"");
    const auto minInput = ToDomain(table.domainMin, 0.0f), maxInput = ToDomain(table.domainMax, 1.0f);
    Require(std::equal(minInput.begin(), minInput.end(), maxInput.begin(), std::less<>()),
            "all_of(views::zip(minInput, maxInput), componentMinBelowMax)");
    return {std::move(table.values), {size, size, size}, 3, minInput, maxInput};
}

}  // namespace Vyk
