/*
 * Writes pixels to image files or hands them to a callback. The overloads for memory and tile
 * images first get a PixelData through WithPixels, which gathers tiles into one planar image, and
 * pass it to the DumpImage that takes a PixelData pointer. For files, that function works off its
 * flags by calling DumpImage again with one flag fewer, until only the save of a VYKImage is left.
 * Failures come back as false, and null pointers are also reported through Refuse.
 */
#include <Vyk/Core/PixelData.h>
#include <Vyk/Core/PixelDataWrapping.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Core/VYKTileImage.h>
#include <Vyk/Diagnostics/ImageDump.h>
#include <Vyk/Foundation/TextEncoding.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/ImageIO/SaveFunctions.h>
#include <Vyk/PixelProcessing/PixelConversion.h>

#include "Diagnostics/DumpFlags.h"
#include "PixelProcessing/Refusals.h"

namespace Vyk
{

namespace
{

constexpr unsigned int kSaveWithMetadata = 257;
constexpr const char* kName = "Vyk::DumpImage";

// Writes one file for each buffer and stops at the first failure; files written by then stay where
// they are. Without buffers it writes nothing and returns true. The caller must have cleared
// kDumpFlagFilePerPlane, or each plane would come back here without end.
bool DumpPlanes(const PixelData& pixels, const std::string& fileName, int flags)
{
    for (int plane = 0; plane < pixels.NumBuffers(); ++plane)
    {
        const auto view = pixels.IsPlanar() ? pixels.GetChannelView(plane) : pixels.View();
        if (!DumpImage(view.get(), GetPlaneDumpFileName(fileName, plane), flags)) return false;
    }
    return true;
}

/// Copies the tiles into one image with a plane for each channel.
bool GatherPlanes(const VYKTileImage& tiles, VYKImage& gathered)
{
    // If the tiles have this layout already, they count as planar, and the message below names the
    // planar conversion instead of the interleaved one.
    const SampleLayout layout = GetPlanarSampleLayout(tiles.GetSampleLayout());
    if (tiles.CreateCopySubImageSync(nullptr, tiles.Bounds(), gathered, tiles.GetSampleType(), layout))
        return true;
    Refuse("{}: Cannot CreateCopySubImageSync", layout == tiles.GetSampleLayout()
                                                    ? "Vyk::PlanarVYKTileImageToPlanarVYKImage"
                                                    : "Vyk::InterleavedVYKTileImageToPlanarVYKImage");
    // A failed copy is reported twice here, from the inner step outwards, and WithPixels adds a
    // third message for the dump itself.
    return Refuse("{}: Cannot create VYKImage to dump", "Vyk::VYKTileImageToPlanarVYKImage");
}

// These call dump with the pixels of an image.

template <class Dump>
bool WithPixels(const VYKMemoryImage* image, Dump&& dump)
{
    return image ? dump(image->GetPixelData().get()) : Refuse("{}: invalid pointer", kName);
}

// The pixels belong to a local image that ends with this call, so dump has to finish its work with
// them before it returns.
template <class Dump>
bool WithPixels(const VYKTileImage* image, Dump&& dump)
{
    if (!image) return Refuse("{}: invalid pointer", kName);
    VYKImageLocal gathered;
    return GatherPlanes(*image, gathered) ? dump(gathered.GetPixelData().get())
                                          : Refuse("{}: Cannot create VYKImage to dump", kName);
}

// A null image takes the same path as one without a VYKTileImage: the overload above gets null and
// reports the invalid pointer.
template <class Dump>
bool WithPixels(const TileImage* image, Dump&& dump)
{
    return WithPixels(image ? image->GetVYKTileImage() : nullptr, dump);
}

template <class Image>
bool DumpToFile(const Image* image, const std::string& fileName, int flags)
{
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
    std::string name = fileName;
    // Without a dot, rfind gives npos, which insert would refuse with an exception; the minimum
    // turns it into the end of the name. So plane 1 of "a.tif" goes to "a-buffer1.tif", and plane
    // 1 of "a" to "a-buffer1".
    return name.insert(std::min(name.rfind('.'), name.size()), "-buffer" + std::to_string(planeIndex));
}

// The last step of each dump to a file. The flags have no effect here: the PixelData overload must
// have dealt with them before.
bool DumpImage(const VYKImage& image, const std::string& fileName, int)
{
    if (VYKImage_GetFileFormatFromExtension(fileName.c_str()) != VYK_FORMAT_TIFF)
        return VYKImage_Save(image, fileName, kSaveWithMetadata);
    // TIFF is saved through its own function so that the file holds the samples as they are:
    // uncompressed, with format and bits kept, and no thumbnail.
    return VYKImage_SaveAs_Tiff(&image, fileName, kSaveWithMetadata, TiffCompression::None,
                                TiffSampleFormatPolicy::Keep, TiffBits::Keep, ThumbnailSave::No);
}

bool DumpImage(const PixelData* pixels, const std::string& fileName, int flags)
{
    if (!pixels) return Refuse("{}: invalid pointer", kName);
    // Planes are split before any conversion, and the conversion flag travels on with each plane.
    // With both flags set, three planes give three files, each converted to 8 bits by itself.
    if (flags & kDumpFlagFilePerPlane) return DumpPlanes(*pixels, fileName, flags & ~kDumpFlagFilePerPlane);
    if (!(flags & kDumpFlagConvertTo8u)) return DumpImage(WrapPixelDataInVYKImage(*pixels), fileName, flags);

    const auto converted = PixelDataViewAs(*pixels, kSampleType8u);
    // The flag is cleared so that the converted pixels go straight to the save. When the
    // conversion gives nothing, the result is false without a message from here.
    return converted && DumpImage(converted.get(), fileName, flags & ~kDumpFlagConvertTo8u);
}

bool DumpImage(const float* data, int width, int height, const std::string& fileName, int flags)
{
    if (!data) return Refuse("{}: invalid pointer", kName);
    const void* plane = data;
    // The rows must follow each other without padding, since the row size is computed from the
    // width alone: 640 floats of 4 bytes make 2560. The samples stay the caller's, and the
    // one-element array of planes is just the address of the local pointer.
    const auto pixels = PixelData::CreateNoOwnership(&plane, 1, kSampleType32f, kSampleLayoutY, width, height,
                                                     width * static_cast<int>(sizeof(float)));
    return DumpImage(pixels.get(), fileName, flags);
}

bool DumpImage(const VYKMemoryImage* image, const std::string& fileName, int flags)
{
    return DumpToFile(image, fileName, flags);
}

bool DumpImage(const VYKTileImage* image, const std::string& fileName, int flags)
{
    return DumpToFile(image, fileName, flags);
}

bool DumpImage(const TileImage* image, const std::string& fileName, int flags)
{
    return DumpToFile(image, fileName, flags);
}

// The callback has no say in the result, which is true once it has been called. The target names
// are passed on as they are; nothing is filtered here.
bool DumpImage(const PixelData* pixels, const std::string& name, const DumpCallback& callback,
               const std::set<std::string>& targetNames)
{
    if (!pixels) return Refuse("{}: invalid pointer", kName);
    callback(targetNames, name, *pixels);
    return true;
}

bool DumpImage(const VYKMemoryImage* image, const std::string& name, const DumpCallback& callback,
               const std::set<std::string>& targetNames)
{
    return DumpToCallback(image, name, callback, targetNames);
}

bool DumpImage(const VYKTileImage* image, const std::string& name, const DumpCallback& callback,
               const std::set<std::string>& targetNames)
{
    return DumpToCallback(image, name, callback, targetNames);
}

bool DumpImage(const TileImage* image, const std::string& name, const DumpCallback& callback,
               const std::set<std::string>& targetNames)
{
    return DumpToCallback(image, name, callback, targetNames);
}

}  // namespace Vyk
