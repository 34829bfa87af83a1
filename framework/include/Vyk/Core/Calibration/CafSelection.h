#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <string>

namespace Vyk
{

class CalibrationModule;
class Image;

/// What happens to a calibration file that the caller chooses.
enum class ValidateCaf : std::int32_t
{
    Validate = 0,  ///< the index must confirm it for the image
    Trust = 1,
};

// From an image to its calibration module. These log why they fail and throw nothing. Paths are UTF-8; the
// database is the index of the modules.

/// By the extension alone.
VYK_API bool IsPathToACaf(const std::string& path);

// The caller owns one reference to the result, which is loaded, or null.

VYK_API const CalibrationModule* LoadCafFile(const std::string& path);

/// From a folder, the first module that the index names for the image, if it can correct the image.
VYK_API const CalibrationModule* LoadMatchingCafFile(const Image& image, const std::string& databasePath,
                                                     const std::string& fileOrFolder, ValidateCaf mode);

/// The path of that module, or an empty text.
VYK_API std::string FindMatchingCafFile(const std::string& imagePath, const std::string& databasePath,
                                        const std::string& fileOrFolder, ValidateCaf mode);

/// Whether the index names a module for the image, installed or not.
VYK_API bool HasCalibration(const std::string& imagePath, const std::string& databasePath);

/// Whether the index names this module for the image, and the module can correct it.
VYK_API bool ValidateCafFile(const std::string& cafPath, const std::string& imagePath,
                             const std::string& databasePath);

/// Whether nothing speaks against using this file; true for a path that names no calibration file.
VYK_API bool CanCafBeLoaded(const std::string& imagePath, const std::string& cafPath,
                            const std::string& databasePath, bool validate);

}  // namespace Vyk
