/*
 * Shows that a failed load is reported both in its status and through the log callback, and that
 * the jobs of a thread pool can share one image. Host installs the callback before it creates the
 * framework, so it is in place when the load fails.
 */
#include <Vyk/Core/Color.h>
#include <Vyk/Foundation/Log/Log.h>
#include <Vyk/Foundation/Threads/ThreadPool.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/ImageStatus.h>
#include <Vyk/ImageIO/LoadImage.h>

#include "Example.h"

#include <cmath>
#include <cstdio>
#include <functional>
#include <vector>

namespace
{

std::string errors;

/// Called for messages of all levels, by any thread, but by one at a time.
void KeepErrors(const char*, Vyk::LogLevel level, const char* format, va_list arguments)
{
    if (level < Vyk::LogLevel::Error) return;
    char text[10000];
    // Cuts a longer message to 9999 characters and still ends it with a zero.
    std::vsnprintf(text, sizeof text, format, arguments);
    errors += text;
}

void FailuresReachStatusAndLog()
{
    Vyk::ImageStatus status;
    const Vyk::SharedPtr image(
        Vyk::LoadInfoImage("absent.jpg", Vyk::ExifLoadingOptionsFull(), &status, nullptr));
    REQUIRE(!image && status.code == Vyk::ImageStatusCode::LoadInfoError);
    REQUIRE(!status.message.empty() && errors.find(status.message) != errors.npos);
}

void ShareAnImageBetweenThreads(Vyk::ThreadPool& pool)
{
    const Vyk::SharedPtr<Vyk::Image> image = MakePhotograph();
    std::vector<std::function<bool()>> jobs;
    // Each job holds a reference of its own to the image.
    for (int y = 0; y < kHeight; y += 25)
        jobs.emplace_back([y, mine = Vyk::Ref<const Vyk::Image>(image.Get())] {
            // The picture's green equals its row, so y = 50 comes back as 50 / 255 and rounds to
            // 50.
            Vyk::Color color = Vyk::Color::sRGB_Black();
            return mine->GetColorAtPoint(100, y, 0, color) == 1 && std::lround(255 * color.Green()) == y;
        });
    REQUIRE(pool.Process(std::move(jobs), 0));
}

void Host()
{
    Vyk::SetLoggingToUseCallback(KeepErrors);
    Vyk::ScopedFramework framework;
    FailuresReachStatusAndLog();
    ShareAnImageBetweenThreads(framework.GetExecutionThreadPool());
}

}  // namespace

int main() { return RunWithoutFramework(Host); }
