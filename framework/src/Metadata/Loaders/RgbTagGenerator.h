#pragma once

#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Metadata/Loaders/PrivateTagGenerator.h"

/// The private tags of a format whose images are no raw data.
class VYKExifPrivateTagGenerator_RGB : public VYKExifPrivateTagGenerator
{
public:
    VYKExifPrivateTagGenerator_RGB(VYKExif& exif, BodyType body, bool hasMakerNote, const Vyk::Size& size)
        : VYKExifPrivateTagGenerator(exif, body, hasMakerNote), size_(size)
    {
    }

protected:
    RawType GetFormatRawType() const override { return kRGB; }
    bool SetRawTags() override;

private:
    Vyk::Size size_;
};
