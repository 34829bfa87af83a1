#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Math/Matrix33.h>

#include <nlohmann/json_fwd.hpp>

// The JSON library finds these by itself. Reading throws its exceptions.

namespace Vyk
{

VYK_API void to_json(nlohmann::json& json, const Point2D_T<int>& point);
VYK_API void to_json(nlohmann::json& json, const Size& size);
VYK_API void to_json(nlohmann::json& json, const Rect& rect);

VYK_API void from_json(const nlohmann::json& json, Point2D_T<int>& point);
VYK_API void from_json(const nlohmann::json& json, Size& size);
VYK_API void from_json(const nlohmann::json& json, Rect& rect);

}  // namespace Vyk

/// Nine numbers, row by row.
VYK_API void to_json(nlohmann::json& json, const Matrix33<float>& matrix);
