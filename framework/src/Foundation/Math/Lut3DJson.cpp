/*
 * Writes the samples of a Storage to JSON, without its shape.
 */
#include <Vyk/Foundation/Math/Lut3DJson.h>
#include <Vyk/Foundation/Math/Lut3DStorage.h>

#include <nlohmann/json.hpp>

void Vyk::Lut3D::to_json(nlohmann::json& json, const Storage& storage) { json = storage.GetData(); }
