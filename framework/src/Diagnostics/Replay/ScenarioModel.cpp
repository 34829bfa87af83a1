#include <Vyk/Diagnostics/Replay/ScenarioModel.h>

namespace Vyk
{

std::chrono::nanoseconds ScenarioLifeTime::ComputeDuration() const
{
    // The times come from a file and may lie further apart than a signed number can tell.
    const auto difference =
        static_cast<std::uint64_t>(end.count()) - static_cast<std::uint64_t>(start.count());
    return std::chrono::nanoseconds(static_cast<std::int64_t>(difference));
}

ScenarioModelBase::ScenarioModelBase(const std::string& name, const std::chrono::nanoseconds& start,
                                     const std::chrono::nanoseconds& absoluteStart,
                                     const RecordType& recordType)
    : name(name), recordType(recordType)
{
    lifeTime.start = start;
    absoluteLifeTime.start = absoluteStart;
}

}  // namespace Vyk
