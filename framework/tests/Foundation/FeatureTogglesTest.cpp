/*
 * Exercises a process-wide set of switches: setting them from a dictionary, describing them, and
 * telling observers about reads and changes. Because the switches outlive a single test, the
 * fixture turns them off afterwards and captures the log that Initialize writes. Observers are
 * registered under an owner's address and must be unregistered by the same address.
 */
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Support/LogCapture.h"

#include <sstream>

#include <gmock/gmock.h>

using namespace Vyk;
using Key = FeatureToggles::Key;

namespace
{

class FeatureTogglesTest : public testing::Test
{
protected:
    ~FeatureTogglesTest() override
    {
        // Goes past the last named switch, 32, because one test also enables key 40.
        for (int key = 0; key <= 40; ++key)
            FeatureToggles::Disable(Key{key});
    }

    VykTest::LogCapture log;
};

Dictionary MakeToggles(std::initializer_list<std::pair<const char*, Value>> entries)
{
    Dictionary toggles;
    for (const auto& [name, value] : entries)
        toggles.SetValueForKey(name, value);
    return toggles;
}

}  // namespace

TEST_F(FeatureTogglesTest, InitializeSetsTheNamedSwitches)
{
    // UseGPU starts on so that its false entry has a visible effect; WarningMap is not in the
    // dictionary and must stay on.
    FeatureToggles::Enable(Key::UseGPU);
    FeatureToggles::Enable(Key::WarningMap);
    EXPECT_TRUE(FeatureToggles::Initialize(
        MakeToggles({{"PixelPrimitives", true}, {"UseGPU", false}, {"FasterSharpen", 1}}), false));
    // Values are logged as given, so the integer 1 appears as "1" although it switches on like
    // true. The order of the entries is left open.
    EXPECT_THAT(log.Lines(), testing::UnorderedElementsAre("INFO Feature Toggles: PixelPrimitives=true",
                                                           "INFO Feature Toggles: UseGPU=false",
                                                           "INFO Feature Toggles: FasterSharpen=1"));
    for (int key = 0; key <= 32; ++key)
    {
        const bool expected =
            Key{key} == Key::PixelPrimitives || Key{key} == Key::FasterSharpen || Key{key} == Key::WarningMap;
        EXPECT_EQ(FeatureToggles::IsEnabled(Key{key}), expected) << key;
    }
}

TEST_F(FeatureTogglesTest, InitializeStopsAtUnknownNamesUnlessToldToGoOn)
{
    // Names are case-sensitive: "useGPU" is unknown, and with false as second argument it makes
    // the call fail. With true, as below, the unknown name is passed over and UseGPU is still set.
    EXPECT_FALSE(FeatureToggles::Initialize(MakeToggles({{"useGPU", true}}), false));
    EXPECT_EQ(log.Lines(), std::vector<std::string>{"ERROR Feature Toggles: useGPU: invalid key "});
    EXPECT_TRUE(FeatureToggles::Initialize(MakeToggles({{"useGPU", true}, {"UseGPU", true}}), true));
    EXPECT_TRUE(FeatureToggles::IsEnabled(Key::UseGPU));

    log.Clear();
    // A string is not converted to a boolean. The error is logged and the call still returns true,
    // but UseGPU, on since the previous call, ends up off.
    EXPECT_TRUE(FeatureToggles::Initialize(MakeToggles({{"UseGPU", "true"}}), false));
    EXPECT_FALSE(FeatureToggles::IsEnabled(Key::UseGPU));
    EXPECT_TRUE(log.Contains("ERROR Invalid conversion from"));
}

TEST_F(FeatureTogglesTest, SerializeDescribesEverySwitch)
{
    const Value serialized = FeatureToggles::Serialize();
    const ValueArray& switches = serialized.AsValueArray();
    ASSERT_EQ(switches.Count(), 33);
    EXPECT_EQ(switches[0].AsDictionary()["Name"].AsString(), "SupportUncalibratedDNG");
    EXPECT_EQ(switches[32].AsDictionary()["Type"].AsString(), "boolean");
    EXPECT_EQ(switches[21].AsDictionary()["Documentation"].AsString(), "Use newer multi threading backend");

    std::ostringstream name;
    name << Key::NewMultiThreadingBackend;
    EXPECT_EQ(name.str(), "NewMultiThreadingBackend");
    // Key 40 has no name, so printing it throws, while enabling and reading it still works.
    EXPECT_THROW(name << Key{40}, std::out_of_range);
    FeatureToggles::Enable(Key{40});
    EXPECT_TRUE(FeatureToggles::IsEnabled(Key{40}));
}

TEST_F(FeatureTogglesTest, ObserversAreToldOfReadsAndChanges)
{
    std::vector<std::string> calls;
    const auto record = [&calls](const char* what) {
        // Keeps a reference to calls, so calls must outlive the registration; what points to a
        // string literal and needs no such care.
        return [&calls, what](Key key, bool value) {
            std::ostringstream call;
            call << what << ' ' << key << ' ' << value;
            calls.push_back(call.str());
        };
    };
    FeatureToggles::Introspection& introspection = FeatureToggles::Introspection::Instance();
    introspection.Register(&calls, record("set"), record("get"));
    // A second registration under the same owner changes nothing: "ignored" must not show up in
    // the result.
    introspection.Register(&calls, record("ignored"), record("ignored"));
    // Empty callbacks are accepted, and the Enable and IsEnabled calls below have to get past
    // them.
    introspection.Register(&introspection, {}, {});
    FeatureToggles::Enable(Key::UseGPU);
    FeatureToggles::IsEnabled(Key::UseGPU);
    // The Disable that follows must go unrecorded. Unregistering also matters for the fixture's
    // destructor, which disables switches after the local list is gone.
    introspection.Unregister(&calls);
    FeatureToggles::Disable(Key::UseGPU);
    introspection.Unregister(&introspection);
    EXPECT_EQ(calls, (std::vector<std::string>{"set UseGPU 1", "get UseGPU 1"}));
}
