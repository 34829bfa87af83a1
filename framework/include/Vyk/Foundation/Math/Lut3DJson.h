#pragma once

#include <Vyk/Foundation/Export.h>

#include <nlohmann/json_fwd.hpp>

namespace Vyk::Lut3D
{

class Storage;

/// An array of all samples, without shape and input domain.
VYK_API void to_json(nlohmann::json& json, const Storage& storage);

}  // namespace Vyk::Lut3D
