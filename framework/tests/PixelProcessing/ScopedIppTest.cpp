/*
 * Creates two Vyk::ScopedIpp objects, one after the other's end, and expects the IPP version
 * logged just once.
 */
#include <Vyk/PixelProcessing/ScopedIpp.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

TEST(ScopedIpp, InitialisesOnceInAProcess)
{
    const VykTest::LogCapture log;
    {
        const Vyk::ScopedIpp first;
    }
    const Vyk::ScopedIpp second;
    EXPECT_EQ(log.Lines(), std::vector<std::string>{"INFO Using IPP version " + Vyk::GetIPPVersion()});
}
