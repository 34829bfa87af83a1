/*
 * Derives facts from the ordinary Exif and DNG tags and stores them under private tags, so that
 * they can be read back later without repeating the work. The setters write raw type, opcode ids,
 * crop margins, file type, metering mode and focal length, and log a tag that cannot be set. The
 * remaining functions only read: they recognise DNG converters, tell the byte order and pack a
 * colour filter pattern into a 32-bit Bayer code. Both readers of such a pattern share
 * BayerGridFromCfaBytes for the packing.
 */
#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/DNG/DngOpcodes.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/TypedValues.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/ImageIfd.h>
#include <Vyk/Metadata/Query/PrivateTags.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/CalibratedTags.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <utility>

namespace
{

/// What programs that write DNG files call themselves.
constexpr const char* kDngConverters[] = {"Adobe", "Photoshop", "Capture One", "Vyk"};

/// The values of the file type tag.
enum class FileType : unsigned int
{
    Rgb = 1,
    Raw = 2,
    CanonSRaw = 3,
    NikonSRaw = 4,
    SonyCRaw = 5,
};

// Types without a case of their own count as Raw. So kRawSonyCRaw gives 5, while kRawSonySRaw
// gives 2.
FileType GetFileType(RawType type)
{
    switch (type)
    {
        case kRGB: return FileType::Rgb;
        case kRawCanonSRaw: return FileType::CanonSRaw;
        case kRawNikonSRaw: return FileType::NikonSRaw;
        case kRawSonyCRaw: return FileType::SonyCRaw;
        default: return FileType::Raw;
    }
}

// The caller passes its own name, so that the message points to the setter and not to this helper.
bool SetOrLog(VYKExif& exif, const VYKPropertyID& tag, const Vyk::Value& value, const char* function)
{
    if (exif.SetTagValue(tag, value)) return true;
    return Vyk::FailFmt("{}: failed to set tag {}.", function, tag.ToString());
}

}  // namespace

bool SetRawFormatType(VYKExif& exif, RawType type)
{
    // The && fixes the order: the type is stored before VYKExif_IsRaw and VYKExif_IsLinear are
    // asked, so both see metadata that already holds the new type. The first failure stops the
    // chain, and tags written before it stay.
    return SetOrLog(exif, Tags::kVykRawType, static_cast<unsigned int>(type), __func__) &&
           SetOrLog(exif, Tags::kVykIsRaw, VYKExif_IsRaw(exif), __func__) &&
           SetOrLog(exif, Tags::kVykIsLinear, VYKExif_IsLinear(exif), __func__);
}

bool SetDngOpcodeListTag(VYKExif& exif, const Vyk::DngPropertyID& dng)
{
    using Vyk::DngOpcodes::OpcodeTagId;
    if (!dng.GetRawIFD()) return Vyk::FailFmt("{}::{} : Failed to get raw ifd.", VYK_FUNCTION, __LINE__);
    std::vector<std::uint32_t> ids;
    for (const OpcodeTagId list :
         {OpcodeTagId::OpcodeList1, OpcodeTagId::OpcodeList2, OpcodeTagId::OpcodeList3})
        AppendOpcodeIds(dng, list, ids);
    // An image without opcodes is a success. The tag is not written, and a value it already had
    // stays.
    if (ids.empty()) return true;

    Vyk::ValueArray values;
    for (const std::uint32_t id : ids)
        values.Append(id);
    if (exif.SetTagValue(Tags::kVykDngOpcodes, values)) return true;
    return Vyk::FailFmt("{}::{} : Failed to set tag {}.", VYK_FUNCTION, __LINE__,
                        Tags::kVykDngOpcodes.ToString());
}

bool SetDngCropMarginsToPrivateTag(const Vyk::Rect& crop, const VYKExif& source, VYKExif& target)
{
    VYKPropertyID ifd;
    if (!GetMainImageIFD(source, ifd))
        return Vyk::FailFmt("{}::{} : Failed to get RawIFD.", VYK_FUNCTION, __LINE__);
    unsigned int width = 0;
    unsigned int height = 0;
    if (!source.GetTagValueAs(ifd + TagNumber::kImageWidth, &width) ||
        !source.GetTagValueAs(ifd + TagNumber::kImageLength, &height))
        return Vyk::FailFmt("{}: failed to read image size.", VYK_FUNCTION);
    // The size is unsigned, so the subtraction is done in 64 bits, where a crop that reaches too
    // far gives a negative number instead of a huge one. With a height of 4000, a crop at Y 20
    // that is 3960 high leaves 20 at the bottom.
    const std::int64_t bottom = std::int64_t{height} - crop.GetY() - crop.GetHeight();
    const std::int64_t right = std::int64_t{width} - crop.GetX() - crop.GetWidth();
    std::array<int, 4> margins{};
    // The margins are stored as top, left, bottom, right. An empty crop, or one that passes the
    // bottom or right edge, leaves all four at 0, and the tag is written all the same. In an image
    // 6000 wide, a crop at X 10 with width 6000 would give a right margin of -10 and takes this
    // way.
    if (!crop.IsEmpty() && bottom >= 0 && right >= 0)
        margins = {crop.GetY(), crop.GetX(), static_cast<int>(bottom), static_cast<int>(right)};
    else
        Vyk::LogDebugFmt("{}: Incorrect crop values.Probably, the image was processed already.",
                         VYK_FUNCTION);

    Vyk::ValueArray values;
    for (const int margin : margins)
        values.Append(margin);
    if (target.SetTagValue(Tags::kVykCropMargins, values)) return true;
    Vyk::LogDebugFmt("{}: failed to set tag {}.", VYK_FUNCTION, Tags::kVykCropMargins.ToString());
    return false;
}

void SetFileTypeTag(VYKExif& exif)
{
    // A file type stored earlier is replaced, unlike the metering mode and the focal length below.
    const auto type = static_cast<unsigned int>(GetFileType(GetRawFormatType(exif)));
    if (!exif.SetTagValue(Tags::kVykFileType, type))
        Vyk::LogErrorFmt("{}::{}: failed to set tag {}.", __func__, __LINE__, Tags::kVykFileType.ToString());
}

void SetMeteringModeTag(VYKExif& exif)
{
    std::uint16_t mode = 0;
    // A private value that is already there is kept. If the Exif tag is missing too, nothing is
    // written or logged.
    if (!exif.HasTag(Tags::kVykMeteringMode) && exif.GetTagValueAs(Tags::kMeteringMode, &mode))
        SetOrLog(exif, Tags::kVykMeteringMode, int{mode}, __func__);
}

bool SetPrivateFocalLengthTag(VYKExif& exif)
{
    const VYKPropertyID source = Vyk::FindCalibratedTag(exif, Tags::kFocalLength);
    // There is nothing to do if the private tag exists or the source does not. True therefore does
    // not promise that the private tag is present afterwards.
    if (exif.HasTag(Tags::kVykFocalLength) || !exif.HasTag(source)) return true;
    const Vyk::Value value = exif.GetTagValue(source);
    if (!value.IsValid()) return Vyk::FailFmt("{}: Failed to get Exif focal length tag.", VYK_FUNCTION);
    if (exif.SetTagValue(Tags::kVykFocalLength, value)) return true;
    return Vyk::FailFmt("{}: Failed to set private focal length tag.", VYK_FUNCTION);
}

bool IsImageFromDngConverter(const Vyk::DngPropertyID& dng)
{
    // The name may stand anywhere in the text, and case counts: "Made with Vyk" matches, "vyk"
    // does not.
    const auto namesConverter = [](const Vyk::Value& value) {
        const std::string_view text = value.AsCStr();
        return std::ranges::any_of(kDngConverters,
                                   [&](const char* name) { return text.find(name) != text.npos; });
    };
    return namesConverter(dng.GetTagValue(Vyk::DngTag::PreviewApplicationName)) ||
           namesConverter(dng.GetExif().GetTagValue(Tags::kSoftware));
}

bool IsExifOfMachineOrder(const VYKExif& exif)
{
    std::uint16_t order = 0;
    // The order is compared with little endian, so the answer is meant for machines of that order.
    // Without the tag an error is logged and the answer is true.
    if (exif.GetTagValueAs(Tags::kParsedByteOrder, &order)) return order == kTiffLittleEndian;
    Vyk::LogErrorFmt("{}: no native byte order tag found.", __func__);
    return true;
}

bool HasFujiXTransLayoutTag(const VYKExif& exif) { return exif.HasTag(Tags::kFujiXtransPattern); }

// Packs the colours into two bits each, the first one lowest. It runs from the back, and the first
// green met that way becomes 3, so that the two greens of a Bayer cell can be told apart. The
// colours 0, 1, 1, 2 become 0, 1, 3, 2, and the code grows over 2, 11 and 45 to 180, which is
// 0xB4.
std::uint32_t BayerGridFromCfaBytes(std::span<const signed char> colours)
{
    constexpr std::uint32_t kGreen = 1;
    constexpr std::uint32_t kSecondGreen = 3;
    bool hasGreen = false;
    std::uint32_t code = 0;
    for (std::size_t i = colours.size(); i-- > 0;)
    {
        std::uint32_t colour = static_cast<std::uint8_t>(colours[i]);
        if (colour == kGreen && !std::exchange(hasGreen, true)) colour = kSecondGreen;
        code = code * 4 + (colour & 3);
    }
    // Four colours fill one byte, which is repeated in all four bytes of the result: 0xB4 becomes
    // 0xB4B4B4B4.
    return ((code << 8 | code) << 8 | code) << 8 | code;
}

std::optional<std::uint32_t> GetBayerGridFromCfaBuffer(const VYKExif& exif, bool littleEndian)
{
    constexpr std::size_t kHeaderSize = 4;
    const std::vector<signed char> bytes = exif.GetRawTagValue(Tags::kCfaPattern);
    // The tag starts with two 16-bit dimensions, and the colours follow with one byte each. This
    // test also makes the two header reads and the subtraction below valid.
    if (bytes.size() <= kHeaderSize)
        return Vyk::FailFmt<std::nullopt>("{}::{} : No correct CFA pattern tag found.", VYK_FUNCTION,
                                          __LINE__);
    // Returning std::size_t keeps the product of two large dimensions from overflowing an int.
    const auto read = [&](std::size_t offset) -> std::size_t {
        return ReadWithByteOrder<std::uint16_t>(&bytes[offset], littleEndian);
    };
    const std::size_t count = read(0) * read(2);
    // Dimensions of 2 and 2 call for 4 colours, so at least 8 bytes in all.
    if (bytes.size() - kHeaderSize < count) return std::nullopt;
    return BayerGridFromCfaBytes(std::span(bytes).subspan(kHeaderSize, count));
}

bool GetBayerGridFromCfaPattern(const VYKExif& exif, std::uint32_t& grid)
{
    const auto fail = [](const char* message) {
        return Vyk::FailFmt("{}::{} : {}", VYK_FUNCTION, __LINE__, message);
    };
    VYKPropertyID ifd;
    if (!GetMainImageIFD(exif, ifd)) return fail("Failed to get raw ifd.");
    std::array<std::uint16_t, 2> size{};
    if (!exif.GetTagValueAs(ifd + TagNumber::kCfaRepeatPatternDim, size))
        return fail("Failed to get CFA pattern size.");
    if (size[0] * size[1] != 4)
    {
        // A 2 read in the wrong byte order appears as 512, and swapping its bytes gives 2 again.
        // The dimensions serve only this check, and the colours are single bytes, so nothing else
        // needs correcting.
        if (__builtin_bswap16(size[0]) * __builtin_bswap16(size[1]) != 4)
            return fail("Incorrect pattern dimensions.");
        Vyk::LogInfoFmt("{}: CFA pattern dimensions were corrected (incorrect byte order used)",
                        VYK_FUNCTION);
    }
    const std::vector<signed char> colours = exif.GetRawTagValue(ifd + TagNumber::kCfaPattern);
    // The grid is assigned only after this last check, so a failure leaves the caller's value as
    // it was.
    if (colours.size() != 4) return fail("Incorrect CFA pattern size.");
    grid = BayerGridFromCfaBytes(colours);
    return true;
}
