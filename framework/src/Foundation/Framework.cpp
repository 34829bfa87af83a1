/*
 * Owns the framework's shared services and hands them out through one object per process. Two
 * atomic pointers publish it: one says whether a framework exists now, the other leads to the
 * services and stays set after the end. Shutdown therefore has two stages: End stops the pool and
 * the tracing, while the services stay in memory for threads that still ask for them. The getters
 * go through the second pointer and need a framework to have been built before.
 */
#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Color/Transforms/IccTransformCache.h>
#include <Vyk/Core/CStyle/VYKTileImage.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Threads/ThreadPool.h>
#include <Vyk/Foundation/Version.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>
#include <Vyk/Metadata/Query/CameraBodyBlackList.h>
#include <Vyk/PixelProcessing/ImageTools/ScopedIpp.h>

#include "BuildSettings.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Memory/LargeMemory.h"
#include "Platform/EventTracing.h"

#include <atomic>
#include <optional>
#include <ostream>
#include <sstream>
#include <stdexcept>

namespace Vyk
{

namespace
{

constinit std::atomic<ScopedFramework*> instance{nullptr};

}  // namespace

// Built in this order, destroyed in the reverse one.
struct ScopedFramework::Impl
{
    Impl(unsigned workerCount, const std::string& dataDir)
        : executionThreadPool("Tiled Execution Pooled Thread", workerCount),
          makerNoteParserProvider(dataDir),
          cameraBodyProvider(dataDir)
    {
        // Switched off again in End.
        KeepReturnedMemory(true);
        VYKColorManagementProfile::InitializeGlobals(VYKColorManagementAPI_ID::LCMS);
    }

    /// Tasks that run may ask the framework object for any service until they end.
    void End()
    {
        // The pool stops first, while the instance is still set, because its tasks may ask for it.
        executionThreadPool.Stop();
        instance = nullptr;
        traceProvider.reset();
        KeepReturnedMemory(false);
    }

    /// Threads that were given the framework object may ask for services when its host has freed it. Hidden,
    /// or two copies of the library in one process would share it.
    [[gnu::visibility("hidden")]] static inline constinit std::atomic<Impl*> current{nullptr};

    // Optional so that End can close the tracing while the rest of the object lives on.
    std::optional<TraceProvider> traceProvider{std::in_place};
    CameraBodyBlackList blackList;
    ThreadPool executionThreadPool;
    ICCTransformCache iccTransformCache;
    MakerNoteParserProvider makerNoteParserProvider;
    CameraBodyProvider cameraBodyProvider;
    ScopedIpp ippScope;
};

ScopedFramework::ScopedFramework(unsigned workerCount, const std::string& dataDir,
                                 IFrameworkObserver* observer)
{
    if (instance) throw std::runtime_error("multiple instances are not allowed");
    impl_ = std::make_unique<Impl>(workerCount, dataDir);
    // Set before the instance, so that a thread that sees the instance also finds its services.
    Impl::current = impl_.get();
    instance = this;
    try
    {
        std::ostringstream version;
        LogVersion(version);
        LogInfoFmt("{}", version.str());
        if (observer) observer->OnFrameworkCreated();
    }
    catch (...)
    {
        // The destructor does not run for a constructor that throws. Without this call the
        // instance would keep pointing to the failed object and block each later one.
        impl_->End();
        throw;
    }
}

ScopedFramework::~ScopedFramework()
{
    impl_->End();
    // Other threads may still use its services, above all while the process ends.
    static std::atomic<Impl*> last{nullptr};
    // Frees the services of the framework that ended before, not these: with A and then B, A's go
    // when B ends, and B's stay until the process ends. The plain pointer keeps static destruction
    // from deleting them.
    delete last.exchange(impl_.release());
}

ScopedFramework* ScopedFramework::GetInstance() { return instance; }

// Does not use impl_, which is empty once the destructor has released it.
CameraBodyBlackList& ScopedFramework::GetCameraBodyBlackList() { return Impl::current.load()->blackList; }

ThreadPool& ScopedFramework::GetExecutionThreadPool() { return Impl::current.load()->executionThreadPool; }

ICCTransformCache& ScopedFramework::GetICCTransformCache() { return Impl::current.load()->iccTransformCache; }

MakerNoteParserProvider& ScopedFramework::GetMakerNoteParserProvider()
{
    return Impl::current.load()->makerNoteParserProvider;
}

CameraBodyProvider& ScopedFramework::GetCameraBodyProvider()
{
    return Impl::current.load()->cameraBodyProvider;
}

// The destructor does not call this, since it throws; whoever wants the check calls it after
// deleting the images.
void ScopedFramework::SanityChecksOnClosure_throws()
{
    const int count = VYKTileImage::GetInstancesCount();
    if (count != 0)
        throw std::runtime_error(fmt::format("Memory leak: {} VYKTileImage(s) have not been deleted", count));
}

// Ends without a line break, as the constructor logs the whole text as one message.
std::ostream& ScopedFramework::LogVersion(std::ostream& stream)
{
    return stream << "Framework : " << std::endl
                  << "\t- Public version      : " << GetFrameworkVersionString() << std::endl
                  << "\t- Product name        : " << VYK_PRODUCT_NAME << std::endl
                  << "\t- Company name        : " << VYK_COMPANY_NAME << std::endl
                  << "\t- Legal copyright     : " << VYK_LEGAL_COPYRIGHT << std::endl
                  << "\t- Legal trademark     : " << VYK_LEGAL_TRADEMARK << std::endl
                  << "\t- Internal version    : " << GetFrameworkInternalVersionString();
}

}  // namespace Vyk
