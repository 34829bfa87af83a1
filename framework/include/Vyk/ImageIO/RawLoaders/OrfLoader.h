/*
 * Plugs Olympus raw files into VYKImageLoader by overriding its steps for raw samples, image
 * infos, screennail and thumbnail. The static offset lookup needs only decoded metadata, no loader
 * object, and its result can be empty, so check it before seeking.
 */
#pragma once

#include <Vyk/ImageIO/ImageLoader.h>

#include <optional>

/// Reads Olympus' files.
class VYK_API VYKImageLoader_ORF : public VYKImageLoader
{
public:
    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
    using VYKImageLoader::LoadImageInfos;
    // Declaring this override alone would hide the base class's other LoadImageInfos overloads;
    // the using-declaration keeps them callable on this type.
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
    using VYKImageLoader::LoadScreennail;
    bool LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                        const Testable* cancel) override;
    bool IsRawFormat() const override { return true; }

    /// Where in the file the preview begins that the decoded maker note tells.
    static std::optional<std::uint32_t> GetScreennailOffset(const VYKExif& exif);

protected:
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
    LoadMakernote LoadMakernoteForThumbnail() const override;
};
