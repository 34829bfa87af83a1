#pragma once

#include <string>

struct VYKPropertyItem;

namespace Vyk
{

struct _tag_ICC_Signature;

/// Up to the first zero byte.
std::string ICCSignatureToString(const _tag_ICC_Signature& signature);

}  // namespace Vyk

// These write the value of an EXIF tag for people. Of a value that is too short they write nothing.

/// The header of an ICC profile and its tags.
std::string FormatICCProfileTag(const VYKPropertyItem* item);

/// The coordinates, and the standard illuminant that has them.
std::string FormatWhitePointTag(const VYKPropertyItem* item);
std::string FormatPrimaryChromaticitiesTag(const VYKPropertyItem* item);
