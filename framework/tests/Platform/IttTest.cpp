#include "Platform/Itt.h"

#include <string>

#include <gtest/gtest.h>

// What a host with the instrumentation API exports once a collector is attached.
struct ___itt_domain
{
    std::string name;
};

namespace
{

___itt_domain* MakeDomain(const char* name) { return new ___itt_domain{name}; }

}  // namespace

extern "C" {
___itt_domain* (*__itt_domain_create_ptr__3_0)(const char* name) = MakeDomain;
}

TEST(Itt, TheCollectorKnowsTheFrameworkByName)
{
    ASSERT_NE(Vyk::TracingDomain(), nullptr);
    EXPECT_EQ(Vyk::TracingDomain()->name, "Vyk.Framework");
}
