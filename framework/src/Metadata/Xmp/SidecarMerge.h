#pragma once

#include <cstdint>
#include <string>

namespace Vyk
{
class XmpMeta;
}

/// Whether files of the image's format hold their XMP themselves.
enum class EditableFormat : std::int32_t
{
    Yes = 0,
    No = 1,
};

/// Whether the sidecar belongs to the image, and not to another one of the same name: IMG_7.xmp may describe
/// IMG_7.JPG or IMG_7.CR3.
bool IsSidecarApplicable(const std::string& imagePath, const std::string& sidecarPath,
                         const Vyk::XmpMeta& sidecar, EditableFormat editable);
