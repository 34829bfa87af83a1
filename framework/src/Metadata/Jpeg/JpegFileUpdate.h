#pragma once

#include "Metadata/Model/FileUpdate.h"

#include <string>

/// Changes the metadata of a JPEG file. Both paths may be the same.
Vyk::Metadata::MetadataUpdateStatus UpdateJpegMetadata(const std::string& inputPath,
                                                       const std::string& outputPath,
                                                       const Vyk::Metadata::MetadataChanges& changes);
