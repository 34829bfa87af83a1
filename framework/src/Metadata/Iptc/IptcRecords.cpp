/*
 * Keeps the binary IPTC blocks of a file and the properties made from them in step. Parsing sorts
 * the records of a block into properties below its location. Dumping compares these with the old
 * block and rewrites just the datasets that differ, so that unknown and unchanged data survive;
 * then it brings the Photoshop digest and resources up to date. Most helpers pass views instead of
 * copies: the block, the properties and the list of converted texts must stay alive and unchanged
 * until the new block is written.
 */
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Iptc/IptcRecords.h>
#include <Vyk/Metadata/Iptc/IptcTags.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/DivideUp.h"
#include "Metadata/Exif/PropertyTree.h"
#include "Metadata/Iptc/IptcRecordStream.h"
#include "Metadata/Iptc/UnreadIptc.h"
#include "Platform/Digest.h"

#include <algorithm>
#include <list>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace
{

using ByteVector = std::vector<signed char>;
using Bytes = std::span<const signed char>;
using Number = IPTCRecord::Number;

/// The values of datasets as their properties hold them.
using Datasets = std::map<Number, std::vector<Bytes>>;

/// What the properties hold after parsing: of a dataset that must not repeat, the last one.
Datasets SortRecords(const std::vector<IPTCRecord>& records)
{
    Datasets datasets;
    for (const IPTCRecord& record : records)
    {
        const IPTCTagInfo_Exif* info = FindIptcTag(record.number.first, record.number.second);
        // There are no empty properties. The dataset stays in the block.
        if (!info && record.data.empty()) continue;
        std::vector<Bytes>& values = datasets[record.number];
        // A dataset that is not in the table counts as one that must not repeat. Two captions "a"
        // and "b" leave "b".
        if (!info || !info->repeatable) values.clear();
        values.push_back(record.data);
    }
    return datasets;
}

// Treats a missing node, one without children and one with an empty set alike, so that callers
// need one test.
const VYKExif::Node::Children* FindChildren(const VYKExif::Node* node)
{
    return node && node->GetChildren() && !node->GetChildren()->empty() ? node->GetChildren() : nullptr;
}

const VYKExif::Node::Children* FindRecords(const VYKExif& exif, const VYKPropertyID& location)
{
    return FindChildren(exif.GetProperties().FindNode(location.GetPath()));
}

bool StoreDataset(VYKExif& exif, const VYKPropertyID& path, const IPTCTagInfo_Exif* info,
                  const std::vector<Bytes>& values)
{
    for (std::size_t i = 0; i < values.size(); ++i)
    {
        ByteVector bytes(values[i].begin(), values[i].end());
        // A known dataset gets a closing zero, so even an empty one has a property. AppendValue
        // takes the zero off again where the type is ASCII.
        if (info) bytes.push_back(0);
        // Values of a repeatable dataset lie one level deeper, at the indexes 0, 1 and so on.
        // Others sit at the path itself.
        const bool hasIndex = info && info->repeatable;
        if (exif.SetRawTagValue(hasIndex ? path + static_cast<int>(i) : path,
                                info ? info->type : std::uint16_t{kPropertyTypeUndefined}, bytes))
            continue;
        return Vyk::FailFmt("{}: Failed to set raw tag data.", VYK_FUNCTION);
    }
    return true;
}

void AppendValue(std::vector<Bytes>& values, const VYKExif::Node& node)
{
    const VYKPropertyItem* item = node.GetItem();
    // The test for size 0 also keeps the subtraction below from wrapping around.
    if (!item || !item->value || item->size == 0) return;
    const std::uint32_t nul = item->type == kPropertyTypeAscii ? 1 : 0;
    values.emplace_back(reinterpret_cast<const signed char*>(item->value), item->size - nul);
}

/// What the properties hold now. A dataset that was removed has no values, one that was never parsed is not
/// here.
Datasets LoadDatasets(const VYKExif& exif, const VYKPropertyID& location)
{
    Datasets datasets;
    const VYKExif::Node::Children* records = FindRecords(exif, location);
    if (!records) return datasets;
    for (const auto& [record, recordNode] : *records)
    {
        const VYKExif::Node::Children* children = FindChildren(&recordNode);
        if (!children) continue;
        for (const auto& [dataset, node] : *children)
        {
            // Creates the entry even if no value follows. UpdateRecords reads such an empty entry
            // as a removal.
            std::vector<Bytes>& values = datasets[Number(record, dataset)];
            AppendValue(values, node);
            if (const VYKExif::Node::Children* occurrences = FindChildren(&node))
                for (const auto& [index, occurrence] : *occurrences)
                    AppendValue(values, occurrence);
        }
    }
    return datasets;
}

// The number of values and their order count too, so swapping two keywords is a change.
bool HaveSameBytes(const std::vector<Bytes>& left, const std::vector<Bytes>& right)
{
    return std::ranges::equal(left, right, [](Bytes a, Bytes b) { return std::ranges::equal(a, b); });
}

/// Whether the dataset holds text in the character set of the block.
bool IsText(const IPTCRecord& record)
{
    // Text is 2:1 to 2:199 without 2:125. The rest is binary and must not be converted.
    constexpr std::uint8_t kVersion = 0;
    constexpr std::uint8_t kRasterizedCaption = 125;
    constexpr std::uint8_t kFirstPreview = 200;
    const auto [number, dataset] = record.number;
    return number == 2 && dataset > kVersion && dataset < kFirstPreview && dataset != kRasterizedCaption;
}

// Plain ASCII gives false, since it reads the same with or without a mark for UTF-8.
bool IsUtf8OutsideAscii(const IPTCRecord& record)
{
    const std::string text(record.data.begin(), record.data.end());
    return std::ranges::any_of(record.data, [](signed char byte) { return byte < 0; }) && Vyk::IsUTF8(text);
}

// Compares the whole value, so an empty one or one with further bytes is not taken for Latin-1.
bool IsLatin1(Bytes characterSet)
{
    const std::string code(characterSet.begin(), characterSet.end());
    return code == "\x1B.A" || code == "\x1B-A" || code == "\x1B,A";
}

/// Texts outside ASCII are UTF-8, which other programs take for Latin letters unless the block says so. Older
/// texts in Latin letters are converted, and live in the list.
void MarkAsUtf8(std::vector<IPTCRecord>& records, std::list<ByteVector>& converted)
{
    // Static, because the records keep a view of these bytes after the function has returned.
    static constexpr signed char kUtf8[] = {0x1B, '%', 'G'};
    static constexpr Number kCharacterSet(1, 90);
    const auto mark = std::ranges::find(records, kCharacterSet, &IPTCRecord::number);
    const auto isNew = [](const IPTCRecord& record) { return IsText(record) && IsUtf8OutsideAscii(record); };
    const auto isSame = [&](const IPTCRecord& record) {  // in every character set
        const auto isSpecial = [](signed char byte) { return byte < 0 || byte == 0x1B; };
        return !IsText(record) || isNew(record) || std::ranges::none_of(record.data, isSpecial);
    };
    // A block in some other character set may be marked anew only if each record reads the same
    // under the new mark. Otherwise, its old texts would turn into wrong letters.
    const bool isConvertible =
        mark == records.end() || IsLatin1(mark->data) || std::ranges::all_of(records, isSame);
    if (!isConvertible || std::ranges::none_of(records, isNew)) return;
    // The mark holds for the whole block, so the older texts have to change along with the new
    // ones.
    for (IPTCRecord& record : records)
        if (IsText(record))
        {
            const std::string text =
                Vyk::ConvertToUTF8IfNeeded(std::string(record.data.begin(), record.data.end()));
            // Entries of a list stay in place as it grows, so the views into earlier ones remain
            // valid.
            record.data = converted.emplace_back(text.begin(), text.end());
        }
    if (mark != records.end())
    {
        mark->data = kUtf8;
        return;
    }
    const auto isLater = [](const IPTCRecord& record) { return record.number > kCharacterSet; };
    // Goes before the first record with a higher number, which puts the mark ahead of the texts in
    // record 2.
    records.insert(std::ranges::find_if(records, isLater), {kCharacterSet, kUtf8});
}

/// Replaces the records whose datasets have changed; nothing when none has. Texts that had to be converted
/// live in the list.
std::optional<std::vector<IPTCRecord>> UpdateRecords(const std::vector<IPTCRecord>& records,
                                                     Datasets datasets, std::list<ByteVector>& converted)
{
    // Sorted by the same rules as in parsing. Otherwise, a repeated caption, of which the
    // properties hold only the last, would look like a change.
    const Datasets original = SortRecords(records);
    // What stays in the map is new, altered or removed.
    std::erase_if(datasets, [&](const auto& dataset) {
        const auto old = original.find(dataset.first);
        return old != original.end() && HaveSameBytes(old->second, dataset.second);
    });
    if (datasets.empty()) return std::nullopt;

    std::vector<IPTCRecord> updated;
    for (const IPTCRecord& record : records)
    {
        const auto changed = datasets.find(record.number);
        if (changed == datasets.end())
        {
            updated.push_back(record);
            continue;
        }
        // The first of the old records makes place for all new ones.
        for (const Bytes value : changed->second)
            updated.push_back({record.number, value});
        // Later old records of this number now add nothing, and the loop below does not insert the
        // values twice. When keywords a, b, c become x, y, both go in at the place of a, while b
        // and c vanish.
        changed->second.clear();
    }
    // Values are left here only for datasets that the block did not have. Each goes behind the
    // records with the same or a lower number, so repeated values keep their order.
    for (const auto& [number, values] : datasets)
        for (const Bytes value : values)
        {
            const auto isLater = [&](const IPTCRecord& record) { return record.number > number; };
            updated.insert(std::ranges::find_if(updated, isLater), {number, value});
        }
    // Has to come last, as the choice of character set depends on the final texts.
    MarkAsUtf8(updated, converted);
    return updated;
}

std::string_view ToText(Bytes bytes) { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }

// True for no bytes as well, so callers need no test for an empty rest.
bool IsPadding(Bytes bytes)
{
    return std::ranges::all_of(bytes, [](signed char byte) { return byte == 0; });
}

ByteVector DumpIptcData(const VYKExif& exif, const VYKPropertyID& location)
{
    const ByteVector original = exif.GetRawTagValue(location);
    Bytes rest(original);
    // Also moves the rest behind the last whole record, which the size test and the end of the
    // function rely on.
    const std::vector<IPTCRecord> records = TakeIptcRecords(rest);
    ByteVector bytes;
    std::list<ByteVector> converted;
    const auto updated = UpdateRecords(records, LoadDatasets(exif, location), converted);
    // The records are encoded even without a change, since the size reveals wrong lengths: 40,000
    // bytes with a plain length had a header of five bytes and now get nine.
    for (const IPTCRecord& record : updated ? *updated : records)
        AppendIptcRecord(bytes, record);
    // Without a change, the block stays as it is, unless other programs misread its lengths: right ones take
    // more bytes.
    if (!updated && !records.empty() && bytes.size() <= original.size() - rest.size()) return original;
    // Bytes that could not be read as records are carried over. A block of nothing but padding
    // comes out empty, and ReplaceBytes then removes the tag.
    if (!IsPadding(rest)) bytes.insert(bytes.end(), rest.begin(), rest.end());
    return bytes;
}

/// Keeps the type, since not all TIFF files use the same.
bool ReplaceBytes(VYKExif& exif, const VYKPropertyID& path, const ByteVector& bytes)
{
    if (bytes.empty()) return exif.RemoveTag(path);
    const std::uint16_t type = exif.GetTagType(path);
    const std::uint32_t size = VYKPropertyType_GetSize(type);
    // Seven bytes cannot be a whole number of four-byte values, so they are stored as undefined
    // bytes. A type of size 0 takes the same way.
    const bool fits = size > 0 && bytes.size() % size == 0;
    return exif.SetRawTagValue(path, fits ? type : std::uint16_t{kPropertyTypeUndefined}, bytes);
}

bool DumpIptcNaaTag(VYKExif& exif, const VYKPropertyID& location)
{
    ByteVector bytes = DumpIptcData(exif, location);
    // At least 1, as the next line divides by it.
    const std::uint32_t size = std::max(1u, VYKPropertyType_GetSize(exif.GetTagType(location)));
    // Fills up with zeros to whole values of the type: ten bytes in a four-byte type become
    // twelve. The next dump sees them as padding.
    bytes.resize(Vyk::DivideUp(bytes.size(), size) * size);
    if (ReplaceBytes(exif, location, bytes)) return true;
    return Vyk::FailFmt("{}: failed to set IPTC data.", VYK_FUNCTION);
}

// Packs the resources as they are now, so changes to the IPTC block or the digest must be made
// before.
bool DumpPhotoshopTag(VYKExif& exif)
{
    VYKMutableStreamBuffer stream;
    if (!DumpAdobeIRB(exif, stream)) return Vyk::FailFmt("{}: failed to dump Photoshop tag.", VYK_FUNCTION);
    const auto* data = static_cast<const signed char*>(stream.GetBuffer());
    if (ReplaceBytes(exif, VYKExifTag_Photoshop, {data, data + stream.GetSize()})) return true;
    return Vyk::FailFmt("{}: failed to set Photoshop data.", VYK_FUNCTION);
}

// Resource 1061 of the Photoshop data holds the MD5 digest of the IPTC block.
constexpr VYKPropertyID kIptcDigest = VYKExifTag_Photoshop + 1061;

ByteVector DigestOf(const ByteVector& block)
{
    const Vyk::Md5Digest digest = Vyk::Md5(block.data(), block.size());
    return {digest.begin(), digest.end()};
}

/// The block that fits the recorded digest, by which other programs see whether IPTC was changed without XMP.
const VYKPropertyID* FindDigestedBlock(const VYKExif& exif)
{
    // Without a digest, or with one that fits no block, the result is null and DumpIPTCNAA leaves
    // the digest as it is.
    const ByteVector digest = exif.GetRawTagValue(kIptcDigest);
    if (digest.empty()) return nullptr;
    const auto* found = std::ranges::find_if(IptcLocations, [&](const VYKPropertyID& location) {
        return DigestOf(exif.GetRawTagValue(location)) == digest;
    });
    return found == IptcLocations.end() ? nullptr : found;
}

bool UpdateDigest(VYKExif& exif, const VYKPropertyID& location)
{
    const ByteVector block = exif.GetRawTagValue(location);
    // Without a block there is nothing to digest, which counts as success.
    return block.empty() || exif.SetRawTagValue(kIptcDigest, kPropertyTypeUndefined, DigestOf(block));
}

}  // namespace

bool ParseIPTCNAA(VYKExif& exif)
{
    bool parsed = true;
    // Goes on after a failure, so that one damaged block does not keep the others from being read.
    for (const VYKPropertyID& location : IptcLocations)
    {
        if (ParseIptcNaaTag(exif, location)) continue;
        Vyk::LogErrorFmt("{}: failed to parse IPTC tag {}.", VYK_FUNCTION, location.ToString());
        parsed = false;
    }
    return parsed;
}

bool ParseIptcNaaTag(VYKExif& exif, const VYKPropertyID& location)
{
    // Properties that exist may have been edited since they were parsed; reading the block again
    // would overwrite them.
    if (FindRecords(exif, location)) return true;
    const ByteVector bytes = exif.GetRawTagValue(location);
    Bytes rest(bytes);
    // The records are views of the local bytes, and StoreDataset copies them. Taking them also
    // advances the rest, which is tested after the loop.
    for (const auto& [number, values] : SortRecords(TakeIptcRecords(rest)))
    {
        const auto [record, dataset] = number;
        if (StoreDataset(exif, location + record + dataset, FindIptcTag(record, dataset), values)) continue;
        return Vyk::FailFmt("{}: Failed to set IPTCRecord to tag.", VYK_FUNCTION);
    }
    // A marker that is left over belongs to a record that is cut short. The datasets before it are
    // stored all the same, although the result is false.
    if (!StartsWithIptcRecord(rest)) return true;
    return Vyk::FailFmt("Error while reading IPTC data: {}", "Failed to read value from stream");
}

void ClearInMakerNote(std::vector<MakerNoteCopy> copies, VYKExif& exif)
{
    // Texts compare much faster than signed bytes.
    const auto textOf = [](const MakerNoteCopy& copy) { return ToText(copy.bytes); };
    // The search below needs this order. It also needs that no copy is the beginning of a longer
    // one; IPTC records meet this, as their header holds the length.
    std::ranges::sort(copies, {}, textOf);
    for (const VYKPropertyID& place : {Vyk::kMakerNoteDirectory, Vyk::kDNGPrivateDataID})
    {
        ByteVector note = exif.GetRawTagValue(place);
        bool isChanged = false;
        for (std::size_t position = 0; position < note.size(); ++position)
        {
            // In this order, nothing lies between a copy and the bytes that begin with it.
            const std::string_view rest = ToText(note).substr(position);
            // Finds the first copy that sorts after the remaining bytes, so the one before it is
            // the only candidate. This also catches a copy that equals the remaining bytes.
            const auto next = std::ranges::upper_bound(copies, rest, {}, textOf);
            if (next == copies.begin()) continue;
            const auto& [bytes, valueSize] = *std::prev(next);
            if (!rest.starts_with(ToText(bytes))) continue;
            // Moves to the last byte of the match, and the loop then steps past it. With five
            // bytes of header and three of value at 10, this is 17, and the bytes 15 to 17 are
            // cleared. The header stays, so a copy must not be empty or shorter than its value.
            position += bytes.size() - 1;
            std::fill_n(note.begin() + static_cast<std::ptrdiff_t>(position + 1 - valueSize), valueSize, 0);
            isChanged = true;
        }
        if (isChanged) exif.SetRawTagValue(place, exif.GetTagType(place), note);
    }
}

void RemoveUnreadIptc(VYKExif& exif, const IPTCTagInfo_Exif* dataset)
{
    constexpr std::size_t kLongestText = 2000;  // in IPTC; to search for more can take hours
    RemoveUnreadResources(exif);
    // The result is ignored on purpose of the loop below: a block that ends in a cut record fails
    // to parse, yet its tail still has to go.
    ParseIPTCNAA(exif);
    std::vector<MakerNoteCopy> copies;
    for (const VYKPropertyID& location : IptcLocations)
    {
        ByteVector bytes = exif.GetRawTagValue(location);
        Bytes rest(bytes);
        for (const IPTCRecord& record : TakeIptcRecords(rest))
        {
            // Without a dataset, every record counts as removed.
            const bool isRemoved = !dataset || record.number == Number(dataset->record, dataset->dataset);
            // The search is for the whole record with its header, since a short value alone could
            // match unrelated bytes. An empty value leaves nothing to clear.
            if (isRemoved && !record.data.empty() && record.data.size() <= kLongestText)
                AppendIptcRecord(copies.emplace_back(ByteVector(), record.data.size()).bytes, record);
        }
        if (IsPadding(rest)) continue;
        // Cuts off what could not be read as records. The copies own their bytes, so they survive
        // this.
        bytes.resize(bytes.size() - rest.size());
        if (bytes.empty())
            VYKExif_RemovePropertyItem(&exif, location, false);
        else
            ReplaceBytes(exif, location, bytes);
    }
    ClearInMakerNote(std::move(copies), exif);
}

bool DumpIPTCNAA(VYKExif& exif)
{
    // Has to be found before any block is rewritten; afterwards, the old digest would fit none of
    // them.
    const VYKPropertyID* digested = FindDigestedBlock(exif);
    if (!DumpIptcNaaTag(exif, IptcLocations.front()))
        return Vyk::FailFmt("{}: failed to dump IPTC/NAA tag.", VYK_FUNCTION);
    // A file without Photoshop data is finished here and does not gain any.
    if (exif.GetTagBytesCount(VYKExifTag_Photoshop) == 0 &&
        exif.GetTagBytesCount(VYKExifTag_IptcInPhotoshop30) == 0)
        return true;
    if (!DumpIptcNaaTag(exif, VYKExifTag_IptcInPhotoshop30))
        return Vyk::FailFmt("{}: failed to dump Photoshop IPTC/NAA tag.", VYK_FUNCTION);
    // A digest that did not fit before stays as it is, so other programs can still see that IPTC
    // was changed apart from XMP. The Photoshop tag comes last because it packs both the block and
    // the digest.
    return (!digested || UpdateDigest(exif, *digested)) && DumpPhotoshopTag(exif);
}

bool CreateBinaryIptcIfMissing(const VYKPropertyID& location, VYKExif& exif)
{
    // A block that exists is left untouched, whatever it holds.
    if (exif.GetTagBytesCount(location) > 0) return true;
    // Padding: it holds no dataset, but makes the block exist.
    if (!exif.SetRawTagValue(location, kPropertyTypeUndefined, {0}))
        return Vyk::FailFmt("{}: failed to set tag {}.", VYK_FUNCTION, location.ToString());
    // Inside the Photoshop data, the block is resource 1028 and needs a resource type as well.
    // Other locations are done at this point.
    if (location != VYKExifTag_IptcInPhotoshop30 || StoreIRBType(exif, 1028, kIrbType8BIM)) return true;
    return Vyk::FailFmt("{}: failed to store IRB type for tag {}.", VYK_FUNCTION, location.ToString());
}

std::set<VYKPropertyID> GetExistingIptcLocations(const VYKExif& exif)
{
    std::set<VYKPropertyID> locations;
    // Tells by size alone, so a block that holds just the padding byte from
    // CreateBinaryIptcIfMissing counts as existing.
    for (const VYKPropertyID& location : IptcLocations)
        if (exif.GetTagBytesCount(location) > 0) locations.insert(location);
    return locations;
}
