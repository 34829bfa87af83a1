#pragma once

#include <cstdint>
#include <optional>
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

/// Tells in the sidecar which properties of the image's own packet it lacks, so that they are removed when it
/// is merged. Sidecars of other programs do not tell: all that they lack stays.
bool ListRemovedProperties(const Vyk::XmpMeta& embedded, Vyk::XmpMeta& sidecar);

/// Gives the new sidecar the list of the old one.
bool KeepRemovedProperties(const Vyk::XmpMeta& oldSidecar, Vyk::XmpMeta& sidecar);

/// Whether the sidecar belongs to the image, and not to another one of the same name: IMG_7.xmp may describe
/// IMG_7.JPG or IMG_7.CR3.
bool IsSidecarApplicable(const std::string& imagePath, const std::string& sidecarPath,
                         const Vyk::XmpMeta& sidecar, EditableFormat editable);

/// Reads the sidecar of the image and answers its path; empty when it has none. For each one that cannot be
/// read, the message is logged with its path.
std::optional<std::string> LoadSidecarOfImage(const std::string& imagePath, const std::string& message,
                                              Vyk::XmpMeta& sidecar);
