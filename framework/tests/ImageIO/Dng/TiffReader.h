#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include <tiffio.h>

namespace VykTest
{

/// The first tile or strip of a SubIFD as libtiff decodes it; empty when it cannot.
inline std::string ReadFirstBlockWithLibTiff(const std::string& path, std::uint16_t subIfd)
{
    const std::unique_ptr<TIFF, decltype(&TIFFClose)> file(TIFFOpen(path.c_str(), "r"), TIFFClose);
    std::uint16_t count = 0;
    const toff_t* offsets = nullptr;
    if (!file || !TIFFGetField(file.get(), TIFFTAG_SUBIFD, &count, &offsets) || subIfd >= count ||
        !TIFFSetSubDirectory(file.get(), offsets[subIfd]))
        return {};
    const bool isTiled = TIFFIsTiled(file.get());
    std::string block(isTiled ? TIFFTileSize(file.get()) : TIFFStripSize(file.get()), '\0');
    const auto read = isTiled ? TIFFReadEncodedTile : TIFFReadEncodedStrip;
    return read(file.get(), 0, block.data(), -1) > 0 ? block : "";
}

}  // namespace VykTest
