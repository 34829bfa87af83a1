/*
 * Checks how a cursor tracks, per reader, whether its value has changed, and how the manager
 * registers, touches and visits cursors by id. Readers are bits of a mask, and reading with the
 * flag set marks the value as seen for them.
 */
#include <Vyk/Correction/Agent/Cursors.h>

#include "Support/LogCapture.h"

#include <gmock/gmock.h>

namespace
{

TEST(Cursor, EachReaderSeesAChangeOnce)
{
    const float first[] = {1, 2, 3}, second[] = {1, 2, 4};
    Cursor cursor(CursorType{4}, first, 3);
    EXPECT_EQ(static_cast<const float*>(cursor.GetValue(4, true))[2], 3);
    EXPECT_FALSE(cursor.IsModified(4));
    // 5 combines readers 4 and 1. It counts as unmodified because 4 has seen the value, though 1
    // alone has not.
    EXPECT_FALSE(cursor.IsModified(5));
    EXPECT_TRUE(cursor.IsModified(1));

    EXPECT_TRUE(cursor.SetValue(first, false));
    EXPECT_FALSE(cursor.IsModified(4));
    // The flag reports a change even for an equal value.
    EXPECT_TRUE(cursor.SetValue(first, true));
    EXPECT_TRUE(cursor.IsModified(4));
    cursor.GetValue(4, true);
    EXPECT_TRUE(cursor.SetValue(second, false));
    EXPECT_EQ(static_cast<const float*>(cursor.GetValue(4, false))[2], 4);
    EXPECT_TRUE(cursor.IsModified(4));
}

TEST(CursorManager, KeepsTheFirstCursorOfAnIdAndVisitsInOrder)
{
    CursorManager cursors;
    std::vector<long long> visited;
    const auto visit = [](Cursor*, const long long& id, void* ids) {
        static_cast<std::vector<long long>*>(ids)->push_back(id);
        // Returning false at 5 stops the visit, so 7 is not reached.
        return id < 5;
    };
    EXPECT_FALSE(cursors.Enumerate(visit, &visited));

    Cursor* const cursor = cursors.Register(5, CursorType{6}, nullptr, 2);
    EXPECT_EQ(cursors.Register(5, CursorType{0}, nullptr, 1), cursor);
    EXPECT_EQ(cursor->GetDataSize(), 4u);
    EXPECT_EQ(*static_cast<std::uint32_t*>(cursors.GetCursorValue(5)), 0u);
    EXPECT_FALSE(cursor->IsModified(16));
    cursors.TouchCursor(5);
    EXPECT_TRUE(cursor->IsModified(16));

    EXPECT_EQ(cursors.Register(-1, CursorType{9}, nullptr, 1)->GetDataSize(), 0u);
    EXPECT_FALSE(cursors.SetCursorValue(-1, "x", true));
    cursors.Register(7, CursorType{0}, nullptr, 1);
    const VykTest::LogCapture log;
    // At 4 bytes each, the size is 0x100000004, which would wrap to 4 in 32 bits.
    EXPECT_EQ(cursors.Register(0, CursorType{4}, nullptr, 0x40000001), nullptr);
    EXPECT_FALSE(cursors.Enumerate(visit, &visited));
    EXPECT_THAT(visited, testing::ElementsAre(-1, 5));
}

}  // namespace
