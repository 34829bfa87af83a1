#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>

class VYKStream;

/// Where the tags of the enciphered directory are kept, below the private data of an ARW file.
inline constexpr VYKPropertyID kSonyCipheredDirectory{0, 50740, 0x7200};

/// Adds the white balance, the black levels and the crop of the enciphered directory. Does nothing unless the
/// store holds the private directory that tells its place and key.
void AddSonyCipheredTags(VYKStream& stream, VYKExif& exif);
