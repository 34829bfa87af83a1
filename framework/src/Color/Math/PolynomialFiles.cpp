/*
 * Saves and loads polynomials in two formats: commented text with one term per line, and a binary
 * stream with shifted counts and a filler number after each coefficient. Savers build the whole
 * content in memory and pass it to WriteFile. Loaders parse into exponent rows and coefficients,
 * and construct the polynomial only once every term has been read. Each writer and its reader must
 * agree on order and separators, so they have to be changed together.
 */
#include <Vyk/Color/Math/Polynomial.h>
#include <Vyk/Color/Math/PolynomialFiles.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Text/TextFormat.h>
#include <Vyk/Foundation/Text/TextTools.h>

#include "Foundation/Files/FileKind.h"
#include "Foundation/Files/SafeFileWriter.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Streams/Archives.h"

#include <charconv>
#include <fstream>
#include <random>
#include <string_view>

using Vyk::Format;

namespace
{

/// Added to both counts of a binary file.
constexpr std::uint32_t kCountOffset = 0x2B9D41E7;

double Rounded(double coefficient, bool toSinglePrecision)
{
    // The detour through float drops digits that single precision cannot hold: 0.1 comes back as
    // about 0.1000000015.
    return toSinglePrecision ? static_cast<float>(coefficient) : coefficient;
}

bool WriteFile(const std::string& path, const void* bytes, std::size_t size)
{
    Vyk::SafeFileWriter writer(path);
    // Commit is reached only after opening and writing have succeeded.
    return writer.IsOpen() && writer.Write(bytes, size) && writer.Commit();
}

// Names repeat after 26 variables: index 26 is a again.
char VariableName(int variable) { return static_cast<char>('a' + variable % 26); }

// The numbers come before the comment, since the reader takes them from the front of the line. The
// tab after each exponent is what SkipBlank looks for. 17 significant digits bring a double back
// exactly; the short %g form is only for people.
std::string TermLine(int index, const int* exponents, int variableCount, double coefficient)
{
    std::string values, comment = Format("// terme %3d : %g", index, coefficient);
    for (int i = 0; i < variableCount; ++i)
    {
        values += Format("%d\t", exponents[i]);
        comment += Format(" . %c^%d", VariableName(i), exponents[i]);
    }
    return values + Format("%.16e\t", coefficient) + comment + '\n';
}

/// The next line that holds more than a comment.
bool ReadLine(std::istream& file, std::string& line)
{
    while (std::getline(file, line))
    {
        // Trimming the carriage return makes a blank line with a Windows line end count as empty.
        line = Vyk::Trim(Vyk::Cut(line, "#/;"), " \t\r");
        if (!line.empty()) return true;
    }
    return false;
}

/// Takes a number off the front of the text.
template <class Number>
bool TakeNumber(std::string_view& text, Number& number)
{
    // from_chars accepts neither leading blanks nor a plus sign. The minimum covers text with
    // nothing else in it, where the search returns npos.
    text.remove_prefix(std::min(text.find_first_not_of(" \t+"), text.size()));
    // A number too large for its type is an error too, so an exponent of 70000 fails for short
    // instead of wrapping.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    text.remove_prefix(end - text.data());
    return error == std::errc();
}

/// Moves past the next blank. False when there is none.
bool SkipBlank(std::string_view& text)
{
    // Whatever is left before the blank is dropped as well: from an exponent written 2.0,
    // TakeNumber takes 2 and this skips the rest.
    const std::size_t blank = text.find_first_of(" \t");
    if (blank == std::string_view::npos) return false;
    text.remove_prefix(blank + 1);
    return true;
}

/// The first number that begins a line; 0 when there is none.
int ReadCount(std::istream& file)
{
    int count = 0;
    // Lines that begin with something else are passed over. The rest of the matching line is
    // ignored, so each count needs its own line.
    for (std::string line; ReadLine(file, line);)
        if (std::string_view text = line; TakeNumber(text, count)) return count;
    return 0;
}

std::unique_ptr<CPolynome_nd> ReadText(std::istream& file, bool singlePrecision)
{
    const int termCount = ReadCount(file);
    // The second count is not looked for when the first is missing or below 1.
    const int variableCount = termCount < 1 ? 0 : ReadCount(file);
    if (variableCount < 1) return nullptr;

    std::vector<std::vector<short>> exponents;
    std::vector<double> coefficients;
    std::string line;
    // The rows grow as lines arrive instead of being reserved from the count, so a count that is
    // too high ends in null at the end of the file. Lines after the last term are ignored.
    for (int i = 0; i < termCount; ++i)
    {
        if (!ReadLine(file, line)) return nullptr;
        std::string_view rest = line;
        std::vector<short>& row = exponents.emplace_back();
        for (int j = 0; j < variableCount; ++j)
            if (!TakeNumber(rest, row.emplace_back()) || !SkipBlank(rest)) return nullptr;
        double coefficient = 0;
        if (!TakeNumber(rest, coefficient)) return nullptr;
        coefficients.push_back(Rounded(coefficient, singlePrecision));
    }
    return std::make_unique<CPolynome_nd>(exponents, coefficients);
}

/// Throws at the end of the file.
std::unique_ptr<CPolynome_nd> ReadBinary(ReadVYKStreamArchive archive, bool singlePrecision)
{
    std::uint32_t hiddenTermCount = 0, hiddenVariableCount = 0;
    archive(hiddenTermCount, hiddenVariableCount);
    // Unsigned subtraction wraps around and exactly undoes the addition in the saver: 3 terms are
    // stored as 0x2B9D41EA.
    const int termCount = static_cast<int>(hiddenTermCount - kCountOffset);
    const int variableCount = static_cast<int>(hiddenVariableCount - kCountOffset);
    if (termCount < 0 || variableCount < 1) return nullptr;

    std::vector<std::vector<short>> exponents;
    std::vector<double> coefficients;
    for (int i = 0; i < termCount; ++i)
    {
        std::vector<short>& row = exponents.emplace_back();
        for (int j = 0; j < variableCount; ++j)
        {
            std::int32_t exponent = 0;
            archive(exponent);
            row.push_back(static_cast<short>(exponent));
            // Exponents are stored in 32 bits but kept in 16. 70000 would turn into 4464, so a
            // value that changes in the cast rejects the file.
            if (row.back() != exponent) return nullptr;
        }
        double coefficient = 0;
        std::uint32_t filling = 0;
        // The filler has to be read to reach the next term; its value is not used, so loading
        // needs no seed.
        archive(coefficient, filling);
        coefficients.push_back(Rounded(coefficient, singlePrecision));
    }
    return std::make_unique<CPolynome_nd>(exponents, coefficients);
}

bool FailToRead(const std::string& path) { return Vyk::FailFmt("Cannot read a polynomial from {}", path); }

}  // namespace

bool CPolynome_nd_Save(const CPolynome_nd* polynomial, const std::string& path)
{
    if (!polynomial || path.empty()) return false;
    const int termCount = polynomial->GetNbTermesPolynome(), variableCount = polynomial->GetNbVariables();
    // ReadText rejects counts below 1, so a constant without variables or a polynomial without
    // terms is not written at all.
    if (termCount < 1 || variableCount < 1) return false;

    std::string text = Format("%d\t// Nombre de termes dans les polynomes \n", termCount) +
                       Format("%d\t// Nombre de variables : ", variableCount);
    for (int i = 0; i < variableCount; ++i)
        text += Format("%c ", VariableName(i));
    text += '\n';
    for (int i = 0; i < termCount; ++i)
        text += TermLine(i, polynomial->GetTabExposants()[i], variableCount,
                         polynomial->GetCoefficientsPolynome()[i]);
    return WriteFile(path, text.data(), text.size());
}

bool CPolynome_nd_Load(std::unique_ptr<CPolynome_nd>& polynomial, const std::string& path,
                       bool singlePrecision)
{
    // Reset comes first, so after any failure the caller holds null and not the previous
    // polynomial.
    polynomial.reset();
    if (path.empty()) return false;
    std::ifstream file = Vyk::OpenRegularFile(path);
    // A stream that did not open yields no lines, so ReadText returns null and no separate check
    // is needed.
    polynomial = ReadText(file, singlePrecision);
    return polynomial || FailToRead(path);
}

bool CPolynome_nd_SaveWithCryptage(const CPolynome_nd* polynomial, const std::string& path, unsigned int seed)
{
    if (!polynomial || path.empty() || polynomial->GetNbVariables() < 1) return false;

    VYKMutableStreamBuffer bytes;
    WriteVYKStreamArchive archive(bytes, true);
    const int termCount = polynomial->GetNbTermesPolynome(), variableCount = polynomial->GetNbVariables();
    // The sum is unsigned 32-bit, the type in which ReadBinary takes both counts.
    archive(termCount + kCountOffset, variableCount + kCountOffset);
    std::minstd_rand filling(seed);
    for (int i = 0; i < termCount; ++i)
    {
        for (int j = 0; j < variableCount; ++j)
            archive(polynomial->GetTabExposants()[i][j]);
        // The generator's result type may be wider than 32 bits; the cast fixes the width that the
        // reader expects.
        archive(polynomial->GetCoefficientsPolynome()[i], static_cast<std::uint32_t>(filling()));
    }
    return WriteFile(path, bytes.GetBuffer(), bytes.GetSize());
}

bool CPolynome_nd_LoadWithCryptage(CPolynome_nd** polynomial, const std::string& path, bool singlePrecision)
{
    if (!polynomial || path.empty()) return false;
    VYKStreamFile file(Vyk::FromFileSystem(path), VYKStreamFile::kRead);
    // ReadBinary reports a file that ends too early by a stream exception, which becomes an
    // ordinary failure here. Other exceptions pass through.
    try
    {
        // On success the caller owns the object and must delete it. The pointer is overwritten
        // without deleting what it held, and a failure leaves it unchanged.
        std::unique_ptr<CPolynome_nd> loaded = ReadBinary({file, true}, singlePrecision);
        if (!loaded) return FailToRead(path);
        *polynomial = loaded.release();
        return true;
    }
    catch (const std::ios_base::failure&)
    {
        return FailToRead(path);
    }
}
