/*
 * Runs CAFList against small SQLite index files, which are written for the test and then changed
 * by SQL or cut short. Covers reading and formatting ids, looking up modules, searching by words
 * and refusing files that hold no usable index. The captured log is checked as well, since a
 * failed load must report exactly one line.
 */
#include <Vyk/Core/Calibration/CafList.h>

#include "Support/CalibrationIndex.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

namespace
{

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Texts = std::vector<std::string>;

TEST(CafIdTest, ReadsAsFarAsTheTextGoes)
{
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"C1234b_007", "C1234b_007", "C1234b"}, {"C1234", "C1234a_000", "C1234a"},
        {"C1234_007", "C1234__000", "C1234_"},  {"C1b_1234", "C1b_123", "C1b"},
        {"C01b_12x", "C1b_012", "C1b"},         {"C1b_abc", "C1b_000", "C1b"},
        {"c1234b", "C9z_009", "c1234b"},        {"", "C9z_009", ""}};
    for (const auto& [text, whole, normalized] : cases)
    {
        // The start values show what the parser wrote. Text that does not begin with C leaves all
        // three alone, hence C9z_009; otherwise a missing version becomes a and a missing revision
        // 0. In C1234_007 the underscore itself is taken as the version, so no revision follows,
        // and C1b_1234 stops after three digits.
        unsigned int number = 9, revision = 9;
        char version = 'z';
        EXPECT_EQ(CAFList::ParseCAFId(text, &number, &version, &revision), text[0] == 'C');
        EXPECT_EQ(CAFList::FormatCAFId(number, version, revision), whole);
        EXPECT_EQ(CAFList::NormalizeCAFId(text), normalized);
    }
}

class CafListTest : public testing::Test
{
protected:
    CafListTest()
    {
        WriteModuleIndex(path,
                         {{.id = "C2a_001", .body = "Canon5DMkII", .lensName = "EF 50mm f/1.8"},
                          {.id = "C10a_001", .body = "Custom1", .lensName = "Tom's 24-70mm"},
                          {.id = "C10a_002", .body = "NikonD70", .lensName = "Tom's 24-70mm"},
                          {.id = "C77a_001", .body = "Canon350D", .lensName = "EF 24mm"},
                          {.id = "C77b_003", .body = "Custom1", .lensName = "EF 24mm", .bridge = true}});
    }

    TemporaryFolder folder;
    // Built from folder, so it must be declared after it.
    std::string path = folder.File("index.db");
    LogCapture log;
};

TEST_F(CafListTest, RefusesComputedColumns)
{
    CAFList list(path);
    ASSERT_TRUE(list.LoadDB(path));
    // The column is computed whenever a row is read; even this small one must make loading fail.
    ChangeDatabase(path, {"ALTER TABLE Body ADD COLUMN size AS (hex(zeroblob(id)))"});
    EXPECT_FALSE(list.LoadDB(path));
    EXPECT_EQ(CAFList(path).GetVersion(), "");
}

TEST_F(CafListTest, DescribesModules)
{
    const CAFList list(path);
    Dictionary expected{{"maker", "Nikon"},  {"model", "D70"}, {"lens", "Tom's 24-70mm"}, {"cid", "C10a_002"},
                        {"bid", "NikonD70"}, {"bridge", "0"},  {"lensthumbnailid", "7"}};
    // The revision asked for is not decisive: 009 is not in the index, and the latest one, 002,
    // answers.
    EXPECT_EQ(list.GetModuleInfo("C10a_009"), expected);
    EXPECT_EQ(list.GetRevisions("C10").size(), 2u);
    EXPECT_TRUE(list.GetModuleInfo("C77b").Empty());
    EXPECT_EQ(list.GetRevisions("C77b").at(0)["cid"], Value("C77b_003"));
    EXPECT_EQ(list.GetModulesInfos().size(), 5u);

    // An index without the thumbnail column stays usable; only that key is missing from the
    // answer.
    ChangeDatabase(path, {"ALTER TABLE Module DROP COLUMN lens_id_thumbnail"});
    expected.RemoveValueForKey("lensthumbnailid");
    EXPECT_EQ(CAFList(path).GetModuleInfo("C10a"), expected);
    EXPECT_THAT(log.Lines(), IsEmpty());

    EXPECT_TRUE(list.GetModuleInfo("C1a").Empty());
    EXPECT_TRUE(list.GetModuleInfo("%").Empty());
    EXPECT_THAT(log.Lines(), ElementsAre(HasSubstr("GetModuleInfo: database error."),
                                         HasSubstr("GetModuleInfo: Failed to parse CafId %.")));
}

TEST_F(CafListTest, TellsModulesAndVersions)
{
    const CAFList list(path);
    // Shows that the list is replaced rather than extended.
    Texts ids{"old"};
    EXPECT_TRUE(list.GetAvailableModules(ids));
    EXPECT_THAT(ids, ElementsAre("C10a", "C10a", "C2a", "C77a", "C77b"));

    std::string value;
    EXPECT_TRUE(list.GetMetadata("version", value));
    EXPECT_FALSE(list.GetMetadata("Author", value));
    // Still the version, because the failed lookup left value alone.
    EXPECT_EQ(value, "42");

    // C2a_005 is newer than the 001 in the index, C2b is not in it, C10a reads as revision 0 and
    // is older than 002, and x is no id.
    for (const auto& [id, outOfDate] :
         {std::pair{"C2a_005", false}, {"C2b", true}, {"C10a", true}, {"x", false}})
        EXPECT_EQ(list.IsProfileOutOfDate(id), outOfDate) << id;
}

TEST_F(CafListTest, SearchesByEveryWord)
{
    const CAFList list(path);
    EXPECT_THAT(list.GetMatchingBodyIdentifiers(" canon  5d ", {}), ElementsAre("Canon5DMkII"));
    EXPECT_THAT(list.GetMatchingBodyIdentifiers("c_non", {}), ElementsAre("Canon350D", "Canon5DMkII"));
    EXPECT_THAT(list.GetMatchingBodyIdentifiers("c", Texts{"c77"}), ElementsAre("Canon350D", "Custom1"));
    EXPECT_THAT(list.GetMatchingBodyIdentifiers("   ", {}), IsEmpty());
    // An empty list allows no module, whereas {} sets no limit.
    EXPECT_THAT(list.GetMatchingBodyIdentifiers("canon", Texts{}), IsEmpty());

    EXPECT_THAT(list.GetMatchingCAFIDs("24", {}), ElementsAre("C10", "C77"));
    EXPECT_THAT(list.GetMatchingCAFIDs("tom's 70", {}), ElementsAre("C10"));
    EXPECT_THAT(list.GetMatchingCAFIDs("'OR'1'='1", {}), IsEmpty());

    // The % works as a wildcard, so C%b reaches C77b, while C10a_003 misses because the index ends
    // at 002. Three thousand more ids make sure that a long list works, too.
    Texts many{"C2a_001", "C10a_003", "C%b"};
    for (int number = 1000; number < 4000; ++number)
        many.push_back(CAFList::FormatCAFId(number, 'a'));
    EXPECT_THAT(list.GetMatchingCAFIDs("mm", many), ElementsAre("C2", "C77"));
    EXPECT_THAT(log.Lines(), IsEmpty());
}

TEST_F(CafListTest, RefusesWhatIsNoIndex)
{
    WriteFile(folder.File("empty"), "");
    WriteFile(folder.File("text"), std::string(5000, 'x'));
    WriteFile(folder.File("cut"), ReadFile(path).substr(0, 5000));
    // This view yields rows without end, so loading has to give up by itself.
    ChangeDatabase(
        folder.File("endless"),
        {"CREATE VIEW Module AS WITH RECURSIVE n(cid) AS (SELECT 1 UNION ALL SELECT cid + 1 FROM n) "
         "SELECT cid FROM n"});
    // The file stays small, but reading cid would build 800 million characters, two for each zero
    // byte.
    ChangeDatabase(folder.File("huge"), {"CREATE TABLE Module (a)", "INSERT INTO Module VALUES (1)",
                                         "ALTER TABLE Module ADD COLUMN cid AS (hex(zeroblob(400000000)))"});
    CAFList list("");
    for (const char* name : {"missing", "empty", "text", "cut", "endless", "huge"})
    {
        SCOPED_TRACE(name);
        // A good index comes first in each round to prove that the failed load also drops what was
        // loaded before.
        ASSERT_TRUE(list.LoadDB(path));
        ASSERT_EQ(list.GetVersion(), "42");
        log.Clear();
        EXPECT_FALSE(list.LoadDB(folder.File(name)));
        EXPECT_EQ(log.Lines().size(), 1u);
        Texts ids;
        EXPECT_FALSE(list.GetAvailableModules(ids));
        EXPECT_EQ(list.GetVersion(), "");
    }
}

}  // namespace
