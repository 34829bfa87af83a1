#pragma once

#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Metadata/Model/TagTable.h>
#include <Vyk/Metadata/Model/WhiteBalanceEntries.h>
#include <Vyk/Metadata/Xmp/XmpTag.h>

#include <array>
#include <cstdint>
#include <iosfwd>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

namespace Vyk
{

class Color;
class Exif;
class XmpMeta;
enum class ExifStatusCode : std::int32_t;
template <class Code>
struct StatusTemplate;

}  // namespace Vyk

namespace Vyk::Metadata
{

enum class ImageType : std::int32_t
{
    RGB,
    Grayscale,
    SuperRaw,
    Raw,
    LinearDNG,
};

VYK_API std::ostream& operator<<(std::ostream& stream, ImageType type);

/// The metadata of one image. An object never changes; an update makes a new one.
class VYK_API Metadata
{
public:
    enum class DataToStrip : std::int32_t
    {
        Exif,
        Xmp,
        Iptc,
    };

    /// How an object came about.
    enum class CreationWay : std::int32_t
    {
        Legacy,
        NonDestructiveUpdate,
        DestructiveUpdate,
    };

    static constexpr std::array kAllLocations{Location::BinaryIPTC, Location::Exif,    Location::XMP,
                                              Location::XMPExif,    Location::XMPIPTC, Location::XMPIPTCExt};

    /// Reads the file and its sidecar. Null when that fails; the status may be null.
    static std::shared_ptr<const Metadata> LoadMetadata(const std::string& path,
                                                        StatusTemplate<ExifStatusCode>* status);

    /// Takes copies. Without an XMP packet, the one that the EXIF carries.
    static std::shared_ptr<const Metadata> CreateMetadata_Legacy(const Exif& exif);
    static std::shared_ptr<const Metadata> CreateMetadata_Legacy(const Exif& exif, const XmpMeta& xmp);
    static std::shared_ptr<const Metadata> CreateEmptyMetadata();

    /// A copy without what is to be stripped and removed, and with the new values. Null when anything fails.
    /// From what was stripped or had tags removed, nothing more can be taken away.
    static std::shared_ptr<const Metadata> CreateUpdatedMetadata(
        const Metadata& source, const std::unordered_set<DataToStrip>& dataToStrip,
        const std::unordered_set<TagId>& tagsToRemove,
        const std::unordered_map<TagId, TagValue>& tagsToUpdate);

    /// Removes and writes at these places only.
    static std::shared_ptr<const Metadata> CreateUpdatedMetadata(
        const Metadata& source, const std::unordered_set<DataToStrip>& dataToStrip,
        const std::unordered_set<TagId>& tagsToRemove,
        const std::unordered_map<TagId, TagValue>& tagsToUpdate, std::span<const Location> locations);

    ~Metadata();
    Metadata(const Metadata&) = delete;
    Metadata& operator=(const Metadata&) = delete;

    // Tags. Where several places hold one, the most trusted tells its value.

    std::optional<TagValue> GetTagItem(TagId tag) const;
    std::optional<TagValue> GetTagItemFromLocation(Location location, TagId tag) const;
    std::optional<TagValue> GetTagItemFromLocations(std::span<const Location> locations, TagId tag) const;
    std::unordered_map<TagId, TagValue> GetAllTagItems() const;
    std::unordered_map<TagId, TagValue> GetAllWritableTagItems() const;
    std::unordered_map<TagId, TagValue> GetAllReadOnlyTagItems() const;
    std::unordered_map<TagId, TagValue> GetAllTagItemsFromLocation(Location location) const;

    /// Every place that holds a tag.
    std::set<Location> GetOriginalSources() const;

    // What tags there are.

    static std::unordered_map<TagId, TagInfo> GetTagInfo();
    static std::unordered_map<TagId, TagInfo> GetTagInfoByAccess(AccessType access);
    static std::unordered_map<TagId, TagInfo> GetReadOnlyTagInfo();
    static std::unordered_map<TagId, TagInfo> GetWritableTagInfo();

    // XMP properties at the top level of their namespace.

    /// Their names; "*" before a structure or an array.
    std::unordered_set<std::string> GetXmpTagItems(const URI& ns) const;
    std::optional<std::string> GetXmpTagValue(const URI& ns, const std::string& name) const;

    // Facts about the image.

    ImageType GetImageType() const { return imageType_; }
    bool IsNightMode() const;
    bool IsGrayscale() const;

    /// Whether focal length and sensor are known well enough.
    bool IsFieldOfViewWellEstimated() const;
    bool IsRavlen() const;

    /// False when an editing program wrote the file.
    bool IsOriginalFromCamera() const;
    bool IsTiffMainImageCompressed() const;

    /// Of the printed image.
    std::optional<FloatingSize> GetPhysicalSizeInMillimeters() const;

    /// In pixels, once a raw image is developed.
    Size GetRGBImageSize() const;

    /// The settings with which the file was edited, as JSON.
    std::optional<std::string> GetEnginePresetSettings() const;

    // White balances, empty for an unknown camera.

    /// The one that the camera recorded.
    std::optional<WhiteBalanceEntry> GetWhiteBalanceAsShot() const;

    /// The one that makes a colour of the raw image neutral.
    std::optional<WhiteBalanceEntry> GetWhiteBalanceCustom(const Color& color) const;

    /// Those that the camera offers for a raw image.
    std::vector<WhiteBalanceEntry> GetWhiteBalancePresetsForCurrentImage() const;

    // The sources.

    std::shared_ptr<const Exif> GetExifRepresentation() const { return exif_; }
    std::shared_ptr<const XmpMeta> GetXmpRepresentation() const { return xmp_; }
    CreationWay GetCreationWay() const { return creationWay_; }

private:
    friend class MetadataInternalAccess;

    Metadata(const Exif& exif, const XmpMeta& xmp, CreationWay way);

    /// The host may have seen more than the source, which then has a sidecar.
    static std::shared_ptr<const Metadata> CreateUpdatedMetadata(
        const Metadata& source, const std::unordered_set<DataToStrip>& dataToStrip,
        const std::unordered_set<TagId>& tagsToRemove,
        const std::unordered_map<TagId, TagValue>& tagsToUpdate, std::span<const Location> locations,
        const Metadata& seenByHost);

    /// What each place holds, the most trusted first. Tags without a value have no entry.
    using ObservedTags = std::map<TagId, std::vector<std::pair<Location, TagValue>>>;

    std::unordered_map<TagId, TagValue> GetAllTagItemsByAccess(AccessType access) const;

    std::shared_ptr<const Exif> exif_;
    std::shared_ptr<const XmpMeta> xmp_;
    ObservedTags observedTags_;
    ImageType imageType_;
    CreationWay creationWay_;
};

/// Lists every tag with its value.
VYK_API std::ostream& operator<<(std::ostream& stream, const Metadata& metadata);

}  // namespace Vyk::Metadata
