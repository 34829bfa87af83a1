/*
 * Marks a stretch of work for as long as a scope object lives. Several scopes feed two records at
 * once, a ProfilingScope and a trace activity, while others feed the trace alone and
 * ImageAllocationScope only the profiling events. Constructors start the activity when tracing is
 * on, and the destructor of TraceActivity writes the matching stop. Field lists are built after
 * the check for tracing, so a disabled trace does not pay for them.
 */
#include <Vyk/Foundation/Profiling/ActivityScopes.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Platform/EventTracing.h"

namespace Vyk
{

TraceActivity::~TraceActivity()
{
    if (!IsTraceEnabled()) return;
    // An exception that leaves a destructor ends the program, so a failed write is logged instead.
    CallAndLogExceptions("Vyk::TraceActivity::~TraceActivity", [this] {
        WriteTraceEvent({event_, TraceOpcode::Stop, id_, {}});
    });
}

// Does not ask whether tracing is on; the callers do that before they build the fields.
void TraceActivity::Start(const std::vector<TraceField>& fields)
{
    // Kept in the object so that the stop event carries the same id as the start, which is what
    // pairs the two.
    id_ = NewTraceActivityId();
    WriteTraceEvent({event_, TraceOpcode::Start, id_, fields});
}

ThreadGraphProfilingScope::ThreadGraphProfilingScope(const std::string& step, bool sequential)
    : profiling_({"ThreadGraph", step}), activity_("ThreadGraph")
{
    // The flag goes out as the number 0 or 1.
    if (IsTraceEnabled()) activity_.Start({{"step", step}, {"sequential", std::int32_t(sequential)}});
}

// The step appears in the trace only; the profiling labels hold the target name and the scale.
TargetProfilingScope::TargetProfilingScope(const std::string& step, const std::string& targetName, int scale)
    : profiling_({"Target", targetName, std::to_string(scale)}), activity_("Target")
{
    if (IsTraceEnabled()) activity_.Start({{"step", step}, {"targetName", targetName}, {"scale", scale}});
}

// The two records differ: index is found in the profiling labels only, the image sizes in the
// trace only.
NodeProfilingScope::NodeProfilingScope(const std::string& step, const std::string& correction, int index,
                                       int scale, const Size& inputSize, const Size& outputSize)
    : profiling_({"Node", step, correction, std::to_string(index), std::to_string(scale)}), activity_("Node")
{
    if (!IsTraceEnabled()) return;
    activity_.Start({{"step", step},
                     {"correction", correction},
                     {"scale", scale},
                     {"inputWidth", inputSize.GetWidth()},
                     {"inputHeight", inputSize.GetHeight()},
                     {"outputWidth", outputSize.GetWidth()},
                     {"outputHeight", outputSize.GetHeight()}});
}

CalibrationProfilingScope::CalibrationProfilingScope(const std::string& entity, const std::string& step)
    : profiling_({"Calibration", entity, step}), activity_("Calibration")
{
    if (IsTraceEnabled()) activity_.Start({{"entity", entity}, {"step", step}});
}

ImageIOProfilingScope::ImageIOProfilingScope(const std::string& step)
    : profiling_({"ImageIO", step}), activity_("ImageIO")
{
    if (IsTraceEnabled()) activity_.Start({{"step", step}});
}

namespace
{

// Serves the scopes whose activity carries one text and an image size. Here name is the key under
// which the text is written, so it differs from scope to scope.
void StartWithSize(TraceActivity& activity, const char* name, const std::string& text, const Size& size)
{
    if (!IsTraceEnabled()) return;
    activity.Start({{name, text}, {"imageWidth", size.GetWidth()}, {"imageHeight", size.GetHeight()}});
}

}  // namespace

MLProfilingScope::MLProfilingScope(const std::string& networkName, const Size& imageSize)
    : activity_("MLProfilingJob")
{
    StartWithSize(activity_, "networkName", networkName, imageSize);
}

KorvanePreAndPostJobsProfilingScope::KorvanePreAndPostJobsProfilingScope(const std::string& step,
                                                                         const Size& imageSize)
    : activity_("KorvanePrePostJob")
{
    StartWithSize(activity_, "step", step, imageSize);
}

CacheProfilingScope::CacheProfilingScope(const std::string& step, const Size& imageSize)
    : activity_("CacheImage")
{
    StartWithSize(activity_, "step", step, imageSize);
}

CoordConverterProfilingScope::CoordConverterProfilingScope(const std::string& action,
                                                           std::uint64_t numberOfPoints)
    : activity_("CoordConverter")
{
    if (IsTraceEnabled()) activity_.Start({{"action", action}, {"nbPoints", numberOfPoints}});
}

// The second argument is accepted but does not reach the trace.
OneShotScope::OneShotScope(const std::string& content, const std::string&) : activity_("OneShot")
{
    if (IsTraceEnabled()) activity_.Start({{"content", content}});
}

TileRequestService::TileRequestService(const Size& imageSize, std::uint64_t imageVersion, bool isCaching,
                                       std::uint64_t numberOfTiles)
    : activity_("TileRequestService")
{
    if (!IsTraceEnabled()) return;
    activity_.Start({{"imageWidth", imageSize.GetWidth()},
                     {"imageHeight", imageSize.GetHeight()},
                     {"isCaching", isCaching},
                     {"imageVersion", imageVersion},
                     {"numberOfTile", numberOfTiles}});
}

// Wraps the single label in a list and leaves the recording to the other constructor.
ImageAllocationScope::ImageAllocationScope(const Size& size, SampleType type, SampleLayout layout,
                                           std::uint64_t bytes, const std::string& label)
    : ImageAllocationScope(size, type, layout, bytes, std::vector{label})
{
}

// The id is 0 when profiling is off, and the destructor then records nothing. Otherwise it links
// the later release to this allocation.
ImageAllocationScope::ImageAllocationScope(const Size& size, SampleType type, SampleLayout layout,
                                           std::uint64_t bytes, const std::vector<std::string>& labels)
    : allocationId_(RecordImageAllocation(size, type, layout, bytes, labels))
{
}

// The release is recorded only if profiling is still on at this point.
ImageAllocationScope::~ImageAllocationScope() { RecordImageDeallocation(allocationId_); }

}  // namespace Vyk
