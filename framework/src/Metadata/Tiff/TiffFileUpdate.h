#pragma once

#include "Metadata/Model/FileUpdate.h"

#include <string>

namespace Vyk
{
class FileUpdateLock;
}

/// Changes the metadata of a TIFF or DNG file. Both paths may be the same. The lock is that of the output.
Vyk::Metadata::MetadataUpdateStatus UpdateDngOrTiffMetadata(const std::string& inputPath,
                                                            const std::string& outputPath,
                                                            const Vyk::Metadata::MetadataChanges& changes,
                                                            const Vyk::FileUpdateLock& lock);
