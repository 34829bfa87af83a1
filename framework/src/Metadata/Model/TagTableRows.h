#pragma once

#include <Vyk/Metadata/Model/TagTable.h>

#include <map>

namespace Vyk::Metadata
{

/// Builds the table of all tags.
std::map<TagId, InternalTagInfo> MakeTagTable();

}  // namespace Vyk::Metadata
