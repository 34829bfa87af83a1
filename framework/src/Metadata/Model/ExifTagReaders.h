#pragma once

#include <Vyk/Metadata/Model/TagTable.h>

#include <optional>
#include <string>

namespace Vyk::Metadata
{

// Tags whose value EXIF spreads over several properties, the maker note among them.

/// A value that the tag does not allow counts as none.
std::optional<ExposureProgram> ReadExposureProgramTagFromExif(const VYKExif& exif,
                                                              const InternalTagInfo& info);
std::optional<std::string> ReadSerialNumberTagFromExif(const VYKExif& exif);

/// Made from the focal lengths and apertures where the lens has no name.
std::optional<std::string> LoadLensModelFromExif(const VYKExif& exif);
std::optional<std::string> GenerateLensModelFromLensInfo(const VYKExif& exif);

std::optional<std::string> ReadUserCommentTagFromExif(const VYKExif& exif);
bool WriteUserCommentTagToExif(const std::string& text, VYKExif& exif);

}  // namespace Vyk::Metadata
