#pragma once

#include <Vyk/Metadata/Exif/ExifDump.h>

#include <iosfwd>

namespace Vyk
{

class DirectiveReader;

/// Stands for the value of an item that has none.
inline constexpr const char* kNoDataText = "[Data not available]";

struct ItemDumpContext
{
    const VYKExif_DumpFormats& formats;
    const TagName* table;  ///< names the items that have no table of their own
};

/// Writes the fact of an item that the directive stands for.
void WriteItemDirective(const VYKPropertyItem& item, const ItemDumpContext& context, DirectiveReader& reader,
                        std::ostream& stream);

}  // namespace Vyk
