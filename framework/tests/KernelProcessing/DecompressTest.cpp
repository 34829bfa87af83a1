/*
 * Checks the decoding of hexadecimal digits through a Huffman table, with good and broken tables,
 * and the default paths of the OpenCL check.
 */
#include <Vyk/Foundation/KernelProcessing/Decompress.h>
#include <Vyk/Foundation/KernelProcessing/OCLCheck.h>
#include <Vyk/Foundation/System/ProcessEnvironment.h>

#include <gtest/gtest.h>

namespace VykTest
{
namespace
{

using namespace Vyk::Foundation::KernelProcessing;

TEST(Decompress, Cases)
{
    using Table = std::vector<huffman_def_t>;
    // An entry holds a value and the index of its parent, with -1 for a branch without a value and
    // for the missing parent of the root. In this table 0 stands for A and 1 ends the text.
    const Table one = {{-1, -1}, {'A', 0}, {0, 0}};
    const Table three = {{-1, -1}, {'a', 0}, {-1, 0}, {0xE9, 2},
                         {-1, 2},  {'c', 4}, {256, 4}};  // 0, 10, 110, 111
    // Digits are read from their highest bit. With the second table 5B7 is 0101 1011 0111, which
    // splits into 0, 10, 110, 110 and 111: a, E9, c, c and the end. Other characters are skipped,
    // and digits after the end are ignored.
    const struct
    {
        Table table;
        const char* digits;
        bool complete;
        const char* text;
    } cases[] = {
        {one, "1", true, "AAA"},
        {one, "0", false, "AAAA"},
        {one,
         "0-\n g\xFF"
         "1 0",
         true, "AAAAAAA"},
        {one, "", false, ""},
        {one, nullptr, false, ""},
        {three, "5B7", true,
         "a\xE9"
         "cc"},
        {three, "5b", false,
         "a\xE9"
         "c"},
        {{}, "1", false, ""},
        {{{-1, 0}, {0, 0}}, "F", false, ""},
        {{{-1, -1}, {'A', 0}, {0, 9}}, "1", false, ""},
        {{{-1, -1}, {'A', 0}, {0, 0}, {0, 0}}, "1", false, ""},
        {{{-1, -1}, {'A', 0}}, "1", false, "AAA"},
    };
    for (const auto& [table, digits, complete, expected] : cases)
    {
        // The old content must be gone even where decoding fails; what was decoded up to the
        // failure is kept.
        std::string text = "old";
        EXPECT_EQ(Decompress(static_cast<int>(table.size()), table.data(), digits, text), complete)
            << expected;
        EXPECT_EQ(text, expected);
    }
}

TEST(OCLCheck, HasDefaultPaths)
{
    EXPECT_EQ(GetOCLCheckPath(""), Vyk::GetExecutableDirectory() + "/oclcheck.exe");
    EXPECT_EQ(GetOCLCheckPath("x"), "x");
    EXPECT_EQ(GetOCLCheckCacheFile(""), "./oclcheck.cache");
    EXPECT_EQ(GetOCLCheckCacheFile("x.cache"), "x.cache");
}

}  // namespace
}  // namespace VykTest
