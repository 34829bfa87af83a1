#pragma once

#include <Vyk/Foundation/Export.h>

namespace Vyk
{

/// The camera bodies whose images the host does not want to support.
class VYK_API CameraBodyBlackList
{
public:
    CameraBodyBlackList();
    ~CameraBodyBlackList();
    CameraBodyBlackList(const CameraBodyBlackList&) = delete;
    CameraBodyBlackList& operator=(const CameraBodyBlackList&) = delete;
};

}  // namespace Vyk
