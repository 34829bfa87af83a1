#pragma once

#include <Vyk/Foundation/Threads/Cancellation.h>

namespace VykTest
{

/// Asks to stop after a number of questions.
class StopAfter : public Testable
{
public:
    explicit StopAfter(int count) : count_(count) {}
    bool Test() const override { return count_-- <= 0; }

private:
    mutable int count_;
};

}  // namespace VykTest
