/*
 * Checks that Raise formats its text in printf style and throws something outside the assertion
 * family, and that a copied assertion exception keeps its name, text and place.
 */
#include <Vyk/Foundation/Errors/Exceptions.h>

#include <gtest/gtest.h>

using namespace Vyk;

TEST(Exceptions, RaiseFormatsTheDescription)
{
    try
    {
        // %s takes "Make" and %% becomes one percent sign, giving "Make at 100%".
        RuntimeFailureException::Raise("cannot remove EXIF property %s at 100%%", "Make");
        FAIL();
    }
    catch (const AssertException&)
    {
        FAIL();
    }
    catch (const Exception& exception)
    {
        EXPECT_EQ(exception.Name(), "RuntimeFailureException");
        EXPECT_STREQ(exception.what(), "cannot remove EXIF property Make at 100%");
    }
}

TEST(Exceptions, AssertionFamilyKeepsItsPlaceInCopies)
{
    const InvalidParameterException original("text", "function", "file", 7);
    const InvalidParameterException copy(original);
    EXPECT_EQ(copy.Name(), "InvalidParameterException");
    EXPECT_EQ(copy.Description() + copy.Function() + copy.File(), "textfunctionfile");
    EXPECT_EQ(copy.Line(), 7u);
}
