/*
 * Covers four small helpers that have nothing to do with each other: rounding to an unsigned
 * integer, the version strings, the process environment and the hook for failed allocations. The
 * environment variable and the callback are state of the whole process.
 */
#include <Vyk/Foundation/Math/Rounding.h>
#include <Vyk/Foundation/Memory/AllocationFailure.h>
#include <Vyk/Foundation/System/ProcessEnvironment.h>
#include <Vyk/Foundation/Version.h>

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <utility>

#include <gmock/gmock.h>

using namespace Vyk;

TEST(Rounding, SaturatesAndRoundsHalfUp)
{
    // Halves go up, so 2.5 gives 3. Values beyond either end stop at 0 or 4294967295, and
    // not-a-number gives 0. The value 4294967294.4 needs double precision, as a float would
    // already turn it into 4294967296.
    const std::pair<double, std::uint32_t> cases[] = {
        {2.5, 3},
        {2.49, 2},
        {-1.0, 0},
        {5e9, 4294967295u},
        {4294967294.4, 4294967294u},
        {-INFINITY, 0},
        {INFINITY, 4294967295u},
        {std::nan(""), 0},
    };
    for (const auto& [value, expected] : cases)
        EXPECT_EQ(RoundToUInt32(value), expected) << value;
}

TEST(Version, HasTheFormThatHostsParse)
{
    EXPECT_THAT(GetFrameworkVersionString(), testing::MatchesRegex("[0-9]+\\.[0-9]+\\.[0-9]+\\.[0-9]+"));
    EXPECT_THAT(GetFrameworkInternalVersionString(), testing::MatchesRegex("[0-9a-f]+"));
    // The pattern accepts any length, so the 40 digits are checked apart.
    EXPECT_EQ(std::string(GetFrameworkInternalVersionString()).size(), 40u);
}

TEST(ProcessEnvironment, SetsVariablesAndFindsTheProgram)
{
    SetEnvironmentVariable("VYK_TEST_VARIABLE", "one");
    SetEnvironmentVariable("VYK_TEST_VARIABLE", "two");
    EXPECT_STREQ(std::getenv("VYK_TEST_VARIABLE"), "two");
    EXPECT_TRUE(std::filesystem::exists(GetExecutableDirectory() + "/FoundationTests"));
}

TEST(AllocationFailure, AsksTheHostWhileACallbackIsSet)
{
    using namespace Vyk::Foundation::Utils;
    EXPECT_FALSE(VYKMemoryAllocationFailure::AllocationFailed(false, MemoryTypeFailed::GraphicsMemory));
    // Says yes to one combination alone, which shows that both arguments reach the callback.
    VYKMemoryAllocationFailureCallBack::Set([](bool option, MemoryTypeFailed type) {
        return !option && type == MemoryTypeFailed::GraphicsMemory;
    });
    EXPECT_TRUE(VYKMemoryAllocationFailure::AllocationFailed(false, MemoryTypeFailed::GraphicsMemory));
    EXPECT_FALSE(VYKMemoryAllocationFailure::AllocationFailed(true, MemoryTypeFailed::GraphicsMemory));
    // Without this the callback would stay set for later tests, and the first expectation above
    // relies on there being none.
    VYKMemoryAllocationFailureCallBack::Set(nullptr);
    EXPECT_EQ(VYKMemoryAllocationFailureCallBack::Get(), nullptr);
}
