#pragma once

#include <Vyk/Metadata/Exif/PropertyId.h>

#include <cstdint>
#include <string>
#include <vector>

class VYKExif;
class VYKStream;
class VYKStreamBuffer;

// The image resources of Photoshop are one sequence of blocks in a tag of their own. Parsing gives each
// resource a tag below it, named by its number.

inline constexpr VYKPropertyID VYKExifTag_Photoshop{0, 34377};
inline constexpr VYKPropertyID VYKExifTag_IptcInPhotoshop30{0, 34377, 1028};

/// Lists the resources that were parsed, with their types.
inline constexpr VYKPropertyID VYKParsedID_AdobeRBTypes{15, 1, 65};

/// The type of nearly all resources: "8BIM".
inline constexpr std::uint32_t kIrbType8BIM = 0x3842494D;

/// One image resource.
struct VYK_API InformationResourceBlock
{
    std::uint32_t type = 0;
    std::uint16_t id = 0;
    std::string name;
    std::vector<signed char> data;

    /// Those before the first broken one, at which the stream is left.
    static std::vector<InformationResourceBlock> LoadBlocksFromStream(VYKStream& stream);

    /// Stores the data below the Photoshop tag. A resource without data gets no tag.
    bool SaveToExif(VYKExif& exif) const;
};

/// Gives each sound resource of the Photoshop tag a tag of its own. Does nothing when that was done before.
VYK_API bool ParseAdobeIRB(VYKExif* exif);

/// Writes the sequence with the changes that its resources have seen. Everything else stays as it was: names,
/// order, and resources that were not parsed.
VYK_API bool DumpAdobeIRB(const VYKExif& exif, VYKStreamBuffer& buffer);

/// Records the type of a new resource.
VYK_API bool StoreIRBType(VYKExif& exif, std::uint32_t id, std::uint32_t type);

/// Forgets the type of a resource whose tag was removed.
VYK_API bool RemoveIRBType(VYKExif& exif, std::uint32_t id);
