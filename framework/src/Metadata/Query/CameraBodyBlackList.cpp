#include <Vyk/Metadata/Query/CameraBodyBlackList.h>

namespace Vyk
{

CameraBodyBlackList::CameraBodyBlackList() = default;

CameraBodyBlackList::~CameraBodyBlackList() = default;

}  // namespace Vyk
