/*
 * Hands out shared color transforms and builds each one on its first request. The two public
 * functions check the profiles and pass the request to FindOrBuild, which finds the entry for the
 * settings and creates the transform inside it if it has none yet. Two locks work in turn: that of
 * the cache guards the entries and the use count for a moment, that of the entry is held during
 * the build. Threads that want the same transform thus wait for one build, while others carry on.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Color/Transforms/IccTransformCache.h>
#include <Vyk/Foundation/Framework.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Threads/Forks.h"

#include <algorithm>

using CompensateBlackPoint = VYKColorManagementTransform::CompensateBlackPoint;
using SimulatePaperAndInk = VYKColorManagementTransform::SimulatePaperAndInk;

namespace
{

/// Hash, type and layout on each side, then the settings.
ICCTransformCache::Key MakeKey(const ColorProfileInfo& input, const ColorProfileInfo& output,
                               const ColorProfileInfo& display, RenderingIntent intent,
                               CompensateBlackPoint blackPointCompensation, ApplySoftProofing softProofing,
                               SimulatePaperAndInk paperAndInk)
{
    // Profiles are told apart by their hash, not by their address. Every setting that reaches
    // Create must be in the key, or two different requests would share one transform.
    return {input.profile->GetHash(),
            input.sampleType,
            input.sampleLayout,
            output.profile->GetHash(),
            output.sampleType,
            output.sampleLayout,
            display.profile ? display.profile->GetHash() : 0,
            display.sampleType,
            display.sampleLayout,
            static_cast<int>(intent),
            static_cast<int>(blackPointCompensation),
            static_cast<int>(softProofing),
            static_cast<int>(paperAndInk)};
}

// Null while there is no framework instance, so callers must check it.
ICCTransformCache* GetCache()
{
    Vyk::ScopedFramework* instance = Vyk::ScopedFramework::GetInstance();
    return instance ? &instance->GetICCTransformCache() : nullptr;
}

}  // namespace

// The callback constructs a new cache in the same storage without destroying the old members,
// since a mutex may be held by a thread that does not exist after the fork. The constructor
// thereby registers the callback again for the same address.
ICCTransformCache::ICCTransformCache()
{
    // Another thread may have been building a transform.
    Vyk::OnFork(this, [this] { new (this) ICCTransformCache; });
}

// The callback has captured this, so it must not outlive the cache.
ICCTransformCache::~ICCTransformCache() { Vyk::ForgetOnFork(this); }

std::shared_ptr<VYKColorManagementTransform> ICCTransformCache::GetTransform(
    const ColorProfileInfo& inputInfo, const ColorProfileInfo& outputInfo, RenderingIntent renderingIntent,
    CompensateBlackPoint blackPointCompensation)
{
    const auto fail = [](const char* format) {
        return Vyk::FailFmt<nullptr>(format, "ICCTransformCache::GetTransform");
    };
    ICCTransformCache* cache = GetCache();
    if (!cache) return fail("{} - ICC transform cache not initialized, cannot provide color transform");
    if (!inputInfo.profile || !outputInfo.profile)
        return fail("{}: At least one of the profiles needed for the regular transform is invalid");
    // FindOrBuild asks only the input profile for the API, so the others must agree with it.
    const VYKColorManagementAPI_ID api = inputInfo.profile->GetAPI_ID();
    if (outputInfo.profile->GetAPI_ID() != api) return fail("{}: inconsistent APIs");

    // Type and layout of the display are part of the key even when there is none. Fixed values let
    // equal requests find the same entry.
    const ColorProfileInfo noDisplay{nullptr, Vyk::kSampleType8u, Vyk::kSampleLayoutBGRA_Interlaced};
    if (auto transform =
            cache->FindOrBuild(inputInfo, outputInfo, noDisplay, renderingIntent, blackPointCompensation,
                               ApplySoftProofing::No, SimulatePaperAndInk::No))
        return transform;
    return fail("{} - failed initializing color transform");
}

std::shared_ptr<VYKColorManagementTransform> ICCTransformCache::GetTransformSoftProof_throws(
    const ColorProfileInfo& inputInfo, const ColorProfileInfo& proofInfo, const ColorProfileInfo& displayInfo,
    RenderingIntent renderingIntent, CompensateBlackPoint blackPointCompensation,
    SimulatePaperAndInk softProofingPaperAndInk)
{
    ICCTransformCache* instance = GetCache();
    VYK_PRECONDITION(instance && "ICC transform cache not initialized, cannot provide color transform");
    VYK_PRECONDITION(inputInfo.profile && proofInfo.profile && displayInfo.profile &&
                     "At least one of profiles needed for the soft-proofing transform is invalid");
    const VYKColorManagementAPI_ID iIdAPI = inputInfo.profile->GetAPI_ID();
    VYK_PRECONDITION(iIdAPI == proofInfo.profile->GetAPI_ID() && iIdAPI == displayInfo.profile->GetAPI_ID() &&
                     "Inconsistent APIs in soft-proofing mode");

    // The proof profile takes the place of the output, and the display is a third side.
    auto transform =
        instance->FindOrBuild(inputInfo, proofInfo, displayInfo, renderingIntent, blackPointCompensation,
                              ApplySoftProofing::Yes, softProofingPaperAndInk);
    VYK_CONDITION(transform && "Failed initializing color transform for soft-proofing");
    return transform;
}

std::shared_ptr<ICCTransformCache::Entry> ICCTransformCache::GetEntry(const Key& key)
{
    // Photographs may each have a profile of their own, and a transform takes up to a megabyte.
    constexpr std::size_t kMostEntries = 64;
    const auto getLastUse = [](const auto& keyAndEntry) { return keyAndEntry.second.lastUse; };
    const ScopeLocker locker(lock_);
    // A new key creates its entry here. It gets the highest use count before the search, so with
    // 65 entries the one unused for longest goes, and never this one. The reference must survive
    // the erasing of another element, which the type of entries_ has to grant.
    KeptEntry& kept = entries_[key];
    kept.lastUse = ++useCount_;
    if (entries_.size() > kMostEntries) entries_.erase(std::ranges::min_element(entries_, {}, getLastUse));
    return kept.entry;
}

/// Outside the lock of the cache, since a profile can take its time. After a failure the next request tries
/// again, as there may only have been no memory.
std::shared_ptr<VYKColorManagementTransform> ICCTransformCache::FindOrBuild(
    const ColorProfileInfo& input, const ColorProfileInfo& output, const ColorProfileInfo& display,
    RenderingIntent intent, CompensateBlackPoint blackPointCompensation, ApplySoftProofing softProofing,
    SimulatePaperAndInk paperAndInk)
{
    // The shared pointer keeps the entry and its mutex alive if other requests push it out of the
    // cache during the build. The caller still gets its transform, but the next request for this
    // key builds a new one.
    const std::shared_ptr<Entry> entry =
        GetEntry(MakeKey(input, output, display, intent, blackPointCompensation, softProofing, paperAndInk));
    const std::lock_guard guard(entry->mutex);
    // Whoever waited for the mutex during a successful build finds the result here.
    if (entry->transform) return entry->transform;
    std::shared_ptr transform = VYKColorManagementTransform::GetNewInstance(input.profile->GetAPI_ID());
    if (!transform ||
        !transform->Create(input, output, display, intent, blackPointCompensation, softProofing, paperAndInk))
        return nullptr;
    return entry->transform = std::move(transform);
}
