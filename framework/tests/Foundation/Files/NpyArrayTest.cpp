/*
 * Checks writing and reading of four-dimensional NPY arrays against files built byte by byte.
 * MakeFile puts the fixed preamble before a header text and data, which serves both as expected
 * output and as input for the reader. ReadingError turns a failed read into its message, so that a
 * table of damaged files can be compared with the errors they should cause.
 */
#include <Vyk/Foundation/Files/NpyArray.h>

#include "Support/TemporaryFolder.h"

#include <cstring>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

// Builds a version 1.0 file, whose header length is a two-byte little-endian number. The high byte
// is fixed at 0, so the header text must stay below 256 bytes. The explicit lengths 8 and 2 keep
// the zero bytes, which would otherwise end the strings.
std::string MakeFile(const std::string& headerText, const std::string& data = "")
{
    const char size[] = {static_cast<char>(headerText.size()), 0};
    return std::string("\x93NUMPY\x01\x00", 8) + std::string(size, 2) + headerText + data;
}

// An empty result means that the file was read without an exception.
std::string ReadingError(const std::string& path)
{
    NPYElementType type;
    try
    {
        ReadNPYArray_throws(path, type);
    }
    catch (const std::exception& exception)
    {
        return exception.what();
    }
    return "";
}

}  // namespace

TEST(NpyArray, WritesTheStandardFormAndReadsItBack)
{
    const VykTest::TemporaryFolder folder;
    const std::array<std::int16_t, 6> samples = {1, -2, 3, -4, 5, -6};
    // The shape holds 1 * 2 * 3 * 1 = 6 elements of 2 bytes, matching the 12 bytes of data.
    NPYArray array{{1, 2, 3, 1}, false, std::vector<std::byte>(sizeof samples)};
    std::memcpy(array.data.data(), samples.data(), sizeof samples);
    WriteNPYArray_throws(folder.File("a.npy"), array, typeid(short));

    const std::string text = "{'descr': '<i2', 'fortran_order': False, 'shape': (1, 2, 3, 1), }";
    const std::string data(reinterpret_cast<const char*>(samples.data()), sizeof samples);
    // The header is padded so that the data starts on a multiple of 16: 10 bytes of preamble, 65
    // of text, 4 spaces and the line feed make 80.
    EXPECT_EQ(VykTest::ReadFile(folder.File("a.npy")), MakeFile(text + "    \n", data));

    NPYElementType type;
    const NPYArray back = ReadNPYArray_throws(folder.File("a.npy"), type);
    EXPECT_EQ(back.dims, array.dims);
    EXPECT_EQ(back.data, array.data);
    EXPECT_EQ(type.kind, 'i');
    EXPECT_EQ(type.itemSize, 2u);

    // A C++ type without an NPY element type is refused with std::out_of_range.
    EXPECT_THROW(WriteNPYArray_throws(folder.File("a.npy"), array, typeid(folder)), std::out_of_range);
    // The shape now asks for 9 elements, or 18 bytes, while the data still has 12.
    array.dims[1] = 3;
    EXPECT_THROW(WriteNPYArray_throws(folder.File("a.npy"), array, typeid(short)), std::runtime_error);
}

TEST(NpyArray, ReadsKeysInAnyOrderAndOtherByteOrder)
{
    const VykTest::TemporaryFolder folder;
    // Reordered keys, uneven spaces and the trailing comma in the tuple are valid Python and must
    // be accepted.
    const std::string text = "{'shape': ( 1, 1,2, 1 ,), 'fortran_order': False, 'descr': '>u2'}\n";
    VykTest::WriteFile(folder.File("a.npy"), MakeFile(text, {1, 2, 3, 4}));
    NPYElementType type;
    const NPYArray array = ReadNPYArray_throws(folder.File("a.npy"), type);
    EXPECT_EQ(array.dims, (std::array<std::uint32_t, 4>{1, 1, 2, 1}));
    // The big-endian pairs 1, 2 and 3, 4 arrive swapped, and the type reports the order after the
    // swap, not that of the file.
    EXPECT_EQ(array.data, (std::vector<std::byte>{std::byte{2}, std::byte{1}, std::byte{4}, std::byte{3}}));
    EXPECT_EQ(type.byteOrder, '<');
}

TEST(NpyArray, RefusesWhatItCannotRead)
{
    // Inserts the three values as raw text, so a case can leave out quotes or use the wrong
    // brackets. The data is always two bytes, which fits the shape (1, 1, 2, 1) with one-byte
    // elements.
    const auto header = [](const std::string& descr, const std::string& order, const std::string& shape) {
        return MakeFile("{'descr': " + descr + ", 'fortran_order': " + order + ", 'shape': " + shape + "}\n",
                        "12");
    };
    // Most cases break one thing in an otherwise readable file, and the last is intact. The shape
    // (1, 1, 3, 1) needs three bytes where two exist. 4294967296 is 2 to the 32nd, one more than a
    // 32-bit dimension can hold. Four times 65536 multiplies to 2 to the 64th, which would wrap to
    // 0 in 64-bit arithmetic and make the array look empty, so a read error is expected instead.
    const struct
    {
        std::string file;
        const char* error;
    } cases[] = {
        {"\x93NUM", "io error: failed reading file"},
        {"no array at all", "this file does not have a valid npy format."},
        {std::string("\x93NUMPY\x03\x00__", 10), "unsupported file format version"},
        {std::string("\x93NUMPY\x02\x00\xFF\xFF\xFF\xFF", 12), "io error: failed reading file"},
        {MakeFile("{}"), "invalid header"},
        {MakeFile("[]\n"), "Not a Python dictionary."},
        {MakeFile("{'descr': '|u1', 'fortran_order': False}\n"), "Missing 'shape' key."},
        {header("|u1", "False", "(1, 1, 2, 1)"), "Invalid python string."},
        {header("'u1'", "False", "(1, 1, 2, 1)"), "invalid typestring (length)"},
        {header("'=u1'", "False", "(1, 1, 2, 1)"), "invalid typestring (byteorder)"},
        {header("'|S1'", "False", "(1, 1, 2, 1)"), "invalid typestring (kind)"},
        {header("'|u1x'", "False", "(1, 1, 2, 1)"), "invalid typestring (itemsize)"},
        {header("'>c1'", "False", "(1, 1, 2, 1)"), "invalid typestring (itemsize)"},
        {header("'|u1'", "0", "(1, 1, 2, 1)"), "Invalid python boolan."},
        {header("'|u1'", "False", "[1, 1, 2, 1]"), "Invalid Python tuple."},
        {header("'|u1'", "False", "(1,, 2, 1)"), "invalid stoul argument"},
        {header("'|u1'", "False", "(1, 1, 2, 4294967296)"), "stoul argument out of range"},
        {header("'|u1'", "True", "(1, 1, 2, 1)"), "!header.fortran_order ; condition failed."},
        {header("'|u1'", "False", "(2,)"), "header.shape.size() == kNbDimensions ; condition failed."},
        {header("'|u1'", "False", "(1, 1, 3, 1)"), "io error: failed reading file"},
        {header("'|u1'", "False", "(65536, 65536, 65536, 65536)"), "io error: failed reading file"},
        {header("'|u1'", "False", "(1, 1, 2, 1)"), ""},
    };
    const VykTest::TemporaryFolder folder;
    for (const auto& [file, error] : cases)
    {
        // Overwrites the same file in each round, so the cases do not depend on each other.
        VykTest::WriteFile(folder.File("a.npy"), file);
        EXPECT_EQ(ReadingError(folder.File("a.npy")), error) << file;
    }
    EXPECT_EQ(ReadingError(folder.File("missing.npy")), "io error: failed to open a file.");
}
