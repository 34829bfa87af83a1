/*
 * Loads the pixels of TIFF files, and of JPEG files inside them, into a VYKImage. The public
 * methods choose a directory and a sample type, and DecompressImage then decides between the JPEG
 * loader and Decoder. Decoder checks the tags, writes them into a new TIFF header in the byte
 * order of the file and lets libtiff decode the image through that header. The Exif data must
 * therefore come from the same stream as the pixels. LoadImageInfos stops at the tags, and a
 * Photoshop thumbnail is loaded from the Exif data alone.
 */
#include "ImageIO/Tiff/TiffLoader.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Foundation/Log/FileLog.h"
#include "ImageIO/Jpeg/JpegLoader.h"
#include "ImageIO/SizeGuard.h"
#include "ImageIO/Tiff/LibTiff.h"
#include "ImageIO/Tiff/TiffDirectory.h"
#include "ImageIO/Tiff/TiffPixels.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/JpegExifLoader.h"
#include "Metadata/Loaders/TiffExifLoader.h"
#include "Metadata/Tiff/PixelTags.h"

#include <algorithm>
#include <array>
#include <string>

namespace
{

/// The type that samples get.
enum class Samples
{
    // Half floats are the exception: they become 32-bit floats here too.
    AsStored,
    // The default type for the bit depth of the stored one.
    ForEditing,
    // 8 bits, whatever the file has.
    ForThumbnail,
};

Vyk::SampleType ChooseSampleType(const TiffImageTags& tags, Samples samples)
{
    const Vyk::SampleType stored = tags.GetFileSampleType();
    // Has to be the first test. A thumbnail of samples of unknown type would otherwise get 8 bits,
    // and Decode would not see that it cannot load them.
    if (stored == Vyk::kSampleTypeUnknown) return stored;
    if (samples == Samples::ForThumbnail) return Vyk::kSampleType8u;
    if (stored == Vyk::kSampleType16f) return Vyk::kSampleType32f;
    return samples == Samples::AsStored ? stored
                                        : Vyk::GetDefaultSampleType(Vyk::GetNumBitsOfSampleType(stored));
}

std::optional<std::uint32_t> FindEmbeddedJpeg(const VYKExif& exif, const VYKPropertyID& directory)
{
    std::uint32_t offset = 0;
    // The JPEG tag wins over the strips when a directory has both. Whether there is JPEG data at
    // the offset is not checked here.
    const bool isFound = exif.GetTagValueAs(directory + TagNumber::kJpegOffset, &offset) ||
                         exif.GetTagValueAs(directory + TagNumber::kStripOffsets, &offset);
    return isFound ? std::optional(offset) : std::nullopt;
}

bool HasEmbeddedJpeg(VYKStream& stream, const VYKExif& exif, const VYKPropertyID& directory)
{
    const auto offset = FindEmbeddedJpeg(exif, directory);
    if (!offset) return false;
    // Going back matters beyond good manners: LoadUnknownColors calls this from within Decode, and
    // DecompressImage calls it before Decode, whose Open reads the byte order from wherever the
    // stream stands.
    const StreamOffsetAutoPopper returnHere(stream, *offset, VYKStream::kFromStart);
    std::array<std::uint8_t, 2> start{};
    return !!returnHere && stream.ReadExactly(start.data(), start.size()) &&
           start == std::array<std::uint8_t, 2>{0xFF, 0xD8};
}

bool IsOldJpegWithInterchangeFormat(const VYKExif& exif, const VYKPropertyID& directory)
{
    // With this compression and a JPEG offset, the directory counts as a JPEG file without a look
    // at its first bytes.
    constexpr std::uint32_t kOldJpeg = 6;
    return exif.HasTag(directory + TagNumber::kJpegOffset) &&
           TiffImageTags(exif, directory).compression == kOldJpeg;
}

/// Whether the image is a JPEG file of its own. Cameras often tell nothing but its place.
bool IsEmbeddedJpeg(VYKStream& stream, const VYKExif& exif, const VYKPropertyID& directory)
{
    const VYKPropertyID width = directory + TagNumber::kImageWidth;
    // A damaged width counts as a given one. Otherwise a directory with strips and a damaged width
    // would look like one that tells nothing but a place, and its strips could be taken for a JPEG
    // file.
    const bool hasSize = exif.HasTag(width) || IsTagDamaged(exif, width);
    const bool hasPixels =
        exif.HasTag(directory + TagNumber::kStripOffsets) || exif.HasTag(directory + TagNumber::kTileOffsets);
    // A directory with both a width and strips goes to libtiff even if its data starts with FF D8,
    // since strips with JPEG compression start that way too.
    return IsOldJpegWithInterchangeFormat(exif, directory) ||
           (!(hasSize && hasPixels) && HasEmbeddedJpeg(stream, exif, directory));
}

/// Loads the JPEG file that the directory points to.
bool LoadEmbeddedJpeg(VYKImage& image, VYKStream& stream, const VYKExif& exif, const VYKPropertyID& directory,
                      Samples samples, const Testable* cancel)
{
    const auto offset = FindEmbeddedJpeg(exif, directory);
    if (!offset) return false;
    // Asked before anything is loaded, as reading on from the offset would give just a part of
    // such an image.
    if (HasSeparateJpegStrips(exif, directory, stream))
        return Vyk::FailFmt(
            "VYKImageLoader_LibTiff::DecompressImage: Old-style JPEG data in separate strips is not "
            "supported.");
    const StreamOffsetAutoPopper returnHere(stream, *offset, VYKStream::kFromStart);
    if (!returnHere) return false;
    // Thumbnails return from here, so the comparison with the size in the tags below doesn't apply
    // to them.
    if (samples == Samples::ForThumbnail)
    {
        VYKExifLoader_LibJpeg exifLoader;
        return VYKImageLoader_LibJpeg().LoadThumbnail(exifLoader, image, stream, cancel, nullptr);
    }
    if (!VYKImageLoader_LibJpeg::LoadNailImage(image, stream, cancel)) return false;
    const TiffImageTags tags(exif, directory);
    const Vyk::Size size(static_cast<int>(tags.width), static_cast<int>(tags.height));
    // A width of 0 leaves nothing to compare with, and old-style JPEG data is taken at the size it
    // has. Otherwise the sizes must match: if the tags say 4000 x 3000 and the offset leads to a
    // strip of 4000 x 16, the load fails.
    if (tags.width == 0 || image.GetSize() == size || IsOldJpegWithInterchangeFormat(exif, directory))
        return true;
    // The image is complete in itself but shows a part, so it must not reach the caller.
    VYKImage_Destroy(&image);
    return Vyk::FailFmt("{}: The JPEG data is only a part of the image.",
                        "VYKImageLoader_LibTiff::DecompressImage");
}

std::string NamePhotometric(std::uint32_t photometric)
{
    switch (photometric)
    {
        case PHOTOMETRIC_YCBCR: return "YCbCr";
        case PHOTOMETRIC_CIELAB: return "CIE L*a*b*";
        case PHOTOMETRIC_ICCLAB: return "ICC L*a*b*";
        case PHOTOMETRIC_ITULAB: return "ITU L*a*b*";
        case PHOTOMETRIC_LOGL:
        case PHOTOMETRIC_LOGLUV: return "logarithms";
        default: return "photometric interpretation " + std::to_string(photometric);
    }
}

/// How many bytes one byte of compressed data can stand for. Empty where there is no limit.
std::optional<std::uint64_t> GetHighestRatio(const TiffImageTags& tags)
{
    constexpr std::uint64_t kWidestFaxRow = 65536;  // in bytes
    switch (tags.compression)
    {
        // A bit can repeat a whole row.
        case COMPRESSION_CCITTFAX3:
        // A row takes width / 8 bytes, rounded up, and the eight bits of a byte can repeat eight
        // rows, which is at most width + 7 bytes. With a width of 1001 a row has 126 bytes, and
        // eight rows have 1008.
        case COMPRESSION_CCITTFAX4: return std::min<std::uint64_t>(tags.width + 7, kWidestFaxRow);
        case COMPRESSION_CCITTRLE:
        case COMPRESSION_CCITTRLEW: return 256;
        case COMPRESSION_NEXT: return 16;
        case COMPRESSION_THUNDERSCAN: return 32;
        case COMPRESSION_JPEG: return 2048;
        case COMPRESSION_LZW: return 4096;
        case COMPRESSION_ADOBE_DEFLATE:
        case COMPRESSION_DEFLATE:
        case COMPRESSION_PIXARLOG: return 1032;
        case COMPRESSION_PACKBITS: return 64;
        // HasPossibleSize takes an empty ratio as a pass, so a compression that is new here goes
        // unchecked until it gets a case.
        default: return std::nullopt;
    }
}

/// Whether libtiff has the compression and it can hold such samples: some old ones know a single depth.
bool IsCompressionKnown(std::uint32_t compression, std::uint32_t bitsPerSample)
{
    switch (compression)
    {
        case COMPRESSION_CCITTRLE:
        case COMPRESSION_CCITTRLEW:
        case COMPRESSION_CCITTFAX3:
        case COMPRESSION_CCITTFAX4: return bitsPerSample == 1;
        case COMPRESSION_NEXT: return bitsPerSample == 2;
        case COMPRESSION_THUNDERSCAN: return bitsPerSample == 4;
        // The limit comes first because libtiff takes the compression as 16 bits: 65541 would be
        // cut to 5, which is LZW, and pass as known.
        default: return compression <= UINT16_MAX && TIFFIsCODECConfigured(compression);
    }
}

/// Decodes the image of a directory.
class Decoder
{
public:
    // Keeps references to the stream, the Exif data and the directory, so these must outlive the
    // decoder; DecompressImage uses it as a temporary within one statement. The tags are read
    // once, here. Decode expects the stream at the start of the file.
    Decoder(VYKStream& stream, const VYKExif& exif, const VYKPropertyID& directory, const Testable* cancel)
        : stream_(stream), exif_(exif), directory_(directory), tags_(exif, directory), cancel_(cancel)
    {
    }

    // Everything that the tags can rule out is ruled out before libtiff opens the file and before
    // memory is taken for the pixels. Failing leaves no image behind: it is created last and
    // destroyed again when reading breaks off.
    bool Decode(Samples samples, VYKImage& image)
    {
        if (HasDamagedTags(exif_, directory_) || !HasKnownDepth()) return false;
        // The checks below rely on colours that are known, so the others leave here.
        if (!HasKnownColors()) return LoadUnknownColors(samples, image);
        if (tags_.HasUnknownPalette())
            return Vyk::FailFmt("{}: A palette for {} samples of {} bits is not supported.", kName,
                                tags_.GetColorChannels(), tags_.bitsPerSample);
        // An absent photometric tag is an empty optional and doesn't match, although
        // HasKnownColors counts it as 0.
        if (tags_.photometric == Photometric::kWhiteIsZero && tags_.GetColorChannels() > 1)
            return Vyk::FailFmt("{}: {} colours of gray pixels are not supported.", kName,
                                tags_.GetColorChannels());

        const Vyk::SampleType type = ChooseSampleType(tags_, samples);
        const Vyk::SampleLayout layout = tags_.GetSampleLayout();
        if (type == Vyk::kSampleTypeUnknown || layout == Vyk::kSampleLayoutUnknown)
            return Vyk::FailFmt("{}: Internal error while reading TIFF", kName);
        // Declared before the handle so that it is destroyed after it: the handle is opened on
        // this data and its header.
        TiffIOData data(stream_);
        data.cancel = cancel_;
        const TiffHandle handle = Open(data);
        // Stands before VYKImage_Create, so that a small file with huge sizes in its tags fails
        // without the memory for them.
        if (!handle || !HasPossibleSize(type, layout)) return false;
        if (!VYKImage_Create(&image, static_cast<int>(tags_.width), static_cast<int>(tags_.height), type,
                             layout, nullptr, ""))
            return Vyk::FailFmt("{}: Failed to create image.", kName);
        if (ReadTiffImageData(*handle, data, tags_, image, cancel_)) return true;
        VYKImage_Destroy(&image);
        // A cancelled load returns false without logging an error.
        return (!cancel_ || !cancel_->Test()) && Vyk::FailFmt("{}: Failed to read image data.", kName);
    }

private:
    static constexpr const char* kName = "VYKImageLoader_LibTiff::DecompressImage";

    bool HasKnownDepth() const
    {
        // Depths between these, such as 10, 12 or 14 bits, are refused with a log entry.
        switch (tags_.bitsPerSample)
        {
            case 1:
            case 2:
            case 4:
            case 8:
            case 16:
            case 32: return true;
            default: break;
        }
        return Vyk::FailFmt("{} ***NOT IMPLEMENTED ** bitsPerSample = {}", kName, tags_.bitsPerSample);
    }

    bool HasKnownColors() const
    {
        // An absent tag counts as 0 and so as known. LoadUnknownColors relies on this when it
        // reads the optional without a test. YCbCr passes just where libtiff turns it into RGB.
        const std::uint32_t photometric = tags_.photometric.value_or(0);
        return photometric <= Photometric::kPalette || photometric == Photometric::kSeparated ||
               tags_.IsYCbCrJpeg();
    }

    /// Some cameras say little about their JPEG data.
    bool LoadUnknownColors(Samples samples, VYKImage& image) const
    {
        Vyk::LogInfoFmt("{} ***NOT IMPLEMENTED ** photometric = {}", kName, *tags_.photometric);
        // The samples of a sensor are no picture, whatever holds them.
        const bool isFromSensor =
            tags_.photometric == Photometric::kMosaic || tags_.photometric == Photometric::kLinearRaw;
        // Sensor data is refused before the look at its bytes, because it can be packed as JPEG
        // too and would then load as if it were a picture.
        if (isFromSensor || !HasEmbeddedJpeg(stream_, exif_, directory_))
            return Vyk::FailFmt("{}: Colours in {} are not supported.", kName,
                                NamePhotometric(*tags_.photometric));
        Vyk::LogInfoFmt("Trying with OldJPEGCompression before giving up");
        // Strips and a width are usually there on this path, so LoadEmbeddedJpeg compares the size
        // and refuses a JPEG that covers one strip of many.
        return LoadEmbeddedJpeg(image, stream_, exif_, directory_, samples, cancel_);
    }

    bool HasPossibleSize(Vyk::SampleType type, Vyk::SampleLayout layout) const
    {
        // The first factor makes the whole product 64 bits wide. 10000 x 10000 pixels with 3
        // samples of 16 bits have 4,800,000,000 bits, more than 32 bits can hold, and give
        // 600,000,000 bytes.
        const std::uint64_t bytes =
            std::uint64_t{tags_.width} * tags_.height * tags_.samplesPerPixel * tags_.bitsPerSample / 8;
        if (!Vyk::IsAcceptableImageSize(tags_.width, tags_.height, type, layout)) return false;
        if (!IsCompressionKnown(tags_.compression, tags_.bitsPerSample))
            return Vyk::FailFmt("{}: The compression {} with {} bits is not supported.", kName,
                                tags_.compression, tags_.bitsPerSample);
        // Counts from the start of the file, so this asks whether the file is long enough for the
        // pixels, not where its strips lie.
        if (tags_.compression == COMPRESSION_NONE) return Vyk::IsInsideStream(stream_, 0, bytes);
        const auto ratio = GetHighestRatio(tags_);
        const std::uint64_t stored = CountStripBytes(exif_, directory_);  // libtiff finds out what 0 means
        // Compares with the least that the image can be packed into. For 144,000,000 bytes with
        // Deflate that is 144,000,000 / 1032 = 139,534 stored bytes; one byte fewer fails.
        // Rounding down favours the file.
        return !ratio || stored == 0 || bytes / *ratio <= stored ||
               Vyk::FailFmt("{}: {} bytes are too few for the image.", kName, stored);
    }

    /// Null, with a logged error, when libtiff cannot decode the directory.
    TiffHandle Open(TiffIOData& data) const
    {
        std::array<char, 2> byteOrder{};
        // Reads the first two bytes of the file, as DecompressImage has put the stream at 0.
        if (!stream_.ReadExactly(byteOrder.data(), byteOrder.size())) return nullptr;
        // The samples stay in the file as they are, so the new header must announce the same byte
        // order, or libtiff would swap 16-bit samples wrongly. Anything but 'I' counts as
        // big-endian.
        data.head = CopyExifValuesToTiff(exif_, directory_, ToByteOrder(byteOrder[0] == 'I'));
        if (data.head.empty()) return Vyk::FailFmt<nullptr>("{}: Failed to copy Exif values to tiff.", kName);
        // The header must be in data by now, as it is the first thing that libtiff reads.
        TiffHandle handle = OpenTiffImage(data, tags_);
        if (!handle) Vyk::LogErrorFmt("{}: Failed to initialize TIFF.", kName);
        return handle;
    }

    VYKStream& stream_;
    const VYKExif& exif_;
    const VYKPropertyID& directory_;
    TiffImageTags tags_;
    const Testable* cancel_;
};

/// Leaves the stream where it stands.
bool DecompressImage(VYKImage& image, VYKStream& stream, const VYKExif& exif, const VYKPropertyID& directory,
                     Samples samples, const Testable* cancel)
{
    // For a JPEG file of its own just the tags that lead to it are checked for damage. Its pixels
    // are described by its own header, so damage to the others need not stop the load.
    constexpr int kJpegTags[] = {TagNumber::kStripOffsets, TagNumber::kJpegOffset,
                                 TagNumber::kJpegOffset + 1};
    // Position 0 is what Decoder needs to read the byte order. The stream goes back on each way
    // out, including errors.
    const StreamOffsetAutoPopper returnHere(stream, 0, VYKStream::kFromStart);
    if (!returnHere) return false;
    if (!IsEmbeddedJpeg(stream, exif, directory))
        return Decoder(stream, exif, directory, cancel).Decode(samples, image);
    if (HasDamagedTags(exif, directory, kJpegTags)) return false;
    return LoadEmbeddedJpeg(image, stream, exif, directory, samples, cancel);
}

/// A JPEG file behind a header that tells its size.
bool LoadPhotoshopThumbnail(VYKImage& image, const VYKExif& exif, const Testable* cancel)
{
    constexpr std::size_t kHeaderSize = 28;
    constexpr std::size_t kSizePosition = 20;
    const VYKPropertyItem* item = nullptr;
    // The size check covers the read at kSizePosition below and keeps the subtraction of
    // kHeaderSize from wrapping around.
    if (!VYKExif_GetPropertyItemReference(&exif, Tags::kPhotoshopThumbnail, &item) || !item->value ||
        item->size < kHeaderSize)
        return false;
    const auto size = ReadWithByteOrder<std::uint32_t>(item->value + kSizePosition, false);
    // The size in the header can be larger than the item, so the smaller one counts: with an item
    // of 5028 bytes and a stated size of 6000, the JPEG loader gets 5000.
    VYKStreamBuffer jpeg(item->value + kHeaderSize, std::min<std::size_t>(size, item->size - kHeaderSize));
    return VYKImageLoader_LibJpeg::LoadNailImage(image, jpeg, cancel);
}

}  // namespace

bool VYKImageLoader_LibTiff::OnLoadRGB(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                       const Testable* cancel)
{
    return LoadFrom_OrdinaryTiff(stream, exif, TiffSampleFormatPolicy::Convert, cancel, image);
}

bool VYKImageLoader_LibTiff::OnLoadThumbnail(VYKExifLoader&, VYKImage& image, VYKStream& stream,
                                             const VYKExif& exif, const Testable* cancel, AdditionalImages*)
{
    // Without a thumbnail the main image is decoded in its place, with 8-bit samples.
    const VYKPropertyID directory =
        VYKExifLoader_LibTiff::FindThumbnailDir(exif).value_or(VYKExifLoader_LibTiff::FindMainImageDir(exif));
    // This is a tag with the JPEG data in its value, not a directory, so DecompressImage could not
    // use it.
    if (directory == Tags::kPhotoshopThumbnail) return LoadPhotoshopThumbnail(image, exif, cancel);
    return DecompressImage(image, stream, exif, directory, Samples::ForThumbnail, cancel);
}

bool VYKImageLoader_LibTiff::LoadImageInfos(VYKExifLoader&, VYKImageInfo& info, VYKStream& stream)
{
    VYKExifLocal exif;
    TiffParser parser(stream, exif);
    // A tag that is not in this list looks absent to TiffImageTags, which then falls back to the
    // standard's value. Whatever the sample type or layout comes to depend on has to be added
    // here.
    if (!parser.SetFilters({Tags::kImageWidth, Tags::kImageLength, Tags::kBitsPerSample, Tags::kCompression,
                            Tags::kPhotometricInterpretation, Tags::kSamplesPerPixel, Tags::kExtraSamples,
                            Tags::kSampleFormat}) ||
        !parser.ParseTiff())
        return false;
    const TiffImageTags tags(exif, Vyk::kMainDirectory);
    // Width and length have no standard value to fall back on, so a file without them fails.
    if (!exif.HasTag(Tags::kImageWidth) || !exif.HasTag(Tags::kImageLength) ||
        HasDamagedTags(exif, Vyk::kMainDirectory))
        return false;
    // A side over 2,147,483,647 turns negative as an int and is reported as 0: 4,294,967,295
    // becomes -1, then 0.
    const auto toSide = [](std::uint32_t side) { return std::max(static_cast<int>(side), 0); };
    // The same choice that OnLoadRGB makes through TiffSampleFormatPolicy::Convert, so that the
    // type told here fits the image loaded later.
    info = VYKImageInfo({toSide(tags.width), toSide(tags.height)},
                        ChooseSampleType(tags, Samples::ForEditing), tags.GetSampleLayout());
    return true;
}

bool VYKImageLoader_LibTiff::LoadFrom_OrdinaryTiff(VYKStream& stream, const VYKExif& exif,
                                                   TiffSampleFormatPolicy policy, const Testable* cancel,
                                                   VYKImage& image)
{
    // Keep avoids the conversion to the default type of the depth, apart from half floats, which
    // ChooseSampleType widens in both cases.
    const Samples samples = policy == TiffSampleFormatPolicy::Keep ? Samples::AsStored : Samples::ForEditing;
    return DecompressImage(image, stream, exif, VYKExifLoader_LibTiff::FindMainImageDir(exif), samples,
                           cancel) ||
           Vyk::FailFmt("VYKImageLoader_LibTiff::{} - failed loading image pixels", __func__);
}

bool VYKImageLoader_LibTiff::LoadFrom_OrdinaryTiff(VYKStream& stream, TiffSampleFormatPolicy policy,
                                                   LoadMakernote loadMakernote, const Testable* cancel,
                                                   VYKImage& image)
{
    const StreamOffsetAutoPopper returnHere(stream);
    VYKExifLocal exif;
    // Only a cancelled load ends here. When the Exif data fails to load for another reason,
    // decoding is still tried with the tags that were read, and it fails by itself if they don't
    // suffice.
    if (!VYKExifLoader_LibTiff().LoadExif(exif, stream, loadMakernote, nullptr, cancel) && cancel &&
        cancel->Test())
    {
        Vyk::LogDebugFmt("VYKImageLoader_LibTiff::{} - loading is cancelled", __func__);
        return false;
    }
    return LoadFrom_OrdinaryTiff(stream, exif, policy, cancel, image);
}

bool VYKImageLoader_LibTiff::LoadFrom_NondestructiveTiff(VYKImage& image, VYKStream& stream,
                                                         const VYKExif& exif,
                                                         const std::string& expectedSoftware,
                                                         std::string& settings, const Testable* cancel)
{
    if (!VYKExifLoader_LibTiff::ConformsToNonDestructiveWorkflow(exif, expectedSoftware))
        return Vyk::FailFmt(
            "VYKImageLoader_LibTiff::{} - trying to load a common image with korvane nondestructive tiff "
            "loading code",
            __func__);
    // The settings are written before the pixels are decoded, so they can be filled although the
    // method returns false.
    if (!exif.GetTagValueAs(Tags::kSettingsOfOriginal, &settings))
        return Vyk::FailFmt("VYKImageLoader_LibTiff::{} - could not get Korvane preset data from exif",
                            __func__);
    // The image is taken from directory 1 by rule, without the search of FindMainImageDir.
    return DecompressImage(image, stream, exif, {1}, Samples::ForEditing, cancel) ||
           Vyk::FailFmt("VYKImageLoader_LibTiff::{} - failed loading image pixels", __func__);
}

bool VYKImageLoader_LibTiff::LoadNailImage(VYKImage& image, VYKStream& stream, const VYKPropertyID& directory,
                                           const Testable* cancel)
{
    const StreamOffsetAutoPopper returnHere(stream);
    VYKExifLocal exif;
    if (!VYKExifLoader_LibTiff().LoadExif(exif, stream, LoadMakernote::No, nullptr, cancel))
        return Vyk::FailFmt("VYKImageLoader_LibTiff::{}: cannot load exif", __func__);
    // The directory must exist and must not hold a mosaic, which is no picture to show. One
    // without a photometric tag passes, since an empty optional differs from kMosaic.
    const bool hasImage = exif.HasTag(directory) &&
                          exif.GetTagValueIfPresent<int>(directory + TagNumber::kPhotometricInterpretation) !=
                              Photometric::kMosaic;
    if (!hasImage || !DecompressImage(image, stream, exif, directory, Samples::ForEditing, cancel))
        return Vyk::MissFmt("VYKImageLoader_LibTiff::{}: cannot load nail image", __func__);
    return image.SetExifPointer(&exif, true);
}
