/*
 * Joins and splits XMP packets that are too long for one JPEG segment. When a file is read,
 * JoinJpegXmp takes the digest from the main packet, collects the extension portions with that
 * digest, and merges the packet they form into the main one. When a file is written, SplitJpegXmp
 * passes a short packet on as it is, and has a longer one packed into a standard and an extended
 * packet, the latter cut by SplitExtension. The digest links both parts in either direction.
 */
#include "Metadata/Jpeg/JpegXmp.h"

#include <Vyk/Metadata/Xmp/XmpExtension.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Jpeg/JpegSegments.h"

#include <algorithm>
#include <iterator>

namespace
{

using Vyk::XmpMeta;
using Vyk::XmpHelpers::XmpExtensionSegment;

bool Load(XmpMeta& packet, std::string_view text)
{
    return packet.LoadFromBuffer(text.data(), static_cast<unsigned int>(text.size()), nullptr).code ==
           XmpMeta::LoadStatusCode::Success;
}

/// The portions of the extended packet in their order. Empty when one is missing.
std::string JoinPortions(const std::vector<std::string_view>& segments, const std::string& digest)
{
    std::vector<XmpExtensionSegment> portions;
    for (const std::string_view segment : segments)
    {
        auto portion = XmpExtensionSegment::CreateByParsingData({segment.begin(), segment.end()});
        // A portion that cannot be parsed, or whose digest names another packet, is dropped here
        // without a message.
        if (portion && portion->digest == digest) portions.push_back(std::move(*portion));
    }
    // The portions may come in any order. With offsets 0, 0 and 100 and lengths 100, 100 and 50,
    // the repeated portion is passed over, because the text has already reached 100, and the
    // result has 150 bytes.
    std::ranges::sort(portions, {}, &XmpExtensionSegment::offset);
    std::string text;
    for (const XmpExtensionSegment& portion : portions)
        if (portion.offset == text.size()) text.append(portion.data.begin(), portion.data.end());
    // After a gap no later portion fits, so the text stays shorter than the full length and is
    // rejected. The test for an empty list must come first, as front() needs an element.
    return !portions.empty() && text.size() == portions.front().fullLength ? text : std::string();
}

std::vector<std::string> SplitExtension(const std::string& packet, const std::string& digest)
{
    const std::string_view signature = GetJpegMarkerSignature(JpegMarkerId::ExtendedXmp).signature;
    const std::size_t headerSize = XmpExtensionSegment().Serialize().size();
    // Each segment repeats the header, which takes room from the data. If a segment held 1000
    // bytes and the header took 40, a packet of 2000 bytes would be cut at 0, 960 and 1920, the
    // last portion having 80 bytes.
    const std::size_t step = GetMaxJpegContentSize(JpegMarkerId::ExtendedXmp) - headerSize;
    XmpExtensionSegment portion;
    portion.digest = digest;
    portion.fullLength = static_cast<std::uint32_t>(packet.size());
    std::vector<std::string> segments;
    for (std::size_t position = 0; position < packet.size(); position += step)
    {
        const std::string_view data = std::string_view(packet).substr(position, step);
        portion.offset = static_cast<std::uint32_t>(position);
        portion.data.assign(data.begin(), data.end());
        const std::vector<std::int8_t> content = portion.Serialize();
        segments.emplace_back(signature).append(content.begin(), content.end());
    }
    return segments;
}

}  // namespace

std::string JoinJpegXmp(std::string_view packet, const std::vector<std::string_view>& extensionSegments)
{
    constexpr Vyk::URI kNote = "http://ns.adobe.com/xmp/note/";
    XmpMeta full;
    Vyk::Value digest;
    // Without extensions, a readable packet or a digest, the packet goes back byte for byte and no
    // warning is logged.
    if (extensionSegments.empty() || !Load(full, packet) ||
        !full.GetProperty(kNote, "HasExtendedXMP", Vyk::ValueType::String, digest))
        return std::string(packet);

    XmpMeta extension;
    const std::string text = JoinPortions(extensionSegments, digest.AsCStr());
    if (!text.empty() && Load(extension, text) && full.MergeFromJPEG(extension)) return full.SaveToString();
    Vyk::LogWarningFmt("{}: The extended XMP packet is damaged.", __func__);
    return std::string(packet);
}

std::vector<std::string> SplitJpegXmp(std::string_view packet)
{
    // A packet that fits is not parsed, so even a damaged one is written unchanged.
    if (packet.size() <= GetMaxJpegContentSize(JpegMarkerId::Xmp))
        return SplitIntoJpegSegments(JpegMarkerId::Xmp, packet);
    XmpMeta full;
    if (!Load(full, packet))
    {
        Vyk::LogErrorFmt("{}: The XMP packet is too long for one segment, and too damaged to be split.",
                         __func__);
        return {};
    }
    const auto packed = full.PackageForJPEG();
    if (!packed) return {};
    std::vector<std::string> segments = SplitIntoJpegSegments(JpegMarkerId::Xmp, packed->standardPacket);
    std::ranges::move(SplitExtension(packed->extendedPacket, packed->extendedDigest),
                      std::back_inserter(segments));
    return segments;
}
