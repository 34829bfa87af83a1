/*
 * Writes the list of loaded ELF modules into a minidump, along with the UTF-16 texts it refers to.
 * AppendModules walks the mappings of the process: one that begins a module opens a record, and
 * later ones of the same file extend it. Names and build identifiers are appended during the walk,
 * and the records, which hold their locations, only after it. The working buffers are fixed arrays
 * on the stack, so long texts and surplus modules are cut off.
 */
#include "Platform/DumpModules.h"

#include "Foundation/Math/DivideUp.h"
#include "Platform/ProcessMaps.h"

#include <algorithm>
#include <cerrno>
#include <cstring>

#include <elf.h>

namespace Vyk
{

namespace
{

constexpr std::size_t kMaximumModules = 400;
constexpr std::size_t kMaximumIdentifier = 64;

/// What tells one build of a module from another: the linker's note, with a signature in front.
struct BuildIdentifier
{
    std::uint32_t signature = 0x4270454c;
    char bytes[kMaximumIdentifier];
};

/// The linker's note within the mapped beginning of a module; returns its size, 0 when there is none.
std::size_t FindBuildIdentifier(const ProcessMapping& mapping, BuildIdentifier& identifier)
{
    const char* const start = reinterpret_cast<const char*>(mapping.start);
    const std::uint64_t size = mapping.end - mapping.start;
    const Elf64_Ehdr& head = *reinterpret_cast<const Elf64_Ehdr*>(start);
    // The offset is tested first so that the subtraction cannot wrap, and dividing avoids a
    // product that might overflow.
    if (head.e_phoff > size || head.e_phnum > (size - head.e_phoff) / sizeof(Elf64_Phdr)) return 0;

    const Elf64_Phdr* const segments = reinterpret_cast<const Elf64_Phdr*>(start + head.e_phoff);
    for (int i = 0; i < head.e_phnum; ++i)
    {
        const Elf64_Phdr& segment = segments[i];
        if (segment.p_type != PT_NOTE || segment.p_offset > size) continue;
        // This mapping starts at offset 0 of the file, so file offsets serve as offsets from its
        // start. Notes that reach past its end are cut there.
        std::uint64_t left = std::min(segment.p_filesz, size - segment.p_offset);
        const char* note = start + segment.p_offset;
        while (left >= sizeof(Elf64_Nhdr))
        {
            const Elf64_Nhdr& record = *reinterpret_cast<const Elf64_Nhdr*>(note);
            // Names and values are padded to 4 bytes. A 20-byte identifier named "GNU" takes 12 +
            // 4 + 20 = 36 bytes. The sums are in 64 bits, since sizes near 2^32 would wrap to
            // small ones.
            const std::uint64_t nameSize = Vyk::DivideUp(std::uint64_t{record.n_namesz}, 4) * 4;
            const std::uint64_t valueSize = Vyk::DivideUp(std::uint64_t{record.n_descsz}, 4) * 4;
            const std::uint64_t noteSize = sizeof(record) + nameSize + valueSize;
            if (noteSize > left) break;
            const char* const name = note + sizeof(record);
            // The four bytes compared include the zero that ends the name.
            if (record.n_type == NT_GNU_BUILD_ID && nameSize == 4 && std::memcmp(name, "GNU", 4) == 0)
            {
                const std::size_t count = std::min<std::size_t>(record.n_descsz, kMaximumIdentifier);
                std::memcpy(identifier.bytes, name + nameSize, count);
                return count;
            }
            note += noteSize;
            left -= noteSize;
        }
    }
    return 0;
}

/// A file may have become shorter than its mapping, and the crash may be about that. The system answers a
/// wrong address with EFAULT, a right one with the first argument's EINVAL.
bool IsThere(std::uint64_t address)
{
    // As -1 is no valid operation, the signal mask never changes. The last argument must be the
    // kernel's size of a signal set, or the call fails before it looks at the address.
    return syscall(SYS_rt_sigprocmask, -1, address, nullptr, sizeof(std::uint64_t)) < 0 && errno != EFAULT;
}

bool BeginsModule(const ProcessMapping& mapping)
{
    // The order matters: memory is touched only once the mapping is known to be readable, long
    // enough and backed by its file.
    return mapping.file != 0 && mapping.fileOffset == 0 && mapping.readable &&
           mapping.end - mapping.start >= sizeof(Elf64_Ehdr) && IsThere(mapping.start) &&
           std::memcmp(reinterpret_cast<const char*>(mapping.start), ELFMAG, SELFMAG) == 0;
}

/// One character, or the replacement character for bytes that are no UTF-8.
char32_t DecodeCharacter(std::string_view& text)
{
    const unsigned char first = static_cast<unsigned char>(text[0]);
    const std::size_t length = first < 0x80 ? 1 : first < 0xe0 ? 2 : first < 0xf0 ? 3 : 4;
    // The mask keeps the payload of the first byte: 0x1f, 0x0f or 0x07 for 2, 3 or 4 bytes. So e2
    // 82 ac gives 2, then 0x82, then 0x20ac.
    char32_t character = length == 1 ? first : first & (0x7f >> length);
    const bool valid = length == 1 || (first >= 0xc2 && first < 0xf5 && length <= text.size());
    for (std::size_t i = 1; valid && i < length; ++i)
        character = character << 6 | (text[i] & 0x3f);
    // After a bad byte only that one is skipped, so that a character right behind it is still
    // found. The text must not be empty.
    text.remove_prefix(valid ? length : 1);
    return valid ? character : U'\xfffd';
}

}  // namespace

std::uint32_t AppendDumpText(DumpWriter& writer, std::string_view utf8)
{
    struct
    {
        std::uint32_t size;
        char16_t units[4096];
    } text;
    std::size_t count = 0;
    // Room for three units is needed: up to two for a character and one for the closing zero.
    while (!utf8.empty() && count + 3 <= std::size(text.units))
    {
        const char32_t character = DecodeCharacter(utf8);
        // The constant is 0xd800 less 0x10000 >> 10, which saves a subtraction. U+1F600 becomes
        // d83d de00.
        if (character >= 0x10000) text.units[count++] = static_cast<char16_t>(0xd7c0 + (character >> 10));
        text.units[count++] =
            static_cast<char16_t>(character < 0x10000 ? character : 0xdc00 | (character & 0x3ff));
    }
    text.units[count] = 0;
    // The size leaves out the closing zero, though that is written too: "Hi" has size 4 and takes
    // 10 bytes.
    text.size = static_cast<std::uint32_t>(count * sizeof(char16_t));
    return writer.Append(&text, sizeof(text.size) + text.size + sizeof(char16_t)).offset;
}

void AppendModules(DumpWriter& writer)
{
    MiniDump::Module modules[kMaximumModules];
    std::uint32_t count = 0;
    std::uint64_t currentFile = 0;
    ProcessMaps maps;
    ProcessMapping mapping;
    while (maps.Next(mapping))
    {
        if (count > 0 && mapping.file == currentFile && mapping.fileOffset > 0)
        {
            MiniDump::Module& module = modules[count - 1];
            // The size reaches from the module's start to the end of this mapping, gaps included.
            // Mappings without a file in between change nothing here.
            module.size = static_cast<std::uint32_t>(mapping.end - module.start);
        }
        else if (BeginsModule(mapping) && count < kMaximumModules)
        {
            currentFile = mapping.file;
            MiniDump::Module& module = modules[count++];
            module = {};
            module.start = mapping.start;
            module.size = static_cast<std::uint32_t>(mapping.end - mapping.start);
            module.name = AppendDumpText(writer, mapping.path);
            BuildIdentifier identifier;
            if (const std::size_t size = FindBuildIdentifier(mapping, identifier))
                module.debugIdentifier = writer.Append(&identifier, sizeof(identifier.signature) + size);
        }
    }
    writer.AddStream(MiniDump::kModuleList, writer.AppendList(modules, count));
}

}  // namespace Vyk
