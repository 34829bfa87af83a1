#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Model/FileFormats.h>

#include "Metadata/Loaders/JpegExifLoader.h"
#include "Metadata/Loaders/PngExifLoader.h"
#include "Metadata/Loaders/TiffExifLoader.h"

#include <algorithm>
#include <array>

namespace
{

struct Row
{
    VYKExifFormats format;
    std::unique_ptr<VYKExifLoader> (*create)();
};

template <class Loader>
std::unique_ptr<VYKExifLoader> Create()
{
    return std::make_unique<Loader>();
}

constexpr std::array kLoaders{
    Row{VYK_EXIF_FORMAT_JPEG, Create<VYKExifLoader_LibJpeg>},
    Row{VYK_EXIF_FORMAT_TIFF, Create<VYKExifLoader_LibTiff>},
    Row{VYK_EXIF_FORMAT_PNG, Create<VYKExifLoader_LibPNG>},
};

}  // namespace

std::unique_ptr<VYKExifLoader> GetVYKExifLoaderInstance(VYKExifFormats format)
{
    const auto found = std::ranges::find(kLoaders, format, &Row::format);
    return found == kLoaders.end() ? nullptr : found->create();
}
