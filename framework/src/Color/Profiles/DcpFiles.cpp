#include <Vyk/Color/Profiles/DcpFiles.h>
#include <Vyk/Metadata/DNG/DngCameraProfiles.h>
#include <Vyk/Platform/DngCameraProfile.h>

#include "BuildSettings.h"
#include "Foundation/Log/FrameworkLog.h"

namespace Vyk
{

bool IsDNGCameraProfileFromVyk(const std::string& path)
{
    const auto profile = LoadDCPProfile(path);
    if (!profile) LogErrorFmt("Could not load the DCP at {}", path);
    // The text must match exactly; a profile that could not be loaded counts as foreign, after the
    // error is logged.
    return profile && profile->copyright == VYK_PROFILE_COPYRIGHT;
}

bool SaveDNGCameraProfileToFile(const ByteArray& bytes, const std::string& path)
{
    const auto profile = DeserializeByteArrayToDNGCameraProfile(bytes);
    if (profile) return SaveDNGCameraProfile(*profile, path);
    return FailFmt("Could not deserialize bytearray to DCP");
}

}  // namespace Vyk
