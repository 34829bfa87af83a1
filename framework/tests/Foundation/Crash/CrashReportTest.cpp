/*
 * Replaces the crash-report client's C functions with stubs that record their arguments in one
 * shared list, so that calls and their order can be compared without a real client. One test
 * checks the full list over the lifetime of a client object. The other runs each configuration in
 * a child process and reads from its stderr whether a client exists, whether a SIGABRT handler is
 * in place and how many lines were logged.
 */
#include <Vyk/Foundation/Crash/CrashReport.h>
#include <Vyk/Foundation/Files/FileSystem.h>

#include "Platform/CrashClient.h"
#include "Support/LogCapture.h"

#include <csignal>
#include <cstdlib>
#include <string>
#include <vector>

#include <gmock/gmock.h>

using namespace Vyk;

// A crash-report client that notes its calls.
namespace
{

std::vector<std::string> calls;
// Returned by the sentry_init stub; the last test uses 1 for a start that fails.
int startResult = 0;

bool LocalHandlerIsInstalled()
{
    struct sigaction action = {};
    sigaction(SIGABRT, nullptr, &action);
    // SIG_DFL is a null handler, so the default action does not count as installed.
    return (action.sa_flags & SA_ONSTACK) != 0 && action.sa_sigaction != nullptr;
}

}  // namespace

// Null is enough here because no stub looks at the options pointer.
sentry_options_s* sentry_options_new() { return nullptr; }
void sentry_options_set_dsn(sentry_options_s*, const char* endpoint) { calls.push_back(endpoint); }
void sentry_options_set_handler_path(sentry_options_s*, const char* path) { calls.push_back(path); }
void sentry_options_set_database_path(sentry_options_s*, const char* path) { calls.push_back(path); }
int sentry_init(sentry_options_s*)
{
    calls.push_back("start");
    return startResult;
}
void sentry_set_transaction(const char* transaction) { calls.push_back(transaction); }
void sentry_set_tag(const char* key, const char* value) { calls.push_back(std::string(key) + "=" + value); }
int sentry_close()
{
    calls.push_back("close");
    return 0;
}

TEST(CrashReport, StartsAndStopsTheClient)
{
    calls.clear();
    {
        // The inner scope ends the client before the list is compared, since "close" is expected
        // as its last entry.
        const VYKSentry client("https://reports", "Host");
    }
    const std::string folder = GetAppDir();
    EXPECT_THAT(calls, testing::ElementsAre("https://reports", folder + "crashpad_handler",
                                            folder + "/.sentry-native-Host", "start", "init",
                                            "hostname=" + GetHostName().substr(0, 200),
                                            testing::StartsWith("revision="), "close"));
}

TEST(CrashReport, CrashesAreHandledHereWithoutAClient)
{
    // Each in a process of its own, since the handler stays.
    const auto started = [](const char* variable, int result) {
        if (variable) setenv(variable, "", 1);
        startResult = result;
        VykTest::LogCapture log;
        const auto client = InitFWKSentry("Host");
        std::fprintf(stderr, "client %d, handler %d, %zu messages", client != nullptr,
                     LocalHandlerIsInstalled(), log.Lines().size());
        // Leaves without running exit handlers or static destructors; stderr is unbuffered, so the
        // line above is already written.
        std::_Exit(0);
    };
    EXPECT_EXIT(started(nullptr, 0), testing::ExitedWithCode(0), "client 0, handler 1, 0 messages");
    EXPECT_EXIT(started("ACTIVATE_SENTRY", 0), testing::ExitedWithCode(0), "client 1, handler 0, 0 messages");
    // A failed start still yields a client object, but the local handler takes over and one
    // message is logged.
    EXPECT_EXIT(started("ACTIVATE_SENTRY", 1), testing::ExitedWithCode(0), "client 1, handler 1, 1 messages");
}
