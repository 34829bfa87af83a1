/*
 * Initializes the IPP libraries once for the process and turns their version and status codes into
 * text. The first ScopedIpp to be constructed does the work and logs the result of GetIPPVersion;
 * later ones return at once, and the destructor has no code of its own to undo it.
 * GetIppStatusErrorMessage uses no state and needs no ScopedIpp.
 */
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
    // The exchange sets the flag and yields its old value in one step, so only one thread goes on.
    // The flag stays set after a failure, so later constructors do not throw.
    if (attempted.exchange(true)) return;

    // Positive is a warning, negative an error that throws. The version is logged before both
    // checks, so the log has it either way.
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

const char* GetIppStatusErrorMessage(int status)
{
    switch (status)
    {
        case -9999: return "The target CPU is not supported.";
        case -9998: return "The inplace operation is currently not supported.";
        case -234: return "Vector length for IIRIIR function is less than 3*(IIR order)";
        case -233: return "The warp transform type is illegal";
        case -232: return "Requested size exceeded the maximum supported ROI size";
        case -216: return "Unknown status code.";
        case -108: return "Step value is not pixel multiple.";
        case -59: return "Data type is incorrect or not supported.";
        case -58: return "The quadrangle is nonconvex or degenerates into triangle, line, or point";
        case -37: return "Stride value is less than the length of the row.";
        case -34: return "Anchor point is outside the mask.";
        case -33: return "Invalid mask size.";
        case -31: return "Sampling factor is less than,or equal to zero.";
        case -23: return "Invalid interpolation mode.";
        case -16: return "Step value is not valid.";
    }
    // Both ends belong to a range. The switch must come first, since some of its codes lie within
    // these ranges: -33 has its own message, while -32 gets the general one. A status in neither,
    // such as 0, reaches the last line.
    constexpr std::pair<int, int> errorRanges[] = {{-231, -227}, {-225, -224}, {-214, -208}, {-206, -202},
                                                   {-200, -200}, {-195, -194}, {-190, -182}, {-125, -125},
                                                   {-107, -106}, {-60, -49},   {-47, -17}};
    for (const auto& [first, last] : errorRanges)
        if (status >= first && status <= last) return "The vector function refused its arguments.";
    return "Unknow error";
}

}  // namespace Vyk
