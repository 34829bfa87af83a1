/*
 * Reads Fujifilm's raw files, whose header points to three parts: a JPEG image, a list of records
 * and the sensor data. The header must be read first, because the other loader methods seek by the
 * offsets kept in header_. ParseTiffAndDeduceBody gets the ordinary metadata and the body from the
 * JPEG image; ParseSpecificFormatBinaryTags adds the records and, where there is one, the
 * directory before the samples. The tag generator then describes the mosaic from the stored tags.
 */
#include "Metadata/Loaders/RafExifLoader.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Query/PrivateTags.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/JpegExifLoader.h"
#include "Metadata/MakerNotes/MakerNoteTags.h"
#include "Metadata/Streams/Archives.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace
{

constexpr std::string_view kSignature = "FUJIFILMCCD-RAW ";
constexpr std::string_view kVersions = "02";  // all that begin so

void ReadRecords(VYKStream& stream, const RAF::Header& header, VYKExif& exif)
{
    constexpr std::uint32_t kRecordHeaderSize = 4;
    constexpr std::uint32_t kMaximumRecords = 4096;
    ReadVYKStreamArchive archive(stream, false, header.recordsOffset);
    std::uint32_t count = 0;
    archive(count);
    count = std::min(count, kMaximumRecords);
    // Count and length both bound the loop, and each size is checked before it is subtracted, as
    // left is unsigned. With 20 bytes, a record of size 8 leaves 20 - 4 - 8 = 8; if the next
    // claims 6, only 4 remain after its head, and reading stops.
    for (std::uint32_t left = header.recordsLength; count > 0 && left >= kRecordHeaderSize; --count)
    {
        std::uint16_t tag = 0;
        std::uint16_t size = 0;
        archive(tag, size);
        left -= kRecordHeaderSize;
        if (size > left) return;
        left -= size;
        const std::vector<signed char> bytes = archive.ReadBytes(size);
        // The bytes are stored as they stand in the file, so whoever reads such a tag must convert
        // them from big-endian. An empty record leaves no tag.
        if (!bytes.empty()) exif.SetRawTagValue(Tags::kFujiRecords + tag, kPropertyTypeUndefined, bytes);
    }
}

/// Newer cameras put a TIFF structure before the samples.
void ReadMosaicDirectory(VYKStream& stream, const RAF::Header& header, VYKExif& exif)
{
    std::uint16_t mark = 0;
    // The marks II and MM read the same in both byte orders, so the order given here does not
    // matter.
    ReadVYKStreamArchive(stream, true, header.dataOffset)(mark);
    if (!IsByteOrderMark(mark) || !stream.Seek(header.dataOffset, VYKStream::kFromStart)) return;
    // A scratch store: only the pointer to the mosaic's directory is used, and the other tags stay
    // out of exif.
    VYKExifLocal main;
    TiffParser(stream, main).ParseFirstDirectory(Vyk::kMainDirectory);
    // Cameras give the pointer the type of a directory, which is no number.
    const auto offset = ReadNumberInTag<std::uint32_t>(main, {0, Tags::kFujiMosaicDirectory.GetTag()}, 0);
    // The first parser has moved the stream, so it goes back to the start of the TIFF structure
    // for the second.
    if (offset && stream.Seek(header.dataOffset, VYKStream::kFromStart))
        TiffParser(stream, exif)
            .ParseSpecialTagAsDirectory(Tags::kFujiMosaicDirectory, mark == kTiffLittleEndian, *offset);
}

}  // namespace

std::optional<RAF::Header> RAF::ReadHeader(VYKStream& stream)
{
    constexpr const char* kFunction = "RAF::ReadHeader";
    constexpr std::uint64_t kOffsetsPosition = 84;
    try
    {
        ReadVYKStreamArchive archive(stream, false, 0);
        std::array<char, 16> descriptor{};
        std::array<char, 4> version{};
        archive.ReadBytes(descriptor.data(), descriptor.size());
        archive.ReadBytes(version.data(), version.size());
        if (std::string_view(descriptor.data(), descriptor.size()) != kSignature)
            return Vyk::FailFmt<std::nullopt>("{}::{} : Descriptor differs from Fuji's one - got '{}'.",
                                              kFunction, 49,
                                              std::string(descriptor.data(), descriptor.size()));
        if (!std::string_view(version.data(), version.size()).starts_with(kVersions))
            return Vyk::FailFmt<std::nullopt>("{}::{} : The file version is not supported.", kFunction,
                                              __LINE__);
        // Six big-endian numbers of 32 bits stand at byte 84: offset and length for each of the
        // three parts.
        ReadVYKStreamArchive offsets(stream, false, kOffsetsPosition);
        Header header;
        offsets(header.jpegOffset, header.jpegLength, header.recordsOffset, header.recordsLength,
                header.dataOffset, header.dataLength);
        return header;
    }
    catch (const std::ios_base::failure& error)
    {
        return Vyk::FailFmt<std::nullopt>("{}: {}", kFunction, error.what());
    }
}

RawType VYKExifPrivateTagGenerator_RAF::GetFormatRawType() const
{
    return HasFujiXTransLayoutTag(exif_) ? kRawFujiXTrans : kRawFujiBayer;
}

std::optional<Vyk::Size> VYKExifPrivateTagGenerator_RAF::GetImageSize() const
{
    if (const auto size = ReadSize(Tags::kFujiMosaicDirectory + 61441, Tags::kFujiMosaicDirectory + 61442))
        return size;
    // The fallback holds height before width, both big-endian: the bytes 10 20 18 30 mean 6192
    // columns and 4128 rows.
    const std::vector<signed char> size = exif_.GetRawTagValue(Tags::kFujiFullSize);
    if (size.size() < 2 * sizeof(std::uint16_t)) return std::nullopt;
    return Vyk::Size(ReadWithByteOrder<std::uint16_t>(&size[2], false),
                     ReadWithByteOrder<std::uint16_t>(&size[0], false));
}

std::optional<std::uint32_t> VYKExifPrivateTagGenerator_RAF::GetBayerGrid() const
{
    return kBayerGridRGGB;  // also where the picture inside begins with an odd row, as that of the GFX 100
}

std::optional<unsigned int> VYKExifPrivateTagGenerator_RAF::GetPrecision() const
{
    return exif_.GetTagValueIfPresent<unsigned int>(Tags::kFujiMosaicDirectory + 61443);
}

bool VYKExifLoader_RAF::ReadSpecificFormatHeader(VYKStream& stream)
{
    const auto header = RAF::ReadHeader(stream);
    // A failed read resets the header, so no offsets of an earlier file remain.
    header_ = header.value_or(RAF::Header());
    return header.has_value();
}

bool VYKExifLoader_RAF::ParseTiffAndDeduceBody(VYKStream& stream, VYKExif& exif, BodyType& body,
                                               const std::vector<VYKPropertyID>* filters)
{
    VYKExifLoader_LibJpeg jpeg;
    bool hasMakerNote = false;
    // The JPEG loader starts where the stream is set. Each step runs only if the one before
    // succeeded, and FindBody comes last because it works on the loaded tags.
    return stream.Seek(header_.jpegOffset, VYKStream::kFromStart) &&
           jpeg.LoadBasicExif(exif, stream, LoadMakernote::No, body, filters, nullptr, hasMakerNote) &&
           FindBody(exif, body);
}

bool VYKExifLoader_RAF::ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                                      const std::vector<VYKPropertyID>*, BodyType)
{
    // A failure here only costs tags: it is logged, what was stored before stays, and the result
    // is still true. If the records fail, the mosaic directory is not tried.
    try
    {
        ReadRecords(stream, header_, exif);
        ReadMosaicDirectory(stream, header_, exif);
    }
    catch (const std::ios_base::failure& error)
    {
        Vyk::LogWarningFmt("{}: {}", "VYKExifLoader_RAF::ParseSpecificFormatBinaryTags", error.what());
    }
    return true;
}
