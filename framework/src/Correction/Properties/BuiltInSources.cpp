/*
 * Answers property requests, made by string id, for the built-in sources: API version, Exif, maker
 * note and private tags, image facts and user flags. The tag sources look into an Exif store they
 * do not own on each request, while the API and image sources fill a map in their constructors and
 * answer from it. Apart from the user flags, results pass through an Answer overload that tells a
 * missing property from one that was found but could not be converted.
 */
#include <Vyk/Correction/ApiInfo.h>
#include <Vyk/Correction/Properties/ApiImage.h>
#include <Vyk/Correction/Properties/BuiltInSources.h>
#include <Vyk/Metadata/Exif/TypedValues.h>

#include "Metadata/Exif/CalibratedTags.h"

#include <algorithm>
#include <cstring>
#include <optional>

using vykFoundation::Property;
using vykFoundation::PropertySource;

namespace
{

// The result points into the image, so a source that keeps it must not outlive the image.
const VYKExif* ExifOf(const VYKImageBase* image)
{
    const VYKImage* const inner = image ? image->GetVYKImagePointer() : nullptr;
    return inner ? &inner->GetExif() : nullptr;
}

bool HasProperties(const VYKExif* exif) { return exif && exif->IsValid(); }

std::optional<VYKImageProperty> Find(const VYKExif& exif, const VYKPropertyID& path)
{
    const VYKPropertyItem* item = nullptr;
    if (!VYKExif_GetPropertyItemReference(&exif, Vyk::FindCalibratedTag(exif, path), &item))
        return std::nullopt;
    // Carries the path that was asked for, even if FindCalibratedTag settled on a different tag.
    return VYKImageProperty(path, item->type, item->size, item->value, item->isPrivate);
}

// Asks for exactly this path, without the calibrated tag lookup of the other overload.
std::optional<VYKImageProperty> Find(const VYKImageBase& image, const VYKPropertyID& path)
{
    VYKImageProperty property;
    if (!image.GetProperty(path, property)) return std::nullopt;
    return property;
}

/// Takes the last number of the path as an index into the array in front of it.
std::optional<VYKImageProperty> FindElement(const VYKExif& exif, const VYKPropertyID& path)
{
    // For a path ending in 5 and an array of 16-bit values, the element is the 2 bytes at offset
    // 10.
    const auto index = static_cast<std::uint32_t>(path.GetTag());
    const VYKPropertyItem* array = nullptr;
    // An index equal to the count is already out of range: with 10 values the last valid one is 9.
    if (!VYKExif_GetPropertyItemReference(&exif, path.GetParent(), &array) || !array->value ||
        index >= VYKPropertyItem_GetCount(array))
        return std::nullopt;
    // Single elements of these types are passed on as bytes, because GetValueAsNumeric has no case
    // for the types themselves.
    const bool isBytes = array->type == kPropertyTypeAscii || array->type == kPropertyTypeUndefined;
    const std::uint32_t size = VYKPropertyType_GetSize(array->type);
    return VYKImageProperty(path, isBytes ? std::uint16_t{kPropertyTypeByte} : array->type, size,
                            array->value + std::size_t{index} * size, array->isPrivate);
}

// Cuts a text at its first zero byte and stores it again with one terminator: the 6 bytes of "ab",
// zero, "xyz" become 3. Other types come back unchanged.
VYKImageProperty TrimAsciiImageProperty(const VYKImageProperty& property)
{
    if (property.GetType() != kPropertyTypeAscii) return property;
    const std::uint8_t* const bytes = property.GetValue();
    // With a null value both ends of the search are null, which gives an empty text.
    const std::string text(bytes, std::find(bytes, bytes + (bytes ? property.GetSize() : 0), 0));
    return {property.GetID(), kPropertyTypeAscii, static_cast<unsigned int>(text.size() + 1), text.c_str(),
            property.IsPrivate()};
}

bool ImagePropertyToProperty(const VYKImageProperty& from, const char* sourceName, Property& to)
{
    to.sourceName = sourceName;
    to.id = VYKPropertyID_ConvertToString(from.GetID());
    // Numbers are tried first. Ascii and undefined values have no numeric reading, so they end up
    // as text. On failure the source name and id have already been written.
    if (from.GetValueAsNumeric(to.number))
        to.kind = Property::kNumber;
    else if (from.GetValueAsString(to.text))
        to.kind = Property::kText;
    else
        return false;
    return true;
}

PropertySource::RESULT Answer(const std::optional<VYKImageProperty>& found, const char* sourceName,
                              Property& property)
{
    if (!found) return PropertySource::PROPERTY_NOT_FOUND;
    return ImagePropertyToProperty(TrimAsciiImageProperty(*found), sourceName, property)
               ? PropertySource::OK
               : PropertySource::CONVERSION_FAILED;
}

// Leaves property untouched if the id is not in the map.
PropertySource::RESULT Answer(const std::map<std::string, Property>& properties, const std::string& id,
                              Property& property)
{
    const auto found = properties.find(id);
    if (found == properties.end()) return PropertySource::PROPERTY_NOT_FOUND;
    property = found->second;
    return PropertySource::OK;
}

/// Up to four bytes of the value as an unsigned number; 0 for no value.
float FirstWord(const std::optional<VYKImageProperty>& property)
{
    std::uint32_t word = 0;
    // Copies raw bytes without looking at the type, so a rational of 5/2 yields its numerator 5.
    // Shorter values fill the first bytes of a zeroed word, which gives the right number on
    // little-endian machines only.
    if (property && property->GetValue())
        std::memcpy(&word, property->GetValue(), std::min<std::size_t>(property->GetSize(), sizeof(word)));
    // A float holds whole numbers exactly up to 16,777,216; larger ones, such as big file sizes,
    // are rounded.
    return static_cast<float>(word);
}

/// 0 for no value.
float Number(const std::optional<VYKImageProperty>& property)
{
    float number = 0.0f;
    return property && property->GetValueAsNumeric(number) ? number : 0.0f;
}

int TagOf(const std::string& id) { return static_cast<int>(VYKPropertyID_ConvertFromString(id)); }

}  // namespace

PropertySource_API::PropertySource_API()
{
    const std::uint32_t version = APIInfo::GetUniqueInstance()->GetVersion();
    // The low 16 bits become the decimals, the high bits the whole part. For 0x0002000C, 12 is
    // divided to 1.2 and then 0.12, which makes 2.12.
    double fraction = version & 0xFFFF;
    while (fraction >= 1.0)
        fraction /= 10.0;
    properties_["0"] = Property("API", "0", static_cast<float>((version >> 16) + fraction));
}

PropertySource::RESULT PropertySource_API::GetProperty(const std::string& id, Property& property) const
{
    return Answer(properties_, id, property);
}

PropertySource_Exif::PropertySource_Exif(const VYKImageBase* image) : exif_(ExifOf(image)) {}

bool PropertySource_Exif::IsAvailable() const { return HasProperties(exif_); }

PropertySource::RESULT PropertySource_Exif::GetProperty(const std::string& id, Property& property) const
{
    if (!IsAvailable()) return SOURCE_UNAVAILABLE;
    return Answer(Find(*exif_, VYKPropertyID(TagOf(id))), "EXIF", property);
}

PropertySource_ExifMakerNote::PropertySource_ExifMakerNote(const VYKImageBase* image) : exif_(ExifOf(image))
{
}

bool PropertySource_ExifMakerNote::IsAvailable() const { return HasProperties(exif_); }

// Accepts a full path or one relative to the maker note directory, and tries it first as a tag,
// then as an element of an array.
PropertySource::RESULT PropertySource_ExifMakerNote::GetProperty(const std::string& id,
                                                                 Property& property) const
{
    if (!IsAvailable()) return SOURCE_UNAVAILABLE;
    if (id == "-1") return PROPERTY_NOT_FOUND;

    VYKPropertyID path(id);
    if (!path.isChildOf(Vyk::kMakerNoteDirectory))
    {
        // Checked before the two paths are joined, so that the result cannot exceed the maximum
        // depth.
        if (Vyk::kMakerNoteDirectory.GetDepth() + path.GetDepth() > VYKPropertyID::kMaximumDepth)
            return PROPERTY_NOT_FOUND;
        path = Vyk::kMakerNoteDirectory + path;
    }
    std::optional<VYKImageProperty> found = Find(*exif_, path);
    // Only a path that names no tag of its own is read as array plus index.
    if (!found) found = FindElement(*exif_, path);
    const std::string requested = id;  // the id may be that of the output
    const RESULT result = Answer(found, "EXIFMakerNote", property);
    // Answer has put the full path into property.id; the caller gets back the id it asked for.
    if (result == OK) property.id = requested;
    return result;
}

PropertySource_PrivateTag::PropertySource_PrivateTag(const VYKImageBase* image) : exif_(ExifOf(image)) {}

bool PropertySource_PrivateTag::IsAvailable() const { return HasProperties(exif_); }

PropertySource::RESULT PropertySource_PrivateTag::GetProperty(const std::string& id, Property& property) const
{
    if (!IsAvailable()) return SOURCE_UNAVAILABLE;
    return Answer(Find(*exif_, Vyk::kPrivateDirectory + TagOf(id)), "PrivateTag", property);
}

PropertySource_Image::PropertySource_Image(const VYKExif* exif, std::uint32_t width, std::uint32_t height)
{
    // Without a valid store the map stays empty, even though width and height are known.
    if (!HasProperties(exif)) return;
    Add("0", static_cast<float>(width));
    Add("1", static_cast<float>(height));
    // From here on a missing tag is entered as 0. The constructor that takes an image leaves ids
    // 3, 6 and 7 out instead.
    Add("3", FirstWord(Find(*exif, Tags::kCompressedBitsPerPixel)));
    Add("4", 0.0f);
    Add("5", FirstWord(Find(*exif, Tags::kVykFileSize)));
    Add("6", Number(Find(*exif, Tags::kVykYMean)));
    Add("7", Number(Find(*exif, Tags::kVykMaxNoise)));
    Add("8", static_cast<float>(GetRawFormatType(*exif)));
    Add("9", FirstWord(Find(*exif, Tags::kParsedIsMakerNoteLoaded)));
}

PropertySource_Image::PropertySource_Image(const VYKImageBase* image)
{
    if (!image) return;
    Add("0", static_cast<float>(image->GetWidth()));
    Add("1", static_cast<float>(image->GetHeight()));
    Property bitsPerPixel;
    // Converted by type rather than by raw bytes, so a rational of 5/2 gives 2.5 here but 5 in the
    // other constructor. The entry keeps the tag's path as its id instead of "3".
    if (Answer(Find(*image, Tags::kCompressedBitsPerPixel), "Image", bitsPerPixel) == OK)
        properties_["3"] = bitsPerPixel;
    Add("4", 0.0f);
    Add("5", FirstWord(Find(*image, Tags::kVykFileSize)));
    if (const auto luminance = Find(*image, Tags::kVykYMean)) Add("6", Number(luminance));
    if (const auto noise = Find(*image, Tags::kVykMaxNoise)) Add("7", Number(noise));
    // Just 1 or 0 here, while the Exif constructor enters the value of GetRawFormatType.
    Add("8", image->IsRaw() ? 1.0f : 0.0f);
    Add("9", image->IsMakerNoteLoaded() ? 1.0f : 0.0f);
}

void PropertySource_Image::Add(const char* id, float number)
{
    properties_[id] = Property("Image", id, number);
}

PropertySource::RESULT PropertySource_Image::GetProperty(const std::string& id, Property& property) const
{
    return IsAvailable() ? Answer(properties_, id, property) : SOURCE_UNAVAILABLE;
}

// Each id below 32 names one bit of the mask: with a mask of 5, ids 0 and 2 give 1 and id 1 gives
// 0.
PropertySource::RESULT PropertySource_User::GetProperty(const std::string& id, Property& property) const
{
    const unsigned int bit = VYKPropertyID_ConvertFromString(id);
    // Must precede the shift, which is undefined for counts as large as the width of the type.
    if (bit >= 32) return PROPERTY_NOT_FOUND;
    property = Property("User", id, static_cast<float>((mask_ >> bit) & 1));
    return OK;
}
