/*
 * Splits a mosaic into four planes of half its width and height, and checks the order of the
 * planes, the rounding and the metadata. MakeImage marks its images with a tag, which is looked
 * for in the result. The same checks run with an empty target and with ready-made bitmaps, and
 * images that do not fit are refused both as source and as target.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/RawLoaders/CanonDeinterlace.h>

#include "Support/HostBitmap.h"

#include <tuple>

#include <gtest/gtest.h>

namespace
{

VYKImage MakeImage(int width, int height, Vyk::SampleType type, Vyk::SampleLayout layout)
{
    VYKImage image(width, height, type, layout);
    VYKImage_Create(&image, "");
    image.GetExif().SetTagValue({9, 11}, Vyk::Value(0xE1E1E1E1U));
    return image;
}

TEST(CanonDeinterlace, SplitsByTheGridAndDropsWhatIsOdd)
{
    VYKImage mosaic = MakeImage(5, 3, Vyk::kSampleType16u, Vyk::kSampleLayoutY);
    auto* const samples = static_cast<std::uint16_t*>(mosaic.GetChannelBufferAddress(0));
    // Rows may be padded, so the step between them comes from the row size in bytes, halved for
    // 16-bit samples. Sample 7, for example, goes to row 1, column 2.
    for (int i = 0; i < 15; ++i)
        samples[i / 5 * mosaic.GetRowByteSize() / 2 + i % 5] = static_cast<std::uint16_t>(i);
    VykTest::HostBitmap hostMosaic(mosaic, VykTest::RowOrder::Packed),
        hostSplit(MakeImage(2, 1, Vyk::kSampleType16s, Vyk::kSampleLayoutRGBG_Planar),
                  VykTest::RowOrder::Packed);
    // An empty target is given its size and memory by the call, and it has the tag even if copying
    // the metadata is not requested. The third case uses bitmaps with packed rows and a target of
    // the right size.
    for (const auto& [source, target, copyExif] : {std::tuple(&mosaic, VYKImage(), false),
                                                   {&mosaic, VYKImage(), true},
                                                   {&hostMosaic.image, hostSplit.image, true}})
    {
        // The members of the list are constant, so the call gets a copy that it can write to.
        VYKImage split = target;
        ASSERT_TRUE(Canon::RawDesinterlace(source, &split, copyExif));
        ASSERT_EQ(split.GetSize(), Vyk::Size(2, 1));
        std::vector<int> planes;
        // Two samples are read from each plane: i / 2 selects the plane and i % 2 the column.
        for (unsigned int i = 0; i < 8; ++i)
            planes.push_back(static_cast<const std::int16_t*>(split.GetChannelBufferAddress(i / 2))[i % 2]);
        // The rows are 0 to 4, 5 to 9 and 10 to 14. The last column and row have no partner and
        // are dropped, leaving 0 1 2 3 above 5 6 7 8. In each square of 2 by 2 the planes take the
        // top right, top left, bottom left and bottom right sample.
        EXPECT_EQ(planes, (std::vector{1, 3, 0, 2, 5, 7, 6, 8}));
        EXPECT_TRUE(split.GetExif().HasTag({9, 11}));
    }
}

TEST(CanonDeinterlace, RefusesImagesThatDoNotFit)
{
    const VYKImage mosaic = MakeImage(4, 4, Vyk::kSampleType16s, Vyk::kSampleLayoutY);
    // The mosaic of 4 by 4 needs a target of 2 by 2 with four planes. One image has the wrong
    // width, one the wrong type and layout, and one a plane too few; none of them is a 16-bit
    // mosaic either, so they fail as sources too.
    for (VYKImage other : {MakeImage(3, 2, Vyk::kSampleType16s, Vyk::kSampleLayoutRGBG_Planar),
                           MakeImage(2, 2, Vyk::kSampleType8u, Vyk::kSampleLayoutY),
                           MakeImage(2, 2, Vyk::kSampleType16s, Vyk::kSampleLayoutRGB_Planar)})
    {
        VYKImage empty;
        EXPECT_FALSE(Canon::RawDesinterlace(&mosaic, &other, true));
        EXPECT_FALSE(Canon::RawDesinterlace(&other, &empty, true));
    }
}

}  // namespace
