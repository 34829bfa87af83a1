/*
 * Writes an image with its preview and thumbnail as a DNG file. The overloads that take metadata
 * build the Exif, carry over the camera facts of the image, store the result with SetExif and then
 * call the const overload, which does the writing inside RunSave. There the body is checked before
 * pixels are prepared, the three images become tiles, and the file is committed only once the DNG
 * writer has succeeded. The white level travels to that overload as a dictionary entry.
 */
#include <Vyk/Cameras/Dng/BodyDngParameters.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Foundation/Profiling/ActivityScopes.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Version.h>
#include <Vyk/ImageIO/SaveFunctions.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Query/ImageSupport.h>

#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/Dng/DngSaver.h"
#include "ImageIO/ImageTiling.h"
#include "ImageIO/RunSave.h"
#include "ImageIO/SafeFileStream.h"
#include "ImageIO/SaveFlags.h"
#include "ImageIO/SaverImageCopy.h"
#include "Metadata/DNG/SampleFacts.h"
#include "Metadata/Exif/UprightTags.h"

#include <typeinfo>

#include <boost/core/demangle.hpp>

namespace Vyk
{

namespace
{

constexpr const char* kName = "Vyk::Image::SaveAsDNG";
constexpr const char* kWhiteLevelKey = "WhiteLevel";

std::uint16_t GetWhiteLevel(const Dictionary& dngOptions)
{
    // Used when the dictionary has no such key, so an empty dictionary gives the default of
    // DNGSaveOptions.
    const Value usual = int{Image::DNGSaveOptions().whiteLevel};
    return static_cast<std::uint16_t>(dngOptions.GetValueForKey(kWhiteLevelKey, usual).AsInt());
}

/// Metadata that was stripped does not tell the camera any more, nor how to develop the image.
bool KeepCameraFacts(const Image& image, Exif& exif)
{
    constexpr const char* kKey = Exif::kMetaDataVykBodyTypeKey;
    const std::shared_ptr<const Exif> original = image.GetExif();
    // An original without Exif is no failure yet. It becomes one below unless the new Exif names
    // the body itself.
    if (original && !KeepSampleFacts(*original->GetInternalExif(), *exif.GetInternalExif()))
        return FailFmt("{}: failed to keep the levels of the original image.", kName);
    // A body in the new metadata wins over the one of the original image.
    if (exif.GetValue(kKey).IsValid()) return true;
    const Value body = original ? original->GetValue(kKey) : Value();
    if (!body.IsValid()) return FailFmt("{}: body is unknown in the original image.", kName);
    return exif.SetValue(kKey, body) || FailFmt("{}: failed to set tag {}.", kName, kKey);
}

bool CheckBody(const Exif& exif, ImageStatus* status, const ProgressBlock& block)
{
    const BodyType body = GetBodyType(exif.GetInternalExif());
    if (HasBodyDNGParams(body)) return true;
    // The status gets this short reason, while the log line below also tells the body when it has
    // a name.
    FailSave(status, block, "DNGParams are missing for the current body.");
    if (const char* const name = BodyNameFromBodyType(body))
        return FailFmt("{}::{} : Cannot save DNG image. DNGParams are missing for body {}.", kName, 968,
                       name);
    return FailFmt(
        "{}::{} : Cannot save DNG image because DNGParams for unknown camera bodies are not available.",
        kName, 972);
}

/// The image, or a copy of one that was turned upright, which the orientation of the file would turn again.
/// Null for an image without pixels.
Ref<const TileImage> GetTiles(const Image& image, const char* role, const VYKExif& file, ImageStatus* status,
                              ProgressBlock& block)
{
    // Only a TileImage can be handed to the writer. For other types the status gets the demangled
    // name of the dynamic type.
    const auto* const tileImage = dynamic_cast<const TileImage*>(&image);
    if (!tileImage)
        FailSave(status, block, "Fatal save error", role, ", got ",
                 boost::core::demangle(typeid(image).name()));
    const std::shared_ptr<const Exif> exif = image.GetExif();
    // Three cases end here: the failed cast, which gives a null Ref, an image without Exif, and
    // one that GetTurnBack finds no need to turn. The last two are used as they are, without a
    // copy.
    if (!tileImage || !exif || !GetTurnBack(*exif->GetInternalExif(), file)) return Ref(tileImage);
    std::unique_ptr<VYKImage> copy;
    if (!CopyImageForSaving(image, file, copy, status, block, "", "Cannot turn the preview")) return nullptr;
    // Holds the reference that Detach gives up until the returned Ref has been made from the raw
    // pointer.
    const SharedPtr<const TileImage> turned(CreateTileImage(*copy, kDefaultTileSize, status, block).Detach());
    return Ref(turned.Get());
}

}  // namespace

bool Image::SaveAsDNG(const std::string& path, const Metadata::Metadata& metadata, const Image& preview,
                      const Image& thumbnail, const DNGSaveOptions& options, ImageStatus* status,
                      Progress* progress)
{
    // Each step gives null on failure, so the second runs only on a result of the first.
    auto saved = SetSaveTime(metadata, options.fullDcKeywords, kName);
    if (saved) saved = RemovePresetSettings(saved, kName);
    if (!saved) return false;
    Exif exif(*saved->GetExifRepresentation());
    // Has to come before SetExif, because it reads the original Exif from this image, which
    // SetExif replaces.
    if (!KeepCameraFacts(*this, exif)) return false;
    SetExif(exif);
    Dictionary dngOptions;
    dngOptions.SetValueForKey(kWhiteLevelKey, int{options.whiteLevel});
    // With empty save options the lookup of the Exif option falls back to true, so the Exif is
    // written.
    return SaveAsDNG(preview, thumbnail, path, dngOptions, Dictionary(), status, progress);
}

bool Image::SaveAsDNG(const std::string& path, const Metadata::Metadata& metadata,
                      const Dictionary& dngOptions, const Image& preview, const Image& thumbnail,
                      ImageStatus* status, Progress* progress)
{
    // Only the white level is taken from the dictionary. The other options, such as
    // fullDcKeywords, keep their defaults.
    return SaveAsDNG(path, metadata, preview, thumbnail, {.whiteLevel = GetWhiteLevel(dngOptions)}, status,
                     progress);
}

bool Image::SaveAsDNG(const Image& preview, const Image& thumbnail, const std::string& path,
                      const Dictionary& dngOptions, const Dictionary& saveOptions, ImageStatus* status,
                      Progress* progress) const
{
    const auto save = [&](ProgressBlock& block) {
        const std::shared_ptr<const Exif> ownExif = GetExif();
        // A copy, so the software tag and the profile set below do not change this image, which is
        // const here.
        Exif exif = ownExif ? *ownExif : Exif();
        if (!CheckBody(exif, status, block)) return false;
        const auto getTiles = [&](const Image& image, const char* role) {
            return GetTiles(image, role, *exif.GetInternalExif(), status, block);
        };
        const auto mainTiles = getTiles(*this, "");
        // A null Ref is passed down the chain, so the first image that fails keeps the later ones
        // from being prepared and one test at the end is enough.
        const auto previewTiles = mainTiles ? getTiles(preview, " (Preview)") : mainTiles;
        const auto thumbnailTiles = previewTiles ? getTiles(thumbnail, " (Thumbnail)") : previewTiles;
        if (!thumbnailTiles) return false;
        if (saveOptions[kImageSaveOptionSoftwareTagOverwrite].AsBool())
            exif.SetValue(Exif::kMetaDataSoftwareKey, GetDefaultApplicationName());
        // This profile describes the main image. The preview and the thumbnail may have other
        // colours, which are passed separately.
        exif.SetICCProfile(GetColorSpace());
        const DngPreviewColors colors{FindPreviewColorSpace(preview.GetColorSpace()),
                                      FindPreviewColorSpace(thumbnail.GetColorSpace())};

        constexpr std::uint64_t kUsualPixelBytes = 4;
        // The 64 bit factor comes first, so the whole product is computed in 64 bits. An image of
        // 6000 by 4000 pixels gives an estimate of 96,000,000 bytes.
        SafeFileStream file(FromFileSystem(path), &block, kUsualPixelBytes * Width() * Height());
        const bool hasExif = saveOptions.GetValueForKey(kImageSaveOptionEXIFData, true).AsBool();
        // Commit is reached only after the writer has returned true. A failure of any of the three
        // steps ends in the same status.
        return (file.IsReady() &&
                VYKImage_SaveAs_Dng(*exif.GetInternalExif(),
                                    static_cast<std::int16_t>(GetWhiteLevel(dngOptions)),
                                    mainTiles->GetVYKTileImage(), previewTiles->GetVYKTileImage(),
                                    thumbnailTiles->GetVYKTileImage(), colors, &file,
                                    hasExif ? kSaveExif | kSaveDngExif : 0) &&
                file.Commit()) ||
               FailSave(status, block, "Fatal save error");
    };
    return RunSave(kName, path, status, progress, [&](ProgressBlock& block) {
        const DebugVarBlock_T variables(block, "path", path);
        const FileFormat format = GetFileFormatFromPath(path);
        // Another extension is only logged. The content is written as DNG all the same.
        if (format != FileFormat::Dng && format != FileFormat::OtherDng)
            LogInfoFmt("{}: saves image in other extension rather than .dng", kName);
        const ImageIOProfilingScope scope("SaveAsDNG");
        try
        {
            return save(block);
        }
        catch (const std::exception& error)
        {
            // Turns standard exceptions from the preparation and the writing into a failed status,
            // so callers need to handle only one kind of error.
            return FailSave(status, block, "Got exception: ", error.what());
        }
    });
}

}  // namespace Vyk
