#include <Vyk/Foundation/Threads/Cancellation.h>

// They stand here so that the type information is in the library alone.
Testable::~Testable() = default;
CancellableTestable::~CancellableTestable() = default;
