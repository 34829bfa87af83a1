#pragma once

#include <optional>
#include <span>
#include <vector>

namespace Vyk::Foundation::KernelProcessing
{

// Drivers crash on a program binary that was cut or partly overwritten, and would do so at every start of the
// host. So a binary leaves us behind a mark, its length and its digest.

void Seal(std::vector<unsigned char>& binary);

/// What was sealed; nothing when it is damaged. Bytes without the mark are given back as they are.
std::optional<std::span<const unsigned char>> Unseal(std::span<const unsigned char> bytes);

}  // namespace Vyk::Foundation::KernelProcessing
