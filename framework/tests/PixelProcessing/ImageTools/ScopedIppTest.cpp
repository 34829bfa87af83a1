/*
 * Checks that a second ScopedIpp in a process logs nothing, even after the first is gone, and that
 * status codes map to texts.
 */
#include <Vyk/PixelProcessing/ImageTools/ScopedIpp.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

TEST(ScopedIpp, InitialisesOnceInAProcess)
{
    {
        const Vyk::ScopedIpp first;
    }
    const VykTest::LogCapture log;
    const Vyk::ScopedIpp second;
    EXPECT_TRUE(log.Lines().empty());
    EXPECT_FALSE(Vyk::GetIPPVersion().empty());
}

TEST(ScopedIpp, KnowsTheTextsOfErrors)
{
    EXPECT_STREQ(Vyk::GetIppStatusErrorMessage(-23), "Invalid interpolation mode.");
    int known = 0;
    // Counts codes with their own text, so adding or removing one changes the 85.
    for (int status = -10'000; status < 100; ++status)
        known += std::string(Vyk::GetIppStatusErrorMessage(status)) != "Unknow error";
    EXPECT_EQ(known, 85);
    EXPECT_STREQ(Vyk::GetIppStatusErrorMessage(-48), "Unknow error");
}
