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
