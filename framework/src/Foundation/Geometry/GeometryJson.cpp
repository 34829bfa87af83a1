#include <Vyk/Foundation/Geometry/GeometryJson.h>

#include <nlohmann/json.hpp>

namespace Vyk
{

void to_json(nlohmann::json& json, const Point2D_T<int>& point) { json = {{"x", point.x}, {"y", point.y}}; }

void to_json(nlohmann::json& json, const Size& size)
{
    json = {{"width", size.GetWidth()}, {"height", size.GetHeight()}};
}

void to_json(nlohmann::json& json, const Rect& rect)
{
    json = {{"origin", rect.GetTopLeftPoint()}, {"size", rect.GetSize()}};
}

void from_json(const nlohmann::json& json, Point2D_T<int>& point)
{
    json.at("x").get_to(point.x);
    json.at("y").get_to(point.y);
}

void from_json(const nlohmann::json& json, Size& size)
{
    const int height = json.at("height");
    const int width = json.at("width");
    size = {width, height};
}

void from_json(const nlohmann::json& json, Rect& rect)
{
    const Size size = json.at("size");
    const Point2D_T<int> origin = json.at("origin");
    rect = {origin, size};
}

}  // namespace Vyk

void to_json(nlohmann::json& json, const Matrix33<float>& matrix) { json = matrix.values; }
