/*
 * Splits the bytes of the Photoshop tag into resource blocks and joins them again. ParseAdobeIRB
 * turns blocks with data into properties below the tag and records their signatures in a separate
 * type list. DumpAdobeIRB goes the other way: it starts from the original bytes, applies what has
 * changed in the properties, and carries along the part that could not be parsed. The type list
 * must be kept in step with the properties, because a property with neither a block nor a recorded
 * type makes the dump fail. Read and write errors travel as ios_base::failure up to
 * LoadBlocksFromStream and Sequence::WriteTo, which log them.
 */
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Iptc/PhotoshopBlocks.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Memory/BigEndian.h"
#include "Metadata/Exif/PropertyTree.h"
#include "Metadata/Iptc/UnreadIptc.h"
#include "Metadata/Streams/Archives.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <ios>
#include <iterator>
#include <limits>
#include <map>
#include <set>

namespace
{

using Bytes = std::vector<signed char>;
using Blocks = std::vector<InformationResourceBlock>;

/// Types of the parsed resources, by their numbers.
using IrbTypes = std::map<std::uint32_t, std::uint32_t>;

// Reading and writing refuse a block with another signature. SkipPadding also uses the list to see
// whether a new block begins.
constexpr std::array<std::uint32_t, 5> IrbSignatures{kIrbType8BIM, 0x41674867, 0x44435352, 0x50485554,
                                                     0x4D655361};

bool IsKnownIRBType(std::uint32_t type) { return std::ranges::count(IrbSignatures, type) > 0; }

void CheckIRBType(std::uint32_t type)
{
    if (IsKnownIRBType(type)) return;
    throw std::ios_base::failure("Unexpected IRB type: " + std::to_string(static_cast<std::int32_t>(type)));
}

/// A common library leaves out the padding behind data of odd size.
void SkipPadding(VYKStream& stream)
{
    // Looks ahead at four bytes and then seeks back over what was not padding. If they are a known
    // signature, the next block starts right here and the seek goes back by 4. Otherwise one byte
    // is padding and the seek is 1 - 4 = -3. At the end of the stream count is 0, the zeroed array
    // matches no signature, and the position stays.
    std::array<char, 4> next{};
    std::uint64_t count = 0;
    stream.Read(next.data(), next.size(), count);
    const bool isBlock = IsKnownIRBType(static_cast<std::uint32_t>(Vyk::ReadBigEndian(next)));
    const std::uint64_t taken = isBlock ? 0 : std::min<std::uint64_t>(count, 1);
    stream.Seek(static_cast<std::int64_t>(taken) - static_cast<std::int64_t>(count), VYKStream::kFromCurrent);
}

InformationResourceBlock ReadInformationResourceBlock(VYKStream& stream)
{
    ReadVYKStreamArchive archive(stream, false);
    InformationResourceBlock block;
    std::uint8_t padding = 0;
    std::uint8_t nameSize = 0;
    std::uint32_t dataSize = 0;
    archive(block.type);
    // Checked before the sizes are read, so that damaged bytes end the parsing here and are not
    // taken for lengths.
    CheckIRBType(block.type);
    archive(block.id, nameSize);
    block.name.resize(nameSize);
    archive.ReadBytes(block.name.data(), nameSize);
    // The size byte and the name together fill an even number of bytes. An empty name takes 1 + 0
    // + 1 = 2 bytes, while a name of 3 already makes 4 and has no padding.
    if (nameSize % 2 == 0) archive(padding);
    archive(dataSize);
    block.data = archive.ReadBytes(dataSize);
    if (dataSize % 2 != 0) SkipPadding(stream);
    return block;
}

void WriteInformationResourceBlock(WriteVYKStreamArchive& archive, const InformationResourceBlock& block)
{
    constexpr std::uint8_t kPadding = 0;
    CheckIRBType(block.type);
    // The file keeps the length of the name in one byte, so 255 is the most it can express.
    if (block.name.size() > std::numeric_limits<std::uint8_t>::max())
        throw std::ios_base::failure("IRB name size is too long");
    archive(block.type, block.id, static_cast<std::uint8_t>(block.name.size()));
    archive.WriteBytes(block.name.data(), block.name.size());
    if (block.name.size() % 2 == 0) archive(kPadding);
    archive(static_cast<std::uint32_t>(block.data.size()));
    if (!block.data.empty()) archive.WriteBytes(block.data.data(), block.data.size());
    // The padding is written even if the block was read without it, so a rewritten sequence can be
    // longer than the original though no data has changed.
    if (block.data.size() % 2 != 0) archive(kPadding);
}

// The tag holds pairs of two 32-bit numbers, the resource number and then its type, in the byte
// order of the machine, just as SaveIRBTypeList writes them. Three resources take 24 bytes. A size
// that is no multiple of 8 gives an empty list, and of two entries for one number the first
// counts.
IrbTypes LoadIRBTypeList(const VYKExif& exif)
{
    using Entry = std::array<std::uint32_t, 2>;
    const Bytes bytes = exif.GetRawTagValue(VYKParsedID_AdobeRBTypes);
    IrbTypes types;
    if (bytes.size() % sizeof(Entry) != 0) return types;
    for (std::size_t i = 0; i < bytes.size(); i += sizeof(Entry))
    {
        Entry entry;
        // Copied, since the bytes in the vector need not be aligned for 32-bit numbers.
        std::memcpy(&entry, &bytes[i], sizeof(Entry));
        types.emplace(entry[0], entry[1]);
    }
    return types;
}

bool SaveIRBTypeList(VYKExif& exif, const IrbTypes& types)
{
    Bytes bytes;
    for (const auto& [id, type] : types)
        for (const std::uint32_t number : {id, type})
        {
            const auto* start = reinterpret_cast<const signed char*>(&number);
            bytes.insert(bytes.end(), start, start + sizeof(number));
        }
    if (exif.SetRawTagValue(VYKParsedID_AdobeRBTypes, kPropertyTypeUndefined, bytes)) return true;
    return Vyk::FailFmt("{}: failed to set tag {}.", VYK_FUNCTION, VYKParsedID_AdobeRBTypes.ToString());
}

/// Leaves no empty list.
bool ReplaceIRBTypeList(VYKExif& exif, const IrbTypes& types)
{
    if (!types.empty()) return SaveIRBTypeList(exif, types);
    if (exif.RemoveTag(VYKParsedID_AdobeRBTypes)) return true;
    return Vyk::FailFmt("{}: failed to remove VYKParsedID_AdobeRBTypes tag.", VYK_FUNCTION);
}

/// False when the resource has another type.
bool AddIRBType(IrbTypes& types, std::uint32_t id, std::uint32_t type)
{
    // A new number starts with 0, which is no known signature, so the first branch fills in the
    // type. A known type is never overwritten: the same one again is fine, another one gives
    // false.
    std::uint32_t& recorded = types.try_emplace(id, 0).first->second;
    if (!IsKnownIRBType(recorded))
        recorded = type;
    else if (recorded == type)
        Vyk::LogInfoFmt("{}: Failed to store Adobe IRB type for subtag {} as it has existed.", VYK_FUNCTION,
                        id);
    else
        Vyk::LogErrorFmt("{}: Failed to store Adobe IRB type for subtag {} as it has existed with type {}",
                         VYK_FUNCTION, id, recorded);
    return recorded == type;
}

// Changes only the caller's copy of the type list, which has to be saved afterwards. A block
// without data leaves just its type there and gets no property; HasProperty must follow the same
// rule.
bool SaveResource(const InformationResourceBlock& block, VYKExif& exif, IrbTypes& types)
{
    if (!AddIRBType(types, block.id, block.type))
        return Vyk::FailFmt("{}: Failed to store RB type for Adobe subtag {}.", VYK_FUNCTION, block.id);
    if (block.data.empty() ||
        exif.SetRawTagValue(VYKExifTag_Photoshop + block.id, kPropertyTypeUndefined, block.data))
        return true;
    return Vyk::FailFmt("{}: Failed to set Adobe subtag {}.", VYK_FUNCTION, block.id);
}

/// The properties below the Photoshop tag; null when it was not parsed. A removed resource leaves an empty
/// node.
const VYKExif::Node::Children* FindResources(const VYKExif& exif)
{
    const VYKExif::Node* node = exif.GetProperties().FindNode(VYKExifTag_Photoshop.GetPath());
    return node && node->GetChildren() && !node->GetChildren()->empty() ? node->GetChildren() : nullptr;
}

/// Whether the property of a resource stands for this block, and not for another one with the same number.
bool HasProperty(const InformationResourceBlock& block, const IrbTypes& types)
{
    // If the list has one signature for number 1000, a block 1000 with another signature has no
    // property, and changes of the property must pass it by. With no recorded type, the number
    // alone decides.
    const auto recorded = types.find(block.id);
    return !block.data.empty() && (recorded == types.end() || recorded->second == block.type);
}

/// What a Photoshop tag holds.
struct Sequence
{
    explicit Sequence(const Bytes& bytes)
    {
        VYKStreamBuffer stream(bytes.data(), bytes.size());
        std::uint64_t end = 0;
        // LoadBlocksFromStream leaves the stream at the start of the block that failed, so this
        // position parts the parsed blocks from the rest. If all of them parse, it is the end and
        // rest stays empty.
        if (!bytes.empty()) blocks = InformationResourceBlock::LoadBlocksFromStream(stream);
        if (stream.Tell(end)) rest.assign(bytes.begin() + static_cast<std::ptrdiff_t>(end), bytes.end());
    }

    bool WriteTo(VYKStream& stream) const
    try
    {
        WriteVYKStreamArchive archive(stream, false);
        for (const InformationResourceBlock& block : blocks)
            WriteInformationResourceBlock(archive, block);
        // The damaged part must come last. A reader stops there, so blocks added behind it would
        // not be found.
        if (!rest.empty()) archive.WriteBytes(rest.data(), rest.size());
        return true;
    }
    catch (const std::ios_base::failure& error)
    {
        return Vyk::FailFmt("{}: Failed to dump IRB item. The error is: {}", "DumpAdobeIRB", error.what());
    }

    Bytes Write() const
    {
        VYKMutableStreamBuffer stream;
        WriteTo(stream);
        const auto* data = static_cast<const signed char*>(stream.GetBuffer());
        return {data, data + stream.GetSize()};
    }

    Blocks blocks;
    Bytes rest;  ///< from the first damaged block on
};

/// Brings the blocks up to date with the properties of the resources.
bool UpdateBlocks(Blocks& blocks, const VYKExif& exif, const VYKExif::Node::Children& resources)
{
    const IrbTypes types = LoadIRBTypeList(exif);
    // Of several blocks with one number, the property holds the last.
    std::map<int, std::size_t> positions;
    // SaveResource runs through the blocks in order and each one overwrites the property, so the
    // later index has to win here too.
    for (std::size_t i = 0; i < blocks.size(); ++i)
        if (HasProperty(blocks[i], types)) positions[blocks[i].id] = i;

    std::set<int> removed;
    for (const auto& [id, node] : resources)
    {
        Bytes data = exif.GetRawTagValue(VYKExifTag_Photoshop + id);
        const auto position = positions.find(id);
        const auto type = types.find(static_cast<std::uint32_t>(id));
        if (data.empty())
            removed.insert(id);
        else if (position != positions.end())
        {
            // The property was filled from this last block, so equal data means no change. Earlier
            // blocks with the same number then keep their own data, even if it differs.
            if (blocks[position->second].data == data) continue;
            // No reader finds the old value in another block of that number.
            for (InformationResourceBlock& block : blocks)
                if (block.id == id && HasProperty(block, types)) block.data = data;
        }
        else if (type != types.end())
            blocks.push_back({type->second, static_cast<std::uint16_t>(id), {}, std::move(data)});
        else
            return Vyk::FailFmt("{}: Failed to restore Adobe IRB type for subtag {}", VYK_FUNCTION, id);
    }
    // Erasing waits until the loop is over, because positions holds indexes that it would shift.
    // Appending blocks in the loop does not disturb them.
    std::erase_if(blocks, [&](const InformationResourceBlock& block) {
        return removed.contains(block.id) && HasProperty(block, types);
    });
    return true;
}

}  // namespace

// Returns the blocks before the first damaged one and puts the stream back to where that one
// starts. Sequence relies on this position.
Blocks InformationResourceBlock::LoadBlocksFromStream(VYKStream& stream)
{
    std::uint64_t size = 0;
    if (!stream.Size(size))
    {
        Vyk::LogErrorFmt("{}: Failed to get stream size", VYK_FUNCTION);
        return {};
    }
    Blocks blocks;
    std::uint64_t position = 0;
    try
    {
        while (stream.Tell(position) && position < size)
            blocks.push_back(ReadInformationResourceBlock(stream));
    }
    catch (const std::ios_base::failure& error)
    {
        Vyk::LogErrorFmt("{}: Failed to load IRB item. The error is: {}. IRB stream offset is: {}",
                         VYK_FUNCTION, error.what(), position);
        stream.Seek(static_cast<std::int64_t>(position), VYKStream::kFromStart);
    }
    return blocks;
}

// Loads and saves the type list for this one block. ParseAdobeIRB calls SaveResource itself, so
// that the list is written once for all blocks.
bool InformationResourceBlock::SaveToExif(VYKExif& exif) const
{
    IrbTypes types = LoadIRBTypeList(exif);
    return SaveResource(*this, exif, types) && SaveIRBTypeList(exif, types);
}

bool ParseAdobeIRB(VYKExif* exif)
{
    if (!exif) return Vyk::FailFmt("{}::{} : io_pExif is null.", __func__, __LINE__);
    const Bytes bytes = exif->GetRawTagValue(VYKExifTag_Photoshop);
    // Existing resources show that the tag was parsed before. Parsing it again would put the old
    // values over what a host has changed since.
    if (bytes.empty() || FindResources(*exif)) return true;

    const Sequence sequence(bytes);
    if (!sequence.rest.empty()) Vyk::LogErrorFmt("{}: Failed to parse IRB data.", VYK_FUNCTION);
    IrbTypes types = LoadIRBTypeList(*exif);
    // Damage makes the result false, but the blocks before it still become properties and their
    // types are saved.
    bool isComplete = sequence.rest.empty();
    for (const InformationResourceBlock& block : sequence.blocks)
        if (!SaveResource(block, *exif, types))
            isComplete = Vyk::FailFmt("{}: Failed to create Adobe subtag {}.", VYK_FUNCTION, block.id);
    return (types.empty() || SaveIRBTypeList(*exif, types)) && isComplete;
}

bool DumpAdobeIRB(const VYKExif& exif, VYKStreamBuffer& buffer)
{
    const Bytes original = exif.GetRawTagValue(VYKExifTag_Photoshop);
    const VYKExif::Node::Children* resources = FindResources(exif);
    // Without parsed resources there is nothing to merge, so the original bytes go out unchanged,
    // damaged parts included.
    if (!resources) return original.empty() || buffer.WriteExactly(original.data(), original.size());
    Sequence sequence(original);
    if (UpdateBlocks(sequence.blocks, exif, *resources)) return sequence.WriteTo(buffer);
    return Vyk::FailFmt("{}: Failed to enumerate Exif.", VYK_FUNCTION);
}

void RemoveUnreadResources(VYKExif& exif)
{
    // Every readable block must have its property and type before the raw bytes are cut, since
    // HasProperty below judges by the type list.
    ParseAdobeIRB(&exif);
    const Sequence sequence(exif.GetRawTagValue(VYKExifTag_Photoshop));
    const IrbTypes types = LoadIRBTypeList(exif);
    Sequence read{Bytes()};
    std::set<int> numbers;
    // Goes from the end, because the property holds the last block of a number and insert succeeds
    // only for the first one met. Of the numbers 1028, 1036, 1028, all with properties, the first
    // 1028 is dropped, and the reversal below restores the order 1036, 1028.
    for (auto block = sequence.blocks.rbegin(); block != sequence.blocks.rend(); ++block)
        if (!HasProperty(*block, types) || numbers.insert(block->id).second) read.blocks.push_back(*block);
    // With nothing to drop, the tag keeps its exact bytes and is not written anew.
    if (sequence.rest.empty() && read.blocks.size() == sequence.blocks.size()) return;
    std::ranges::reverse(read.blocks);
    VYKExif_RemovePropertyItem(&exif, VYKExifTag_Photoshop, false);
    if (!read.blocks.empty()) exif.SetRawTagValue(VYKExifTag_Photoshop, kPropertyTypeUndefined, read.Write());
}

bool RemoveResources(std::span<const int> numbers, VYKExif& exif)
{
    // The type goes together with the property. Without a recorded type, HasProperty accepts any
    // block of that number with data, so the next dump drops them all, whatever their signature.
    // If a removal fails, the list stays unsaved.
    IrbTypes types = LoadIRBTypeList(exif);
    for (const int number : numbers)
    {
        if (!exif.RemoveTag(VYKExifTag_Photoshop + number)) return false;
        types.erase(static_cast<std::uint32_t>(number));
    }
    return ReplaceIRBTypeList(exif, types);
}

bool RemoveResource(int number, VYKExif& exif) { return RemoveResources({&number, 1}, exif); }

Bytes AddMissingResources(const Bytes& bytes, const Bytes& others)
{
    constexpr int kIptcDigest = 1061;
    Sequence sequence(bytes);
    std::set<int> numbers;
    for (const InformationResourceBlock& block : sequence.blocks)
        numbers.insert(block.id);
    // It would not fit the IPTC data.
    if (numbers.contains(VYKExifTag_IptcInPhotoshop30.GetTag())) numbers.insert(kIptcDigest);
    // Only whole blocks are taken over, not the damaged rest of the other tag. If a missing number
    // occurs there several times, all its blocks come along.
    Blocks missing = Sequence(others).blocks;
    std::erase_if(missing, [&](const InformationResourceBlock& block) { return numbers.contains(block.id); });
    // Returns the input itself, which spares it the changes in padding that a rewrite can bring.
    if (missing.empty()) return bytes;
    std::ranges::move(missing, std::back_inserter(sequence.blocks));
    return sequence.Write();
}

// A host that adds a new resource needs this, because UpdateBlocks can only append a property
// whose type is recorded. If the number already has another known type, nothing is saved and the
// result is false.
bool StoreIRBType(VYKExif& exif, std::uint32_t id, std::uint32_t type)
{
    IrbTypes types = LoadIRBTypeList(exif);
    return AddIRBType(types, id, type) && SaveIRBTypeList(exif, types);
}

bool RemoveIRBType(VYKExif& exif, std::uint32_t id)
{
    IrbTypes types = LoadIRBTypeList(exif);
    types.erase(id);
    return ReplaceIRBTypeList(exif, types);
}
