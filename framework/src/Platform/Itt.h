#pragma once

struct ___itt_domain;

namespace Vyk
{

/// The domain under which a tracing collector shows the framework; null when none is attached.
const ___itt_domain* TracingDomain();

}  // namespace Vyk
