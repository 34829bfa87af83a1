/*
 * Stores the call stack of a constructed object under its address and drops it on destruction, so
 * that what is left when the library is unloaded can be printed. Constructor, destructor and
 * unload report share one registry and take its mutex for each access.
 */
#include <Vyk/Foundation/Crash/CallStack.h>
#include <Vyk/Foundation/Crash/TracedObject.h>

#include <iostream>
#include <mutex>
#include <unordered_map>

namespace Vyk
{

namespace
{

struct TracedObjectRegistry
{
    std::mutex mutex;
    std::unordered_map<const TracedObject*, std::string> traces;
};

// Never destroyed: static objects of the host may end after this library's.
TracedObjectRegistry& Registry()
{
    static TracedObjectRegistry& registry = *new TracedObjectRegistry;
    return registry;
}

/// Prints what is still alive when the library is unloaded.
struct UnloadReport
{
    ~UnloadReport()
    {
        TracedObjectRegistry& registry = Registry();
        const std::lock_guard guard(registry.mutex);
        if (registry.traces.empty()) return;
        std::cout << registry.traces.size() << " object(s) still alive" << std::endl;
        for (const auto& [object, trace] : registry.traces)
        {
            std::cout << "Trace for " << static_cast<const void*>(object) << ":" << std::endl;
            std::cout << trace << std::endl;
            std::cout << "------------------" << std::endl;
        }
    }
};

const UnloadReport unloadReport;

}  // namespace

TracedObject::TracedObject(const std::string& userInfo)
{
    // Built before the lock is taken, so walking and formatting the stack does not hold up other
    // threads.
    std::string trace = FormatStack(GetCurrentCallStack(), "") + "\nUser info: " + userInfo;
    TracedObjectRegistry& registry = Registry();
    const std::lock_guard guard(registry.mutex);
    registry.traces[this] = std::move(trace);
}

TracedObject::~TracedObject()
{
    TracedObjectRegistry& registry = Registry();
    const std::lock_guard guard(registry.mutex);
    // The entry must go now, since a later object may get the same address.
    registry.traces.erase(this);
}

}  // namespace Vyk
