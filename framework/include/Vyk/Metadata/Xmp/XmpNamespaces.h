#pragma once

#include <Vyk/Metadata/Xmp/XmpTag.h>

/// The XMP namespaces that the framework reads and writes, each with the prefix it is known by.
namespace Vyk::XmpNamespace
{

inline constexpr URI kTiff = "http://ns.adobe.com/tiff/1.0/";
inline constexpr URI kExif = "http://ns.adobe.com/exif/1.0/";
inline constexpr URI kExifEX = "http://cipa.jp/exif/1.0/";
inline constexpr URI kAux = "http://ns.adobe.com/exif/1.0/aux/";
inline constexpr URI kXmp = "http://ns.adobe.com/xap/1.0/";
inline constexpr URI kXmpRights = "http://ns.adobe.com/xap/1.0/rights/";
inline constexpr URI kDc = "http://purl.org/dc/elements/1.1/";
inline constexpr URI kPhotoshop = "http://ns.adobe.com/photoshop/1.0/";
inline constexpr URI kIptc4xmpCore = "http://iptc.org/std/Iptc4xmpCore/1.0/xmlns/";
inline constexpr URI kIptc4xmpExt = "http://iptc.org/std/Iptc4xmpExt/2008-02-29/";
inline constexpr URI kCrs = "http://ns.adobe.com/camera-raw-settings/1.0/";
inline constexpr URI kCrd = "http://ns.adobe.com/camera-raw-defaults/1.0/";
inline constexpr URI kLr = "http://ns.adobe.com/lightroom/1.0/";
inline constexpr URI kMicrosoftPhoto = "http://ns.microsoft.com/photo/1.0/";
/// Some programs leave out the final slash.
inline constexpr URI kMicrosoftPhotoLegacy = "http://ns.microsoft.com/photo/1.0";

/// Where the framework keeps image creators; other programs use the published namespace below.
inline constexpr URI kPlusImageCreator = "http://ns.useplus.org/ldf/xmp/1.0/ImageCreator";
inline constexpr URI kPlus = "http://ns.useplus.org/ldf/xmp/1.0/";

/// The framework's own properties. Files written with it are read back only while it stays the same.
inline constexpr URI kVyk = "http://ns.vykarta.com/vyk/1.0/";

/// The qualifiers that XML itself defines, xml:lang among them.
inline constexpr URI kXml = "http://www.w3.org/XML/1998/namespace";

}  // namespace Vyk::XmpNamespace
