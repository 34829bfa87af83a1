/*
 * Decodes Huffman-coded text written as hexadecimal digits. Link turns the parent indices of the
 * table into child indices, and Decompress walks from node 0 to a leaf for each character, until a
 * leaf with value 0 ends the text.
 */
#include <Vyk/Foundation/KernelProcessing/Decompress.h>

#include <array>
#include <charconv>
#include <span>
#include <vector>

namespace Vyk::Foundation::KernelProcessing
{

namespace
{

constexpr int kNoChild = -1;
using Children = std::array<int, 2>;

/// The children of each node; empty when the table is no tree.
std::vector<Children> Link(std::span<const huffman_def_t> table)
{
    std::vector<Children> tree(table.size(), {kNoChild, kNoChild});
    for (int node = 0; node < std::ssize(table); ++node)
    {
        const int parent = table[node].parent;
        if (parent < 0) continue;
        // A parent must stand before its children, which rules out cycles, and a third child is
        // refused.
        if (parent >= node || tree[parent][1] != kNoChild) return {};
        tree[parent][tree[parent][0] == kNoChild ? 0 : 1] = node;
    }
    return tree;
}

}  // namespace

bool Decompress(int count, const huffman_def_t* table, const char* digits, std::string& text)
{
    text.clear();
    if (count < 1 || !table || !digits) return false;
    const std::vector<Children> tree = Link(std::span(table, count));
    if (tree.empty()) return false;

    for (int node = 0; *digits; ++digits)
    {
        unsigned bits = 0;
        if (std::from_chars(digits, digits + 1, bits, 16).ec != std::errc()) continue;
        for (int shift = 3; shift >= 0; --shift)
        {
            // The high bit goes first: digit a, 1010, takes children 1, 0, 1, 0.
            node = tree[node][bits >> shift & 1];
            if (node == kNoChild) return false;
            if (table[node].value < 0) continue;
            const char character = static_cast<char>(table[node].value);
            if (character == '\0') return true;
            text += character;
            node = 0;
        }
    }
    // Digits that run out before the end leaf are a failure, though text keeps what was decoded.
    return false;
}

}  // namespace Vyk::Foundation::KernelProcessing
