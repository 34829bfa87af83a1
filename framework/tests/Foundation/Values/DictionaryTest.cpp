/*
 * Checks Dictionary's copy-on-write storage, moves, lookups, traversal, printing, flattening and
 * merging. Sharing is observed through addresses: operator[] returns a reference into the storage,
 * so equal addresses mean shared storage and a new address means that a write has detached the
 * copy.
 */
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include <algorithm>
#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;
using Order = IReadableDictionary::TraversalOrder;

TEST(Dictionary, CopiesShareUntilOneIsChanged)
{
    // The key "a" is given twice and the later value, 3, wins.
    const Dictionary original{{"a", 1}, {"b", 2}, {"a", 3}};
    Dictionary copy = original;
    EXPECT_EQ(&copy["a"], &original["a"]);

    // The argument refers to storage that this very call detaches from, so the value must stay
    // readable until it is stored.
    copy.SetValueForKey("c", copy["b"]);
    const Value* detached = &copy["a"];
    EXPECT_NE(detached, &original["a"]);
    copy.RemoveValueForKey("b");
    copy.RemoveValueForKey("absent");
    // The copy was already detached, so removing a present and an absent key must not copy the
    // storage again.
    EXPECT_EQ(&copy["a"], detached);
    EXPECT_EQ(original, (Dictionary{{"a", 3}, {"b", 2}}));
    EXPECT_EQ(copy, (Dictionary{{"a", 3}, {"c", 2}}));

    // A Value's dictionary is shared in the same way.
    const Value value = original;
    Dictionary fromValue = value.AsDictionary();
    fromValue.RemoveAllValues();
    EXPECT_EQ(value.AsDictionary().Count(), 2);
}

TEST(Dictionary, AMovedFromDictionaryIsEmptyAndUsable)
{
    Dictionary source{{"a", 1}};
    const Value* stored = &source["a"];
    Dictionary target = std::move(source);
    EXPECT_EQ(&target["a"], stored);
    EXPECT_TRUE(source.Empty());
    source.SetValueForKey("b", 2);
    EXPECT_EQ(source, (Dictionary{{"b", 2}}));

    source = std::move(target);
    EXPECT_EQ(&source["a"], stored);
    Dictionary& same = source;
    // Moving or copying a dictionary onto itself has to keep its entries, where a plain
    // clear-then-take would lose them.
    source = std::move(same);
    source = same;
    EXPECT_EQ(source, (Dictionary{{"a", 1}}));
}

TEST(Dictionary, AssignmentThroughAnInterfaceOutlivesItsSource)
{
    Dictionary target{{"old", 1}};
    IReadableDictionary& readable = target;
    {
        const Dictionary source{{"a", 1}};
        // Assigns through the base class and replaces the old entries. The source dies at the end
        // of the block, so target must hold the contents itself to be written to afterwards.
        readable = source;
    }
    target.SetValueForKey("b", 2);
    EXPECT_EQ(target, (Dictionary{{"a", 1}, {"b", 2}}));
}

TEST(Dictionary, AnswersAbsentKeysWithTheDefault)
{
    const Dictionary dictionary{{"a", 1}};
    // A named object, because GetValueForKey returns a reference to the fallback itself; a
    // temporary would be gone after the statement.
    const Value fallback = 5;
    EXPECT_EQ(&dictionary.GetValueForKey("b", fallback), &fallback);
    EXPECT_EQ(&dictionary["b"], &Value::InvalidValue());
    EXPECT_EQ(dictionary.GetKeys(), std::vector<std::string>{"a"});
}

TEST(Dictionary, WalksKeysInTheOrderOfTheirBytes)
{
    // Bytes decide, not letters: 'B' is 0x42, 'a' is 0x61 and the last key starts with 0xC3. The
    // walk stops at "ab", where collect returns false, so that last key is not reached.
    const Dictionary dictionary{{"ab", 1}, {"B", 2}, {"a", 3}, {"\xC3\xA9", 4}};
    std::vector<std::string> keys;
    const auto collect = [&keys](const std::string& key, const Value&) {
        keys.push_back(key);
        return key != "ab";
    };
    EXPECT_FALSE(dictionary.Apply(Order::Sorted, collect));
    EXPECT_EQ(keys, (std::vector<std::string>{"B", "a", "ab"}));

    keys.clear();
    // An unknown order visits nothing and still counts as a complete walk.
    EXPECT_TRUE(dictionary.Apply(static_cast<Order>(2), collect));
    EXPECT_TRUE(keys.empty());
    EXPECT_THROW(dictionary.Apply(Order::Unordered, nullptr), std::bad_function_call);
}

TEST(Dictionary, PrintsSortedKeysAtEveryDepth)
{
    const Dictionary inner{{"z", 1}, {"y", 2}, {"x", 3}};
    const Dictionary dictionary{{"b", inner}, {"a", ValueArray().Append(inner)}};
    std::ostringstream text;
    text << dictionary;
    EXPECT_EQ(text.str(),
              "{\n  a = {\n    {\n      x = 3,\n      y = 2,\n      z = 1,\n    },\n  },\n"
              "  b = {\n    x = 3,\n    y = 2,\n    z = 1,\n  },\n}");
    EXPECT_EQ(Dictionary().StringRepr(), "{\n}");
    EXPECT_EQ((Dictionary{{"a", Dictionary{{"b", "c"}}}}).StringRepr(),
              "{\n  a = {\n    b = \"c\",\n  },\n}");
}

TEST(Dictionary, FlattenLiftsNestedEntries)
{
    struct Case
    {
        Dictionary before;
        Dictionary after;
        bool result;
    };
    const Dictionary collision{{"m", Dictionary{{"y", 1}}}, {"n", Dictionary{{"y", 2}}}};
    // Nested entries move to the top at any depth, and a nested y = 2 replaces an outer y = 1. A
    // nested key may equal the name of its parent, and empty containers vanish. Two nested
    // dictionaries that both bring y collide: the result is false and nothing changes.
    const Case cases[] = {
        {{{"x", 1}, {"n", Dictionary{{"y", 2}, {"m", Dictionary{{"z", 3}}}}}},
         {{"x", 1}, {"y", 2}, {"z", 3}},
         true},
        {{{"y", 1}, {"n", Dictionary{{"y", 2}}}}, {{"y", 2}}, true},
        {{{"n", Dictionary{{"n", 5}}}}, {{"n", 5}}, true},
        {{{"a", 1}, {"n", Dictionary()}, {"m", ValueArray()}}, {{"a", 1}}, true},
        {collision, collision, false},
    };
    for (const Case& c : cases)
    {
        Dictionary dictionary = c.before;
        EXPECT_EQ(dictionary.Flatten(), c.result);
        EXPECT_EQ(dictionary, c.after) << dictionary;
    }
}

TEST(Dictionary, FiltersAndMergesEntries)
{
    Dictionary dictionary{{"a", 1}, {"b", Value()}, {"c", 3}};
    // An entry with an invalid value is filtered out as if absent, though the dictionary itself
    // keeps it when merging.
    EXPECT_EQ(dictionary.FilterKeys({"a", "b", "absent"}), (Dictionary{{"a", 1}}));

    dictionary.AddEntriesFromDictionary(Dictionary{{"c", 4}, {"d", 5}});
    dictionary.AddEntriesFromDictionary(dictionary);
    EXPECT_EQ(dictionary, (Dictionary{{"a", 1}, {"b", Value()}, {"c", 4}, {"d", 5}}));
}
