/*
 * Writes values as Lua assignments, reads them back and compares both text and value. The two
 * syntax modes differ in how they treat backslashes and quotes, so most strings pass through both.
 * Further tests cover files: failed writes must keep the old content, failed reads must say why,
 * and included scripts must stay within one folder. Some of these change process limits or capture
 * standard output, and have to undo that before checking.
 */
#include <Vyk/Foundation/Lua/LuaSerializer.h>
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Foundation/Lua/LuaText.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <cfloat>
#include <climits>
#include <cmath>
#include <csignal>
#include <memory>

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>

using namespace Vyk;
using enum LuaSyntaxMode;
using VykTest::ReadFile;
using VykTest::WriteFile;

namespace
{

std::string Written(const std::string& name, const Value& value, LuaSyntaxMode mode = Unescaped)
{
    std::string text;
    LuaSerializer(mode).Write(name, value, text);
    return text;
}

// A failed read gives an invalid value, so a comparison fails instead of following a null pointer.
Value ReadBack(const Value& value, LuaSyntaxMode mode)
{
    const std::unique_ptr<const Value> read(LuaSerializer(mode).Read("x", Written("x", value, mode)));
    return read ? *read : Value();
}

TEST(LuaSerializer, WritesItsFormat)
{
    const Dictionary tree{{"b", ValueArray().Append(1).Append("x").Append(Dictionary{{"k", true}})},
                          {"a", Dictionary{{"c", 2.5}}}};
    // Infinity has no literal in Lua and is written as a division by zero. Keys are sorted, and a
    // reserved word such as "end" needs brackets. A type without a Lua form becomes a marker
    // string. Text with a line break goes into long brackets, with as many equal signs as keep the
    // text from closing them early.
    const std::pair<Value, const char*> cases[] = {
        {42, "42"},
        {false, "false"},
        {0.1, "0.10000000000000001"},
        {1e17, "1e+17"},
        {0.00001, "1.0000000000000001e-05"},
        {4294967295u, "4294967295"},
        {-0.0, "-0"},
        {-HUGE_VAL, "-1/0"},
        {"abc", "\"abc\""},
        {"C:\\data", "\"C:\\data\""},
        {Rational_T<int>(1, 3), "\"vyk.preset.v6.value.nil\""},
        {"two\nlines", "[[two\nlines]]"},
        {"\"]] ]=", "[==[\"]] ]=]==]"},
        {tree,
         "{\n\ta = {\n\t\tc = 2.5,\n\t},\n\tb = {\n\t\t1,\n\t\t\"x\",\n\t\t{\n\t\tk = "
         "true,\n\t\t},\n\t},\n}"},
        {Dictionary{{"b", 1}, {"end", 2}, {"B", 3}}, "{\n\tB = 3,\n\tb = 1,\n\t[ \"end\" ] = 2,\n}"},
        {Dictionary(), "{\n}"},
        {ValueArray(), "{\n}"},
    };
    LuaSerializer serializer;
    std::string text, expected;
    for (const auto& [value, literal] : cases)
    {
        serializer.Write("x", value, text);
        // Write appends, so the text grows with each case. The first mismatch ends the test
        // because it would spoil all later comparisons.
        ASSERT_EQ(text, expected += std::string("x = ") + literal + "\n");
    }
    EXPECT_EQ(Written("p", "C:\\data \"'", Escaped), "p = \"C:\\\\data \\\"\\'\"\n");
}

TEST(LuaSerializer, ShowsASubclassEveryElement)
{
    struct Hiding : LuaSerializer
    {
        void WriteElement(const std::string& name, const Value& value, std::string& out,
                          bool inArray) override
        {
            // Skipping the call to the base class leaves the element out. This works at the top
            // level as well as inside a dictionary held by an array.
            if (name != "secret") LuaSerializer::WriteElement(name, value, out, inArray);
        }
    };
    std::string text;
    Hiding().Write("x", ValueArray().Append(Dictionary{{"secret", 1}}), text);
    Hiding().Write("secret", 1, text);
    EXPECT_EQ(text, "x = {\n\t{\n\t},\n}\n");
}

TEST(LuaSerializer, ReadsBackAwkwardStringsAndKeys)
{
    // These include reserved words, quotes, brackets that could close a long string, a comment
    // start, bytes that are not UTF-8 and Lua code, all of which must come back as plain text.
    const char* const texts[] = {"",
                                 "a b",
                                 "1st",
                                 "while",
                                 "nil",
                                 "\"",
                                 "'",
                                 "\n",
                                 "\n\nx",
                                 "x\n",
                                 "a\n]]",
                                 "a\n]",
                                 "]=]\n]]",
                                 "\"]=",
                                 "--[[",
                                 "\xC3\xA9\xFF\t\x01",
                                 "\" os.exit() --",
                                 "a,\"\n'b,"};
    for (const LuaSyntaxMode mode : {Unescaped, Escaped})
    {
        for (const char* text : texts)
        {
            // Each text serves as key and as element, since the two are written by different
            // rules.
            const Dictionary value{{text, ValueArray().Append(text)}};
            EXPECT_EQ(ReadBack(value, mode), Value(value)) << text;
        }
        // Lua reads any kind of line break inside a string as a single newline.
        EXPECT_EQ(ReadBack("\r\na\rb", mode), Value("\na\nb"));
        // The text ends at its first zero byte.
        EXPECT_EQ(ReadBack(std::string("a\0b", 3), mode), Value("a"));
    }
    for (const auto& [text, slashed] : {std::pair("C:\\new\\", "C:/new/"), {"\\\"\n\\n", "/\"\n/n"}})
    {
        EXPECT_EQ(ReadBack(text, Escaped), Value(text));
        // In this mode backslashes are written as they are and come back as slashes; only the
        // escaped mode keeps them.
        EXPECT_EQ(ReadBack(text, Unescaped), Value(slashed));
    }
}

TEST(LuaSerializer, ReadsBackEveryNumber)
{
    ValueArray numbers;
    // The extremes of double, and values that need all 17 digits or an exponent, have to survive
    // the way through text.
    for (const double number :
         {0.1, -1.0 / 3, DBL_MAX, DBL_TRUE_MIN, 9007199254740994.0, 1e17, HUGE_VAL, -HUGE_VAL})
        numbers.Append(number);
    numbers.Append(INT_MIN).Append(UINT_MAX);
    EXPECT_EQ(ReadBack(numbers, Unescaped), Value(numbers));
    // NaN differs from itself, so it cannot be part of the comparison above.
    EXPECT_TRUE(std::isnan(ReadBack(-std::nan(""), Unescaped).AsDouble()));
    // An empty value in an array comes back as an empty byte array, which keeps its place.
    EXPECT_EQ(ReadBack(ValueArray().Append(Value()), Unescaped), Value(ValueArray().Append(ByteArray())));
}

TEST(LuaSerializer, ReadsWhatIsTooLargeForAnImageFile)
{
    const Dictionary record{{"a", "text"}, {"b", 1.0}, {"c", Dictionary{{"d", true}, {"e", 2.0}}}};
    ValueArray records;
    for (int i = 0; i < 180'000; ++i)
        records.Append(record);
    const std::string text = Written("x", records);
    const VykTest::LogCapture log;
    // The stricter reader refuses a text of this size, while the serializer accepts it.
    EXPECT_FALSE(ReadLuaGlobal(text, "x").IsValid());
    // Compared inside EXPECT_TRUE so that a failure does not print 180,000 records.
    EXPECT_TRUE(LuaSerializer::ReadValueFromString(text, "x", Unescaped) == Value(records));
}

TEST(LuaSerializer, KeepsTheOldFileWhenWritingFails)
{
    using Writer = bool (*)(const std::string&, const Value&, const std::string&);
    // Both ways of writing a file must behave alike; only their messages differ.
    const std::tuple<Writer, const char*, const char*> writers[] = {
        {&LuaSerializer::WriteValueInFile, "cannot open file", "value x is not completely written"},
        {[](const std::string& path, const Value& value, const std::string& key) {
             return LuaSerializerInternal::WriteValueInFile(path, value, key);
         },
         "Failed to write outputParameter x", "Failed to write outputParameter x"}};
    for (const auto& [write, cannotOpen, cannotWrite] : writers)
    {
        VykTest::LogCapture log;
        const VykTest::TemporaryFolder folder;
        const std::string path = folder.File("\xC3\xA9.lua");
        // Longer than the new content, so any remainder of the old file would show.
        WriteFile(path, "something longer");
        ASSERT_TRUE(write(path, 1, "x"));

        // Neither this text nor a reserved word is a valid global name, so nothing may be written.
        EXPECT_FALSE(write(path, 2, "x = 1 y"));
        EXPECT_FALSE(write(path, 2, "end"));
        EXPECT_FALSE(write(folder.File("missing/a.lua"), 2, "x"));
        EXPECT_TRUE(log.Contains(cannotOpen));

        // The second writer uses the same message for both failures, so the earlier one must not
        // satisfy the check below.
        log.Clear();
        rlimit usual;
        getrlimit(RLIMIT_FSIZE, &usual);
        // "x = 1" with its line break takes 6 bytes and fits into 10, but the longer text does
        // not. The hard limit stays, so the soft one can be raised again.
        const rlimit full{10, usual.rlim_max};
        // Crossing the limit raises a signal that would end the process; when it is ignored, the
        // write fails with an error instead.
        const auto handler = std::signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &full);
        const bool isWritten = write(path, "more than fits", "x");
        // The limit holds for the whole process, so it is lifted before any check can write
        // output.
        setrlimit(RLIMIT_FSIZE, &usual);
        std::signal(SIGXFSZ, handler);
        EXPECT_FALSE(isWritten);
        EXPECT_TRUE(log.Contains(cannotWrite));
        // The first value survives all the failed attempts.
        EXPECT_EQ(ReadFile(path), "x = 1\n");
    }
}

TEST(LuaSerializer, TellsWhyAFileGivesNothing)
{
    const VykTest::TemporaryFolder folder;
    WriteFile(folder.File("empty"), "");
    WriteFile(folder.File("other"), "y = 1");
    WriteFile(folder.File("broken"), "x = {\n");
    // A folder is reported like a missing file. Only broken Lua text also prints the parser's
    // error on standard output.
    const std::tuple<std::string, const char*, const char*> cases[] = {
        {"", "no file set to load the content", ""},
        {folder.File("missing"), "is corrupted or does not exist", ""},
        {folder.Path(), "is corrupted or does not exist", ""},
        {folder.File("empty"), "no value can be created for globalkey x", ""},
        {folder.File("other"), "no value can be created for globalkey x", ""},
        {folder.File("broken"), "no value can be created for globalkey x",
         "Lua Error: [string \"x = {...\"]:2: unexpected symbol near <eof>\n"},
    };
    for (const auto& [path, warning, printed] : cases)
    {
        const VykTest::LogCapture log;
        testing::internal::CaptureStdout();
        const Value value = LuaSerializer::ReadValueFromFile(path, "x");
        EXPECT_EQ(testing::internal::GetCapturedStdout(), printed);
        EXPECT_FALSE(value.IsValid());
        // One failure gives exactly one log line.
        EXPECT_EQ(log.Lines().size(), 1u) << path;
        EXPECT_TRUE(log.Contains(warning)) << path;
    }
}

TEST(LuaSerializer, IncludesOnlyTextFromInsideTheFolder)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder root;
    // The file beside this folder starts with the same name, so comparing paths as plain text
    // would wrongly place it inside.
    const std::filesystem::path folder = root.Path() / "presets";
    std::filesystem::create_directories(folder / "sub");
    WriteFile(root.File("presets-secret.lua"), "return 1");
    // The link lies inside the folder but its target does not.
    std::filesystem::create_symlink(root.File("presets-secret.lua"), folder / "link.lua");
    // A backslash is an ordinary character here, so this file does lie inside the folder; read as
    // a separator, its name would lead out.
    WriteFile(folder / "..\\presets-secret.lua", "return 2");
    std::filesystem::create_symlink("..\\presets-secret.lua", folder / "backslash.lua");
    // The counter tells how often the script has run. dofile passes on both results, whereas
    // require runs it once and reuses the first, so the sum is 1 + 1 = 2.
    WriteFile(folder / "sub/count.lua", "count = (count or 0) + 1 return count, 10");
    // require passes the module name to the script as its argument.
    WriteFile(folder / "sub/init.lua", "name = ...");
    // An escape character followed by "Lua" starts a compiled chunk, which is refused.
    WriteFile(folder / "compiled.lua", "\x1BLua");
    WriteFile(folder / "endless.lua", "while true do end");
    // Opening a pipe without a writer would block, so it has to be rejected before it is opened.
    ASSERT_EQ(mkfifo((folder / "pipe.lua").c_str(), 0600), 0);

    // The counter starts at 1 in both of the first cases, so no globals pass from one read to the
    // next. The last case makes the main script require itself.
    const std::tuple<std::string, Value, const char*> cases[] = {
        {"x = { dofile('sub/count.lua') }", ValueArray().Append(1.0).Append(10.0), ""},
        {"x = require('sub.count') + require('sub.count')", 2.0, ""},
        {"x = require('sub') and name", "sub", ""},
        {"x = dofile('../presets-secret.lua')", {}, "cannot open"},
        {"x = dofile('" + root.File("presets-secret.lua") + "')", {}, "cannot open"},
        {"x = require('link')", {}, "not found"},
        {"x = require('backslash')", {}, "not found"},
        {"x = require('pipe')", {}, "not found"},
        {"x = require('compiled')", {}, "binary chunk"},
        {"x = require('endless')", {}, "takes too long"},
        {"x = require('main')", {}, "Lua Error"},
    };
    for (const auto& [text, expected, printed] : cases)
    {
        WriteFile(folder / "main.lua", text);
        testing::internal::CaptureStdout();
        const Value value = LuaSerializer::ReadValueFromFile("main.lua", "x", folder);
        // An empty text is found in any output, so the successful cases check only the value.
        EXPECT_NE(testing::internal::GetCapturedStdout().find(printed), std::string::npos) << text;
        EXPECT_EQ(value, expected) << text;
    }
    EXPECT_FALSE(LuaSerializer::ReadValueFromFile("main.lua", "x", root.File("missing")).IsValid());
    EXPECT_TRUE(log.Contains("could not change working directory"));
}

}  // namespace
