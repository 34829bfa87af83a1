#pragma once

#include <Vyk/Foundation/Profiling/ActivityScopes.h>
#include <Vyk/Foundation/Threads/ProgressBlock.h>
#include <Vyk/ImageIO/ImageStatus.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FileLog.h"

#include <exception>

namespace Vyk
{

class Image;

void SetLoadStatus(ImageStatus* status, const ProgressBlock& block, const std::exception* error);

/// Records the load and completes the block, unless the image is null. Releases the image when that throws.
Image* CompleteLoad(Image* loaded, const std::string& path, ProgressBlock& block);

/// Runs a load in a progress block of its own. The status also tells what it throws.
template <class Load>
Image* RunLoad(const std::string& step, const std::string& path, ImageStatus* status, Progress* progress,
               const Load& load)
{
    const FileLogScope log(path, FileLogScope::Errors::Causes,
                           progress ? progress->GetCancellationTest() : nullptr);
    const auto run = [&] {
        const ImageIOProfilingScope scope(step);
        ProgressBlock block(progress, "Vyk::" + step + "::<lambda_1>::operator ()", 1.0);
        const DebugVarBlock_T variables(block, "path", path);
        LogDebugFmt("{}: Image file '{}'.", block.Name(), path);
        try
        {
            return CompleteLoad(load(block), path, block);
        }
        catch (const std::exception& error)
        {
            SetLoadStatus(status, block, &error);
            throw;
        }
        catch (...)
        {
            SetLoadStatus(status, block, nullptr);
            throw;
        }
    };
    return CallAndLogExceptions("LoadImage", run).value_or(nullptr);
}

}  // namespace Vyk
