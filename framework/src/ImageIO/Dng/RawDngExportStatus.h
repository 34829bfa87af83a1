/*
 * Translates the integer error codes of the DNG library into the error codes of the raw export.
 */
#pragma once

#include <Vyk/ImageIO/Dng/RawDngExport.h>

#include "Platform/Dng/DngError.h"

namespace Vyk
{

constexpr GRawExportErrorCode ToGRawExportErrorCode(std::int32_t dngError)
{
    if (dngError == 0) return GRawExportErrorCode::NoError;
    // Codes outside this contiguous block have no counterpart and collapse into the general
    // failure.
    if (dngError < dng_error_host_insufficient || dngError > dng_error_unsupported_dng)
        return GRawExportErrorCode::Failure;
    // These are in the same order.
    return static_cast<GRawExportErrorCode>(dngError - dng_error_host_insufficient +
                                            static_cast<int>(GRawExportErrorCode::HostInsufficient));
}

}  // namespace Vyk
