/*
 * Checks a set of indices that is stored as ranges. The ranges stay sorted and separated by at
 * least one missing index, so equal sets have equal range lists. Fixed examples cover joining,
 * containment and removal at the ends, and a random run compares the set with std::set.
 */
#include <Vyk/Core/Regions/IndexSet.h>

#include <random>

#include <gtest/gtest.h>

namespace
{

VYKIndexSet MakeSet(const std::vector<VYKRange>& ranges)
{
    VYKIndexSet set;
    for (const VYKRange& range : ranges)
        set.Add(range);
    return set;
}

std::vector<VYKRange> Ranges(const VYKIndexSet& set)
{
    std::vector<VYKRange> ranges;
    for (std::size_t i = 0; i < set.Count(); ++i)
        ranges.push_back(set[i]);
    return ranges;
}

}  // namespace

TEST(IndexSet, JoinsRangesThatTouch)
{
    VYKIndexSet set = MakeSet({{0, 5}, {5, 5}, {12, 1}});
    EXPECT_EQ(Ranges(set), (std::vector<VYKRange>{{0, 10}, {12, 1}}));
    EXPECT_EQ(set.Length(), 11);
    EXPECT_EQ(set.Last(), 12);
    // The added range fills 10 and 11 and touches both neighbours, so three ranges collapse into
    // one.
    set.Add({10, 2});
    EXPECT_EQ(Ranges(set), (std::vector<VYKRange>{{0, 13}}));
}

TEST(IndexSet, BehavesLikeASetOfIndices)
{
    // The fixed seed makes a failure repeatable. Starts below 60 and lengths up to 8 make ranges
    // collide often.
    std::mt19937 random(7);
    VYKIndexSet set;
    std::set<std::uint64_t> expected;
    for (int step = 0; step < 2000; ++step)
    {
        const VYKRange range(random() % 60, 1 + random() % 8);
        const bool add = random() % 2;
        add ? set.Add(range) : set.Remove(range);
        for (std::uint64_t index = range.Location(); index < range.End(); ++index)
        {
            if (add)
                expected.insert(index);
            else
                expected.erase(index);
        }
        ASSERT_EQ(set.ToSet(), expected);
        for (std::size_t i = 1; i < set.Count(); ++i)
            ASSERT_LT(set[i - 1].End(), set[i].Location());
    }
}

TEST(IndexSet, ContainsOnlyWhatIsWhollyInside)
{
    const VYKIndexSet set = MakeSet({{0, 10}, {12, 8}});
    EXPECT_TRUE(set.Contains(9));
    EXPECT_FALSE(set.Contains(10));
    EXPECT_TRUE(set.Contains(VYKRange(12, 8)));
    EXPECT_FALSE(set.Contains(VYKRange(8, 3)));
    // Both ends, 8 and 13, are in the set, but 10 and 11 between them are not.
    EXPECT_FALSE(set.Contains(VYKRange(8, 6)));
    EXPECT_TRUE(set.Contains(MakeSet({{1, 2}, {13, 2}})));
    EXPECT_FALSE(set.Contains(MakeSet({{1, 2}, {13, 9}})));
    EXPECT_TRUE(set.Contains(VYKIndexSet()));
}

TEST(IndexSet, HandsOutIndicesFromBothEnds)
{
    VYKIndexSet set = MakeSet({{4, 3}, {9, 1}});
    set.RemoveFirst();
    // Index 9 was a range of its own, which vanishes with it.
    set.RemoveLast();
    EXPECT_EQ(Ranges(set), (std::vector<VYKRange>{{5, 2}}));
    set.RemoveLast();
    set.RemoveFirst();
    EXPECT_TRUE(set.IsEmpty());
    EXPECT_EQ(set.End(), 0);
}

TEST(IndexSet, MayBeMovedOntoItself)
{
    VYKIndexSet set = MakeSet({{4, 3}, {9, 1}}), &same = set;
    // Moving onto itself must keep the 3 + 1 indices rather than empty the set.
    set = std::move(same);
    EXPECT_EQ(set.Length(), 4);
}
