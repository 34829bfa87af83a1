/*
 * Builds small sets of profiling events with chosen threads and times, saves them through
 * SaveProfilingData and compares the CSV or JSON that comes out. The local helper keeps the events
 * per thread and hands back the id of each new one, which later events take as their parent, task
 * or allocation. Ids are not chosen by the tests, so the expected texts are put together from the
 * returned ones. Failed saves are checked by their return value, their text and the captured log.
 */
#include <Vyk/Foundation/Profiling/ProfilingReport.h>

#include "Support/CommaLocale.h"
#include "Support/LogCapture.h"

#include <sstream>

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace Vyk;
using nlohmann::json;

namespace
{

/// A recording as threads make it, with chosen times.
class Recording
{
public:
    template <class Event, class... Arguments>
    int Add(int thread, Arguments&&... arguments)
    {
        auto event = std::make_shared<const Event>(std::forward<Arguments>(arguments)...);
        // Read before the move below, which leaves the pointer empty.
        const int id = event->Id();
        events_[thread].push_back(std::move(event));
        return id;
    }
    int Start(int thread, std::uint64_t time, int parent, LinkKind link, std::vector<std::string> labels)
    {
        return Add<StartScopeEvent>(thread, time, parent, link, std::move(labels));
    }

    // A wrong result is reported but the text is still returned, so a caller can also check what a
    // refused save has written.
    std::string Save(ProfilingFormat format, bool expected = true) const
    {
        std::ostringstream stream;
        EXPECT_EQ(SaveProfilingData(format, events_, stream), expected);
        return stream.str();
    }

private:
    ProfilingEvents events_;
};

}  // namespace

TEST(ProfilingReport, ListsEventsAsCsv)
{
    Recording recording;
    // In the CSV the labels are joined by a semicolon, and the comma, the carriage return and the
    // line feed each become one space: "a,b\r\n.raw" turns into "a b  .raw". The parent 7 shows up
    // as 0 there, because the link is not ExplicitParent.
    const int load = recording.Start(0, 1200, 7, LinkKind::CurrentTask, {"Load", "a,b\r\n.raw"});
    const int image = recording.Add<ImageAllocationEvent>(0, 1850u, load, Size(3, 2), kSampleType16u,
                                                          kSampleLayoutY, 12u, std::vector<std::string>{});
    const int task = recording.Start(0, 2000, load, LinkKind::ExplicitParent, {});
    const int end = recording.Add<EndScopeEvent>(0, 9100u, load);

    std::string text;
    {
        // Numbers such as 1200 and the version 1.0 must come out unchanged while this object is
        // alive.
        const VykTest::CommaLocale host;
        text = recording.Save(ProfilingFormat::CSV);
    }
    // The first line ends with the time of the save, so its beginning is compared on its own and
    // the exact comparison starts at the second line.
    const std::size_t secondLine = text.find('\n') + 1;
    EXPECT_EQ(text.rfind("CE Profiling Result,version,1.0,generation time,20", 0), 0u);
    std::ostringstream expected;
    expected << "EventThreadId,EventId,EventClockTime,EventType,<event data fields>\n"
             << "0," << load << ",1200,S,0,0,Load;a b  .raw\n"
             << "0," << image << ",1850,\n"
             << "0," << task << ",2000,S," << load << ",0,\n"
             << "0," << end << ",9100,E," << load << ",0\n";
    EXPECT_EQ(text.substr(secondLine), expected.str());
}

TEST(ProfilingReport, HangsScopesUnderTheirParentsAsJson)
{
    // A recording without events is still saved with success, as a JSON null.
    EXPECT_EQ(Recording().Save(ProfilingFormat::JSON), "null\n");

    Recording recording;
    const int load = recording.Start(0, 10, 0, LinkKind::CurrentTask, {"Load", "a,b"});
    const int image = recording.Add<ImageAllocationEvent>(
        0, 11u, load, Size(3, 2), kSampleType16u, kSampleLayoutY, 12u, std::vector<std::string>{"buffer"});
    recording.Add<EndScopeEvent>(0, 30u, load);
    // Belongs to task 0, so it is expected in the outermost "events" list and not under a scope.
    const int release = recording.Add<ImageDeallocationEvent>(0, 31u, 0, image);
    // Recorded on thread 5, yet expected among the children of a scope of thread 0, since the
    // explicit parent counts and not the thread. It never ends, so its object has no "endTime".
    const int job = recording.Start(5, 15, load, LinkKind::ExplicitParent, {});

    // A braced list of pairs that each begin with a string becomes an object, other lists become
    // arrays. The empty label list needs json::array(), because empty braces would not make an
    // array.
    const json expected{{"children",
                         {{{"id", load},
                           {"label", {"Load", "a,b"}},
                           {"startTime", 10},
                           {"endTime", 30},
                           {"children", {{{"id", job}, {"label", json::array()}, {"startTime", 15}}}},
                           {"events",
                            {{{"id", image},
                              {"type", "alloc"},
                              {"width", 3},
                              {"height", 2},
                              {"sampleType", ToString(kSampleType16u)},
                              {"sampleLayout", ToString(kSampleLayoutY)},
                              {"bytes", 12},
                              {"label", {"buffer"}}}}}}}},
                        {"events", {{{"id", release}, {"type", "dealloc"}, {"allocId", image}}}}};
    // Parsed before the comparison, so that the order of keys and the white space do not matter.
    EXPECT_EQ(json::parse(recording.Save(ProfilingFormat::JSON)), expected);
}

TEST(ProfilingReport, RefusesScopesThatEndBeforeTheyStart)
{
    Recording recording;
    // The inner call runs first as an argument, so the start at time 10 is stored before the end
    // at time 5 that refers to it.
    recording.Add<EndScopeEvent>(0, 5u, recording.Start(0, 10, 0, LinkKind::CurrentTask, {}));
    const VykTest::LogCapture log;
    EXPECT_EQ(recording.Save(ProfilingFormat::JSON, false), "");
    EXPECT_EQ(log.Lines().size(), 3u);
    EXPECT_TRUE(log.Contains("BuildScopes: Start even after end event"));
    // CSV lists the events one by one without pairing them, so the same recording can still be
    // saved. It comes after the count of log lines, which covers the JSON attempt alone.
    EXPECT_NE(recording.Save(ProfilingFormat::CSV), "");

    std::ostringstream broken;
    broken.setstate(std::ios::failbit);
    EXPECT_FALSE(SaveProfilingData(ProfilingFormat::CSV, {}, broken));
    EXPECT_TRUE(
        log.Contains("Vyk::SaveProfilingData - cannot save profiling data because the output stream is not "
                     "ready for writing"));
}

// The second argument is what an unknown name yields. In the first two cases it differs from the
// expected format, so falling back to it cannot pass; the leading blank in the third makes the
// name unknown.
TEST(ProfilingReport, NamesItsFormats)
{
    EXPECT_EQ(FromString("JSON", ProfilingFormat::CSV), ProfilingFormat::JSON);
    EXPECT_EQ(FromString("csv", ProfilingFormat::JSON), ProfilingFormat::CSV);
    EXPECT_EQ(FromString(" json", ProfilingFormat::CSV), ProfilingFormat::CSV);
}
