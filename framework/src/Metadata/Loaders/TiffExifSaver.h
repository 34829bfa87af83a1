#pragma once

#include "Metadata/Loaders/ExifSaver.h"

class VYKExifSaver_LibTiff : public VYKExifSaver
{
public:
    enum class TiffType : std::int32_t
    {
        Ordinary = 0,  ///< an image, which may have a thumbnail
        NonDestructive =
            1,  ///< an edited image, its original and the settings that lead from one to the other
    };

    /// Fills the output with all that the file says about its images but for how their pixels are stored.
    static bool PrepareOutputExif(const VYKExif& source, ExifSave exifSave, ColorProfileSave colorProfileSave,
                                  TiffType type, VYKExif& output);
};
