/*
 * Checks how an image is described for a recording, once from a live image object and once from
 * raw pixels with their metadata. Whole dictionaries are compared, so a missing or extra key fails
 * a test just as a wrong value does. Equality does not tell signed from unsigned numbers, which is
 * why the type of the width is checked separately.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Diagnostics/Recording/ImageScenario.h>
#include <Vyk/Foundation/Text/TextFormat.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include <gtest/gtest.h>

using namespace Vyk;

TEST(ImageScenario, DescribesAnImageWithoutMetadata)
{
    const SharedPtr image(new TileImage(640, 480, kSampleType16s, kSampleLayoutRGB_Planar));
    image->SetColorSpace(ColorSpace::AdobeRGBColorSpace());
    Dictionary expected{{"width", 640},
                        {"height", 480},
                        {"sampleType", "SampleType16s"},
                        {"sampleLayout", "SampleLayoutRGB_Planar"},
                        {"imageFileType", ""},
                        {"colorSpace", ColorSpace::AdobeRGBColorSpace().GetDescription()}};
    EXPECT_EQ(TileImageScenario(*image), expected);

    // The full description is the short one plus two keys, so the same dictionary is extended
    // instead of being written anew.
    expected.SetValueForKey("imageId", Format("%p", static_cast<void*>(image.get())));
    expected.SetValueForKey("isLoaded", false);
    EXPECT_EQ(ImageScenario(*image, false), expected);
    EXPECT_EQ(ImageScenario(*image, false)["width"].Type(), ValueType::UnsignedInteger);
}

TEST(ImageScenario, DescribesPixelsByTheirMetadata)
{
    const PixelData pixels(kSampleType8u, kSampleLayoutRGB_Interlaced, 100, 50, "");
    const ColorSpace& sRGB = ColorSpace::sRGBColorSpace();
    Exif exif;
    // The stored number 1 must come back below as the name "RGB".
    ASSERT_TRUE(exif.SetValue(Exif::kMetaDataVykImageFileTypeKey, 1));
    ASSERT_TRUE(exif.SetICCProfile(sRGB));

    const int references = sRGB.GetRefCount();
    const Dictionary description = PixelDataScenario(pixels, exif, true);
    EXPECT_EQ(description, (Dictionary{{"width", 100},
                                       {"height", 50},
                                       {"sampleType", "SampleType8u"},
                                       {"sampleLayout", "SampleLayoutRGB_Interlaced"},
                                       {"imageFileType", "RGB"},
                                       {"colorSpace", sRGB.GetDescription()},
                                       {"isLoaded", true}}));
    EXPECT_EQ(description["width"].Type(), ValueType::Integer);
    // The description is still alive here, so an equal count shows that it holds no reference to
    // the shared color space, only its text.
    EXPECT_EQ(sRGB.GetRefCount(), references);
}
