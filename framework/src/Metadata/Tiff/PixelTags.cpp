#include "Metadata/Tiff/PixelTags.h"

#include <Vyk/Foundation/Values/Value.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <sstream>
#include <string>
#include <unordered_set>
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
        {1, 50},         // RW2
        {254, 259},      // kind of image, size, depth, compression
        {262, 262},      // photometric interpretation
        {266, 266},      // fill order
        {273, 273},      // strips
        {277, 279},      // samples, strips
        {280, 280},      // samples of RW2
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
        {28672, 28688},  // ARW
        {33421, 33422},  // mosaic
        {40976, 40977},  // rows of SRW
        {50706, 52547},  // DNG
    };
    const bool isImage = !directory.isChildOf(Vyk::kExifDirectory, true) && directory != Vyk::kGpsDirectory;
    return isImage && std::ranges::any_of(kRanges, [tag](const auto& range) {
               return tag >= range.first && tag <= range.second;
           });
}

bool IsInMakerNote(const VYKPropertyID& directory)
{
    return directory == Vyk::kMakerNoteDirectory || directory.isChildOf(Vyk::kMakerNoteDirectory);
}

VYKPropertyID GetListOfDamagedTags(const VYKPropertyID& directory)
{
    return IsInMakerNote(directory) ? Tags::kParsedIgnoredTags : Tags::kParsedDamagedTags;
}

bool IsTagDamaged(const VYKExif& exif, const VYKPropertyID& tag)
{
    const VYKPropertyID directory = tag.GetParent();
    const VYKPropertyID listTag = GetListOfDamagedTags(directory);
    if (!exif.HasTag(listTag)) return false;
    const std::string list = exif.GetTagValue(listTag).AsCStr();
    return IsListed(list, tag.ToString()) || (!exif.HasTag(tag) && IsListed(list, directory.ToString()));
}

bool HasDamagedTags(const VYKExif& exif, const VYKPropertyID& directory, std::span<const int> tags)
{
    const auto damaged =
        std::ranges::find_if(tags, [&](int tag) { return IsTagDamaged(exif, directory + tag); });
    if (damaged == tags.end()) return false;
    Vyk::LogErrorFmt("{}: Tag {} is damaged, or the file ends before it.", __func__, *damaged);
    return true;
}

bool HasDamagedMosaicTags(const VYKExif& exif, const VYKPropertyID& directory)
{
    static constexpr int kTags[] = {// size, depth, compression, kind, strips and tiles
                                    256, 257, 258, 259, 262, 273, 277, 278, 279, 322, 323, 324, 325,
                                    // the same of RW2
                                    2, 3, 9, 10, 11, 45, 280,
                                    // form and curve of ARW, rows of SRW
                                    28672, 28688, 40976, 40977,
                                    // colours and layout of the mosaic, curve, black and white
                                    33421, 33422, 50710, 50711, 50712, 50713, 50714, 50717,
                                    // slices and kind of CR2, area with pixels
                                    50752, 50885, 50829};
    return HasDamagedTags(exif, directory, kTags);
}

bool AddToTagList(VYKExif& exif, const VYKPropertyID& list, const std::vector<VYKPropertyID>& tags)
{
    constexpr std::size_t kMaximumLength = 16 * 1024;
    if (tags.empty()) return true;
    std::string paths = exif.GetTagValue(list).AsCStr();
    std::unordered_set<std::string> listed;
    std::istringstream old(paths);
    for (std::string path; std::getline(old, path, ';');)
        listed.insert(path);
    for (const VYKPropertyID& tag : tags)
    {
        const std::string path = tag.ToString();
        if (paths.size() > kMaximumLength) break;
        if (!listed.insert(path).second) continue;
        if (!paths.empty()) paths += ';';
        paths += path;
    }
    if (exif.SetRawTagValue(list, kPropertyTypeAscii, {paths.c_str(), paths.c_str() + paths.size() + 1}))
        return true;
    return Vyk::FailFmt("{}: failed to set tag {}.", VYK_FUNCTION, list.ToString());
}
