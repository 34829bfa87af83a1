/*
 * Reads two white levels from the Vyk namespace of XMP data as 16-bit integers. A property that
 * doesn't exist is an ordinary case and isn't logged; one that exists but can't be read as an
 * integer is.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/DNG/XmpWhiteLevels.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

namespace Vyk
{

std::optional<std::int16_t> GetAdobeWhiteLevelFromXMP(const XmpMeta& xmp)
{
    constexpr const char* kName = "AdobeWhiteLevel";
    if (!xmp.DoesPropertyExist(XmpNamespace::kVyk, kName)) return std::nullopt;
    Value value;
    if (xmp.GetProperty(XmpNamespace::kVyk, kName, ValueType::Integer, value))
        return static_cast<std::int16_t>(value.AsInt());
    LogDebugFmt("{}: Failed to get Vyk:AdobeWhiteLevel tag from XMP data.", VYK_FUNCTION);
    return std::nullopt;
}

// Leaves whiteLevel untouched when it returns false, so a caller may set a default beforehand.
bool GetVykWhiteLevel(const XmpMeta& xmp, std::int16_t& whiteLevel)
{
    constexpr const char* kName = "WhiteLevel";
    if (!xmp.DoesPropertyExist(XmpNamespace::kVyk, kName)) return false;
    Value value;
    if (!xmp.GetProperty(XmpNamespace::kVyk, kName, ValueType::Integer, value))
        return FailFmt("{}: Failed to get Vyk:WhiteLevel tag from XMP data.", VYK_FUNCTION);
    whiteLevel = static_cast<std::int16_t>(value.AsInt());
    return true;
}

}  // namespace Vyk
