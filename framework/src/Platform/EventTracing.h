#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <variant>
#include <vector>

namespace Vyk
{

inline constexpr int kVerboseTraceLevel = 5;

/// Joins the start and stop events of one activity.
using TraceActivityId = std::array<std::uint8_t, 16>;

enum class TraceOpcode
{
    Start = 1,
    Stop = 2,
};

struct TraceField
{
    std::string name;
    std::variant<std::int32_t, std::uint64_t, bool, std::string> value;
};

struct TraceEvent
{
    std::string name;
    TraceOpcode opcode;
    TraceActivityId activity;
    std::vector<TraceField> fields;
    int level = kVerboseTraceLevel;
};

/// Events go nowhere while no provider lives.
class TraceProvider
{
public:
    TraceProvider();
    ~TraceProvider();
    TraceProvider(const TraceProvider&) = delete;
    TraceProvider& operator=(const TraceProvider&) = delete;
};

/// Receives the events up to the level; an empty function ends it. There is no listener at first.
void SetTraceListener(std::function<void(const TraceEvent&)> listener, int level = kVerboseTraceLevel);

/// True while events of this level reach a listener. Ask before you build an event.
bool IsTraceEnabled(int level = kVerboseTraceLevel);

TraceActivityId NewTraceActivityId();
void WriteTraceEvent(const TraceEvent& event);

}  // namespace Vyk
