/*
 * Keeps the filter that limits which tags are of interest. SetFilters stores it twice: as bare tag
 * numbers in tagFilter_, and as full paths in a private tag of the EXIF data, serialized to bytes.
 * DoesTagPassExifFilter reads that record back and compares whole paths, so it is stricter than
 * the set of numbers.
 */
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"

#include <string>

namespace
{

// The record of a filter: the number of paths, then the depth and the numbers of each.

template <class Number>
bool Write(VYKStream& stream, Number number)
{
    // The bytes go out in the machine's own order and Read takes them back the same way, so a
    // record fits only machines of the same byte order.
    return stream.WriteExactly(&number, sizeof(number));
}

template <class Number>
bool Read(VYKStream& stream, Number& number)
{
    std::uint64_t readCount = 0;
    return stream.Read(&number, sizeof(number), readCount) && readCount == sizeof(number);
}

bool SerializeExifFilter(const std::vector<VYKPropertyID>& filters, VYKStream& stream)
{
    if (filters.empty()) return true;
    // Counts and depths take 64 bits and the numbers 32, so a single path of two numbers makes 8 +
    // 8 + 2 * 4 = 24 bytes.
    if (!Write<std::uint64_t>(stream, filters.size()))
        return Vyk::FailFmt("{}: failed to serialize the exif filter tag count.", VYK_FUNCTION);
    for (const VYKPropertyID& path : filters)
    {
        if (!Write<std::uint64_t>(stream, path.GetDepth()))
            return Vyk::FailFmt("{}: failed to serialize the tag {} depth.", VYK_FUNCTION, path.ToString());
        for (const int element : path.GetPath())
            if (!Write<std::int32_t>(stream, element))
                return Vyk::FailFmt("{}: failed to serialize tag {}.", VYK_FUNCTION, path.ToString());
    }
    return true;
}

bool DeserializeExifFilter(VYKStream& stream, std::vector<VYKPropertyID>& filters)
{
    std::uint64_t count = 0;
    if (!Read(stream, count))
        return Vyk::FailFmt("{}: failed to deserialize the exif filter tag count.", VYK_FUNCTION);
    // A count that is too large ends at the first read past the end of the record. The paths read
    // until then stay in filters.
    for (std::uint64_t i = 0; i < count; ++i)
    {
        std::uint64_t depth = 0;
        // The limit is checked before the path grows, so a damaged depth can't run up memory.
        if (!Read(stream, depth) || depth > VYKPropertyID::kMaximumDepth)
            return Vyk::FailFmt("{}: failed to deserialize a tag's depth.", VYK_FUNCTION);
        std::vector<int> path;
        for (std::uint64_t j = 0; j < depth; ++j)
            if (!Read(stream, path.emplace_back()))
                return Vyk::FailFmt("{}: failed to deserialize a tag.", VYK_FUNCTION);
        filters.emplace_back(path);
    }
    // Bytes left over mean that the record isn't what SerializeExifFilter wrote, so here the read
    // has to fail.
    char next = 0;
    return !Read(stream, next) || Vyk::FailFmt("{}: Exif filter has invalid format.", VYK_FUNCTION);
}

}  // namespace

bool TiffParser::SetFilters(const std::vector<VYKPropertyID>& filters)
{
    // All numbers of a path: the tags that lead to a directory must pass too.
    tagFilter_.clear();
    // The path 0, 34665, 33434 adds all three numbers, without the directory they belong to.
    for (const VYKPropertyID& path : filters)
        tagFilter_.insert(path.GetPath().begin(), path.GetPath().end());
    // The format of a maker note depends on the camera, which make and model tell.
    if (tagFilter_.contains(Vyk::kMakerNoteDirectory.GetTag()))
        tagFilter_.insert({Tags::kMake.GetTag(), Tags::kModel.GetTag()});

    return SetPrivateTagExifFilter(exif_, filters) ||
           Vyk::FailFmt("{}: failed to set exif filter private tag.", VYK_FUNCTION);
}

bool TiffParser::SetStandardFilters()
{
    return SetFilters({Tags::kMake, Tags::kModel, Tags::kNewSubfileType, Tags::kSubIfds, Tags::kImageWidth,
                       Tags::kImageLength, Tags::kBitsPerSample, Tags::kPhotometricInterpretation,
                       Tags::kSamplesPerPixel, Tags::kExtraSamples}) ||
           Vyk::FailFmt("{}: failed to set the standard filter.", VYK_FUNCTION);
}

bool TiffParser::SetPrivateTagExifFilter(VYKExif& exif, const std::vector<VYKPropertyID>& filters)
{
    // An empty filter would serialize to no bytes, which GetExifFilterFromPrivateTag refuses like
    // a missing one.
    if (filters.empty())
        return Vyk::FailFmt("{}: failed to set the exif filter as it's empty.", VYK_FUNCTION);
    VYKMutableStreamBuffer record;
    if (!SerializeExifFilter(filters, record))
        return Vyk::FailFmt("{}: failed to serialize the exif filter.", VYK_FUNCTION);
    const Vyk::ByteArray bytes(record.GetBuffer(), static_cast<int>(record.GetSize()));
    return exif.SetTagValue(Tags::kParsedExifFilter, Vyk::Value(bytes)) ||
           Vyk::FailFmt("{}: failed to set tag {}.", VYK_FUNCTION, Tags::kParsedExifFilter.ToString());
}

bool TiffParser::GetExifFilterFromPrivateTag(const VYKExif& exif, std::vector<VYKPropertyID>& filters)
{
    const VYKPropertyItem* item = nullptr;
    if (!VYKExif_GetPropertyItemReference(&exif, Tags::kParsedExifFilter, &item) || !item->value ||
        item->size == 0)
        return Vyk::FailFmt("{}: failed to find the exif filter private tag valid value.", VYK_FUNCTION);
    return GetExifFilterFromTag(*item, filters) ||
           Vyk::FailFmt("{}: failed to extract the exif filter private tag data.", VYK_FUNCTION);
}

bool TiffParser::GetExifFilterFromTag(const VYKPropertyItem& item, std::vector<VYKPropertyID>& filters)
{
    if (!item.value || item.size == 0)
        return Vyk::FailFmt("{}: failed to find the exif filter private tag valid value.", VYK_FUNCTION);
    VYKStreamBuffer record(item.value, item.size);
    return DeserializeExifFilter(record, filters);
}

// Without a record every tag passes, and likewise when the record can't be read. The match is
// exact: a directory that leads to a listed tag fails unless it is listed itself. The record is
// decoded anew with each call.
bool TiffParser::DoesTagPassExifFilter(const VYKExif& exif, const VYKPropertyID& tag)
{
    if (!exif.HasTag(Tags::kParsedExifFilter)) return true;
    std::vector<VYKPropertyID> filters;
    if (GetExifFilterFromPrivateTag(exif, filters)) return std::ranges::find(filters, tag) != filters.end();
    Vyk::FailFmt("{}: failed to obtain the exif filter from the private tag.", VYK_FUNCTION);
    return true;
}
