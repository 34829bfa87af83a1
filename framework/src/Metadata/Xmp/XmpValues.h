#pragma once

#include <Vyk/Metadata/Xmp/XmpMeta.h>

// Single values of a packet. Unlike those of XmpMeta, these throw XMP_Error for what they cannot read or
// write.

namespace Vyk
{

int ReadXmpIntProperty(const URI& ns, const std::string& path, const XmpMeta& packet);
bool ReadXmpBoolProperty(const URI& ns, const std::string& path, const XmpMeta& packet);
std::string ReadXmpStringProperty(const URI& ns, const std::string& path, const XmpMeta& packet);
Metadata::DateTime ReadXmpDateProperty(const URI& ns, const std::string& path, const XmpMeta& packet);
/// Reads an integer too.
Rational_T<int> ReadXmpRationalProperty(const URI& ns, const std::string& path, const XmpMeta& packet);

void WriteXmpIntProperty(const URI& ns, const std::string& path, XmpMeta& packet, int value);
void WriteXmpBoolProperty(const URI& ns, const std::string& path, XmpMeta& packet, bool value);
void WriteXmpStringProperty(const URI& ns, const std::string& path, XmpMeta& packet,
                            const std::string& value);
void WriteXmpDateProperty(const URI& ns, const std::string& path, XmpMeta& packet,
                          const Metadata::DateTime& value);
void WriteXmpRationalProperty(const URI& ns, const std::string& path, XmpMeta& packet, Rational_T<int> value);

}  // namespace Vyk
