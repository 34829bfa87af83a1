/*
 * Checks that the orientation of a photograph comes through saving, so that the EXIF tag, the XMP
 * packet and the thumbnail of a JPEG, TIFF or DNG agree on it. MakeExif builds an input in which
 * EXIF and XMP may contradict each other, the fixture gives the paths in a temporary folder, and
 * GetShown reads a saved file back as one code. The tests compare that code after plain saves,
 * after the pixels were turned, after an update of EXIF alone and beside an XMP sidecar. Pictures
 * are stored 64 by 32, so a quarter turn shows in which side is longer.
 */
#include <Vyk/Core/Image.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/ImageIO/PixelDataImage.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/KeyTexts.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/MetadataUpdateStatus.h>
#include <Vyk/Metadata/Model/UpdateBuilder.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Query/PrivateTags.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <fstream>

#include <gtest/gtest.h>

using namespace Vyk;
using Metadata::Location;
using Metadata::TagId;

namespace
{

/// How a photograph was to be shown by the camera, and by the program that turned it.
struct Case
{
    RawType type;
    int exif;
    int xmp;
    // The code on which metadata, saved files and thumbnails have to agree, whichever of the two
    // inputs it comes from.
    int shown;
};

// The XMP packet is filled on its own and then stored inside the Exif, so the two orientations
// stay independent and may differ.
Exif MakeExif(const Case& photo)
{
    Exif exif;
    exif.SetValue(Exif::kMetaDataVykBodyTypeKey, static_cast<unsigned int>(Canon5D));
    exif.SetValue(Exif::kMetaDataOrientationKey, photo.exif);
    SetRawFormatType(*exif.GetInternalExif(), photo.type);
    XmpMeta packet;
    packet.SetProperty(XmpNamespace::kTiff, "Orientation", photo.xmp);
    packet.SaveToExif(exif);
    return exif;
}

/// Twice as wide as high.
SharedPtr<Image> MakeImage()
{
    const std::vector<std::int16_t> samples(64 * 32 * 3, 9000);
    // The pixel data takes an array of plane pointers, hence the address of this one. Interlaced
    // RGB has a single plane, with rows of 64 * 6 = 384 bytes: three samples of two bytes for each
    // pixel.
    const void* const data = samples.data();
    return SharedPtr(CreateImageFromPixelData(*PixelData::CreateNoOwnership(
        &data, 1, kSampleType16s, kSampleLayoutRGB_Interlaced, 64, 32, 64 * 6)));
}

// An absent tag gives 0 and a text that names no orientation gives -1, so neither can pass for a
// code from 1 to 8.
int GetCode(const std::optional<Metadata::TagValue>& tag)
{
    return tag ? ConvertOrientationFromString(std::get<std::string>(*tag)).value_or(-1) : 0;
}

/// The orientation of a file, once its thumbnail was found to agree.
int GetShown(const std::string& path, Size stored = {64, 32})
{
    const auto metadata = Metadata::Metadata::LoadMetadata(path, nullptr);
    const SharedPtr<Image> thumbnail(LoadSmallImage(path, nullptr, nullptr));
    if (!metadata || !thumbnail) return -1;
    const int code = GetCode(metadata->GetTagItem(TagId::Orientation));
    // Codes 5 to 8 swap the sides. Stored as 64 by 32 with code 6 this is false != true, so the
    // thumbnail must be portrait; stored as 32 by 64 with code 1 it is true != false, portrait
    // again.
    const bool isPortrait = (stored.GetWidth() < stored.GetHeight()) != (code > 4);
    EXPECT_EQ(thumbnail->Width() < thumbnail->Height(), isPortrait) << path << ": " << code;
    return code;
}

class TurnedPhotographs : public testing::Test
{
protected:
    // The temporary images live until the end of the full expression, so the references taken from
    // them hold for the whole call.
    bool SaveAsDng(const Metadata::Metadata& metadata)
    {
        return MakeImage()->SaveAsDNG(dng_, metadata, *MakeImage(), *MakeImage(), {}, nullptr, nullptr);
    }

    const ScopedFramework framework_;
    const VykTest::LogCapture log_;
    const VykTest::TemporaryFolder folder_;
    // These initialisers call folder_, which therefore has to be declared before them.
    const std::string jpeg_ = folder_.File("photo.jpg");
    const std::string tiff_ = folder_.File("photo.tif");
    const std::string dng_ = folder_.File("photo.dng");
};

}  // namespace

TEST_F(TurnedPhotographs, LookTheSameInNewFilesForEveryProgram)
{
    // For the raw types XMP decides, unless its value is no orientation: 8 with 9 gives 8. For
    // kRGB the EXIF value decides, unless it is 0: 0 with 8 gives 8.
    const Case cases[] = {{kRawCanon, 1, 6, 6}, {kLinearDNG, 6, 3, 3}, {kRawCanon, 8, 9, 8},
                          {kRGB, 1, 6, 1},      {kRGB, 6, 1, 6},       {kRGB, 0, 8, 8}};
    for (const Case& photo : cases)
    {
        SCOPED_TRACE(testing::Message() << photo.type << ", " << photo.exif << ", " << photo.xmp);
        const SharedPtr<Image> image = MakeImage();
        const auto metadata = Metadata::Metadata::CreateMetadata_Legacy(MakeExif(photo));
        // Compared before anything is written, so a failure here lies in reading the Exif and not
        // in saving.
        EXPECT_EQ(GetCode(metadata->GetTagItem(TagId::Orientation)), photo.shown);
        ASSERT_TRUE(image->SaveAsJPEG(jpeg_, *metadata, {}, nullptr, nullptr));
        ASSERT_TRUE(image->SaveAsTIFF(tiff_, *metadata, {}, nullptr, nullptr));
        ASSERT_TRUE(SaveAsDng(*metadata));
        for (const std::string& path : {jpeg_, tiff_, dng_})
        {
            EXPECT_EQ(GetShown(path), photo.shown) << path;
            const auto saved = Metadata::Metadata::LoadMetadata(path, nullptr);
            // Both places must hold the decided code. In the case of kRGB with 1 and 6, the 6 in
            // XMP has to become 1 in the saved files.
            for (const Location place : {Location::Exif, Location::XMPExif})
                EXPECT_EQ(GetCode(saved->GetTagItemFromLocation(place, TagId::Orientation)), photo.shown)
                    << path << ": " << place;
        }

        // The orientation must be found again even where the options switch the EXIF data off.
        Dictionary withoutExif;
        withoutExif.SetValueForKey(kImageSaveOptionEXIFData, Value(false));
        ASSERT_TRUE(image->SaveDeduceFormat(jpeg_, withoutExif, *metadata->GetExifRepresentation(), nullptr,
                                            nullptr));
        EXPECT_EQ(GetShown(jpeg_), photo.shown);

        ASSERT_TRUE(
            image->SaveAsJPEG(jpeg_, *metadata, {.autoRotation = JpegAutoRotation::Yes}, nullptr, nullptr));
        const SharedPtr<Image> upright(LoadFullImage(jpeg_, {}, nullptr, nullptr));
        ASSERT_TRUE(upright);
        // Turning the pixels for codes 5 to 8 makes 32 by 64 out of 64 by 32, and the width noted
        // in the Exif has to follow.
        EXPECT_EQ(upright->Size(), photo.shown > 4 ? Size(32, 64) : Size(64, 32));
        EXPECT_EQ(upright->GetExif()->GetValue("E:40962").AsInt(), upright->Width());
        // Once the pixels are turned the code must be 1, or a viewer would turn them twice. The
        // new size is passed on because GetShown assumes 64 by 32 otherwise.
        EXPECT_EQ(GetShown(jpeg_, upright->Size()), 1);
    }
}

TEST_F(TurnedPhotographs, StayUprightWhenOtherProgramsTurnThePixels)
{
    const auto metadata = Metadata::Metadata::CreateMetadata_Legacy(MakeExif({kRGB, 6, 6, 6}));
    ASSERT_TRUE(MakeImage()->SaveAsJPEG(jpeg_, *metadata, {}, nullptr, nullptr));
    ASSERT_TRUE(MakeImage()->SaveAsTIFF(tiff_, *metadata, {}, nullptr, nullptr));
    ASSERT_TRUE(SaveAsDng(*metadata));
    for (const std::string& path : {jpeg_, tiff_, dng_})
    {
        // They know nothing of XMP.
        EXPECT_EQ(Metadata::VYKMetadataUpdate()
                      .UpdateTag(TagId::Orientation, "Horizontal")
                      .SetLocations({Location::Exif})
                      .Apply(path),
                  Metadata::MetadataUpdateStatus::Success);
        // JPEG and TIFF follow the changed EXIF value although XMP still says 6, while the DNG
        // goes by XMP and stays at 6.
        EXPECT_EQ(GetShown(path), path == dng_ ? 6 : 1) << path;
    }
    const std::string list = folder_.File("list.vykmultiimages");
    // The unnamed stream is closed at the end of the statement, so the list is complete before it
    // is loaded. It names the DNG without a folder, as both lie in the same one.
    std::ofstream(list) << "images = { 'photo.dng' }";
    EXPECT_EQ(GetShown(list), 6);

    XmpMeta sidecar;
    sidecar.SetProperty(XmpNamespace::kTiff, "Orientation", 8);
    for (const std::string& path : {jpeg_, tiff_, dng_})
    {
        ASSERT_TRUE(sidecar.SaveToXMPFile(path + ".xmp"));
        // The sidecar moves the DNG from 6 to 8, and the other two keep their EXIF value of 1.
        EXPECT_EQ(GetShown(path), path == dng_ ? 8 : 1) << path;
    }
}

// The orientation in XMP is an array here instead of a number. What counts is that saving
// succeeds, with and without turning the pixels; the resulting code is not compared.
TEST_F(TurnedPhotographs, AreSavedWhereXmpHasAListOfOrientations)
{
    Exif exif = MakeExif({kRGB, 6, 6, 6});
    ValueArray list;
    list.Append(8);
    XmpMeta packet;
    packet.SetProperty(XmpNamespace::kTiff, "Orientation", list);
    packet.SaveToExif(exif);
    const auto metadata = Metadata::Metadata::CreateMetadata_Legacy(exif);
    for (const JpegAutoRotation rotation : {JpegAutoRotation::No, JpegAutoRotation::Yes})
        EXPECT_TRUE(MakeImage()->SaveAsJPEG(jpeg_, *metadata, {.autoRotation = rotation}, nullptr, nullptr));
}
