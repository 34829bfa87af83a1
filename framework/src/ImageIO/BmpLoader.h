/*
 * Answers load requests for BMP with a plain false and leaves the stream, the image and the
 * metadata untouched.
 */
#pragma once

#include <Vyk/ImageIO/ImageLoader.h>

/// BMP files are recognised and written, but every load fails.
class VYKImageLoader_BMP : public VYKImageLoader
{
public:
    using VYKImageLoader::LoadImageInfos;
    // Without the using-declaration above, this override would hide the other LoadImageInfos
    // overloads of the base class.
    bool LoadImageInfos(VYKExifLoader&, VYKImageInfo&, VYKStream&) override { return false; }
    bool LoadScreennail(VYKImage&, const std::string&, const Testable*) override { return false; }
    bool LoadScreennail(VYKExifLoader&, VYKImage&, VYKStream&, const Testable*) override { return false; }
    bool IsRawFormat() const override { return false; }

protected:
    bool OnLoadThumbnail(VYKExifLoader&, VYKImage&, VYKStream&, const VYKExif&, const Testable*,
                         AdditionalImages*) override
    {
        return false;
    }
};
