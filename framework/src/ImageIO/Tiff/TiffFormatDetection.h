#pragma once

#include <Vyk/Metadata/Model/FileFormats.h>

#include <string>

class VYKStream;

/// The format of a file with a TIFF header, by its tags. Unknown when they cannot be read.
VYKImageFormats DetectTiffFormat(VYKStream& stream);

/// Tells the two makers whose files look the same.
VYKImageFormats DetectRw2Format(VYKStream& stream);

/// What to tell about a file of unknown format: that it is a BigTIFF file, or else the usual text.
const char* DescribeUnknownFormat(const std::wstring& path, const char* usual);
