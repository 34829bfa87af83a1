#pragma once

#include <Vyk/Metadata/Exif/PropertyItem.h>
#include <Vyk/Platform/DngFwd.h>

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

template <class Key, class Item>
class _VYKTreeNode;

namespace Vyk
{
class Value;
template <class T>
struct Rational_T;

template <class T, class... Types>
concept OneOf = (std::is_same_v<T, Types> || ...);

/// What the value of a tag can be read as.
template <class T>
concept ReadableFromTag =
    OneOf<T, bool, char, signed char, unsigned char, short, unsigned short, int, unsigned int, float, double,
          std::string, Rational_T<int>, Rational_T<unsigned int>>;
}  // namespace Vyk

/// The metadata of an image: a tree of properties, addressed by their paths. Copies share the tree, which is
/// freed with the last of them; VYKExif_Copy makes a tree of its own. Without a tree, every access to the
/// properties throws Vyk::InvalidExifPropertyException.
class VYK_API VYKExif
{
public:
    using Node = _VYKTreeNode<int, VYKPropertyItemLocal>;

    enum EnumerateScope : std::int32_t
    {
        kAllTags = 0,
        kWithoutMakerNoteTags = 1,  ///< the maker note itself is visited
        kMakerNoteTags = 2,
    };
    using TagVisitor = std::function<bool(const VYKPropertyID&, const VYKExif&)>;

    static constexpr const char* kNotAvailable = "N/A";
    static constexpr const char* kInteropIndexR03 = "R03";

    VYKExif() = default;

    /// Shares the tree, not the names of the maker note's tags.
    VYKExif(const VYKExif& other);
    VYKExif& operator=(const VYKExif& other);
    virtual ~VYKExif();

    /// Whether there is a tree.
    bool IsValid() const { return properties_ != nullptr; }
    bool HasSameProperties(const VYKExif& other) const { return properties_ == other.properties_; }
    Node& GetProperties();
    const Node& GetProperties() const;
    void SetProperties(std::shared_ptr<Node> properties) { properties_ = std::move(properties); }

    /// Lets go of the tree.
    void DeleteProperties() { properties_.reset(); }

    /// Hands the tree over and keeps nothing.
    VYKExif ReleaseExifData();

    /// The table must live as long as the tree.
    void SetMakerNoteInterpretations(const TagName* table) { makerNoteInterpretations_ = table; }

    /// The table that names the item's tag: the root table, or that of the maker note.
    const TagName* GetInterpretationsForTag(const VYKPropertyItem& item) const;

    /// Whether both hold the same tags with the same values.
    bool operator==(const VYKExif& other) const;

    std::uint32_t GetPropertyItemsCount() const;
    bool HasTag(const VYKPropertyID& path) const;

    /// Also removes what lies below. An absent tag is no error.
    bool RemoveTag(const VYKPropertyID& path);

    /// Visits each tag before those below it, in ascending order, until the function answers false.
    bool EnumerateTags(EnumerateScope scope, const TagVisitor& visit) const;

    /// Several values give an array, rationals stay rationals; invalid for an absent or empty tag.
    Vyk::Value GetTagValue(const VYKPropertyID& path) const;

    /// Stores the value with the type that the tag must have.
    bool SetTagValue(const VYKPropertyID& path, const Vyk::Value& value);

    std::vector<signed char> GetRawTagValue(const VYKPropertyID& path) const;
    bool SetRawTagValue(const VYKPropertyID& path, std::uint16_t type, const std::vector<signed char>& bytes);

    // All 0 for an absent tag.
    std::uint32_t GetTagValuesCount(const VYKPropertyID& path) const;
    std::uint32_t GetTagBytesCount(const VYKPropertyID& path) const;
    std::uint16_t GetTagType(const VYKPropertyID& path) const;

    /// Reads a number, a text or a Vyk::Rational_T. False without a message for an absent tag.
    template <Vyk::ReadableFromTag T>
    bool GetTagValueAs(const VYKPropertyID& path, T* out) const;

    /// Reads a tag that has exactly as many values as the range.
    template <Vyk::ReadableFromTag T>
    bool GetTagValueAs(const VYKPropertyID& path, T* first, T* last) const;

    template <Vyk::ReadableFromTag T, std::size_t N>
    bool GetTagValueAs(const VYKPropertyID& path, std::array<T, N>& out) const
    {
        return HasValuesCount(path, N) && GetTagValueAs(path, out.data(), out.data() + N);
    }
    template <Vyk::ReadableFromTag T, std::size_t N>
    bool GetTagValueAs(const VYKPropertyID& path, std::array<T, N>* out) const
    {
        return out && GetTagValueAs(path, *out);
    }

    /// The same as an optional number or text.
    template <Vyk::ReadableFromTag T>
    std::optional<T> GetTagValueIfPresent(const VYKPropertyID& path) const;

    /// The camera profile that a DNG names as its default.
    const std::shared_ptr<dng_camera_profile>& GetCameraProfile() const { return cameraProfile_; }
    void SetCameraProfile(std::shared_ptr<dng_camera_profile> profile)
    {
        cameraProfile_ = std::move(profile);
    }

private:
    bool HasTagsOf(const VYKExif& other) const;

    /// Logs a count other than 0 and the one asked for.
    bool HasValuesCount(const VYKPropertyID& path, std::size_t count) const;

    std::shared_ptr<dng_camera_profile> cameraProfile_;
    std::shared_ptr<Node> properties_;
    const TagName* makerNoteInterpretations_ = nullptr;
};

/// Metadata that starts with an empty tree.
class VYK_API VYKExifLocal : public VYKExif
{
public:
    VYKExifLocal();
};

// The functions below answer false when a pointer is null.

/// Gives the store a new, empty tree.
VYK_API bool VYKExif_Create(VYKExif* exif);
VYK_API bool VYKExif_Destroy(VYKExif* exif);

/// Empties the tree, which other stores may share.
VYK_API bool VYKExif_Clear(VYKExif* exif);

/// Makes room for count values, which the caller writes through the item. They are not cleared.
VYK_API bool VYKExif_AddNewPropertyItem(VYKExif* exif, const VYKPropertyID& path, const std::uint16_t& type,
                                        std::uint32_t count, const VYKPropertyItem** out);

/// Stores a copy of the item at its own path.
VYK_API bool VYKExif_SetPropertyItem(VYKExif* exif, const VYKPropertyItem* item);

/// The item is valid until it is replaced or removed.
VYK_API bool VYKExif_GetPropertyItemReference(const VYKExif* exif, const VYKPropertyID& path,
                                              const VYKPropertyItem** out);

/// Copies the item; of an element of a maker-note array, that element. The output must not hold a value.
VYK_API bool VYKExif_GetPropertyItem(const VYKExif* exif, const VYKPropertyID& path, VYKPropertyItem* out);

// An absent item is no error when it is removed.
VYK_API bool VYKExif_RemovePropertyItem(VYKExif* exif, const VYKPropertyID& path, bool withChildren);
VYK_API bool VYKExif_RemovePropertyItemChildren(VYKExif* exif, const VYKPropertyID& path);

VYK_API bool VYKExif_CopyPropertyItem(VYKExif& exif, const VYKPropertyID& from, const VYKPropertyID& to);
VYK_API bool VYKExif_CopyPropertyItem(const VYKExif& source, VYKExif& destination, const VYKPropertyID& path);

/// Merges all properties of the source into the destination; unless forced, only when their counts differ.
VYK_API bool VYKExif_Copy(const VYKExif* source, VYKExif* destination, bool force);

VYK_API bool VYKExif_GetPropertyItemsCount(const VYKExif* exif, std::uint32_t* count, bool skipPrivate);

/// Bytes of all values.
VYK_API bool VYKExif_GetPropertyItemsSize(const VYKExif* exif, std::uint32_t* size);

VYK_API bool VYKExif_SetTagValue(VYKExif* exif, const VYKPropertyID& path, const Vyk::Value& value);
VYK_API bool VYKExif_SetRawTagValue(VYKExif* exif, const VYKPropertyID& path, std::uint16_t type,
                                    const std::vector<signed char>& bytes);

VYK_API bool VYKMakerNote_GetPropertyItemsCount(const VYKExif* exif, std::uint32_t* count, bool skipPrivate);

/// Writes the MD5 sum of the maker note as 32 digits and a NUL.
VYK_API bool VYKMakerNote_GetChecksum(const VYKExif& exif, char* out);

/// Adds the entries of the Photoshop and IPTC blocks that the store holds.
VYK_API void ParseIRBAndIPTCTags(VYKExif& exif);
