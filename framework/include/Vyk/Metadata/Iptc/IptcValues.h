#pragma once

#include <Vyk/Metadata/Iptc/IptcTags.h>

namespace Vyk
{
class Value;
}

// Texts are the bytes of the dataset. What was written reaches the file's IPTC blocks with DumpIPTCNAA.

/// A text, or an array of texts for a dataset that may occur several times; invalid when there is none.
VYK_API Vyk::Value GetIptcTagValue(const VYKExif& exif, IPTCTag tag);

/// Replaces the dataset in each IPTC block that the image has, by a text or an array of texts. An invalid
/// value changes nothing.
VYK_API bool SetIptcTagValue(VYKExif& exif, IPTCTag tag, const Vyk::Value& value);

/// True for an absent dataset too.
VYK_API bool RemoveIptcTagValue(VYKExif& exif, IPTCTag tag);
