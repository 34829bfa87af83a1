#include <Vyk/Cameras/CameraBodyProvider.h>

namespace Vyk
{

CameraBodyProvider::CameraBodyProvider(const std::string& dataFolder) : dataFolder_(dataFolder) {}

CameraBodyProvider::~CameraBodyProvider() = default;

}  // namespace Vyk
