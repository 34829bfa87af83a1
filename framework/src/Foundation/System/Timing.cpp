#include <Vyk/Foundation/System/Timing.h>

#include <chrono>
#include <sstream>

namespace Vyk
{

namespace
{

std::uint64_t SteadyNanoseconds()
{
    const auto time = std::chrono::steady_clock::now().time_since_epoch();
    return static_cast<std::uint64_t>(std::chrono::duration_cast<std::chrono::nanoseconds>(time).count());
}

double MillisecondsBetween(std::uint64_t start, std::uint64_t stop)
{
    return static_cast<double>(stop - start) / 1e6;
}

}  // namespace

std::uint64_t HighPrecisionClock()
{
    static const std::uint64_t origin = SteadyNanoseconds();
    return SteadyNanoseconds() - origin;
}

double TimeCounter::get_total_milliseconds() const { return MillisecondsBetween(start_, stop_); }

TimeMarkers::TimeMarkers() : stageStart_(HighPrecisionClock()), totalStart_(HighPrecisionClock()) {}

void TimeMarkers::Add(const std::string& label)
{
    const std::uint64_t now = HighPrecisionClock();
    marks_.emplace_back(label, MillisecondsBetween(stageStart_, now));
    stageStart_ = HighPrecisionClock();
}

void TimeMarkers::Stop() { totalStop_ = HighPrecisionClock(); }

std::string TimeMarkers::Print(const std::string& prefix) const
{
    std::ostringstream report;
    report.imbue(std::locale::classic());
    report << prefix << ":: total : " << MillisecondsBetween(totalStart_, totalStop_) << " msec\n";
    for (std::size_t i = 0; i < marks_.size(); ++i)
        report << prefix << ":: stage " << i << " : " << marks_[i].second << " msec : " << marks_[i].first
               << '\n';
    return report.str();
}

}  // namespace Vyk
