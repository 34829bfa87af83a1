/*
 * Tests the SQLite wrapper on databases in memory and on a missing file. Execute replaces the
 * previous result and returns false on failure, leaving head and rows empty and one line in the
 * log.
 */
#include "Core/Calibration/SQLite.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

namespace
{

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;
using testing::HasSubstr;

TEST(SQLiteTest, GivesEveryCellAsTextAndKeepsOnlyTheLastResult)
{
    const LogCapture log;
    SQLite database(":memory:", SQLite::OpenMode::ReadWriteCreate);
    // The values are bound, not pasted into the text, so the quote in "it's" needs no escaping.
    // NULL comes back as an empty string.
    const SqlStatement select{"SELECT ? AS a, ? AS b, ? AS c, NULL AS d", {-3, 18.0, "it's"}};
    ASSERT_TRUE(database.Execute(select));
    EXPECT_THAT(database.GetResultHead(), ElementsAre("a", "b", "c", "d"));
    EXPECT_THAT(database.GetResults(), ElementsAre(ElementsAre("-3", "18.0", "it's", "")));

    EXPECT_TRUE(database.Execute({"SELECT 1 WHERE 0"}));
    EXPECT_TRUE(database.GetResultHead().empty() && database.GetResults().empty());

    // The second row fails, after the first one was read.
    database.Execute(select);
    // The smallest 64-bit integer has no positive counterpart, so abs overflows.
    EXPECT_FALSE(database.Execute({"SELECT 1 UNION ALL SELECT abs(-9223372036854775808)"}));
    EXPECT_TRUE(database.GetResultHead().empty() && database.GetResults().empty());
    EXPECT_THAT(log.Lines(), ElementsAre(HasSubstr("database: integer overflow")));
}

TEST(SQLiteTest, EndsEndlessWorkForGood)
{
    const LogCapture log;
    SQLite database(":memory:", SQLite::OpenMode::ReadWriteCreate);
    const SqlStatement one{"SELECT 1"};
    EXPECT_TRUE(database.Execute(one));
    // This recursion has no end; the wrapper has to interrupt it.
    EXPECT_FALSE(database.Execute(
        {"WITH RECURSIVE c(x) AS (SELECT 1 UNION ALL SELECT x + 1 FROM c) SELECT count(*) FROM c"}));
    // Even the statement that worked before is now refused, without a second log line.
    EXPECT_FALSE(database.Execute(one));
    EXPECT_THAT(log.Lines(), ElementsAre(HasSubstr("interrupted")));
}

TEST(SQLiteTest, ReadingNeverCreatesAFile)
{
    const TemporaryFolder folder;
    const LogCapture log;
    SQLite database(folder.File("missing"), SQLite::OpenMode::ReadOnly);
    EXPECT_FALSE(database.Execute({"SELECT 1"}));
    EXPECT_TRUE(std::filesystem::is_empty(folder.Path()));
    EXPECT_THAT(log.Lines(), ElementsAre(HasSubstr("Vyk::SQLite::SQLite - Can't open database at")));
}

}  // namespace
