/*
 * Reads box headers and hands boxes to callers. BMFFReadBox locates a box with BMFFSeek, reads its
 * header again and calls the function with the archive standing at the content. Damage is thrown
 * as std::ios_base::failure and turned into a logged error there, so a callback can report its own
 * failures the same way.
 */
#include "Metadata/Loaders/BmffBox.h"

#include "Foundation/Log/FrameworkLog.h"

#include <string>

namespace
{

constexpr std::uint64_t kShortHeader = 8;

[[noreturn]] void Fail(const std::string& text) { throw std::ios_base::failure(text, std::io_errc::stream); }

std::string GetTypeName(std::uint32_t type)
{
    std::string name;
    for (int shift = 24; shift >= 0; shift -= 8)
        name += static_cast<char>(type >> shift);
    return name;
}

}  // namespace

std::uint64_t AtomHeader::GetHeaderSize() const
{
    // The size is 8 bytes, 16 with a large size, and 16 more for the extended type, so a large
    // "uuid" box has 32.
    return kShortHeader + (size == 1 ? sizeof(largeSize) : 0) +
           (type == BoxType("uuid") ? extendedType.size() : 0);
}

void DeserializeAtomHeader(ReadVYKStreamArchive& archive, AtomHeader& header)
{
    // The type set by the caller is kept before reading overwrites it; 0 means that any type will
    // do.
    const std::uint32_t expected = header.type;
    archive(header.size, header.type);
    if (header.size > 1 && header.size < kShortHeader)
        Fail("Unexpected atom size: " + std::to_string(header.size));
    if (header.type == 0) Fail("Atom ID is equal to 0.");
    if (expected != 0 && header.type != expected)
        Fail("Unexpected box id " + GetTypeName(header.type) + ". " + GetTypeName(expected) +
             " is required.");
    // The large size comes before the extended type in the file, so these two reads must keep
    // their order.
    if (header.size == 1) archive(header.largeSize);
    if (header.type == BoxType("uuid"))
        archive.ReadBytes(header.extendedType.data(), header.extendedType.size());
}

bool Vyk::BMFFReadBox(VYKStream& stream, const BoxPath& path,
                      const std::function<void(ReadVYKStreamArchive&, const AtomHeader&)>& read)
{
    constexpr const char* kFunction = "Vyk::BMFFReadBox";
    const auto position = BMFFSeek(stream, path);
    if (!position) return FailFmt("{}::{} : Failed to find the box offset.", kFunction, __LINE__);
    try
    {
        ReadVYKStreamArchive archive(stream, false, *position);
        AtomHeader header;
        // BMFFSeek finds nothing for an empty path, so there is a last selector here.
        header.type = path.GetSelectors().back().type;
        DeserializeAtomHeader(archive, header);
        read(archive, header);
        return true;
    }
    catch (const std::ios_base::failure& error)
    {
        return FailFmt("{}::{} : Failed to load the box. The error is: {}", kFunction, __LINE__,
                       error.what());
    }
}

std::vector<signed char> Vyk::BMFFReadContent(VYKStream& stream, const BoxPath& path)
{
    std::vector<signed char> content;
    BMFFReadBox(stream, path, [&](ReadVYKStreamArchive& archive, const AtomHeader& header) {
        const std::uint64_t size = header.size == 1 ? header.largeSize : header.size;
        // A size of 0, for a box that runs to the end of the file, fails here too; without the
        // check the subtraction below would wrap.
        if (size < header.GetHeaderSize()) Fail("The box has no end.");
        content = archive.ReadBytes(size - header.GetHeaderSize());
    });
    return content;
}
