#pragma once

#include <Vyk/Color/Transforms/ColorTransform.h>
#include <Vyk/Foundation/Threads/Locks.h>

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>

/// Builds each colour transform once and shares it, and keeps those that were used last. The framework object
/// owns the cache.
class VYK_API ICCTransformCache
{
public:
    ICCTransformCache();
    ~ICCTransformCache();
    ICCTransformCache(const ICCTransformCache&) = delete;
    ICCTransformCache& operator=(const ICCTransformCache&) = delete;

    /// Null, with a logged error, when there is no such transform or no framework object.
    static std::shared_ptr<VYKColorManagementTransform> GetTransform(
        const ColorProfileInfo& inputInfo, const ColorProfileInfo& outputInfo,
        RenderingIntent renderingIntent,
        VYKColorManagementTransform::CompensateBlackPoint blackPointCompensation);

    /// Shows on the display what the printer of the proof profile would make of the input. Throws
    /// std::runtime_error where the other function answers null.
    static std::shared_ptr<VYKColorManagementTransform> GetTransformSoftProof_throws(
        const ColorProfileInfo& inputInfo, const ColorProfileInfo& proofInfo,
        const ColorProfileInfo& displayInfo, RenderingIntent renderingIntent,
        VYKColorManagementTransform::CompensateBlackPoint blackPointCompensation,
        VYKColorManagementTransform::SimulatePaperAndInk softProofingPaperAndInk);

    /// Everything that makes a transform.
    using Key = std::array<int, 13>;

private:
    struct Entry
    {
        std::mutex mutex;
        std::shared_ptr<VYKColorManagementTransform> transform;  ///< null until it is built
    };

    struct KeptEntry
    {
        std::shared_ptr<Entry> entry = std::make_shared<Entry>();
        std::uint64_t lastUse = 0;
    };

    std::shared_ptr<Entry> GetEntry(const Key& key);
    std::shared_ptr<VYKColorManagementTransform> FindOrBuild(
        const ColorProfileInfo& input, const ColorProfileInfo& output, const ColorProfileInfo& display,
        RenderingIntent intent, VYKColorManagementTransform::CompensateBlackPoint blackPointCompensation,
        ApplySoftProofing softProofing, VYKColorManagementTransform::SimulatePaperAndInk paperAndInk);

    VYKCriticalSection lock_;
    std::map<Key, KeptEntry> entries_;
    std::uint64_t useCount_ = 0;
};
