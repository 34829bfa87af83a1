#include "Platform/Itt.h"

// The instrumentation API's entry for domains. A host that links the API exports it; a collector fills it.
extern "C" [[gnu::weak]] ___itt_domain* (*__itt_domain_create_ptr__3_0)(const char* name);

namespace Vyk
{

namespace
{

const ___itt_domain* CreateDomain()
{
    const bool present = &__itt_domain_create_ptr__3_0 && __itt_domain_create_ptr__3_0;
    return present ? __itt_domain_create_ptr__3_0("Vyk.Framework") : nullptr;
}

const ___itt_domain* const domain = CreateDomain();

}  // namespace

const ___itt_domain* TracingDomain() { return domain; }

}  // namespace Vyk
