/*
 * Recognises, loads and saves TIFF files that hold an edited image, its original and the settings
 * of the editing software. The functions of the namespace deal with paths, options, status and
 * progress, and leave the pixels to the C-style functions at the end, which turn exceptions into
 * false. Loading brings back the original with its own colours and returns the settings beside it.
 * Saving prepares the metadata, copies both images, and commits the file after both were written.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/Tiff/NondestructiveTiff.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Query/IccTags.h>
#include <Vyk/Metadata/Query/ImageSupport.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Threads/CallerDuty.h"
#include "ImageIO/FileLoading.h"
#include "ImageIO/GrayToRgb.h"
#include "ImageIO/ImageTiling.h"
#include "ImageIO/RunLoad.h"
#include "ImageIO/RunSave.h"
#include "ImageIO/SafeFileStream.h"
#include "ImageIO/SaveExif.h"
#include "ImageIO/SaveFlags.h"
#include "ImageIO/SaverImageCopy.h"
#include "ImageIO/Tiff/TiffLoader.h"
#include "ImageIO/Tiff/TiffSaver.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/TiffExifLoader.h"

namespace Vyk
{

namespace
{

/// The settings as the editor wants them: those of some programs lie elsewhere, others lack the image size.
void CompleteSettings(const std::string& path, const Size& size, std::string& settings)
{
    // Settings with this name in them are replaced by the preset settings from the file's
    // metadata. If the metadata cannot be loaded or has none, the text stays as it was.
    if (settings.find("VykNonDestructiveData") != std::string::npos)
    {
        const auto metadata = Metadata::Metadata::LoadMetadata(path, nullptr);
        if (metadata) settings = metadata->GetEnginePresetSettings().value_or(settings);
        return;
    }
    // The size goes right behind the first closing bracket, ahead of whatever follows there. Text
    // without such a bracket is left alone.
    const std::size_t end = settings.find('>');
    if (end == std::string::npos) return;
    settings.insert(end + 1, fmt::format("\n\t<ImageSize width=\"{}\" height=\"{}\"/>", size.GetWidth(),
                                         size.GetHeight()));
}

bool HasText(const Metadata::Metadata& metadata, Metadata::TagId tag)
{
    const auto value = metadata.GetTagItem(tag);
    // The pointer form gives null for a value of another type, where the reference form would
    // throw.
    const auto* const text = value ? std::get_if<std::string>(&*value) : nullptr;
    return text && !text->empty();
}

/// The original may have other colours than the edited image.
bool SetProfileOfOriginal(VYKExif& exif)
{
    // The thumbnail directory describes the original here, the main directory the edited image.
    const std::vector<signed char> profile =
        exif.GetRawTagValue(kThumbnailDirectory + Tags::kIccProfile.GetTag());
    if (!profile.empty())
        return VYKExif_SetICCProfileOrSRGB(&exif, profile.data(), static_cast<std::uint32_t>(profile.size()));
    // A profile left in the main directory would be that of the edited image, so sRGB replaces it.
    // Without a profile in either place nothing changes, and that is a success.
    return !exif.HasTag(Tags::kIccProfile) || VYKExif_SetICCProfile_sRGB(&exif);
}

bool GrayToRgb(VYKImage& image, ConvertYToRGB convertYToRGB)
{
    const bool isConverted = convertYToRGB == ConvertYToRGB::Yes && image.GetSampleLayout() == kSampleLayoutY;
    return !isConverted || ConvertFromYToRGB(image);
}

}  // namespace

bool IsNondestructiveTiffImage(const std::string& path, const std::string& expectedSoftware)
{
    std::string matchedSoftware;
    return IsNondestructiveTiffImage(path, std::vector{expectedSoftware}, matchedSoftware);
}

bool IsNondestructiveTiffImage(const std::string& path, const std::vector<std::string>& acceptedSoftware,
                               std::string& matchedSoftware)
{
    if (GetFileFormatFromPath(path) != FileFormat::Tiff) return false;
    Exif exif;
    // A sidecar is left out, since the answer must come from what the TIFF itself carries.
    if (!exif.Load(path, ExifLoadingOptionsNoXmpSidecar(), nullptr, nullptr))
        return FailFmt("{}: failed to load Exif from {}", "Vyk::IsNondestructiveTiffImage", path);
    const auto matches = [&](const std::string& software) {
        return VYKExifLoader_LibTiff::ConformsToNonDestructiveWorkflow(*exif.GetInternalExif(), software);
    };
    // With several matches the first in the caller's order wins. Without one, matchedSoftware
    // keeps its old value.
    const auto found = std::ranges::find_if(acceptedSoftware, matches);
    if (found == acceptedSoftware.end()) return false;
    matchedSoftware = *found;
    return true;
}

Image* LoadNondestructiveTiffImage(const std::string& path, const Dictionary& options,
                                   const std::string& expectedSoftware, std::string& settings,
                                   ImageStatus* status, Progress* progress)
{
    return RunLoad(__func__, path, status, progress, [&](ProgressBlock& block) {
        const ProfilingScope scope({"LoadTiffSavedWithNondestructiveWorkflow"});
        constexpr double kLoadingShare = 0.9;
        // Loading takes nine tenths of the progress and leaves the rest to the tiles. The
        // cancellation test comes from this inner block.
        ProgressBlock original(&block, "originalImage", kLoadingShare);
        const auto load = [&](VYKImage* image, VYKStream* stream) {
            return VYKImage_LoadFrom_NondestructiveTiff(image, stream, ConvertYToRGB::Yes,
                                                        Tags::kSettingsOfOriginal, expectedSoftware, settings,
                                                        original.GetCancellationTest());
        };
        const auto image = LoadVYKImageFromFile(path, options, status, original, load);
        // Has to follow the load, which fills the settings and tells the size that is put into
        // them.
        if (image) CompleteSettings(path, image->GetSize(), settings);
        return CreateTilesForMainAndAdditionalImages(image, path, {}, status, block);
    });
}

bool Image::SaveAsTiffNondestructive(const Image& original, const Metadata::Metadata& metadata,
                                     const TIFFSaveOptions& options, const std::string& path,
                                     ImageStatus* status, Progress* progress) const
{
    constexpr const char* kName = "Vyk::Image::SaveAsTiffNondestructive";
    return RunSave(kName, path, status, progress, [&](ProgressBlock& block) {
        const DebugVarBlock_T variables(block, "path", path);
        // Checked before the costly copies, so that a save without these texts ends early and
        // opens no file.
        if (!HasText(metadata, Metadata::TagId::Software) ||
            !HasText(metadata, Metadata::TagId::EnginePresetSettings))
            return FailSave(status, block, "The metadata lacks the software or its settings");
        const auto saved = SetSaveTime(metadata, options.fullDcKeywords, kName);
        if (!saved) return FailSave(status, block, "Failed to prepare metadata for saving");
        Exif exif(*saved->GetExifRepresentation());
        // Size and colour space are those of the edited image. This comes before the copies
        // because CopyImageForSaving looks at this Exif to decide whether the pixels are turned
        // back.
        if (!PrepareExifForSaving(*exif.GetInternalExif(), {}, Size(), GetColorSpace()))
            return FailSave(status, block, "Failed to prepare Exif for saving");

        std::unique_ptr<VYKImage> editedCopy;
        std::unique_ptr<VYKImage> originalCopy;
        // The original is not copied once the edited image has failed. CopyImageForSaving sets the
        // status itself, hence the plain false.
        if (!CopyImageForSaving(*this, *exif.GetInternalExif(), editedCopy, status, block,
                                "Fatal save error (processed)", "Cannot copy processed image") ||
            !CopyImageForSaving(original, *exif.GetInternalExif(), originalCopy, status, block,
                                "Fatal save error (original)", "Cannot copy original image"))
            return false;
        // The Exif is declared before the copy and so destroyed after it, which keeps this pointer
        // valid.
        editedCopy->SetExifPointer(exif.GetInternalExif(), false);
        // The original may have another colour space than the edited image, so its own profile
        // goes into the Exif of its copy. Without a profile the save fails.
        const auto profile = original.GetColorSpace().GetVYKColorManagementProfile();
        if (!profile || !profile->SetToVYKExif(originalCopy->GetExif()))
            return FailSave(status, block, "Fatal save error (original)");

        // Announces the size of both images without compression: two of 4000x3000 with 3 bytes per
        // pixel make 72000000 bytes.
        SafeFileStream file(FromFileSystem(path), &block,
                            GetPixelBytes(*editedCopy) + GetPixelBytes(*originalCopy));
        if (!file.IsReady()) return FailSave(status, block, "Cannot open file for writing");
        const unsigned int flags =
            options.colorProfileSave == ColorProfileSave::Yes ? kSaveExif | kSaveColorProfile : kSaveExif;
        // Anything but Force8 becomes Keep.
        const TiffBits bits = options.bits == TiffBits::Force8 ? TiffBits::Force8 : TiffBits::Keep;
        // Commit is reached only after a complete write, so a failed save leaves the file
        // uncommitted. Either failure ends in the same message.
        return (VYKImage_SaveAsNondestructiveTiff(editedCopy.get(), originalCopy.get(), &file, flags,
                                                  options.compression, TiffSampleFormatPolicy::Convert,
                                                  bits) &&
                file.Commit()) ||
               FailSave(status, block, "Fatal save error");
    });
}

bool Image::SaveAsTiffNondestructive(const Image& original, const Metadata::Metadata& metadata,
                                     const std::string& path, const Dictionary& options, ImageStatus* status,
                                     Progress* progress) const
{
    // Members that are not named here, such as fullDcKeywords, take their defaults. Compression
    // asked for by these options means LZW.
    const TIFFSaveOptions settings{
        .colorProfileSave = options[kImageSaveOptionOutputColorProfile].AsBool() ? ColorProfileSave::Yes
                                                                                 : ColorProfileSave::No,
        .compression = GetTiffCompressionOption(options) ? TiffCompression::Lzw : TiffCompression::None,
        .bits = options[kImageSaveOptionTIFFForce8bits].AsBool() ? TiffBits::Force8 : TiffBits::Keep};
    return SaveAsTiffNondestructive(original, metadata, settings, path, status, progress);
}

}  // namespace Vyk

bool VYKImage_LoadFrom_NondestructiveTiff(VYKImage* image, VYKStream* stream, ConvertYToRGB convertYToRGB,
                                          const VYKPropertyID&, const std::string& expectedSoftware,
                                          std::string& settings, const Testable* cancel)
{
    const Vyk::ProfilingScope scope({"VYKImage", "VYKImage_LoadFrom_NondestructiveTiff"});
    if (!image || !stream) return false;
    VYKExifLocal exif;
    const Vyk::CallerTest test(cancel);
    const auto loadExif = [&] {
        // The pixel loader needs the stream where it stood before the Exif was read.
        const StreamOffsetAutoPopper returnHere(*stream);
        return VYKExifLoader_LibTiff().LoadExif(exif, *stream, LoadMakernote::Yes, nullptr, &test);
    };
    const auto load = [&] {
        // The order matters. The pixels are read with the help of the Exif, whose profile is
        // corrected before the image receives it, and the dimensions are then set from the loaded
        // pixels. A failing step skips the rest, though image and settings may have changed by
        // then.
        return loadExif() &&
               VYKImageLoader_LibTiff::LoadFrom_NondestructiveTiff(*image, *stream, exif, expectedSoftware,
                                                                   settings, &test) &&
               Vyk::SetProfileOfOriginal(exif) && image->SetExifPointer(&exif, true) &&
               VYKExif_SetImageDimensions(image->GetSize(), image->GetExif()) &&
               Vyk::GrayToRgb(*image, convertYToRGB);
    };
    return Vyk::CallAndLogExceptions(__func__, load).value_or(false);
}

bool VYKImage_LoadFrom_Tiff(const std::string& path, ConvertYToRGB convertYToRGB,
                            TiffSampleFormatPolicy policy, const Testable* cancel, VYKImage& image)
{
    const Vyk::ProfilingScope scope({"VYKImage", "LoadAsTiff"});
    // Set up before the file is opened, so that messages about the opening fall into this scope
    // too.
    const Vyk::FileLogScope log(path);
    VYKStreamFile stream(Vyk::FromFileSystem(path), VYKStreamFile::kRead);
    if (!stream.IsReady()) return Vyk::FailFmt("{}: Cannot open file for reading", __func__);
    const Vyk::CallerTest test(cancel);
    const auto load = [&] {
        return VYKImageLoader_LibTiff::LoadFrom_OrdinaryTiff(stream, policy, LoadMakernote::Yes, &test,
                                                             image) &&
               Vyk::GrayToRgb(image, convertYToRGB);
    };
    return Vyk::CallAndLogExceptions(__func__, load).value_or(false);
}

bool VYKImage_SaveAsNondestructiveTiff(const VYKImage* edited, const VYKImage* original, VYKStream* stream,
                                       unsigned int flags, TiffCompression compression,
                                       TiffSampleFormatPolicy policy, TiffBits bits)
{
    if (!edited || !original || !stream) return false;
    const auto save = [&] {
        // The flags are split into the two choices that the saver takes. Nothing is committed
        // here, which is left to whoever opened the stream.
        return VYKImageSaver_LibTiff::SaveAsNondestructiveTiff(*edited, *original, *stream,
                                                               GetExifSave(flags), GetColorProfileSave(flags),
                                                               compression, policy, bits);
    };
    return Vyk::CallAndLogExceptions(__func__, save).value_or(false);
}
