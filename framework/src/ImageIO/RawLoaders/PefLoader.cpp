/*
 * Loads the mosaic of a TIFF-based raw file into 16-bit rows. OnLoadNativeChannels checks the
 * tags, reads all strips into one buffer and then takes one of two ways: compressed data is
 * decoded row by row with codes from the maker note, other data goes to UnpackSamples. Exceptions
 * on either way are logged and become a false result, and the conversion to signed samples follows
 * only after success.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Query/PrivateTags.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "ImageIO/RawLoaders/DifferenceDecoder.h"
#include "ImageIO/RawLoaders/PackedSamples.h"
#include "ImageIO/RawLoaders/RawData.h"
#include "ImageIO/RawLoaders/RawLoaders.h"
#include "ImageIO/RawLoaders/RawRows.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Tiff/PixelTags.h"

#include <algorithm>

namespace
{

using Vyk::DifferenceCode;

/// For cameras that do not tell theirs.
std::vector<DifferenceCode> MakeUsualCodes()
{
    constexpr std::array<std::uint8_t, 16> kCounts{0, 2, 3, 1, 1, 1, 1, 1, 1, 2};
    constexpr std::uint8_t kValues[]{3, 4, 2, 5, 1, 6, 0, 7, 8, 9, 10, 11, 12};
    return Vyk::MakeDifferenceCodes(kCounts, kValues);
}

/// The maker note lists the codes, as the upper ones of 12 bits, and then their lengths.
std::vector<DifferenceCode> ReadCodes(const VYKExif& exif)
{
    constexpr std::size_t kCodesPosition = 14;
    constexpr int kMostBits = 12;
    const std::vector<signed char> bytes = exif.GetRawTagValue(Tags::Pentax::kRawCodes);
    // Other sizes, also that of an absent tag, lead to the usual codes. The two accepted ones
    // belong to 13 and 15 codes: 14 + 3 * 13 = 53 and 14 + 3 * 15 = 59.
    if (bytes.size() != 53 && bytes.size() != 59) return MakeUsualCodes();
    const bool isLittleEndian = IsExifOfMachineOrder(exif);
    // A stored 1 means 13 codes and a stored 3 means 15. The remainder keeps the count below 16.
    const std::size_t count = (ReadWithByteOrder<std::uint16_t>(bytes.data(), isLittleEndian) + 12) % 16;
    const std::size_t lengthsPosition = kCodesPosition + 2 * count;
    // A count that does not fit the size gives no codes at all, not the usual ones.
    if (lengthsPosition + count > bytes.size()) return {};
    std::vector<DifferenceCode> codes;
    for (std::size_t i = 0; i < count; ++i)
    {
        // The limit keeps the shift below from becoming negative. A code of 0xA00 with length 3
        // becomes 0xA00 >> 9 = 5, and its place in the list goes with it.
        const int length = std::min(bytes[lengthsPosition + i] & 15, kMostBits);
        const auto code = ReadWithByteOrder<std::uint16_t>(&bytes[kCodesPosition + 2 * i], isLittleEndian);
        codes.push_back({std::uint32_t{code} >> (kMostBits - length), length, static_cast<int>(i)});
    }
    return codes;
}

bool DecodeCompressed(std::span<const std::uint8_t> data, const VYKExif& exif, VYKImage& image,
                      const Testable* cancel)
{
    const Vyk::JpegDifferenceTable table(ReadCodes(exif));
    // One decoder runs through all rows in order, so unlike packed samples they are not shared
    // among threads.
    Vyk::DifferenceDecoder decoder(data);
    for (int y = 0; y < image.GetHeight(); ++y)
    {
        if (cancel && cancel->Test()) return false;
        decoder.DecodeRow(table, y, Vyk::GetRawRow(image, y),
                          [](int value) { return static_cast<std::uint16_t>(std::max(value, 0)); });
    }
    decoder.CheckEnd();
    return true;
}

}  // namespace

bool VYKImageLoader_PEF::OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                              ConvertTo16s convertTo16s, const Testable* cancel)
{
    constexpr unsigned int kCompressed = 65535;
    constexpr int kMakerNoteTags[] = {Tags::Pentax::kRawCodes.GetTag()};
    const auto bits = exif.GetTagValueIfPresent<unsigned int>(Tags::kBitsPerSample);
    const auto compression = exif.GetTagValueIfPresent<unsigned int>(Tags::kCompression);
    if (!bits || !compression)
        return Vyk::FailFmt("{}: The precision or the compression is missing.", VYK_FUNCTION);
    // A damaged list must not get as far as ReadCodes, where an unexpected size would select the
    // usual codes.
    if (HasDamagedTags(exif, Vyk::kMakerNoteDirectory, kMakerNoteTags)) return false;
    const auto data = Vyk::ReadPixelData(stream, exif, Vyk::kMainDirectory, image, cancel);
    if (!data) return false;
    const auto bytes = data->GetBytes();
    const auto decode = [&] {
        return *compression == kCompressed
                   ? DecodeCompressed(bytes, exif, image, cancel)
                   : Vyk::UnpackSamples(bytes, {.bits = Vyk::GetBitsPerSample(image, bytes.size(), *bits)},
                                        image, cancel);
    };
    return Vyk::CallAndLogExceptions(VYK_FUNCTION, decode).value_or(false) &&
           (convertTo16s == ConvertTo16s::No || ConvertBufferFromAnyTo16s(image, *bits));
}
