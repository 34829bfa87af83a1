#pragma once

#include <optional>
#include <string>

namespace Vyk
{

/// A file of the data folder that describes a camera.
struct CameraDocument
{
    std::string path;
    std::string text;
};

/// Reads "<pathStart><make>_<model>.json". Empty without such a file and, with a logged error, for one that
/// cannot be read.
std::optional<CameraDocument> ReadCameraDocument(const std::string& pathStart, const std::string& make,
                                                 const std::string& model, const char* caller);

}  // namespace Vyk
