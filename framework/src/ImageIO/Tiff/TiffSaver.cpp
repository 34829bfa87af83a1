/*
 * Writes one or two images with their metadata as a TIFF file. The public methods all end in
 * SaveAs_MultioptionTiff, which checks the options, prepares the metadata and drives one
 * TiffWriter. For each image, libtiff only encodes the pixels; where the strips ended up is read
 * back, put into the metadata as tags and written by the dumper as a directory. The header has to
 * be written first, because the places in the file and the link to the first directory are
 * reckoned from its start.
 */
#include "ImageIO/Tiff/TiffSaver.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Metadata/Exif/TagSetters.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteCodec.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Tiff/TiffDumper.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Samples/LayoutInfo.h"
#include "ImageIO/SaveFlags.h"
#include "ImageIO/SaverImageCopy.h"
#include "ImageIO/Tiff/LibTiff.h"
#include "ImageIO/Tiff/TiffPixels.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/TiffExifSaver.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"
#include "Metadata/Streams/Archives.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace
{

using TiffType = VYKExifSaver_LibTiff::TiffType;

constexpr const char* kSave = "VYKImageSaver_LibTiff::SaveAs_MultioptionTiff";
constexpr const char* kAddImage = "VYKImageSaver_LibTiff::AddImage";
constexpr const char* kCompressImage = "VYKImageSaver_LibTiff::CompressImage";

/// How one image is stored.
struct TiffEncodingSettings
{
    Vyk::SampleType sampleType = Vyk::kSampleTypeUnknown;
    std::uint16_t sampleFormat = SAMPLEFORMAT_UINT;
    std::uint16_t channels = 0;
    std::uint16_t photometric = 0;
    std::uint16_t compression = COMPRESSION_NONE;
    // Goes into the file only with LZW.
    std::uint16_t predictor = PREDICTOR_NONE;
    std::uint32_t rowsPerStrip = 1;
    bool hasAlpha = false;

    std::uint16_t GetBitsPerSample() const
    {
        return static_cast<std::uint16_t>(Vyk::GetNumBitsOfSampleType(sampleType));
    }
};

/// What stays as it is: also signed samples.
Vyk::SampleType KeepSampleType(Vyk::SampleType type)
{
    // AddImage refuses the unknown type, so these two cannot be saved unconverted.
    const bool isUnknown = type == Vyk::kSampleType16x || type == Vyk::kSampleType16f;
    return isUnknown ? Vyk::kSampleTypeUnknown : type;
}

/// What other programs read best.
Vyk::SampleType ConvertSampleType(Vyk::SampleType type, TiffBits bits)
{
    // A forced size wins over the type of the image. Otherwise only the number of bits counts:
    // signed 16-bit samples become unsigned, and 32-bit integers become floating point.
    if (bits == TiffBits::Force8) return Vyk::kSampleType8u;
    if (bits == TiffBits::Force16) return Vyk::kSampleType16u;
    switch (Vyk::GetNumBitsOfSampleType(type))
    {
        case 8: return Vyk::kSampleType8u;
        case 16: return Vyk::kSampleType16u;
        case 32: return Vyk::kSampleType32f;
        default: return Vyk::kSampleTypeUnknown;
    }
}

std::uint16_t GetSampleFormat(Vyk::SampleType type)
{
    if (type == Vyk::kSampleType32f) return SAMPLEFORMAT_IEEEFP;
    return type == Vyk::kSampleType16s || type == Vyk::kSampleType32s ? SAMPLEFORMAT_INT : SAMPLEFORMAT_UINT;
}

bool ChooseColors(Vyk::SampleLayout layout, TiffEncodingSettings& settings)
{
    using enum Vyk::LayoutFamily;
    const Vyk::LayoutInfo* const info = Vyk::FindLayout(layout);
    if (!info) return Vyk::FailFmt("{}: Input format not allowed in tiff! Got: {} channels", kAddImage, 0);
    settings.channels = static_cast<std::uint16_t>(info->channels);
    // Alpha is the channel beyond the one of gray or the three of colour. Four channels of another
    // family are inks.
    settings.hasAlpha =
        (info->family == Gray && info->channels == 2) || (info->family == Color && info->channels == 4);
    switch (info->family)
    {
        case Gray: settings.photometric = PHOTOMETRIC_MINISBLACK; break;
        case Color: settings.photometric = PHOTOMETRIC_RGB; break;
        default: settings.photometric = PHOTOMETRIC_SEPARATED; break;
    }
    return true;
}

void ChooseCompression(TiffCompression compression, TiffEncodingSettings& settings)
{
    if (compression != TiffCompression::Lzw) return;
    if (settings.sampleType == Vyk::kSampleType32f)
    {
        // The image is still saved, only without compression.
        Vyk::LogWarningFmt("{}::{}: LZW compression for 32-bits image is not supported", kAddImage, __LINE__);
        return;
    }
    settings.compression = COMPRESSION_LZW;
    // Differences between neighbours are stored for 8 and 32 bits; 16-bit samples are compressed
    // as they are.
    if (settings.GetBitsPerSample() != 16) settings.predictor = PREDICTOR_HORIZONTAL;
}

/// Strips of about 100 KiB.
std::uint32_t ChooseRowsPerStrip(int width, const TiffEncodingSettings& settings)
{
    constexpr std::uint64_t kStripSize = 100 * 1024;
    const std::uint64_t rowSize = std::uint64_t{settings.channels} * settings.GetBitsPerSample() / 8 *
                                  static_cast<std::uint64_t>(width);
    // Rows of 3000 bytes give strips of 34 rows, or 102000 bytes, while rows of 60000 bytes are
    // strips by themselves. The width must be at least 1, since the size of a row is the divisor.
    return 2 * rowSize < kStripSize ? static_cast<std::uint32_t>(kStripSize / rowSize) : 1;
}

// Places count from the start of the file and have 32 bits, as in the directory. Entry i of both
// vectors belongs to strip i.
struct StripLayout
{
    std::vector<std::uint32_t> offsets;
    std::vector<std::uint32_t> byteCounts;
};

/// Writes the images of one file. The metadata gets the tags that tell how they are stored.
class TiffWriter
{
public:
    // The stream and the metadata must outlive the writer. The dumper gets the same metadata
    // object, so that tags set later reach the directories.
    TiffWriter(VYKStream& stream, VYKExif& metadata, VYKMakerNoteCodec* codec, bool littleEndian)
        : stream_(stream),
          metadata_(metadata),
          dumper_(metadata, stream, codec, littleEndian),
          littleEndian_(littleEndian)
    {
    }

    bool WriteHeader()
    {
        // In a TIFF header, bytes 4 to 7 hold the place of the first directory.
        constexpr std::uint64_t kLinkPosition = 4;
        // The stream need not start with this file, so the places in it count from here.
        if (!stream_.Tell(origin_))
            return Vyk::FailFmt("{}: failed to get the original stream offset", kSave);
        linkPosition_ = origin_ + kLinkPosition;
        return dumper_.DumpHeader() && dumper_.SkipMakerNotePlace();
    }

    /// The directories of the images come in order.
    bool AddImage(const VYKImage& image, int index, ColorProfileSave colorProfileSave,
                  TiffCompression compression, TiffSampleFormatPolicy policy, TiffBits bits)
    {
        TiffEncodingSettings settings;
        // With Keep, the wanted number of bits plays no part.
        settings.sampleType = policy == TiffSampleFormatPolicy::Keep
                                  ? KeepSampleType(image.GetSampleType())
                                  : ConvertSampleType(image.GetSampleType(), bits);
        if (settings.sampleType == Vyk::kSampleTypeUnknown)
            return Vyk::FailFmt("{}: Sample format could not be deduced for tiff export.", kAddImage);
        settings.sampleFormat = GetSampleFormat(settings.sampleType);
        if (!ChooseColors(image.GetSampleLayout(), settings)) return false;
        // The order matters: the compression depends on the sample type, and the strips on the
        // type and the channels.
        ChooseCompression(compression, settings);
        settings.rowsPerStrip = ChooseRowsPerStrip(image.GetWidth(), settings);

        // The pixels go first, since their places are known only once they are written. Then the
        // tags are set, and the directory that holds them follows.
        StripLayout strips;
        if (!CompressImage(image, settings, strips))
            return Vyk::FailFmt("{}: Failed to compress theImage", kAddImage);
        const VYKPropertyID directory{index};
        if (!SetTags(image.GetSize(), settings, strips, directory)) return false;
        if (colorProfileSave == ColorProfileSave::Yes && !SetColorProfile(image.GetExif(), directory))
            return false;
        return WriteDirectory(directory);
    }

private:
    /// Appends the pixels to the stream.
    bool CompressImage(const VYKImage& image, const TiffEncodingSettings& settings, StripLayout& strips)
    {
        TiffIOData data(stream_);
        // libtiff takes this position for the start of its file and counts from here, so its
        // places have to be moved to the start of the real one.
        if (!stream_.Tell(data.origin)) return false;
        const auto create = [&](TiffIOData& target) { return CreateHandle(image, settings, target); };
        const TiffHandle handle = create(data);
        if (!handle) return Vyk::FailFmt("{}: Failed to initialize TIFF.", kCompressImage);
        // TIFFFlushData writes out pending pixels without a directory, so that the places read
        // afterwards are complete.
        return WriteTiffImageData(image, settings.sampleType, *handle, create) &&
               TIFFFlushData(handle.get()) && GetStrips(*handle, data.origin - origin_, strips);
    }

    // Sets what libtiff needs for coding. The directory of the file gets its tags from SetTags, so
    // a change here usually has to be made there too. Several threads may call this at once, which
    // works because it only reads the image and the settings.
    TiffHandle CreateHandle(const VYKImage& image, const TiffEncodingSettings& settings,
                            TiffIOData& data) const
    {
        // The b makes libtiff write big-endian samples; the order has to match that of the dumper.
        TiffHandle handle = GetTiffInstance(littleEndian_ ? "wm" : "wmb", data);
        TIFF* const tiff = handle.get();
        if (!tiff) return nullptr;
        TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, image.GetWidth());
        TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, image.GetHeight());
        TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, settings.GetBitsPerSample());
        TIFFSetField(tiff, TIFFTAG_SAMPLEFORMAT, settings.sampleFormat);
        TIFFSetField(tiff, TIFFTAG_COMPRESSION, settings.compression);
        // The predictor is a tag of the codec, unknown to libtiff until the compression is set.
        if (settings.compression == COMPRESSION_LZW)
            TIFFSetField(tiff, TIFFTAG_PREDICTOR, settings.predictor);
        TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, settings.photometric);
        TIFFSetField(tiff, TIFFTAG_SAMPLESPERPIXEL, settings.channels);
        TIFFSetField(tiff, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
        TIFFSetField(tiff, TIFFTAG_ROWSPERSTRIP, settings.rowsPerStrip);
        return handle;
    }

    /// The start is where libtiff counts from, as seen from the start of the file.
    static bool GetStrips(TIFF& tiff, std::uint64_t start, StripLayout& strips)
    {
        // libtiff owns the arrays, which stay valid only while the handle is open, so the values
        // are copied.
        const std::uint64_t* offsets = nullptr;
        const std::uint64_t* byteCounts = nullptr;
        if (!TIFFGetField(&tiff, TIFFTAG_STRIPOFFSETS, &offsets) || !offsets)
            return Vyk::FailFmt("{}: Failed to read stripoffset from TIFF.", kCompressImage);
        if (!TIFFGetField(&tiff, TIFFTAG_STRIPBYTECOUNTS, &byteCounts) || !byteCounts)
            return Vyk::FailFmt("{}: Failed to read stripcounts from TIFF.", kCompressImage);
        for (std::uint32_t i = 0; i < TIFFNumberOfStrips(&tiff); ++i)
        {
            // If libtiff starts at 1000, its strip at 8 lies at 1008 in the file.
            const std::uint64_t offset = start + offsets[i];
            // The end of each strip must fit too, and the 64-bit sum shows it: 4294900000 plus
            // 100000 is beyond 4294967295.
            if (offset + byteCounts[i] > std::numeric_limits<std::uint32_t>::max())
                return Vyk::FailFmt("{}: The image is too large for a TIFF file.", kCompressImage);
            strips.offsets.push_back(static_cast<std::uint32_t>(offset));
            strips.byteCounts.push_back(static_cast<std::uint32_t>(byteCounts[i]));
        }
        return true;
    }

    /// All values of a tag.
    template <class Number>
    bool SetTag(const VYKPropertyID& tag, const std::vector<Number>& values)
    {
        return AddValueToExif(metadata_, tag, values.data(), values.size(), "TIFF tag");
    }

    bool SetTags(const Vyk::Size& size, const TiffEncodingSettings& settings, const StripLayout& strips,
                 const VYKPropertyID& directory)
    {
        using Short = std::uint16_t;
        using Long = std::uint32_t;
        const auto setShorts = [&](int tag, std::vector<Short> values) {
            return SetTag(directory + tag, values);
        };
        const auto setLongs = [&](int tag, const std::vector<Long>& values) {
            return SetTag(directory + tag, values);
        };
        // TIFF wants these once for each channel, such as 8, 8, 8 for RGB.
        const std::vector<Short> bits(settings.channels, settings.GetBitsPerSample());
        const std::vector<Short> formats(settings.channels, settings.sampleFormat);
        // Stops at the first tag that fails; those before it remain in the metadata.
        return setLongs(TIFFTAG_IMAGEWIDTH, {static_cast<Long>(size.GetWidth())}) &&
               setLongs(TIFFTAG_IMAGELENGTH, {static_cast<Long>(size.GetHeight())}) &&
               setShorts(TIFFTAG_BITSPERSAMPLE, bits) &&
               setShorts(TIFFTAG_COMPRESSION, {settings.compression}) &&
               (settings.compression != COMPRESSION_LZW ||
                setShorts(TIFFTAG_PREDICTOR, {settings.predictor})) &&
               setShorts(TIFFTAG_PHOTOMETRIC, {settings.photometric}) &&
               setShorts(TIFFTAG_SAMPLEFORMAT, formats) &&
               setShorts(TIFFTAG_SAMPLESPERPIXEL, {settings.channels}) &&
               (!settings.hasAlpha || setShorts(TIFFTAG_EXTRASAMPLES, {EXTRASAMPLE_UNASSALPHA})) &&
               setShorts(TIFFTAG_PLANARCONFIG, {PLANARCONFIG_CONTIG}) &&
               setLongs(TIFFTAG_ROWSPERSTRIP, {settings.rowsPerStrip}) &&
               setLongs(TIFFTAG_STRIPOFFSETS, strips.offsets) &&
               setLongs(TIFFTAG_STRIPBYTECOUNTS, strips.byteCounts);
    }

    /// An image whose metadata does not tell its colours has those of the first one.
    bool SetColorProfile(const VYKExif& exif, const VYKPropertyID& directory)
    {
        // Nothing is copied for the first image, whose metadata the output began with.
        if (directory == Vyk::kMainDirectory) return true;
        const bool isKnown = exif.IsValid() && exif.HasTag(Tags::kVykColorSpace);
        const std::vector<signed char> profile =
            (isKnown ? exif : metadata_).GetRawTagValue(Tags::kIccProfile);
        // An image with a known colour space but no profile gets none, rather than that of the
        // first one.
        return profile.empty() || metadata_.SetRawTagValue(directory + Tags::kIccProfile.GetTag(),
                                                           kPropertyTypeUndefined, profile);
    }

    /// The previous directory, or the header, gets the link to this one.
    bool WriteDirectory(const VYKPropertyID& directory)
    {
        std::uint64_t position = 0;
        const char padding = 0;
        // The directory goes behind the pixels, at an even distance from the start, as TIFF
        // demands. If the file starts at 10 and the stream ends at 1011, the distance is 1001 and
        // one byte is added.
        return stream_.Seek(0, VYKStream::kFromEnd) && stream_.Tell(position) &&
               ((position - origin_) % 2 == 0 || stream_.WriteExactly(&padding, 1)) &&
               dumper_.DumpIFD(directory, origin_, linkPosition_, false);
    }

    VYKStream& stream_;
    // Grows with each image by the tags of its directory.
    VYKExif& metadata_;
    TiffDumper dumper_;
    bool littleEndian_;
    std::uint64_t origin_ = 0;
    // Where the place of the next directory has to be entered: first in the header, then in the
    // directory before.
    std::uint64_t linkPosition_ = 0;
};

// The callers fill it by position, so the order of the fields matters.
struct SaveOptions
{
    ExifSave exifSave;
    ColorProfileSave colorProfileSave;
    TiffCompression compression;
    TiffSampleFormatPolicy policy;
    TiffBits bits;
};

/// A small image gets none.
bool AddThumbnail(const VYKImage& image, const SaveOptions& options, TiffWriter& writer)
{
    const BodyType body = image.GetExif().IsValid() ? GetBodyType(&image.GetExif()) : UnknownOrUndefined;
    const auto size = VYKImageSaver_LibTiff().GetThumbnailSize(image.GetSize(), body);
    VYKImageLocal thumbnail;
    // A missing thumbnail does not spoil the file: both cases end in success. A failure to write
    // one does count, as the stream may already have changed.
    if (!size)
        Vyk::LogInfoFmt("{} Cannot create thumbnail - original image too small.", kSave);
    else if (!VYKImageSaver::CreateThumbnailFromImage(image, *size, thumbnail))
        Vyk::LogWarningFmt("{} Creating thumbnail image failed.", kSave);
    else
        return writer.AddImage(thumbnail, 1, options.colorProfileSave, TiffCompression::None, options.policy,
                               TiffBits::Force8) ||
               Vyk::FailFmt("{} Failed to save image - Saving thumbnail failed.", kSave);
    return true;
}

/// With an original, the file is a non-destructive one.
bool SaveAs_MultioptionTiff(const VYKImage& image, const VYKImage* original, VYKStream& stream,
                            const SaveOptions& options, ThumbnailSave thumbnailSave)
{
    if (image.GetWidth() < 1 || image.GetHeight() < 1) return Vyk::FailFmt("{}: image of null size", kSave);
    // Refused because Keep ignores the number of bits.
    if (options.policy == TiffSampleFormatPolicy::Keep && options.bits == TiffBits::Force8)
        return Vyk::FailFmt("Cannot force 8bit and at the same time preserve the output sample format");

    // These live to the end of the function, as the pointers below may refer to them.
    VYKImageLocal copy, originalCopy;
    const VYKImage* const whole = Vyk::GetWholeImage(image, copy);
    const VYKImage* const wholeOriginal = original ? Vyk::GetWholeImage(*original, originalCopy) : nullptr;
    // Fails if an original was given but no whole one could be got; without an original both sides
    // are true.
    if (!whole || !wholeOriginal != !original) return false;

    const VYKExif& exif = image.GetExif();
    // The writer adds its tags to this separate object, not to the metadata of the image.
    VYKExifLocal metadata;
    if (!VYKExifSaver_LibTiff::PrepareOutputExif(exif, options.exifSave, options.colorProfileSave,
                                                 original ? TiffType::NonDestructive : TiffType::Ordinary,
                                                 metadata))
        return Vyk::FailFmt("{}: Failed to initialize output Exif.", kSave);
    // Without valid metadata there is no maker note to encode, and the file becomes little-endian.
    const auto codec = exif.IsValid()
                           ? GetMakerNoteEncoder(Vyk::MakerNoteIdentifier(exif), GetBodyType(&exif), metadata)
                           : nullptr;
    TiffWriter writer(stream, metadata, codec.get(),
                      !exif.IsValid() || TiffDumper::IsNaturallyLittleEndian(exif));
    if (!writer.WriteHeader()) return false;
    if (!writer.AddImage(*whole, 0, options.colorProfileSave, options.compression, options.policy,
                         options.bits))
        return Vyk::FailFmt("{} failed to save image - Could not add processedImage", kSave);
    // Directory 1 holds the original here, uncompressed whatever was chosen for the edited image.
    if (wholeOriginal && !writer.AddImage(*wholeOriginal, 1, options.colorProfileSave, TiffCompression::None,
                                          options.policy, options.bits))
        return Vyk::FailFmt("{} Failed add nondestructive original image", kSave);
    // A thumbnail would need directory 1 as well, so a file with an original has none.
    const bool wantsThumbnail =
        !original && options.exifSave == ExifSave::Yes && thumbnailSave == ThumbnailSave::Yes;
    return !wantsThumbnail || AddThumbnail(*whole, options, writer);
}

}  // namespace

bool VYKImageSaver_LibTiff::Save(const VYKImage& image, VYKStream& stream, const unsigned int& flags)
{
    // The flags decide only on the metadata and the colour profile. Images of 8 and 16 bits keep
    // their size and get LZW, while those of 32 bits are saved uncompressed as floating point.
    return SaveAsTiff(image, stream, GetExifSave(flags), GetColorProfileSave(flags), TiffCompression::Lzw,
                      TiffSampleFormatPolicy::Convert, TiffBits::Keep, ThumbnailSave::Yes);
}

bool VYKImageSaver_LibTiff::SaveAsTiff(const VYKImage& image, VYKStream& stream, ExifSave exifSave,
                                       ColorProfileSave colorProfileSave, TiffCompression compression,
                                       TiffSampleFormatPolicy policy, TiffBits bits,
                                       ThumbnailSave thumbnailSave)
{
    // Null marks an ordinary file.
    return SaveAs_MultioptionTiff(image, nullptr, stream,
                                  {exifSave, colorProfileSave, compression, policy, bits}, thumbnailSave);
}

bool VYKImageSaver_LibTiff::SaveAsNondestructiveTiff(const VYKImage& edited, const VYKImage& original,
                                                     VYKStream& stream, ExifSave exifSave,
                                                     ColorProfileSave colorProfileSave,
                                                     TiffCompression compression,
                                                     TiffSampleFormatPolicy policy, TiffBits bits)
{
    return SaveAs_MultioptionTiff(edited, &original, stream,
                                  {exifSave, colorProfileSave, compression, policy, bits}, ThumbnailSave::No);
}
