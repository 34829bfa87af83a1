/*
 * Refuses to load metadata from BMP files: LoadBasicExif logs an error and fails without touching
 * the stream, the store or the body.
 */
#pragma once

#include <Vyk/Metadata/Loaders/ExifLoader.h>

#include "Foundation/Log/FrameworkLog.h"

/// BMP files have no metadata to load.
class VYKExifLoader_BMP : public VYKExifLoader
{
public:
    bool IsRawFormat() const override { return false; }
    bool LoadBasicExif(VYKExif&, VYKStream&, LoadMakernote, BodyType&, const std::vector<VYKPropertyID>*,
                       const Testable*, bool&) override
    {
        return Vyk::FailFmt("VYKExifLoader_BMP::{}: BMP files have no metadata.", __func__);
    }
};
