/*
 * Stores four-dimensional arrays as NPY files and loads them again. A file is a magic string, a
 * version, the length of a header text, that text, and then the raw elements. Writing derives the
 * element type from a C++ type and checks the data against the shape before it opens the file, so
 * a bad array leaves an existing file untouched. Reading has ParseNPYHeader_throws interpret the
 * text, bounds its allocations by what is left in the file, and hands big-endian numbers on as
 * little-endian.
 */
#include <Vyk/Foundation/Files/NpyArray.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Files/FileKind.h"
#include "Foundation/Files/NpyHeader.h"
#include "Foundation/Files/SystemPath.h"

#include <algorithm>
#include <complex>
#include <fstream>
#include <typeindex>
#include <unordered_map>

#include <fmt/format.h>

namespace Vyk
{

namespace
{

constexpr std::string_view kMagic = "\x93NUMPY";

template <class T>
struct IsComplex : std::false_type
{
};
template <class T>
struct IsComplex<std::complex<T>> : std::true_type
{
};

template <class T>
constexpr NPYElementType ElementTypeOf()
{
    // Floating-point types must be tested before signed ones, because is_signed_v holds for them
    // too.
    const char kind = IsComplex<T>::value           ? 'c'
                      : std::is_floating_point_v<T> ? 'f'
                      : std::is_signed_v<T>         ? 'i'
                                                    : 'u';
    // A single byte has no byte order, hence the bar. float gives <f4, unsigned char |u1 and
    // std::complex<double> <c16.
    return {sizeof(T) == 1 ? '|' : '<', kind, sizeof(T)};
}

template <class... Types>
const NPYElementType& FindElementType(const std::type_info& type)
{
    // Built once, on first use, for the given list of types. int and long are separate keys even
    // where they have the same size.
    static const auto& types =
        *new std::unordered_map<std::type_index, NPYElementType>{{typeid(Types), ElementTypeOf<Types>()}...};
    const auto found = types.find(type);
    if (found == types.end()) throw std::out_of_range("invalid unordered_map<K, T> key");
    return found->second;
}

/// Refuses sizes above the limit.
std::uint64_t GetDataSize(const std::array<std::uint32_t, 4>& dims, std::uint32_t itemSize,
                          std::uint64_t limit, const char* error)
{
    // An array with an empty dimension has no data, and the division below must not meet a zero.
    if (std::ranges::find(dims, 0u) != dims.end()) return 0;
    std::uint64_t size = itemSize;
    for (const std::uint32_t dim : dims)
    {
        // Dividing the limit keeps the product from overflowing. With a limit of 100, items of 4
        // bytes and dimensions 5 and 6, 4 passes against 20, but then 20 exceeds 100 / 6 = 16 and
        // is refused.
        if (size > limit / dim) throw std::runtime_error(error);
        size *= dim;
    }
    return size;
}

std::string MakeHeader(const NPYArray& array, const NPYElementType& type)
{
    std::string text =
        fmt::format("{{'descr': '{}{}{}', 'fortran_order': {}, 'shape': ({}), }}", type.byteOrder, type.kind,
                    type.itemSize, array.fortranOrder ? "True" : "False", fmt::join(array.dims, ", "));
    // The data start at a multiple of 16, after at least one blank.
    constexpr std::size_t prefixSize = kMagic.size() + 4;
    // For <f4, False and the shape 1, 3, 2, 2 the text has 65 characters. With the prefix of 10
    // and the line break that makes 76, so 4 blanks bring it to 80. A sum that is already a
    // multiple gets 16.
    text.append(16 - (prefixSize + text.size() + 1) % 16, ' ');
    text += '\n';
    const char version[] = {1, 0};
    // Version 1.0 stores the length in two bytes, the lower first. It counts the blanks and the
    // line break, so the example gives 70 and 0.
    const char length[] = {static_cast<char>(text.size() & 0xFF), static_cast<char>(text.size() >> 8)};
    return std::string(kMagic) + std::string(version, 2) + std::string(length, 2) + text;
}

void Read(std::istream& file, void* target, std::uint64_t size)
{
    if (!file.read(static_cast<char*>(target), static_cast<std::streamsize>(size)))
        throw std::runtime_error("io error: failed reading file");
}

std::uint64_t GetRemainingSize(std::istream& file)
{
    const auto position = file.tellg();
    const auto end = file.seekg(0, std::ios::end).tellg();
    // Callers go on reading from where they were.
    file.seekg(position);
    return static_cast<std::uint64_t>(end - position);
}

std::string ReadHeaderText(std::istream& file)
{
    std::array<unsigned char, 8> start{};
    Read(file, start.data(), start.size());
    // The first magic byte is above 127 and negative where char is signed, so both sides are
    // compared as unsigned.
    if (!std::equal(kMagic.begin(), kMagic.end(), start.begin(),
                    [](char a, unsigned char b) { return static_cast<unsigned char>(a) == b; }))
        throw std::runtime_error("this file does not have a valid npy format.");
    const int major = start[6];
    if ((major != 1 && major != 2) || start[7] != 0)
        throw std::runtime_error("unsupported file format version");

    std::array<unsigned char, 4> length{};
    Read(file, length.data(), major == 1 ? 2 : 4);
    // Version 1 fills two of the bytes and the others stay zero, so one formula serves both
    // versions. The last byte is widened first, since shifting it as an int could reach the sign
    // bit.
    const std::uint32_t size = length[0] | length[1] << 8 | length[2] << 16 | std::uint32_t{length[3]} << 24;
    // Checked before the string is allocated, so a damaged length cannot ask for gigabytes.
    if (size > GetRemainingSize(file)) throw std::runtime_error("io error: failed reading file");
    std::string text(size, '\0');
    Read(file, text.data(), size);
    return text;
}

void SwapBytes(std::vector<std::byte>& data, const NPYElementType& type)
{
    // A complex number is two numbers, swapped separately so that the real part stays first: items
    // of 8 bytes are reversed in groups of 4.
    const std::size_t size = type.kind == 'c' ? type.itemSize / 2 : type.itemSize;
    // Also keeps an item size of 0 from making a loop that does not advance.
    if (size < 2) return;
    for (auto number = data.begin(); number != data.end(); number += static_cast<std::ptrdiff_t>(size))
        std::reverse(number, number + static_cast<std::ptrdiff_t>(size));
}

}  // namespace

void WriteNPYArray_throws(const std::string& path, const NPYArray& array, const std::type_info& elementType)
{
    const NPYElementType& type =
        FindElementType<float, double, long double, char, signed char, short, int, long, long long,
                        unsigned char, unsigned short, unsigned int, unsigned long, unsigned long long,
                        std::complex<float>, std::complex<double>, std::complex<long double>>(elementType);
    // Data beyond what the shape needs is accepted but not written.
    const std::uint64_t size = GetDataSize(array.dims, type.itemSize, array.data.size(),
                                           "the array has less data than its shape tells");
    const std::string header = MakeHeader(array, type);

    std::ofstream file(SystemPath(path), std::ios::binary);
    if (!file) throw std::runtime_error("io error: failed to open a file.");
    file.write(header.data(), static_cast<std::streamsize>(header.size()));
    file.write(reinterpret_cast<const char*>(array.data.data()), static_cast<std::streamsize>(size));
    // Closing writes out what is still buffered, so a full disk shows in the check that follows.
    file.close();
    if (!file) throw std::runtime_error("io error: failed writing file");
}

NPYArray ReadNPYArray_throws(const std::string& path, NPYElementType& elementType)
{
    std::ifstream file = OpenRegularFile(path);
    if (!file) throw std::runtime_error("io error: failed to open a file.");
    const NPYHeader header = ParseNPYHeader_throws(ReadHeaderText(file));
    constexpr std::size_t kNbDimensions = 4;
    VYK_CONDITION(!header.fortran_order);
    // Must hold before the copy below, which puts the shape into the four places of dims without a
    // bounds check.
    VYK_CONDITION(header.shape.size() == kNbDimensions);

    NPYArray array;
    std::ranges::copy(header.shape, array.dims.begin());
    // The rest of the file is the limit, so the buffer is no larger than what can be read. Bytes
    // after the data are ignored.
    array.data.resize(GetDataSize(array.dims, header.elementType.itemSize, GetRemainingSize(file),
                                  "io error: failed reading file"));
    Read(file, array.data.data(), array.data.size());
    // The caller's element type changes only after the data have been read.
    elementType = header.elementType;
    if (elementType.byteOrder == '>')
    {
        SwapBytes(array.data, elementType);
        elementType.byteOrder = '<';
    }
    return array;
}

}  // namespace Vyk
