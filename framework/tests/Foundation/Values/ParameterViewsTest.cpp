/*
 * Checks the views that limit a task to declared keys: InputParameters reads from a snapshot,
 * OutputParameters writes through to a live Dictionary, and both remember forbidden accesses in
 * HasHadFailure. The last test covers copies taken from ThreadSafeWritableDictionary.
 */
#include <Vyk/Foundation/Values/ParameterViews.h>

#include "Support/LogCapture.h"

#include <stdexcept>

#include <gtest/gtest.h>

using namespace Vyk;
using ErrorHandling = InputParameters::ErrorHandling;

TEST(InputParameters, ShowsOnlyTheDeclaredKeys)
{
    Dictionary source{{"a", 1}, {"b", 2}};
    const InputParameters view(source, {"a", "absent"}, ErrorHandling::Log);
    source.SetValueForKey("a", 5);
    // Still 1, although the source now holds 5: the view kept the contents it was built with.
    EXPECT_EQ(view["a"], 1);
    EXPECT_EQ(view.GetValueForKey("absent", 7), 7);
    EXPECT_EQ(view.Count(), 2);
    EXPECT_FALSE(view.HasHadFailure());

    const VykTest::LogCapture log;
    const InputParameters child(view, source, {"b"});
    EXPECT_EQ(child["b"], 2);
    // A forbidden read yields an invalid value, not the default 7. It also marks the parent view
    // as failed, whereas the absent but declared key above did not.
    EXPECT_EQ(child.GetValueForKey("a", 7), Value());
    EXPECT_EQ(log.Lines(), std::vector<std::string>{"ERROR ParametersProvider - forbidden read for key 'a'"});
    EXPECT_TRUE(view.HasHadFailure());
}

TEST(InputParameters, ThrowsWhenAsked)
{
    const InputParameters view(Dictionary{{"a", 1}}, {}, ErrorHandling::Throw);
    EXPECT_THROW(view["a"], std::runtime_error);
    // A copy carries the recorded failure along.
    EXPECT_TRUE(InputParameters(view).HasHadFailure());
}

TEST(OutputParameters, WritesOnlyTheDeclaredKeys)
{
    Dictionary target{{"old", 1}};
    const Dictionary copy = target;
    OutputParameters view(target, {"x", "y"});
    const VykTest::LogCapture log;
    view.AddEntriesFromDictionary(Dictionary{{"x", 1}, {"z", 2}});
    EXPECT_EQ(log.Lines(),
              std::vector<std::string>{"ERROR ParametersProvider - forbidden write for key \"z\""});
    EXPECT_TRUE(view.HasHadFailure());
    EXPECT_EQ(target, (Dictionary{{"old", 1}, {"x", 1}}));
    // The write through the view had to detach target from the storage it shared with copy.
    EXPECT_EQ(copy, (Dictionary{{"old", 1}}));
}

TEST(OutputParameters, FollowsItsTarget)
{
    Dictionary target{{"old", 1}};
    OutputParameters first(target, {"x"});
    OutputParameters view = std::move(first);
    target = Dictionary{{"new", 1}};
    const Dictionary copy = target;
    target.SetValueForKey("own", 2);
    // The view must find target's current storage after it was moved, target was reassigned, and
    // the write of "own" detached target from copy.
    view.SetValueForKey("x", 3);
    EXPECT_EQ(target, (Dictionary{{"new", 1}, {"own", 2}, {"x", 3}}));
    EXPECT_EQ(view.Count(), 3);
    EXPECT_EQ(copy.Count(), 1);

    // Clears undeclared keys as well, though only "x" may be written.
    view.RemoveAllValues();
    EXPECT_TRUE(target.Empty());
}

TEST(ThreadSafeWritableDictionary, CopiesAreSnapshots)
{
    ThreadSafeWritableDictionary dictionary(Dictionary{{"a", 1}});
    const Dictionary snapshot = dictionary.GetDictionaryCopy();
    dictionary.SetValueForKey("b", 2);
    dictionary.RemoveValueForKey("a");
    EXPECT_EQ(snapshot, (Dictionary{{"a", 1}}));
    EXPECT_EQ(dictionary.StringRepr(), "{\n  b = 2,\n}");
}
