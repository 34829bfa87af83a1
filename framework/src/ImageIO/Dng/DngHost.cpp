/*
 * Ties the DNG layer to the framework: its tasks run on the execution pool, a cancelled load
 * becomes an exception, and decoded samples go straight into the planes of a VYKImage.
 * ReadStage1ImageFromSpecifiedIfd checks the directory first, then creates the image, and only
 * then lets the directory decode into it.
 */
#include "ImageIO/Dng/DngHost.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Foundation/Threads/ThreadPool.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Threads/PooledTask.h"
#include "ImageIO/SizeGuard.h"
#include "Platform/Dng/DngError.h"
#include "Platform/Dng/DngIfd.h"
#include "Platform/Dng/DngPixelBuffer.h"

#include <atomic>
#include <exception>
#include <vector>

namespace
{

bool CreateImage(const dng_ifd& ifd, VYKImage& image)
{
    // The size comes from the file, so it is tested before it is cast to int and memory is
    // allocated for it.
    const Vyk::SampleType type = Vyk::GetDefaultSampleType(16);
    const Vyk::SampleLayout layout = Vyk::GetDefaultSampleLayout(static_cast<int>(ifd.fSamplesPerPixel));
    return Vyk::IsAcceptableImageSize(ifd.fImageWidth, ifd.fImageLength, type, layout) &&
           VYKImage_Create(&image, static_cast<int>(ifd.fImageWidth), static_cast<int>(ifd.fImageLength),
                           type, layout, nullptr, "");
}

dng_pixel_buffer GetPixelBuffer(VYKImage& image)
{
    // The step counts samples, not bytes: rows that lie 8192 bytes apart have a step of 4096.
    dng_pixel_buffer buffer{.width = static_cast<std::uint32_t>(image.GetWidth()),
                            .height = static_cast<std::uint32_t>(image.GetHeight()),
                            .planeCount = static_cast<std::uint32_t>(image.GetNbChannels()),
                            .rowStep = image.GetRowByteSize() / 2};
    for (std::uint32_t i = 0; i < buffer.planeCount; ++i)
        buffer.planes[i] = static_cast<std::uint16_t*>(image.GetChannelBufferAddress(i));
    return buffer;
}

}  // namespace

void dng_vyk_host::PerformTasks(std::size_t count, const std::function<void(std::size_t)>& task)
{
    Vyk::ThreadPool* const pool = Vyk::ThreadPool::ExecutionThreadPool();
    if (!pool || count < 2) return dng_host::PerformTasks(count, task);

    std::atomic<bool> hasFailed = false;
    std::exception_ptr failure;
    std::vector<std::function<bool()>> jobs;
    for (std::size_t i = 0; i < count; ++i)
        jobs.emplace_back([&, i] {
            try
            {
                // Once a task has failed, those that have not begun are skipped.
                if (!hasFailed) task(i);
            }
            catch (...)
            {
                // The exchange lets only the first failing job store its exception, so no lock is
                // needed. It is read after the jobs have been processed.
                if (!hasFailed.exchange(true)) failure = std::current_exception();
            }
            // Also after a failure, which travels through the exception pointer instead.
            return true;
        });
    const bool isDone = Vyk::ProcessWithCaller(*pool, std::move(jobs));
    // Comes before the test of isDone, so that the error of a task is not hidden by the general
    // one.
    if (failure) std::rethrow_exception(failure);
    if (!isDone) throw dng_exception(dng_error_unknown, "The execution pool was stopped.");
}

void dng_vyk_host::SniffForAbort()
{
    if (cancel_ && cancel_->Test()) throw dng_exception(dng_error_user_canceled, "The load was cancelled.");
}

bool ReadStage1ImageFromSpecifiedIfd(dng_host& host, dng_stream& stream, const dng_ifd& ifd, VYKImage& image)
{
    constexpr const char* kFunction = "dng_vyk_negative::ReadStage1ImageFromSpecifiedIfd";
    try
    {
        ifd.CheckImage(stream);
        if (!CreateImage(ifd, image))
            return Vyk::FailFmt("{}: Failed to create image {}x{}.", kFunction, ifd.fImageWidth,
                                ifd.fImageLength);
        ifd.ReadImage(host, stream, GetPixelBuffer(image));
        return true;
    }
    catch (const dng_exception& error)
    {
        // Cancelling is no error and is not logged, but the caller still has to learn of it.
        if (error.ErrorCode() != dng_error_user_canceled) Vyk::LogErrorFmt("{}: {}", kFunction, error.what());
        throw;
    }
}
