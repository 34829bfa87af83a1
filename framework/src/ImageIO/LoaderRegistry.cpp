/*
 * Maps image format values to newly made loader and saver objects. Two constant tables pair a
 * format with a function that makes the matching class, and a shared lookup searches a table and
 * calls the function it finds. A caller gets a fresh object that it owns, or null when no row
 * matches, so the result has to be tested before use. EXIF loaders are not in the tables: the
 * format is first converted to an EXIF format and passed on to another factory.
 */
#include <Vyk/ImageIO/ImageLoader.h>
#include <Vyk/ImageIO/ImageSaver.h>
#include <Vyk/ImageIO/LoaderRegistry.h>
#include <Vyk/ImageIO/RawLoaders/OrfLoader.h>
#include <Vyk/ImageIO/RawLoaders/VykMultiImagesLoader.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Model/FileFormats.h>

#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/BmpLoader.h"
#include "ImageIO/BmpSaver.h"
#include "ImageIO/CfaSaver.h"
#include "ImageIO/Dng/DngLoader.h"
#include "ImageIO/Dng/DngSaver.h"
#include "ImageIO/Jpeg/JpegLoader.h"
#include "ImageIO/Jpeg/JpegSaver.h"
#include "ImageIO/Png/PngCodec.h"
#include "ImageIO/RawLoaders/RawLoaders.h"
#include "ImageIO/Tiff/TiffLoader.h"
#include "ImageIO/Tiff/TiffSaver.h"

#include <algorithm>
#include <iterator>

namespace
{

// Holds a plain function pointer instead of an object, which lets the tables be constexpr and
// makes nothing until a format is asked for.
template <class Base>
struct Row
{
    VYKImageFormats format;
    std::unique_ptr<Base> (*create)();
};

template <class Base, class Class>
std::unique_ptr<Base> Create()
{
    return std::make_unique<Class>();
}

template <class Loader>
constexpr auto CreateLoader = Create<VYKImageLoader, Loader>;
template <class Saver>
constexpr auto CreateSaver = Create<VYKImageSaver, Saver>;

// Two formats may share a class, as VYK_FORMAT_DNG and VYK_FORMAT_OTHER_DNG do. A format should
// stand in one row only, for the lookup stops at the first match.
constexpr Row<VYKImageLoader> kLoaders[] = {
    {VYK_FORMAT_JPEG, CreateLoader<VYKImageLoader_LibJpeg>},
    {VYK_FORMAT_TIFF, CreateLoader<VYKImageLoader_LibTiff>},
    {VYK_FORMAT_PNG, CreateLoader<VYKImageLoader_LibPNG>},
    {VYK_FORMAT_BMP, CreateLoader<VYKImageLoader_BMP>},
    {VYK_FORMAT_DNG, CreateLoader<VYKImageLoader_DNG>},
    {VYK_FORMAT_OTHER_DNG, CreateLoader<VYKImageLoader_DNG>},
    {VYK_FORMAT_VYKDNG, CreateLoader<VYKImageLoader_VykDNG>},
    {VYK_FORMAT_MRW, CreateLoader<VYKImageLoader_MRW>},
    {VYK_FORMAT_ORF, CreateLoader<VYKImageLoader_ORF>},
    {VYK_FORMAT_PEF, CreateLoader<VYKImageLoader_PEF>},
    {VYK_FORMAT_VYKBAYER, CreateLoader<VYKImageLoader_VykBayer>},
    {VYK_FORMAT_VYKMULTIIMAGES, CreateLoader<VYKImageLoader_VykMultiImages>},
    {VYK_FORMAT_CFA, CreateLoader<VYKImageLoader_LibCFA>},
    {VYK_FORMAT_RAF, CreateLoader<VYKImageLoader_RAF>},
    {VYK_FORMAT_ARW, CreateLoader<VYKImageLoader_ARW>},
    {VYK_FORMAT_CR2, CreateLoader<VYKImageLoader_CR2>},
    {VYK_FORMAT_CR3, CreateLoader<VYKImageLoader_CR3>},
    {VYK_FORMAT_CRW, CreateLoader<VYKImageLoader_CRW>},
    {VYK_FORMAT_TIFF_RAW, CreateLoader<VYKImageLoader_TifRaw>},
    {VYK_FORMAT_NEF, CreateLoader<VYKImageLoader_NEF>},
    {VYK_FORMAT_NRW, CreateLoader<VYKImageLoader_NRW>},
    {VYK_FORMAT_RW2, CreateLoader<VYKImageLoader_RW2>},
    {VYK_FORMAT_RWL, CreateLoader<VYKImageLoader_RWL>},
    {VYK_FORMAT_SRW, CreateLoader<VYKImageLoader_SRW>},
    {VYK_FORMAT_3FR, CreateLoader<VYKImageLoader_3FR>},
};

// A format that can be loaded, such as VYK_FORMAT_DNG, may have no saver here and then gives null.
constexpr Row<VYKImageSaver> kSavers[] = {
    {VYK_FORMAT_JPEG, CreateSaver<VYKImageSaver_LibJpeg>},
    {VYK_FORMAT_BMP, CreateSaver<VYKImageSaver_BMP>},
    {VYK_FORMAT_TIFF, CreateSaver<VYKImageSaver_LibTiff>},
    {VYK_FORMAT_PNG, CreateSaver<VYKImageSaver_LibPNG>},
    {VYK_FORMAT_OTHER_DNG, CreateSaver<VYKImageSaver_DNG>},
    {VYK_FORMAT_CFA, CreateSaver<VYKImageSaver_LibCFA>},
};

template <class Base, std::size_t N>
std::unique_ptr<Base> CreateFor(VYKImageFormats format, const Row<Base> (&rows)[N], const char* function)
{
    const auto found = std::ranges::find(rows, format, &Row<Base>::format);
    if (found != std::end(rows)) return found->create();
    // Values above VYK_FORMAT_END give null without a log entry; an unlisted value up to it is
    // logged under the name of the public function that passed __func__.
    if (format <= VYK_FORMAT_END) Vyk::LogErrorFmt("{} format {} is not supported", function, int{format});
    return nullptr;
}

}  // namespace

std::unique_ptr<VYKImageLoader> GetVYKImageLoaderInstance(VYKImageFormats format)
{
    return CreateFor(format, kLoaders, __func__);
}

std::unique_ptr<VYKImageSaver> GetVYKImageSaverInstance(VYKImageFormats format)
{
    return CreateFor(format, kSavers, __func__);
}

std::unique_ptr<VYKExifLoader> GetVYKExifLoaderInstance_Legacy(VYKImageFormats format)
{
    // The conversion gives an empty result for a format without an EXIF counterpart, which becomes
    // null.
    const auto exifFormat = VYKImageFormatsToVYKExifFormats(format);
    return exifFormat ? GetVYKExifLoaderInstance(*exifFormat) : nullptr;
}
