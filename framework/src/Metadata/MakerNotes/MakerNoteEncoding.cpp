#include <Vyk/Metadata/Tiff/TiffDumper.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/PropertyTree.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteCodecCommon.h"
#include "Metadata/Tiff/TiffValues.h"

#include <cstring>

// How the common codec turns properties back into a maker note.

bool VYKMakerNoteCodec_Common::Reencode(char** data, unsigned int* size)
{
    if (!data || !size) return false;
    if (!CanEncode()) return true;
    Reset();
    *data = nullptr;
    *size = 0;
    if (!PreEncode()) return false;

    byteOrder_ = exif_.GetTagValueIfPresent<unsigned short>(Tags::kParsedMakerNoteByteOrder)
                     .value_or(kTiffLittleEndian);
    littleEndian_ = byteOrder_ == kTiffLittleEndian;
    adjustmentOffset_ = exif_.GetTagValueIfPresent<int>(Tags::kParsedMakerNoteDataOffset).value_or(0);

    VYKMutableStreamBuffer stream;
    if (!Dump(stream) || stream.GetSize() == 0 || stream.GetSize() > INT32_MAX) return false;
    bufferSize_ = static_cast<std::uint32_t>(stream.GetSize());
    bufferStart_ = new std::uint8_t[bufferSize_];
    std::memcpy(bufferStart_, stream.GetBuffer(), bufferSize_);
    current_ = bufferStart_ + bufferSize_;
    remaining_ = 0;
    *data = reinterpret_cast<char*>(bufferStart_);
    *size = bufferSize_;
    return true;
}

std::vector<signed char> VYKMakerNoteCodec_Common::Reencode(VYKMakerNoteCodec& codec)
{
    char* data = nullptr;
    unsigned int size = 0;
    const bool isEncoded = codec.Reencode(&data, &size);
    const std::unique_ptr<std::uint8_t[]> owner(reinterpret_cast<std::uint8_t*>(data));
    if (!isEncoded) return {};
    return {data, data + size};
}

bool VYKMakerNoteCodec_Common::Dump(VYKStream& stream)
{
    if (!DumpHeader(stream))
        return Vyk::FailFmt("{}: Failed to dump header.", "VYKMakerNoteCodec_Common::Dump");
    // Readers take the adjustment off each offset and count from the end of the header. The difference may be
    // negative; it then wraps, as the sum that the writer makes of it.
    const std::uint64_t base =
        static_cast<std::uint64_t>(std::int64_t{ComputeHeaderSize()} - adjustmentOffset_);
    std::uint64_t link = TiffDumper::kNoLink;
    TiffDumper dumper(exif_, stream, this, littleEndian_);
    if (dumper.DumpIFD(Vyk::kMakerNoteDirectory, base, link, true)) return true;
    return Vyk::FailFmt("{}: failed to dump IFD {}.", "VYKMakerNoteCodec_Common::Dump",
                        Vyk::kMakerNoteDirectory.ToString());
}

bool VYKMakerNoteCodec_Common::DumpHeader(VYKStream& stream)
{
    if (GetHeader(stream)) return true;
    return Vyk::FailFmt("{}: failed to get the Makernote header.", "VYKMakerNoteCodec_Common::DumpHeader");
}

int VYKMakerNoteCodec_Common::ComputeHeaderSize() const
{
    VYKMutableStreamBuffer stream;
    if (GetHeader(stream)) return static_cast<int>(stream.GetSize());
    return Vyk::FailFmt<0>("{}: failed to obtain the Makernote header.",
                           "VYKMakerNoteCodec_Common::ComputeHeaderSize");
}

bool VYKMakerNoteCodec_Common::PrepareForSaveBase(VYKExif& exif) const
{
    VYKExif::Node* node = exif.GetProperties().FindNode(Vyk::kMakerNoteDirectory.GetPath());
    if (node && node->GetItem()) node->GetItem()->isPrivate = false;
    return true;
}
