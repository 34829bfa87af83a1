#pragma once

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

/// One dataset as it stands in an IPTC block.
struct IPTCRecord
{
    /// Record and dataset.
    using Number = std::pair<std::uint8_t, std::uint8_t>;

    Number number;
    std::span<const signed char> data;
};

/// Takes whole records from the front of the bytes. What remains is padding, a record that is cut short, or
/// no IPTC data.
std::vector<IPTCRecord> TakeIptcRecords(std::span<const signed char>& bytes);

bool StartsWithIptcRecord(std::span<const signed char> bytes);

void AppendIptcRecord(std::vector<signed char>& bytes, const IPTCRecord& record);
