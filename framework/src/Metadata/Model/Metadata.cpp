/*
 * Builds a read-only snapshot of the tags in an Exif and its XMP packet and answers queries about
 * it. The constructor copies both, reads each known tag from its locations in order of preference
 * and stores what it finds in observedTags_, from which the tag getters answer without reading
 * again. LoadMetadata and CreateEmptyMetadata go through CreateMetadata_Legacy, which takes the
 * packet from the Exif when none is given. GetXmpTagItems and GetXmpTagValue ask the packet
 * itself, so they also reach properties that belong to no known tag.
 */
#include <Vyk/Foundation/Errors/StatusTemplate.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/TagAccess.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Text/EnumName.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Model/XmpDates.h"
#include "Metadata/Xmp/VisitProperties.h"

#include <algorithm>
#include <ostream>

namespace Vyk::Metadata
{

namespace
{

ImageType ComputeImageType(const VYKExif& exif)
{
    // The first test that holds decides, so an image marked as super raw is reported as such even
    // if it is also a linear DNG.
    if (exif.GetTagValueIfPresent<int>(Tags::kVykIsSuperRaw) == 1) return ImageType::SuperRaw;
    if (VYKExif_IsLinearDNG(exif)) return ImageType::LinearDNG;
    if (VYKExif_IsRaw(exif)) return ImageType::Raw;
    return exif.GetTagValue(Tags::kVykIsMadeFromGray).AsInt() != 0 ? ImageType::Grayscale : ImageType::RGB;
}

void CompleteXmpDates(const XmpMeta& xmp, TagId tag, std::vector<std::pair<Location, TagValue>>& values)
{
    const auto exif = std::ranges::find(values, Location::Exif, &std::pair<Location, TagValue>::first);
    // The date in Exif is the reference; without it the XMP dates stay as read. Values are
    // replaced in place, so the iterator to the Exif entry stays valid in the loop.
    if (exif == values.end()) return;
    for (auto& [location, value] : values)
        if (IsXmpLocation(location))
            value = CompleteXmpDate(std::get<DateTime>(value), std::get<DateTime>(exif->second), xmp, tag,
                                    location);
}

}  // namespace

std::ostream& operator<<(std::ostream& stream, ImageType type)
{
    static constexpr const char* kNames[] = {"RGB", "Grayscale", "SuperRaw", "Raw", "LinearDNG"};
    return stream << EnumName(type, kNames);
}

// Members are initialized in the order of their declaration, and imageType_ is computed from
// exif_, so the class has to declare exif_ first. The body then fills observedTags_ once and for
// all getters.
Metadata::Metadata(const Vyk::Exif& exif, const XmpMeta& xmp, CreationWay way)
    : exif_(std::make_shared<Vyk::Exif>(exif)),
      xmp_(xmp.Clone()),
      imageType_(ComputeImageType(*exif_->GetInternalExif())),
      creationWay_(way)
{
    const VYKExif& store = *exif_->GetInternalExif();
    const std::unique_ptr<XMP::FullSchema> schema = xmp_->GetXMPSchema();
    for (const auto& [tag, info] : GetInternalTagInfos())
    {
        // As GetShownOrientation has it.
        const bool isExifFirst = tag == TagId::Orientation && !VYKExif_IsLinear(store);
        const LocationOrder order = isExifFirst ? LocationOrder::ExifFirst : info.locationOrder;
        std::vector<std::pair<Location, TagValue>> values;
        // Values are kept in this order, so the first entry of a tag is its preferred one.
        for (const Location location : SortLocationsByOrder(info.locations, false, order))
            if (auto value = ReadTagFromLocation(store, schema.get(), tag, info, location))
                values.emplace_back(location, *std::move(value));
        // Has to wait until all locations are read, since Exif may come after XMP in the order.
        if (info.tagType == TagType::DateTime) CompleteXmpDates(*xmp_, tag, values);
        // A tag without any value gets no entry; GetAllTagItems relies on this when it calls
        // front().
        if (!values.empty()) observedTags_.emplace(tag, std::move(values));
    }
}

Metadata::~Metadata() = default;

std::shared_ptr<const Metadata> Metadata::LoadMetadata(const std::string& path,
                                                       StatusTemplate<ExifStatusCode>* status)
{
    const FileLogScope log(path);
    Vyk::Exif exif;
    if (exif.Load(path, ExifLoadingOptionsFull(), status, nullptr)) return CreateMetadata_Legacy(exif);
    return FailFmt<nullptr>("{}: error while loading the Exif: {}", VYK_FUNCTION,
                            status ? status->message : "");
}

std::shared_ptr<const Metadata> Metadata::CreateMetadata_Legacy(const Vyk::Exif& exif)
{
    XmpMeta xmp;
    const XmpMeta::LoadStatusCode code = xmp.LoadFromExif(exif, nullptr).code;
    // An Exif without XMP is normal and gives no warning. After other codes the metadata is still
    // made, with the packet object as the failed load left it.
    if (code != XmpMeta::LoadStatusCode::NoData && code != XmpMeta::LoadStatusCode::Success)
        LogWarningFmt("{}: Failed to parse XMP data.", VYK_FUNCTION);
    return CreateMetadata_Legacy(exif, xmp);
}

std::shared_ptr<const Metadata> Metadata::CreateMetadata_Legacy(const Vyk::Exif& exif, const XmpMeta& xmp)
{
    return std::shared_ptr<const Metadata>(new Metadata(exif, xmp, CreationWay::Legacy));
}

std::shared_ptr<const Metadata> Metadata::CreateEmptyMetadata() { return CreateMetadata_Legacy(Vyk::Exif()); }

std::optional<TagValue> Metadata::GetTagItem(TagId tag) const
{
    return GetTagItemFromLocations(kAllLocations, tag);
}

std::optional<TagValue> Metadata::GetTagItemFromLocation(Location location, TagId tag) const
{
    return GetTagItemFromLocations({&location, 1}, tag);
}

std::optional<TagValue> Metadata::GetTagItemFromLocations(std::span<const Location> locations,
                                                          TagId tag) const
{
    const auto observed = observedTags_.find(tag);
    if (observed == observedTags_.end()) return {};
    // The stored order decides, not that of the argument: if Exif is preferred for a tag that both
    // hold, asking for XMP and Exif, in this order, still gives the Exif value.
    for (const auto& [location, value] : observed->second)
        if (std::ranges::find(locations, location) != locations.end()) return value;
    return {};
}

std::unordered_map<TagId, TagValue> Metadata::GetAllTagItems() const
{
    std::unordered_map<TagId, TagValue> items;
    for (const auto& [tag, values] : observedTags_)
        items.emplace(tag, values.front().second);
    return items;
}

std::unordered_map<TagId, TagValue> Metadata::GetAllTagItemsByAccess(AccessType access) const
{
    std::unordered_map<TagId, TagValue> items = GetAllTagItems();
    std::erase_if(
        items, [access](const auto& item) { return FindInternalTagInfo(item.first).accessType != access; });
    return items;
}

std::unordered_map<TagId, TagValue> Metadata::GetAllWritableTagItems() const
{
    return GetAllTagItemsByAccess(AccessType::Writable);
}

std::unordered_map<TagId, TagValue> Metadata::GetAllReadOnlyTagItems() const
{
    return GetAllTagItemsByAccess(AccessType::ReadOnly);
}

// Takes the value at this location even where another one is preferred, so it may differ from what
// GetAllTagItems gives for the same tag.
std::unordered_map<TagId, TagValue> Metadata::GetAllTagItemsFromLocation(Location location) const
{
    std::unordered_map<TagId, TagValue> items;
    for (const auto& [tag, values] : observedTags_)
        if (std::optional<TagValue> value = GetTagItemFromLocation(location, tag))
            items.emplace(tag, *std::move(value));
    return items;
}

// Counts every stored value, preferred or not. A location that gave no value for a known tag is
// left out, even if it holds other data.
std::set<Location> Metadata::GetOriginalSources() const
{
    std::set<Location> sources;
    for (const auto& [tag, values] : observedTags_)
        for (const auto& [location, value] : values)
            sources.insert(location);
    return sources;
}

std::unordered_map<TagId, TagInfo> Metadata::GetTagInfo()
{
    std::unordered_map<TagId, TagInfo> infos;
    // Only the keys of the internal table are used; the public description comes from FindTagInfo.
    for (const auto& [tag, info] : GetInternalTagInfos())
        infos.emplace(tag, FindTagInfo(tag));
    return infos;
}

std::unordered_map<TagId, TagInfo> Metadata::GetTagInfoByAccess(AccessType access)
{
    std::unordered_map<TagId, TagInfo> infos = GetTagInfo();
    std::erase_if(infos, [access](const auto& info) { return info.second.accessType != access; });
    return infos;
}

std::unordered_map<TagId, TagInfo> Metadata::GetReadOnlyTagInfo()
{
    return GetTagInfoByAccess(AccessType::ReadOnly);
}

std::unordered_map<TagId, TagInfo> Metadata::GetWritableTagInfo()
{
    return GetTagInfoByAccess(AccessType::Writable);
}

std::unordered_set<std::string> Metadata::GetXmpTagItems(const URI& ns) const
{
    std::unordered_set<std::string> names;
    // A visit may change the packet.
    VisitProperties(*xmp_->Clone(), [&](const URI& owner, const std::string& path, bool hasParts) {
        // Cuts the prefix: "dc:subject" becomes "subject", and "*subject" in the result if it has
        // parts. In a path without a colon, find gives npos, which wraps to 0 when 1 is added, so
        // the whole path is kept.
        const std::string name = path.substr(path.find(':') + 1);
        if (owner == ns && IsValidXmpTagName(name)) names.insert((hasParts ? "*" : "") + name);
    });
    return names;
}

std::optional<std::string> Metadata::GetXmpTagValue(const URI& ns, const std::string& name) const
{
    Value value = "";  // asks for text
    // The name is checked first, so the packet is never asked for one that IsValidXmpTagName
    // refuses.
    if (!IsValidXmpTagName(name) || !xmp_->GetProperty(ns, name, value)) return {};
    return value.AsString();
}

std::ostream& operator<<(std::ostream& stream, const Metadata& metadata)
{
    const std::unordered_map<TagId, TagValue> items = metadata.GetAllTagItems();
    stream << "Metadata @ " << &metadata << ", " << items.size() << " tags: {\n";
    // The map is unordered, so the lines come in no fixed order; do not compare this text between
    // runs.
    for (const auto& [tag, value] : items)
        stream << '\t' << tag << " : " << value << ",\n";
    return stream << '}';
}

}  // namespace Vyk::Metadata
