/*
 * Hands trace events to a single listener while at least one provider lives. Providers, listener
 * and level share one session behind a mutex, and each change to them also updates an atomic level
 * that can be tested without the lock.
 */
#include "Platform/EventTracing.h"

#include <atomic>
#include <cstring>
#include <memory>
#include <mutex>

namespace Vyk
{

namespace
{

using TraceListener = std::function<void(const TraceEvent&)>;

struct TraceSession
{
    std::mutex mutex;
    int providers = 0;
    int level = 0;
    std::shared_ptr<const TraceListener> listener;
};

// Never destroyed: scopes may end while the process does.
TraceSession& Session()
{
    static TraceSession& session = *new TraceSession;
    return session;
}

/// The level that is traced now, 0 for none; lets the test for it do without the lock.
constinit std::atomic<int> openLevel{0};

// The caller holds the session's mutex, so that the level always matches the state it is computed
// from.
void UpdateOpenLevel(const TraceSession& session)
{
    openLevel = session.providers > 0 && session.listener ? session.level : 0;
}

void AddProviders(int count)
{
    TraceSession& session = Session();
    const std::lock_guard guard(session.mutex);
    session.providers += count;
    UpdateOpenLevel(session);
}

}  // namespace

TraceProvider::TraceProvider() { AddProviders(1); }

TraceProvider::~TraceProvider() { AddProviders(-1); }

void SetTraceListener(TraceListener listener, int level)
{
    TraceSession& session = Session();
    const std::lock_guard guard(session.mutex);
    session.listener = listener ? std::make_shared<const TraceListener>(std::move(listener)) : nullptr;
    session.level = level;
    UpdateOpenLevel(session);
}

bool IsTraceEnabled(int level) { return level <= openLevel; }

TraceActivityId NewTraceActivityId()
{
    static std::atomic<std::uint64_t> last{0};
    // Identifiers count up from 1 and are unique within the process; the last eight bytes stay 0.
    const std::uint64_t number = ++last;
    TraceActivityId id{};
    std::memcpy(id.data(), &number, sizeof(number));
    return id;
}

void WriteTraceEvent(const TraceEvent& event)
{
    if (!IsTraceEnabled(event.level)) return;
    // The copy keeps the listener alive if another thread replaces it meanwhile. It is called
    // outside the lock, so it may itself set a listener, and several threads may be in it at once.
    std::shared_ptr<const TraceListener> listener;
    {
        TraceSession& session = Session();
        const std::lock_guard guard(session.mutex);
        listener = session.listener;
    }
    if (listener) (*listener)(event);
}

}  // namespace Vyk
