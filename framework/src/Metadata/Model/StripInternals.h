#pragma once

#include <Vyk/Metadata/Exif/PropertyId.h>
#include <Vyk/Metadata/Model/Metadata.h>

#include <memory>
#include <optional>
#include <set>
#include <unordered_set>
#include <utility>

namespace Vyk::Metadata
{

/// Stripped copies; empty on failure.
std::optional<std::pair<std::shared_ptr<Exif>, std::shared_ptr<XmpMeta>>> StripMultioptionMetadata(
    const Exif& exif, const XmpMeta& xmp, const std::unordered_set<Metadata::DataToStrip>& dataToStrip);

/// The properties of the image and its colours, which it keeps without its EXIF.
std::set<VYKPropertyID> ExifPropertiesToKeep();

}  // namespace Vyk::Metadata
