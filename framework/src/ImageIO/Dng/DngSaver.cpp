/*
 * Saves an RGB image as a linear DNG with a JPEG preview and an uncompressed thumbnail. SaveAsDNG
 * collects the tags in one set of metadata, which the steps for the three images add to, and
 * finishes the file when all are written. The samples of the main image are stretched so that the
 * largest expected one becomes 65535. The white level tag, together with the white in the XMP
 * packet, lets the loader of this framework undo that.
 */
#include "ImageIO/Dng/DngSaver.h"

#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/CStyle/VYKTileImage.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/DNG/XmpWhiteLevels.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/PrivateTags.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Cameras/FindCameraBody.h"
#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/Dng/DngLinearization.h"
#include "ImageIO/Dng/DngWriter.h"
#include "ImageIO/Jpeg/JpegSaver.h"
#include "Metadata/DNG/DngBodyTags.h"
#include "Metadata/DNG/DngXmpSettings.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/DngExifSaver.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "Platform/Dng/DngError.h"
#include "Platform/Dng/DngIfd.h"
#include "Platform/LosslessJpegEncoder.h"

#include <algorithm>

using Vyk::DngWriter;

namespace
{

constexpr const char* kName = "VYKImageSaver_DNG::SaveAsDNG";
constexpr int kColors = 3;

enum Images : std::size_t
{
    kPreview,
    kMainImage,
    kThumbnail,
    kImageCount,
};

// WriteMainImage sends the pixels to kMainImage but the tags to kSavedDngImageDirectory. If the
// enumerators were reordered the two would part, so the build stops here.
static_assert(Vyk::kSavedDngImageDirectory.GetTag() == kMainImage - 1);

bool CopyAsRgb(const VYKTileImage& source, const Vyk::Rect& rect, Vyk::SampleType type, VYKImage& copy)
{
    // The negative offset brings the corner of the rectangle to the origin of the copy: with a
    // corner at (256, 512), that pixel lands at (0, 0).
    return VYKImage_Create(&copy, rect.GetWidth(), rect.GetHeight(), type, Vyk::kSampleLayoutRGB_Interlaced,
                           nullptr, "") &&
           source.CopySubImageSync(nullptr, rect, copy, {-rect.GetLeft(), -rect.GetTop()});
}

bool IsRgb(const VYKTileImage& image)
{
    // Comparing the planar form covers interlaced images too. An alpha channel is accepted, but
    // CopyAsRgb does not keep it.
    const Vyk::SampleLayout layout = Vyk::GetPlanarSampleLayout(image.GetSampleLayout());
    return layout == Vyk::kSampleLayoutRGB_Planar || layout == Vyk::kSampleLayoutRGBA_Planar ||
           layout == Vyk::kSampleLayoutBGRA_Planar;
}

/// Makes the tiles of the file.
class TileEncoder
{
public:
    /// The largest 16s sample becomes the largest one of the file.
    TileEncoder(const VYKTileImage& image, int largestSample) : image_(image)
    {
        // Other types have one more bit to give.
        const bool isSigned = image.GetSampleType() == Vyk::kSampleType16s;
        type_ = isSigned ? Vyk::kSampleType16s : Vyk::kSampleType16u;
        table_ = MakeScalingTable(isSigned ? largestSample : 2 * largestSample + 1, kLargestDngSample);
        // Samples above the largest one are clipped to 65535. With 20000 as the largest 16s
        // sample, the entries from 20001 to 32767 get that value.
        table_.resize(isSigned ? INT16_MAX + 1 : UINT16_MAX + 1, kLargestDngSample);
        // Negative 16s samples are looked up by their bits as 32768 to 65535, and become 0. For
        // other types the table has its full size already, and this changes nothing.
        table_.resize(UINT16_MAX + 1, 0);  // the negative samples
    }

    DngWriter::Block operator()(const Vyk::Rect& rect, const Vyk::Size& tile) const
    {
        const std::size_t rowSize = static_cast<std::size_t>(tile.GetWidth()) * kColors;
        VYKImageLocal part;
        // Thrown because a block has no way to tell of a failure; SaveAsDNG turns it into false.
        if (!CopyAsRgb(image_, rect, type_, part))
            throw dng_exception(dng_error_unknown, "The pixels of the image cannot be read.");
        // Has the size of a whole tile and starts as zeros. Where rect is smaller than the tile,
        // the rest of each row and the rows below stay 0.
        std::vector<std::uint16_t> samples(rowSize * tile.GetHeight());
        const std::size_t visibleSize = static_cast<std::size_t>(rect.GetWidth()) * kColors;
        for (int y = 0; y < rect.GetHeight(); ++y)
        {
            const std::uint16_t* const source = Vyk::GetPlane(part).GetPixel<std::uint16_t>(0, y);
            std::transform(source, source + visibleSize, &samples[y * rowSize],
                           [table = table_.data()](std::uint16_t sample) { return table[sample]; });
        }
        return Vyk::CompressLosslessJpeg(samples, tile.GetWidth(), kColors);
    }

private:
    const VYKTileImage& image_;
    Vyk::SampleType type_;
    std::vector<std::uint16_t> table_;
};

/// Where white lies in an image that another program has made linear.
std::uint16_t GetForeignWhiteLevel(const VYKExif& exif)
{
    constexpr float kLowest = (1 << 14) + 1;  // a lower one tells samples of 14 bits
    // Only a source that is a linear DNG has its camera looked up; others get 65535. A saturation
    // of 16000 gives 16000 / 32767 * 65535, about 32000, while one of 5000 would give about 10000
    // and is raised to 16385.
    const ICameraBody* const body = VYKExif_IsLinearDNG(exif) ? Vyk::FindCameraBody(exif) : nullptr;
    float white = INT16_MAX;
    if (!body || !body->GetSaturationCapteur(&exif, &white)) return kLargestDngSample;
    // Rounded down, it is the same after any number of saves.
    return static_cast<std::uint16_t>(std::max(white / INT16_MAX * kLargestDngSample, kLowest));
}

/// What the sensor gives where it is clipped, which often lies above the white of the file.
int FindLargestSample(const VYKExif& exif, int white)
{
    // For a white of 10000, a saturation of 15000 is taken as it is, 25000 is cut to 20000 and
    // 8000 is raised to 10000. If the camera or its saturation is unknown, white itself is the
    // largest sample.
    const ICameraBody* const body = Vyk::FindCameraBody(exif);
    VYKExifLocal linear;  // as a load will see it
    float saturation = 0;
    if (!body || !VYKExif_Copy(&exif, &linear, true) || !SetRawFormatType(linear, kLinearDNG) ||
        !body->GetSaturationCapteur(&linear, &saturation))
        return white;
    // A white level of less than half the range would be too coarse to tell the scale.
    return std::clamp(static_cast<int>(saturation), white, std::min<int>(2 * white, INT16_MAX));
}

void WriteMainImage(const VYKTileImage& image, const VYKExif& source, const VYKExif& exif, VYKExif& file,
                    DngWriter& writer)
{
    // A load undoes the scaling that the XMP packet and the white level tell of.
    const auto scaledWhite = Vyk::GetAdobeWhiteLevelFromXMP(*Vyk::XmpMeta::CreateFromExifOrEmpty(exif));
    // At least 1, because the largest sample can be as low as this and MakeScalingTable divides by
    // it.
    const int white = std::max<int>(scaledWhite.value_or(INT16_MAX), 1);
    const int largest = FindLargestSample(exif, white);
    writer.WriteTiles(kMainImage, image.Size(), {sfMainImage, piLinearRaw, kColors, 16, ccJPEG},
                      TileEncoder(image, largest));
    // The entry for white is what the encoder makes of a 16s sample of that value: with 10000 and
    // a largest sample of 15000 it is 43690, from which Rescale gets the 15000 back. The index is
    // in range, since largest is not below white. Without a white in the XMP packet, the metadata
    // of the source decides.
    const std::uint16_t whiteLevel =
        scaledWhite ? MakeScalingTable(largest, kLargestDngSample)[white] : GetForeignWhiteLevel(source);
    const Vyk::DngTagSetter tags(file, Vyk::kSavedDngImageDirectory);
    tags.SetShorts(ToTagID(Vyk::DngTag::BlackLevel), std::vector<std::uint16_t>(kColors, 0));
    tags.SetShorts(ToTagID(Vyk::DngTag::WhiteLevel), std::vector<std::uint16_t>(kColors, whiteLevel));
}

bool WritePreview(const VYKTileImage& preview, VYKExif& file, DngWriter& writer)
{
    constexpr unsigned int kQuality = 90;
    VYKImageLocal copy;
    if (!CopyAsRgb(preview, preview.Bounds(), Vyk::kSampleType8u, copy))
        return Vyk::FailFmt("{}:: Can't Allocate pixel buffer fo Preview for save DNG", kName);
    VYKMutableStreamBuffer jpeg;
    if (!VYKImageSaver_LibJpeg().SaveAsJpeg(copy, jpeg, 0, ThumbnailSave::No, JpegAutoRotation::No, kQuality))
        return Vyk::FailFmt("{}:: JPEG Compression error", kName);
    writer.WriteStrip(kPreview, preview.Size(), {sfPreviewImage, Photometric::kYCbCr, kColors, 8, ccJPEG},
                      {static_cast<const std::uint8_t*>(jpeg.GetBuffer()), jpeg.GetSize()});

    const Vyk::DngTagSetter tags(file, DngWriter::GetDirectory(kPreview));
    tags.SetReals(529, kPropertyTypeRational, {0.299, 0.587, 0.114}, 1000);      // the weights of the colours
    tags.SetShorts(530, {1, 1});                                                 // no subsampling
    tags.SetShorts(531, {2});                                                    // so all lie in one place
    tags.SetReals(532, kPropertyTypeRational, {0, 255, 128, 255, 128, 255}, 1);  // the full range
    return true;
}

bool WriteThumbnail(const VYKTileImage& thumbnail, DngWriter& writer)
{
    VYKImageLocal copy;
    if (!CopyAsRgb(thumbnail, thumbnail.Bounds(), Vyk::kSampleType8u, copy))
        return Vyk::FailFmt("{}:: Can't Allocate pixel buffer fo Thumbnail while saving DNG", kName);
    // Rows are appended one by one, since those of an image may be padded while the strip holds
    // them without gaps.
    DngWriter::Block samples;
    for (int y = 0; y < copy.GetHeight(); ++y)
    {
        const std::uint8_t* const row = Vyk::GetPlane(copy).GetPixel<std::uint8_t>(0, y);
        samples.insert(samples.end(), row, row + copy.GetWidth() * kColors);
    }
    writer.WriteStrip(kThumbnail, thumbnail.Size(),
                      {sfPreviewImage, Photometric::kRgb, kColors, 8, ccUncompressed}, samples);
    return true;
}

void SetColors(Vyk::PreviewColorSpace colorSpace, Images image, VYKExif& file)
{
    const Vyk::DngTagSetter tags(file, DngWriter::GetDirectory(image));
    tags.SetLongs(TagNumber::kPreviewColorSpace, {static_cast<std::uint32_t>(colorSpace)});
}

}  // namespace

bool VYKImageSaver_DNG::SaveAsDNG(const VYKExif& source, const VYKExif& exif, ExifSave exifSave,
                                  const VYKTileImage& image, const VYKTileImage& preview,
                                  const VYKTileImage& thumbnail,
                                  const std::optional<DngPreviewColors>& colors, VYKStream& stream)
try
{
    if (!IsRgb(image)) return Vyk::FailFmt("{}:: Only RGB images can be saved as DNG", kName);
    if (std::min({image.Size().Min(), preview.Size().Min(), thumbnail.Size().Min()}) < 1)
        return Vyk::FailFmt("{}:: An empty image cannot be saved as DNG", kName);
    VYKExifLocal file;
    if (!VYKExifSaver_DNG::CopyTagsFromExifToDNGStruct(image.Size(), exifSave, exif, file))
        return Vyk::FailFmt("{}:: An error occurred during the setting of the dng tags", kName);
    // The writer works with the same metadata that the steps below still add tags to, so they must
    // all be done before Finish.
    DngWriter writer(file, stream, true);
    if (!WritePreview(preview, file, writer) || !WriteThumbnail(thumbnail, writer)) return false;
    // Without these tags, the loader goes by what the JPEG tells of its colours, or else takes
    // sRGB.
    if (colors)
    {
        SetColors(colors->preview, kPreview, file);
        SetColors(colors->thumbnail, kThumbnail, file);
    }
    WriteMainImage(image, source, exif, file, writer);
    writer.Finish(kImageCount, Vyk::kDngVersion1_6, Vyk::kDngVersion1_1);
    return true;
}
catch (const dng_exception& error)
{
    // The failure may come after some images were written, so the stream can hold part of a file
    // when this returns false.
    return Vyk::FailFmt("{}:: exception caught (error 0x{:08x})", kName, int{error.ErrorCode()});
}
catch (...)
{
    return Vyk::FailFmt("{}:: Exception caught", kName);
}
