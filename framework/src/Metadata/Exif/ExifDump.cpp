/*
 * Turns EXIF properties, maker notes and basic facts of an image into text by means of templates.
 * There are two levels: ImageDump expands the template of a whole image, and its directives either
 * pick single properties or dump a group through the functions at the end, which expand the item
 * template for each property. In both cases Vyk::WriteItemDirective writes the property and takes
 * its directive from the reader. The caller's filter applies to groups only; a property picked by
 * its number is written regardless.
 */
#include <Vyk/Core/CStyle/VYKImageInfo.h>
#include <Vyk/Metadata/Exif/ExifDump.h>
#include <Vyk/Metadata/Exif/TagNames.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/DumpTemplate.h"
#include "Metadata/Exif/ItemDump.h"

#include <array>
#include <cstring>
#include <utility>
#include <vector>

namespace
{

using Vyk::DirectiveReader;
using Vyk::DumpTemplate;

// Appends the dump of each property that passes the filter; without a filter all pass. If a
// property can't be fetched, the result is empty rather than a partial list.
std::string DumpProperties(const VYKExif& exif, const VYKExif_DumpFormats& formats, VYKDumpFilter filter,
                           void* user, VYKExif::EnumerateScope scope)
{
    std::string text;
    const bool complete = exif.EnumerateTags(scope, [&](const VYKPropertyID& path, const VYKExif&) {
        const VYKPropertyItem* item = nullptr;
        if (!VYKExif_GetPropertyItemReference(&exif, path, &item)) return false;
        if (!filter || filter(item, user)) text += VYKPropertyItem_Dump(item, &formats, nullptr);
        return true;
    });
    return complete ? text : std::string();
}

VYKPropertyItemLocal MakeItem(const VYKPropertyID& path, std::uint16_t type, const void* data,
                              std::uint32_t size)
{
    VYKPropertyItemLocal item;
    // The item needs its room for the value before the bytes can be copied into it.
    VYKPropertyItem_Create(&item, size);
    std::memcpy(item.value, data, size);
    item.path = path;
    item.type = type;
    item.holdsValue = true;
    return item;
}

// Bounds both the array in MakeInfoItem and the loop in VYKImageInfos_Dump, so a new fact needs a
// higher count here.
constexpr std::uint32_t kNumberOfFacts = 4;

/// A fact of the image as a property: width, height, number of planes, bits per sample.
VYKPropertyItemLocal MakeInfoItem(const VYKImageInfo& info, std::uint32_t index)
{
    const std::array<int, kNumberOfFacts> facts{info.GetWidth(), info.GetHeight(), info.GetNbChannels(),
                                                info.GetChannelBitCount()};
    // The index may come straight from a template, so numbers without a fact get an empty item.
    if (index >= facts.size()) return {};
    return MakeItem({static_cast<int>(index)}, kPropertyTypeLong, &facts[index], sizeof(facts[index]));
}

// Stands in for a property that can't be found, so that its directive is still expanded and taken
// from the template. The three characters are stored without a terminating zero.
VYKPropertyItemLocal MakePlaceholder(const VYKPropertyID& path)
{
    return MakeItem(path, kPropertyTypeAscii, "???", 3);
}

// The two public conversions share these formats and differ only in the one for undefined values.
std::string ConvertToString(const VYKPropertyItem* item, const char* undefinedValueFormat)
{
    VYKExif_DumpFormats formats;
    formats.itemFormat = "%v";
    formats.undefinedValueFormat = undefinedValueFormat;
    formats.asciiValueFormat = "%S";
    formats.rationalFormat = "%N/%D";
    formats.arrayElementFormat = "%V ";
    return VYKPropertyItem_Dump(item, &formats, nullptr);
}

/// Numbers and ranges, as in "1,3-5".
std::vector<int> ReadList(DirectiveReader reader)
{
    std::vector<int> numbers;
    while (!reader.IsAtEnd())
    {
        const std::uint32_t first = reader.TakeNumber();
        const std::uint32_t last = reader.TakeOneOf("-") ? reader.TakeNumber() : first;
        // The counter is wider than the limits, because a 32-bit one could never exceed a last
        // number of 4294967295 and the loop wouldn't end. A range that runs backwards, such as
        // "5-3", adds nothing.
        for (std::uint64_t number = first; number <= last; ++number)
            numbers.push_back(static_cast<int>(number));
        // Skips one character, whatever it is, so the loop moves on even where no digits stand.
        // For "1,3-5" the passes add 1 and then 3, 4 and 5; a number left out, as in "1,,2",
        // counts as 0.
        reader.Take();
    }
    return numbers;
}

/// Expands the template of an image.
class ImageDump
{
public:
    ImageDump(const tagVYKImageDataForDump& image, const VYKExif_DumpFormats& formats, VYKDumpFilter filter,
              void* user)
        : image_(image), formats_(formats), filter_(filter), user_(user)
    {
    }

    std::string Write()
    {
        // Plain text and directives go to the same stream, which keeps them in the order of the
        // template.
        DumpTemplate(formats_.imageDumpFormat).Expand(stream_, [this](DirectiveReader& reader) {
            WriteDirective(reader);
        });
        return stream_.str();
    }

private:
    // A directive is a number with a letter ("%5E"), a number with a list of maker note tags
    // ("%2(1,3-5)M"), a dot with a group ("%.E"), or "N" for the name of the image. Another letter
    // is taken and writes nothing.
    void WriteDirective(DirectiveReader& reader)
    {
        if (reader.IsAtNumber())
        {
            const int number = static_cast<int>(reader.TakeNumber());
            if (reader.TakeOneOf("("))
                WriteMakerNoteItems(number, reader);
            else
                WriteItem(number, reader);
            return;
        }
        const char letter = reader.Take();
        if (letter == '.') WriteItems(reader);
        if (letter == 'N' && image_.name) stream_ << image_.name;
    }

    void WriteItems(DirectiveReader& reader)
    {
        const char kind = reader.Take();
        VYKExif_DumpFormats formats = formats_;
        // The characters behind the kind become the item format of the group: "%.Evn" dumps the
        // group E with "%vn" for each item. The first character outside this set is plain text
        // again, so a template has to separate following words from the directive. The change is
        // made to a copy, as later directives need the original formats.
        formats.itemFormat = '%' + std::string(reader.TakeAllOf("vixndtscbrm0123456789"));
        formats.imageDumpFormat.clear();
        switch (kind)
        {
            // These three letters give the same dump: all properties except those of the maker
            // note.
            case 'D':
            case 'E':
            case 'P': stream_ << VYKExif_Dump(image_.exif, &formats, filter_, user_); break;
            case 'I': stream_ << VYKImageInfos_Dump(image_.imageInfo, &formats, filter_, user_); break;
            case 'M': stream_ << VYKMakerNote_Dump(image_.exif, &formats, filter_, user_); break;
            default: stream_ << "???";
        }
    }

    void WriteItem(int number, DirectiveReader& reader)
    {
        // Carries the bare number from the template, so a missing property is still dumped under
        // the number that was asked for.
        const VYKPropertyID placeholder{number};
        switch (reader.Take())
        {
            case 'E': return Write(Find(VYKPropertyID(number), placeholder), EXIFTagNames, reader);
            case 'I': return Write(MakeInfoItem(*image_.imageInfo, number), InfosTagNames, reader);
            case 'D': return Write(Find(Vyk::kPrivateDirectory + number, placeholder), nullptr, reader);
            case 'P': return Write(Find(Vyk::kParsedDirectory + number, placeholder), nullptr, reader);
            case 'M': return Write(Find(Vyk::kMakerNoteDirectory + number, placeholder), nullptr, reader);
            default: return Write(MakePlaceholder(placeholder), nullptr, reader);
        }
    }

    // Writes the same directive for each listed tag of one maker note directory. For "%2(1,3-5)Mv"
    // these are the tags 1, 3, 4 and 5 of directory 2.
    void WriteMakerNoteItems(int directory, DirectiveReader& reader)
    {
        const std::vector<int> tags = ReadList(DirectiveReader(reader.TakeUntil(')')));
        // Skips the closing parenthesis, at which TakeUntil stopped.
        reader.Take();
        if (reader.Take() != 'M') return;
        // Remembers where the item directive starts. Each tag reads it anew from here, and the
        // last pass leaves the reader behind it.
        const DirectiveReader directive = reader;
        Vyk::DumpStream nothing;
        // An empty list writes nothing, but its directive must still be taken or it would appear
        // as plain text. An empty item and a stream that is thrown away serve for that.
        if (tags.empty()) Vyk::WriteItemDirective(VYKPropertyItem(), {formats_, nullptr}, reader, nothing);
        for (const int tag : tags)
        {
            reader = directive;
            const VYKPropertyID path = Vyk::kMakerNoteDirectory + directory + tag;
            Write(Find(path, path), nullptr, reader);
        }
    }

    // The caller gets an item in any case, either a copy of the property or the placeholder.
    VYKPropertyItemLocal Find(const VYKPropertyID& path, const VYKPropertyID& placeholder) const
    {
        VYKPropertyItemLocal item;
        return VYKExif_GetPropertyItem(image_.exif, path, &item) ? std::move(item)
                                                                 : MakePlaceholder(placeholder);
    }

    void Write(const VYKPropertyItem& item, const TagName* table, DirectiveReader& reader)
    {
        Vyk::WriteItemDirective(item, {formats_, table}, reader, stream_);
    }

    // The image and the formats are only referred to, which suffices because VYKExif_DumpInfos
    // creates, uses and drops the object in one expression.
    const tagVYKImageDataForDump& image_;
    const VYKExif_DumpFormats& formats_;
    VYKDumpFilter filter_;
    void* user_;
    Vyk::DumpStream stream_;
};

}  // namespace

std::string VYKExif_Dump(const VYKExif* exif, const VYKExif_DumpFormats* formats, VYKDumpFilter filter,
                         void* user)
{
    return DumpProperties(*exif, *formats, filter, user, VYKExif::kWithoutMakerNoteTags);
}

std::string VYKMakerNote_Dump(const VYKExif* exif, const VYKExif_DumpFormats* formats, VYKDumpFilter filter,
                              void* user)
{
    return DumpProperties(*exif, *formats, filter, user, VYKExif::kMakerNoteTags);
}

std::string VYKImageInfos_Dump(const VYKImageInfo* info, const VYKExif_DumpFormats* formats,
                               VYKDumpFilter filter, void* user)
{
    std::string text;
    for (std::uint32_t i = 0; i < kNumberOfFacts; ++i)
    {
        const VYKPropertyItemLocal item = MakeInfoItem(*info, i);
        if (!filter || filter(&item, user)) text += VYKPropertyItem_Dump(&item, formats, InfosTagNames);
    }
    return text;
}

// A null item gives an empty text, while the formats must be given. The table supplies tag names
// and may be null.
std::string VYKPropertyItem_Dump(const VYKPropertyItem* item, const VYKExif_DumpFormats* formats,
                                 const TagName* table)
{
    if (!item) return {};
    Vyk::DumpStream stream;
    DumpTemplate(formats->itemFormat).Expand(stream, [&](DirectiveReader& reader) {
        Vyk::WriteItemDirective(*item, {*formats, table}, reader, stream);
    });
    return stream.str();
}

std::string VYKPropertyItem_ConvertToString(const VYKPropertyItem* item)
{
    return ConvertToString(item, "%M");
}

std::string VYKPropertyItem_ConvertToString2(const VYKPropertyItem* item)
{
    return ConvertToString(item, "%U");
}

std::string VYKExif_DumpInfos(const tagVYKImageDataForDump* image, const VYKExif_DumpFormats* formats,
                              VYKDumpFilter filter, void* user)
{
    return formats ? ImageDump(*image, *formats, filter, user).Write() : std::string();
}

bool VYKExif_DumpPropertyItems(const VYKExif* exif)
{
    const VYKExif_DumpFormats formats;
    const std::string text =
        VYKExif_Dump(exif, &formats, nullptr, nullptr) + VYKMakerNote_Dump(exif, &formats, nullptr, nullptr);
    // Both parts go to the log as one message. An EXIF without anything to dump logs nothing and
    // still counts as success.
    if (!text.empty()) Vyk::LogInfoFmt("{}", text);
    return true;
}
