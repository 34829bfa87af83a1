/*
 * Identifies the lens of a Samsung image and returns its row of a constant table. Two compact
 * cameras have fixed rows; for other bodies the number comes from the lens type tag or, for files
 * that are not SRW, from a place in the maker note that depends on body and firmware. A number
 * found that way is then compared with the lens data in standard EXIF, since a wrong position
 * would yield a wrong lens. If there is no number or it contradicts that data, the result is null.
 */
#include "Metadata/MakerNotes/SamsungLenses.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/MakerNotes/MakerNote.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <string_view>

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

// Each row has the shortest and longest focal length, then the f-numbers at both, all in tenths:
// {180, 550, 35, 56} is 18-55mm F3.5-5.6.
constexpr LensTableRow kLenses[] = {
    {1, {300, 300, 20, 20}, "Samsung NX 30mm F2 Pancake"},
    {2, {180, 550, 35, 56}, "Samsung NX 18-55mm F3.5-5.6 OIS"},
    {3, {500, 2000, 40, 56}, "Samsung NX 50-200mm F4-5.6 ED OIS"},
    {4, {200, 500, 35, 56}, "Samsung NX 20-50mm F3.5-5.6 ED"},
    {5, {200, 200, 28, 28}, "Samsung NX 20mm F2.8 Pancake"},
    {6, {180, 2000, 35, 63}, "Samsung NX 18-200mm F3.5-6.3 ED OIS"},
    {7, {600, 600, 28, 28}, "Samsung NX 60mm F2.8 Macro ED OIS SSA"},
    {8, {160, 160, 24, 24}, "Samsung NX 16mm F2.4 Pancake"},
    {9, {850, 850, 14, 14}, "Samsung NX 85mm F1.4 ED SSA"},
    {10, {450, 450, 18, 18}, "Samsung NX 45mm F1.8"},
    {11, {450, 450, 18, 18}, "Samsung NX 45mm F1.8 2D/3D"},
    {12, {120, 240, 40, 56}, "Samsung NX 12-24mm F4-5.6 ED"},
    {13, {160, 500, 20, 28}, "Samsung NX 16-50mm F2.0-2.8 S ED OIS"},
    {14, {100, 100, 35, 35}, "Samsung NX 10mm F3.5 Fisheye"},
    {15, {160, 500, 35, 56}, "Samsung NX 16-50mm F3.5-5.6 Power Zoom ED OIS"},
    {20, {500, 1500, 28, 28}, "Samsung NX 50-150mm F2.8 S ED OIS"},
    {21, {3000, 3000, 28, 28}, "Samsung NX 300mm F2.8 ED OIS"},
    {65534, {52, 156, 18, 24}, ""},
    {65535, {52, 173, 14, 27}, ""},
};

// Two compact cameras have a lens of their own.
constexpr std::uint32_t kLensOfEX1 = 65534;
// These numbers are picked by body in FindSamsungLens and are not read from the image.
constexpr std::uint32_t kLensOfEX2 = 65535;

/// Where firmware of that version and later ones keeps the number of the lens.
struct Location
{
    BodyType body;
    // Compared as text, which works for versions with two digits on each side of the point. An
    // empty one is not greater than any version, so its row fits them all.
    std::string_view firmware;
    int tag;
    // Byte offset, within the value of the tag, of a little-endian 16-bit number.
    std::uint32_t position;
};

/// The latest version of each body comes first.
constexpr Location kLocations[] = {
    {SamsungNX10, "01.32", 128, 10279},   {SamsungNX10, "01.15", 128, 10451},
    {SamsungNX100, "", 128, 10283},       {SamsungNX200, "01.13", 128, 25707},
    {SamsungNX200, "01.12", 128, 25703},  {SamsungNX200, "01.01", 128, 25245},
    {SamsungNX20, "", 128, 25683},        {SamsungNX11, "", 128, 10291},
    {SamsungNX300, "", 96, 4616},         {SamsungNX210, "", 128, 25683},
    {SamsungNX1000, "", 128, 25683},      {SamsungNX1100, "01.15", 128, 25687},
    {SamsungNX1100, "01.13", 128, 25683}, {SamsungNX2000, "", 96, 4628},
    {SamsungGalaxyNX, "", 96, 4628},      {SamsungNX30, "", 96, 5016},
    {SamsungNX1, "", 96, 5150},           {SamsungNX500, "", 96, 5150},
};

// Returns 0, the number for "no lens", so that a caller can log and leave in one statement.
template <class... Arguments>
std::uint16_t Warn(const char* format, const Arguments&... arguments)
{
    Vyk::LogInfoFmt(format, "GetLensIDFromExif", arguments...);
    return 0;
}

/// "01.15"; empty for a text that is no such version.
std::string ReadFirmware(const VYKExif& exif)
{
    const std::string text =
        Vyk::Trim(exif.GetTagValueIfPresent<std::string>(Tags::kSoftware).value_or(""), " \t\r\n");
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    const std::size_t point = text.find('.');
    // One or two digits, a point and two digits. The count makes sure that the point is the only
    // character that is not a digit.
    const bool isVersion =
        (point == 1 || point == 2) && text.size() == point + 3 &&
        std::ranges::count_if(text, isDigit) == static_cast<std::ptrdiff_t>(text.size() - 1);
    return isVersion ? text : std::string();
}

/// 0 when the image does not tell.
std::uint16_t GetLensIDFromExif(BodyType body, const VYKExif& exif)
{
    std::uint16_t id = 0;
    // If the tag exists, it settles the matter: a value that can't be read gives 0, and the maker
    // note is not searched.
    if (exif.HasTag(Tags::Samsung::kLensType))
        return exif.GetTagValueAs(Tags::Samsung::kLensType, &id) ? id : 0;
    if (IsSrwImage(body, exif)) return 0;
    if (!exif.HasTag(Vyk::kMakerNoteDirectory)) return Warn("{}: no Makernote to obtain lens id from.");
    if (!exif.HasTag(Tags::kSoftware)) return Warn("{}: no Software tag to get firmware info from.");
    const std::string firmware = ReadFirmware(exif);
    if (firmware.empty())
        return Warn("{}: the software tag format is unexpected. Finding the lens ID for camera {} failed.",
                    body);
    if (std::ranges::find(kLocations, body, &Location::body) == std::end(kLocations))
        return Warn("{}: no table data for finding the lens ID for camera {}", body);

    // The first match is the latest version not above the image's own, which is why the order of
    // the rows matters. An NX10 with 01.20 skips 01.32 and takes 01.15, position 10451; with 01.10
    // it finds no row.
    const auto* location = std::ranges::find_if(
        kLocations, [&](const Location& row) { return row.body == body && row.firmware <= firmware; });
    if (location == std::end(kLocations)) return 0;
    if (!location->firmware.empty() && location->firmware != firmware)
        Vyk::LogInfoFmt(
            "{}: the last known firmware ({}) was taken as the base for finding the lens ID for camera {} "
            "with firmware {}.",
            "GetLensIDFromExif", location->firmware, body, firmware);
    const VYKPropertyID tag = Vyk::kMakerNoteDirectory + location->tag;
    const VYKPropertyItem* item = nullptr;
    // Both bytes of the number must lie within the value: position 4616 needs at least 4618 bytes.
    if (!VYKExif_GetPropertyItemReference(&exif, tag, &item) || !item->value ||
        item->size < location->position + sizeof(id))
        return Warn("{}: found no tag {} data to get the lens ID from.", tag.ToString());
    return ReadWithByteOrder<std::uint16_t>(item->value + location->position, true);
}

/// Compares the lens with what standard EXIF tells.
bool CheckIfLensIdCorrect(const LensTableRow& lens, const VYKExif& exif)
{
    const LensInfo info = lens.GetLensInfo();
    LensInfo recorded;
    if (exif.GetTagValueAs(Tags::kLensSpecification, recorded))
    {
        // Zero stands for an unknown entry, and the comparison ends at the first one. A recorded
        // 18, 55, 0, 0 thus matches any 18-55mm lens, and a leading zero matches every lens.
        const auto unknown = std::ranges::find_if(recorded, &Rational::IsZero);
        return std::equal(recorded.begin(), unknown, info.begin());
    }
    Rational focalLength;
    // Without a usable focal length nothing speaks against the lens, so it is accepted. Otherwise
    // both ends of the range are allowed: 55 mm fits an 18-55mm lens, 60 mm does not.
    return !exif.GetTagValueAs(Tags::kFocalLength, &focalLength) || focalLength.IsZero() ||
           (!(focalLength < info[0]) && !(info[1] < focalLength));
}

}  // namespace

const LensTableRow* FindSamsungLens(BodyType body, const VYKExif& exif)
{
    const bool isCompact = body == SamsungEX1 || body == SamsungEX2;
    const std::uint32_t id = body == SamsungEX1   ? kLensOfEX1
                             : body == SamsungEX2 ? kLensOfEX2
                                                  : GetLensIDFromExif(body, exif);
    const std::span<const LensTableRow> rows = FindLenses(kLenses, id);
    // A compact camera skips the check, as its lens follows from the body. The number 0 has no row
    // and so ends in null. The pointer refers to the constant table, so the caller must not free
    // it.
    return !rows.empty() && (isCompact || CheckIfLensIdCorrect(rows.front(), exif)) ? &rows.front() : nullptr;
}
