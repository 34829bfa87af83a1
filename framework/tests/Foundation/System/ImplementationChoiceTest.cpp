/*
 * Checks which implementation is picked from the processor's abilities, an explicit argument or
 * the feature toggle, and how the options are printed.
 */
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/System/ImplementationChoice.h>
#include <Vyk/Foundation/System/SystemInfo.h>

#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;

TEST(ImplementationChoice, FollowsTheToggleAndTheProcessor)
{
    // Without any of these instruction sets there is nothing to prefer, so the throw is the whole
    // test.
    if (!HasAVX2() && !HasSSE4() && !HasNEON())
    {
        EXPECT_THROW(PreferredImplementation_throws(), std::runtime_error);
        return;
    }
    const ImplementationOption best = PreferredImplementation_throws();
    EXPECT_EQ(best == ImplementationOption::PixAVX2, HasAVX2());
    EXPECT_EQ(PreferredImplementation(true), best);
    EXPECT_EQ(PreferredImplementation(false), ImplementationOption::Legacy);

    // Called without an argument, the choice follows the toggle, which is left disabled at the
    // end.
    FeatureToggles::Enable(FeatureToggles::Key::PixelPrimitives);
    EXPECT_EQ(PreferredImplementation(), best);
    FeatureToggles::Disable(FeatureToggles::Key::PixelPrimitives);
    EXPECT_EQ(PreferredImplementation(), ImplementationOption::Legacy);
}

TEST(ImplementationChoice, HasNames)
{
    std::ostringstream text;
    // The value 9 has no name and adds nothing to the text.
    text << ImplementationOption::Copy << static_cast<ImplementationOption>(9);
    EXPECT_EQ(text.str(), "Copy");
}
