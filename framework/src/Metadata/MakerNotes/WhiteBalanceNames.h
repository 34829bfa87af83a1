#pragma once

#include <Vyk/Metadata/Query/WhiteBalanceMode.h>

#include <optional>
#include <string>

/// The mode that a maker note names in words; empty for unknown ones.
std::optional<WBMode> FindWhiteBalanceModeByName(std::string name);
