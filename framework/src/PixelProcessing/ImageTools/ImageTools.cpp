/*
 * Builds the tool objects and keeps a shared one. CreateImageTools hands out a new object on each
 * call, while GetImageToolsInstance builds the shared one on first use. ReleaseImageToolsInstance
 * destroys it under the same mutex, so pointers fetched earlier dangle, and the next request
 * builds another.
 */
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Threads/Forks.h"
#include "PixelProcessing/ImageTools/ImageToolsC.h"
#include "PixelProcessing/ImageTools/ImageToolsIPP.h"

#include <mutex>

namespace
{

struct SharedTools
{
    SharedTools() { Vyk::LockOnFork(mutex); }

    std::mutex mutex;
    std::unique_ptr<const ImageTools> tools;
};

SharedTools& GetSharedTools()
{
    // Never deleted, so the mutex given to LockOnFork outlives the destructors of all statics.
    static SharedTools& shared = *new SharedTools;
    return shared;
}

}  // namespace

ImageTools::~ImageTools() = default;

std::string ImageTools::GetLibraryType() const { return "Static Lib"; }

const ImageTools* ImageTools::Create(ImplementationType type, const bool&)
{
    switch (type)
    {
        case ImplementationType::Portable: return new ImageToolsC;
        case ImplementationType::IPP: return new ImageToolsIPP;
        default: return nullptr;
    }
}

ImageTools::ImplementationType ImageTools::GetBestImplementationType() { return ImplementationType::IPP; }

ImageTools::ImplementationType ImageTools::GetDefaultImplementationType()
{
    return ImplementationType::Portable;
}

bool ImageTools::IsImplementationAvailable(ImplementationType type)
{
    return type == ImplementationType::Portable || type == ImplementationType::IPP;
}

// A type other than Portable becomes IPP, so the nullptr of Create cannot come out here.
const ImageTools* CreateImageTools(ImageTools::ImplementationType type, bool prefillColourTables, bool)
{
    using enum ImageTools::ImplementationType;
    return ImageTools::Create(type == Portable ? Portable : IPP, prefillColourTables);
}

const ImageTools* GetImageToolsInstance()
{
    SharedTools& shared = GetSharedTools();
    const std::lock_guard lock(shared.mutex);
    // Tested under the lock, or two threads could each build an instance and one would lose its
    // object.
    if (!shared.tools)
        shared.tools.reset(CreateImageTools(ImageTools::GetBestImplementationType(), false, true));
    return shared.tools.get();
}

void ReleaseImageToolsInstance()
{
    SharedTools& shared = GetSharedTools();
    const std::lock_guard lock(shared.mutex);
    shared.tools.reset();
}
