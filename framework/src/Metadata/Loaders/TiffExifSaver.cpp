/*
 * Fills the tags of a TIFF file to be written. After the common tags and the colour profile, the
 * type decides where the edit settings go: an ordinary image keeps them in their own tag, a
 * non-destructive file has them in the tag for the settings of its original. There they are
 * required, while an ordinary image may lack them.
 */
#include "Metadata/Loaders/TiffExifSaver.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/FileFormats.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"

bool VYKExifSaver_LibTiff::PrepareOutputExif(const VYKExif& source, ExifSave exifSave,
                                             ColorProfileSave colorProfileSave, TiffType type,
                                             VYKExif& output)
{
    constexpr int kReducedImage = 1;
    // An empty store stands in for an invalid source, so that the same steps can run without one.
    if (!source.IsValid()) return PrepareOutputExif(VYKExifLocal(), exifSave, colorProfileSave, type, output);
    if (!PrepareCommonExif(source, exifSave, Vyk::FileFormat::Tiff, output) ||
        !SetColorProfile(colorProfileSave, source, output))
        return false;

    // Removed first, so that settings brought over by the common step don't stay beside those set
    // below.
    output.RemoveTag(Tags::kSettings);
    const Vyk::Value settings = source.GetTagValue(Tags::kSettings);
    if (type == TiffType::Ordinary)
        return output.SetTagValue(Tags::kThumbnailSubfileType, kReducedImage) &&
               (!settings.IsValid() || output.SetTagValue(Tags::kSettings, settings));
    if (settings.IsValid()) return output.SetTagValue(Tags::kSettingsOfOriginal, settings);
    return Vyk::FailFmt("{} Failed to save as non-destructive: tag {} is missing.", VYK_FUNCTION,
                        Tags::kSettings.ToString());
}
