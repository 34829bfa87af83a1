/*
 * Checks ValueArray's copy-on-write storage, index limits and use of its own elements, then
 * ByteArray's copying and size check. Equal begin() or Bytes() pointers show shared storage, and a
 * changed pointer shows that a write has detached a copy.
 */
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

TEST(ValueArray, CopiesShareUntilOneIsChanged)
{
    const ValueArray array = ValueArray().Append(1).Append("two");
    ValueArray copy = array;
    EXPECT_EQ(copy.begin(), array.begin());

    copy.SetValueAtIndex(0, 3);
    const Value* detached = copy.begin();
    EXPECT_NE(detached, array.begin());
    copy.SetValueAtIndex(1, 4);
    // The second write finds the copy already detached and keeps its storage.
    EXPECT_EQ(copy.begin(), detached);
    EXPECT_EQ(array, ValueArray().Append(1).Append("two"));
    EXPECT_EQ(copy, ValueArray().Append(3).Append(4));

    copy = array;
    copy.RemoveAllValues();
    // Removing from an empty array does nothing.
    copy.RemoveLastValue();
    EXPECT_TRUE(copy.Empty());
    EXPECT_EQ(array.Count(), 2);
}

TEST(ValueArray, RefusesIndicesOutOfRange)
{
    ValueArray array = ValueArray().Append(1);
    // An index equal to the count is refused too; setting does not append.
    EXPECT_FALSE(array.SetValueAtIndex(1, 2));
    EXPECT_FALSE(array.SetValueAtIndex(-1, 2));
    EXPECT_EQ(&array[1], &Value::InvalidValue());
    EXPECT_EQ(&array[-1], &Value::InvalidValue());
}

TEST(ValueArray, TakesItsOwnElements)
{
    ValueArray array = ValueArray().Append("a").Append("b");
    array.Concatenate(array);
    // The argument refers into the array that is about to grow, so the element must survive a move
    // of the storage. Concatenate faces the same with itself as source.
    array.Append(array[1]);
    EXPECT_EQ(array.StringRepr(), "{\n  \"a\",\n  \"b\",\n  \"a\",\n  \"b\",\n  \"b\",\n}");
}

TEST(ValueArray, TellsArraysOfOneKind)
{
    EXPECT_TRUE(IsNonEmptyArrayOf(ValueArray().Append(1).Append(2), ValueType::Integer));
    // Signed and unsigned integers are different kinds, so 2u spoils the array.
    EXPECT_FALSE(IsNonEmptyArrayOf(ValueArray().Append(1).Append(2u), ValueType::Integer));
    EXPECT_FALSE(IsNonEmptyArrayOf(ValueArray(), ValueType::Integer));
    EXPECT_FALSE(IsNonEmptyArrayOf(1, ValueType::Integer));
}

TEST(ByteArray, KeepsACopyOfTheBytes)
{
    unsigned char bytes[] = {1, 255};
    const ByteArray array(bytes, 2);
    bytes[0] = 9;
    EXPECT_EQ(array.StringRepr(), "{ 1, 255, }");
    EXPECT_EQ(ByteArray(array).Bytes(), array.Bytes());
    EXPECT_NE(array, ByteArray(bytes, 2));

    const VykTest::LogCapture log;
    // A negative size is logged and gives an array with null bytes that equals an empty one,
    // instead of throwing.
    const ByteArray refused(bytes, -5);
    EXPECT_EQ(refused.Bytes(), nullptr);
    EXPECT_EQ(refused, ByteArray(bytes, 0));
    EXPECT_EQ(log.Lines().at(0),
              "ERROR Invalid size '-5' given to ByteArray, whereas size must be positive and lower "
              "than 2147483647");
}
