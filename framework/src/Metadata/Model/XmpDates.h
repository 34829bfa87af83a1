#pragma once

#include <Vyk/Metadata/Model/DateTime.h>
#include <Vyk/Metadata/Model/MetadataUpdate.h>
#include <Vyk/Metadata/Model/TagTable.h>

namespace Vyk
{
class XmpMeta;
}

namespace Vyk::Metadata
{

class Metadata;

/// What the tag's date in XMP stands for: it often lacks the time, or the time zone, that EXIF has for the
/// same moment.
DateTime CompleteXmpDate(const DateTime& date, const DateTime& exif, const XmpMeta& xmp, TagId tag,
                         Location location);

/// For a packet that dates were written to. A mere month or year, which DateTime cannot hold, stays if the
/// host wrote back what it saw. A midnight gets its time where EXIF would complete the day with another one.
bool KeepPrecision(const TagValues& written, const Metadata& old, const VYKExif& exif, XmpMeta& xmp);

}  // namespace Vyk::Metadata
