/*
 * Runs small Lua programs and checks what becomes of their global x, both when it turns into a
 * value and when the script is refused. Good and unusable texts go through ReadLuaGlobal, which
 * answers with an empty value when there is none. To see the reason for a refusal, the tests drive
 * LuaScript directly through Refusal, which loads a text under a reduced allowance and turns the
 * outcome into a string. The same hostile texts run under the image file and the host allowance,
 * since both must hold.
 */
#include <Vyk/Foundation/Lua/LuaError.h>
#include <Vyk/Foundation/Lua/LuaSerializer.h>
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Foundation/Lua/LuaScript.h"
#include "Foundation/Lua/LuaText.h"
#include "Support/LogCapture.h"

#include <gmock/gmock.h>

using Vyk::Dictionary;
using Vyk::ReadLuaGlobal;
using Vyk::Value;
using Vyk::ValueArray;

TEST(LuaText, GivesTheValueOfAGlobal)
{
    const VykTest::LogCapture log;
    // A backslash comes out as a slash and starts no escape, so the Lua text 'C:\data\n' ends in
    // "/n" and holds no line break. A table becomes either an array or a dictionary: one that
    // mixes both, or holds a function, gives no value at all.
    const std::pair<const char*, Value> cases[] = {
        {"x = 3", 3.0},
        {"x = true", true},
        {"x = 'C:\\data\\n'", "C:/data/n"},
        {"x = 'vyk.preset.v6.value.nil'", Vyk::ByteArray()},
        {"x = {}", ValueArray()},
        {"x = { 'a', 'b' }", ValueArray().Append("a").Append("b")},
        {"x = { a = 1, b = { true } }", Dictionary{{"a", 1.0}, {"b", ValueArray().Append(true)}}},
        {"local n = 0 for i = 1, 10 do n = n + i end x = n", 55.0},
        {"x = { [true] = 5, [{}] = 6, ['vyk.preset.v6.value.nil'] = 7 }", ValueArray().Append(5.0)},
        {"", {}},
        {"y = 1", {}},
        {"x = { 1, a = 2 }", {}},
        {"x = { f = function() end }", {}},
        {"x = ", {}},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(ReadLuaGlobal(text, "x"), expected) << text;
}

namespace
{

/// Why the text gives nothing, with a short time so that the test is quick.
std::string Refusal(Vyk::LuaAllowance allowance, const std::string& text)
{
    // A quarter of the allowance must still be enough for the cases that are to fail for another
    // reason, or they would report time or memory instead.
    allowance.processorTime /= 4;
    allowance.memory /= 4;
    try
    {
        Vyk::LuaScript script(allowance);
        script.Load(text);
        // The empty string stands for success. No expected reason is found in it, so a script that
        // wrongly yields a value fails its test.
        return script.GetGlobal("x").IsValid() ? "" : "no value";
    }
    catch (const Vyk::LuaError& error)
    {
        return error.what();
    }
}

std::string Repeated(const std::string& text, int count)
{
    std::string result;
    while (count-- > 0)
        result += text;
    return result;
}

}  // namespace

TEST(LuaText, CanOnlyCompute)
{
    const VykTest::LogCapture log;
    // Where the two allowances fail with different messages, the expected text is the part they
    // share. The later cases ending in "no value" run to their end but leave a result too costly
    // to copy out: x = { x, x } repeated 30 times is small in Lua, yet has 2^30 leaves when
    // written out as a tree. The table emptied with nil still has its slots to walk, and x refers
    // to it 100,000 times.
    const std::pair<std::string, const char*> cases[] = {
        {"x = os.time()", "nil value"},
        {"x = io.open('/dev/null') ~= nil", "nil value"},
        {"x = require('math').pi", "nil value"},
        {"x = 1 dofile('/dev/null')", "nil value"},
        {"x = 1 loadfile('/dev/null')", "nil value"},
        {"x = load('return 1')()", "nil value"},
        {"x = package.loadlib('liblua5.3.so.0', 'luaopen_os')().time()", "nil value"},
        {"x = 1 while true do pcall(function() while true do end end) end", "nil value"},
        {"x = 1 setmetatable({}, { __gc = function() while true do end end })", "nil value"},
        {"x = 1 debug.sethook()", "nil value"},
        {"x = 1 coroutine.wrap(function() end)()", "nil value"},
        {"x = ('x'):find('x')", "attempt to"},
        {"x = string.rep('', 1 << 60)", "nil value"},
        {"x = table.move({}, 1, 1 << 60, 1)", "nil value"},
        {"x = {} table.insert(x, 1, 1)", "Lua Error"},
        {"x = 1 math.randomseed(1)", "nil value"},
        {"x = string.pack('c2000000000', '')", "Lua Error"},
        {"x = 1 error({})", "Lua Error"},
        {"\x1BLua", "binary chunk"},
        {"x = 1 while true do end", "takes too long"},
        {"x = 'x' for i = 1, 22 do x = x .. x end while true do local t = x .. 'y' end", "takes too long"},
        {Repeated("x = 1" + Repeated(" or a", 40'000) + " ", 40), "takes too long"},
        {"x = 'x' while true do x = x .. x end", "not enough memory"},
        {"x = {} x.x = x", "no value"},
        {"x = { a = 1 } for i = 1, 16 do x = { a = x, b = x } end", "no value"},
        {"x = { 1 } for i = 1, 30 do x = { x, x } end", "no value"},
        {"local s = 'x' for i = 1, 21 do s = s .. s end local t = { [s] = 1 } x = {} for i = 1, 20 do x[i] = "
         "t end",
         "no value"},
        {"local t = {} for i = 1, 2e5 do t[i] = 1 end for i = 1, 2e5 do t[i] = nil end "
         "x = {} for i = 1, 1e5 do x[i] = t end",
         "no value"},
    };
    for (const auto& allowance : {Vyk::LuaAllowance::ForImageFile(), Vyk::LuaAllowance::ForHostText(0)})
        for (const auto& [text, reason] : cases)
        {
            const std::string refusal = Refusal(allowance, text);
            EXPECT_NE(refusal.find(reason), std::string::npos) << text.substr(0, 100) << ": " << refusal;
        }
}

TEST(LuaText, EndsSoonAfterItsTimeThoughEachStepIsCostly)
{
    // Doubling a blank 21 times gives 2,097,152 blanks before the digit. The string still counts
    // as a number, but each conversion has to pass all the blanks. With 100,000 such arguments the
    // work happens inside one library call, where no Lua instruction comes between to stop it.
    const std::string longString = "local s = ' ' for i = 1, 21 do s = s .. s end s = s .. '1' ";
    const std::string manyTimes = longString + "local t = {} for i = 1, 1e5 do t[i] = s end ";
    const std::string cases[] = {
        manyTimes + "x = string.char(table.unpack(t))",
        manyTimes + "x = utf8.char(table.unpack(t))",
        manyTimes + "x = math.max(table.unpack(t))",
    };
    for (const std::string& text : cases)
        EXPECT_NE(Refusal(Vyk::LuaAllowance::ForHostText(0), text).find("too long"), std::string::npos)
            << text;

    // These are fewer instructions than usually pass between two looks at the clock.
    Vyk::LuaAllowance allowance = Vyk::LuaAllowance::ForImageFile();
    allowance.processorTime = std::chrono::milliseconds(40);
    // Ten rounds of s .. s .. s .. s make the string 4^10 = 1,048,576 times longer. It is then
    // compared with itself, so no differing character ends a comparison early.
    const std::string comparisons =
        "local s = '\\0\\0\\0\\0' " + Repeated("s = s .. s .. s .. s ", 10) + Repeated("x = s < s ", 10);
    EXPECT_NE(Refusal(allowance, comparisons).find("too long"), std::string::npos);

    // Here the time is up when more memory is asked for.
    allowance.processorTime = {};
    // The name asked for is as long as the whole memory allowance, so both limits are hit. The
    // error must still name the time.
    allowance.memory = 1 << 20;
    EXPECT_THAT([&] { Vyk::LuaScript(allowance).GetGlobal(std::string(allowance.memory, 'x')); },
                testing::ThrowsMessage<Vyk::LuaError>(testing::HasSubstr("too long")));
}

TEST(LuaText, HasLibrariesOnlyWhenItIsTheHosts)
{
    // The floors of 1.5 and 2.5 are formatted as "1" and "2", joined by character 45, a hyphen,
    // and followed by the type name, which gives "1-2table".
    const char* const text =
        "local t = {} for _, n in ipairs({ 1.5, 2.5 }) do table.insert(t, ('%d'):format(math.floor(n))) end "
        "x = table.concat(t, utf8.char(45)) .. type(t)";
    EXPECT_EQ(Vyk::LuaSerializer::ReadValueFromString(text, "x", Vyk::LuaSyntaxMode::Escaped),
              Value("1-2table"));
    // The same text read without the host's libraries must give no value and leave a warning,
    // which quotes the start of the script as its source.
    const VykTest::LogCapture log;
    EXPECT_FALSE(ReadLuaGlobal(text, "x").IsValid());
    EXPECT_TRUE(log.Contains("WARNING Lua Error: [string \"local t = {}"));
}
