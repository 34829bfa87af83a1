#pragma once

// The calls of the crash-report client. A host that wants its reports links the client; without it these
// functions are null.

struct sentry_options_s;

extern "C" {
[[gnu::weak]] sentry_options_s* sentry_options_new();
[[gnu::weak]] void sentry_options_set_dsn(sentry_options_s* options, const char* endpoint);
[[gnu::weak]] void sentry_options_set_handler_path(sentry_options_s* options, const char* path);
[[gnu::weak]] void sentry_options_set_database_path(sentry_options_s* options, const char* path);
[[gnu::weak]] int sentry_init(sentry_options_s* options);
[[gnu::weak]] void sentry_set_transaction(const char* transaction);
[[gnu::weak]] void sentry_set_tag(const char* key, const char* value);
[[gnu::weak]] int sentry_close();
}

namespace Vyk
{

/// True when the process has all of the functions above.
inline bool HasCrashClient()
{
    return sentry_options_new && sentry_options_set_dsn && sentry_options_set_handler_path &&
           sentry_options_set_database_path && sentry_init && sentry_set_transaction && sentry_set_tag &&
           sentry_close;
}

}  // namespace Vyk
