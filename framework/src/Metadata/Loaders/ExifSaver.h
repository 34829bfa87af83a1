#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include <cstdint>

namespace Vyk
{
enum class FileFormat : std::int32_t;
}

/// What happens to the settings of a raw converter in the XMP packet.
enum class CameraRawSettingsProcessing : std::int32_t
{
    Keep = 0,
    MarkAsApplied = 1,  ///< for an image that was developed with them
};

/// Prepares metadata for a new file: the steps that all formats share.
class VYKExifSaver
{
public:
    virtual ~VYKExifSaver() = default;

    /// Gives the output what any file needs to show its image as it is, and with ExifSave::Yes all of the
    /// source.
    static bool InitializeOutputExif(const VYKExif& source, ExifSave exifSave, VYKExif& output);

    /// Writes the lens name that the framework found where other programs look for it.
    static bool ExposeLensNameForThirdPartySoftware(Vyk::FileFormat format, VYKExif& exif);

    static bool VYKExif_PrepareXMPDataForSave(VYKExif& exif, CameraRawSettingsProcessing processing,
                                              Vyk::XmpMeta::NeedXmpPadding padding);

protected:
    /// Gives the output everything but the colour profile and what describes the pixels in their new file.
    static bool PrepareCommonExif(const VYKExif& source, ExifSave exifSave, Vyk::FileFormat format,
                                  VYKExif& output);

    /// Brings the Photoshop and IPTC blocks up to date, without the thumbnail and the profile of the old
    /// image.
    static void UpdateBinaryBlocks(Vyk::FileFormat format, VYKExif& exif);

    static bool PrepareMakerNote(Vyk::FileFormat format, VYKExif& exif);

    /// Gives a directory without resolution that of a screen.
    static bool SetDefaultResolution(const VYKPropertyID& directory, VYKExif& exif);

    /// Describes the colours of the source, or removes what does.
    static bool SetColorProfile(ColorProfileSave colorProfileSave, const VYKExif& source, VYKExif& output);
};
