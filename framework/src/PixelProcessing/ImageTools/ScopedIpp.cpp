#include <Vyk/Foundation/Text/TextFormat.h>
#include <Vyk/PixelProcessing/ImageTools/ScopedIpp.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Platform/Ipp/ipp.h"

#include <atomic>
#include <stdexcept>

namespace Vyk
{

ScopedIpp::ScopedIpp()
{
    // A failed attempt is not repeated.
    static std::atomic<bool> attempted{false};
    if (attempted.exchange(true)) return;

    const IppStatus status = ippInit();
    LogInfoFmt("Using IPP version {}", GetIPPVersion());
    if (status > 0)
        LogWarningFmt("{}: warning while initializing IPP libs ({} [error code {}])", VYK_FUNCTION,
                      ippGetStatusString(status), status);
    if (status < 0)
        throw std::runtime_error(fmt::format("{}: error while initializing IPP libs ({} [error code {}])",
                                             VYK_FUNCTION, ippGetStatusString(status), status));
}

ScopedIpp::~ScopedIpp() = default;

std::string GetIPPVersion()
{
    const IppLibraryVersion& version = *ippGetLibVersion();
    return Format("%s %s %s (%d.%d.%d.%d)", version.Name, version.Version, version.BuildDate, version.major,
                  version.minor, version.majorBuild, version.build);
}

}  // namespace Vyk
