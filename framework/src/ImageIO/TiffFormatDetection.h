#pragma once

#include <Vyk/Metadata/Model/FileFormats.h>

class VYKStream;

/// The format of a file with a TIFF header, by its tags. Unknown when they cannot be read.
VYKImageFormats DetectTiffFormat(VYKStream& stream);

/// Tells the two makers whose files look the same.
VYKImageFormats DetectRw2Format(VYKStream& stream);
