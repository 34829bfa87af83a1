/*
 * Implements the C-style save functions on top of the savers. The overloads lead into each other:
 * a narrow path is converted to a wide one, a path becomes a SafeFileStream, and a stream goes to
 * the saver that the format or the function name selects. What a saver throws inside Save or
 * SaveTo becomes a logged false. A file is committed only after its saver has returned true, so a
 * failed save leaves an older file in place.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/ImageIO/ImageSaver.h>
#include <Vyk/ImageIO/LoaderRegistry.h>
#include <Vyk/ImageIO/SaveFunctions.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FileLog.h"
#include "ImageIO/CfaSaver.h"
#include "ImageIO/Dng/DngSaver.h"
#include "ImageIO/Jpeg/JpegSaver.h"
#include "ImageIO/SafeFileStream.h"
#include "ImageIO/SaveFlags.h"
#include "ImageIO/Tiff/TiffSaver.h"
#include "Metadata/Loaders/DngExifSaver.h"

namespace
{

constexpr const char* kName = "VYKImage_Save";

// Opens the file, saves and commits, and stops at the first of these that fails. Commit comes
// last, so a save that returns false does not replace the file at the path. The log scope is
// created before the stream and therefore outlives it.
template <class Save>
bool SaveToFile(const std::wstring& path, const Save& save)
{
    const Vyk::FileLogScope log(Vyk::ToFileSystem(path), Vyk::FileLogScope::Errors::All);
    Vyk::SafeFileStream file(path);
    return file.IsReady() && save(file) && file.Commit();
}

/// Runs a saver, whatever it throws.
template <class Save>
bool SaveTo(const VYKImage* image, const VYKStream* stream, const Save& save)
{
    // Both pointers are tested here because the callbacks of the callers dereference them without
    // a test.
    if (!image) return Vyk::FailFmt("{}: null image provided", kName);
    if (!stream) return Vyk::FailFmt("{}: null stream provided", kName);
    return Vyk::CallAndLogExceptions(kName, save).value_or(false);
}

std::unique_ptr<VYKImageSaver> GetSaver(VYKImageFormats format)
{
    auto saver = GetVYKImageSaverInstance(format);
    if (!saver) Vyk::LogErrorFmt("unknown format in {}", kName);
    return saver;
}

bool Save(VYKImageSaver& saver, const VYKImage& image, VYKStream& stream, unsigned int flags)
{
    const Vyk::ProfilingScope scope({"VYKImage", "Save"});
    const auto save = [&] { return saver.Save(image, stream, flags); };
    // A saver that throws leaves no value, which counts as false. The general message is therefore
    // logged both after an exception and after a plain failure.
    return Vyk::CallAndLogExceptions(kName, save).value_or(false) ||
           Vyk::FailFmt("failed to save image in {}", kName);
}

}  // namespace

bool VYKImage_Save(const VYKImage* image, VYKStream* stream, VYKImageFormats format, unsigned int flags)
{
    if (!image) return Vyk::FailFmt("{}: null image provided", kName);
    if (!stream) return Vyk::FailFmt("{}: null stream provided", kName);
    const auto saver = GetSaver(format);
    // GetSaver gives null for an unknown format, so the saver is tested before it is dereferenced.
    return saver && Save(*saver, *image, *stream, flags);
}

bool VYKImage_Save(const VYKImage* image, const std::wstring& path, unsigned int flags)
{
    if (!image) return false;
    // The extension selects the saver before SaveToFile runs, so an unknown one does not even
    // create a temporary file.
    const auto saver = GetSaver(VYKImage_GetFileFormatFromExtension(path));
    return saver && SaveToFile(path, [&](VYKStream& file) { return Save(*saver, *image, file, flags); });
}

bool VYKImage_Save(const VYKImage* image, const char* path, unsigned int flags)
{
    // The test has to come first, since the path is converted to a wide string for the call.
    return path && VYKImage_Save(image, Vyk::FromFileSystem(path), flags);
}

bool VYKImage_Save(const VYKImage& image, const std::string& path, unsigned int flags)
{
    return VYKImage_Save(&image, path.c_str(), flags);
}

bool VYKImage_SaveAs_Jpeg(const VYKImage* image, VYKStream* stream, unsigned int flags,
                          ThumbnailSave thumbnailSave, JpegAutoRotation autoRotation, unsigned int quality)
{
    return SaveTo(image, stream, [&] {
        return VYKImageSaver_LibJpeg().SaveAsJpeg(*image, *stream, flags, thumbnailSave, autoRotation,
                                                  quality);
    });
}

bool VYKImage_SaveAs_Tiff(const VYKImage* image, VYKStream* stream, unsigned int flags,
                          TiffCompression compression, TiffSampleFormatPolicy policy, TiffBits bits,
                          ThumbnailSave thumbnailSave)
{
    return SaveTo(image, stream, [&] {
        // This saver takes separate choices instead of the bits. Flags of 16385, which is 16384 +
        // 1, give Yes for both the Exif and the color profile, while 1 alone leaves the profile
        // out.
        return VYKImageSaver_LibTiff::SaveAsTiff(*image, *stream, GetExifSave(flags),
                                                 GetColorProfileSave(flags), compression, policy, bits,
                                                 thumbnailSave);
    });
}

bool VYKImage_SaveAs_Tiff(const VYKImage* image, const std::string& path, unsigned int flags,
                          TiffCompression compression, TiffSampleFormatPolicy policy, TiffBits bits,
                          ThumbnailSave thumbnailSave)
{
    return SaveToFile(Vyk::FromFileSystem(path), [&](VYKStream& file) {
        // The stream overload tests the image. A null one thus fails only after the temporary file
        // has been opened, and Commit is not reached.
        return VYKImage_SaveAs_Tiff(image, &file, flags, compression, policy, bits, thumbnailSave);
    });
}

bool VYKImage_SaveAs_CFA(const VYKImage& image, const std::string& path, ConvertTo16s convertTo16s)
{
    // The two helpers are nested: SaveTo turns an exception of the saver into false, and
    // SaveToFile then skips the commit.
    return SaveToFile(Vyk::FromFileSystem(path), [&](VYKStream& file) {
        return SaveTo(&image, &file,
                      [&] { return VYKImageSaver_LibCFA::SaveAsCFA(image, file, convertTo16s); });
    });
}

bool VYKImage_SaveAs_Dng(const VYKExif& exif, std::int16_t whiteLevel, const VYKTileImage* image,
                         const VYKTileImage* preview, const VYKTileImage* thumbnail, VYKStream* stream,
                         unsigned int flags)
{
    return VYKImage_SaveAs_Dng(exif, whiteLevel, image, preview, thumbnail, std::nullopt, stream, flags);
}

bool VYKImage_SaveAs_Dng(const VYKExif& exif, std::int16_t whiteLevel, const VYKTileImage* image,
                         const VYKTileImage* preview, const VYKTileImage* thumbnail,
                         const std::optional<DngPreviewColors>& colors, VYKStream* stream, unsigned int flags)
{
    constexpr const char* kFunction = "VYKImage_SaveAs_Dng";
    if (!image) return Vyk::FailFmt("Null Image pointer in {}", kFunction);
    if (!preview) return Vyk::FailFmt("Null Preview Image pointer in {}", kFunction);
    if (!thumbnail) return Vyk::FailFmt("Null Thumbnail Image pointer in {}", kFunction);
    if (!stream) return Vyk::FailFmt("Null stream in {}", kFunction);
    // Either bit asks for the Exif: flags of 256 and flags of 1 both give Yes, and 16384 alone
    // gives No.
    const ExifSave exifSave = flags & kSaveDngExif ? ExifSave::Yes : GetExifSave(flags);
    VYKExifLocal prepared;
    const auto prepare = [&] {
        return VYKExifSaver_DNG::PrepareForOutput(exif, exifSave, whiteLevel, prepared);
    };
    // The tags are prepared before the saver gets the stream, so a failure here has written
    // nothing to it. An exception counts as a failure too.
    if (!Vyk::CallAndLogExceptions(kFunction, prepare).value_or(false))
        return Vyk::FailFmt("Failed to prepare exif for saving in {}", kFunction);
    return VYKImageSaver_DNG::SaveAsDNG(exif, prepared, exifSave, *image, *preview, *thumbnail, colors,
                                        *stream) ||
           Vyk::FailFmt("Failed to save image in {}", kFunction);
}
