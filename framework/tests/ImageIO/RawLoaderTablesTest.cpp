/*
 * Checks table lookups for a known and an unknown tag, for two cameras, and on both sides of the
 * step from 6399 to 6400.
 */
#include "ImageIO/RawLoaderTables.h"

#include <gtest/gtest.h>

TEST(RawLoaderTables, AnswerWhatTheFilesLeaveOut)
{
    EXPECT_EQ(Vyk::FindCrwMakerNoteTag(0x1031), VYKPropertyID("M:224"));
    EXPECT_EQ(Vyk::FindCrwMakerNoteTag(0x0805), std::nullopt);
    EXPECT_EQ(Vyk::GetCr2RawOffset(Canon650D), (Vyk::Point2D_T<int>{80, 51}));
    EXPECT_EQ(Vyk::GetCr2RawOffset(Canon5D), Vyk::Point2D_T<int>());
    EXPECT_EQ(Vyk::Get3frLinearization(6399)[0].gain, 1.0295F);
    EXPECT_EQ(Vyk::Get3frLinearization(6400)[0].gain, 0.9882F);
}
