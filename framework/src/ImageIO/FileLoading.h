#pragma once

#include <Vyk/ImageIO/ImageStatus.h>
#include <Vyk/ImageIO/LoadFunctions.h>

#include <functional>
#include <memory>
#include <string>

namespace Vyk
{

class Progress;
class ProgressBlock;

// Load an image file into memory, with its sidecar when the options ask for it. Null when that fails or is
// cancelled: then the status, which may be null, tells why.

std::shared_ptr<VYKImageLocal> LoadVYKImage(const std::string& path, const Dictionary& options,
                                            ImageStatus* status, Progress* progress,
                                            VYKAdditionalImages& additionalImages);

/// Loads with the given function.
std::shared_ptr<VYKImageLocal> LoadVYKImageFromFile(const std::string& path, const Dictionary& options,
                                                    ImageStatus* status, ProgressBlock& block,
                                                    const std::function<bool(VYKImage*, VYKStream*)>& load);

}  // namespace Vyk
