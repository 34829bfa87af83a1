/*
 * Checks the reference count of objects, first by hand from two threads and then through the two
 * smart pointers. Counted raises a number of the test when it is destroyed, so the tests can see
 * the exact moment, which they could not ask of the object itself.
 */
#include <Vyk/Foundation/Object.h>

#include <thread>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

class Counted : public Object
{
public:
    explicit Counted(int& destroyed) : destroyed_(destroyed) {}

private:
    // Being private, it keeps the object from being put on the stack or deleted directly, so its
    // life ends through Release alone.
    ~Counted() override { ++destroyed_; }
    int& destroyed_;
};

}  // namespace

TEST(Object, LivesUntilItsLastReferenceIsReleased)
{
    int destroyed = 0;
    Counted* const object = new Counted(destroyed);
    const auto retainAndRelease = [object] {
        // Each pair leaves the count as it was. If the count were not atomic, updates from the two
        // threads would be lost and it would end at something other than 1.
        for (int i = 0; i < 100000; ++i)
        {
            object->Retain();
            object->Release();
        }
    };
    std::thread other(retainAndRelease);
    retainAndRelease();
    other.join();
    EXPECT_EQ(object->GetRefCount(), 1);
    EXPECT_EQ(destroyed, 0);
    object->Release();
    EXPECT_EQ(destroyed, 1);
}

TEST(Object, SharedPtrAdoptsAndRefRetains)
{
    int destroyed = 0;
    {
        // A new object starts with a count of 1. The pointer takes that reference over without
        // adding one.
        SharedPtr<Counted> owner(new Counted(destroyed));
        EXPECT_EQ(owner->GetRefCount(), 1);
        Ref<Counted> reference(owner.Get());
        EXPECT_EQ(owner->GetRefCount(), 2);
        Ref<Counted> moved(std::move(reference));
        EXPECT_TRUE(reference == nullptr && moved != nullptr);
        // Assigns a second reference to the object already held. The count may rise for a moment
        // but must return to 2.
        moved = Ref<Counted>(moved.Get());
        EXPECT_EQ(owner->GetRefCount(), 2);
        owner = nullptr;
        EXPECT_EQ(moved->GetRefCount(), 1);
        EXPECT_EQ(destroyed, 0);
    }
    EXPECT_EQ(destroyed, 1);
}
