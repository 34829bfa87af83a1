#pragma once

#include <Vyk/Foundation/Export.h>

class VYKExif;

namespace Vyk
{

class Dictionary;

// The parameters of a capture. All are integers, but for the text that names the set and the array that has
// four integers for each face. Processings and the using mode go from 0 to 2, the focus mode to 1.

inline constexpr const char* kVykDNGMakerNoteNoiseProcessing = "kVykDNGMakerNoteNoiseProcessing";
inline constexpr const char* kVykDNGMakerNoteAnalogGainNum = "kVykDNGMakerNoteAnalogGainNum";
inline constexpr const char* kVykDNGMakerNoteAnalogGainDen = "kVykDNGMakerNoteAnalogGainDen";
inline constexpr const char* kVykDNGMakerNoteCameraUsingMode = "kVykDNGMakerNoteCameraUsingMode";
inline constexpr const char* kVykDNGMakerNoteSensorTemperature = "kVykDNGMakerNoteSensorTemperature";
inline constexpr const char* kVykDNGMakerNoteHighDynamicRangeProcessingStatus =
    "kVykDNGMakerNoteHighDynamicRangeProcessingStatus";
inline constexpr const char* kVykDNGMakerNoteHighDynamicRangeImagesNumber =
    "kVykDNGMakerNoteHighDynamicRangeImagesNumber";
inline constexpr const char* kVykDNGMakerNoteHighDynamicRangeImagePosition =
    "kVykDNGMakerNoteHighDynamicRangeImagePosition";
inline constexpr const char* kVykDNGMakerNoteHighDynamicRangeSet = "kVykDNGMakerNoteHighDynamicRangeSet";
inline constexpr const char* kVykDNGMakerNoteGravityVectorX = "kVykDNGMakerNoteGravityVectorX";
inline constexpr const char* kVykDNGMakerNoteGravityVectorY = "kVykDNGMakerNoteGravityVectorY";
inline constexpr const char* kVykDNGMakerNoteGravityVectorZ = "kVykDNGMakerNoteGravityVectorZ";
inline constexpr const char* kVykDNGMakerNoteDetectedFaces = "kVykDNGMakerNoteDetectedFaces";
inline constexpr const char* kVykDNGMakerNoteFocusMode = "kVykDNGMakerNoteFocusMode";

/// Replaces the maker note by one of the Ravlen camera, which needs all parameters. A failure is logged, and
/// leaves the tags that were set until then.
VYK_API bool AddVykDNGMakerNoteTags(VYKExif& exif, const Dictionary& parameters);

}  // namespace Vyk
