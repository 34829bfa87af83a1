#include <Vyk/Cameras/CameraBodyProvider.h>

namespace Vyk
{

CameraBodyProvider::CameraBodyProvider(const std::string&) {}

CameraBodyProvider::~CameraBodyProvider() = default;

}  // namespace Vyk
