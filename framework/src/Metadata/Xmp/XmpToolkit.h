#pragma once

#include <Vyk/Metadata/Xmp/XmpError.h>

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

struct _Xmp;
struct _XmpIterator;

// The XMP toolkit's own interface over exempi. Knows nothing of the framework and never logs.
// A packet must not be used by two threads at once; XmpMeta has the lock for that.

inline namespace VykXmp
{

using XMP_OptionBits = std::uint32_t;

constexpr XMP_OptionBits kXMP_PropValueIsURI = 0x2;
constexpr XMP_OptionBits kXMP_PropIsQualifier = 0x20;
constexpr XMP_OptionBits kXMP_PropValueIsStruct = 0x100;
constexpr XMP_OptionBits kXMP_PropValueIsArray = 0x200;
constexpr XMP_OptionBits kXMP_PropArrayIsOrdered = 0x400;
constexpr XMP_OptionBits kXMP_PropArrayIsAlternate = 0x800;
constexpr XMP_OptionBits kXMP_PropArrayIsAltText = 0x1000;
constexpr XMP_OptionBits kXMP_PropArrayFormMask = 0x1E00;
constexpr XMP_OptionBits kXMP_DeleteExisting = 0x20000000;
constexpr XMP_OptionBits kXMP_SchemaNode = 0x80000000;

constexpr XMP_OptionBits kXMP_OmitPacketWrapper = 0x10;
constexpr XMP_OptionBits kXMP_UseCompactFormat = 0x40;
constexpr XMP_OptionBits kXMP_OmitAllFormatting = 0x800;
constexpr XMP_OptionBits kXMP_OmitXMPMetaElement = 0x1000;

constexpr int kXMP_ArrayLastItem = -1;

/// A date with month or day 0 names a year or a month; one without hasTimeZone is local to an unknown place.
struct XMP_DateTime
{
    std::int32_t year = 0;
    std::int32_t month = 0;
    std::int32_t day = 0;
    std::int32_t hour = 0;
    std::int32_t minute = 0;
    std::int32_t second = 0;
    bool hasTimeZone = false;
    std::int32_t tzSign = 0;  // 1 east of UTC, -1 west, 0 UTC
    std::int32_t tzHour = 0;
    std::int32_t tzMinute = 0;
    std::int32_t nanoSecond = 0;
};

class CheckedPacket;

/// One XMP packet. Copies share their content until one of them changes. Readers answer false for an absent
/// property; everything else that fails throws XMP_Error.
class SXMPMeta
{
public:
    /// Starts the toolkit; once, before anything else.
    static void Initialize();
    /// Another prefix is chosen when the suggested one is taken.
    static void RegisterNamespace(const char* uri, const char* suggestedPrefix);

    SXMPMeta();

    void Erase();
    /// Replaces the content; the packet is empty after a failure.
    void ParseFromBuffer(const char* buffer, std::size_t size);
    void Parse(const CheckedPacket& packet);
    /// A padding of 0 stands for the toolkit's default of 2 KB.
    std::string SerializeToBuffer(XMP_OptionBits options, std::uint32_t padding) const;

    bool GetProperty(const char* ns, const std::string& path, std::string* value,
                     XMP_OptionBits* options = nullptr) const;
    bool GetProperty_Bool(const char* ns, const std::string& path, bool* value) const;
    bool GetProperty_Int(const char* ns, const std::string& path, std::int32_t* value) const;
    bool GetProperty_Float(const char* ns, const std::string& path, double* value) const;
    bool GetProperty_Date(const char* ns, const std::string& path, XMP_DateTime* value) const;

    /// An array or a structure takes its form from the options and has an empty value.
    void SetProperty(const char* ns, const std::string& path, const std::string& value,
                     XMP_OptionBits options = 0);
    void SetProperty_Bool(const char* ns, const std::string& path, bool value);
    void SetProperty_Int(const char* ns, const std::string& path, std::int32_t value);
    void SetProperty_Float(const char* ns, const std::string& path, double value);
    void SetProperty_Date(const char* ns, const std::string& path, const XMP_DateTime& value);

    bool DoesPropertyExist(const char* ns, const std::string& path) const;
    void DeleteProperty(const char* ns, const std::string& path);

    /// Creates the array when it is absent.
    void AppendArrayItem(const char* ns, const std::string& array, XMP_OptionBits arrayOptions,
                         const std::string& value, XMP_OptionBits itemOptions = 0);
    bool GetArrayItem(const char* ns, const std::string& array, int index, std::string* value) const;
    int CountArrayItems(const char* ns, const std::string& array) const;

    void SetQualifier(const char* ns, const std::string& path, const char* qualifierNs,
                      const std::string& qualifierName, const std::string& value);
    bool GetQualifier(const char* ns, const std::string& path, const char* qualifierNs,
                      const std::string& qualifierName, std::string* value) const;

private:
    friend class SXMPIterator;

    /// The content, which no copy shares.
    _Xmp* Edit();

    /// Whether the path goes through structures where it has fields. Otherwise exempi prints, or writes a
    /// packet that it cannot parse.
    bool LeadsToField(const char* ns, const std::string& path, XMP_OptionBits formOfAbsent = 0) const;

    std::shared_ptr<_Xmp> packet_;

    /// A structure around the last path, with its namespace: what lies beside that path needs no search of
    /// its own. Each change is such a path, and leaves what is around it.
    mutable std::string structure_;
};

/// Walks a packet, one namespace of it, or one property; a parent comes before its members.
class SXMPIterator
{
public:
    explicit SXMPIterator(const SXMPMeta& packet, const char* ns = "", const std::string& property = "");

    struct Node
    {
        std::string ns;
        std::string path;
        std::string value;
        XMP_OptionBits options = 0;
    };
    bool Next(Node* node);

private:
    struct Free
    {
        void operator()(_XmpIterator* iterator) const;
    };
    std::unique_ptr<_XmpIterator, Free> iterator_;
};

class SXMPUtils
{
public:
    static bool ConvertToBool(const std::string& text);
    static std::int32_t ConvertToInt(const std::string& text);
    static double ConvertToFloat(const std::string& text);
    static XMP_DateTime ConvertToDate(const std::string& text);
    static std::string ConvertFromFloat(double value);
    static std::string ConvertFromDate(const XMP_DateTime& value);

    static std::string ComposeArrayItemPath(const char* ns, const std::string& array, int index);
    static std::string ComposeStructFieldPath(const char* ns, const std::string& structure,
                                              const char* fieldNs, const std::string& field);

    /// Replaces the property in its place.
    static void CopyProperty(const SXMPMeta& from, SXMPMeta* to, const char* ns, const std::string& path);

    /// Splits a packet that is too long for one JPEG segment: what does not fit goes to the extended packet,
    /// whose digest the standard packet names.
    static void PackageForJPEG(const SXMPMeta& packet, std::string* standardPacket,
                               std::string* extendedPacket, std::string* extendedDigest);
    /// Puts the properties of the extended packet back into the standard one.
    static void MergeFromJPEG(SXMPMeta* fullPacket, const SXMPMeta& extendedPacket);
};

}  // namespace VykXmp
