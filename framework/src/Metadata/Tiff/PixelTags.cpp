#include "Metadata/Tiff/PixelTags.h"

#include <algorithm>
#include <utility>

bool DescribesPixels(const VYKPropertyID& directory, int tag)
{
    static constexpr std::pair<int, int> kRanges[] = {
        {254, 259},      // kind of image, size, depth, compression
        {262, 262},      // photometric interpretation
        {266, 266},      // fill order
        {273, 273},      // strips
        {277, 279},      // samples, strips
        {284, 284},      // planes
        {292, 293},      // fax options
        {317, 317},      // predictor
        {320, 325},      // palette, tiles
        {330, 330},      // further images
        {338, 339},      // extra samples, sample format
        {347, 347},      // JPEG tables
        {512, 521},      // old-style JPEG
        {529, 530},      // YCbCr
        {532, 532},      // its black and white
        {33421, 33422},  // mosaic
        {50706, 52547},  // DNG
    };
    const bool isImage = !directory.isChildOf(Vyk::kExifDirectory, true) && directory != Vyk::kGpsDirectory;
    return isImage && std::ranges::any_of(kRanges, [tag](const auto& range) {
               return tag >= range.first && tag <= range.second;
           });
}
