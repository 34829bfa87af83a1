/*
 * Lays out minidump records byte for byte, so that they can be written as they lie in memory. A
 * Header leads to the directory, whose entries give the type and Location of each stream; offsets
 * count from the start of the file. Members with an initializer have a fixed value, and value
 * initialization sets the others to zero. The order and width of members are the file format, so
 * neither may change.
 */
#pragma once

#include <cstdint>

namespace Vyk::MiniDump
{

// The records of a minidump file, as its readers expect them.
#pragma pack(push, 4)

struct Location
{
    std::uint32_t size;
    std::uint32_t offset;
};

struct Header
{
    std::uint32_t signature = 0x504d444d;
    std::uint32_t version = 0xa793;
    std::uint32_t streamCount;
    std::uint32_t directoryOffset;
    std::uint32_t checksum;
    std::uint32_t time;
    std::uint64_t flags;
};

// The numbers are part of the format and must not be renumbered.
enum StreamType : std::uint32_t
{
    kThreadList = 3,
    kModuleList = 4,
    kMemoryList = 5,
    kException = 6,
    kSystemInfo = 7,
    kMiscInfo = 15,
};

struct DirectoryEntry
{
    std::uint32_t type;
    Location location;
};

struct SystemInfo
{
    std::uint16_t architecture = 9;
    std::uint16_t processorLevel;
    std::uint16_t processorRevision;
    std::uint8_t processorCount;
    std::uint8_t productType;
    std::uint32_t versions[3];
    std::uint32_t platform = 0x8201;
    // The position of the text in the file, not the text itself.
    std::uint32_t versionText;
    std::uint16_t suite;
    std::uint16_t reserved;
    std::uint32_t processor[6];
};

// Needs the packing: with natural alignment its 108 bytes would grow to 112, and the following
// modules of a list would be misplaced.
struct Module
{
    std::uint64_t start;
    std::uint32_t size;
    std::uint32_t checksum;
    std::uint32_t time;
    std::uint32_t name;
    std::uint32_t fileVersion[13];
    Location debugIdentifier;
    Location unused;
    std::uint64_t reserved[2];
};

struct Memory
{
    std::uint64_t start;
    Location location;
};

struct Thread
{
    std::uint32_t id;
    std::uint32_t suspendCount;
    std::uint32_t priorityClass;
    std::uint32_t priority;
    std::uint64_t environment;
    Memory stack;
    Location context;
};

struct Exception
{
    std::uint32_t thread;
    // Fills the gap that 8-byte alignment asks for, as alignment2 does before the parameters.
    std::uint32_t alignment;
    std::uint32_t code;
    std::uint32_t flags;
    std::uint64_t nested;
    std::uint64_t address;
    std::uint32_t parameterCount;
    std::uint32_t alignment2;
    std::uint64_t parameters[15];
    Location context;
};

struct MiscInfo
{
    std::uint32_t size;
    std::uint32_t flags = 1;
    std::uint32_t process;
    std::uint32_t times[3];
};

/// The registers of an x86-64 thread.
struct Context
{
    std::uint64_t home[6];
    std::uint32_t flags = 0x10000f;
    std::uint32_t mxcsr;
    std::uint16_t cs, ds, es, fs, gs, ss;
    std::uint32_t eflags;
    std::uint64_t debug[6];
    std::uint64_t rax, rcx, rdx, rbx, rsp, rbp, rsi, rdi, r8, r9, r10, r11, r12, r13, r14, r15;
    std::uint64_t rip;
    // Starts at byte 256 and takes a whole FXSAVE area, which AppendRegisters copies in one piece.
    std::uint8_t floating[512];
    std::uint8_t vectors[416];
    std::uint64_t control[6];
};

#pragma pack(pop)

// Stops the build when an edit changes the size of a record; it does not notice two swapped
// members of equal width.
static_assert(sizeof(Header) == 32 && sizeof(SystemInfo) == 56 && sizeof(Module) == 108);
static_assert(sizeof(Thread) == 48 && sizeof(Exception) == 168 && sizeof(Context) == 1232);

}  // namespace Vyk::MiniDump
