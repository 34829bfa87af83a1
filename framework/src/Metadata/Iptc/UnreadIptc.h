#pragma once

#include <cstddef>
#include <vector>

class VYKExif;
struct IPTCTagInfo_Exif;

// Damaged data and copies that hosts do not see are kept when an image changes. They go when a host removes
// something, which may stand there too.

/// Removes from the Photoshop tag what parsing gives no tag of its own.
void RemoveUnreadResources(VYKExif& exif);

/// Does the same for the IPTC blocks too. Takes the dataset, or all of them when it is null, out of the copy
/// that a maker's program keeps in the maker note.
void RemoveUnreadIptc(VYKExif& exif, const IPTCTagInfo_Exif* dataset);

/// Empties the end of what the maker note holds a copy of. The note keeps its size, so that nothing moves.
void ClearInMakerNote(const std::vector<signed char>& copy, std::size_t valueSize, VYKExif& exif);

// What the rights are, beside those in IPTC and XMP.
constexpr int kCopyrightFlag = 1034;
constexpr int kCopyrightUrl = 1035;

/// Removes a parsed resource of the Photoshop tag, which DumpIPTCNAA then writes without it.
bool RemoveResource(int number, VYKExif& exif);
