/*
 * Checks how a Lut is created, copied, moved, compared, reset and written as text. Tables come
 * from the helpers Identity and MakeLut, and Entries gives their content back for comparison.
 * Failures are seen in two ways, by the return value or state of the table and by the captured log
 * lines.
 */
#include <Vyk/Color/Luts/Lut.h>
#include <Vyk/Color/Luts/LutTextFile.h>

#include "Support/CommaLocale.h"
#include "Support/LogCapture.h"
#include "Support/Luts.h"
#include "Support/TemporaryFolder.h"

#include <sstream>

#include <gmock/gmock.h>

using namespace Vyk;
using VykTest::Entries;
using VykTest::Identity;

TEST(Lut, HoldsTheTypesAndSizesThatItKnows)
{
    EXPECT_EQ(Entries<std::int16_t>(Identity(kSampleType16s, 32768))[32767], 32767);
    // Real tables may have other sizes than 256 and 32768, unlike 8u and 16s.
    EXPECT_EQ(Entries<float>(Identity(kSampleType32f, 1000))[999], 999.0f);
    EXPECT_EQ(Entries<std::int32_t>(Lut(kSampleType32s, 256, Lut::kLutInitZeros)),
              std::vector<std::int32_t>(256));

    struct Case
    {
        SampleType type;
        unsigned size;
        // The two messages differ by one blank after ERROR, so each way of creating a table has
        // its own text.
        const char *constructed, *set;
    };
    for (const Case& c :
         {Case{kSampleType8u, 32768, "ERROR 32768 is not a valid size for a Lut 8u: must be 256",
               "ERROR  32768 is not a valid size for a Lut 8u: must be 256"},
          Case{kSampleType16s, 1000, "ERROR 1000 is not a valid size for a 8u/16s Lut: must be 256 or 32768",
               "ERROR  1000 is not a valid size for a 8u/16s Lut: must be 256 or 32768"}})
    {
        const VykTest::LogCapture log;
        // A constructor cannot return false, so a bad size shows in IsInitialized.
        EXPECT_FALSE(Lut(c.type, c.size, Lut::kLutInitZeros).IsInitialized());
        Lut lut = Identity(kSampleType8u, 256);
        EXPECT_FALSE(lut.SetTo(c.type, c.size, Lut::kLutInitZeros));
        // A refused SetTo must keep the old type, size and entries.
        EXPECT_EQ(lut, Identity(kSampleType8u, 256));
        EXPECT_THAT(log.Lines(), testing::ElementsAre(c.constructed, c.set));
    }
    const VykTest::LogCapture log;
    EXPECT_EQ(Lut(kSampleTypeUnknown, 256, Lut::kLutInitZeros).Size(), 0u);
    Lut wide(kSampleType16u, 256, Lut::kLutInitZeros);
    EXPECT_TRUE(log.Contains("Lut couldn't initialize its buffers."));
    // The type has no buffer here, so asking for its entries throws instead of returning a null
    // pointer.
    EXPECT_THROW(wide.BufferAs<std::uint16_t>(), std::runtime_error);
}

TEST(Lut, CopiesAndMovesItsEntries)
{
    const Lut original = Identity(kSampleType16s, 256);
    Lut copy = original;
    // Writing to the copy must not reach the original, so the two may not share a buffer.
    copy.BufferAs<std::int16_t>()[3] = 7;
    EXPECT_NE(copy, original);
    copy = original;
    EXPECT_EQ(copy, original);
    const Lut moved = std::move(copy);
    EXPECT_EQ(moved, original);
    EXPECT_EQ(copy, Lut());  // NOLINT(bugprone-use-after-move): a moved table is empty
    // Resetting an empty table reports false; after the new assignment below it reports true.
    EXPECT_FALSE(copy.ResetLut());
    copy = moved;
    EXPECT_TRUE(copy.ResetLut());
    EXPECT_FALSE(copy.IsInitialized());

    Lut near = Identity(kSampleType32f, 3);
    // Real entries are equal if they differ by less than the float epsilon, 1.1920929e-7. Here
    // 1e-7 against 0 still passes, and a difference of exactly epsilon does not.
    near.BufferAs<float>()[0] = 1e-7f;
    EXPECT_EQ(near, Identity(kSampleType32f, 3));
    near.BufferAs<float>()[0] = 1.1920929e-7f;
    EXPECT_NE(near, Identity(kSampleType32f, 3));
}

TEST(Lut, WritesALineForEachEntry)
{
    const VykTest::TemporaryFolder folder;
    // Writes the same table to a file and to a stream and demands equal text, so the expectations
    // below hold for both. The file is reused and must be overwritten each time.
    const auto text = [&](const Lut& lut) {
        EXPECT_TRUE(ExportLutToFile(lut, folder.File("lut.txt")));
        std::ostringstream stream;
        stream << lut;
        EXPECT_EQ(VykTest::ReadFile(folder.File("lut.txt")), stream.str());
        return stream.str();
    };
    EXPECT_THAT(text(Identity(kSampleType8u, 256)), testing::StartsWith("0\n1\n2\n"));
    EXPECT_THAT(text(VykTest::MakeLut<std::int16_t>(kSampleType16s, 256, [](int i) { return -i; })),
                testing::EndsWith("\n-254\n-255\n"));
    Lut reals(kSampleType32f, 3, Lut::kLutInitZeros);
    reals.BufferAs<float>()[0] = 0.5f;
    reals.BufferAs<float>()[1] = 0.0000001f;
    reals.BufferAs<float>()[2] = 1234567.0f;
    // Six significant digits, the default of C++ streams, so 1234567 is written as 1.23457e+06.
    EXPECT_EQ(text(reals), "0.5\n1e-07\n1.23457e+06\n");
    {
        // A host locale with a decimal comma must not change the file, or other readers would
        // split the numbers wrongly.
        const VykTest::CommaLocale host;
        EXPECT_TRUE(ExportLutToFile(reals, folder.File("lut.txt")));
        EXPECT_EQ(VykTest::ReadFile(folder.File("lut.txt")), "0.5\n1e-07\n1.23457e+06\n");
    }

    const VykTest::LogCapture log;
    // The missing folder shows only in the result: the log below has no line for it. The empty
    // table is refused before a file is created.
    EXPECT_FALSE(ExportLutToFile(reals, folder.File("missing/lut.txt")));
    EXPECT_FALSE(ExportLutToFile(Lut(), folder.File("empty.txt")));
    EXPECT_FALSE(std::filesystem::exists(folder.File("empty.txt")));
    std::ostringstream stream;
    stream << Lut();
    EXPECT_THAT(log.Lines(), testing::ElementsAre("ERROR Vyk::ExportLutToFile: Wrong LUT type",
                                                  "WARNING Vyk::operator <<: Unsupported LUT type"));
}
