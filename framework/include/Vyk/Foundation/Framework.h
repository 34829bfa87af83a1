#pragma once

#include <Vyk/Foundation/Export.h>

#include <iosfwd>
#include <memory>
#include <string>

class ICCTransformCache;

namespace Vyk
{

class CameraBodyBlackList;
class CameraBodyProvider;
class MakerNoteParserProvider;
class ThreadPool;

/// Implemented by a host that wants to know when the framework is ready.
class VYK_API IFrameworkObserver
{
public:
    virtual ~IFrameworkObserver() = default;
    virtual void OnFrameworkCreated() = 0;
};

class VYK_API IEngineObserver : public IFrameworkObserver
{
public:
    virtual void OnEngineCreated() = 0;
};

/// Owns the services of the framework. A host creates one before it uses the framework and destroys it last.
class VYK_API ScopedFramework
{
public:
    /// workerCount 0 means one thread for each hardware thread. dataDir holds the files that describe camera
    /// bodies and maker notes; without it only the built-in descriptions are used. Throws std::runtime_error
    /// while another instance is alive.
    explicit ScopedFramework(unsigned workerCount = 0, const std::string& dataDir = {},
                             IFrameworkObserver* observer = nullptr);
    ~ScopedFramework();
    ScopedFramework(const ScopedFramework&) = delete;
    ScopedFramework& operator=(const ScopedFramework&) = delete;

    /// The live framework object, or null.
    static ScopedFramework* GetInstance();

    CameraBodyBlackList& GetCameraBodyBlackList();
    ThreadPool& GetExecutionThreadPool();
    ICCTransformCache& GetICCTransformCache();
    MakerNoteParserProvider& GetMakerNoteParserProvider();
    CameraBodyProvider& GetCameraBodyProvider();

    /// Writes product, company and version, a line each.
    static std::ostream& LogVersion(std::ostream& stream);

    /// Throws std::runtime_error when tiled images are still alive.
    static void SanityChecksOnClosure_throws();

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

}  // namespace Vyk
