#pragma once

#include <Vyk/Metadata/Model/TagTable.h>

#include <cstdint>
#include <optional>
#include <set>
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

// A sidecar of ours tells what the image holds itself and the host has removed, so that it is gone when the
// sidecar is merged. Sidecars of other programs do not tell: all that they lack stays.

using RemovedProperties = std::set<std::string>;

RemovedProperties GetRemovedProperties(const Vyk::XmpMeta& sidecar);
bool SetRemovedProperties(const RemovedProperties& removed, Vyk::XmpMeta& sidecar);

/// What the sidecar lacks of the image's own packet.
void ListRemovedXmp(const Vyk::XmpMeta& embedded, const Vyk::XmpMeta& sidecar, RemovedProperties& removed);

/// How the list names a tag at one of its places outside XMP.
std::string GetRemovedName(const Vyk::Metadata::InternalTagInfo& info, Vyk::Metadata::Location location);

/// Whether the sidecar belongs to the image, and not to another one of the same name: IMG_7.xmp may describe
/// IMG_7.JPG or IMG_7.CR3.
bool IsSidecarApplicable(const std::string& imagePath, const std::string& sidecarPath,
                         const Vyk::XmpMeta& sidecar, EditableFormat editable);

/// Reads the sidecar of the image and answers its path; empty when it has none. For each one that cannot be
/// read, the message is logged with its path.
std::optional<std::string> LoadSidecarOfImage(const std::string& imagePath, const std::string& message,
                                              Vyk::XmpMeta& sidecar);

/// Joins the packet of the sidecar with that of the image. False without a sidecar.
bool MergeSidecar(VYKExif& exif, const std::string& imagePath);

/// For an image without a sidecar. Never a file that holds something else; empty when there is no free name.
std::optional<std::string> ChooseNewSidecarPath(const std::string& imagePath);
