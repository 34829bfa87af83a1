#pragma once

#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace Vyk
{

class Size;

/// Names of the steps of an algorithm, for labels.
enum class ProfilingStep : int
{
    AlgorithmExecutionStarts = 0,
    AlgorithmExecutionStops = 1,
    ComputeInputROI = 2,
    CreateCopySubImageSync = 3,
    Execute = 4,
    CreateMultiVYKImageLocal = 5,
    Paste = 6,
    CreateMultiVYKImageWriteView = 7,
    CreateOutput = 8,
    ExecuteFullImage = 9,
};

/// Empty for a number without a step.
VYK_API const char* ToString(ProfilingStep step);

/// Neither removes what was recorded before.
VYK_API void StartProfiling();
VYK_API void StopProfiling();
VYK_API void ClearProfilingEvents();

/// Id of the innermost scope that is open on the calling thread, or 0.
VYK_API int GetCurrentProfiledTaskId();

/// Records its own lifetime. Costs next to nothing while profiling is off.
class VYK_API ProfilingScope
{
public:
    /// Below the current scope of the thread.
    explicit ProfilingScope(std::initializer_list<std::string_view> labels);
    explicit ProfilingScope(std::vector<std::string>&& labels);

    /// Below a scope of another thread.
    ProfilingScope(int parentId, std::initializer_list<std::string_view> labels);
    ProfilingScope(int parentId, std::vector<std::string>&& labels);

    ProfilingScope(const ProfilingScope&) = delete;
    ProfilingScope& operator=(const ProfilingScope&) = delete;
    ~ProfilingScope();

    /// 0 when profiling was off at the beginning.
    int GetId() const { return id_; }

private:
    int id_ = 0;
    int previousTaskId_ = 0;
};

/// Answers the id to give to RecordImageDeallocation; 0 while profiling is off.
VYK_API int RecordImageAllocation(const Size& size, SampleType type, SampleLayout layout, std::uint64_t bytes,
                                  const std::vector<std::string>& labels);
VYK_API void RecordImageDeallocation(int allocationId);

}  // namespace Vyk
