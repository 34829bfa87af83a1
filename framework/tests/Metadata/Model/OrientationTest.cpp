/*
 * Pins down how Exif orientation codes 1 to 8 map to ImageOrientation and back, and what a host is
 * told about them. The first two tests call the conversions directly, with accepted and with
 * refused input. The last one goes the whole way, from an Exif tag through Metadata to a name and
 * a number of clockwise quarter turns.
 */
#include <Vyk/Foundation/Geometry/ImageOrientation.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/Orientation.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using Vyk::ImageOrientation;

TEST(Orientation, ExifCodesGoBothWays)
{
    const ImageOrientation expected[] = {{0, 0, 0}, {0, 1, 0}, {2, 0, 0}, {2, 1, 0},
                                         {1, 0, 1}, {1, 0, 0}, {3, 0, 1}, {3, 0, 0}};
    for (int code = 1; code <= 8; ++code)
    {
        // Starts from a value that no row of the table holds, so that a conversion which wrote
        // nothing can be noticed.
        ImageOrientation orientation(1, 1, 1);
        ASSERT_TRUE(Vyk::ToImageOrientation(code, orientation));
        EXPECT_EQ(orientation, expected[code - 1]);
        int back = 0;
        EXPECT_TRUE(Vyk::FromImageOrientation(orientation, back));
        EXPECT_EQ(back, code);
    }
}

TEST(Orientation, OthersAreRefused)
{
    const VykTest::LogCapture log;
    ImageOrientation orientation(3);
    for (const int code : {0, 9, -1})
        EXPECT_FALSE(Vyk::ToImageOrientation(code, orientation));
    EXPECT_EQ(orientation, ImageOrientation(3));
    int code = 5;
    for (const ImageOrientation sameAsAnother : {ImageOrientation(0, 0, 1), ImageOrientation(2, 1, 1)})
        EXPECT_FALSE(Vyk::FromImageOrientation(sameAsAnother, code));
    EXPECT_EQ(code, 5);
    // One line for each refusal: three codes and two orientations make 5.
    EXPECT_EQ(log.Lines().size(), 5);
}

TEST(Orientation, HostsGetANameAndARotation)
{
    struct Case
    {
        unsigned int code;
        std::optional<std::string> name;
        std::optional<int> clockwiseTurns;
    };
    const Case cases[] = {{0, std::nullopt, std::nullopt},
                          {1, "None", 0},
                          {2, "HorizontalFlip", std::nullopt},
                          {3, "180CW", 2},
                          {5, "270CWAndHorizontalFlip", std::nullopt},
                          {6, "90CW", 1},
                          {8, "270CW", 3}};
    for (const Case& c : cases)
    {
        Vyk::Exif exif;
        // Code 0 leaves the tag out, so both answers must be empty. Codes 2 and 5 have a name but
        // no rotation, since turns alone cannot express a flip.
        if (c.code != 0) exif.SetValue(Vyk::Exif::kMetaDataOrientationKey, c.code);
        const auto metadata = Vyk::Metadata::Metadata::CreateMetadata_Legacy(exif);
        ASSERT_TRUE(metadata);
        EXPECT_EQ(GetOutputOrientation(*metadata), c.name);
        EXPECT_EQ(GetOutputRotation(*metadata), c.clockwiseTurns);
    }
}
