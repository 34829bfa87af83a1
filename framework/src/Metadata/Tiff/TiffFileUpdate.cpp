/*
 * Replaces the metadata of a TIFF or DNG file, either by writing the file anew or by appending to
 * it. Update parses the input, applies the changes to the parsed tags and lets FindTiffChanges
 * work out the bytes to write; WriteFile merges them with the old content. Appending needs a lock,
 * which is handed down as null when the file must not be appended to.
 */
#include "Metadata/Tiff/TiffFileUpdate.h"

#include <Vyk/Foundation/Text/TextEncoding.h>

#include "Foundation/Files/FileLocks.h"
#include "Foundation/Files/SafeFileWriter.h"
#include "Metadata/AppendToFile.h"
#include "Metadata/Tiff/TiffChanges.h"

using Vyk::Metadata::MetadataUpdateStatus;

namespace
{

bool WriteFile(VYKStream& input, const TiffChanges& changes, const std::string& path)
{
    Vyk::SafeFileWriter output(path);
    // The old bytes up to copyLimit go first, then the pieces are laid over or behind them. A
    // failure returns before Commit.
    if (!input.Seek(0, VYKStream::kFromStart) || !output.WriteFrom(input, changes.copyLimit)) return false;
    for (const auto& [position, bytes] : changes.pieces.GetPieces())
        if (!output.WriteAt(position, bytes.data(), bytes.size())) return false;
    return output.Commit();
}

MetadataUpdateStatus ToStatus(bool isWritten)
{
    return isWritten ? MetadataUpdateStatus::Success : MetadataUpdateStatus::FileIOError;
}

/// Appends only under a lock.
MetadataUpdateStatus Update(const std::string& inputPath, const std::string& outputPath,
                            const Vyk::Metadata::MetadataChanges& changes, const Vyk::FileUpdateLock* lock)
{
    VYKStreamFile input(Vyk::FromFileSystem(inputPath), VYKStreamFile::kRead);
    if (!input.IsReady()) return MetadataUpdateStatus::FileIOError;
    VYKExifLocal exif;
    TiffParserBase parser(input, exif);
    if (!parser.ParseTiff()) return MetadataUpdateStatus::Error;
    const std::optional<VYKExif> updated = ApplyChanges(changes, exif);
    if (!updated) return MetadataUpdateStatus::Error;
    const auto tiffChanges =
        FindTiffChanges(input, *updated, parser.GetByteOrder(), parser.GetIfdOffsetsInfo(), lock != nullptr);
    if (!tiffChanges) return MetadataUpdateStatus::Error;
    if (!tiffChanges->isAppended) return ToStatus(WriteFile(input, *tiffChanges, outputPath));

    input.Close();  // it is a reader like any other
    const Vyk::AppendResult result =
        Vyk::AppendToFile(outputPath, *lock, tiffChanges->pieces.GetPieces(), kTiffPointerPosition);
    // Another user of the file rules out appending, so the update starts over without the lock:
    // mayAppend is then false, and the file is written anew.
    return result == Vyk::AppendResult::InUse ? Update(inputPath, outputPath, changes, nullptr)
                                              : ToStatus(result == Vyk::AppendResult::Done);
}

}  // namespace

MetadataUpdateStatus UpdateDngOrTiffMetadata(const std::string& inputPath, const std::string& outputPath,
                                             const Vyk::Metadata::MetadataChanges& changes,
                                             const Vyk::FileUpdateLock& lock)
{
    // Appending changes the file in place, so it is ruled out when the output is another file.
    const bool mayAppend = outputPath == inputPath && lock.IsHeld() && Vyk::MayAppendToFile(outputPath);
    return Update(inputPath, outputPath, changes, mayAppend ? &lock : nullptr);
}
