/*
 * Starts the crash-report client when the environment asks for it, and installs the library's own
 * crash handler when it does not, or when the client is absent or fails to start. InitFWKSentry
 * makes the choice. The object it returns closes the client when destroyed, so the caller must
 * keep it as long as reports are wanted; null means that the library's own handler is in place.
 */
#include <Vyk/Foundation/Crash/CrashHandler.h>
#include <Vyk/Foundation/Crash/CrashReport.h>
#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/Version.h>

#include "BuildSettings.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Platform/CrashClient.h"

#include <cstdlib>

#include <unistd.h>

namespace Vyk
{

namespace
{

void SetCrashReportTag(const char* key, const std::string& value)
{
    constexpr std::size_t kMaximumLength = 200;
    // An empty value sets no tag. A longer one keeps its first 200 bytes: of 250, the last 50 are
    // dropped.
    if (!value.empty()) sentry_set_tag(key, value.substr(0, kMaximumLength).c_str());
}

bool StartClient(const std::string& endpoint, const std::string& name)
{
    sentry_options_s* const options = sentry_options_new();
    sentry_options_set_dsn(options, endpoint.c_str());
    sentry_options_set_handler_path(options, MakePath(GetAppDir(), "crashpad_handler", "").c_str());
    sentry_options_set_database_path(options, (GetAppDir() + "/.sentry-native-" + name).c_str());
    // sentry_init takes over the options, even when it fails, so they are not freed here.
    const bool started = sentry_init(options) == 0;
    sentry_set_transaction("init");
    SetCrashReportTag("hostname", GetHostName());
    SetCrashReportTag("revision", GetFrameworkInternalVersionString());
    return started;
}

}  // namespace

VYKSentry::VYKSentry(const std::string& endpoint, const std::string& name)
{
    if (!HasCrashClient())
        LogWarningFmt("Crash reporting is not part of this build. Crashes leave a minidump.");
    else if (!StartClient(endpoint, name))
        LogWarningFmt("The crash-report client did not start. Crashes leave a minidump.");
    else
        return;
    ActivateCrashHandler(nullptr);
}

VYKSentry::~VYKSentry()
{
    if (HasCrashClient()) sentry_close();
}

std::unique_ptr<const VYKSentry> InitFWKSentry(const std::string& name)
{
    // Only the presence of the variable counts: a value of 0 activates the client too.
    if (std::getenv("ACTIVATE_SENTRY"))
        return std::make_unique<const VYKSentry>(VYK_CRASH_REPORT_ENDPOINT, name);
    ActivateCrashHandler(nullptr);
    return nullptr;
}

std::string GetHostName()
{
    // The array starts as zeros and its last byte is never offered, so a truncated name still
    // ends.
    char name[256] = {};
    return gethostname(name, sizeof(name) - 1) == 0 ? name : "unknown";
}

}  // namespace Vyk
