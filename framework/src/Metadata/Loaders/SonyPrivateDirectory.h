#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>

class VYKStream;

/// Adds the white balance, the black levels and the crop of the enciphered directory. Does nothing unless the
/// store holds the private directory that tells its place and key.
void AddSonyCipheredTags(VYKStream& stream, VYKExif& exif);
