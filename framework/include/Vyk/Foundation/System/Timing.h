#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace Vyk
{

/// Nanoseconds since the first call in this process; never goes back.
VYK_API std::uint64_t HighPrecisionClock();

/// Time between a start and a stop.
class VYK_API TimeCounter
{
public:
    void start() { start_ = HighPrecisionClock(); }
    void stop() { stop_ = HighPrecisionClock(); }
    double get_total_milliseconds() const;

private:
    std::uint64_t start_ = 0;
    std::uint64_t stop_ = 0;
};

/// Times the stages of a piece of work and reports them.
class VYK_API TimeMarkers
{
public:
    TimeMarkers();

    /// Ends the current stage under this label and begins the next.
    void Add(const std::string& label);

    /// Ends the total.
    void Stop();

    /// One line for the total and one for each stage, each after the prefix.
    std::string Print(const std::string& prefix) const;

private:
    std::uint64_t stageStart_;
    std::uint64_t totalStart_;
    std::uint64_t totalStop_ = 0;
    std::vector<std::pair<std::string, double>> marks_;
};

}  // namespace Vyk
