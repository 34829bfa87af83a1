/*
 * Compares properties and converts property ids between text and number.
 */
#include <Vyk/Correction/Properties/PropertySource.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Metadata/Exif/PropertyId.h>

#include "Correction/Properties/LeadingInteger.h"

#include <utility>

namespace vykFoundation
{

Property::Property(std::string source, std::string propertyId, float value)
    : sourceName(std::move(source)), id(std::move(propertyId)), kind(kNumber), number(value)
{
}

bool Property::operator==(const Property& other) const
{
    // Only the value that the kind selects is compared, so a leftover text in a number does not
    // matter.
    return Vyk::CompareStringNoCase(sourceName, other.sourceName) == 0 && id == other.id &&
           kind == other.kind && (kind != kNumber || number == other.number) &&
           (kind != kText || text == other.text);
}

PropertySource::~PropertySource() = default;

WritablePropertySource::~WritablePropertySource() = default;

}  // namespace vykFoundation

unsigned int VYKPropertyID_ConvertFromString(const std::string& text)
{
    // Parsing stops at the colon, so "36867:1" gives 36867. The cast keeps the low 16 bits.
    return static_cast<std::uint16_t>(Vyk::LeadingInteger(text));
}

std::string VYKPropertyID_ConvertToString(const VYKPropertyID& id)
{
    // 0x00019003 becomes "36867:1": the low half, then the high half unless it is zero.
    const auto tag = static_cast<std::uint32_t>(id.GetTag());
    std::string text = std::to_string(tag & 0xFFFF);
    if (tag > 0xFFFF) text.append(":").append(std::to_string(tag >> 16));
    return text;
}
