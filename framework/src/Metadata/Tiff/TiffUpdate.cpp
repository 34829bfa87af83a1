#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include "Foundation/FrameworkLog.h"
#include "Foundation/FunctionName.h"
#include "Metadata/Exif/PropertyTree.h"
#include "Metadata/Streams/Archives.h"
#include "Metadata/Tiff/TiffMetadataWriter.h"
#include "Metadata/Tiff/TiffSlots.h"

#include <algorithm>
#include <limits>

namespace
{

constexpr std::uint64_t kLargestOffset = std::numeric_limits<std::uint32_t>::max();
constexpr std::int64_t kFirstOffsetPosition = 4;

bool CheckStreamSizeLimit(VYKStream& stream, std::uint64_t sizeLimit, std::uint64_t& size)
{
    if (stream.Size(size)) return size <= std::min(sizeLimit, kLargestOffset);
    Vyk::LogErrorFmt("{}: Failed to get stream size.", VYK_FUNCTION);
    return false;
}

/// The thumbnail of these cameras ends 8 bytes behind their EXIF block.
bool HasShortExifBlock(const VYKExif& exif)
{
    static constexpr BodyType kBodies[] = {Canon20D, Canon30D, Canon350D, Canon400D};
    const Vyk::MakerNoteIdentifier camera(exif);
    const BodyType body = FindBodyTypeByMakeAndModel(camera.make, camera.model);
    return std::ranges::find(kBodies, body) != std::end(kBodies);
}

/// Copies the start of the input; what is missing becomes zeros.
bool CopyFixedData(VYKStream& input, VYKMutableStreamBuffer& output, std::uint64_t size,
                   std::uint64_t outputSize)
{
    constexpr std::uint64_t kBlockSize = 1024 * 1024;
    // Seeking first makes room for everything at once.
    if (!input.Seek(0, VYKStream::kFromStart) ||
        !output.Seek(static_cast<std::int64_t>(outputSize), VYKStream::kFromStart) ||
        !output.Seek(0, VYKStream::kFromStart))
    {
        Vyk::LogErrorFmt("{}: Failed to seek the stream.", VYK_FUNCTION);
        return false;
    }
    std::vector<std::uint8_t> block(std::min(size, kBlockSize));
    for (std::uint64_t position = 0; position < size; position += block.size())
    {
        const std::uint64_t count = std::min<std::uint64_t>(block.size(), size - position);
        if (!input.ReadExactly(block.data(), count))
        {
            Vyk::LogErrorFmt("{}: Failed to read fixed data.", VYK_FUNCTION);
            return false;
        }
        if (!output.WriteExactly(block.data(), count))
        {
            Vyk::LogErrorFmt("{}: Failed to write fixed data.", VYK_FUNCTION);
            return false;
        }
    }
    return true;
}

/// Writes all that keeps its place and answers where it ends.
std::optional<std::uint32_t> WriteFixedData(VYKStream& input, std::uint32_t inputSize,
                                            VYKMutableStreamBuffer& output, const VYKExif& exif,
                                            ByteOrder byteOrder, const IfdPlacements& placements,
                                            SkipPaddingData skipPadding)
{
    constexpr const char* kOperation = "UpdateTiffData";
    constexpr std::uint32_t kMissingBytes = 8;
    const std::optional<std::uint32_t> fixedEnd = ComputeMaxFixedOffset(placements, exif);
    if (!fixedEnd)
    {
        Vyk::LogErrorFmt("{}: Failed to compute max fixed offset.", kOperation);
        return std::nullopt;
    }
    if (inputSize == 0)
    {
        const bool isLittleEndian = byteOrder == ByteOrder::LittleEndian;
        const TiffHeader header{static_cast<std::uint16_t>(isLittleEndian ? 0x4949 : 0x4D4D), 42, 0};
        if (SerializeToStream(output, header, isLittleEndian)) return fixedEnd;
        Vyk::LogErrorFmt("{}: failed to read the Tiff header.", kOperation);
        return std::nullopt;
    }
    std::uint32_t copyLimit = *fixedEnd;
    if (skipPadding == SkipPaddingData::Yes)
        copyLimit = *ComputeMinEditableOffset(inputSize, copyLimit, placements);
    copyLimit = FindUnknownDataEnd(input, inputSize, copyLimit, placements);
    if (HasUnknownPointers(exif)) copyLimit = std::max(copyLimit, inputSize);

    const bool isShort = std::uint64_t{inputSize} + kMissingBytes == copyLimit && HasShortExifBlock(exif);
    if (inputSize < copyLimit && !isShort)
    {
        Vyk::LogErrorFmt("{}: Expected original stream size is {}, observed {}.", kOperation, copyLimit,
                         inputSize);
        return std::nullopt;
    }
    if (CopyFixedData(input, output, std::min(inputSize, copyLimit), copyLimit)) return copyLimit;
    Vyk::LogErrorFmt("{}: Failed to copy fixed data.", kOperation);
    return std::nullopt;
}

}  // namespace

bool UpdateTiffData(VYKStream& input, VYKMutableStreamBuffer& output, std::uint64_t sizeLimit,
                    const VYKExif& exif, ByteOrder byteOrder, const IfdPlacements& placements,
                    SkipPaddingData skipPadding)
{
    std::uint64_t size = 0;
    if (!CheckStreamSizeLimit(input, sizeLimit, size))
    {
        Vyk::LogErrorFmt("{}: Input file is too big.", VYK_FUNCTION);
        return false;
    }
    const std::optional<std::uint32_t> copyLimit = WriteFixedData(
        input, static_cast<std::uint32_t>(size), output, exif, byteOrder, placements, skipPadding);
    const auto imageData = copyLimit ? GetAllImageData(exif) : std::nullopt;
    if (!imageData) return false;

    const bool machineByteOrder = IsMachineByteOrder(byteOrder);
    const std::optional<std::uint32_t> firstOffset =
        TiffMetadataWriter(output, exif, machineByteOrder, placements, *imageData, *copyLimit).Write();
    if (!firstOffset)
    {
        Vyk::LogErrorFmt("{}: Failed to update IFD tree.", VYK_FUNCTION);
        return false;
    }
    if (!output.Seek(kFirstOffsetPosition, VYKStream::kFromStart) ||
        !WriteUInt32ArrayToStreamWithByteOrder(output, &*firstOffset, 1, machineByteOrder))
    {
        Vyk::LogErrorFmt("{}: Failed to write offset.", VYK_FUNCTION);
        return false;
    }
    if (CheckStreamSizeLimit(output, sizeLimit, size)) return true;
    Vyk::LogErrorFmt("{}: Output file is too big.", VYK_FUNCTION);
    return false;
}

std::vector<VYKPropertyID> GetIfdTags(const VYKExif& exif, const VYKPropertyID& directory)
{
    std::vector<VYKPropertyID> tags;
    const VYKExif::Node* node = exif.GetProperties().FindNode(directory.GetPath());
    if (!node || !node->GetChildren()) return tags;
    for (const auto& [tag, child] : *node->GetChildren())
        if (child.GetItem()) tags.push_back(directory + tag);
    return tags;
}

std::uint32_t CalculateTiffTableSize(std::uint16_t entryCount) { return 12u * entryCount + 6; }
