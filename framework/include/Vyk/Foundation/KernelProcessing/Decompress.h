#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <string>

namespace Vyk::Foundation::KernelProcessing
{

/// A node of a code tree. The root comes first and parents before their children, of which the earlier one
/// stands for a bit of 0.
struct huffman_def_t
{
    std::int32_t
        value;  ///< negative for an inner node; else a character in the low byte, where 0 ends the text
    std::int32_t parent;  ///< negative for the root
};

/// Decodes the bits of the hexadecimal digits, the highest first, and skips all other characters. False when
/// the table is no such tree, or the digits end before the text; the output then has what was decoded so far.
VYK_API bool Decompress(int count, const huffman_def_t* table, const char* digits, std::string& text);

}  // namespace Vyk::Foundation::KernelProcessing
