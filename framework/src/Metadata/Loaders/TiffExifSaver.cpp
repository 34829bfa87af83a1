#include "Metadata/Loaders/TiffExifSaver.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/FileFormats.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

namespace
{

constexpr VYKPropertyID kSettings{0, 65006};
constexpr VYKPropertyID kSettingsOfOriginal{1, 65006};

}  // namespace

bool VYKExifSaver_LibTiff::PrepareOutputExif(const VYKExif& source, ExifSave exifSave,
                                             ColorProfileSave colorProfileSave, TiffType type,
                                             VYKExif& output)
{
    constexpr int kReducedImage = 1;
    if (!source.IsValid()) return PrepareOutputExif(VYKExifLocal(), exifSave, colorProfileSave, type, output);
    if (!PrepareCommonExif(source, exifSave, Vyk::FileFormat::Tiff, output) ||
        !SetColorProfile(colorProfileSave, source, output))
        return false;

    output.RemoveTag(kSettings);
    const Vyk::Value settings = source.GetTagValue(kSettings);
    if (type == TiffType::Ordinary)
        return output.SetTagValue({1, 254}, kReducedImage) &&
               (!settings.IsValid() || output.SetTagValue(kSettings, settings));
    if (settings.IsValid()) return output.SetTagValue(kSettingsOfOriginal, settings);
    return Vyk::FailFmt("{} Failed to save as non-destructive: tag {} is missing.", VYK_FUNCTION,
                        kSettings.ToString());
}
