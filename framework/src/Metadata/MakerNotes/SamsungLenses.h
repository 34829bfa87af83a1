#pragma once

#include "Metadata/MakerNotes/LensTables.h"

class VYKExif;
enum BodyType : std::int32_t;

/// The lens that the image was taken with; null when its number is missing or does not fit the image.
const LensTableRow* FindSamsungLens(BodyType body, const VYKExif& exif);
