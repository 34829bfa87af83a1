/*
 * Checks the queries that decide whether an image can be loaded for a purpose. Hand-made EXIF
 * objects go straight to the single checks on extension, dimensions, pixel format, pixel size,
 * sample layout and raw format, so that each can be judged without a file. IsImageSupported is
 * then run on real JPEG files, where the order of those checks decides which status comes back.
 * That test registers every camera body in the black list as its final step, after the same file
 * has been accepted. The last test reads a list file that names several images.
 */
#include <Vyk/Core/CStyle/VYKImageInfo.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/CameraBodyBlackList.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/ImageSupport.h>

#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Vyk;
using enum ImageFormatStatus;
using testing::ElementsAre;
using VykTest::RawTag;

namespace
{

using Types = std::unordered_set<LoadingType>;

// One-element sets, because the queries take a set of purposes. The tables below compare whole
// sets, so each constant stands for a request for that single purpose.
const Types kRaw{LoadingType::Raw};
const Types kRgb{LoadingType::Rgb};
const Types kLinear{LoadingType::LinearDng};
const Types kWatermark{LoadingType::Watermark};
const Types kHdr{LoadingType::HDR32float};

// Writes the raw type and the body into the private tags {9, 6} and {9, 24}, where a query can
// find them without camera data. The extra tags are applied last, so a case that names one of
// these two paths would replace the value.
VYKExifLocal MakeExif(RawType type, BodyType body, const std::vector<RawTag>& tags = {})
{
    VYKExifLocal exif;
    exif.SetTagValue({9, 6}, static_cast<unsigned int>(type));
    exif.SetTagValue({9, 24}, static_cast<unsigned int>(body));
    VykTest::SetTags(exif, tags);
    return exif;
}

/// A DNG file with its image in the main directory.
VYKExifLocal MakeDng(std::uint16_t photometric, std::uint16_t samplesPerPixel, BodyType body)
{
    // The raw type is kRawDNGBayer even when the photometric value says linear, so a linear DNG
    // differs from a mosaic one only in tags 262 and 277. Tag 254 with value 0 marks the directory
    // as the full-resolution image.
    return MakeExif(kRawDNGBayer, body,
                    {{"0:50706", {1, 4, 0, 0}},
                     {"0:254", {0}},
                     {"0:256", {100}},
                     {"0:257", {100}},
                     {"0:262", {photometric}},
                     {"0:277", {samplesPerPixel}}});
}

// Values of the photometric tag 262 in a DNG: one colour per pixel behind a filter pattern, or all
// colours present in each pixel.
constexpr std::uint16_t kMosaic = 32803;
constexpr std::uint16_t kLinearRaw = 34892;

}  // namespace

TEST(ImageSupport, FormatsServePurposes)
{
    const VYKExifLocal picture = MakeExif(kRGB, UnknownOrUndefined);
    const VYKExifLocal raw = MakeExif(kRawCanon, Canon1Ds);
    const VYKExifLocal mosaic = MakeDng(kMosaic, 1, Canon5D);
    const VYKExifLocal linear = MakeDng(kLinearRaw, 3, Canon5D);
    // The exif member is a reference, which avoids copies but requires the four objects above to
    // outlive the table.
    const struct
    {
        VYKImageFormats format;
        const VYKExif& exif;
        std::vector<Types> supported;
    } cases[] = {
        {VYK_FORMAT_JPEG, picture, {kRgb, kWatermark}},
        {VYK_FORMAT_PNG, picture, {kWatermark}},
        {VYK_FORMAT_TIFF, picture, {kRgb, kWatermark, kHdr}},
        {VYK_FORMAT_TIFF, raw, {kRaw}},
        {VYK_FORMAT_CR2, raw, {kRaw}},
        {VYK_FORMAT_DNG, mosaic, {kRaw}},
        {VYK_FORMAT_OTHER_DNG, linear, {kLinear}},
    };
    // Each row is tried with six sets, the empty one included. A set missing from the row must be
    // refused, so PNG passes for kWatermark alone, and a request for no purpose is refused for all
    // formats here.
    for (const auto& [format, exif, supported] : cases)
        for (const Types& types : {kRaw, kRgb, kLinear, kWatermark, kHdr, Types()})
            EXPECT_EQ(IsImageExtensionSupported("", types, format, exif),
                      std::ranges::find(supported, types) == supported.end() ? UnsupportedExtension
                                                                             : SupportedImage)
                << format << " " << types;
}

TEST(ImageSupport, PixelsMustBeOfAKnownKind)
{
    const VYKExifLocal picture = MakeExif(kRGB, UnknownOrUndefined);
    const VYKExifLocal deep = MakeExif(kRGB, UnknownOrUndefined, {{"0:258", {32, 32, 32}}});
    // Sample type and layout stay fixed, so only the size can change the answer. With 15 by 4000
    // the long side does not make up for the short one, while 16 by 16 is just enough.
    const auto size = [](int width, int height) {
        return IsImageDimensionSupported("", {width, height, kSampleType8u, kSampleLayoutY});
    };
    EXPECT_EQ(size(16, 16), SupportedImage);
    EXPECT_EQ(size(15, 4000), UnsupportedDimensions);

    // Size and sample type are held at accepted values. The purpose matters here: YA and RGBA are
    // refused for kRgb but accepted for kWatermark, and CMYK is refused even there.
    const auto layout = [&](SampleLayout layout, const Types& types) {
        return IsPixelFormatSupported("", picture, {16, 16, kSampleType8u, layout}, types);
    };
    EXPECT_EQ(layout(kSampleLayoutRGB_Interlaced, kRgb), SupportedImage);
    EXPECT_EQ(layout(kSampleLayoutYA_Planar, kRgb), UnsupportedYA);
    EXPECT_EQ(layout(kSampleLayoutYA_Planar, kWatermark), SupportedImage);
    EXPECT_EQ(layout(kSampleLayoutRGBA_Planar, kRgb), UnsupportedPhotometric);
    EXPECT_EQ(layout(kSampleLayoutRGBA_Planar, kWatermark), SupportedImage);
    EXPECT_EQ(layout(kSampleLayoutCMYK_Planar, kWatermark), UnsupportedPhotometric);

    // The EXIF object is a parameter because it can overrule the pixels: 16-bit samples pass with
    // picture but fail with deep, whose tag 258 announces 32 bits per sample. 32-bit floats pass
    // for kHdr, 32-bit integers do not.
    const auto type = [&](SampleType type, const Types& types, const VYKExif& exif) {
        return IsPixelSizeSupported("", exif, {16, 16, type, kSampleLayoutY}, types);
    };
    EXPECT_EQ(type(kSampleType16u, kRgb, picture), SupportedImage);
    EXPECT_EQ(type(kSampleType16u, kRgb, deep), UnsupportedPixelSize);
    EXPECT_EQ(type(kSampleType32f, kRgb, picture), UnsupportedPixelSize);
    EXPECT_EQ(type(kSampleType32f, kHdr, deep), SupportedImage);
    EXPECT_EQ(type(kSampleType32s, kHdr, picture), UnsupportedPixelSize);

    EXPECT_EQ(IsSampleLayoutSupported("", {16, 16, kSampleType8u, kSampleLayoutBGRA_Planar}), SupportedImage);
    EXPECT_EQ(IsSampleLayoutSupported("", {16, 16, kSampleType8u, kSampleLayoutCMYK_Planar}),
              InvalidSampleLayout);
}

TEST(ImageSupport, RawDataMustBeOfAKnownKind)
{
    // Neighbouring rows differ in one respect to show what decides. Photometric 6 is refused in a
    // TIFF but not in a JPEG; kRawCanon in a TIFF passes for Canon1Ds but not for Canon5D; two
    // samples per mosaic pixel are accepted for Canon5DMkIV but not for NikonD810.
    const struct
    {
        VYKImageFormats format;
        VYKExifLocal exif;
        ImageFormatStatus expected;
    } cases[] = {
        {VYK_FORMAT_OTHER_DNG, MakeDng(kMosaic, 1, Canon5D), UnsupportedDNG},
        {VYK_FORMAT_TIFF, MakeExif(kRGB, UnknownOrUndefined), SupportedImage},
        {VYK_FORMAT_TIFF, MakeExif(kRGB, UnknownOrUndefined, {{"0:262", {6}}}), UnsupportedPhotometric},
        {VYK_FORMAT_JPEG, MakeExif(kRGB, UnknownOrUndefined, {{"0:262", {6}}}), SupportedImage},
        {VYK_FORMAT_TIFF, MakeExif(kRGB, UnknownOrUndefined, {{"0:262", {5}}}), UnsupportedPhotometric},
        {VYK_FORMAT_TIFF, MakeExif(kRawCanon, Canon1Ds), SupportedImage},
        {VYK_FORMAT_TIFF, MakeExif(kRawCanon, Canon5D), UnsupportedPhotometric},
        {VYK_FORMAT_CR2, MakeExif(kRawCanonCR2, Canon5D), SupportedImage},
        {VYK_FORMAT_CR2, MakeExif(kRawCanonCR2, UnidentifiedCanon), UnsupportedRaw},
        {VYK_FORMAT_RAF, MakeExif(kRawFujiBayer, FujiS5), UnsupportedRaw},
        {VYK_FORMAT_CR2, MakeExif(kRawCanonSRaw, Canon5D), UnsupportedSRaw},
        {VYK_FORMAT_NEF, MakeExif(kRawNikonSRaw, NikonD810), UnsupportedSRaw},
        {VYK_FORMAT_ARW, MakeExif(kRawSonySRaw, SonyA1), UnsupportedSRaw},
        {VYK_FORMAT_DNG, MakeDng(kMosaic, 1, NikonD810), SupportedImage},
        {VYK_FORMAT_DNG, MakeDng(kMosaic, 2, NikonD810), InvalidSampleLayout},
        {VYK_FORMAT_DNG, MakeDng(kMosaic, 2, Canon5DMkIV), SupportedImage},
    };
    // The rows have no names, so a failure prints format, body and raw type to identify the row.
    for (const auto& [format, exif, expected] : cases)
        EXPECT_EQ(IsRawFormatSupported("", exif, format, {}), expected)
            << format << " " << GetBodyType(&exif) << " " << exif.GetTagValue({9, 6});
}

TEST(ImageSupport, AnswersTheFirstObjection)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("image.jpg");
    const auto save = [&](int width, int channels) {
        VykTest::WriteFile(path, VykTest::EncodeJpeg(VykTest::MakeJpegPixels(width, 20, channels)));
    };
    // Nothing has been written to the path yet, so the query fails before it can judge format or
    // purpose.
    EXPECT_EQ(IsImageSupported(path, kRgb), UnsupportedInfoFormat);
    // A width of 15 is too small, yet a request for kRaw is answered with the extension. This
    // shows that the extension is judged before the dimensions.
    save(15, 3);
    EXPECT_EQ(IsImageSupported(path, kRaw), UnsupportedExtension);
    EXPECT_EQ(IsImageSupported(path, kRgb), UnsupportedDimensions);
    // Twenty pixels clear the size limit, which lets the check of the four channels be reached.
    save(20, 4);
    EXPECT_EQ(IsImageSupported(path, kWatermark), UnsupportedPhotometric);
    save(20, 1);
    EXPECT_EQ(IsImageSupported(path, kRgb), SupportedImage);

    // The unchanged file is accepted before the list is filled and refused after it, so the black
    // list alone accounts for the new status.
    const ScopedFramework framework(1);
    EXPECT_EQ(IsImageSupported(path, kRgb), SupportedImage);
    AddAllCameraBodiesToBlackList();
    EXPECT_EQ(IsImageSupported(path, kRgb), UnsupportedBlackListed);
}

TEST(ImageSupport, ListsNameTheirImages)
{
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("list.vykmultiimages");
    // The named images are never created: the list is read as text and its order is kept. A path
    // that is not a list comes back as its own single entry.
    VykTest::WriteFile(path, "images = { \"/a/first.jpg\", \"/b/second.jpg\" }");
    EXPECT_THAT(GetImageNamesForMultiimage(path), ElementsAre("/a/first.jpg", "/b/second.jpg"));
    EXPECT_THAT(GetImageNamesForMultiimage("/a/first.jpg"), ElementsAre("/a/first.jpg"));
}
