#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Foundation/Lua/LuaText.h"
#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using Vyk::Dictionary;
using Vyk::ReadLuaGlobal;
using Vyk::Value;
using Vyk::ValueArray;

TEST(LuaText, GivesTheValueOfAGlobal)
{
    const VykTest::LogCapture log;
    const std::pair<const char*, Value> cases[] = {
        {"x = 3", 3.0},
        {"x = true", true},
        {"x = 'C:\\data\\n'", "C:/data/n"},
        {"x = 'vyk.preset.v6.value.nil'", Vyk::ByteArray()},
        {"x = {}", ValueArray()},
        {"x = { 'a', 'b' }", ValueArray().Append("a").Append("b")},
        {"x = { a = 1, b = { true } }", Dictionary{{"a", 1.0}, {"b", ValueArray().Append(true)}}},
        {"local n = 0 for i = 1, 10 do n = n + i end x = n", 55.0},
        {"", {}},
        {"y = 1", {}},
        {"x = { 1, a = 2 }", {}},
        {"x = { f = function() end }", {}},
        {"x = ", {}},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(ReadLuaGlobal(text, "x"), expected) << text;
}

/// The texts come from image files.
TEST(LuaText, CanOnlyCompute)
{
    const VykTest::LogCapture log;
    const char* const texts[] = {
        "x = os.time()",
        "x = require('io')",
        "x = 1 while true do end",
        "x = 'x' while true do x = x .. x end",
        "x = {} x.x = x",
        "x = { 1 } for i = 1, 60 do x = { x, x } end",
        "x = ('x'):rep(10)",
        "\x1BLua",
        "x = 'x' for i = 1, 24 do x = x .. x end while true do local t = x .. 'y' end",
        "local s = 'x' for i = 1, 23 do s = s .. s end local t = { [s] = 1 } x = {} for i = 1, 20 do x[i] = "
        "t end",
    };
    for (const char* text : texts)
        EXPECT_FALSE(ReadLuaGlobal(text, "x").IsValid()) << text;
    EXPECT_TRUE(log.Contains("The text takes too long."));
    EXPECT_TRUE(log.Contains("not enough memory"));
}
