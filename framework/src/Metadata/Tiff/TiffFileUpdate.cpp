#include "Metadata/Tiff/TiffFileUpdate.h"

#include <Vyk/Foundation/Text/TextEncoding.h>

#include "Foundation/Files/SafeFileWriter.h"
#include "Metadata/AppendToFile.h"
#include "Metadata/Tiff/TiffChanges.h"

using Vyk::Metadata::MetadataUpdateStatus;

namespace
{

bool WriteFile(VYKStream& input, const TiffChanges& changes, const std::string& path)
{
    Vyk::SafeFileWriter output(path);
    if (!input.Seek(0, VYKStream::kFromStart) || !output.WriteFrom(input, changes.copyLimit)) return false;
    for (const auto& [position, bytes] : changes.pieces.GetPieces())
        if (!output.WriteAt(position, bytes.data(), bytes.size())) return false;
    return output.Commit();
}

}  // namespace

MetadataUpdateStatus UpdateDngOrTiffMetadata(const std::string& inputPath, const std::string& outputPath,
                                             const Vyk::Metadata::MetadataChanges& changes)
{
    VYKStreamFile input(Vyk::FromUTF8(inputPath), VYKStreamFile::kRead);
    if (!input.IsReady()) return MetadataUpdateStatus::FileIOError;
    VYKExifLocal exif;
    TiffParserBase parser(input, exif);
    if (!parser.ParseTiff()) return MetadataUpdateStatus::Error;
    const std::optional<VYKExif> updated = ApplyChanges(changes, exif);
    if (!updated) return MetadataUpdateStatus::Error;
    const bool mayAppend = outputPath == inputPath && Vyk::MayAppendToFile(outputPath);
    const auto tiffChanges =
        FindTiffChanges(input, *updated, parser.GetByteOrder(), parser.GetIfdOffsetsInfo(), mayAppend);
    if (!tiffChanges) return MetadataUpdateStatus::Error;
    const bool isWritten =
        tiffChanges->isAppended
            ? Vyk::AppendToFile(outputPath, tiffChanges->pieces.GetPieces(), kTiffPointerPosition)
            : WriteFile(input, *tiffChanges, outputPath);
    return isWritten ? MetadataUpdateStatus::Success : MetadataUpdateStatus::FileIOError;
}
