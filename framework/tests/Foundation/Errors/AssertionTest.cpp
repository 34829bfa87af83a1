/*
 * Drives the check macros into failure and compares what reaches the caller: an exception, a log
 * line or an early return value. The assertion tests go through NeedPositive, first with the
 * handler in force and then with one that merely counts. The last test covers the macros that
 * throw a runtime error and the one that logs and returns.
 */
#include <Vyk/Foundation/Errors/Assertion.h>
#include <Vyk/Foundation/Errors/Exceptions.h>

#include "Foundation/Errors/Checks.h"
#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

void NeedPositive(int number) { VYK_ASSERT_PARAMETER(number > 0); }

// Returns normally from Handle, so the exception expected after a failed check cannot come from
// the handler itself.
class CountingHandler : public AssertionHandler
{
public:
    void Handle(const Assertion&) override { ++count; }
    int count = 0;
};

}  // namespace

TEST(Assertion, FailedParameterIsLoggedAndThrownWithItsPlace)
{
    const VykTest::LogCapture log;
    NeedPositive(1);
    EXPECT_TRUE(log.Lines().empty());
    try
    {
        NeedPositive(0);
        FAIL();
    }
    catch (const AssertException& exception)
    {
        EXPECT_EQ(exception.Name(), "InternalInconsistencyException");
        EXPECT_STREQ(exception.what(), "Invalid parameter not satisfying condition: 'number > 0'");
        EXPECT_EQ(exception.Function(), "`anonymous-namespace'::NeedPositive");
        // The recorded place has lost the .cpp extension, and the log line below is built from the
        // same fields.
        EXPECT_EQ(exception.File(), "framework/tests/Foundation/Errors/AssertionTest");
        EXPECT_EQ(log.Lines(),
                  std::vector<std::string>{"ERROR *** " + exception.Description() + " at " +
                                           exception.File() + ":" + std::to_string(exception.Line())});
    }
}

TEST(Assertion, FailedCheckNeverReturnsWhateverTheHandlerDoes)
{
    const VykTest::LogCapture log;
    AssertionHandler& basic = AssertionHandler::CurrentAssertionHandler();
    CountingHandler counting;
    AssertionHandler::SetCurrentAssertionHandler(counting);
    EXPECT_THROW(NeedPositive(0), InternalInconsistencyException);
    // Puts the earlier handler back before counting goes out of scope; EXPECT_THROW does not leave
    // the test on failure, so this line is still reached.
    AssertionHandler::SetCurrentAssertionHandler(basic);
    EXPECT_EQ(counting.count, 1);
    EXPECT_EQ(ParameterAssertion("F", "f.cpp", 81, "(a < b)").Description(),
              "Invalid parameter not satisfying (a < b)");
}

TEST(Checks, MessagesQuoteTheCondition)
{
    // Yields an empty string if nothing is thrown; exceptions not derived from std::runtime_error
    // pass through.
    const auto messageOf = [](auto check) {
        try
        {
            check();
        }
        catch (const std::runtime_error& error)
        {
            return std::string(error.what());
        }
        return std::string();
    };
    EXPECT_EQ(messageOf([] { VYK_PRECONDITION(1 + 1 == 3); }), "1 + 1 == 3 ; precondition failed.");
    // The comma outside parentheses splits this condition into two macro arguments, yet the
    // message must quote it whole.
    EXPECT_EQ(messageOf([] { VYK_CONDITION(std::is_same_v<int, char>); }),
              "std::is_same_v<int, char> ; condition failed.");

    const VykTest::LogCapture log;
    const auto require = [](bool held) {
        // Returns -1 from the lambda itself when held is false, so the line below runs for true
        // alone.
        VYK_REQUIRE(-1, held);
        return 1;
    };
    EXPECT_EQ(require(true), 1);
    EXPECT_EQ(require(false), -1);
    ASSERT_EQ(log.Lines().size(), 1u);
    EXPECT_TRUE(log.Contains("): 'held' precondition failed."));
}
