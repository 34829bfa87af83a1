#pragma once

#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Profiling/Profiling.h>

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace Vyk
{

struct TraceField;

/// The start and stop events of one activity in the system's event trace.
class VYK_API TraceActivity
{
public:
    explicit TraceActivity(const char* event) : event_(event) {}
    TraceActivity(const TraceActivity&) = delete;
    TraceActivity& operator=(const TraceActivity&) = delete;
    ~TraceActivity();

    void Start(const std::vector<TraceField>& fields);

private:
    const char* event_;
    std::array<std::uint8_t, 16> id_{};
};

// Each scope marks its own lifetime as an activity. The first five are also scopes of the profiler.

class VYK_API ThreadGraphProfilingScope
{
public:
    ThreadGraphProfilingScope(const std::string& step, bool sequential);

private:
    ProfilingScope profiling_;
    TraceActivity activity_;
};

class VYK_API TargetProfilingScope
{
public:
    TargetProfilingScope(const std::string& step, const std::string& targetName, int scale);

private:
    ProfilingScope profiling_;
    TraceActivity activity_;
};

class VYK_API NodeProfilingScope
{
public:
    NodeProfilingScope(const std::string& step, const std::string& correction, int index, int scale,
                       const Size& inputSize, const Size& outputSize);

private:
    ProfilingScope profiling_;
    TraceActivity activity_;
};

class VYK_API CalibrationProfilingScope
{
public:
    CalibrationProfilingScope(const std::string& entity, const std::string& step);

private:
    ProfilingScope profiling_;
    TraceActivity activity_;
};

class VYK_API ImageIOProfilingScope
{
public:
    explicit ImageIOProfilingScope(const std::string& step);

private:
    ProfilingScope profiling_;
    TraceActivity activity_;
};

class VYK_API MLProfilingScope
{
public:
    MLProfilingScope(const std::string& networkName, const Size& imageSize);

private:
    TraceActivity activity_;
};

class VYK_API KorvanePreAndPostJobsProfilingScope
{
public:
    KorvanePreAndPostJobsProfilingScope(const std::string& step, const Size& imageSize);

private:
    TraceActivity activity_;
};

class VYK_API CacheProfilingScope
{
public:
    CacheProfilingScope(const std::string& step, const Size& imageSize);

private:
    TraceActivity activity_;
};

class VYK_API CoordConverterProfilingScope
{
public:
    CoordConverterProfilingScope(const std::string& action, std::uint64_t numberOfPoints);

private:
    TraceActivity activity_;
};

class VYK_API OneShotScope
{
public:
    /// The second text is recorded nowhere.
    OneShotScope(const std::string& content, const std::string& unused);

private:
    TraceActivity activity_;
};

class VYK_API TileRequestService
{
public:
    TileRequestService(const Size& imageSize, std::uint64_t imageVersion, bool isCaching,
                       std::uint64_t numberOfTiles);

private:
    TraceActivity activity_;
};

/// Reports the lifetime of an image buffer to the profiler.
class VYK_API ImageAllocationScope
{
public:
    ImageAllocationScope(const Size& size, SampleType type, SampleLayout layout, std::uint64_t bytes,
                         const std::string& label);
    ImageAllocationScope(const Size& size, SampleType type, SampleLayout layout, std::uint64_t bytes,
                         const std::vector<std::string>& labels);
    ImageAllocationScope(const ImageAllocationScope&) = delete;
    ImageAllocationScope& operator=(const ImageAllocationScope&) = delete;
    ~ImageAllocationScope();

private:
    int allocationId_;
};

}  // namespace Vyk
