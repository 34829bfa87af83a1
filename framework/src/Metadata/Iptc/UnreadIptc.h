#pragma once

#include <cstddef>
#include <span>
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

/// What a maker note may repeat, with a value at its end.
struct MakerNoteCopy
{
    std::vector<signed char> bytes;
    std::size_t valueSize = 0;
};

/// Empties the values in the maker note, which keeps its size, so that nothing moves. No copy may begin with
/// another one.
void ClearInMakerNote(std::vector<MakerNoteCopy> copies, VYKExif& exif);

// What the rights are, beside those in IPTC and XMP.
constexpr int kCopyrightFlag = 1034;
constexpr int kCopyrightUrl = 1035;

/// Removes parsed resources of the Photoshop tag, which DumpIPTCNAA then writes without them.
bool RemoveResources(std::span<const int> numbers, VYKExif& exif);
bool RemoveResource(int number, VYKExif& exif);

/// Adds the resources of another Photoshop tag whose numbers are missing.
std::vector<signed char> AddMissingResources(const std::vector<signed char>& bytes,
                                             const std::vector<signed char>& others);
