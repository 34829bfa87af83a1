/*
 * Keeps Exif items in a tree whose levels follow the numbers of a property path, and offers
 * methods and free functions to read, change, copy, compare and count them. Single writes pass
 * through StoreItem, which fills missing parents with placeholders; lookups use FindNode, and work
 * on many items uses VisitBelow. Copies of a VYKExif share one tree, whereas VYKExif_Copy merges
 * copied items into the destination. The tree has to exist first, from VYKExifLocal or
 * VYKExif_Create, because GetProperties throws without one.
 */
#include <Vyk/Foundation/Errors/Exceptions.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Exif/TagNames.h>
#include <Vyk/Metadata/Iptc/IptcRecords.h>
#include <Vyk/Metadata/Iptc/PhotoshopBlocks.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/PropertyTree.h"
#include "Platform/Digest.h"

#include <cstring>
#include <utility>

#include <fmt/format.h>

namespace
{

using Node = VYKExif::Node;

/// Stands where a directory has no item of its own.
VYKPropertyItemLocal MakePlaceholder(std::span<const int> path, const TagName* interpretations)
{
    VYKPropertyItemLocal item;
    item.interpretations = interpretations;
    item.path = VYKPropertyID(path);
    // Lets counts with skipPrivate leave the placeholder out.
    item.isPrivate = true;
    item.holdsValue = true;
    return item;
}

// The root item has an empty path and is not visited or counted, as VisitBelow starts with the
// children. A new tree therefore has 0 items.
std::shared_ptr<Node> MakeTree()
{
    auto root = std::make_shared<Node>();
    root->SetItem(MakePlaceholder({}, nullptr));
    return root;
}

// Walks down the path, creating nodes as needed, and replaces any item at its end. Storing path 0,
// 34665, 33434 in a new tree makes placeholders for 0 and for 0, 34665, then the item itself, so a
// full count gives 3. The returned reference points into the tree.
const VYKPropertyItem& StoreItem(Node& root, VYKPropertyItemLocal&& item)
{
    // The span views item.path, so item may be moved into its node only after the walk.
    const std::span<const int> path = item.path.GetPath();
    Node* node = &root;
    for (std::size_t depth = 0; depth < path.size(); ++depth)
    {
        // The first depth numbers are the path of the current node, not of the child fetched next.
        if (!node->GetItem()) node->SetItem(MakePlaceholder(path.first(depth), item.interpretations));
        node = &node->GetOrCreateChild(path[depth]);
    }
    node->SetItem(std::move(item));
    return *node->GetItem();
}

/// Calls the function for each item below a node, until it answers false.
template <class Function>
bool VisitBelow(const Node& node, const Function& function)
{
    // An item is visited before its children. False from the function ends the walk on all levels;
    // true from VisitBelow means it ran to the end.
    if (!node.GetChildren()) return true;
    for (const auto& [key, child] : *node.GetChildren())
    {
        if (child.GetItem() && !function(*child.GetItem())) return false;
        if (!VisitBelow(child, function)) return false;
    }
    return true;
}

// Leaves out the item of the node itself. Placeholders count unless skipPrivate is set.
std::uint32_t CountBelow(const Node& node, bool skipPrivate)
{
    std::uint32_t count = 0;
    VisitBelow(node, [&](const VYKPropertyItem& item) {
        if (!skipPrivate || !item.isPrivate) ++count;
        return true;
    });
    return count;
}

// Adds and overwrites but removes nothing: merging tags 1 and 2 into a tree with 2 and 3 leaves 1
// and 2 from the source and 3 as it was.
void MergeNode(const Node& source, Node& destination)
{
    if (const VYKPropertyItem* item = source.GetItem())
    {
        VYKPropertyItemLocal copy;
        VYKPropertyItem_Copy(item, &copy);
        destination.SetItem(std::move(copy));
    }
    if (!source.GetChildren()) return;
    for (const auto& [key, child] : *source.GetChildren())
        MergeNode(child, destination.GetOrCreateChild(key));
}

}  // namespace

// Copies the pointer, not the items, so a tag changed through one object is changed in the other
// too.
VYKExif::VYKExif(const VYKExif& other) : cameraProfile_(other.cameraProfile_), properties_(other.properties_)
{
}

VYKExif& VYKExif::operator=(const VYKExif& other)
{
    cameraProfile_ = other.cameraProfile_;
    properties_ = other.properties_;
    return *this;
}

VYKExif::~VYKExif() = default;

VYKExifLocal::VYKExifLocal() { SetProperties(MakeTree()); }

// Throws when the object has no tree, for instance after ReleaseExifData. The free functions below
// test for a null exif, but a missing tree still reaches the caller as this exception.
const VYKExif::Node& VYKExif::GetProperties() const
{
    if (!properties_)
        throw Vyk::InvalidExifPropertyException(
            fmt::format("{}::{} properties cannot be nullptr", VYK_FUNCTION, __LINE__));
    return *properties_;
}

// Here as_const selects the const overload above; without it the method would call itself without
// end.
VYKExif::Node& VYKExif::GetProperties() { return const_cast<Node&>(std::as_const(*this).GetProperties()); }

// The copy comes first and keeps the tree alive. Afterwards this object has no tree and needs a
// new one before its tags can be used.
VYKExif VYKExif::ReleaseExifData()
{
    VYKExif released(*this);
    cameraProfile_.reset();
    properties_.reset();
    return released;
}

// Decides by the path of the item, which therefore has to be set before the call.
const TagName* VYKExif::GetInterpretationsForTag(const VYKPropertyItem& item) const
{
    return item.path.isChildOf(Vyk::kMakerNoteDirectory) ? makerNoteInterpretations_ : IFDNames;
}

// Objects that share a tree, or both have none, are equal at once. Otherwise the test runs both
// ways, because HasTagsOf alone would call a tree with tags 1 and 2 equal to one with only tag 1.
bool VYKExif::operator==(const VYKExif& other) const
{
    if (properties_ == other.properties_) return true;
    if (!properties_ || !other.properties_) return false;
    return HasTagsOf(other) && other.HasTagsOf(*this);
}

bool VYKExif::HasTagsOf(const VYKExif& other) const
{
    return VisitBelow(other.GetProperties(), [&](const VYKPropertyItem& item) {
        const VYKPropertyItem* own = nullptr;
        VYKExif_GetPropertyItemReference(this, item.path, &own);
        // Equal sizes and non-null values are established before memcmp reads the bytes. Items
        // that fail this test can still match through GetTagValue, so a difference in type alone
        // need not make them unequal.
        const bool hasSameBytes = own && own->type == item.type && own->size == item.size && own->value &&
                                  item.value && std::memcmp(own->value, item.value, item.size) == 0;
        return hasSameBytes || GetTagValue(item.path) == other.GetTagValue(item.path);
    });
}

std::uint32_t VYKExif::GetPropertyItemsCount() const { return CountBelow(GetProperties(), false); }

// Placeholders are items too: once 0, 34665, 33434 is stored, 0, 34665 also answers true.
bool VYKExif::HasTag(const VYKPropertyID& path) const
{
    const VYKPropertyItem* item = nullptr;
    return VYKExif_GetPropertyItemReference(this, path, &item);
}

bool VYKExif::RemoveTag(const VYKPropertyID& path) { return VYKExif_RemovePropertyItem(this, path, true); }

// Answers false only when visit stopped the walk. A missing maker note directory gives true with
// no visit, and a skipped tag answers true so that the walk goes on.
bool VYKExif::EnumerateTags(EnumerateScope scope, const TagVisitor& visit) const
{
    const Node* start = &GetProperties();
    if (scope == kMakerNoteTags) start = start->FindNode(Vyk::kMakerNoteDirectory.GetPath());
    if (!start) return true;
    return VisitBelow(*start, [&](const VYKPropertyItem& item) {
        const bool skipped = scope == kWithoutMakerNoteTags && item.path.isChildOf(Vyk::kMakerNoteDirectory);
        return skipped || visit(item.path, *this);
    });
}

// Gives the object a new tree; other objects that share the old one keep it.
bool VYKExif_Create(VYKExif* exif)
{
    if (!exif) return false;
    exif->SetProperties(MakeTree());
    return true;
}

bool VYKExif_Destroy(VYKExif* exif)
{
    if (!exif) return false;
    exif->DeleteProperties();
    return true;
}

// The empty path stands for the root, whose own item goes as well. StoreItem puts a placeholder
// back there on the next write.
bool VYKExif_Clear(VYKExif* exif) { return VYKExif_RemovePropertyItem(exif, {}, true); }

// On success, out points to the item inside the tree, so it must not be used after that item is
// replaced or removed.
bool VYKExif_AddNewPropertyItem(VYKExif* exif, const VYKPropertyID& path, const std::uint16_t& type,
                                std::uint32_t count, const VYKPropertyItem** out)
{
    if (!exif || !out) return false;
    // Multiplies in 64 bits to catch overflow: 536870912 elements of 8 bytes make 4294967296, one
    // more than UINT32_MAX, which would wrap to 0 in 32 bits.
    const std::uint64_t size = std::uint64_t{count} * VYKPropertyType_GetSize(type);
    if (size > UINT32_MAX) return false;

    VYKPropertyItemLocal item;
    item.path = path;
    item.type = type;
    item.holdsValue = true;
    item.interpretations = exif->GetInterpretationsForTag(item);
    VYKPropertyItem_Create(&item, static_cast<std::uint32_t>(size));
    // Makes the new text an empty string. With a count of 0 there is no first byte to write.
    if (type == kPropertyTypeAscii && size > 0) item.value[0] = 0;
    *out = &StoreItem(exif->GetProperties(), std::move(item));
    return true;
}

bool VYKExif_SetPropertyItem(VYKExif* exif, const VYKPropertyItem* item)
{
    if (!exif || !item) return false;
    // The item may be the one it replaces, so it is copied first.
    VYKPropertyItemLocal copy;
    VYKPropertyItem_Copy(item, &copy);
    // Looked up again because the item may come from another object or, as in
    // VYKExif_CopyPropertyItem, carry a new path.
    copy.interpretations = exif->GetInterpretationsForTag(copy);
    StoreItem(exif->GetProperties(), std::move(copy));
    return true;
}

// Lends a pointer into the tree without copying. When nothing is found, out is set to null and the
// answer is false.
bool VYKExif_GetPropertyItemReference(const VYKExif* exif, const VYKPropertyID& path,
                                      const VYKPropertyItem** out)
{
    if (!exif || !out) return false;
    const Node* node = exif->GetProperties().FindNode(path.GetPath());
    *out = node ? node->GetItem() : nullptr;
    return *out != nullptr;
}

// Copies an item out of the tree, except that an element of a maker note array is cut from its
// parent. Even then the element needs an item of its own in the tree, or the call fails.
bool VYKExif_GetPropertyItem(const VYKExif* exif, const VYKPropertyID& path, VYKPropertyItem* out)
{
    const VYKPropertyItem* item = nullptr;
    if (!out || !VYKExif_GetPropertyItemReference(exif, path, &item)) return false;

    const VYKPropertyItem* array = nullptr;
    // The cast to unsigned turns a negative tag into a huge number, so the one comparison rejects
    // both ends of the range.
    const bool isElement = path.GetDepth() == 5 && path.isChildOf(Vyk::kMakerNoteDirectory) &&
                           VYKExif_GetPropertyItemReference(exif, path.GetParent(), &array) && array->value &&
                           static_cast<std::uint32_t>(path.GetTag()) < VYKPropertyItem_GetCount(array);
    if (!isElement) return VYKPropertyItem_Copy(item, out);

    const std::uint32_t size = VYKPropertyType_GetSize(array->type);
    VYKPropertyItem element = *item;
    // For tag 20 in an array of 2-byte shorts, the value starts 40 bytes in and is 2 bytes long.
    element.value = array->value + std::size_t{size} * static_cast<std::uint32_t>(path.GetTag());
    element.size = size;
    // Elements of an undefined array are handed out as bytes.
    element.type = array->type == kPropertyTypeUndefined ? std::uint16_t{kPropertyTypeByte} : array->type;
    element.isPrivate = true;
    element.holdsValue = true;
    return VYKPropertyItem_Copy(&element, out);
}

// Answers true even if the path holds nothing, so the result does not tell whether a tag was
// there. Without withChildren, the items below the path stay.
bool VYKExif_RemovePropertyItem(VYKExif* exif, const VYKPropertyID& path, bool withChildren)
{
    if (!exif) return false;
    if (Node* node = exif->GetProperties().FindNode(path.GetPath()))
    {
        if (withChildren) node->RemoveChildren();
        node->RemoveItem();
    }
    return true;
}

bool VYKExif_RemovePropertyItemChildren(VYKExif* exif, const VYKPropertyID& path)
{
    if (!exif) return false;
    if (Node* node = exif->GetProperties().FindNode(path.GetPath())) node->RemoveChildren();
    return true;
}

bool VYKExif_CopyPropertyItem(VYKExif& exif, const VYKPropertyID& from, const VYKPropertyID& to)
{
    if (from == to)
    {
        Vyk::LogDebugFmt("{}: Duplicate same property item.", VYK_FUNCTION);
        return true;
    }
    const VYKPropertyItem* item = nullptr;
    if (!VYKExif_GetPropertyItemReference(&exif, from, &item))
        return Vyk::FailFmt("{}: Failed to get property item reference {}.", VYK_FUNCTION, from.ToString());
    // Only a local copy gets the new path; the item at from stays where it is, so this duplicates
    // rather than moves.
    VYKPropertyItem moved = *item;
    moved.path = to;
    if (VYKExif_SetPropertyItem(&exif, &moved)) return true;
    return Vyk::FailFmt("{}: Failed to set property item {}.", VYK_FUNCTION, to.ToString());
}

bool VYKExif_CopyPropertyItem(const VYKExif& source, VYKExif& destination, const VYKPropertyID& path)
{
    const VYKPropertyItem* item = nullptr;
    if (!VYKExif_GetPropertyItemReference(&source, path, &item))
        return Vyk::FailFmt("{}: Failed to get property item reference {}.", VYK_FUNCTION, path.ToString());
    if (VYKExif_SetPropertyItem(&destination, item)) return true;
    return Vyk::FailFmt("{}: Failed to set property item {}.", VYK_FUNCTION, path.ToString());
}

// Without force, equal item counts are taken to mean there is nothing to copy, and the camera
// profile stays as it is too. Items that only the destination has survive in either case.
bool VYKExif_Copy(const VYKExif* source, VYKExif* destination, bool force)
{
    if (!source || !destination) return false;
    if (source == destination) return true;
    if (!source->IsValid()) return false;
    // Has to come before the counts below, which throw on an object without a tree.
    if (!destination->IsValid()) VYKExif_Create(destination);
    if (!force && source->GetPropertyItemsCount() == destination->GetPropertyItemsCount()) return true;

    destination->SetCameraProfile(source->GetCameraProfile());
    if (!source->HasSameProperties(*destination))
        MergeNode(source->GetProperties(), destination->GetProperties());
    return true;
}

bool VYKExif_GetPropertyItemsCount(const VYKExif* exif, std::uint32_t* count, bool skipPrivate)
{
    if (!exif || !count) return false;
    *count = CountBelow(exif->GetProperties(), skipPrivate);
    return true;
}

// Adds up the value bytes of private items too; unlike the counts, it has no way to leave them
// out.
bool VYKExif_GetPropertyItemsSize(const VYKExif* exif, std::uint32_t* size)
{
    if (!exif || !size) return false;
    *size = 0;
    return VisitBelow(exif->GetProperties(), [&](const VYKPropertyItem& item) {
        *size += item.size;
        return true;
    });
}

// A missing maker note directory is no error: the count is 0 and the answer true. The item of the
// directory itself is not counted.
bool VYKMakerNote_GetPropertyItemsCount(const VYKExif* exif, std::uint32_t* count, bool skipPrivate)
{
    if (!exif || !count) return false;
    const Node* node = exif->GetProperties().FindNode(Vyk::kMakerNoteDirectory.GetPath());
    *count = node ? CountBelow(*node, skipPrivate) : 0;
    return true;
}

bool VYKMakerNote_GetChecksum(const VYKExif& exif, char* out)
{
    const VYKPropertyItem* item = nullptr;
    if (!VYKExif_GetPropertyItemReference(&exif, Vyk::kMakerNoteDirectory, &item) || !item->value ||
        item->size == 0)
    {
        Vyk::LogWarningFmt("{}::{} : Failed to get MakerNote buffer.", __func__, __LINE__);
        return false;
    }
    const std::string digits = Vyk::ToHexadecimal(Vyk::Md5(item->value, item->size));
    // Copies the closing zero as well. An MD5 digest has 16 bytes, written as 32 digits, so out
    // needs room for 33 characters.
    std::memcpy(out, digits.c_str(), digits.size() + 1);
    return true;
}

// The two parsers are independent here: a failure of the first is logged and the second still
// runs.
void ParseIRBAndIPTCTags(VYKExif& exif)
{
    if (!ParseAdobeIRB(&exif))
        Vyk::LogErrorFmt("{} - failed to parse Photoshop tag - will be ignored", __func__);
    if (!ParseIPTCNAA(exif)) Vyk::LogErrorFmt("{} - failed to parse IPTC tag - will be ignored", __func__);
}
