/*
 * Maps each supported file format to the loader that reads its metadata. The table pairs a format
 * with a function that builds the loader, so nothing is constructed until GetVYKExifLoaderInstance
 * finds the row and calls it. Supporting another format takes a loader class and a row.
 */
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Loaders/VykMultiImagesExifLoader.h>
#include <Vyk/Metadata/Model/FileFormats.h>

#include "Metadata/Loaders/ArwExifLoader.h"
#include "Metadata/Loaders/BmpExifLoader.h"
#include "Metadata/Loaders/CfaExifLoader.h"
#include "Metadata/Loaders/Cr2ExifLoader.h"
#include "Metadata/Loaders/Cr3ExifLoader.h"
#include "Metadata/Loaders/CrwExifLoader.h"
#include "Metadata/Loaders/DngExifLoader.h"
#include "Metadata/Loaders/HasselbladExifLoader.h"
#include "Metadata/Loaders/JpegExifLoader.h"
#include "Metadata/Loaders/MrwExifLoader.h"
#include "Metadata/Loaders/NefExifLoader.h"
#include "Metadata/Loaders/NrwExifLoader.h"
#include "Metadata/Loaders/OrfExifLoader.h"
#include "Metadata/Loaders/PefExifLoader.h"
#include "Metadata/Loaders/PngExifLoader.h"
#include "Metadata/Loaders/RafExifLoader.h"
#include "Metadata/Loaders/Rw2ExifLoader.h"
#include "Metadata/Loaders/SrwExifLoader.h"
#include "Metadata/Loaders/TifRawExifLoader.h"
#include "Metadata/Loaders/TiffExifLoader.h"
#include "Metadata/Loaders/VykBayerExifLoader.h"
#include "Metadata/Loaders/VykDngExifLoader.h"

#include <algorithm>
#include <array>

namespace
{

// Plain enough for a constant table: the function pointer stands in for the loader type, which
// differs from row to row.
struct Row
{
    VYKExifFormats format;
    std::unique_ptr<VYKExifLoader> (*create)();
};

// Gives every loader the same signature, returning the base pointer, so that its address fits
// Row::create. The loader must be default constructible.
template <class Loader>
std::unique_ptr<VYKExifLoader> Create()
{
    return std::make_unique<Loader>();
}

// The array length is deduced from the rows. Several formats may share a loader, as both DNG
// formats do, but each format should have one row, because the search stops at the first match.
constexpr std::array kLoaders{
    Row{VYK_EXIF_FORMAT_JPEG, Create<VYKExifLoader_LibJpeg>},
    Row{VYK_EXIF_FORMAT_TIFF, Create<VYKExifLoader_LibTiff>},
    Row{VYK_EXIF_FORMAT_DNG, Create<VYKExifLoader_DNG>},
    Row{VYK_EXIF_FORMAT_OTHER_DNG, Create<VYKExifLoader_DNG>},
    Row{VYK_EXIF_FORMAT_CR2, Create<VYKExifLoader_CR2>},
    Row{VYK_EXIF_FORMAT_NEF, Create<VYKExifLoader_NEF>},
    Row{VYK_EXIF_FORMAT_TIFF_RAW, Create<VYKExifLoader_TifRaw>},
    Row{VYK_EXIF_FORMAT_CRW, Create<VYKExifLoader_CRW>},
    Row{VYK_EXIF_FORMAT_MRW, Create<VYKExifLoader_MRW>},
    Row{VYK_EXIF_FORMAT_ARW, Create<VYKExifLoader_ARW>},
    Row{VYK_EXIF_FORMAT_RAF, Create<VYKExifLoader_RAF>},
    Row{VYK_EXIF_FORMAT_CFA, Create<VYKExifLoader_LibCFA>},
    Row{VYK_EXIF_FORMAT_PNG, Create<VYKExifLoader_LibPNG>},
    Row{VYK_EXIF_FORMAT_BMP, Create<VYKExifLoader_BMP>},
    Row{VYK_EXIF_FORMAT_PEF, Create<VYKExifLoader_PEF>},
    Row{VYK_EXIF_FORMAT_ORF, Create<VYKExifLoader_ORF>},
    Row{VYK_EXIF_FORMAT_RW2, Create<VYKExifLoader_RW2>},
    Row{VYK_EXIF_FORMAT_NRW, Create<VYKExifLoader_NRW>},
    Row{VYK_EXIF_FORMAT_SRW, Create<VYKExifLoader_SRW>},
    Row{VYK_EXIF_FORMAT_VYKBAYER, Create<VYKExifLoader_VykBayer>},
    Row{VYK_EXIF_FORMAT_VYKDNG, Create<VYKExifLoader_VykDNG>},
    Row{VYK_EXIF_FORMAT_RWL, Create<VYKExifLoader_RWL>},
    Row{VYK_EXIF_FORMAT_3FR, Create<VYKExifLoader_3FR>},
    Row{VYK_EXIF_FORMAT_CR3, Create<VYKExifLoader_CR3>},
    Row{VYK_EXIF_FORMAT_VYKMULTIIMAGES, Create<VYKExifLoader_VykMultiImages>},
};

}  // namespace

std::unique_ptr<VYKExifLoader> GetVYKExifLoaderInstance(VYKExifFormats format)
{
    // Each call builds a new loader that the caller owns. A format without a row gives null, which
    // callers have to test before use.
    const auto found = std::ranges::find(kLoaders, format, &Row::format);
    return found == kLoaders.end() ? nullptr : found->create();
}
