#pragma once

#include "Metadata/Model/FileUpdate.h"

#include <string>

/// Changes the metadata of a TIFF or DNG file. Both paths may be the same.
Vyk::Metadata::MetadataUpdateStatus UpdateDngOrTiffMetadata(const std::string& inputPath,
                                                            const std::string& outputPath,
                                                            const Vyk::Metadata::MetadataChanges& changes);
