/*
 * Saves the metadata of an image as XML and loads such XML back into a VYKExif or a VYKImageInfo.
 * Saving hands the text of WriteExifXml to a SafeFileWriter. Both load functions read the whole
 * file, walk its Metadata blocks of one type with VisitBlocks and VisitElements, and turn each Tag
 * into a property with ParseXmlTag. EXIF tags are stored one after the other, and a repeated path
 * is merged with what is already stored, so the order of tags in the XML matters.
 */
#include <Vyk/Core/CStyle/VYKImageInfo.h>
#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Exif/ExifXml.h>
#include <Vyk/Metadata/Exif/TagSetters.h>

#include "Foundation/Files/SafeFileWriter.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/ExifXmlWriter.h"
#include "Metadata/Exif/ItemDump.h"
#include "Metadata/Exif/PropertyValue.h"
#include "Metadata/Exif/XmlText.h"

#include <array>
#include <charconv>
#include <climits>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace
{

using Vyk::XmlElement;

/// Calls the function with the content of each element, until one is empty or the function answers false.
template <class Function>
void VisitElements(std::string_view text, const std::string& name, const Function& function)
{
    // Elements are views into the text, so the text must outlive the visit. Each search goes on in
    // the rest behind the element found before.
    std::optional<XmlElement> element = Vyk::FindXmlElement(text, name);
    while (element && !element->content.empty() && function(*element))
        element = Vyk::FindXmlElement(element->rest, name);
}

/// Calls the function for each block of properties of that type.
template <class Function>
void VisitBlocks(std::string_view text, std::string_view type, const Function& function)
{
    VisitElements(text, "Metadata", [&](const XmlElement& block) {
        // Blocks of another type are passed over, and answering true keeps the search going, so
        // several blocks of the same type are all read.
        if (Vyk::GetXmlAttribute(block.attributes, "type") == type) function(block.content);
        return true;
    });
}

// The caller provides room for half as many bytes as there are digits: "01ff" fills two bytes with
// 1 and 255.
bool ReadHexBytes(std::string_view digits, std::uint8_t* bytes)
{
    for (std::size_t i = 0; i + 1 < digits.size(); i += 2)
    {
        const char* pair = digits.data() + i;
        if (std::from_chars(pair, pair + 2, bytes[i / 2], 16).ec != std::errc()) return false;
    }
    return true;
}

/// Reads a property. One without data stays without a value.
bool ParseXmlTag(std::string_view text, VYKPropertyItem& item)
{
    const std::string raw = Vyk::GetXmlElementContent(text, "Raw");
    const long long count = std::strtoll(Vyk::GetXmlElementContent(text, "NbItems").c_str(), nullptr, 10);
    item.path.FromString(Vyk::GetXmlElementContent(text, "Id"));
    item.type = static_cast<std::uint16_t>(
        std::strtoll(Vyk::GetXmlElementContent(text, "Type").c_str(), nullptr, 10));
    // A missing or unreadable NbItems counts as 0. The item then keeps its path and type, and the
    // tag still counts as read.
    if (count == 0 || raw == Vyk::kNoDataText) return true;

    // The size that the file asks for must be there before it is allocated.
    const std::size_t size = raw.size() / 2;
    const std::uint32_t valueSize = VYKPropertyType_GetSize(item.type);
    // The test for a size above 0 comes first because it guards the division by valueSize. With a
    // value size of 2, the digits "00010002" give 4 bytes and need an NbItems of 2.
    const bool isWhole = valueSize > 0 && size <= UINT32_MAX && size % valueSize == 0;
    if (!isWhole || count != static_cast<long long>(size / valueSize)) return false;
    return VYKPropertyItem_Create(&item, static_cast<std::uint32_t>(size)) && ReadHexBytes(raw, item.value);
}

/// Combines a property with an earlier one at the same path: a longer one goes on behind the earlier values,
/// a shorter one replaces the value at its own last place.
bool MergeXmlPropertyItem(VYKPropertyItemLocal& item, VYKPropertyItemLocal& earlier)
{
    // A false here passes through LoadExifTag to VisitElements and ends the reading of that block.
    if (item.type != earlier.type || item.size == earlier.size) return false;
    if (item.size > earlier.size)
    {
        // With 2 earlier shorts and 3 new ones, the first 4 bytes come from the earlier item and
        // only the third value from the new one.
        std::memcpy(item.value, earlier.value, earlier.size);
        return true;
    }
    const std::uint32_t valueSize = VYKPropertyType_GetSize(item.type);
    // A new item of 2 shorts has its last value at byte 2, so it replaces the second value of a
    // longer earlier item and leaves the others alone.
    const std::uint32_t last = item.size - valueSize;
    std::memcpy(earlier.value + last, item.value + last, valueSize);
    // The caller stores the first argument, so the longer, updated item has to end up there.
    std::swap(item, earlier);
    return true;
}

bool LoadExifTag(VYKExif& exif, std::string_view text)
{
    VYKPropertyItemLocal item;
    if (!ParseXmlTag(text, item)) return false;
    // A tag without data is skipped, and the tags behind it are still read.
    if (!item.value) return true;
    VYKPropertyItemLocal earlier;
    if (VYKExif_GetPropertyItem(&exif, item.path, &earlier) && earlier.size > 0 &&
        !MergeXmlPropertyItem(item, earlier))
        return false;
    return SetExifTag(exif, item);
}

void LoadImageInfoTag(VYKImageInfo& info, std::string_view text)
{
    VYKPropertyItemLocal item;
    const bool isRead = ParseXmlTag(text, item);
    const auto number = Vyk::ReadPropertyValue<std::uint32_t>(&item);
    if (!isRead || !number) return;

    // What does not fit becomes 0.
    const int fact = *number <= INT_MAX ? static_cast<int>(*number) : 0;
    std::array facts{info.GetWidth(), info.GetHeight(), info.GetNbChannels(), info.GetChannelBitCount()};
    // The tag number selects the fact: 0 width, 1 height, 2 channels, 3 bits per channel. Other
    // tags change none of them.
    const auto index = static_cast<std::size_t>(item.path.GetTag());
    if (index < facts.size()) facts[index] = fact;
    const auto& [width, height, channels, bits] = facts;
    // The info is built anew for each tag, starting from its current facts, so those the tag does
    // not name carry over.
    info =
        VYKImageInfo(width, height, Vyk::GetDefaultSampleType(bits), Vyk::GetDefaultSampleLayout(channels));
}

}  // namespace

bool VYKExif_SaveXML(const VYKExif* exif, const char* xmlPath, const char* imagePath)
{
    if (!exif || !xmlPath || !imagePath) return false;
    VYKImageInfo info(0, 0, Vyk::kSampleType8u, Vyk::kSampleLayoutY);
    // The result is not needed: the EXIF part is written even when the image cannot be loaded.
    VYKImageInfo_Load(&info, imagePath);
    const std::string text = Vyk::WriteExifXml(*exif, info, imagePath);
    Vyk::SafeFileWriter file{std::string(xmlPath)};
    return file.Write(text.data(), text.size()) && file.Commit();
}

bool VYKExif_LoadXML(VYKExif* exif, const char* xmlPath)
{
    std::string text;
    if (!exif || !xmlPath || !Vyk::ReadFileIntoString(xmlPath, text)) return false;
    if (text.empty()) return Vyk::FailFmt("{}: {} is empty", __func__, xmlPath);
    // Reset only once the text is there, so an unreadable or empty file leaves the caller's object
    // as it was.
    VYKExif_Create(exif);
    VisitBlocks(text, "EXIF", [&](std::string_view block) {
        VisitElements(block, "Tag", [&](const XmlElement& tag) { return LoadExifTag(*exif, tag.content); });
    });
    return true;
}

bool VYKImageInfo_LoadXML(VYKImageInfo* info, const char* xmlPath)
{
    if (!info || !xmlPath) return false;
    std::string text;
    Vyk::ReadFileIntoString(xmlPath, text);
    VisitBlocks(text, "Infos", [&](std::string_view block) {
        VisitElements(block, "Tag", [&](const XmlElement& tag) {
            LoadImageInfoTag(*info, tag.content);
            return true;
        });
    });
    return true;
}
