/*
 * Builds a table of three fields in each byte order and reads it from shortened views and bad
 * positions, where reading must stop at the last whole field. The byte order has to be told from
 * the table itself.
 */
#include "Metadata/Tiff/TiffBytes.h"
#include "Metadata/Tiff/TiffValues.h"

#include <gtest/gtest.h>

TEST(TiffValues, TablesAreReadAsFarAsTheBytesGo)
{
    constexpr std::uint64_t kTable = 8;
    constexpr std::uint64_t kEnd = kTable + 2 + 3 * 12;
    struct Case
    {
        std::uint64_t size;
        std::uint64_t position;
        std::size_t entryCount;
    };
    for (const bool littleEndian : {true, false})
    {
        const std::string file =
            VykTest::TiffBytes(littleEndian).Table({{271, 2, 6, 158}, {274, 3, 1, 7}, {277, 3, 1, 3}});
        const std::span bytes(reinterpret_cast<const std::uint8_t*>(file.data()), file.size());
        // kEnd is 8 + 2 + 3 * 12 = 46. One byte less leaves two whole fields, and nine bytes cut
        // the count in half. UINT64_MAX would wrap round if a length were added to it.
        for (const Case& c : {Case{kEnd, kTable, 3}, Case{kEnd - 1, kTable, 2}, Case{kTable + 1, kTable, 0},
                              Case{0, 0, 0}, Case{kEnd, kEnd, 0}, Case{kEnd, UINT64_MAX, 0}})
        {
            const std::span part = bytes.first(c.size);
            const std::vector<TiffField> entries = ReadTiffTable(part, c.position, littleEndian);
            ASSERT_EQ(entries.size(), c.entryCount) << c.size;
            EXPECT_TRUE(entries.empty() || entries[0].valueOrOffset == 158);
            EXPECT_EQ(FindTiffTableEnd(part, c.position, littleEndian),
                      c.entryCount == 3 ? std::optional(kEnd) : std::nullopt);
        }
        // A readable table overrides the order passed in, while a position out of range hands it
        // back unchanged.
        EXPECT_EQ(IsTiffTableLittleEndian(bytes, kTable, !littleEndian), littleEndian);
        EXPECT_EQ(IsTiffTableLittleEndian(bytes, UINT64_MAX, littleEndian), littleEndian);
        // With its bytes the other way round, it claims more entries than any directory has.
        EXPECT_TRUE(ReadTiffTable(bytes, kTable, !littleEndian).empty());
    }
}
