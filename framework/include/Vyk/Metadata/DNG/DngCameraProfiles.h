#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Platform/DngFwd.h>

#include <array>
#include <memory>
#include <optional>
#include <string>

class VYKStream;

namespace Vyk
{

class ByteArray;
class Exif;

/// A profile for the camera body of the image, made for one light, which is given by its EXIF number. The
/// matrix comes column by column. Null for a body that DNG files cannot describe.
VYK_API std::shared_ptr<dng_camera_profile> CreateDNGCameraProfile(const std::array<float, 9>& colorMatrix,
                                                                   const std::shared_ptr<const Exif>& exif,
                                                                   unsigned int illuminant);

/// Each column becomes a row.
VYK_API dng_matrix Matrix3fToDNGMatrix(const std::array<float, 9>& columns);

// The bytes are those of a DCP file.

VYK_API ByteArray SerializeDNGCameraProfile(const dng_camera_profile& profile);

/// Null for other bytes.
VYK_API std::unique_ptr<dng_camera_profile> DeserializeByteArrayToDNGCameraProfile(const ByteArray& bytes);

// Read and write DCP files. What fails is logged. Paths are UTF-8.

VYK_API bool LoadDCPProfile(VYKStream& stream, dng_camera_profile& profile);
VYK_API bool LoadDCPProfile(const std::string& path, dng_camera_profile& profile);
VYK_API std::optional<dng_camera_profile> LoadDCPProfile(const std::string& path);
VYK_API bool SaveDNGCameraProfile(const dng_camera_profile& profile, const std::string& path);

}  // namespace Vyk
