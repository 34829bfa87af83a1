/*
 * Checks that polynomials survive a round trip through a text file and through a binary one, and
 * that damaged or unusable files are refused. The fixture gives each test its own folder, one path
 * that is written again and again, and a slot that owns the loaded result. For the binary form the
 * tests cut the file or alter the two counts at its start.
 */
#include <Vyk/Color/Math/Polynomial.h>
#include <Vyk/Color/Math/PolynomialFiles.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <cstring>

#include <gtest/gtest.h>

using VykTest::ReadFile;
using VykTest::WriteFile;

namespace
{

// The negative exponent needs a sign in the file, and 0.1 has no exact binary form, so a save with
// too few digits would not compare equal after loading.
const CPolynome_nd kSample({{2, 0}, {-3, 1}}, {0.1, -2});

class PolynomialFiles : public testing::Test
{
protected:
    /// Adds to the count of terms (0) or variables (1).
    void ChangeCount(int which, int change) const
    {
        // The counts are the first two 4-byte values and can be read as they stand, even in a file
        // written with cryptage.
        std::string bytes = ReadFile(path_);
        std::uint32_t count;
        std::memcpy(&count, &bytes[4 * which], 4);
        // Adding to an unsigned count wraps for negative changes: 2 - 3 gives the bits of -1,
        // which is how a negative count gets into the file.
        count += change;
        std::memcpy(&bytes[4 * which], &count, 4);
        WriteFile(path_, bytes);
    }

    // Must stay above the path, which is built from it: members are initialised in the order of
    // declaration.
    const VykTest::TemporaryFolder folder_;
    const std::string path_ = folder_.File("polynomial");
    std::unique_ptr<CPolynome_nd> loaded_;
};

}  // namespace

TEST_F(PolynomialFiles, AreReadableTexts)
{
    ASSERT_TRUE(CPolynome_nd_Save(&kSample, path_));
    // The 17 significant digits are enough to restore a double exactly. The text after // is for
    // readers, and loading has to skip it.
    EXPECT_EQ(ReadFile(path_),
              "2\t// Nombre de termes dans les polynomes \n"
              "2\t// Nombre de variables : a b \n"
              "2\t0\t1.0000000000000001e-01\t// terme   0 : 0.1 . a^2 . b^0\n"
              "-3\t1\t-2.0000000000000000e+00\t// terme   1 : -2 . a^-3 . b^1\n");
    ASSERT_TRUE(CPolynome_nd_Load(loaded_, path_, false));
    EXPECT_TRUE(*loaded_ == kSample);
    ASSERT_TRUE(CPolynome_nd_Load(loaded_, path_, true));
    // With true the coefficients pass through float, so 0.1 comes back as 0.1f and not as the
    // double that was saved.
    EXPECT_EQ(loaded_->GetCoefficientsPolynome()[0], 0.1f);

    // With 400 exponents in each term the lines become long, which a line buffer of fixed size
    // might cut.
    const CPolynome_nd manyVariables({std::vector<short>(400, 1), std::vector<short>(400, 2)}, {1, 2});
    ASSERT_TRUE(CPolynome_nd_Save(&manyVariables, path_));
    ASSERT_TRUE(CPolynome_nd_Load(loaded_, path_, false));
    EXPECT_TRUE(*loaded_ == manyVariables);
}

TEST_F(PolynomialFiles, MayBeWrittenByHand)
{
    // The valid texts both mean 3.5 a b^2, whatever their comments, blank lines, line ends or
    // commas. The others lack a number or a term, have a count of 0, hold an exponent beyond the
    // 32767 of a short, or claim far more terms than follow.
    const struct
    {
        const char* text;
        bool valid;
    } files[]{
        {"My polynomial\r\n\r\n1 # terms\r\n; two variables:\r\n  2\r\n1\t 2  +3.5 # 3.5 a b^2\r\n", true},
        {"1\n2\n1, 2, 3.5\n", true},
        {"1\n2\n1 2\n", false},
        {"1\n2\n1 3.5\n", false},
        {"2\n2\n1 2 3.5\n", false},
        {"0\n2\n", false},
        {"1\n0\n3.5\n", false},
        {"1\n2\n1 40000 3.5\n", false},
        {"2000000000\n2000000000\n1 2 3.5\n", false},
        {"", false},
    };
    for (const auto& [text, valid] : files)
    {
        SCOPED_TRACE(text);
        WriteFile(path_, text);
        // The slot starts filled, so a failed load is seen to empty it.
        loaded_ = std::make_unique<CPolynome_nd>();
        EXPECT_EQ(CPolynome_nd_Load(loaded_, path_, false), valid);
        ASSERT_EQ(loaded_ != nullptr, valid);
        EXPECT_TRUE(!valid || *loaded_ == CPolynome_nd({{1, 2}}, {3.5}));
    }
    EXPECT_FALSE(CPolynome_nd_Load(loaded_, folder_.File("missing"), false));
}

TEST_F(PolynomialFiles, MayBeBinary)
{
    ASSERT_TRUE(CPolynome_nd_SaveWithCryptage(&kSample, path_, 5));
    const std::string bytes = ReadFile(path_);
    // 8 bytes of counts and, for each of the 2 terms, 4 bytes per exponent and 12 more, 48 in all.
    EXPECT_EQ(bytes.size(), 8u + 2 * (4 * 2 + 12));
    ASSERT_TRUE(CPolynome_nd_SaveWithCryptage(&kSample, path_, 6));
    // The number passed in changes the bytes, and the same number gives the same bytes again.
    // Loading is not told the number.
    EXPECT_NE(ReadFile(path_), bytes);
    ASSERT_TRUE(CPolynome_nd_SaveWithCryptage(&kSample, path_, 5));
    EXPECT_EQ(ReadFile(path_), bytes);

    CPolynome_nd* loaded = nullptr;
    ASSERT_TRUE(CPolynome_nd_LoadWithCryptage(&loaded, path_, false));
    // The loader hands over a raw pointer, which the caller must delete. The fixture takes it
    // over.
    loaded_.reset(loaded);
    EXPECT_TRUE(*loaded_ == kSample);

    // The count of terms becomes 0. That is accepted here, though the text form refuses it, and
    // the bytes left over do no harm.
    ChangeCount(0, -2);
    ASSERT_TRUE(CPolynome_nd_LoadWithCryptage(&loaded, path_, false));
    loaded_.reset(loaded);
    EXPECT_EQ(loaded_->GetNbTermesPolynome(), 0);
}

TEST_F(PolynomialFiles, AreRefusedWhenDamaged)
{
    ASSERT_TRUE(CPolynome_nd_SaveWithCryptage(&kSample, path_, 5));
    const std::string bytes = ReadFile(path_);
    CPolynome_nd* loaded = nullptr;
    // Every length short of the full file must fail, including cuts inside the counts.
    for (std::size_t size = 0; size < bytes.size(); ++size)
    {
        WriteFile(path_, bytes.substr(0, size));
        EXPECT_FALSE(CPolynome_nd_LoadWithCryptage(&loaded, path_, false)) << size;
    }
    // The counts become 3, 2000000002 and -1 terms, then 3, 2000000002 and 0 variables. With 3
    // variables the file would need 8 + 2 * 24 = 56 bytes but has 48.
    const std::pair<int, int> changes[]{{0, 1}, {0, 2000000000}, {0, -3}, {1, 1}, {1, 2000000000}, {1, -2}};
    for (const auto& [which, change] : changes)
    {
        WriteFile(path_, bytes);
        ChangeCount(which, change);
        EXPECT_FALSE(CPolynome_nd_LoadWithCryptage(&loaded, path_, false)) << which << ' ' << change;
    }
    EXPECT_EQ(loaded, nullptr);
}

TEST_F(PolynomialFiles, AreNotWrittenForWhatCannotBeReadBack)
{
    // A constant has 0 variables, a count that loading refuses, so saving must refuse it as well.
    const CPolynome_nd constant(2);
    for (const CPolynome_nd* polynomial : {&constant, static_cast<const CPolynome_nd*>(nullptr)})
    {
        EXPECT_FALSE(CPolynome_nd_Save(polynomial, path_));
        EXPECT_FALSE(CPolynome_nd_SaveWithCryptage(polynomial, path_, 0));
    }
    // The refusal has to come before the file is opened, or an empty one would be left behind.
    EXPECT_FALSE(std::filesystem::exists(path_));
    const VykTest::LogCapture log;
    EXPECT_FALSE(CPolynome_nd_Save(&kSample, folder_.File("missing/polynomial")));
}
