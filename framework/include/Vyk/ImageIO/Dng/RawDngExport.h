#pragma once

#include <Vyk/Foundation/Errors/StatusTemplate.h>
#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <string>

class VYKImage;

namespace Vyk
{

class Progress;

enum class GRawExportErrorCode : std::int32_t
{
    NoError = 0,
    Failure = 1,
    HostInsufficient = 2,
    OutOfMemory = 3,
    BadFormat = 4,
    MatrixMath = 5,
    CannotOpenFile = 6,
    CannotReadFile = 7,
    CannotWriteFile = 8,
    EndOfFile = 9,
    FileIsDamaged = 10,
    ImageTooBigForDng = 11,
    ImageTooBigForTiff = 12,
    UnsupportedDng = 13,
};

/// Copies a DNG file of the Ravlen camera and adds a denoised frame, the TNR image, in place of an earlier
/// one. It is a mosaic of 8 or 16 bits like the other frames. The output may be the input; a failure leaves
/// it as it was. Status and progress may be null; the export cannot be cancelled. Paths are UTF-8.
VYK_API bool VykDNGGRawExport(const std::string& inputFilename, const std::string& outputFilename,
                              const VYKImage& tnrImage, StatusTemplate<GRawExportErrorCode>* status,
                              Progress* progress);

}  // namespace Vyk
