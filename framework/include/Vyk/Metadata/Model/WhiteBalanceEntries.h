#pragma once

#include <Vyk/Foundation/Export.h>

#include <iosfwd>
#include <string>
#include <vector>

namespace Vyk::Metadata
{

/// A white balance that a camera offers, for a menu.
struct WhiteBalanceEntry
{
    std::string name;
    float temperature;
    float tint;

    friend bool operator==(const WhiteBalanceEntry&, const WhiteBalanceEntry&) = default;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const WhiteBalanceEntry& entry);
VYK_API std::ostream& operator<<(std::ostream& stream, const std::vector<WhiteBalanceEntry>& entries);

}  // namespace Vyk::Metadata
