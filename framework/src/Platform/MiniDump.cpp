/*
 * Dumps the running process through a DumpWriter, from system data down to the stack of the
 * calling thread. Records refer to one another by their place in the file, so what a record points
 * to is appended first: registers and stack before the thread, the thread before the exception.
 * AddStream then enters the finished record under its stream type, and Finish ends the file.
 */
#include "Platform/MiniDump.h"

#include "Platform/DumpModules.h"
#include "Platform/ProcessMaps.h"

#include <algorithm>
#include <cstring>
#include <ctime>

#include <cpuid.h>
#include <sched.h>
#include <sys/utsname.h>

namespace Vyk
{

namespace
{

// At most 1 MiB of the stack is copied, counted from its top.
constexpr std::uint64_t kMaximumStack = 1 << 20;

void AppendSystem(DumpWriter& writer)
{
    MiniDump::SystemInfo info{};

    cpu_set_t processors;
    // Counts the processors this process may run on. The field has 8 bits, so without the limit
    // 256 would be stored as 0.
    if (sched_getaffinity(0, sizeof(processors), &processors) == 0)
        info.processorCount = static_cast<std::uint8_t>(std::min(CPU_COUNT(&processors), 255));

    unsigned a, b, c, d;
    if (__get_cpuid(0, &a, &b, &c, &d))
    {
        // The vendor's name reads on as text only in the order ebx, edx, ecx.
        info.processor[0] = b;
        info.processor[1] = d;
        info.processor[2] = c;
    }
    if (__get_cpuid(1, &a, &b, &c, &d))
    {
        // Adds the extended family to the base family: 0x00A20F12 gives 15 + 10 = 25.
        info.processorLevel = static_cast<std::uint16_t>((a >> 8 & 0xf) + (a >> 20 & 0xff));
        info.processorRevision = static_cast<std::uint16_t>((a >> 12 & 0xf0) << 8 | (a & 0xff));
        info.processor[3] = a;
        info.processor[4] = d;
    }

    utsname system;
    info.versionText = AppendDumpText(writer, uname(&system) == 0 ? system.release : "");
    writer.AddStream(MiniDump::kSystemInfo, writer.Append(info));
}

void AppendProcess(DumpWriter& writer)
{
    MiniDump::MiscInfo info{};
    info.size = sizeof(info);
    info.process = static_cast<std::uint32_t>(getpid());
    writer.AddStream(MiniDump::kMiscInfo, writer.Append(info));
}

MiniDump::Location AppendRegisters(DumpWriter& writer, const ucontext_t& context)
{
    MiniDump::Context registers{};
    const auto& values = context.uc_mcontext.gregs;
    const auto get = [&](int index) { return static_cast<std::uint64_t>(values[index]); };
    registers.rax = get(REG_RAX);
    registers.rbx = get(REG_RBX);
    registers.rcx = get(REG_RCX);
    registers.rdx = get(REG_RDX);
    registers.rsi = get(REG_RSI);
    registers.rdi = get(REG_RDI);
    registers.rbp = get(REG_RBP);
    registers.rsp = get(REG_RSP);
    registers.r8 = get(REG_R8);
    registers.r9 = get(REG_R9);
    registers.r10 = get(REG_R10);
    registers.r11 = get(REG_R11);
    registers.r12 = get(REG_R12);
    registers.r13 = get(REG_R13);
    registers.r14 = get(REG_R14);
    registers.r15 = get(REG_R15);
    registers.rip = get(REG_RIP);
    registers.eflags = static_cast<std::uint32_t>(get(REG_EFL));
    // This value packs cs, gs and fs in 16 bits each, lowest first, hence the shifts by 16 and 32.
    registers.cs = static_cast<std::uint16_t>(get(REG_CSGSFS));
    registers.gs = static_cast<std::uint16_t>(get(REG_CSGSFS) >> 16);
    registers.fs = static_cast<std::uint16_t>(get(REG_CSGSFS) >> 32);
    // The pointer may be null; the floating point fields then stay zero.
    if (context.uc_mcontext.fpregs)
    {
        registers.mxcsr = context.uc_mcontext.fpregs->mxcsr;
        std::memcpy(registers.floating, context.uc_mcontext.fpregs, sizeof(registers.floating));
    }
    return writer.Append(registers);
}

// Copies the stack from just below its top up to the end of its mapping, and returns where it lay
// and where it now stands in the file.
MiniDump::Memory AppendStack(DumpWriter& writer, std::uint64_t top)
{
    // Functions may use this much below the top. When the stack has overflowed, the top lies under the
    // mapping.
    constexpr std::uint64_t kRedZone = 128;
    constexpr std::uint64_t kOverflow = 1 << 16;
    ProcessMaps maps;
    ProcessMapping mapping;
    while (maps.Next(mapping))
    {
        // Unreadable mappings, such as guard pages, are passed over, since reading them would
        // fault.
        if (!mapping.readable || mapping.end <= top) continue;
        // The mappings come in ascending order, so no later one can be nearer.
        if (mapping.start > top + kOverflow) break;
        // Taking the maximum first keeps the start within the mapping. With a mapping from 0x7000,
        // the top 0x7f00 gives 0x7e80, and the top 0x7010 gives 0x7000 rather than 0x6f90.
        const std::uint64_t start = std::max(mapping.start + kRedZone, top) - kRedZone;
        const std::uint64_t size = std::min(mapping.end - start, kMaximumStack);
        return {start, writer.Append(reinterpret_cast<const void*>(start), size)};
    }
    // Without a fitting mapping the record has the address but no bytes.
    return {top, {}};
}

}  // namespace

bool WriteMiniDump(int file, const ucontext_t& context, const MiniDumpException* exception)
{
    DumpWriter writer(file);
    AppendSystem(writer);
    AppendProcess(writer);
    AppendModules(writer);

    MiniDump::Thread thread{};
    thread.id = static_cast<std::uint32_t>(gettid());
    thread.context = AppendRegisters(writer, context);
    thread.stack = AppendStack(writer, static_cast<std::uint64_t>(context.uc_mcontext.gregs[REG_RSP]));
    writer.AddStream(MiniDump::kThreadList, writer.AppendList(&thread, 1));
    // Points to the stack bytes already written for the thread, so they stand in the file once.
    writer.AddStream(MiniDump::kMemoryList, writer.AppendList(&thread.stack, 1));

    if (exception)
    {
        MiniDump::Exception record{};
        record.thread = thread.id;
        record.code = exception->signal;
        record.flags = exception->code;
        record.address = exception->address;
        record.context = thread.context;
        writer.AddStream(MiniDump::kException, writer.Append(record));
    }
    return writer.Finish(static_cast<std::uint32_t>(std::time(nullptr)));
}

}  // namespace Vyk
