/*
 * Checks what exceptions say for codes with and without a name, and what copying and moving do to
 * the names.
 */
#include <Vyk/Correction/VykException.h>

#include <stdexcept>

#include <gtest/gtest.h>

TEST(VykException, UnknownCodesReadNothingBeyondTheNames)
{
    // 9 is the last code with a name here; 10 must give an empty text.
    EXPECT_EQ(StreamException(StreamException::Error(9)).GetDescription(), "CANNOT_CREATE_DYNOBJECT");
    EXPECT_EQ(StreamException(StreamException::Error(10)).GetDescription(), "");
    EXPECT_EQ(FunctionEvaluationException(FunctionEvaluationException::Status(2)).GetDescription(),
              "FunctionEvaluationException: Property value doesn't match");
    EXPECT_EQ(FunctionEvaluationException(FunctionEvaluationException::Status(-1)).GetDescription(),
              "FunctionEvaluationException");
    EXPECT_THROW(FunctionException(FunctionException::Status(12)).GetDescription(), std::out_of_range);
}

TEST(VykException, AMoveTakesTheNamesAlong)
{
    FunctionException source(FunctionException::Status(7));
    // Moves the object onto itself by way of a second name; its description has to survive that.
    FunctionException& alias = source;
    source = std::move(alias);
    const FunctionException target(std::move(source));
    EXPECT_EQ(FunctionException(target).GetDescription(), "NEED_FUNCTION_EVALUATOR");
    EXPECT_EQ(source.GetError(), 7);
    // The code stays behind in the source but its names do not, so even a valid code finds none.
    EXPECT_THROW(source.GetDescription(), std::out_of_range);
}
