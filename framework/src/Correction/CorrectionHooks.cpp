/*
 * Stores one stop query and one notification callback for the process, each with a context pointer
 * that is passed back unchanged. Setting a hook replaces the previous one.
 */
#include <Vyk/Correction/CorrectionHooks.h>

namespace
{

template <class Hook>
struct Slot
{
    Hook hook = nullptr;
    void* context = nullptr;
};

// Initialized at compile time, so a hook set during the start-up of another file is not
// overwritten later.
constinit Slot<StopQueryHook> stopQuery;
constinit Slot<NotifyHook> notify;

}  // namespace

// Without a hook the answer is false, so work goes on.
bool CallStopQueryHook(void* record) { return stopQuery.hook && stopQuery.hook(record, stopQuery.context); }

void CallNotifyHook(void* record)
{
    if (notify.hook) notify.hook(record, notify.context);
}

void SetStopQueryHook(StopQueryHook hook, void* context) { stopQuery = {hook, context}; }
void SetNotifyHook(NotifyHook hook, void* context) { notify = {hook, context}; }
void ResetStopQueryHook() { stopQuery = {}; }
void ResetNotifyHook() { notify = {}; }
