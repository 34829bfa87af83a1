#pragma once

#include "Metadata/Loaders/ExifSaver.h"

#include <optional>
#include <vector>

namespace Vyk
{
class Size;
}

/// A DNG file takes over chosen tags only, in a store of its own: most others describe the old raw data.
class VYKExifSaver_DNG : public VYKExifSaver
{
public:
    /// What becomes the private data of the file.
    struct MakerNoteItem
    {
        std::vector<signed char> data;
        bool makerNoteSafe;  ///< false for the private data of another DNG file
    };

    /// Fills the output with all that the file is made from.
    static bool PrepareForOutput(const VYKExif& source, ExifSave exifSave, std::int16_t whiteLevel,
                                 VYKExif& output);

    /// Fills the tags of a little-endian file from prepared metadata, but for how its pixels are stored.
    /// False for a body without DNG parameters.
    static bool CopyTagsFromExifToDNGStruct(const Vyk::Size& size, ExifSave exifSave, const VYKExif& exif,
                                            VYKExif& file);

    static std::optional<MakerNoteItem> GetMakernoteItem(const VYKExif& exif, ExifSave exifSave);
};
