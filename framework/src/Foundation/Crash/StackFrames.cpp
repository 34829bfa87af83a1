/*
 * Collects the return addresses of a thread and turns them into text through libbacktrace, whose
 * callbacks fill structures that are handed to them as untyped data. Both steps share one state,
 * created on first use; LoadStackSymbols describes a frame early so that this work is done before
 * a signal handler needs it. DescribeFrame appends the symbol first and the source line second,
 * with a substitute text for a part that was not found.
 */
#include "Foundation/Crash/StackFrames.h"

#include <cerrno>
#include <cstdlib>
#include <memory>

#include <backtrace.h>
#include <cxxabi.h>

namespace Vyk
{

namespace
{

void IgnoreError(void*, const char*, int) {}

/// Null when memory had run out at the first call.
backtrace_state* Symbols()
{
    // The 1 allows several threads to use the state at once.
    static backtrace_state* const state = backtrace_create_state(nullptr, 1, IgnoreError, nullptr);
    return state;
}

struct Description
{
    FrameText& text;
    SymbolNames names;
    bool complete = false;
};

void AppendSymbol(void* data, std::uintptr_t, const char* symbol, std::uintptr_t start, std::uintptr_t)
{
    if (!symbol) return;
    Description& description = *static_cast<Description*>(data);
    // Stays null for raw names, and for names that cannot be demangled; then the symbol is printed
    // as it is.
    std::unique_ptr<char, decltype(&std::free)> readable(nullptr, std::free);
    if (description.names == SymbolNames::Readable)
        readable.reset(abi::__cxa_demangle(symbol, nullptr, nullptr, nullptr));
    (description.text << "0x").Hexadecimal(start) << ": " << (readable ? readable.get() : symbol);
    description.complete = true;
}

/// Called first for the innermost of the functions that the compiler merged at this address.
int AppendLine(void* data, std::uintptr_t, const char* file, int line, const char*)
{
    // Zero lets the search go on to the next enclosing function, while the 1 below ends it at the
    // first known line.
    if (!file) return 0;
    Description& description = *static_cast<Description*>(data);
    (description.text << " in " << file << ":").Number(line);
    description.complete = true;
    return 1;
}

int AppendAddress(void* data, std::uintptr_t address)
{
    // The outermost function returns to nowhere.
    if (address == static_cast<std::uintptr_t>(-1)) return 1;
    StackAddresses& addresses = *static_cast<StackAddresses*>(data);
    addresses.values[addresses.count++] = address;
    // Non-zero ends the walk: the 128th address is stored at index 127 and stops it, so the index
    // stays in range.
    return addresses.count == addresses.values.size();
}

}  // namespace

void LoadStackSymbols()
{
    FrameText ignored;
    DescribeFrame(reinterpret_cast<std::uintptr_t>(&LoadStackSymbols), SymbolNames::Raw, ignored);
}

[[gnu::noinline]] void CaptureStack(StackAddresses& addresses)
{
    addresses.count = 0;
    if (backtrace_state* const symbols = Symbols())
        backtrace_simple(symbols, 1, AppendAddress, IgnoreError, &addresses);
    asm volatile("");  // or the call above could take the place of the frame that it skips
}

void DescribeFrame(std::uintptr_t address, SymbolNames names, FrameText& text)
{
    backtrace_state* const symbols = Symbols();
    Description symbol{text, names};
    if (symbols) backtrace_syminfo(symbols, address, AppendSymbol, IgnoreError, &symbol);
    if (!symbol.complete) (text << "0x").Hexadecimal(address) << ": no symbol";

    // Starts with its own complete flag, since a found symbol says nothing about the line.
    Description line{text, names};
    if (symbols) backtrace_pcinfo(symbols, address, AppendLine, IgnoreError, &line);
    if (!line.complete) (text << " : SymGetLineFromAddr64 returned error code ").Number(ENOENT);
}

}  // namespace Vyk
