#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>

#include <string>

class VYKImageInfo;

/// How dumps write properties. "%" and a letter stand for a fact; in front of the letter may stand a fill
/// character, a blank or "0", and a width.
struct VYK_API VYKExif_DumpFormats
{
    /// A property: its last number (x), path (i), name (n), type (y, in words d), number of values (c), size
    /// of a value (s) and of all (b); its value (v), cut to a length by a number behind the letter, its
    /// meaning (p, or q without line ends), its bytes as text (a), as a dump (h) and as digits (r), its value
    /// as another integer type (tsc to tul), all as an XML element (m, with its indentation).
    std::string itemFormat = "0x%04x [%i] - %n\n%c %d\n%v\n\n";

    // The bytes as a dump (M, or U without line ends), text (A), text up to the first 0 (S), digits (R).
    std::string undefinedValueFormat = "%M";
    std::string asciiValueFormat = "'%A'";

    /// Numerator (N), denominator (D), quotient (F).
    std::string rationalFormat = "%N/%D = %F";

    /// An element of any other value: its index (I), the element (V, in hexadecimal X), the bytes of the
    /// whole value (R). "*4" in front of the letter writes what follows up to the next "*" between the
    /// elements, and a line end behind every fourth.
    std::string arrayElementFormat = "% 5I: %V\n";

    std::string imageInfoFormat = "Size %Wx%H - %C channels - %P bits per pixel\n";

    /// An image: its name (N), the properties of a kind, as in "%.Em3", or one or more of them, as in
    /// "%37386Ev" and "%2(1,3-5)Mi". The kinds are E (EXIF), I (image information), M (maker note), D
    /// (private) and P (recorded while loading).
    std::string imageDumpFormat;
};

struct tagVYKImageDataForDump
{
    const VYKExif* exif;
    const VYKImageInfo* imageInfo;
    const char* name;
};

/// Says whether a dump shows the item. Null shows all.
using VYKDumpFilter = bool (*)(const VYKPropertyItem* item, void* user);

/// Everything but what lies below the maker note.
VYK_API std::string VYKExif_Dump(const VYKExif* exif, const VYKExif_DumpFormats* formats,
                                 VYKDumpFilter filter, void* user);

/// What lies below the maker note.
VYK_API std::string VYKMakerNote_Dump(const VYKExif* exif, const VYKExif_DumpFormats* formats,
                                      VYKDumpFilter filter, void* user);

/// Width, height, number of planes and bits per sample.
VYK_API std::string VYKImageInfos_Dump(const VYKImageInfo* info, const VYKExif_DumpFormats* formats,
                                       VYKDumpFilter filter, void* user);

/// The table names an item that has no table of its own; it may be null.
VYK_API std::string VYKPropertyItem_Dump(const VYKPropertyItem* item, const VYKExif_DumpFormats* formats,
                                         const TagName* table);

/// The value as text, a blank behind each number.
VYK_API std::string VYKPropertyItem_ConvertToString(const VYKPropertyItem* item);

/// The same, but in a dump of bytes every line end shows as a dot.
VYK_API std::string VYKPropertyItem_ConvertToString2(const VYKPropertyItem* item);

/// Writes what imageDumpFormat asks for.
VYK_API std::string VYKExif_DumpInfos(const tagVYKImageDataForDump* image, const VYKExif_DumpFormats* formats,
                                      VYKDumpFilter filter, void* user);

/// Logs all properties.
VYK_API bool VYKExif_DumpPropertyItems(const VYKExif* exif);
