#include "Metadata/Xmp/CheckedPacket.h"

#include <Vyk/Metadata/Xmp/XmpNamespaces.h>

#include "Metadata/Exif/XmlText.h"
#include "Metadata/Xmp/LanguagePairs.h"
#include "Metadata/Xmp/OlderNames.h"
#include "Metadata/Xmp/PacketCharacters.h"
#include "Metadata/Xmp/XmpToolkit.h"

#include <algorithm>
#include <cstddef>
#include <limits>
#include <map>
#include <memory>
#include <new>
#include <optional>
#include <unordered_set>
#include <vector>

#include <expat.h>

inline namespace VykXmp
{

namespace
{

constexpr std::size_t kMostDepth = 200;
constexpr std::size_t kMostNamespaces = 1000;
constexpr std::size_t kMostNodes = 500'000;

/// The name of each property is compared with those before it. These are enough for 5000 under one parent.
constexpr std::size_t kMostComparisons = 5000 * 5000 / 2;

/// Each node gets a copy of its namespace, and is visited with its whole path.
constexpr std::size_t kMostNameBytes = 128 * 1024 * 1024;

constexpr std::string_view kMetaNamespace = "adobe:ns:meta/";

std::string_view GetLocalName(std::string_view name) { return name.substr(name.find(':') + 1); }

/// What a name stands for, whichever prefix it has.
struct Name
{
    std::string_view ns;
    std::string_view local;
};

struct Range
{
    std::size_t begin = 0;
    std::size_t end = 0;
};

/// Reads an XML text as far as it stays within the limits, and writes it in UTF-8 as the toolkit needs it.
/// The parser does not resolve prefixes: it would copy their namespaces before they can be counted.
class Survey
{
public:
    Survey(std::string_view text, CheckedPacket::Origin origin)
        : parser_(XML_ParserCreate(nullptr), XML_ParserFree),
          isLimited_(origin == CheckedPacket::Origin::Outside)
    {
        if (!parser_) throw std::bad_alloc();
        XML_SetUserData(parser_.get(), this);
        XML_SetElementHandler(
            parser_.get(),
            [](void* self, const char* name, const char** attributes) {
                static_cast<Survey*>(self)->Open(name, attributes);
            },
            [](void* self, const char*) { static_cast<Survey*>(self)->Close(); });
        XML_SetDefaultHandler(parser_.get(), [](void* self, const char* markup, int size) {
            static_cast<Survey*>(self)->text_.append(markup, static_cast<std::size_t>(size));
        });
        // It may name another encoding.
        XML_SetXmlDeclHandler(parser_.get(), [](void*, const char*, const char*, int) {});
        XML_SetStartDoctypeDeclHandler(parser_.get(),
                                       [](void* self, const char*, const char*, const char*, int) {
                                           static_cast<Survey*>(self)->Stop(kXMPErr_BadXML);
                                       });
        const bool isRead =
            text.size() <= std::numeric_limits<int>::max() &&
            XML_Parse(parser_.get(), text.data(), static_cast<int>(text.size()), XML_TRUE) == XML_STATUS_OK;
        if (!isRead && error_ == 0) error_ = kXMPErr_BadXML;
    }
    Survey(const Survey&) = delete;

    int GetError() const { return error_; }
    std::string TakeText() { return std::move(text_); }

    /// The first rdf:RDF element, unless one stands in x:xmpmeta.
    std::optional<Range> GetBareRdf() const { return hasWrappedRdf_ ? std::nullopt : firstRdf_; }

private:
    struct Element
    {
        std::string name;
        std::size_t begin = 0;
        std::size_t pathSize = 0;
        std::size_t propertyCount = 0;
        std::size_t itemCount = 0;
        std::string lastChild;
        bool hasOlderName = false;
        std::vector<std::string> prefixes;  ///< those that it declares
    };

    void Open(std::string_view name, const char** attributes)
    {
        std::vector<std::string> prefixes;
        for (const char** each = attributes; *each; each += 2)
            if (IsDeclaration(each[0]))
            {
                AddNamespace(each[0], each[1]);
                prefixes.emplace_back(GetLocalName(each[0]));
            }
        // A name that comes again is that of the items of an array, or a mistake that ends the parsing.
        const bool isItem = name == open_.back().lastChild && !DeclaresNamespace(attributes);
        Count(name, isItem);
        open_.back().lastChild = name;
        open_.back().itemCount += GetLocalName(name) == "li";
        const std::size_t pathSize = open_.back().pathSize + name.size();
        const bool hasOlderName = IsOlderName(Resolve(name));
        open_.push_back(
            {std::string(name), text_.size(), pathSize, 0, 0, {}, hasOlderName, std::move(prefixes)});
        XML_DefaultCurrent(parser_.get());
        if (open_.back().hasOlderName) text_.insert(open_.back().begin + 1 + name.size(), kOwnName);
        for (const char** each = attributes; *each; each += 2)
            if (!IsDeclaration(each[0])) Count(each[0], false);
        if (IsDescription()) MendDescription(attributes);
        if (!isLimited_) return;
        if (open_.size() > kMostDepth + 1 || namespaces_.size() > kMostNamespaces ||
            nodeCount_ > kMostNodes || comparisons_ > kMostComparisons || nameBytes_ > kMostNameBytes)
            Stop(kXMPErr_BadXMP);
    }

    void Close()
    {
        const Element element = std::move(open_.back());
        open_.pop_back();
        const std::string_view localName = GetLocalName(element.name);
        if (localName == "Alt" && element.itemCount == 2)
            text_.append("<")
                .append(element.name, 0, element.name.size() - localName.size())
                .append("li xml:lang='")
                .append(kThirdLanguage)
                .append("'/>");
        const std::size_t endTag = text_.size();
        XML_DefaultCurrent(parser_.get());
        if (element.hasOlderName && text_.size() > endTag)
            text_.insert(endTag + 2 + element.name.size(), kOwnName);
        if (IsDescription()) DropRepetition(element);
        for (const std::string& prefix : element.prefixes)
            scopes_[prefix].pop_back();
        if (localName != "RDF") return;
        properties_.clear();
        const std::string_view parent = GetLocalName(open_.back().name);
        if ((parent == "xmpmeta" || parent == "xapmeta") && namespaces_.contains(std::string(kMetaNamespace)))
            hasWrappedRdf_ = true;
        if (!firstRdf_) firstRdf_ = Range{element.begin, text_.size()};
    }

    /// Some programs write the same property for the thumbnail again, which the toolkit takes for damage.
    void DropRepetition(const Element& property)
    {
        const auto [ns, local] = Resolve(property.name);
        const std::string_view text = std::string_view(text_).substr(property.begin);
        const auto [first, isFirst] =
            properties_.try_emplace({ns, std::string(local)}, Range{property.begin, text_.size()});
        if (isFirst) return;
        const auto [begin, end] = first->second;
        if (std::string_view(text_).substr(begin, end - begin) == text)
            text_.resize(property.begin);
        else
            Stop(kXMPErr_BadXMP);
    }

    Name Resolve(std::string_view element) const
    {
        const std::size_t colon = element.find(':');
        const auto scope = scopes_.find(colon == element.npos ? kDefault : element.substr(0, colon));
        const bool isDeclared = scope != scopes_.end() && !scope->second.empty();
        return {isDeclared ? scope->second.back() : std::string_view(), GetLocalName(element)};
    }

    /// Without a prefix it has no namespace.
    Name ResolveAttribute(std::string_view attribute) const
    {
        return attribute.find(':') == attribute.npos ? Name{{}, attribute} : Resolve(attribute);
    }

    /// Whether the innermost element holds the properties at the top level.
    bool IsDescription() const { return open_.size() > 1 && GetLocalName(open_.rbegin()[1].name) == "RDF"; }

    /// Whether a child or an attribute of the innermost element is a property with an older name.
    bool IsOlderName(const Name& name) const
    {
        return IsDescription() && Vyk::GetNewerNamespace(name.ns, name.local);
    }

    /// Whether an attribute of the innermost element is its rdf:about.
    bool IsPacketName(std::string_view attribute) const
    {
        const auto [ns, local] = ResolveAttribute(attribute);
        return local == "about" && (ns.empty() || ns == Resolve(open_.back().name).ns);
    }

    /// Writes the attributes of the last tag as the toolkit needs them.
    void MendDescription(const char** attributes)
    {
        std::size_t at = open_.back().begin + 1 + open_.back().name.size();
        for (; *attributes; attributes += 2)
        {
            const std::string_view name = attributes[0];
            const std::string_view value = attributes[1];
            at = text_.find(name, at) + name.size();
            if (IsOlderName(ResolveAttribute(name))) text_.insert(at, kOwnName);
            at = text_.find_first_of("\"'", at) + 1;
            std::size_t end = text_.find(text_[at - 1], at);
            if (IsPacketName(name) && value.find_first_of("&<\"") != value.npos)
            {
                // The toolkit writes the name of the packet without escapes.
                const std::string escaped =
                    Vyk::EscapeXmlAttribute(Vyk::EscapeXmlAttribute(std::string(value)));
                text_.replace(at, end - at, escaped);
                end = at + escaped.size();
            }
            at = end + 1;
        }
    }

    /// A child or an attribute of the innermost element.
    void Count(std::string_view name, bool isItem)
    {
        constexpr std::size_t kBytesInOneComparison = 256;
        ++nodeCount_;
        nameBytes_ += open_.back().pathSize + name.size() + longestNamespace_;
        if (isItem) return;
        // The properties of all descriptions come together.
        if (IsDescription() && name == "rdf:about") return;
        std::size_t& count = IsDescription() ? topLevelCount_ : open_.back().propertyCount;
        comparisons_ += count++ * (1 + (name.size() + longestNamespace_) / kBytesInOneComparison);
    }

    static bool IsDeclaration(std::string_view name)
    {
        return name == kDefault || name.starts_with("xmlns:");
    }

    static bool DeclaresNamespace(const char** attributes)
    {
        while (*attributes && !IsDeclaration(*attributes))
            attributes += 2;
        return *attributes != nullptr;
    }

    void AddNamespace(std::string_view declaration, std::string_view uri)
    {
        ++nodeCount_;
        longestNamespace_ = std::max(longestNamespace_, uri.size());
        scopes_[std::string(GetLocalName(declaration))].push_back(*namespaces_.emplace(uri).first);
    }

    void Stop(int error)
    {
        error_ = error;
        XML_StopParser(parser_.get(), XML_FALSE);
    }

    /// Declares the namespace of names without a prefix, and stands for that prefix.
    static constexpr std::string_view kDefault = "xmlns";

    std::unique_ptr<XML_ParserStruct, void (*)(XML_Parser)> parser_;
    bool isLimited_;
    int error_ = 0;
    std::string text_;
    std::vector<Element> open_{1};  ///< the first is the document
    std::unordered_set<std::string> namespaces_;
    /// The namespaces that each prefix stands for, the innermost one last.
    std::map<std::string, std::vector<std::string_view>, std::less<>> scopes_{
        {"xml", {Vyk::XmpNamespace::kXml.Text()}}};
    std::map<std::pair<std::string_view, std::string>, Range> properties_;  ///< at the top level
    std::size_t longestNamespace_ = 0;
    std::size_t nodeCount_ = 0;
    std::size_t topLevelCount_ = 0;
    std::size_t comparisons_ = 0;
    std::size_t nameBytes_ = 0;
    std::optional<Range> firstRdf_;
    bool hasWrappedRdf_ = false;
};

}  // namespace

CheckedPacket::CheckedPacket(std::string_view packet, Origin origin)
{
    Survey survey(MendCharacters(packet), origin);
    text_ = survey.TakeText();
    error_ = survey.GetError();
    const std::optional<Range> rdf = survey.GetBareRdf();
    if (error_ != 0 || !rdf) return;
    // XMP may do without this element, but exempi takes such a packet for an empty one.
    const std::string start = "<vykmeta:xmpmeta xmlns:vykmeta='" + std::string(kMetaNamespace) + "'>";
    text_.insert(rdf->end, "</vykmeta:xmpmeta>");
    text_.insert(rdf->begin, start);
}

}  // namespace VykXmp
