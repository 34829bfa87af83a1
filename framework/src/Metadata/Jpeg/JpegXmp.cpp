#include "Metadata/Jpeg/JpegXmp.h"

#include <Vyk/Metadata/Xmp/XmpExtension.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/FrameworkLog.h"

#include <algorithm>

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
        if (portion && portion->digest == digest) portions.push_back(std::move(*portion));
    }
    std::ranges::sort(portions, {}, &XmpExtensionSegment::offset);
    std::string text;
    for (const XmpExtensionSegment& portion : portions)
        if (portion.offset == text.size()) text.append(portion.data.begin(), portion.data.end());
    return !portions.empty() && text.size() == portions.front().fullLength ? text : std::string();
}

}  // namespace

std::string JoinJpegXmp(std::string_view packet, const std::vector<std::string_view>& extensionSegments)
{
    constexpr Vyk::URI kNote = "http://ns.adobe.com/xmp/note/";
    XmpMeta full;
    Vyk::Value digest;
    if (extensionSegments.empty() || !Load(full, packet) ||
        !full.GetProperty(kNote, "HasExtendedXMP", Vyk::ValueType::String, digest))
        return std::string(packet);

    XmpMeta extension;
    const std::string text = JoinPortions(extensionSegments, digest.AsCStr());
    if (!text.empty() && Load(extension, text) && full.MergeFromJPEG(extension)) return full.SaveToString();
    Vyk::LogWarningFmt("{}: The extended XMP packet is damaged.", __func__);
    return std::string(packet);
}
