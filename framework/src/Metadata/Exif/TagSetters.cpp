/*
 * Writes tags into a VYKExif from raw memory, text, arrays or the tags of another one. The
 * SetExifTag overloads fill in what the caller left out, such as the type from ExifMap or the tag
 * type from the path, and all end in the one that takes both; it checks the size and hands over a
 * VYKPropertyItem. The AddValueToExif family and AddRationalToExif fix the type by their arguments
 * and add a labelled log line on failure. CopyImportantTags goes through Values instead and
 * settles the orientation last.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifMap.h>
#include <Vyk/Metadata/Exif/TagSetters.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/UprightTags.h"

#include <array>
#include <limits>
#include <set>

namespace
{

/// Whether directories of that kind hold the same tags as the main one.
bool SharesTagsOfMainDirectory(const VYKPropertyID& path)
{
    // Inside the main directory only children of the two directories named here may borrow a type
    // from it; any path outside it may.
    return !path.isChildOf(Vyk::kMainDirectory) || path.isChildOf(Tags::kSubIfds) ||
           path.isChildOf(Vyk::kExifDirectory);
}

// Hands isSet back unchanged, so a caller can log and return in one statement. The caller passes
// its own name as function, since __func__ here would name this helper.
bool LogUnlessSet(bool isSet, const char* function, const VYKPropertyID& path, const char* label)
{
    if (!isSet) Vyk::LogErrorFmt("{}: failed to set tag {} ({}).", function, path.ToString(), label);
    return isSet;
}

template <class T>
bool AddArray(VYKExif& exif, const VYKPropertyID& path, const T* values, std::uint64_t count,
              std::uint16_t type, const char* label)
{
    // Dividing the limit avoids an overflow in the multiplication below. With 4-byte elements at
    // most 1073741823 of them fit; one more would wrap the 32-bit size to 0. A count of 0 passes
    // here but is refused by SetExifTag as too small.
    const bool fits = count <= std::numeric_limits<std::uint32_t>::max() / sizeof(T);
    const bool isSet =
        fits && SetExifTag(exif, path, static_cast<std::uint32_t>(count * sizeof(T)), values, type, kTiffTag);
    return LogUnlessSet(isSet, "`anonymous-namespace'::AddValueToExif", path, label);
}

}  // namespace

bool SetExifTag(VYKExif& exif, const VYKPropertyID& path, std::uint32_t size, const void* data,
                std::uint16_t type, VYKExifTagType tagType)
{
    // A size of 0 marks an unknown type. It has to be ruled out first, because valueSize is a
    // divisor further down.
    const std::uint32_t valueSize = VYKPropertyType_GetSize(type);
    if (valueSize == 0)
        return Vyk::FailFmt("{}: failed to set tag {} as the data type is invalid.", __func__,
                            path.ToString());
    // Also catches a size of 0, which the multiple test below would let through.
    if (size < valueSize)
        return Vyk::FailFmt(
            "{}: failed to set tag {} as the data size is too small ({} bytes), at least {} "
            "bytes is expected",
            __func__, path.ToString(), size, valueSize);
    if (size % valueSize != 0)
        return Vyk::FailFmt(
            "{}: failed to set tag {} as the data size ({}) is not a multiple of {} (data type is {}).",
            __func__, path.ToString(), size, valueSize, VYKPropertyType_GetDescription(type));
    // The map counts texts, not their bytes.
    const Vyk::ExifMap::ExifAssociations* entry = Vyk::ExifMap::GetTheMap().FindEntry(path);
    // A count of 0 in the map allows any number of elements. Otherwise the number must match
    // exactly: for two SHORT values the size must be 4, as 4 / 2 = 2. Tags that are not in the map
    // skip this test.
    if (entry && entry->count != 0 && type != kPropertyTypeAscii && size / valueSize != entry->count)
        return Vyk::FailFmt("{}: failed to set tag {} as the data size differs from the one expected.",
                            __func__, path.ToString());
    // Null data is no error: the item is still passed on with its size and type, but with
    // holdsValue false.
    if (!data) Vyk::LogDebugFmt("{}: setting tag {} with no data.", __func__, path.ToString());

    VYKPropertyItem item;
    item.path = path;
    item.size = size;
    // The field points to non-const bytes, hence the const_cast. Nothing in this function writes
    // through it.
    item.value = static_cast<std::uint8_t*>(const_cast<void*>(data));
    item.type = type;
    item.isPrivate = tagType == kPrivateTag;
    item.holdsValue = data != nullptr;
    if (VYKExif_SetPropertyItem(&exif, &item)) return true;
    return Vyk::FailFmt("{}: failed to set tag {}.", __func__, path.ToString());
}

bool SetExifTag(VYKExif& exif, const VYKPropertyID& path, std::uint32_t size, const void* data,
                VYKExifTagType tagType)
{
    const Vyk::ExifMap& map = Vyk::ExifMap::GetTheMap();
    // The type on record for the exact path wins; the main directory is asked only when there is
    // none.
    if (const auto* entry = map.FindEntry(path))
        return SetExifTag(exif, path, size, data, entry->type, tagType);

    // Looks up the same tag number in the main directory. Private tags never borrow a type this
    // way, nor do paths that SharesTagsOfMainDirectory turns down.
    const VYKPropertyID inMainDirectory = Vyk::kMainDirectory + path.GetTag();
    const auto* entry =
        tagType == kTiffTag && SharesTagsOfMainDirectory(path) ? map.FindEntry(inMainDirectory) : nullptr;
    if (!entry)
        return Vyk::FailFmt("{}: failed to set tag {} as the type is not found for the tag.", __func__,
                            path.ToString());
    Vyk::LogDebugFmt("{}: failed to find tag {} type, {} tag type ({}) is used instead.", __func__,
                     path.ToString(), inMainDirectory.ToString(),
                     VYKPropertyType_GetDescription(entry->type));
    // Only the type is borrowed. The overload called here looks up path again, finds no entry, and
    // so does not hold the data to the main directory's element count.
    return SetExifTag(exif, path, size, data, entry->type, tagType);
}

bool SetExifTag(VYKExif& exif, const VYKPropertyID& path, std::uint32_t size, const void* data)
{
    return SetExifTag(exif, path, size, data, Vyk::IsFrameworkTag(path) ? kPrivateTag : kTiffTag);
}

bool SetExifTag(VYKExif& exif, const VYKPropertyID& path, const std::string& text, std::uint16_t type,
                VYKExifTagType tagType)
{
    // Counts the terminating NUL in, so "abc" is written with size 4.
    return SetExifTag(exif, path, static_cast<std::uint32_t>(text.size() + 1), text.c_str(), type, tagType);
}

bool SetExifTag(VYKExif& exif, const VYKPropertyItem& item)
{
    return SetExifTag(exif, item.path, item.size, item.value, item.type,
                      item.isPrivate ? kPrivateTag : kTiffTag);
}

bool AddRationalToExif(VYKExif& exif, const VYKPropertyID& path, std::uint32_t numerator,
                       std::uint32_t denominator, const char* label)
{
    // One rational is two 32-bit numbers in a row, numerator first, so the size is 8 bytes for a
    // single element.
    const std::array parts{numerator, denominator};
    return LogUnlessSet(SetExifTag(exif, path, sizeof(parts), parts.data(), kPropertyTypeRational, kTiffTag),
                        __func__, path, label);
}

bool AddValueToExif(VYKExif& exif, const VYKPropertyID& path, const std::string& text, const char* label)
{
    return LogUnlessSet(SetExifTag(exif, path, text, kPropertyTypeAscii, kTiffTag), __func__, path, label);
}

// The element type of the pointer selects the TIFF type in this and the next three overloads;
// count is in elements, not bytes.
bool AddValueToExif(VYKExif& exif, const VYKPropertyID& path, const std::int16_t* values, std::uint64_t count,
                    const char* label)
{
    return AddArray(exif, path, values, count, kPropertyTypeSShort, label);
}

bool AddValueToExif(VYKExif& exif, const VYKPropertyID& path, const std::uint16_t* values,
                    std::uint64_t count, const char* label)
{
    return AddArray(exif, path, values, count, kPropertyTypeShort, label);
}

bool AddValueToExif(VYKExif& exif, const VYKPropertyID& path, const std::int32_t* values, std::uint64_t count,
                    const char* label)
{
    return AddArray(exif, path, values, count, kPropertyTypeSLong, label);
}

bool AddValueToExif(VYKExif& exif, const VYKPropertyID& path, const std::uint32_t* values,
                    std::uint64_t count, const char* label)
{
    return AddArray(exif, path, values, count, kPropertyTypeLong, label);
}

bool CopyImportantTags(const VYKExif& source, CopyPrivateTags copyPrivateTags, VYKExif& target)
{
    // Being a set, it copies a framework tag only once even if the enumeration below finds one
    // that is already listed.
    std::set<VYKPropertyID> tags{
        Tags::kOrientation,
        Tags::kXResolution,
        Tags::kYResolution,
        Tags::kResolutionUnit,
        Tags::kWhitePoint,
        Tags::kPrimaryChromaticities,
        Tags::kIccProfile,
        Vyk::kExifDirectory,
        Tags::kColorSpace,
        Tags::kGamma,
        Tags::kInteroperabilityIndex,
        Tags::kVykBody,
    };
    const auto addPrivateTag = [&](const VYKPropertyID& path, const VYKExif&) {
        if (Vyk::IsFrameworkTag(path)) tags.insert(path);
        return true;
    };
    if (copyPrivateTags == CopyPrivateTags::Yes &&
        !source.EnumerateTags(VYKExif::kWithoutMakerNoteTags, addPrivateTag))
        return Vyk::FailFmt("{}: Failed to enumerate all private tags.", VYK_FUNCTION);
    for (const VYKPropertyID& tag : tags)
    {
        // A tag the source lacks counts as copied, and the target keeps whatever it had there.
        const Vyk::Value value = source.GetTagValue(tag);
        // Some of the framework's own tags have no fixed type, in which a value could be set.
        const bool isCopied =
            !value.IsValid() || (Vyk::IsFrameworkTag(tag) ? VYKExif_CopyPropertyItem(source, target, tag)
                                                          : target.SetTagValue(tag, value));
        // The first failure ends the copy; tags set before it stay in the target.
        if (!isCopied) return Vyk::FailFmt("{}:: Failed to set tag {}.", VYK_FUNCTION, tag.ToString());
    }
    // Has to follow the loop. The loop copies the source's EXIF orientation as it stands, and this
    // call replaces it if the source is shown by another code, for example one from XMP. In the
    // reverse order the loop would overwrite that result.
    return Vyk::SynchronizeOrientation(source, target);
}
