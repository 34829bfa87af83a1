#pragma once

#include <Vyk/Foundation/Errors/StatusTemplate.h>
#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Model/DateTime.h>
#include <Vyk/Metadata/Xmp/XmpError.h>
#include <Vyk/Metadata/Xmp/XmpNamespaces.h>
#include <Vyk/Metadata/Xmp/XmpTag.h>

#include <cstddef>
#include <cstdint>
#include <iosfwd>
#include <memory>
#include <optional>
#include <string>

class VYKExif;

namespace XMP
{
struct FullSchema;
}

namespace Vyk
{

class Exif;
class Progress;

/// One XMP packet. Any thread may use any packet: one lock for all of them guards every operation.
///
/// A property is named by its namespace and its path there: "Rating", "subject[1]", "Flash/exif:Fired".
/// Reads of absent properties answer false; errors are logged.
class VYK_API XmpMeta
{
public:
    class Visitor;

    enum class LoadStatusCode : std::int32_t
    {
        NoData = -1,
        Success = 0,
        IOError = 1,
        ExifLoadingError = 2,
        ParsingError = 3,
        UnknownError = 4,
    };
    using LoadStatus = StatusTemplate<LoadStatusCode>;

    enum class NeedXmpPadding : std::int32_t
    {
        No = 0,
        Yes = 1,
    };

    enum class AggregateType : std::int32_t
    {
        Unordered = 0,
        Ordered = 1,
        Alternative = 2,
    };

    struct PackedXmpMetaForJPEG
    {
        std::string standardPacket;
        std::string extendedPacket;  ///< empty when the standard packet holds everything
        std::string extendedDigest;
    };

    XmpMeta();
    ~XmpMeta();
    XmpMeta(const XmpMeta&) = delete;
    XmpMeta& operator=(const XmpMeta&) = delete;

    std::shared_ptr<XmpMeta> Clone() const;

    /// Never null: a packet that cannot be read gives an empty one.
    static std::unique_ptr<const XmpMeta> CreateFromExifOrEmpty(const VYKExif& exif);

    // Each load replaces the content. The progress may be null.
    LoadStatus LoadFromBuffer(const char* buffer, unsigned int size, Progress* progress);
    LoadStatus LoadFromExif(const Exif& exif, Progress* progress);
    LoadStatus LoadFromExif(const VYKExif* exif, Progress* progress);
    /// Includes the image's sidecar.
    LoadStatus LoadFromImageFile(const std::string& path, Progress* progress);
    LoadStatus LoadFromXMPFile(const std::string& path, Progress* progress);

    bool SaveToExif(Exif& exif) const;
    bool SaveToExif(VYKExif* exif) const;
    bool SaveToExifWithOptionalPadding(NeedXmpPadding padding, VYKExif& exif) const;
    std::string SaveToString() const;
    bool SaveToXMPFile(const std::string& path) const;
    /// Writes the sidecar of a raw image; false for formats that hold their XMP themselves.
    bool SaveToImageFile(const std::string& path) const;

    /// Splits the packet where it is too long for one JPEG segment.
    std::optional<PackedXmpMetaForJPEG> PackageForJPEG() const;
    /// Takes back what the split put into the extended packet.
    bool MergeFromJPEG(const XmpMeta& extended);

    /// Reads the property as the kind of value that it is given.
    bool GetProperty(const URI& ns, const std::string& path, Value& value) const;
    /// Numbers and booleans convert, arrays give texts, everything else is read as text.
    bool GetProperty(const URI& ns, const std::string& path, const ValueType& type, Value& value) const;
    /// An array is written unordered and takes texts only.
    bool SetProperty(const URI& ns, const std::string& path, const Value& value);
    bool DoesPropertyExist(const URI& ns, const std::string& path) const;
    bool IsArray(const URI& ns, const std::string& path) const;
    /// True for an absent property too.
    bool DeleteProperty(const URI& ns, const std::string& path);

    std::size_t CountArrayItems(const URI& ns, const std::string& path) const;
    bool CreateEmptyArray(const URI& ns, const std::string& path, AggregateType type);
    /// The new item is an empty text; an absent array becomes an unordered one.
    bool AppendArrayItem(const URI& ns, const std::string& arrayPath);
    bool CreateEmptyStructure(const URI& ns, const std::string& path);

    bool SetQualifier(const URI& ns, const std::string& path, const URI& qualifierNs,
                      const std::string& qualifierName, const std::string& value);
    std::optional<std::string> GetQualifier(const URI& ns, const std::string& path, const URI& qualifierNs,
                                            const std::string& qualifierName) const;

    /// Reads "3/2" as a signed rational, or an unsigned one when it is too large for that.
    bool CorrectlyGetRationalProperty(const URI& ns, const std::string& path, Value& value) const;
    /// Reads "3/2" as a real number. The value is invalid or a real on entry.
    bool GetRationalProperty(const URI& ns, const std::string& path, Value& value) const;

    /// Throws XMP_Error for a property that is absent or no date.
    Metadata::DateTime GetDatetime_throws(const URI& ns, const std::string& path) const;
    bool SetDatetime(const URI& ns, const std::string& path, const Metadata::DateTime& dateTime);

    /// True when the packet holds any property of the namespace.
    bool UsesNameSpace(const URI& ns) const;
    /// Shows every property, a parent before its members. The visitor may change the packet.
    void Visit(Visitor& visitor);

    /// Null on failure.
    std::unique_ptr<XMP::FullSchema> GetXMPSchema() const;
    /// Writes what differs from the packet; members that are not set remove their property.
    bool SetXMPSchema(const XMP::FullSchema& schema);

private:
    class XmpMetaPrivate;

    LoadStatus LoadFromBuffer_unlocked(const char* buffer, unsigned int size, Progress* progress);
    LoadStatus LoadFromExif_unlocked(const VYKExif* exif, Progress* progress);
    bool SaveToXMPFile_unlocked(const std::string& path) const;
    bool GetArrayProperty_unlocked(const URI& ns, const std::string& path, ValueArray& value) const;
    bool SetArrayProperty_unlocked(const URI& ns, const std::string& path, const ValueArray& value);

    std::unique_ptr<XmpMetaPrivate> private_;
};

class VYK_API XmpMeta::Visitor
{
public:
    virtual ~Visitor() = default;
    /// Kind 0 is an array, 1 a structure; their members follow.
    virtual void VisitCompositeProperty(const URI& ns, const std::string& path, int kind) = 0;
    virtual void VisitSimpleProperty(const URI& ns, const std::string& path, const Value& value) = 0;
};

VYK_API std::ostream& operator<<(std::ostream& stream, XmpMeta::LoadStatusCode code);

/// Writes the packet as text.
VYK_API std::ostream& operator<<(std::ostream& stream, const XmpMeta& packet);

}  // namespace Vyk
