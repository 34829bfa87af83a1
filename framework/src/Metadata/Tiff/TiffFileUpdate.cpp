#include "Metadata/Tiff/TiffFileUpdate.h"

#include <Vyk/Foundation/TextEncoding.h>
#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include "Metadata/SafeFileWriter.h"

#include <limits>

using Vyk::Metadata::MetadataUpdateStatus;

MetadataUpdateStatus UpdateDngOrTiffMetadata(const std::string& inputPath, const std::string& outputPath,
                                             const Vyk::Metadata::MetadataChanges& changes)
{
    VYKStreamFile input(Vyk::FromUTF8(inputPath), VYKStreamFile::kRead);
    if (!input.IsReady()) return MetadataUpdateStatus::FileIOError;
    VYKExifLocal exif;
    TiffParserBase parser(input, exif);
    if (!parser.ParseTiff()) return MetadataUpdateStatus::Error;
    const std::optional<VYKExif> updated = ApplyChanges(changes, exif);
    VYKMutableStreamBuffer output;
    if (!updated || !UpdateTiffData(input, output, std::numeric_limits<std::uint32_t>::max(), *updated,
                                    parser.GetByteOrder(), parser.GetIfdOffsetsInfo(), SkipPaddingData::Yes))
        return MetadataUpdateStatus::Error;
    Vyk::SafeFileWriter file(outputPath);
    return file.Write(output.GetBuffer(), output.GetSize()) && file.Commit()
               ? MetadataUpdateStatus::Success
               : MetadataUpdateStatus::FileIOError;
}
