/*
 * Exports a copy of a DNG file with one more raw frame, replacing the frame that an earlier export
 * added. Prepare loads the tags, decodes each image to be carried over and puts the index of the
 * new frame into the maker note. Write then copies the tags and the compressed data and appends
 * the new frame as deflated tiles. The output is opened only after Prepare has succeeded, and
 * takes effect with Commit. Failures end as a false result, with a status if the caller wants one.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Threads/ProgressBlock.h>
#include <Vyk/ImageIO/Dng/RawDngExport.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/TagSetters.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>
#include <Vyk/Platform/DngCameraProfile.h>

#include "Foundation/Files/FileLocks.h"
#include "Foundation/Log/FileLog.h"
#include "ImageIO/Dng/DngHost.h"
#include "ImageIO/Dng/DngLoader.h"
#include "ImageIO/Dng/DngWriter.h"
#include "ImageIO/Dng/RawDngExportStatus.h"
#include "ImageIO/SafeFileStream.h"
#include "Metadata/DNG/DngFile.h"
#include "Metadata/DNG/DngProfileBytes.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/RavlenMakerNote.h"
#include "Metadata/Tiff/TiffValues.h"
#include "PixelProcessing/Buffers/Operands.h"

#include <algorithm>
#include <cstring>

#include <zlib.h>

namespace Vyk
{

namespace
{

using Status = StatusTemplate<GRawExportErrorCode>;

constexpr const char* kName = "Vyk::VykDNGGRawExport";

using namespace TagNumber;

constexpr int kExtraCameraProfiles = ToTagID(DngTag::ExtraCameraProfiles);

/// The strips or tiles of an image.
struct Blocks
{
    explicit Blocks(const dng_directory& directory)
        : areTiles(directory.Has(kTileOffsets)),
          offsets(directory.GetIntegers(areTiles ? kTileOffsets : kStripOffsets)),
          sizes(directory.GetIntegers(areTiles ? kTileByteCounts : kStripByteCounts))
    {
    }

    // Must stay the first member: members are initialised in the order of their declaration, and
    // the other two depend on it.
    bool areTiles;
    std::vector<std::uint32_t> offsets;
    std::vector<std::uint32_t> sizes;
};

/// Whether a tag of an image is not to be copied: it points into the old file, or tells the size of an
/// original that this file no longer stands in for.
bool IsLeftBehind(int tag)
{
    // The tags for strips, tiles, SubIFDs and extra profiles are set anew, by DngWriter and by
    // Write, with the offsets of the new file.
    static constexpr int kTags[] = {
        kStripOffsets, kStripByteCounts, kTileOffsets,         kTileByteCounts, kSubIfds, 288,  289,
        kJpegOffset,   kJpegSize,        kExtraCameraProfiles, 51089,           51090,    51091};
    return std::ranges::find(kTags, tag) != std::end(kTags);
}

bool IsFrame(const VYKImage& image)
{
    // Half floats also have 16 bits, so the bit count alone would let them pass.
    return HasAllPixels(&image) && image.GetSampleLayout() == kSampleLayoutY &&
           image.GetChannelBitCount() <= 16 && image.GetSampleType() != kSampleType16f;
}

// Copies a part of the image into the top left corner of a full tile and compresses that. Runs on
// several threads at once, and only reads what they share.
DngWriter::Block DeflateTile(const VYKImage& image, const Rect& rect, const Size& tile, bool isLittleEndian)
{
    const std::size_t sampleSize = image.GetChannelSampleByteSize();
    const std::size_t rowSize = tile.GetWidth() * sampleSize;
    // Filled with zeros, which remain where a tile reaches beyond the edge of the image. For
    // 16-bit samples and tiles of 256 x 256, a row has 512 bytes and the buffer 131072.
    DngWriter::Block samples(rowSize * tile.GetHeight());
    for (int y = 0; y < rect.GetHeight(); ++y)
    {
        const std::byte* const row = GetPlane(image).GetPixel<std::byte>(0, rect.GetTop() + y);
        std::memcpy(&samples[y * rowSize], row + rect.GetLeft() * sampleSize, rect.GetWidth() * sampleSize);
    }
    // The new file keeps the byte order of the old one, so samples of two bytes are swapped for a
    // big-endian file. Single bytes have no order.
    if (!isLittleEndian && sampleSize > 1) ReverseNumbers(samples.data(), samples.size(), kPropertyTypeShort);

    // The largest size that the result can have, so the buffer cannot prove too small. compress2
    // replaces it with the actual size, to which the block is then cut.
    uLongf size = compressBound(samples.size());
    DngWriter::Block block(size);
    if (compress2(block.data(), &size, samples.data(), samples.size(), Z_BEST_SPEED) != Z_OK)
        throw dng_exception(dng_error_memory, "A tile cannot be compressed.");
    block.resize(size);
    return block;
}

/// The compressed data and the tags of the images go into the new file as they are, in their order.
class RawExport
{
public:
    RawExport(VYKStream& input, ProgressBlock& block, Status* status)
        : input_(input), stream_(input), info_(stream_), block_(block), status_(status)
    {
    }

    /// Finds out whether all can be carried over.
    bool Prepare(const std::string& inputFilename)
    {
        if (!info_.IsValidDNG()) return Fail("not a valid DNG image, cannot parse");
        // A failure is only remembered here. The images are still checked, so that their errors
        // can be reported, and the last line of this method then turns it into a failure.
        const bool hasTags =
            LoadTags() || FailFmt("{} - error while loading Makernote data from file '{}'",
                                  "Vyk::`anonymous-namespace'::AddMakerNoteTag", inputFilename);
        const std::optional<std::uint32_t> oldTnrIndex = hasTags ? GetTNRImageIFDIndex() : std::nullopt;
        const std::uint64_t count = info_.fIFD.size();
        for (std::uint32_t index = 0; index < count; ++index)
        {
            const DebugVarBlock_T variables(block_, "ifdIndex, dngInfo.fIFD.size()", index, count);
            // Both conditions are needed: an index that points to a preview does not make that
            // preview vanish. With images 0 to 3 and an old index of 3, images 0 to 2 are carried
            // over and the new frame becomes image 3 again.
            if (index == oldTnrIndex && IsRawFrame(info_.fIFD[index]))
                LogDebugFmt("{} - skipping reading of TNR image in G-RAW", kName);
            else if (!AddImage(index))
                return false;
        }
        // The main image may be the one just skipped, and a file without it would be useless.
        if (std::ranges::find(images_, static_cast<std::uint32_t>(info_.fMainIndex)) == images_.end())
            return Fail("no RAW image found in file");
        if (!IsLoadableWithNewFrame()) return Fail("no place for another RAW image in file");
        // Comes last because the index of the new frame is the number of images carried over,
        // which is known only now.
        return (hasTags && AddMakerNoteTag()) || Fail("error while adding makernote to the G-RAW");
    }

    void Write(const VYKImage& tnrImage, VYKStream& output)
    {
        const dng_directory& first = info_.fIFD.front().fDirectory;
        VYKExifLocal file;
        DngWriter writer(file, output, first.IsLittleEndian());
        for (std::size_t i = 0; i < images_.size(); ++i)
        {
            // Images are renumbered without gaps: if images 0 and 2 are carried over, the tags of
            // SubIFD 1 move to SubIFD 0.
            CopyTags(DngWriter::GetDirectory(images_[i]), DngWriter::GetDirectory(i), file);
            CopyPixels(info_.fIFD[images_[i]].fDirectory, i, writer);
        }
        const auto bits = static_cast<std::uint16_t>(tnrImage.GetChannelBitCount());
        // The new frame takes the place after the copied images, which is the index that
        // AddMakerNoteTag has stored. Changing the order here would make that tag point to another
        // image.
        writer.WriteTiles(images_.size(), tnrImage.GetSize(), {sfMainImage, piCFA, 1, bits, ccDeflate},
                          [&](const Rect& rect, const Size& tile) {
                              return DeflateTile(tnrImage, rect, tile, first.IsLittleEndian());
                          });
        // The profiles are data too, so they have to be appended before Finish writes the
        // directories that point to them.
        DngTagSetter(file, kMainDirectory).SetLongs(kExtraCameraProfiles, CopyProfiles(first, writer));

        std::uint32_t oldestReader = 0;
        // The reverse of SplitVersion: the numbers 1, 4, 0, 0 become 0x01040000, which can be
        // compared as one number.
        for (const std::uint32_t number : first.GetIntegers(kDngBackwardVersion))
            oldestReader = oldestReader << 8 | number;
        // The count includes the new frame. Versions are only ever raised, so a file that already
        // demands a newer reader keeps its demand.
        writer.Finish(images_.size() + 1, std::max(info_.fDNGVersion, kDngVersion1_6),
                      std::max(oldestReader, kDngVersion1_4));
    }

    // Always answers false, so that callers can report and return in one statement.
    bool Fail(const char* message) const
    {
        if (status_) *status_ = block_.NewStatusAndLog(GRawExportErrorCode::Failure, message);
        return false;
    }

private:
    static bool IsRawFrame(const dng_ifd& ifd) { return ifd.fNewSubFileType == sfMainImage && ifd.IsRaw(); }

    /// A maker note of another kind would be lost.
    bool LoadTags()
    {
        // The stream has been read already to fill info_, so it must go back to the start.
        if (!input_.Seek(0, VYKStream::kFromStart) || !TiffParser(input_, exif_, nullptr).ParseTiff())
            return false;
        // CopyTags finds the tags of an image by its index in info_. Each index must therefore
        // lead to a directory in exif_ as well, or an image would lose its tags.
        for (std::size_t i = 0; i < info_.fIFD.size(); ++i)
            if (!exif_.HasTag(DngWriter::GetDirectory(i))) return false;
        // No maker note at all is fine, but one that is there must be decodable.
        return VYKMakerNoteCodec_Vyk(Ravlen, exif_).Decode(nullptr, nullptr) ||
               exif_.GetTagBytesCount(kMakerNoteDirectory) == 0;
    }

    // A tag of the wrong type counts as none, so no image is skipped because of it.
    std::optional<std::uint32_t> GetTNRImageIFDIndex() const
    {
        if (!exif_.HasTag(Tags::Ravlen::kDenoisedFrameIndex)) return std::nullopt;
        const std::uint16_t type = exif_.GetTagType(Tags::Ravlen::kDenoisedFrameIndex);
        if (type == kPropertyTypeLong)
            return exif_.GetTagValueIfPresent<std::uint32_t>(Tags::Ravlen::kDenoisedFrameIndex);
        return FailFmt<std::nullopt>(
            "{} - Found tag MakerNoteVYK_TNRImageIFDIndex of wrong type {} (expected {})",
            "Vyk::`anonymous-namespace'::GetTNRImageIFDIndex", type, int{kPropertyTypeLong});
    }

    /// The loader knows a capture by the number of its mosaics, and then expects as many frames.
    bool IsLoadableWithNewFrame() const
    {
        using Loader = VYKImageLoader_VykDNG;
        const auto count = [&](const auto& isCounted) {
            // The 1 stands for the new frame, which is both a main image and a mosaic but not yet
            // in images_.
            return 1 +
                   std::ranges::count_if(images_, [&](std::uint32_t i) { return isCounted(info_.fIFD[i]); });
        };
        const auto frames = count([](const dng_ifd& ifd) { return ifd.fNewSubFileType == sfMainImage; });
        const auto mosaics =
            count([](const dng_ifd& ifd) { return ifd.fPhotometricInterpretation == piCFA; });
        // The two counts differ if a mosaic is not marked as a main image, or a main image is not
        // a mosaic. The larger must stay within the limit, and once there are enough mosaics for a
        // capture, there must be enough main images too.
        return std::max(frames, mosaics) <= Loader::kMostFrames &&
               (mosaics < Loader::kFewestFrames || frames >= Loader::kFewestFrames);
    }

    /// Throws when more is to be copied than there is: a small file can list the same bytes many times.
    void CountCopied(std::uint64_t size)
    {
        // A file of 10 MB that lists the same strip of 6 MB twice reaches 12 MB and is refused.
        copiedBytes_ += size;
        if (copiedBytes_ > stream_.Length())
            throw dng_exception(dng_error_unsupported_dng, "The file lists the same data many times.");
    }

    /// Decodes it, so that no damage is passed on unnoticed.
    bool AddImage(std::uint32_t index)
    {
        // A copy, because its compression may be changed below for the decoder. The tags written
        // later come from exif_ and keep the original value.
        dng_ifd ifd = info_.fIFD[index];
        // Counted before decoding, so that a file with repeated data is refused before time is
        // spent on it.
        for (const std::uint32_t size : Blocks(ifd.fDirectory).sizes)
            CountCopied(size);
        const bool isPreview = ifd.fNewSubFileType != sfMainImage;
        const bool isJpeg = ifd.fCompression == ccJPEG || ifd.fCompression == ccLossyJPEG;
        if (isPreview && isJpeg && !ifd.IsRaw()) ifd.fCompression = ccLossyJPEG;
        // The data is copied unchanged, but the new file has a version of at least 1.6. Readers
        // would go by that version and decode the samples wrongly.
        if (ifd.fCompression == ccJPEG && ifd.fLosslessJPEGBug16)
            throw dng_exception(dng_error_unsupported_dng, "Newer DNG files code their samples otherwise.");
        // Previews must be JPEG, while main images may have any compression that the reader can
        // decode. The pixels serve only as a test, so each image overwrites those of the one
        // before.
        if ((isJpeg || !isPreview) && ReadStage1ImageFromSpecifiedIfd(host_, stream_, ifd, pixels_))
        {
            images_.push_back(index);
            return true;
        }
        LogErrorFmt("Vyk::`anonymous-namespace'::{}: cannot read dngImage for IFD {} out of {}",
                    isPreview ? "AddPreviewImage" : "AddRAWImage", index, info_.fIFD.size());
        return Fail(isPreview ? "error while adding preview image" : "error while adding full image");
    }

    // Changes exif_, from which CopyTags later takes the tags, so it must run before Write.
    bool AddMakerNoteTag()
    {
        constexpr const char* kFunction = "Vyk::`anonymous-namespace'::AddMakerNoteTag";
        // Equals the place of the new frame in the file, as images are numbered from 0.
        const auto index = static_cast<std::uint32_t>(images_.size());
        if (!AddValueToExif(exif_, Tags::Ravlen::kDenoisedFrameIndex, &index, 1, "TNR image IFD index"))
            return FailFmt("{} - error while adding Makernote TNR image IFD tag", kFunction);
        VYKMakerNoteCodec_Vyk codec(Ravlen, exif_);
        const std::vector<signed char> note = VYKMakerNoteCodec_Common::Reencode(codec);
        if (note.empty()) return FailFmt("{} - error while encoding makernote", kFunction);
        // The decoded tags are packed again into a single value in the Exif directory, since
        // CopyTags leaves out the separate maker note tags.
        DngTagSetter(exif_, kExifDirectory).Set(kMakerNoteDirectory.GetTag(), kPropertyTypeUndefined, note);
        const DngTagSetter tags(exif_, kMainDirectory);
        tags.SetText(Tags::kMake.GetTag(), "Vyk");
        // Tells other programs that they may carry the maker note along when they save the file.
        tags.SetShorts(kMakerNoteSafety, {1});
        return true;
    }

    /// With the directories below it, but for those of other images.
    void CopyTags(const VYKPropertyID& from, const VYKPropertyID& to, VYKExif& file) const
    {
        exif_.EnumerateTags(VYKExif::kWithoutMakerNoteTags, [&](const VYKPropertyID& path, const VYKExif&) {
            const VYKPropertyItem* item = nullptr;
            // The element after the prefix decides. For the main directory this drops whatever
            // lies below SubIFDs, so the first image does not bring the tags of the others, while
            // its Exif directory comes along.
            if (!path.isChildOf(from) || IsLeftBehind(path[from.GetDepth()]) ||
                !VYKExif_GetPropertyItemReference(&exif_, path, &item))
                return true;
            // A copy, as the item belongs to exif_ and its path is about to change.
            VYKPropertyItem moved = *item;
            // Keeps what follows the old prefix and puts the new one before it, so that nested
            // directories keep their structure.
            moved.path = to + VYKPropertyID(path.GetPath().subspan(from.GetDepth()));
            if (!VYKExif_SetPropertyItem(&file, &moved))
                throw dng_exception(dng_error_unknown, "A tag cannot be copied.");
            return true;
        });
    }

    void CopyPixels(const dng_directory& directory, std::size_t image, DngWriter& writer)
    {
        const Blocks blocks(directory);
        // The lists come from the file and may differ in length; entries without a partner are not
        // read.
        writer.CopyBlocks(image, blocks.areTiles, std::min(blocks.offsets.size(), blocks.sizes.size()),
                          [&](std::size_t i) { return stream_.Read(blocks.offsets[i], blocks.sizes[i]); });
    }

    /// Answers their new offsets.
    std::vector<std::uint32_t> CopyProfiles(const dng_directory& directory, DngWriter& writer)
    {
        std::vector<std::uint32_t> offsets = directory.GetIntegers(kExtraCameraProfiles);
        // Each old offset serves to read its profile and is then overwritten with the new one, so
        // the order of the profiles stays the same.
        for (std::uint32_t& offset : offsets)
        {
            dng_camera_profile profile;
            profile.ParseExtended(stream_, offset);
            const std::string bytes = GetDcpBytes(profile);
            // Added to the sum of the image data, so a profile that is listed repeatedly counts
            // each time.
            CountCopied(bytes.size());
            offset = writer.Append({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
        }
        return offsets;
    }

    // The order matters: stream_ reads from input_, and info_ is filled from stream_ during
    // construction.
    VYKStream& input_;
    dng_vyk_stream stream_;
    const dng_info info_;
    ProgressBlock& block_;
    Status* status_;
    dng_vyk_host host_;
    VYKExifLocal exif_;
    VYKImageLocal pixels_;
    std::vector<std::uint32_t> images_;  ///< that are carried over
    // Shared by AddImage and CopyProfiles, so the limit holds for both together.
    std::uint64_t copiedBytes_ = 0;
};

// Answers false only after RawExport::Fail has set the status; other failures are exceptions.
bool Export(const std::string& inputFilename, const std::string& outputFilename, const VYKImage& tnrImage,
            ProgressBlock& block, Status* status)
{
    // The output may be the input, of which no update must get lost.
    const FileUpdateLock lock(outputFilename);
    VYKStreamFile input(FromFileSystem(inputFilename), VYKStreamFile::kRead);
    if (!input.IsReady()) throw dng_exception(dng_error_open_file, "The DNG file cannot be opened.");
    RawExport rawExport(input, block, status);
    if (!IsFrame(tnrImage))
    {
        LogErrorFmt("{}: the TNR image must be one whole plane of 8 or 16 bits.", kName);
        return rawExport.Fail("error while adding full image");
    }
    // Before the output is opened, so an input that is refused leaves the output file alone.
    if (!rawExport.Prepare(inputFilename)) return false;

    SafeFileStream output(FromFileSystem(outputFilename));
    if (!output.IsReady()) throw dng_exception(dng_error_open_file, "The DNG file cannot be created.");
    // Still reads blocks and profiles from the input. If both names mean the same file, its old
    // contents must last until Commit.
    rawExport.Write(tnrImage, output);
    if (!output.Commit(lock)) throw dng_exception(dng_error_write_file, "The DNG file cannot be written.");
    return true;
}

}  // namespace

// Lets no exception out of the export itself: whatever Export throws becomes a status and the
// answer false.
bool VykDNGGRawExport(const std::string& inputFilename, const std::string& outputFilename,
                      const VYKImage& tnrImage, Status* status, Progress* progress)
{
    ProgressBlock block(progress, kName, 1.0);
    const FileLogScope log(inputFilename, FileLogScope::Errors::All, block.GetCancellationTest());
    const DebugVarBlock_T variables(block, "inputFilename, outputFilename", inputFilename, outputFilename);
    try
    {
        // The status is already set here and must not be overwritten.
        if (!Export(inputFilename, outputFilename, tnrImage, block, status)) return false;
        if (status) *status = Status();
        return true;
    }
    catch (const dng_exception& error)
    {
        // Keeps the kind of error by translating its code, unlike the handler below, which can
        // only report a general failure.
        if (status)
            *status = block.NewStatusAndLog(ToGRawExportErrorCode(error.ErrorCode()), "DNG Exception");
    }
    catch (...)
    {
        if (status) *status = block.NewStatusAndLog(GRawExportErrorCode::Failure, "Unknown exception");
    }
    return false;
}

}  // namespace Vyk
