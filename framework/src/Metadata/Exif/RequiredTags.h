#pragma once

class VYKExif;

// What EXIF wants of each file that has an EXIF directory. Tags that are there stay.

inline constexpr int kUncalibratedColorSpace = 65535;

bool AddRequiredExifTags(VYKExif& exif);

/// Adds what only JPEG files need, too.
bool AddRequiredJpegExifTags(VYKExif& exif);
