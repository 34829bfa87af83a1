/*
 * Saves an Image as JPEG or TIFF together with its Exif. SaveAsJPEG and SaveAsTIFF translate their
 * options into a Dictionary, SaveDeduceFormat takes the format from the path, and
 * SavePixelDataWithExifDeduceFormat first makes an Image of the pixels. They all meet in
 * SaveWithoutFormatDeduction, which prepares the Exif, copies the pixels into a VYKImage, lets
 * Write send that to a SafeFileStream and commits last. The RunSave calls nest, with the outer
 * block as the progress of the inner one, and a failure inside fills the status while the outer
 * levels pass the false on.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Foundation/Profiling/ActivityScopes.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/ImageStatus.h>
#include <Vyk/ImageIO/PixelDataImage.h>
#include <Vyk/ImageIO/SaveFunctions.h>
#include <Vyk/ImageIO/SaveImage.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Query/ImageSupport.h>

#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/RunSave.h"
#include "ImageIO/SafeFileStream.h"
#include "ImageIO/SaveExif.h"
#include "ImageIO/SaveFlags.h"
#include "ImageIO/SaverImageCopy.h"

namespace Vyk
{

namespace
{

using MetadataPointer = std::shared_ptr<const Metadata::Metadata>;

bool GetOption(const Dictionary& options, const char* key, bool valueWhenAbsent)
{
    return options.GetValueForKey(key, Value(valueWhenAbsent)).AsBool();
}

TiffBits GetTiffBits(const Dictionary& options)
{
    // SaveAsTIFF sets both keys from one value, so at most one is true there, and TiffBits::Keep
    // arrives as two times false and comes out as Keep again. A dictionary made by another caller
    // may have both true, and then 8 bits win after the warning.
    const bool force8 = GetOption(options, kImageSaveOptionTIFFForce8bits, false);
    const bool force16 = GetOption(options, kImageSaveOptionTIFFForce16bits, false);
    if (force8 && force16)
        LogWarningFmt("{}::{}: Inconsistent options, both {} and {} are true. kForce8 policy will be used.",
                      "Vyk::`anonymous-namespace'::GetTiffBits", 394, kImageSaveOptionTIFFForce8bits,
                      kImageSaveOptionTIFFForce16bits);
    if (force8) return TiffBits::Force8;
    return force16 ? TiffBits::Force16 : TiffBits::Keep;
}

bool Write(const VYKImage& image, VYKStream& file, FileFormat format, const Dictionary& options)
{
    constexpr unsigned int kUsualQuality = 90;
    // An absent key counts as true for both flags, so an empty dictionary gives 1 | 16384 = 16385.
    // SaveAsJPEG and SaveAsTIFF do not set the Exif key and rely on this to have the Exif written.
    const unsigned int flags =
        (GetOption(options, kImageSaveOptionEXIFData, true) ? kSaveExif : 0) |
        (GetOption(options, kImageSaveOptionOutputColorProfile, true) ? kSaveColorProfile : 0);
    if (format == FileFormat::Jpeg)
    {
        const bool rotates = GetOption(options, kImageSaveOptionAutoRotation, false);
        return VYKImage_SaveAs_Jpeg(
            &image, &file, flags, ThumbnailSave::Yes, rotates ? JpegAutoRotation::Yes : JpegAutoRotation::No,
            options.GetValueForKey(kImageSaveOptionJPEGQuality, Value(kUsualQuality)).AsUnsignedInt());
    }
    // SaveWithoutFormatDeduction has let only JPEG and TIFF through, so what is left here is TIFF.
    const bool hasThumbnail = !GetOption(options, kImageSaveOptionNoThumbnail, false);
    return VYKImage_SaveAs_Tiff(
        &image, &file, flags,
        GetTiffCompressionOption(options) ? TiffCompression::Lzw : TiffCompression::None,
        TiffSampleFormatPolicy::Convert, GetTiffBits(options),
        hasThumbnail ? ThumbnailSave::Yes : ThumbnailSave::No);
}

/// A program may sign the file, instead of the framework.
void SetCustomSoftware(const Dictionary& options, Exif& exif)
{
    const Value& software = options[kImageSaveOptionCustomSoftwareTag];
    // The custom name counts only when the overwrite option is absent altogether. One that is
    // present rules it out, even when it is false. A custom value that is not a string is ignored.
    if (!options[kImageSaveOptionSoftwareTagOverwrite].IsValid() && software.Type() == ValueType::String)
        exif.SetValue(Exif::kMetaDataSoftwareKey, software);
}

}  // namespace

bool Image::SaveAsJPEG(const std::string& path, const Metadata::Metadata& metadata,
                       const JPEGSaveOptions& options, ImageStatus* status, Progress* progress) const
{
    constexpr const char* kName = "Vyk::Image::SaveAsJPEG";
    return RunSave(kName, path, status, progress, [&](ProgressBlock& block) {
        MetadataPointer saved = SetSaveTime(metadata, options.fullDcKeywords, kName);
        // RemovePresetSettings dereferences its argument, so it runs only on a result that is not
        // null. The test below then covers a failure of either step.
        if (saved) saved = RemovePresetSettings(saved, kName);
        if (!saved) return FailSave(status, block, "Failed to prepare metadata for saving");
        Dictionary dictionary;
        dictionary.SetValueForKey(kImageSaveOptionJPEGQuality, Value(options.quality));
        dictionary.SetValueForKey(kImageSaveOptionOutputColorProfile,
                                  Value(options.colorProfileSave == ColorProfileSave::Yes));
        dictionary.SetValueForKey(kImageSaveOptionAutoRotation,
                                  Value(options.autoRotation == JpegAutoRotation::Yes));
        // The inner RunSave gets this block as its progress. It has filled the status itself when
        // it fails, so its result is returned without another FailSave.
        return SaveWithoutFormatDeduction(path, FileFormat::Jpeg, dictionary, *saved->GetExifRepresentation(),
                                          status, &block);
    });
}

bool Image::SaveAsTIFF(const std::string& path, const Metadata::Metadata& metadata,
                       const TIFFSaveOptions& options, ImageStatus* status, Progress* progress) const
{
    constexpr const char* kName = "Vyk::Image::SaveAsTIFF";
    return RunSave(kName, path, status, progress, [&](ProgressBlock& block) {
        // The preset settings stay in the metadata here, while SaveAsJPEG removes them.
        const MetadataPointer saved = SetSaveTime(metadata, options.fullDcKeywords, kName);
        if (!saved) return FailSave(status, block, "Failed to prepare metadata for saving");
        Dictionary dictionary;
        dictionary.SetValueForKey(kImageSaveOptionOutputColorProfile,
                                  Value(options.colorProfileSave == ColorProfileSave::Yes));
        // This key has the opposite sense of the option: it is true when no thumbnail is wanted,
        // and Write negates it again.
        dictionary.SetValueForKey(kImageSaveOptionNoThumbnail,
                                  Value(options.thumbnailSave == ThumbnailSave::No));
        // The key holds only yes or no, which Write turns back into Lzw or None.
        dictionary.SetValueForKey(kImageSaveOptionTIFFCompression,
                                  Value(options.compression == TiffCompression::Lzw));
        dictionary.SetValueForKey(kImageSaveOptionTIFFForce8bits, Value(options.bits == TiffBits::Force8));
        dictionary.SetValueForKey(kImageSaveOptionTIFFForce16bits, Value(options.bits == TiffBits::Force16));
        return SaveWithoutFormatDeduction(path, FileFormat::Tiff, dictionary, *saved->GetExifRepresentation(),
                                          status, &block);
    });
}

bool Image::SaveWithoutFormatDeduction(const std::string& path, FileFormat format, const Dictionary& options,
                                       const Exif& exif, ImageStatus* status, Progress* progress) const
{
    constexpr const char* kName = "Vyk::Image::SaveWithoutFormatDeduction";
    const ImageIOProfilingScope scope("Save");
    return RunSave(kName, path, status, progress, [&](ProgressBlock& block) {
        const DebugVarBlock_T variables(block, "path", path);
        // DNG is singled out for a message of its own, as the general test below would reject it
        // too. Both tests come before any pixel is copied or any file is opened.
        if (format == FileFormat::OtherDng)
            return FailSave(status, block, "Special call is needed to save in DNG");
        if (format != FileFormat::Jpeg && format != FileFormat::Tiff)
            return FailSave(status, block, "Unsupported image format");

        Exif savedExif(exif);
        // Inside this class, Size() calls the member function and gives the size of the image. It
        // does not make an empty Size object.
        if (!PrepareExifForSaving(*savedExif.GetInternalExif(), options, Size(), GetColorSpace()))
            return FailSave(status, block, "Failed to prepare Exif for saving");
        SetCustomSoftware(options, savedExif);

        // Declared after savedExif and so destroyed before it. The copy is given a pointer to that
        // Exif below, which must stay valid for as long as the copy lives.
        std::unique_ptr<VYKImage> copy;
        if (!CopyImageForSaving(*this, *savedExif.GetInternalExif(), copy, status, block,
                                "Unsupported operation", "Cannot open file for writing"))
            return FailSave(status, block, "Cannot copy image");
        copy->SetExifPointer(savedExif.GetInternalExif(), false);

        // The expected size serves the progress, so an estimate is enough. For 4000 x 3000 pixels
        // of 3 bytes it is 36,000,000 bytes as TIFF and 36,000,000 / 8 = 4,500,000 bytes as JPEG.
        // The stream also gets the block, so that its Write fails once the save is cancelled.
        constexpr std::uint64_t kUsualJpegCompression = 8;
        const std::uint64_t pixelBytes = GetPixelBytes(*copy);
        SafeFileStream file(FromFileSystem(path), &block,
                            format == FileFormat::Jpeg ? pixelBytes / kUsualJpegCompression : pixelBytes);
        if (!file.IsReady()) return FailSave(status, block, "Cannot open file for writing");
        // Commit must stay behind Write: after a failed or cancelled write it is skipped, and the
        // file at the path is not replaced.
        return (Write(*copy, file, format, options) && file.Commit()) ||
               FailSave(status, block, "Cannot save image");
    });
}

bool Image::SaveDeduceFormat(const std::string& path, const Dictionary& options, const Exif& exif,
                             ImageStatus* status, Progress* progress) const
{
    return SaveWithoutFormatDeduction(path, GetFileFormatFromPath(path), options, exif, status, progress);
}

bool Image::SaveDeduceFormat(const std::string& path, const Dictionary& options, ImageStatus* status,
                             Progress* progress) const
{
    // Keeps the Exif alive while the save runs. An image that has none is saved with an empty one.
    const std::shared_ptr<const Exif> exif = GetExif();
    return SaveDeduceFormat(path, options, exif ? *exif : Exif(), status, progress);
}

bool SavePixelDataWithExifDeduceFormat(const PixelData& pixels, const Metadata::Metadata& metadata,
                                       const char* dstFile, const Dictionary& options, ImageStatus* status,
                                       Progress* progress)
{
    constexpr const char* kName = "Vyk::SavePixelDataWithExifDeduceFormat";
    // Tested before all else, because the branch for a missing image writes to the status without
    // a test.
    if (!status) return FailFmt("{}: received NULL pointer instead of a pointer to a status object !", kName);
    // A std::string must not be made from a null pointer, so a null path becomes an empty one
    // here. It is reported inside, where there is a block to make the status from.
    return RunSave(kName, dstFile ? dstFile : "", status, progress, [&](ProgressBlock& block) {
        const DebugVarBlock_T variables(block, "dstFile", dstFile);
        if (!dstFile) return FailSave(status, block, "NULL pointer given instead of a file path !");
        // The metadata travels with the image: the overload of SaveDeduceFormat called below has
        // no Exif argument and asks the image for it.
        const SharedPtr<Image> image(CreateImageFromPixelData(pixels, *metadata.GetExifRepresentation()));
        if (!image)
        {
            *status = block.NewStatusAndLog(ImageStatusCode::InternalError,
                                            "Can't get a plain image from the input pixeldata");
            return false;
        }
        return image->SaveDeduceFormat(dstFile, options, status, &block);
    });
}

}  // namespace Vyk
