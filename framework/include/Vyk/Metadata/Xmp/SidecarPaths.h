#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>
#include <vector>

namespace Vyk::XmpHelpers
{

/// The sidecar that an image gets when it has none: IMG_7.xmp for IMG_7.CR3.
VYK_API std::string DefaultSideCarForImagePath(const std::string& imagePath);

/// The sidecars that IMG_7.CR3 may have, in any letter case: IMG_7.xmp and IMG_7.CR3.xmp. Pipes and
/// devices of such a name are none.
VYK_API std::vector<std::string> ListSideCarsForImagePath(const std::string& imagePath);

/// Finds IMG_7.xmp or IMG_7.CR3.xmp, in any letter case. The output stays as it is when there is none.
VYK_API bool FindSideCarForImagePath(const std::string& imagePath, std::string& sidecarPath);

}  // namespace Vyk::XmpHelpers
