/*
 * Dumps images of several kinds to a file or to a callback. The WithPixels overloads reduce each
 * kind to PixelData, gathering tiles into one planar image where needed, and WithOutlines adds
 * rectangles to a copy. The overloads for PixelData then do the rest: for a file they split planes
 * and convert samples as the flags ask and end in the overload for VYKImage, which saves. Null
 * images are logged and give false.
 */
#include <Vyk/Core/CStyle/VYKTileImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataWrapping.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Diagnostics/Dumps/ImageDump.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/ImageIO/SaveFunctions.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>
#include <Vyk/PixelProcessing/Drawing/RectangleDrawing.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Diagnostics/Dumps/DumpFlags.h"
#include "Foundation/Log/FrameworkLog.h"

namespace Vyk
{

namespace
{

constexpr unsigned int kSaveWithMetadata = 257;
constexpr const char* kName = "Vyk::DumpImage";

// Writes one file for each buffer. The flags must come without kDumpFlagFilePerPlane, or DumpImage
// would call this method again without end. The first failure stops the loop, and files written
// before it stay.
bool DumpPlanes(const PixelData& pixels, const std::string& fileName, int flags)
{
    for (int plane = 0; plane < pixels.NumBuffers(); ++plane)
    {
        // A planar image yields a view of a single channel; any other is passed on whole.
        const auto view = pixels.IsPlanar() ? pixels.GetChannelView(plane) : pixels.View();
        if (!DumpImage(view.get(), GetPlaneDumpFileName(fileName, plane), flags)) return false;
    }
    return true;
}

/// Copies the tiles into one image with a plane for each channel.
bool GatherPlanes(const VYKTileImage& tiles, VYKImage& gathered)
{
    // Interleaved tiles are split into planes here, while planar ones keep their layout. The
    // sample type stays the same in both cases.
    const SampleLayout layout = GetPlanarSampleLayout(tiles.GetSampleLayout());
    if (tiles.CreateCopySubImageSync(nullptr, tiles.Bounds(), gathered, tiles.GetSampleType(), layout))
        return true;
    // Two messages are logged on failure: this one tells which kind of layout the tiles had, the
    // next names the operation as a whole.
    LogErrorFmt("{}: Cannot CreateCopySubImageSync", layout == tiles.GetSampleLayout()
                                                         ? "Vyk::PlanarVYKTileImageToPlanarVYKImage"
                                                         : "Vyk::InterleavedVYKTileImageToPlanarVYKImage");
    return FailFmt("{}: Cannot create VYKImage to dump", "Vyk::VYKTileImageToPlanarVYKImage");
}

// These call dump with the pixels of an image.

template <class Dump>
bool WithPixels(const VYKMemoryImage* image, Dump&& dump)
{
    return image ? dump(image->GetPixelData().get()) : FailFmt("{}: invalid pointer", kName);
}

template <class Dump>
bool WithPixels(const VYKTileImage* image, Dump&& dump)
{
    if (!image) return FailFmt("{}: invalid pointer", kName);
    // Owns the gathered pixels and goes away on return, so `dump` must not keep the pointer it
    // gets.
    VYKImageLocal gathered;
    return GatherPlanes(*image, gathered) ? dump(gathered.GetPixelData().get())
                                          : FailFmt("{}: Cannot create VYKImage to dump", kName);
}

template <class Dump>
bool WithPixels(const TileImage* image, Dump&& dump)
{
    // Only the main tile image is dumped, not the additional ones. A null image is passed on as a
    // null tile image, and the overload above logs it.
    return WithPixels(image ? image->GetVYKTileImage() : nullptr, dump);
}

/// The same with a copy that has the rectangles on it.
template <class Dump>
bool WithOutlines(const VYKMemoryImage* image, const std::vector<Rect>& rects, int thickness, Dump&& dump)
{
    return WithPixels(image, [&](const PixelData* pixels) {
        // Drawing happens on this copy, so the caller's image stays as it is. Without rectangles
        // the plain copy is dumped.
        PixelData copy(pixels->SampleType(), pixels->SampleLayout(), pixels->Size(), "");
        if (!ip_ipp::CopyPixelData(*pixels, copy)) return FailFmt("{}: cannot copy image", kName);
        // The colour depends on the sample type, so it is made for the type of the copy.
        const std::vector<float> red = Draw::Red(copy.SampleType());
        for (const Rect& rect : rects)
            if (!DrawOutlinedRect(copy, rect, red, thickness))
                return FailFmt("{}: failed painting rectangles", kName);
        return dump(&copy);
    });
}

template <class Image>
bool DumpToFile(const Image* image, const std::string& fileName, int flags)
{
    // The type of the image picks the WithPixels overload; the lambda then calls the DumpImage for
    // PixelData, where the flags take effect.
    return WithPixels(image, [&](const PixelData* pixels) { return DumpImage(pixels, fileName, flags); });
}

template <class Image>
bool DumpToCallback(const Image* image, const std::string& name, const DumpCallback& callback,
                    const std::set<std::string>& targetNames)
{
    return WithPixels(
        image, [&](const PixelData* pixels) { return DumpImage(pixels, name, callback, targetNames); });
}

}  // namespace

std::string GetPlaneDumpFileName(const std::string& fileName, int planeIndex)
{
    // Searching for dots and slashes together finds out whether the last dot belongs to the file
    // name or to a folder. "out/tone.tiff" with plane 0 becomes "out/tone-buffer0.tiff". In
    // "out.d/tone" the last hit is the slash, so the suffix goes to the end: "out.d/tone-buffer0".
    const std::size_t dot = fileName.find_last_of("./\\");
    const bool hasExtension = dot != std::string::npos && fileName[dot] == '.';
    std::string name = fileName;
    return name.insert(hasExtension ? dot : name.size(), "-buffer" + std::to_string(planeIndex));
}

// Last step of a dump to a file. Flags are ignored here, since the overload for PixelData has
// already acted on them.
bool DumpImage(const VYKImage& image, const std::string& fileName, int)
{
    if (VYKImage_GetFileFormatFromExtension(fileName.c_str()) != VYK_FORMAT_TIFF)
        return VYKImage_Save(image, fileName, kSaveWithMetadata);
    // TIFF files go through their own function, which lets the dump ask for no compression and for
    // unchanged sample format and bits.
    return VYKImage_SaveAs_Tiff(&image, fileName, kSaveWithMetadata, TiffCompression::None,
                                TiffSampleFormatPolicy::Keep, TiffBits::Keep, ThumbnailSave::No);
}

// Handles one flag at a time, clears it and calls itself with the rest, so the recursion ends.
// With flags 6 the image is first split into planes with flags 2, then each plane is converted to
// 8 bits with flags 0, and then it is saved.
bool DumpImage(const PixelData* pixels, const std::string& fileName, int flags)
{
    if (!pixels) return FailFmt("{}: invalid pointer", kName);
    if (flags & kDumpFlagFilePerPlane) return DumpPlanes(*pixels, fileName, flags & ~kDumpFlagFilePerPlane);
    if (!(flags & kDumpFlagConvertTo8u)) return DumpImage(WrapPixelDataInVYKImage(*pixels), fileName, flags);

    const auto converted = PixelDataViewAs(*pixels, kSampleType8u);
    // A failed conversion gives a null view, and nothing is saved.
    return converted && DumpImage(converted.get(), fileName, flags & ~kDumpFlagConvertTo8u);
}

bool DumpImage(const float* data, int width, int height, const std::string& fileName, int flags)
{
    if (!data) return FailFmt("{}: invalid pointer", kName);
    const void* plane = data;
    // Wraps the caller's samples without copying them. Rows must follow each other without
    // padding: a width of 100 means a step of 400 bytes with floats of four bytes.
    const auto pixels = PixelData::CreateNoOwnership(&plane, 1, kSampleType32f, kSampleLayoutY, width, height,
                                                     width * static_cast<int>(sizeof(float)));
    return DumpImage(pixels.get(), fileName, flags);
}

bool DumpImage(const VYKMemoryImage* image, const std::string& fileName, int flags)
{
    return DumpToFile(image, fileName, flags);
}

bool DumpImage(const VYKMemoryImage* image, const std::string& fileName, const std::vector<Rect>& rects,
               int thickness, int flags)
{
    // The rectangles are drawn before the flags are applied, so they appear in converted and split
    // dumps too.
    return WithOutlines(image, rects, thickness,
                        [&](const PixelData* pixels) { return DumpImage(pixels, fileName, flags); });
}

bool DumpImage(const VYKTileImage* image, const std::string& fileName, int flags)
{
    return DumpToFile(image, fileName, flags);
}

bool DumpImage(const TileImage* image, const std::string& fileName, int flags)
{
    return DumpToFile(image, fileName, flags);
}

bool DumpImage(const PixelData* pixels, const std::string& name, const DumpCallback& callback,
               const std::set<std::string>& targetNames)
{
    if (!pixels) return FailFmt("{}: invalid pointer", kName);
    // The pixels may belong to a temporary copy or gathered image, so the callback must use them
    // before it returns. The result is true whatever the callback does with them.
    callback(targetNames, name, *pixels);
    return true;
}

bool DumpImage(const VYKMemoryImage* image, const std::string& name, const DumpCallback& callback,
               const std::set<std::string>& targetNames)
{
    return DumpToCallback(image, name, callback, targetNames);
}

bool DumpImage(const VYKMemoryImage* image, const std::string& name, const std::vector<Rect>& rects,
               int thickness, const DumpCallback& callback, const std::set<std::string>& targetNames)
{
    return WithOutlines(image, rects, thickness, [&](const PixelData* pixels) {
        return DumpImage(pixels, name, callback, targetNames);
    });
}

bool DumpImage(const VYKTileImage* image, const std::string& name, const DumpCallback& callback,
               const std::set<std::string>& targetNames)
{
    // The callback sees planar pixels even if the tiles are interleaved, because they are gathered
    // into planes first.
    return DumpToCallback(image, name, callback, targetNames);
}

bool DumpImage(const TileImage* image, const std::string& name, const DumpCallback& callback,
               const std::set<std::string>& targetNames)
{
    return DumpToCallback(image, name, callback, targetNames);
}

}  // namespace Vyk
