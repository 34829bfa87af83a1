/*
 * Reports the version, build number and description of the API, and packs versions into one
 * integer. The major number takes the upper 16 bits and the minor one the lower 16, so packed
 * versions compare in the right order as plain integers.
 */
#include <Vyk/Correction/ApiInfo.h>

#include <ctime>

APIInfo* APIInfo::GetUniqueInstance()
{
    // It has no state, so UninitializeAPI has nothing to release.
    static APIInfo instance;
    return &instance;
}

unsigned int APIInfo::GetVersion() const { return MakeAPIVersion(1, 4); }
unsigned int APIInfo::GetBackwardCompatibleVersion() const { return MakeAPIVersion(1, 3); }
unsigned int APIInfo::GetBuildNumber() const { return 2; }

std::string APIInfo::GetDescription() const
{
    return "VYK Correction API v" + GetVersionString(GetVersion()) + " build " +
           std::to_string(GetBuildNumber());
}

std::string APIInfo::GetCopyright() const { return "Copyright the authors of VykFramework"; }

unsigned int MakeAPIVersion(unsigned short major, unsigned short minor)
{
    // Widened before the shift, so that high major numbers stay unsigned. Version 1.4 becomes
    // 0x00010004.
    return static_cast<unsigned int>(major) << 16 | minor;
}

unsigned short GetMajorVersion(unsigned int version) { return static_cast<unsigned short>(version >> 16); }
// The narrowing cast drops the major number and keeps the lower 16 bits.
unsigned short GetMinorVersion(unsigned int version) { return static_cast<unsigned short>(version); }

std::string GetVersionString(unsigned int version)
{
    return std::to_string(GetMajorVersion(version)) + '.' + std::to_string(GetMinorVersion(version));
}

std::string GetCompilationInfo()
{
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    char text[64];
    // Formats the local time of the call. The length comes from strftime, which returns 0 if the
    // text does not fit, giving an empty string.
    return {text, std::strftime(text, sizeof text, "%Y/%m/%d, %H:%M:%S, release", &local)};
}
