#include "Metadata/Tiff/PixelTags.h"

#include <Vyk/Foundation/Values/Value.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <string>
#include <utility>

namespace
{

bool IsListed(const std::string& list, const std::string& tag)
{
    return (";" + list + ";").find(";" + tag + ";") != std::string::npos;
}

}  // namespace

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

bool IsPixelTagDamaged(const VYKExif& exif, const VYKPropertyID& tag)
{
    return exif.HasTag(Tags::kParsedDamagedTags) &&
           IsListed(exif.GetTagValue(Tags::kParsedDamagedTags).AsCStr(), tag.ToString());
}

bool AddToTagList(VYKExif& exif, const VYKPropertyID& list, const std::vector<VYKPropertyID>& tags)
{
    constexpr std::size_t kMaximumLength = 16 * 1024;
    if (tags.empty()) return true;
    std::string paths = exif.GetTagValue(list).AsCStr();
    for (const VYKPropertyID& tag : tags)
    {
        const std::string path = tag.ToString();
        if (IsListed(paths, path) || paths.size() > kMaximumLength) continue;
        if (!paths.empty()) paths += ';';
        paths += path;
    }
    if (exif.SetRawTagValue(list, kPropertyTypeAscii, {paths.c_str(), paths.c_str() + paths.size() + 1}))
        return true;
    return Vyk::FailFmt("{}: failed to set tag {}.", VYK_FUNCTION, list.ToString());
}
