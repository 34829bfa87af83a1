#pragma once

#include <Vyk/Metadata/MakerNotes/PanasonicRawTags.h>

#include <optional>

class VYKStream;

/// Reads the tags of a Panasonic raw file that a DNG converter kept. Empty, with a logged error, when they
/// are damaged.
std::optional<PanasonicRawTags> LoadAdobePanoTags(VYKStream& stream);
