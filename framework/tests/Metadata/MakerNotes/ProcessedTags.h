#pragma once

#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Support/RawFiles.h"

#include <cstdint>
#include <string>
#include <vector>

class VYKExif;

namespace VykTest
{

/// A tag of a maker note with numbers of 32 bits; a rational has two of them.
RawTag Longs(const char* path, std::uint16_t type, const std::vector<std::uint32_t>& numbers);

/// A tag without a type for its bytes, which are 0 but for those at the position.
RawTag BytesAt(const char* path, std::size_t position, const std::string& bytes);

/// A tag that a processor makes of the tags of a camera's file.
struct ProcessedTag
{
    const char* make;
    BodyType body;
    std::vector<RawTag> tags;
    const char* path;
    const char*
        value;  ///< the numbers of an array with blanks between them; "" for a tag that must not be there
};

/// Fails the test for each tag that is missing or has another value.
void ExpectProcessedTags(const std::vector<ProcessedTag>& cases);

}  // namespace VykTest
