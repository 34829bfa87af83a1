/*
 * Splits a packet into a standard part of limited size and an extended part, and joins the two
 * again. Splitter works on a copy, serializes it after each round of changes and measures the
 * text. PackageForJPEG drives it through ever broader steps and stops as soon as the text fits.
 * MergeFromJPEG copies the extended properties back and removes the reference to them.
 */
#include "Metadata/Xmp/XmpToolkit.h"
#include "Platform/Digest.h"

#include <algorithm>
#include <string_view>
#include <utility>
#include <vector>

// An XMP packet has to fit into one JPEG segment. What does not fit goes to an extended packet, which
// travels in segments of its own; the property HasExtendedXMP names it by its digest.

inline namespace VykXmp
{

namespace
{

constexpr std::size_t kSegmentLimit = 65000;
constexpr std::size_t kMostPadding = 2047;
constexpr std::size_t kSmallestStep =
    4096;  // small properties move together: each step writes the packet anew
constexpr XMP_OptionBits kSerialization = kXMP_UseCompactFormat | kXMP_OmitAllFormatting;

constexpr const char* kNoteNs = "http://ns.adobe.com/xmp/note/";
constexpr const char* kBasicNs = "http://ns.adobe.com/xap/1.0/";
constexpr const char* kCameraRawNs = "http://ns.adobe.com/camera-raw-settings/1.0/";
constexpr const char* kPhotoshopNs = "http://ns.adobe.com/photoshop/1.0/";
constexpr const char* kHasExtendedXmp = "HasExtendedXMP";

// A top-level property together with everything below it; the splitter moves such properties
// whole.
struct Property
{
    std::string ns;
    std::string path;
    std::size_t size = 0;  // about what it takes in the packet
};

bool IsArrayItem(const SXMPIterator::Node& node) { return node.path.ends_with(']'); }

// An estimate spares serializing the packet for each property. For dc:subject with the items "cat"
// and "dog" it gives 2 * 10 + 24 = 44 for the array and 17 + 3 = 20 for each item, 84 in all.
std::size_t EstimateSize(const SXMPIterator::Node& node)
{
    const bool array = node.options & kXMP_PropValueIsArray;
    const bool structure = node.options & kXMP_PropValueIsStruct;
    if (IsArrayItem(node)) return 17 + (array ? 19 : structure ? 25 : node.value.size());
    // For a path without a slash rfind gives npos, and adding 1 wraps to 0, so the whole path
    // counts as the name.
    const std::size_t name = node.path.size() - (node.path.rfind('/') + 1);
    return array ? 2 * name + 24 : structure ? 2 * name + 30 : name + 3 + node.value.size();
}

std::vector<Property> ListProperties(const SXMPMeta& packet)
{
    std::vector<Property> properties;
    SXMPIterator iterator(packet);
    for (SXMPIterator::Node node; iterator.Next(&node);)
    {
        if (node.options & kXMP_SchemaNode) continue;
        // A path without slash or bracket starts a new entry. Nodes below it follow it in the
        // iteration and add their sizes to the last entry; qualifiers, marked by "/?", add
        // nothing.
        if (node.path.find_first_of("/[") == std::string::npos) properties.push_back({node.ns, node.path});
        if (node.path.find("/?") == std::string::npos) properties.back().size += EstimateSize(node);
    }
    return properties;
}

/// The packet while it is being split.
class Splitter
{
public:
    explicit Splitter(const SXMPMeta& packet) : standard_(packet) { Serialize(); }

    // Measures the text of the last Serialize, so each change to the packet needs a new one before
    // this is asked.
    bool Fits() const { return text_.size() <= kSegmentLimit; }

    void DropThumbnails()
    {
        // Thumbnails are dropped for good; they do not go to the extended packet.
        standard_.DeleteProperty(kBasicNs, "Thumbnails");
        Serialize();
    }

    /// Makes room for the digest, which is only known at the end.
    void AddPlaceholder()
    {
        // As long as the hexadecimal MD5 digest that replaces it in Finish, so the measured size
        // still holds then. The text is not renewed here; MoveWhere does that next.
        standard_.SetProperty(kNoteNs, kHasExtendedXmp, std::string(32, '0'));
        extends_ = true;
    }

    void MoveWhere(bool (*wanted)(const Property&))
    {
        // The list is complete before the first move, so deleting properties does not disturb the
        // iteration.
        for (const Property& property : ListProperties(standard_))
            if (wanted(property)) Move(property);
        Serialize();
    }

    void MoveLargest()
    {
        std::vector<Property> properties = ListProperties(standard_);
        // The reference to the extended packet has to stay in the standard one.
        std::erase_if(properties, [](const Property& property) { return property.ns == kNoteNs; });
        std::stable_sort(properties.begin(), properties.end(),
                         [](const Property& left, const Property& right) { return left.size > right.size; });
        std::size_t moved = 0;
        for (const Property& property : properties)
        {
            Move(property);
            moved += property.size;
            // Estimates of 3000 and 1500 add up to 4500, which passes 4096 and leads to a new
            // measurement; after 3000 alone the loop goes on.
            if (moved < kSmallestStep) continue;
            Serialize();
            if (Fits()) return;
            moved = 0;
        }
        // Covers the last moves, which together may have stayed below one step.
        Serialize();
    }

    // Call this once, and only when Fits holds: the subtraction below would wrap for a longer
    // text, and the text is moved out at the end.
    void Finish(std::string* standardPacket, std::string* extendedPacket, std::string* extendedDigest)
    {
        extendedPacket->clear();
        extendedDigest->clear();
        if (extends_)
        {
            *extendedPacket = extended_.SerializeToBuffer(kSerialization | kXMP_OmitPacketWrapper, 0);
            *extendedDigest = Vyk::ToHexadecimal(Vyk::Md5(extendedPacket->data(), extendedPacket->size()));
            // The digest covers the exact bytes of the extended packet, so that packet is written
            // first and must not change afterwards.
            standard_.SetProperty(kNoteNs, kHasExtendedXmp, *extendedDigest);
            Serialize();
        }
        const std::size_t trailer = text_.rfind("<?xpacket end");
        // Blanks go in before the closing instruction, up to the limit: a text of 60,000 bytes
        // gets 2047 of them, one of 64,000 gets 1000.
        text_.insert(trailer, std::min(kSegmentLimit - text_.size(), kMostPadding), ' ');
        *standardPacket = std::move(text_);
    }

private:
    void Serialize() { text_ = standard_.SerializeToBuffer(kSerialization, 1); }

    void Move(const Property& property)
    {
        // The copy has to come first, as the source is deleted right after it.
        SXMPUtils::CopyProperty(standard_, &extended_, property.ns.c_str(), property.path);
        standard_.DeleteProperty(property.ns.c_str(), property.path);
    }

    SXMPMeta standard_;
    SXMPMeta extended_;
    bool extends_ = false;
    std::string text_;
};

}  // namespace

void SXMPUtils::CopyProperty(const SXMPMeta& from, SXMPMeta* to, const char* ns, const std::string& path)
{
    constexpr XMP_OptionBits kForm = kXMP_PropValueIsURI | kXMP_PropValueIsStruct | kXMP_PropArrayFormMask;
    std::vector<SXMPIterator::Node> nodes;  // all of them first: it may be the same packet
    SXMPIterator iterator(from, ns, path);
    for (SXMPIterator::Node node; iterator.Next(&node);)
        nodes.push_back(node);
    for (const SXMPIterator::Node& node : nodes)
    {
        // Passes on only what kind of value a node is; the other bits reported by the iterator are
        // masked out.
        const XMP_OptionBits options = node.options & kForm;
        // The first node is the property itself and replaces what the target had under that path.
        // Its children then follow in order: the item "dc:subject[2]" is appended to "dc:subject",
        // while fields and qualifiers are set by path. If nothing was found, the target stays
        // unchanged.
        if (&node == &nodes.front())
            to->SetProperty(ns, node.path, node.value, options | kXMP_DeleteExisting);
        else if (IsArrayItem(node) && !(node.options & kXMP_PropIsQualifier))
            to->AppendArrayItem(ns, node.path.substr(0, node.path.rfind('[')), 0, node.value, options);
        else
            to->SetProperty(ns, node.path, node.value, options);
    }
}

void SXMPUtils::PackageForJPEG(const SXMPMeta& packet, std::string* standardPacket,
                               std::string* extendedPacket, std::string* extendedDigest)
{
    Splitter splitter(packet);
    if (!splitter.Fits()) splitter.DropThumbnails();
    if (!splitter.Fits())
    {
        // The placeholder comes before any move, so its size is part of each later measurement.
        splitter.AddPlaceholder();
        splitter.MoveWhere([](const Property& property) { return property.ns == kCameraRawNs; });
    }
    // The editing history goes next, before properties are chosen by size alone.
    if (!splitter.Fits())
        splitter.MoveWhere([](const Property& property) {
            return property.ns == kPhotoshopNs && property.path.ends_with(":History");
        });
    if (!splitter.Fits()) splitter.MoveLargest();
    // Raised before Finish, so on failure the three output strings are untouched.
    if (!splitter.Fits()) throw XMP_Error(kXMPErr_TooLargeForJPEG, "Can't reduce XMP enough for JPEG file");
    splitter.Finish(standardPacket, extendedPacket, extendedDigest);
}

void SXMPUtils::MergeFromJPEG(SXMPMeta* fullPacket, const SXMPMeta& extendedPacket)
{
    // A property in both packets takes the extended value, because CopyProperty replaces what it
    // finds.
    for (const Property& property : ListProperties(extendedPacket))
        CopyProperty(extendedPacket, fullPacket, property.ns.c_str(), property.path);
    // The joined packet is complete, so it no longer refers to an extended one.
    fullPacket->DeleteProperty(kNoteNs, kHasExtendedXmp);
}

}  // namespace VykXmp
