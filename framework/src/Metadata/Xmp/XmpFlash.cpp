/*
 * Packs the separate flash fields of an XMP packet into the single EXIF flash number, and unpacks
 * that number into the fields again.
 */
#include <Vyk/Metadata/Xmp/XmpFlash.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

namespace Vyk::Metadata
{

namespace
{

constexpr unsigned int kFired = 1;
constexpr unsigned int kReturnShift = 1;
constexpr unsigned int kModeShift = 3;
constexpr unsigned int kNoFunction = 1 << 5;
constexpr unsigned int kRedEye = 1 << 6;

}  // namespace

std::optional<FlashMode> GetExifFlashValueFromXmp(const XMP::FullSchema& schema)
{
    const std::optional<XMP::Flash>& flash = schema.exif.exif_Flash;
    if (!flash) return {};
    // A missing field counts as 0 or false. Fired with Return 3 and Mode 2 gives 1 + 6 + 16 = 23.
    // The masks keep a stray value from spilling into neighbouring bits.
    unsigned int value = (flash->exif_Return.value_or(0) & 3u) << kReturnShift |
                         (flash->exif_Mode.value_or(0) & 3u) << kModeShift;
    if (flash->exif_Fired.value_or(false)) value |= kFired;
    if (flash->exif_Function.value_or(false)) value |= kNoFunction;
    if (flash->exif_RedEyeMode.value_or(false)) value |= kRedEye;
    return static_cast<FlashMode>(value);
}

bool SetExifFlashValueToXmp(XmpMeta& packet, FlashMode value)
{
    const std::pair<const char*, Value> fields[] = {
        {"Flash/exif:Fired", (value & kFired) != 0},
        {"Flash/exif:Return", static_cast<int>(value >> kReturnShift & 3)},
        {"Flash/exif:Mode", static_cast<int>(value >> kModeShift & 3)},
        {"Flash/exif:Function", (value & kNoFunction) != 0},
        {"Flash/exif:RedEyeMode", (value & kRedEye) != 0},
    };
    // The first field that cannot be set ends the loop; those before it stay in the packet.
    for (const auto& [path, field] : fields)
        if (!packet.SetProperty(XmpNamespace::kExif, path, field)) return false;
    return true;
}

}  // namespace Vyk::Metadata
