/*
 * Nests progress blocks under one operation and checks what passes between them: weighted progress
 * and cancellation go up to the parent, and a status gathers the context of the blocks from the
 * outermost in. The two enums differ in having a stream operator, which decides whether a code
 * appears as a number or as a name. Log lines are captured to compare level and text.
 */
#include <Vyk/Foundation/Threads/ProgressBlock.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

enum class PlainCode
{
    None,
    Broken = 7,
};

enum class NamedCode
{
    None,
    Broken,
};

std::ostream& operator<<(std::ostream& stream, NamedCode code)
{
    return stream << (code == NamedCode::None ? "None" : "Broken");
}

}  // namespace

TEST(ProgressBlock, WeighsWhatItPassesUpAndSharesCancellation)
{
    Progress operation;
    ProgressBlock outer(&operation, "outer", 0.25);
    {
        ProgressBlock inner(&outer, "inner", 0.5);
        inner.AddCurrentProgress(0.5);
        EXPECT_EQ(inner.ProgressValue(), 0.5);
        inner.Cancel();
    }
    // What the inner block did not report is not made up for when it ends.
    EXPECT_EQ(outer.ProgressValue(), 0.25);
    // Each level applies its own weight: 0.5 * 0.5 gives 0.25 in the outer block, and 0.25 * 0.25
    // gives 0.0625 here.
    EXPECT_EQ(operation.ProgressValue(), 0.0625);
    EXPECT_TRUE(outer.TestCancel());

    ProgressBlock alone(nullptr, "alone", 1.0);
    alone.Cancel();
    alone.Complete();
    EXPECT_FALSE(alone.TestCancel());
}

TEST(ProgressBlock, StatusSaysWhatFailedAndWhere)
{
    Progress operation;
    ProgressBlock outer(&operation, "Load", 1.0);
    const std::string path = "a.jpg";
    const char* const missing = nullptr;
    const bool full = true;
    const PlainCode code = PlainCode::Broken;
    // The names are split at commas and stripped of blanks and tabs, then paired in order with the
    // values; the null pointer prints as (null).
    const DebugVarBlock_T variables(outer, " path,\tfull , code, missing", path, full, code, missing);
    ProgressBlock inner(&outer, "Decode", 1.0);
    inner.SetCurrentStep("rows");

    const auto status = inner.NewStatus(PlainCode::Broken, "row ", 3, std::string(" of ") + "5%s");
    EXPECT_EQ(status.message, "row 3 of 5%s");
    EXPECT_EQ(status.context,
              "In Block Load [ path=a.jpg full=true code=7 missing=(null) ]\nIn Block Decode, step=rows\n");
    EXPECT_EQ(status.fullMessage, status.context + status.message);
    EXPECT_EQ(status.code, PlainCode::Broken);

    const VykTest::LogCapture log;
    outer.NewStatusAndLog(PlainCode::Broken, "100%s");
    // Once cancelled, a failure is logged as DEBUG instead of ERROR.
    operation.Cancel();
    inner.NewStatusAndLog(NamedCode::Broken, "stopped");
    EXPECT_TRUE(log.Lines().at(0).starts_with("ERROR 7: In Block Load"));
    EXPECT_TRUE(log.Lines().at(0).ends_with("]\n100%s"));
    EXPECT_TRUE(log.Lines().at(1).starts_with("DEBUG Broken: In Block Load"));
}

TEST(StatusTemplate, MovesItsTextsButNotIntoItself)
{
    StatusTemplate<PlainCode> status = ProgressBlock(nullptr, "b", 1.0).NewStatus(PlainCode::Broken, "short");
    StatusTemplate<PlainCode>& same = status;
    // Moving through the reference is a self-assignment, which must leave the text.
    status = std::move(same);
    EXPECT_EQ(status.message, "short");

    StatusTemplate<PlainCode> taken;
    taken = std::move(status);
    EXPECT_EQ(taken.fullMessage, "In Block b\nshort");
    EXPECT_TRUE(status.fullMessage.empty());
}
